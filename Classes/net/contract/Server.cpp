#include "net/contract/Server.h"

#include "Contract/Game/Server/BarPolicyInput.pb.h"
#include "Contract/Game/Server/BarPolicyOutput.pb.h"
#include "Contract/Game/Server/GameEnterInput.pb.h"
#include "Contract/Game/Server/GameEnterOutput.pb.h"
#include "Contract/Game/Server/NewsBoardInput.pb.h"
#include "Contract/Game/Server/NewsBoardOutput.pb.h"
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "Entity/Game/Server/BarPolicyData.pb.h"
#include "Entity/Game/Server/GameEnterData.pb.h"
#include "Entity/Game/Server/Newsboard.pb.h"
#include "Entity/Game/UserData/Player.pb.h"
#include "net/contract/Messages.h"
#include "utility/DeviceInfo.h"

namespace qorv::net::remote_api::contract::game::server {

using namespace pb::contract::game::server;

GameEnter::GameEnter(Callback callback, std::uint32_t serverId)
    : GameQuery(kGameEnter, kMessageTypes<GameEnterInput, GameEnterOutput>, std::move(callback)) {
    input<GameEnterInput>().mutable_data()->set_server_id(serverId);
}
const pb::entity::game::user_data::Player& GameEnter::player() const { return output<GameEnterOutput>().player(); }
const google::protobuf::RepeatedPtrField<pb::entity::game::config::GlobalConfigItem>& GameEnter::configs() const {
    return output<GameEnterOutput>().configs();
}
void GameEnter::updateInput() {
    auto& data = *input<GameEnterInput>().mutable_data();
    data.set_major(std::uint32_t(utility::ClientDescription::major()));
    data.set_minor(std::uint32_t(utility::ClientDescription::minor()));
    data.set_revision(std::uint32_t(utility::ClientDescription::serialNumber()));
}

BarPolicy::BarPolicy(Callback callback)
    : GameQuery(kBarPolicy, kMessageTypes<BarPolicyInput, BarPolicyOutput>, std::move(callback)) {}
const entity::BarPolicyOutputData& BarPolicy::result() const { return output<BarPolicyOutput>().data(); }

GetNewsboard::GetNewsboard(Callback callback)
    : GameQuery(kGetNewsboard, kMessageTypes<NewsBoardInput, NewsBoardOutput>, std::move(callback)) {}
const entity::Newsboard& GetNewsboard::result() const { return output<NewsBoardOutput>().newsboard(); }

}  // namespace qorv::net::remote_api::contract::game::server
