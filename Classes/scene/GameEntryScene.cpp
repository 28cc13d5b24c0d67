#include "scene/GameEntryScene.h"

#include "Entity/Game/Config/MiscConfig.pb.h"
#include "Entity/Game/UserData/Player.pb.h"
#include "Routes.h"
#include "TalkingDataSdk.h"
#include "asset_mgr/MiscConfig.h"
#include "global_data/AccountManager.h"
#include "mission/MissionFlow.h"
#include "net/contract/Server.h"
#include "panel/ServerCall.h"
#include "user_data/PlayerData.h"

namespace qorv::scene {

void GameEntryScene::enterGameServer(std::uint32_t serverId, const GameEntryOptions& options) {
    using net::remote_api::contract::game::server::GameEnter;
    const auto reportEvent = [serverId](const char* event) {
        TalkingDataSdk::instance().onEventForName(event, "服务器", serverId);
    };
    const auto onSend = [reportEvent] { reportEvent("进入游戏(begin)"); };
    const auto enterGame = [serverId, onFinished = options.onFinished, reportEvent](const GameEnter& response) {
        reportEvent("进入游戏(successed)");
        asset_mgr::MiscConfig::instance()->setServerConfig(response.configs());
        global_data::AccountManager::instance().serverId_ = serverId;
        user_data::PlayerData::instance().setPlayer(response.player());
        constexpr bool kCheckNow = true;  // offers the resulting popups to the current scene immediately
        mission::MissionFlow::instance().putMissionsWithEventList(response.events(), kCheckNow);
        safeCallFunction(onFinished);
        routes::toTown();
    };
    const auto onFailed = [options, reportEvent](const net::remote_api::Error& error) {
        reportEvent("进入游戏(failed)");
        constexpr bool kHandled = true, kShowUsualMessageBox = false;
        // Only pass refusals from the server to `onError`. For other errors, the usual message box offers a retry.
        const bool isRefused = error.kind() == net::remote_api::Error::kContactError;
        if (!isRefused || !options.onError) return kShowUsualMessageBox;
        safeCallFunction(options.onFinished);
        options.onError(error.message().empty() ? error.title() : error.message());
        return kHandled;
    };
    // The events in the response modify the player's data, so `enterGame` must set the player before it processes them.
    panel::callServer<GameEnter>(
        this, "ENTERING_SERVER", enterGame,
        {.onSend = onSend, .onCancelled = options.onFinished, .onFailed = onFailed, .processEventsFirst = false},
        serverId);
}

}  // namespace qorv::scene
