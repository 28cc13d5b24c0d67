// Friends and enemies: write to them, look at them, part from them, or fight back.
#pragma once
#include "panel/send_message/SendMessagePanel.h"
#include "scene/BattleEntryGameScene.h"
#include "scene/friendship/FriendViews.h"

namespace qorv::net::remote_api::contract::game {
namespace battle_data {
struct FormationInspect;
}
namespace friendship {
struct FellowList;
struct Remove;
}  // namespace friendship
namespace user_data {
struct MessageSend;
}
}  // namespace qorv::net::remote_api::contract::game

namespace qorv::scene::friendship {

namespace contract = net::remote_api::contract::game;

class Scene : public BattleEntryGameScene {
public:
    Scene();
    ~Scene() override;
    bool init() override;
    void onEnter() override;

private:
    void onButtonClicked(int button);
    void onItemClicked(unsigned index, int code);
    void goBack();
    void gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) override;

    void showPopupMenuForFellow(const Fellow& fellow);
    void showSendMessagePanel(const Fellow& fellow);
    void onFriendPopupMenuClosed(int reason);
    void onEnemyPopupMenuClosed(int reason);
    void onSendMessagePanelClosed(int reason);
    void confirmRemoveFriend(const Fellow& fellow);
    void checkEmptyList();

    void invokeFellowList();
    void handleFellowList(const contract::friendship::FellowList& answer);
    void invokeRemoveFriend(std::uint32_t friendshipId);
    void handleRemoveFriend(const contract::friendship::Remove&);
    void invokeMessageSend(std::uint32_t playerId, const std::string& content);
    void handleMessageSend(const contract::user_data::MessageSend&) {}
    void invokeFormationInspect(std::uint32_t playerId, std::uint32_t serverId);
    void handleFormationInspect(const contract::battle_data::FormationInspect& answer);

    Owned<MainUi> mainUi_;
    Owned<PopupMenu<FriendPopupUi>> friendMenu_;
    Owned<PopupMenu<EnemyPopupUi>> enemyMenu_;
    Owned<panel::send_message::SendMessagePanel> messagePanel_;
};

}  // namespace qorv::scene::friendship
