// A new player: he chooses one of five heroes and a name, and enters the game.
#pragma once
#include "control/TouchPriority.h"
#include "scene/GameEntryScene.h"
#include "scene/create_player/CreatePlayerViews.h"

namespace qorv::net::remote_api::contract::game::user_data {
struct PlayerCreate;
struct RandomPlayerNamesGet;
}  // namespace qorv::net::remote_api::contract::game::user_data

namespace qorv::scene::create_player {

class Scene : public GameEntryScene {
public:
    Scene();
    ~Scene() override;
    using GameEntryScene::init;
    bool init(std::uint32_t serverId);
    void onEnter() override;

private:
    bool loadConfiguration();
    void blockTouches();

    void onMainUiDisplayModeChanged(int mode);
    void onIconPanelClicked(std::uint32_t heroClassId);
    void onMainUiButtonClicked(int button);
    void onDetailPanelClosed(int reason);
    void nextRandomizePlayerName();

    void invokeRandomPlayerNamesGet();
    void handleRandomPlayerNamesGet(const net::remote_api::contract::game::user_data::RandomPlayerNamesGet& answer);
    void invokePlayerCreate();
    void handlePlayerCreate(const net::remote_api::contract::game::user_data::PlayerCreate& answer);

    std::uint32_t serverId_ = 0;
    bool created_ = false;  // from then on the player can only enter
    Owned<MainUi> mainUi_;
    Owned<DetailPanel> detailPanel_;
    Owned<control::TouchSwallower> touchSwallower_;  // while the view moves
    std::vector<std::string> randomNames_;           // used from the end
};

}  // namespace qorv::scene::create_player
