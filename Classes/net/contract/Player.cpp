#include "net/contract/Player.h"

#include "Contract/Game/Config/RandomPlayerNamesGetInput.pb.h"
#include "Contract/Game/Config/RandomPlayerNamesGetOutput.pb.h"
#include "Contract/Game/UserData/ArchiveInput.pb.h"
#include "Contract/Game/UserData/ArchiveOutput.pb.h"
#include "Contract/Game/UserData/DailyTaskBonusGetInput.pb.h"
#include "Contract/Game/UserData/DailyTaskBonusGetOutput.pb.h"
#include "Contract/Game/UserData/DailyTaskInput.pb.h"
#include "Contract/Game/UserData/DailyTaskOutput.pb.h"
#include "Contract/Game/UserData/DataSyncInput.pb.h"
#include "Contract/Game/UserData/DataSyncOutput.pb.h"
#include "Contract/Game/UserData/FeedBackInput.pb.h"
#include "Contract/Game/UserData/FeedBackOutput.pb.h"
#include "Contract/Game/UserData/FormationRefreshInput.pb.h"
#include "Contract/Game/UserData/FormationRefreshOutput.pb.h"
#include "Contract/Game/UserData/MessageGetInput.pb.h"
#include "Contract/Game/UserData/MessageGetOutput.pb.h"
#include "Contract/Game/UserData/MessageSendInput.pb.h"
#include "Contract/Game/UserData/MessageSendOutput.pb.h"
#include "Contract/Game/UserData/OnlineRewardGetInput.pb.h"
#include "Contract/Game/UserData/OnlineRewardGetOutput.pb.h"
#include "Contract/Game/UserData/PlayerCreateInput.pb.h"
#include "Contract/Game/UserData/PlayerCreateOutput.pb.h"
#include "Contract/Game/UserData/PlayerDeleteInput.pb.h"
#include "Contract/Game/UserData/PlayerDeleteOutput.pb.h"
#include "Contract/Game/UserData/PlayerFormationSetInput.pb.h"
#include "Contract/Game/UserData/PlayerFormationSetOutput.pb.h"
#include "Contract/Game/UserData/RedeemInput.pb.h"
#include "Contract/Game/UserData/RedeemOutput.pb.h"
#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/Config/PlayerCreateData.pb.h"
#include "Entity/Game/Config/PlayerName.pb.h"
#include "Entity/Game/MessageData/Message.pb.h"
#include "Entity/Game/UserData/ArchiveData.pb.h"
#include "Entity/Game/UserData/DailyTaskBonusGetData.pb.h"
#include "Entity/Game/UserData/DailyTaskData.pb.h"
#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "Entity/Game/UserData/FeedbackData.pb.h"
#include "Entity/Game/UserData/MessageGetData.pb.h"
#include "Entity/Game/UserData/OnlineRewardData.pb.h"
#include "Entity/Game/UserData/OnlineRewardGetData.pb.h"
#include "Entity/Game/UserData/Player.pb.h"
#include "Entity/Game/UserData/RedeemData.pb.h"
#include "TalkingDataSdk.h"
#include "global_data/MessageStorage.h"
#include "net/builder/DataSyncInputDataBuilder.h"
#include "net/contract/Messages.h"

namespace qorv::net::remote_api::contract::game::user_data {

using namespace pb::contract::game::user_data;
using builder::entity::game::user_data::DataSyncInputDataBuilder;
using pb::contract::game::config::RandomPlayerNamesGetInput;
using pb::contract::game::config::RandomPlayerNamesGetOutput;

RandomPlayerNamesGet::RandomPlayerNamesGet(Callback callback)
    : GameQuery(kRandomPlayerNamesGet, kMessageTypes<RandomPlayerNamesGetInput, RandomPlayerNamesGetOutput>,
                std::move(callback)) {}
const pb::entity::game::config::PlayerNameSequence& RandomPlayerNamesGet::playerNameSequence() const {
    return output<RandomPlayerNamesGetOutput>().player_names();
}

PlayerCreate::PlayerCreate(Callback callback, std::uint32_t heroClassId, const std::string& playerName)
    : GameContract(kPlayerCreate, kMessageTypes<PlayerCreateInput, PlayerCreateOutput>, std::move(callback)) {
    auto& data = *input<PlayerCreateInput>().mutable_data();
    data.set_hero_class_id(heroClassId);
    data.set_player_name(playerName);
}
bool PlayerCreate::success() const { return output<PlayerCreateOutput>().result().success(); }

PlayerDelete::PlayerDelete(Callback callback)
    : GameContract(kPlayerDelete, kMessageTypes<PlayerDeleteInput, PlayerDeleteOutput>, std::move(callback)) {}

PlayerFormationSet::PlayerFormationSet(Callback callback, const std::vector<std::uint32_t>& heroIds)
    : GameContract(kPlayerFormationSet, kMessageTypes<PlayerFormationSetInput, PlayerFormationSetOutput>,
                   std::move(callback)) {
    input<PlayerFormationSetInput>().mutable_current_formation()->mutable_queue()->Add(heroIds.begin(), heroIds.end());
}

FormationRefresh::FormationRefresh(Callback callback)
    : GameQuery(kFormationRefresh, kMessageTypes<FormationRefreshInput, FormationRefreshOutput>, std::move(callback)) {}

Archive::Archive(Callback callback)
    : GameQuery(kArchive, kMessageTypes<ArchiveInput, ArchiveOutput>, std::move(callback)) {}
const entity::ArchiveOutputData& Archive::result() const { return output<ArchiveOutput>().data(); }

DataSync::DataSync(Callback callback)
    : GameQuery(kDataSync, kMessageTypes<DataSyncInput, DataSyncOutput>, std::move(callback)) {}
const entity::DataSyncOutputData& DataSync::result() const { return output<DataSyncOutput>().result(); }
void DataSync::updateInput() {
    auto& data = *input<DataSyncInput>().mutable_data();
    data.Clear();
    DataSyncInputDataBuilder::output(&data, bitmask_);
}
void DataSync::logBeganEvent() const {
    constexpr int kEventLevel = 9;  // not reported to analytics, because this call is too frequent
    constexpr const char* kNoMoreParameters = nullptr;
    TalkingDataSdk::instance().contractInvokeBegan(kEventLevel, name().c_str(), kNoMoreParameters);
}

DailyTask::DailyTask(Callback callback)
    : GameQuery(kDailyTask, kMessageTypes<DailyTaskInput, DailyTaskOutput>, std::move(callback)) {}
const entity::DailyTaskOutputData& DailyTask::data() const { return output<DailyTaskOutput>().data(); }

DailyTaskBonusGet::DailyTaskBonusGet(Callback callback, std::uint32_t activityPoints)
    : GameContract(kDailyTaskBonusGet, kMessageTypes<DailyTaskBonusGetInput, DailyTaskBonusGetOutput>,
                   std::move(callback)) {
    input<DailyTaskBonusGetInput>().mutable_data()->set_active_point(activityPoints);
}
const entity::DailyTaskBonusGetOutputData& DailyTaskBonusGet::data() const {
    return output<DailyTaskBonusGetOutput>().data();
}

MessageGet::MessageGet(Callback callback)
    : GameQuery(kMessageGet, kMessageTypes<MessageGetInput, MessageGetOutput>, std::move(callback)) {}
const google::protobuf::RepeatedPtrField<pb::entity::game::message_data::Message>& MessageGet::messages() const {
    return output<MessageGetOutput>().messages();
}
void MessageGet::updateInput() {
    input<MessageGetInput>().mutable_data()->set_last_message_id(
        global_data::MessageStorage::instance().lastMessageId());
}

MessageSend::MessageSend(Callback callback, std::uint32_t toPlayerId, const std::string& content)
    : GameContract(kMessageSend, kMessageTypes<MessageSendInput, MessageSendOutput>, std::move(callback)) {
    auto& data = *input<MessageSendInput>().mutable_data();
    data.set_to_player_id(toPlayerId);
    data.set_content(content);
}

Redeem::Redeem(Callback callback, std::uint32_t redeemClassId)
    : GameContract(kRedeem, kMessageTypes<RedeemInput, RedeemOutput>, std::move(callback)) {
    input<RedeemInput>().mutable_data()->set_redeem_class_id(redeemClassId);
}
const entity::RedeemOutputData& Redeem::result() const { return output<RedeemOutput>().data(); }

OnlineRewardGet::OnlineRewardGet(Callback callback, std::uint32_t rewardNo)
    : GameContract(kOnlineRewardGet, kMessageTypes<OnlineRewardGetInput, OnlineRewardGetOutput>, std::move(callback)) {
    input<OnlineRewardGetInput>().mutable_data()->set_order_no(rewardNo);
}
const entity::OnlineRewardGetOutputData& OnlineRewardGet::result() const {
    return output<OnlineRewardGetOutput>().data();
}
const google::protobuf::RepeatedPtrField<pb::entity::common::Looted>& OnlineRewardGet::loots() const {
    return output<OnlineRewardGetOutput>().data().items();
}
const entity::OnlineRewardOutputData& OnlineRewardGet::nextReward() const {
    return output<OnlineRewardGetOutput>().data().next_reward_info();
}

Feedback::Feedback(Callback callback, const std::string& title, const std::string& content)
    : GameContract(kFeedback, kMessageTypes<FeedbackInput, FeedbackOutput>, std::move(callback)) {
    auto& data = *input<FeedbackInput>().mutable_data();
    data.set_title(title);
    data.set_content(content);
}

}  // namespace qorv::net::remote_api::contract::game::user_data
