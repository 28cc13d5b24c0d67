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
    const auto tell = [serverId](const char* event) {
        TalkingDataSdk::instance().onEventForName(event, "服务器", serverId);
    };
    const auto began = [tell] { tell("进入游戏(begin)"); };
    const auto enter = [serverId, answered = options.answered, tell](const GameEnter& answer) {
        tell("进入游戏(successed)");
        asset_mgr::MiscConfig::instance()->setServerConfig(answer.configs());
        global_data::AccountManager::instance().serverId_ = serverId;
        user_data::PlayerData::instance().setPlayer(answer.player());
        mission::MissionFlow::instance().putMissionsWithEventList(answer.events(), true);
        safeCallFunction(answered);
        routes::toTown();
    };
    const auto failed = [options, tell](const net::remote_api::Error& error) {
        tell("进入游戏(failed)");
        if (error.kind() != net::remote_api::Error::kContactError || !options.refused) return false;
        safeCallFunction(options.answered);
        options.refused(error.message().empty() ? error.title() : error.message());
        return true;
    };
    // The events in the response change the player model, so `enter` processes them after it has loaded the player.
    panel::callServer<GameEnter>(
        this, "ENTERING_SERVER", enter,
        {.began = began, .cancelled = options.answered, .failed = failed, .eventsFirst = false}, serverId);
}

}  // namespace qorv::scene
