// Scene that creates a new player. The player chooses one of five heroes and a name, then enters the game.
#pragma once
#include "scene/GameEntryScene.h"
#include "scene/ViewScene.h"
#include "scene/create_player/CreatePlayerViews.h"

namespace qorv::net::remote_api {
class Error;
namespace contract::game::user_data {
struct PlayerCreate;
struct RandomPlayerNamesGet;
}  // namespace contract::game::user_data
}  // namespace qorv::net::remote_api

namespace qorv::scene::create_player {

class Scene : public ViewScene<MainUi, GameEntryScene> {
public:
    Scene();
    using ViewScene::init;
    bool init(std::uint32_t serverId);
    void onEnter() override;

private:
    bool loadConfiguration();

    void onMainUiDisplayModeChanged(int mode);
    void onIconPanelClicked(std::uint32_t heroClassId);
    void onMainUiButtonClicked(int button);
    void onDetailPanelClosed(int reason);
    void nextRandomizePlayerName();

    void invokeRandomPlayerNamesGet();
    void handleRandomPlayerNamesGet(const net::remote_api::contract::game::user_data::RandomPlayerNamesGet& response);
    void invokePlayerCreate();
    void handlePlayerCreate(const net::remote_api::contract::game::user_data::PlayerCreate& response);

    /// A method of this scene that sends a request. It is called again for a retry.
    using RequestMethod = void (Scene::*)();
    bool handleServerError(const net::remote_api::Error& error, const std::string& defaultText,
                           RequestMethod sendRequest);
    void enterGameOrOfferRetry(const std::string& errorText, RequestMethod sendRequest);

    std::uint32_t serverId_ = 0;
    // Whether the server has created the player. If so, the confirm button only enters the game.
    bool isPlayerCreated_ = false;
    Owned<DetailPanel> detailPanel_;
    std::vector<std::string> randomNames_;  // suggested by the server; used from back to front
};

}  // namespace qorv::scene::create_player
