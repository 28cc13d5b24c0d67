// Mailbox scene. The player can answer friend requests, claim rewards attached to messages, and watch battle replays.
#pragma once
#include "net/BackgroundSyncClient.h"
#include "panel/send_message/SendMessagePanel.h"
#include "scene/BattleEntryGameScene.h"
#include "scene/ViewScene.h"
#include "scene/message/MessageViews.h"

namespace qorv::pb::entity::game::battle_data {
class Replay;
}

namespace qorv::scene::message {

class Scene : public ViewScene<MainUi, BattleEntryGameScene>, public net::BackgroundSyncClient::Delegate {
public:
    Scene();
    bool init() override;
    void onEnter() override;
    void onExit() override;

private:
    using Replay = pb::entity::game::battle_data::Replay;

    void onDataSynchronized(const net::BackgroundSyncClient::SyncData& data) override;
    void onItemClicked(unsigned index, int rowButton);
    void showSendMessagePanel(const Message& message);
    void checkEmptyList();
    void markAsHandled(const Message& handledMessage, pb::entity::game::message_data::HandleMethod method);

    // Server calls
    void invokeMessageGet();
    void invokeFriendEstablish(const Message& message, bool agree);
    void invokePackageOpen(const Message& message);

    void playbackReplay(const Message& message);
    void invokeDownloadReplay(const std::string& url, std::uint32_t viewerPlayerId);
    void showBattle(const std::shared_ptr<Replay>& replay, std::uint32_t viewerPlayerId);
    void gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) override;

    Owned<panel::send_message::SendMessagePanel> messagePanel_;
};

}  // namespace qorv::scene::message
