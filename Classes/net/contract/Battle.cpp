#include "net/contract/Battle.h"

#include "Contract/Game/BattleData/ArenaRankInput.pb.h"
#include "Contract/Game/BattleData/ArenaRankOutput.pb.h"
#include "Contract/Game/BattleData/BattleInput.pb.h"
#include "Contract/Game/BattleData/BattleOutput.pb.h"
#include "Contract/Game/BattleData/FormationInspectInput.pb.h"
#include "Contract/Game/BattleData/FormationInspectOutput.pb.h"
#include "Contract/Game/BattleData/LevelBonusDrawInput.pb.h"
#include "Contract/Game/BattleData/LevelBonusDrawOutput.pb.h"
#include "Contract/Game/BattleData/LevelChallengeInput.pb.h"
#include "Contract/Game/BattleData/LevelChallengeOutput.pb.h"
#include "Contract/Game/BattleData/LevelClearInput.pb.h"
#include "Contract/Game/BattleData/LevelClearOutput.pb.h"
#include "Contract/Game/BattleData/LevelResetInput.pb.h"
#include "Contract/Game/BattleData/LevelResetOutput.pb.h"
#include "Contract/Game/CampaignData/CampaignGetInput.pb.h"
#include "Contract/Game/CampaignData/CampaignGetOutput.pb.h"
#include "Contract/Game/ConditionalCampaign/ConditionalCampaignChallengeInput.pb.h"
#include "Contract/Game/ConditionalCampaign/ConditionalCampaignChallengeOutput.pb.h"
#include "Contract/Game/ConditionalCampaign/ConditionalCampaignClearInput.pb.h"
#include "Contract/Game/ConditionalCampaign/ConditionalCampaignClearOutput.pb.h"
#include "Contract/Game/ConditionalCampaign/ConditionalCampaignInfoInput.pb.h"
#include "Contract/Game/ConditionalCampaign/ConditionalCampaignInfoOutput.pb.h"
#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/BattleData/ArenaRankData.pb.h"
#include "Entity/Game/BattleData/BattleData.pb.h"
#include "Entity/Game/BattleData/FormationInspectData.pb.h"
#include "Entity/Game/BattleData/LevelBonusDrawData.pb.h"
#include "Entity/Game/BattleData/LevelChallengeData.pb.h"
#include "Entity/Game/BattleData/LevelClearData.pb.h"
#include "Entity/Game/BattleData/LevelResetData.pb.h"
#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/CampaignData/Campaign.pb.h"
#include "Entity/Game/CampaignData/CampaignGetData.pb.h"
#include "Entity/Game/ConditionalCampaignData/ConditionalCampaignChallengeData.pb.h"
#include "Entity/Game/ConditionalCampaignData/ConditionalCampaignClearData.pb.h"
#include "Entity/Game/ConditionalCampaignData/ConditionalCampaignInfoData.pb.h"
#include "Entity/Game/MarketData/Market.pb.h"
#include "Entity/Game/UserData/Player.pb.h"
#include "net/contract/Messages.h"

namespace qorv::net::remote_api::contract::game::battle_data {

using namespace pb::contract::game::battle_data;

Battle::Battle(Callback callback, std::uint32_t enemyPlayerId, bool useDiamond)
    : GameContract(kBattle, kMessageTypes<BattleInput, BattleOutput>, std::move(callback)) {
    auto& data = *input<BattleInput>().mutable_data();
    data.set_enemy_player_id(enemyPlayerId);
    data.set_use_diamond(useDiamond);
}
const entity::Replay& Battle::replay() const { return output<BattleOutput>().replay(); }

Fight::Fight(Callback callback) : GameQuery(kFight, kMessageTypes<BattleInput, BattleOutput>, std::move(callback)) {
    constexpr std::uint32_t kDemoOpponentId = 13;
    auto& data = *input<BattleInput>().mutable_data();
    data.set_enemy_player_id(kDemoOpponentId);
    data.set_use_diamond(false);
}
const entity::Replay& Fight::replay() const { return output<BattleOutput>().replay(); }

LevelChallenge::LevelChallenge(Callback callback, std::uint32_t levelClassId, bool useDiamond)
    : GameContract(kLevelChallenge, kMessageTypes<LevelChallengeInput, LevelChallengeOutput>, std::move(callback)) {
    auto& data = *input<LevelChallengeInput>().mutable_data();
    data.set_level_class_id(levelClassId);
    data.set_use_diamond(useDiamond);
}
const entity::Replay& LevelChallenge::replay() const { return output<LevelChallengeOutput>().data().replay(); }
const google::protobuf::RepeatedPtrField<pb::entity::common::Looted>& LevelChallenge::lotteryItems() const {
    return output<LevelChallengeOutput>().data().lottery_items();
}
const std::string& LevelChallenge::lotteryBatchNo() const { return output<LevelChallengeOutput>().data().batch_no(); }

ArenaRank::ArenaRank(Callback callback)
    : GameQuery(kArenaRank, kMessageTypes<ArenaRankInput, ArenaRankOutput>, std::move(callback)) {}
const google::protobuf::RepeatedPtrField<entity::ArenaRankRecord>& ArenaRank::topTen() const {
    return output<ArenaRankOutput>().ranks().records_top10();
}
const google::protobuf::RepeatedPtrField<entity::ArenaRankRecord>& ArenaRank::rank() const {
    return output<ArenaRankOutput>().ranks().records_relative();
}
std::uint32_t ArenaRank::bestRank() const { return output<ArenaRankOutput>().ranks().history_record(); }
const pb::entity::game::market_data::Market& ArenaRank::market() const {
    return output<ArenaRankOutput>().ranks().market();
}

FormationInspect::FormationInspect(Callback callback, std::uint32_t playerId, std::uint32_t serverId)
    : GameQuery(kFormationInspect, kMessageTypes<FormationInspectInput, FormationInspectOutput>, std::move(callback)) {
    auto& data = *input<FormationInspectInput>().mutable_data();
    data.set_player_id(playerId);
    data.set_server_id(serverId);
}
const pb::entity::game::user_data::Player& FormationInspect::player() const {
    return output<FormationInspectOutput>().data().player();
}

LevelBonusDraw::LevelBonusDraw(Callback callback, const std::string& batchNo)
    : GameContract(kLevelBonusDraw, kMessageTypes<LevelBonusDrawInput, LevelBonusDrawOutput>, std::move(callback)) {
    input<LevelBonusDrawInput>().mutable_data()->set_batch_no(batchNo);
}

const pb::entity::common::Looted& LevelBonusDraw::looted() const {
    const auto& items = output<LevelBonusDrawOutput>().data().lottery_items();
    return items.empty() ? pb::entity::common::Looted::default_instance() : items[0];
}

LevelClear::LevelClear(Callback callback, std::uint32_t levelClassId, std::uint32_t count, bool useDiamond)
    : GameContract(kLevelClear, kMessageTypes<LevelClearInput, LevelClearOutput>, std::move(callback)) {
    auto& data = *input<LevelClearInput>().mutable_data();
    data.set_level_class_id(levelClassId);
    data.set_count(count);
    data.set_use_diamond(useDiamond);
}
const entity::LevelClearOutputData& LevelClear::result() const { return output<LevelClearOutput>().data(); }

LevelReset::LevelReset(Callback callback, std::uint32_t levelClassId)
    : GameContract(kLevelReset, kMessageTypes<LevelResetInput, LevelResetOutput>, std::move(callback)) {
    input<LevelResetInput>().mutable_data()->set_level_class_id(levelClassId);
}

}  // namespace qorv::net::remote_api::contract::game::battle_data

namespace qorv::net::remote_api::contract::game::campaign_data {

using namespace pb::contract::game::campaign_data;

CampaignGet::CampaignGet(Callback callback, std::uint32_t campaignId)
    : GameQuery(kCampaignGet, kMessageTypes<CampaignGetInput, CampaignGetOutput>, std::move(callback)) {
    input<CampaignGetInput>().mutable_data()->set_campaign_id(campaignId);
}
const entity::Campaign& CampaignGet::campaign() const { return output<CampaignGetOutput>().campaign(); }

}  // namespace qorv::net::remote_api::contract::game::campaign_data

namespace qorv::net::remote_api::contract::game::conditional_campaign {

using namespace pb::contract::game::conditional_campaign;

CampaignInfo::CampaignInfo(Callback callback, std::uint32_t activityId)
    : GameContract(kConditionalCampaignInfo, kMessageTypes<ConditionalCampaignInfoInput, ConditionalCampaignInfoOutput>,
                   std::move(callback)) {
    input<ConditionalCampaignInfoInput>().mutable_data()->set_activity_id(activityId);
}
const entity::ConditionalCampaignInfoOutputData& CampaignInfo::result() const {
    return output<ConditionalCampaignInfoOutput>().data();
}
const pb::entity::game::campaign_data::Campaign_Information& CampaignInfo::information() const {
    return output<ConditionalCampaignInfoOutput>().data().conditional_campaign().campaign();
}
const pb::entity::game::campaign_data::Campaign& CampaignInfo::campaign() const {
    return output<ConditionalCampaignInfoOutput>().data().conditional_campaign().player_campaign();
}
const pb::entity::game::market_data::Market& CampaignInfo::market() const {
    return output<ConditionalCampaignInfoOutput>().data().conditional_campaign().market();
}
const google::protobuf::RepeatedPtrField<pb::entity::game::battle_data::ArenaRankRecord>& CampaignInfo::playerRanking()
    const {
    return output<ConditionalCampaignInfoOutput>().data().conditional_campaign().records_player();
}
const google::protobuf::RepeatedPtrField<pb::entity::game::battle_data::ArenaRankRecord>& CampaignInfo::heroRanking()
    const {
    return output<ConditionalCampaignInfoOutput>().data().conditional_campaign().records_hero();
}
const std::string& CampaignInfo::rule() const {
    return output<ConditionalCampaignInfoOutput>().data().conditional_campaign().rule_description();
}

CampaignChallenge::CampaignChallenge(Callback callback, std::uint32_t levelClassId)
    : GameContract(kConditionalCampaignChallenge,
                   kMessageTypes<ConditionalCampaignChallengeInput, ConditionalCampaignChallengeOutput>,
                   std::move(callback)) {
    input<ConditionalCampaignChallengeInput>().mutable_data()->set_level_class_id(levelClassId);
}
const pb::entity::game::battle_data::Replay& CampaignChallenge::replay() const {
    return output<ConditionalCampaignChallengeOutput>().data().replay();
}
const google::protobuf::RepeatedPtrField<pb::entity::common::Looted>& CampaignChallenge::lotteryItems() const {
    return output<ConditionalCampaignChallengeOutput>().data().lottery_items();
}
const std::string& CampaignChallenge::lotteryBatchNo() const {
    return output<ConditionalCampaignChallengeOutput>().data().batch_no();
}

CampaignClear::CampaignClear(Callback callback, std::uint32_t levelClassId)
    : GameContract(kConditionalCampaignClear,
                   kMessageTypes<ConditionalCampaignClearInput, ConditionalCampaignClearOutput>, std::move(callback)) {
    auto& data = *input<ConditionalCampaignClearInput>().mutable_data();
    data.set_level_class_id(levelClassId);
    data.set_count(1);  // these campaigns only allow one sweep (auto-complete) per request
}
const entity::ConditionalCampaignClearOutputData& CampaignClear::result() const {
    return output<ConditionalCampaignClearOutput>().data();
}

}  // namespace qorv::net::remote_api::contract::game::conditional_campaign
