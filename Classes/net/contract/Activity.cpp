#include "net/contract/Activity.h"

#include "Contract/Game/Activity/ActivityRefreshInput.pb.h"
#include "Contract/Game/Activity/ActivityRefreshOutput.pb.h"
#include "Contract/Game/Activity/BloodBattleAdditionChooseInput.pb.h"
#include "Contract/Game/Activity/BloodBattleAdditionChooseOutput.pb.h"
#include "Contract/Game/Activity/BloodBattleEnterInput.pb.h"
#include "Contract/Game/Activity/BloodBattleEnterOutput.pb.h"
#include "Contract/Game/Activity/BloodBattleFightInput.pb.h"
#include "Contract/Game/Activity/BloodBattleFightOutput.pb.h"
#include "Contract/Game/Activity/BloodBattleRankInput.pb.h"
#include "Contract/Game/Activity/BloodBattleRankOutput.pb.h"
#include "Contract/Game/Activity/CardLotteryInput.pb.h"
#include "Contract/Game/Activity/CardLotteryOutput.pb.h"
#include "Contract/Game/Activity/GoldenAppleInput.pb.h"
#include "Contract/Game/Activity/GoldenAppleLotteryInput.pb.h"
#include "Contract/Game/Activity/GoldenAppleLotteryOutput.pb.h"
#include "Contract/Game/Activity/GoldenAppleOutput.pb.h"
#include "Contract/Game/Activity/GoldenAppleRankInput.pb.h"
#include "Contract/Game/Activity/GoldenAppleRankOutput.pb.h"
#include "Contract/Game/Activity/HolyWineDrinkInput.pb.h"
#include "Contract/Game/Activity/HolyWineDrinkOutput.pb.h"
#include "Contract/Game/Activity/SoulSacrificeInput.pb.h"
#include "Contract/Game/Activity/SoulSacrificeOutput.pb.h"
#include "Contract/Game/Activity/StyxEnterInput.pb.h"
#include "Contract/Game/Activity/StyxEnterOutput.pb.h"
#include "Contract/Game/Activity/StyxFerryInput.pb.h"
#include "Contract/Game/Activity/StyxFerryOutput.pb.h"
#include "Contract/Game/Activity/StyxFerryRankInput.pb.h"
#include "Contract/Game/Activity/StyxFerryRankOutput.pb.h"
#include "Contract/Game/Activity/StyxReachInput.pb.h"
#include "Contract/Game/Activity/StyxReachOutput.pb.h"
#include "Contract/Game/Activity/StyxRobInput.pb.h"
#include "Contract/Game/Activity/StyxRobOutput.pb.h"
#include "Contract/Game/Activity/StyxTreasureBoxGainInput.pb.h"
#include "Contract/Game/Activity/StyxTreasureBoxGainOutput.pb.h"
#include "Contract/Game/Activity/StyxTreasureBoxListInput.pb.h"
#include "Contract/Game/Activity/StyxTreasureBoxListOutput.pb.h"
#include "Contract/Game/Activity/StyxTreasureBoxOpenInput.pb.h"
#include "Contract/Game/Activity/StyxTreasureBoxOpenOutput.pb.h"
#include "Contract/Game/UserData/MonthlyCardUseInput.pb.h"
#include "Contract/Game/UserData/MonthlyCardUseOutput.pb.h"
#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/Activity/ActivityRefreshData.pb.h"
#include "Entity/Game/Activity/BBAdditionChooseInputData.pb.h"
#include "Entity/Game/Activity/BloodBattleData.pb.h"
#include "Entity/Game/Activity/BloodBattleFightInputData.pb.h"
#include "Entity/Game/Activity/BloodBattleRankData.pb.h"
#include "Entity/Game/Activity/CardLotteryData.pb.h"
#include "Entity/Game/Activity/GoldenAppleData.pb.h"
#include "Entity/Game/Activity/GoldenAppleLotteryData.pb.h"
#include "Entity/Game/Activity/GoldenAppleRankData.pb.h"
#include "Entity/Game/Activity/HolyWineDrinkData.pb.h"
#include "Entity/Game/Activity/SoulSacrificeData.pb.h"
#include "Entity/Game/Activity/StyxEnterData.pb.h"
#include "Entity/Game/Activity/StyxRobData.pb.h"
#include "Entity/Game/Activity/StyxTreasureBox.pb.h"
#include "Entity/Game/Activity/StyxTreasureBoxGainData.pb.h"
#include "Entity/Game/Activity/StyxTreasureBoxListData.pb.h"
#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/UserData/MonthlyCardUseData.pb.h"
#include "global_data/AccountManager.h"
#include "global_data/AppSetting.h"
#include "net/contract/Messages.h"

namespace qorv::net::remote_api::contract::game::activity {

using namespace pb::contract::game::activity;
using pb::contract::game::user_data::MonthlyCardUseInput;
using pb::contract::game::user_data::MonthlyCardUseOutput;

ActivityRefresh::ActivityRefresh(Callback callback)
    : GameQuery(kActivityRefresh, kMessageTypes<ActivityRefreshInput, ActivityRefreshOutput>, std::move(callback)) {}
const entity::ActivityRefreshOutputData& ActivityRefresh::result() const {
    return output<ActivityRefreshOutput>().data();
}
void ActivityRefresh::updateInput() {
    auto& data = *input<ActivityRefreshInput>().mutable_data();
    data.clear_activities();  // a retry reuses this message
    for (const std::uint32_t activityId : global_data::AppSetting::supportedActivities())
        data.add_activities(activityId);
    data.set_channel_id(global_data::AccountManager::instance().channelId());
}

HolyWineDrink::HolyWineDrink(Callback callback)
    : GameContract(kHolyWineDrink, kMessageTypes<HolyWineDrinkInput, HolyWineDrinkOutput>, std::move(callback)) {}
const entity::HolyWineDrinkOutputData& HolyWineDrink::result() const { return output<HolyWineDrinkOutput>().data(); }

SoulSacrifice::SoulSacrifice(Callback callback)
    : GameContract(kSoulSacrifice, kMessageTypes<SoulSacrificeInput, SoulSacrificeOutput>, std::move(callback)) {}
const entity::SoulSacrificeOutputData& SoulSacrifice::result() const { return output<SoulSacrificeOutput>().data(); }

CardLottery::CardLottery(Callback callback)
    : GameContract(kCardLottery, kMessageTypes<CardLotteryInput, CardLotteryOutput>, std::move(callback)) {}
const entity::CardLotteryOutputData& CardLottery::result() const { return output<CardLotteryOutput>().data(); }

BloodBattleEnter::BloodBattleEnter(Callback callback)
    : GameQuery(kBloodBattleEnter, kMessageTypes<BloodBattleEnterInput, BloodBattleEnterOutput>, std::move(callback)) {}
const entity::BloodBattleData& BloodBattleEnter::bloodBattleData() const {
    return output<BloodBattleEnterOutput>().data();
}

BloodBattleFight::BloodBattleFight(Callback callback, int difficulty)
    : GameContract(kBloodBattleFight, kMessageTypes<BloodBattleFightInput, BloodBattleFightOutput>,
                   std::move(callback)) {
    input<BloodBattleFightInput>().mutable_data()->set_difficulty(pb::entity::common::DifficultyType(difficulty));
}
const entity::BloodBattleData& BloodBattleFight::bloodBattleData() const {
    return output<BloodBattleFightOutput>().data();
}
const pb::entity::game::battle_data::Replay& BloodBattleFight::replay() const {
    return output<BloodBattleFightOutput>().replay();
}

BloodBattleAdditionChoose::BloodBattleAdditionChoose(Callback callback, int bonusPosition)
    : GameContract(kBloodBattleAdditionChoose,
                   kMessageTypes<BloodBattleAdditionChooseInput, BloodBattleAdditionChooseOutput>,
                   std::move(callback)) {
    input<BloodBattleAdditionChooseInput>().mutable_data()->set_choose_position(
        entity::ViewPositionType(bonusPosition));
}
const entity::BloodBattleData& BloodBattleAdditionChoose::bloodBattleData() const {
    return output<BloodBattleAdditionChooseOutput>().data();
}

BloodBattleDailyRank::BloodBattleDailyRank(Callback callback)
    : GameQuery(kBloodBattleDailyRank, kMessageTypes<BloodBattleRankInput, BloodBattleRankOutput>,
                std::move(callback)) {}
const google::protobuf::RepeatedPtrField<entity::BloodBattleRankData>& BloodBattleDailyRank::rankDataRepeatedField()
    const {
    return output<BloodBattleRankOutput>().rank_data();
}

GoldenApple::GoldenApple(Callback callback, const std::vector<std::pair<std::uint32_t, std::uint32_t>>& souls,
                         int option)
    : GameContract(kGoldenApple, kMessageTypes<GoldenAppleInput, GoldenAppleOutput>, std::move(callback)) {
    auto& data = *input<GoldenAppleInput>().mutable_data();
    for (const auto& [heroClassId, count] : souls) {
        auto& soul = *data.add_souls();
        soul.set_soul_class_no(heroClassId);
        soul.set_soul_count(count);
    }
    data.set_golden_apple_count(0);
    data.set_option(entity::GoldenAppleOption(option));
}
const entity::GoldenAppleActivity& GoldenApple::goldenAppleActivity() const {
    return output<GoldenAppleOutput>().data().golden_apple_activity();
}

GoldenApple::GoldenApple(Callback callback, std::uint32_t appleCount, int option)
    : GoldenApple(std::move(callback), std::vector<std::pair<std::uint32_t, std::uint32_t>>(), option) {
    input<GoldenAppleInput>().mutable_data()->set_golden_apple_count(appleCount);
}

GoldenAppleLottery::GoldenAppleLottery(Callback callback, int option)
    : GameContract(kGoldenAppleLottery, kMessageTypes<GoldenAppleLotteryInput, GoldenAppleLotteryOutput>,
                   std::move(callback)) {
    input<GoldenAppleLotteryInput>().mutable_data()->set_option(entity::GoldenAppleOption(option));
}
const entity::GoldenAppleActivity& GoldenAppleLottery::goldenAppleActivity() const {
    return output<GoldenAppleLotteryOutput>().data().golden_apple_activity();
}
const google::protobuf::RepeatedPtrField<pb::entity::common::Looted>& GoldenAppleLottery::loots() const {
    return output<GoldenAppleLotteryOutput>().data().lottery_results();
}

GoldenAppleRank::GoldenAppleRank(Callback callback, bool isLastWeek)
    : GameQuery(kGoldenAppleRank, kMessageTypes<GoldenAppleRankInput, GoldenAppleRankOutput>, std::move(callback)) {
    input<GoldenAppleRankInput>().mutable_data()->set_is_last_week(isLastWeek);
}
const entity::GoldenAppleRankOutputData& GoldenAppleRank::result() const {
    return output<GoldenAppleRankOutput>().data();
}

StyxEnter::StyxEnter(Callback callback)
    : GameQuery(kStyxEnter, kMessageTypes<StyxEnterInput, StyxEnterOutput>, std::move(callback)) {}
const entity::StyxEnterData& StyxEnter::result() const { return output<StyxEnterOutput>().data(); }

StyxFerry::StyxFerry(Callback callback)
    : GameContract(kStyxFerry, kMessageTypes<StyxFerryInput, StyxFerryOutput>, std::move(callback)) {}
const entity::StyxEnterData& StyxFerry::result() const { return output<StyxFerryOutput>().data(); }

StyxFerryRank::StyxFerryRank(Callback callback)
    : GameQuery(kStyxFerryRank, kMessageTypes<StyxFerryRankInput, StyxFerryRankOutput>, std::move(callback)) {}

StyxRob::StyxRob(Callback callback, std::uint32_t targetId)
    : GameContract(kStyxRob, kMessageTypes<StyxRobInput, StyxRobOutput>, std::move(callback)) {
    input<StyxRobInput>().mutable_data()->set_target_id(targetId);
}
const entity::StyxRobOutputData& StyxRob::result() const { return output<StyxRobOutput>().data(); }
const pb::entity::game::battle_data::Replay& StyxRob::replay() const { return output<StyxRobOutput>().replay(); }

StyxTreasureBoxGain::StyxTreasureBoxGain(Callback callback)
    : GameContract(kStyxTreasureBoxGain, kMessageTypes<StyxTreasureBoxGainInput, StyxTreasureBoxGainOutput>,
                   std::move(callback)) {}
const entity::StyxTreasureBoxGainOutputData& StyxTreasureBoxGain::result() const {
    return output<StyxTreasureBoxGainOutput>().data();
}

StyxTreasureBoxList::StyxTreasureBoxList(Callback callback)
    : GameQuery(kStyxTreasureBoxList, kMessageTypes<StyxTreasureBoxListInput, StyxTreasureBoxListOutput>,
                std::move(callback)) {
    input<StyxTreasureBoxListInput>().mutable_data()->set_is_manual(false);
}
const google::protobuf::RepeatedPtrField<entity::StyxTreasureBox>& StyxTreasureBoxList::treasureBoxes() const {
    return output<StyxTreasureBoxListOutput>().data().items();
}

StyxReach::StyxReach(Callback callback)
    : GameContract(kStyxReach, kMessageTypes<StyxReachInput, StyxReachOutput>, std::move(callback)) {}
const entity::StyxEnterData& StyxReach::result() const { return output<StyxReachOutput>().data(); }

StyxTreasureBoxOpen::StyxTreasureBoxOpen(Callback callback)
    : GameContract(kStyxTreasureBoxOpen, kMessageTypes<StyxTreasureBoxOpenInput, StyxTreasureBoxOpenOutput>,
                   std::move(callback)) {}
const google::protobuf::RepeatedPtrField<pb::entity::common::Looted>& StyxTreasureBoxOpen::looteds() const {
    return output<StyxTreasureBoxOpenOutput>().items();
}

MonthlyCardUse::MonthlyCardUse(Callback callback)
    : GameContract(kMonthlyCardUse, kMessageTypes<MonthlyCardUseInput, MonthlyCardUseOutput>, std::move(callback)) {}
const pb::entity::game::user_data::MonthlyCardUseOutputData& MonthlyCardUse::result() const {
    return output<MonthlyCardUseOutput>().data();
}
void MonthlyCardUse::updateInput() {
    input<MonthlyCardUseInput>().mutable_data()->set_channel_id(global_data::AccountManager::instance().channelId());
}

}  // namespace qorv::net::remote_api::contract::game::activity
