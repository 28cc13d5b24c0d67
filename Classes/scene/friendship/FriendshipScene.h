// Friends scene, which lists the player's friends and enemies. The player can send messages to both, view a friend's
// formation, remove a friend, or take revenge on an enemy.
#pragma once
#include "panel/send_message/SendMessagePanel.h"
#include "scene/BattleEntryGameScene.h"
#include "scene/ViewScene.h"
#include "scene/friendship/FriendViews.h"

namespace qorv::scene::friendship {

class Scene : public ViewScene<MainUi, BattleEntryGameScene> {
public:
    Scene();
    bool init() override;
    bool init(FriendshipCategory tab);
    void onEnter() override;

private:
    void onButtonClicked(int button);
    void onItemClicked(unsigned index, int action);
    void goBack();
    void gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) override;

    void showPopupMenuForFellow(const Fellow& fellow);
    void showSendMessagePanel(const Fellow& fellow);
    void onFriendPopupMenuClosed(int reason);
    void onEnemyPopupMenuClosed(int reason);
    void confirmRemoveFriend(const Fellow& fellow);
    /// Shows a notification if the selected tab's list is empty.
    void checkEmptyList();

    /// Requests and shows the player's friends and enemies.
    void requestFriends();
    void removeFriend(std::uint32_t friendshipId);

    Owned<PopupMenu<FriendPopupUi>> friendMenu_;
    Owned<PopupMenu<EnemyPopupUi>> enemyMenu_;
    Owned<panel::send_message::SendMessagePanel> messagePanel_;
};

}  // namespace qorv::scene::friendship
