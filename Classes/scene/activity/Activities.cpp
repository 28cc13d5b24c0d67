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

constexpr int kNoFeature = 0;

template <auto kGetActivity>
std::uint32_t todoCountOf(const Data& data) {
    return (data.*kGetActivity)().todo_count();
}
std::uint32_t freeLotteryGames(const Data& data) { return data.cardLotteryActivity().free_times(); }
std::uint32_t noTodos(const Data&) { return 0; }

/// Creates an activity's panel. `kArguments` are passed to the panel's `init`.
template <class Panel, auto... kArguments>
engine::Node* createPanel(const Activity::ClosedCallback& onClosed) {
    auto* const panel = createNode<Panel>(kArguments...);
    if (panel) panel->closedCallback = onClosed;
    return panel;
}

const Activity kActivities[] = {
    {kSoulSacrifice, "SOUL_SACRIFICE", SOUL_SACRIFICE, todoCountOf<&Data::soulSacrificeActivity>,
     createPanel<sacrifice::SacrificePanel>},
    {kHolyWine, "HOLY_WINE", HOLY_WINE_DRINK, todoCountOf<&Data::holyWineActivity>,
     createPanel<holywine::HolyWinePanel>},
    {kCardLottery, "LUCKY_CARDS", CARD_LOTTERY, freeLotteryGames, createPanel<card_lottery::CardLotteryPanel>},
    {kTreasureChests, "TREASURE_CHESTS", CHEST_OPEN, noTodos, createPanel<open_box::OpenBoxPanel>},
    {kLevelGifts, "LEVEL_GIFTS", kNoFeature, noTodos, createPanel<level_gift::LevelGiftPanel>},
    {kGoldenApple, nullptr, GOLDEN_APPLE, todoCountOf<&Data::goldenAppleActivity>,
     createPanel<golden_apple::SelectGodnessPanel>},
    {kStyxFerry, nullptr, STYX_FERRY, noTodos, createPanel<styx_ferry::StyxFerryPanel>},
    {kMonthlyCard, "MONTHLY_CARD", MONTHLY_CHARGE_BONUS, todoCountOf<&Data::monthlyCardStatus>,
     createPanel<monthly_bonus::MonthlyBonusPanel>},
    {kNormalMarket, "NORMAL_MARKET", kNoFeature, todoCountOf<&Data::normalMarketActivity>,
     createPanel<market::MarketPanel, market::kNormal>},
    {kBlackMarket, "BLACK_MARKET", kNoFeature, todoCountOf<&Data::blackMarketActivity>,
     createPanel<market::MarketPanel, market::kBlack>},
    {kWanderingMarket, "WANDERING_MERCHANT", kNoFeature, todoCountOf<&Data::wanderMarketActivity>,
     createPanel<market::MarketPanel, market::kWandering>},
    {kRaceCampaign, "RACE_CAMPAIGN", kNoFeature, todoCountOf<&Data::raceCampaignActivity>,
     createPanel<compact_campaign::CompactCampaignPanel, compact_campaign::kRace>},
    {kVocationCampaign, "VOCATION_CAMPAIGN", kNoFeature, todoCountOf<&Data::vocationCampaignActivity>,
     createPanel<compact_campaign::CompactCampaignPanel, compact_campaign::kVocation>},
    {kExpeditionCampaign, "EXPEDITION", kNoFeature, todoCountOf<&Data::expeditionCampaignActivity>,
     createPanel<compact_campaign::CompactCampaignPanel, compact_campaign::kExpedition>},
};

}  // namespace

const Activity* activityForId(std::uint32_t id) {
    for (const Activity& activity : kActivities)
        if (activity.id == id) return &activity;
    return nullptr;
}

bool isActivityEnabled(std::uint32_t id) {
    const Activity* const activity = activityForId(id);
    const bool requiresFeature = activity && activity->feature != kNoFeature;
    return !requiresFeature || asset_mgr::FeatureManager::instance()->isEnabled(activity->feature);
}

int notificationNumberForActivity(std::uint32_t id) {
    constexpr std::uint32_t kMaxBadgeNumber = 99;
    const Activity* const activity = activityForId(id);
    if (!activity) return 0;
    return int(std::min(activity->todoCount(Data::instance()), kMaxBadgeNumber));
}

}  // namespace qorv::scene::activity
