#include "scene/activity/compact_campaign/CompactCampaignUi.h"

#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::activity::compact_campaign {

using user_data::PlayerData;

LAYOUT_CLASS(CatalogFilterControl);
LAYOUT_CLASS(CompactCampaignUi, "enter", "exit", "campaign_move_out", "market_move_out", "arena_move_out",
             "campaign_move_in", "market_move_in", "arena_move_in");

void CompactCampaignUi::onLayoutLoaded() {
    initWidget(marketListView_);
    initWidget(arenaListView_);
    initWidget(filter_);
    initWidget(currencyIcon_);
    arenaListView_->scoreTitle_ = arena::kDamage;
    arenaListView_->rewardButtonForMe_ = false;
    filter_->filterChangedCallback = [this](CompactCampaignCatalog tab) { setFilter(tab); };
}

void CompactCampaignUi::onEnter() {
    displayedTab_ = kCampaign;  // the "enter" timeline always shows this tab
    filter_->setFilter(kCampaign);
    PopupView::onEnter();
}

void CompactCampaignUi::setType(CompactCampaignType type) {
    constexpr const char* kTitleTimelines[] = {"race", "vocation", "expedition"};
    title_->playTimeline(kTitleTimelines[type]);
    refresh();
}

void CompactCampaignUi::refresh() {
    const auto& player = PlayerData::instance();
    currencyIcon_->setCurrencyType(currencyType_);
    setLabel(currencyValueLabel_.get(), player.amountForCurrencyType(currencyType_));
    setLabelForFraction(remainTimesLabel_.get(), player.status().conditional_campaign_challenge_times_left(),
                        player.status().conditional_campaign_challenge_times_max());
    levelScrollView_->refresh();
}

void CompactCampaignUi::showLevels(std::uint32_t campaignClassId) {
    constexpr std::uint32_t kOnlyChapter = 0;
    constexpr float kImmediately = 0;
    levelScrollView_->showChapter(campaignClassId, kOnlyChapter);
    levelScrollView_->scrollToLastAvailableLevel(kImmediately);
}

void CompactCampaignUi::refreshMarket(const std::shared_ptr<const Market>& market) {
    currencyType_ = market->reset_cost_currency();
    refresh();
    marketListView_->refresh(market);
}

// --- Rankings

void CompactCampaignUi::refreshRanking(const Ranks& playerRanking, const Ranks& heroRanking) {
    playerRanking_ = std::make_shared<const Ranks>(playerRanking);
    heroRanking_ = std::make_shared<const Ranks>(heroRanking);
    refreshRankingPanel();
}

void CompactCampaignUi::showOtherRanking() {
    showsHeroRanking_ = !showsHeroRanking_;
    refreshRankingPanel();
}

/// Shows the selected ranking. `switchArenaButton_` is labelled with the name of the other one.
void CompactCampaignUi::refreshRankingPanel() {
    const char* const otherRankingKey = showsHeroRanking_ ? "PLAYER_RANKING" : "HERO_RANKING";
    switchArenaButton_->setTitle(utility::localizedString(otherRankingKey));
    arenaListView_->refreshWithRecordList(showsHeroRanking_ ? heroRanking_ : playerRanking_);
}

// --- Tabs

/// Moves the current tab's page out, then the new tab's page in. If the player selects another tab during this
/// animation, that tab's page moves in instead.
void CompactCampaignUi::setFilter(CompactCampaignCatalog tab) {
    // Indexed by `CompactCampaignCatalog`, which starts at 1.
    constexpr const char* kMoveOutTimelines[] = {"", "campaign_move_out", "market_move_out", "arena_move_out"};
    static constexpr const char* kMoveInTimelines[] = {"", "campaign_move_in", "market_move_in", "arena_move_in"};
    if (tab == displayedTab_) return;
    playTimeline(kMoveOutTimelines[displayedTab_], [this] {
        displayedTab_ = filter_->filter();
        playTimeline(kMoveInTimelines[displayedTab_]);
    });
}

}  // namespace qorv::scene::activity::compact_campaign
