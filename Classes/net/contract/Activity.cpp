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
    : GameContract(kActivityRefresh, kMessages<ActivityRefreshInput, ActivityRefreshOutput>, std::move(callback)) {}
const entity::ActivityRefreshOutputData& ActivityRefresh::result() const {
    return output<ActivityRefreshOutput>().data();
}
void ActivityRefresh::prepare() {
    auto& data = *fill<ActivityRefreshInput>().mutable_data();
    data.clear_activities();
    for (const std::uint32_t id : global_data::AppSetting::supportedActivities()) data.add_activities(id);
    data.set_channel_id(global_data::AccountManager::instance().channelId());
}

HolyWineDrink::HolyWineDrink(Callback callback)
    : GameContract(kHolyWineDrink, kMessages<HolyWineDrinkInput, HolyWineDrinkOutput>, std::move(callback)) {}
const entity::HolyWineDrinkOutputData& HolyWineDrink::result() const { return output<HolyWineDrinkOutput>().data(); }

SoulSacrifice::SoulSacrifice(Callback callback)
    : GameContract(kSoulSacrifice, kMessages<SoulSacrificeInput, SoulSacrificeOutput>, std::move(callback)) {}
const entity::SoulSacrificeOutputData& SoulSacrifice::result() const { return output<SoulSacrificeOutput>().data(); }

CardLottery::CardLottery(Callback callback)
    : GameContract(kCardLottery, kMessages<CardLotteryInput, CardLotteryOutput>, std::move(callback)) {}
const entity::CardLotteryOutputData& CardLottery::result() const { return output<CardLotteryOutput>().data(); }

BloodBattleEnter::BloodBattleEnter(Callback callback)
    : GameContract(kBloodBattleEnter, kMessages<BloodBattleEnterInput, BloodBattleEnterOutput>, std::move(callback)) {}
const entity::BloodBattleData& BloodBattleEnter::bloodBattleData() const {
    return output<BloodBattleEnterOutput>().data();
}

BloodBattleFight::BloodBattleFight(Callback callback, int difficulty)
    : GameContract(kBloodBattleFight, kMessages<BloodBattleFightInput, BloodBattleFightOutput>, std::move(callback)) {
    fill<BloodBattleFightInput>().mutable_data()->set_difficulty(pb::entity::common::DifficultyType(difficulty));
}
const entity::BloodBattleData& BloodBattleFight::bloodBattleData() const {
    return output<BloodBattleFightOutput>().data();
}
const pb::entity::game::battle_data::Replay& BloodBattleFight::replay() const {
    return output<BloodBattleFightOutput>().replay();
}

BloodBattleAdditionChoose::BloodBattleAdditionChoose(Callback callback, int choosePosition)
    : GameContract(kBloodBattleAdditionChoose,
                   kMessages<BloodBattleAdditionChooseInput, BloodBattleAdditionChooseOutput>, std::move(callback)) {
    fill<BloodBattleAdditionChooseInput>().mutable_data()->set_choose_position(
        entity::ViewPositionType(choosePosition));
}
const entity::BloodBattleData& BloodBattleAdditionChoose::bloodBattleData() const {
    return output<BloodBattleAdditionChooseOutput>().data();
}

BloodBattleDailyRank::BloodBattleDailyRank(Callback callback)
    : GameContract(kBloodBattleDailyRank, kMessages<BloodBattleRankInput, BloodBattleRankOutput>, std::move(callback)) {
}
const google::protobuf::RepeatedPtrField<entity::BloodBattleRankData>& BloodBattleDailyRank::rankDataRepeatedField()
    const {
    return output<BloodBattleRankOutput>().rank_data();
}

GoldenApple::GoldenApple(Callback callback, const std::vector<std::pair<std::uint32_t, std::uint32_t>>& souls,
                         int option)
    : GameContract(kGoldenApple, kMessages<GoldenAppleInput, GoldenAppleOutput>, std::move(callback)) {
    auto& data = *fill<GoldenAppleInput>().mutable_data();
    for (const auto& [classNo, count] : souls) {
        auto& soul = *data.add_souls();
        soul.set_soul_class_no(classNo);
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
    fill<GoldenAppleInput>().mutable_data()->set_golden_apple_count(appleCount);
}

GoldenAppleLottery::GoldenAppleLottery(Callback callback, int option)
    : GameContract(kGoldenAppleLottery, kMessages<GoldenAppleLotteryInput, GoldenAppleLotteryOutput>,
                   std::move(callback)) {
    fill<GoldenAppleLotteryInput>().mutable_data()->set_option(entity::GoldenAppleOption(option));
}
const entity::GoldenAppleActivity& GoldenAppleLottery::goldenAppleActivity() const {
    return output<GoldenAppleLotteryOutput>().data().golden_apple_activity();
}
const google::protobuf::RepeatedPtrField<pb::entity::common::Looted>& GoldenAppleLottery::loots() const {
    return output<GoldenAppleLotteryOutput>().data().lottery_results();
}

GoldenAppleRank::GoldenAppleRank(Callback callback, bool isLastWeek)
    : GameContract(kGoldenAppleRank, kMessages<GoldenAppleRankInput, GoldenAppleRankOutput>, std::move(callback)) {
    fill<GoldenAppleRankInput>().mutable_data()->set_is_last_week(isLastWeek);
}
const entity::GoldenAppleRankOutputData& GoldenAppleRank::result() const {
    return output<GoldenAppleRankOutput>().data();
}

StyxEnter::StyxEnter(Callback callback)
    : GameContract(kStyxEnter, kMessages<StyxEnterInput, StyxEnterOutput>, std::move(callback)) {}
const entity::StyxEnterData& StyxEnter::result() const { return output<StyxEnterOutput>().data(); }

StyxFerry::StyxFerry(Callback callback)
    : GameContract(kStyxFerry, kMessages<StyxFerryInput, StyxFerryOutput>, std::move(callback)) {}
const entity::StyxEnterData& StyxFerry::result() const { return output<StyxFerryOutput>().data(); }

StyxFerryRank::StyxFerryRank(Callback callback)
    : GameContract(kStyxFerryRank, kMessages<StyxFerryRankInput, StyxFerryRankOutput>, std::move(callback)) {}

StyxRob::StyxRob(Callback callback, std::uint32_t targetId)
    : GameContract(kStyxRob, kMessages<StyxRobInput, StyxRobOutput>, std::move(callback)) {
    fill<StyxRobInput>().mutable_data()->set_target_id(targetId);
}
const entity::StyxRobOutputData& StyxRob::result() const { return output<StyxRobOutput>().data(); }
const pb::entity::game::battle_data::Replay& StyxRob::replay() const { return output<StyxRobOutput>().replay(); }

StyxTreasureBoxGain::StyxTreasureBoxGain(Callback callback)
    : GameContract(kStyxTreasureBoxGain, kMessages<StyxTreasureBoxGainInput, StyxTreasureBoxGainOutput>,
                   std::move(callback)) {}
const entity::StyxTreasureBoxGainOutputData& StyxTreasureBoxGain::result() const {
    return output<StyxTreasureBoxGainOutput>().data();
}

StyxTreasureBoxList::StyxTreasureBoxList(Callback callback)
    : GameContract(kStyxTreasureBoxList, kMessages<StyxTreasureBoxListInput, StyxTreasureBoxListOutput>,
                   std::move(callback)) {
    fill<StyxTreasureBoxListInput>().mutable_data()->set_is_manual(false);
}
const google::protobuf::RepeatedPtrField<entity::StyxTreasureBox>& StyxTreasureBoxList::treasureBoxes() const {
    return output<StyxTreasureBoxListOutput>().data().items();
}

StyxReach::StyxReach(Callback callback)
    : GameContract(kStyxReach, kMessages<StyxReachInput, StyxReachOutput>, std::move(callback)) {}
const entity::StyxEnterData& StyxReach::result() const { return output<StyxReachOutput>().data(); }

StyxTreasureBoxOpen::StyxTreasureBoxOpen(Callback callback)
    : GameContract(kStyxTreasureBoxOpen, kMessages<StyxTreasureBoxOpenInput, StyxTreasureBoxOpenOutput>,
                   std::move(callback)) {}
const google::protobuf::RepeatedPtrField<pb::entity::common::Looted>& StyxTreasureBoxOpen::looteds() const {
    return output<StyxTreasureBoxOpenOutput>().items();
}

MonthlyCardUse::MonthlyCardUse(Callback callback)
    : GameContract(kMonthlyCardUse, kMessages<MonthlyCardUseInput, MonthlyCardUseOutput>, std::move(callback)) {}
const pb::entity::game::user_data::MonthlyCardUseOutputData& MonthlyCardUse::result() const {
    return output<MonthlyCardUseOutput>().data();
}
void MonthlyCardUse::prepare() {
    fill<MonthlyCardUseInput>().mutable_data()->set_channel_id(global_data::AccountManager::instance().channelId());
}

}  // namespace qorv::net::remote_api::contract::game::activity
