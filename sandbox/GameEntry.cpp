// A player comes to a game server, and stays in step with it.
#include "Contract/Game/Config/RandomPlayerNamesGetInput.pb.h"
#include "Contract/Game/Config/RandomPlayerNamesGetOutput.pb.h"
#include "Contract/Game/Server/GameEnterInput.pb.h"
#include "Contract/Game/Server/GameEnterOutput.pb.h"
#include "Contract/Game/UserData/DataSyncInput.pb.h"
#include "Contract/Game/UserData/DataSyncOutput.pb.h"
#include "Contract/Game/UserData/PlayerCreateInput.pb.h"
#include "Contract/Game/UserData/PlayerCreateOutput.pb.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::game::config;
using namespace qorv::pb::contract::game::server;
using namespace qorv::pb::contract::game::user_data;
using qorv::pb::entity::game::user_data::DataSyncInputData;

namespace {

constexpr unsigned kDiamond = 17002;

void proposeNames(Session&, const RandomPlayerNamesGetInput&, RandomPlayerNamesGetOutput& output) {
    for (const char* name : {"阿塔兰忒", "伊阿宋", "卡珊德拉", "帕里斯", "赫克托耳"}) {
        auto& entry = *output.mutable_player_names()->add_names();
        entry.set_name(name);
        entry.set_gender(true);
    }
}

void createPlayer(Session& session, const PlayerCreateInput& input, PlayerCreateOutput& output) {
    const std::string& name = input.data().player_name();
    const bool possible = !session.player && !name.empty() && !session.world.isNameTaken(session.serverId, name);
    if (possible) session.world.addPlayer(*session.account, session.serverId, input.data().hero_class_id(), name);
    output.mutable_result()->set_success(possible);
}

void enterGame(Session& session, const GameEnterInput&, GameEnterOutput& output) {
    if (!session.player) {
        output.mutable_contact()->set_code(kNoPlayer);
        output.mutable_contact()->set_text("角色不存在");
        return;
    }
    session.account->lastServer = session.serverId;
    *output.mutable_player() = *session.player;
}

void sync(Session& session, const DataSyncInput& input, DataSyncOutput& output) {
    auto& result = *output.mutable_result();
    if (!session.player) return;
    for (const int type : input.data().sync_type_list()) {
        switch (type) {
            case DataSyncInputData::PLAYERINFO:
                result.mutable_player_info()->set_current_energy(session.player->status().energy());
                result.mutable_player_info()->set_current_morale(session.player->status().morale());
                result.mutable_player_info()->set_player_energy_next_sync_seconds(300);
                result.mutable_player_info()->set_player_morale_next_sync_seconds(300);
                break;
            case DataSyncInputData::DIAMOND:
                for (const auto& item : session.player->storage().storage_item().items())
                    if (item.item_class_id() == kDiamond)
                        result.mutable_diamond_info()->set_current_diamond(item.quantity());
                break;
            case DataSyncInputData::MESSAGE:
                result.mutable_message_info();
                break;
            case DataSyncInputData::PUSH_ID:
                session.player->set_getui_push_id(input.data().push_id());
                result.set_push_id_confirmed(true);
                break;
            default:
                break;
        }
    }
}

}  // namespace

void addGameEntry(World& world) {
    world.handle<RandomPlayerNamesGetInput, RandomPlayerNamesGetOutput>("Config/RandomPlayerNamesGet", proposeNames);
    world.handle<PlayerCreateInput, PlayerCreateOutput>("UserData/PlayerCreate", createPlayer);
    world.handle<GameEnterInput, GameEnterOutput>("game/Enter", enterGame);
    world.handle<DataSyncInput, DataSyncOutput>("UserData/DataSync", sync);
}

}  // namespace sandbox
