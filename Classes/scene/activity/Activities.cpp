#include "scene/activity/Activities.h"

#include <algorithm>

#include "Entity/Game/EventData/Feature.pb.h"
#include "asset_mgr/FeatureManager.h"
#include "scene/activity/ActivityDataManager.h"
#include "scene/activity/card_lottery/CardLotteryPanel.h"
#include "scene/activity/compact_campaign/CompactCampaignPanel.h"
#include "scene/activity/golden_apple/SelectGodnessPanel.h"
#include "scene/activity/holywine/HolyWinePanel.h"
#include "scene/activity/level_gift/LevelGiftPanel.h"
#include "scene/activity/market/MarketPanel.h"
#include "scene/activity/monthly_bonus/MonthlyBonusPanel.h"
#include "scene/activity/open_box/OpenBoxPanel.h"
#include "scene/activity/sacrifice/SacrificePanel.h"
#include "scene/activity/styx_ferry/StyxFerryPanel.h"

namespace qorv::scene::activity {

namespace {

using namespace pb::entity::game::event_data;
using Data = ActivityDataManager;

template <auto kRecord>
std::uint32_t todo(const Data& data) {
    return (data.*kRecord)().todo_count();
}
std::uint32_t freePlays(const Data& data) { return data.cardLotteryActivity().free_times(); }
std::uint32_t nothing(const Data&) { return 0; }

/// Creates an activity's panel. `kArguments` are passed to the panel's `init`.
template <class Panel, auto... kArguments>
engine::Node* panel(const Activity::ClosedCallback& closed) {
    auto* const panel = createNode<Panel>(kArguments...);
    if (panel) panel->closedCallback = closed;
    return panel;
}

const Activity kActivities[] = {
    {kSoulSacrifice, "SOUL_SACRIFICE", SOUL_SACRIFICE, todo<&Data::soulSacrificeActivity>,
     panel<sacrifice::SacrificePanel>},
    {kHolyWine, "HOLY_WINE", HOLY_WINE_DRINK, todo<&Data::holyWineActivity>, panel<holywine::HolyWinePanel>},
    {kCardLottery, "LUCKY_CARDS", CARD_LOTTERY, freePlays, panel<card_lottery::CardLotteryPanel>},
    {kTreasureChests, "TREASURE_CHESTS", CHEST_OPEN, nothing, panel<open_box::OpenBoxPanel>},
    {kLevelGifts, "LEVEL_GIFTS", 0, nothing, panel<level_gift::LevelGiftPanel>},
    {kGoldenApple, nullptr, GOLDEN_APPLE, todo<&Data::goldenAppleActivity>, panel<golden_apple::SelectGodnessPanel>},
    {kStyxFerry, nullptr, STYX_FERRY, nothing, panel<styx_ferry::StyxFerryPanel>},
    {kMonthlyCard, "MONTHLY_CARD", MONTHLY_CHARGE_BONUS, todo<&Data::monthlyCardStatus>,
     panel<monthly_bonus::MonthlyBonusPanel>},
    {kNormalMarket, "NORMAL_MARKET", 0, todo<&Data::normalMarketActivity>, panel<market::MarketPanel, market::kNormal>},
    {kBlackMarket, "BLACK_MARKET", 0, todo<&Data::blackMarketActivity>, panel<market::MarketPanel, market::kBlack>},
    {kWanderingMarket, "WANDERING_MERCHANT", 0, todo<&Data::wanderMarketActivity>,
     panel<market::MarketPanel, market::kWandering>},
    {kRaceCampaign, "RACE_CAMPAIGN", 0, todo<&Data::raceCampaignActivity>,
     panel<compact_campaign::CompactCampaignPanel, compact_campaign::kRace>},
    {kVocationCampaign, "VOCATION_CAMPAIGN", 0, todo<&Data::vocationCampaignActivity>,
     panel<compact_campaign::CompactCampaignPanel, compact_campaign::kVocation>},
    {kExpeditionCampaign, "EXPEDITION", 0, todo<&Data::expeditionCampaignActivity>,
     panel<compact_campaign::CompactCampaignPanel, compact_campaign::kExpedition>},
};

}  // namespace

const Activity* activityForId(std::uint32_t id) {
    const auto* const found = std::find_if(std::begin(kActivities), std::end(kActivities),
                                           [id](const Activity& activity) { return activity.id == id; });
    return found == std::end(kActivities) ? nullptr : found;
}

bool isActivityEnabled(std::uint32_t id) {
    const Activity* const activity = activityForId(id);
    return !activity || activity->feature == 0 || asset_mgr::FeatureManager::instance()->isEnabled(activity->feature);
}

int notificationNumberForActivity(std::uint32_t id) {
    const Activity* const activity = activityForId(id);
    return activity ? int(std::min(activity->todoCount(Data::instance()), 99u)) : 0;
}

}  // namespace qorv::scene::activity
