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
    filter_->filterChangedCallback = [this](CompactCampaignCatalog catalog) { setFilter(catalog); };
}

void CompactCampaignUi::onEnter() {
    shown_ = kCampaign;
    filter_->setFilter(kCampaign);
    PopupView::onEnter();
}

void CompactCampaignUi::setType(CompactCampaignType type) {
    constexpr const char* kTitles[] = {"race", "vocation", "expedition"};
    title_->playTimeline(kTitles[type]);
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
    levelScrollView_->showChapter(campaignClassId, 0);
    levelScrollView_->scrollToLastAvailableLevel(0);
}

void CompactCampaignUi::refreshMarket(const std::shared_ptr<const Market>& market) {
    currencyType_ = market->reset_cost_currency();
    refresh();
    marketListView_->refresh(market);
}

// --- Rankings

void CompactCampaignUi::refreshRanking(const Ranks& players, const Ranks& heroes) {
    players_ = std::make_shared<const Ranks>(players);
    heroes_ = std::make_shared<const Ranks>(heroes);
    refreshRankingPanel();
}

void CompactCampaignUi::switchRanking() {
    showsHeroes_ = !showsHeroes_;
    refreshRankingPanel();
}

/// Shows the selected ranking. The button that switches to the other ranking shows that ranking's name.
void CompactCampaignUi::refreshRankingPanel() {
    switchArenaButton_->setTitle(utility::localizedString(showsHeroes_ ? "PLAYER_RANKING" : "HERO_RANKING"));
    arenaListView_->refreshWithRecordList(showsHeroes_ ? heroes_ : players_);
}

// --- Tabs

/// Moves the current tab's page out, then the new tab's page in. If the player selects another tab during this
/// animation, that tab's page moves in instead.
void CompactCampaignUi::setFilter(CompactCampaignCatalog catalog) {
    constexpr const char* kMoveOut[] = {"", "campaign_move_out", "market_move_out", "arena_move_out"};
    static constexpr const char* kMoveIn[] = {"", "campaign_move_in", "market_move_in", "arena_move_in"};
    if (catalog == shown_) return;
    playTimeline(kMoveOut[shown_], [this] {
        shown_ = filter_->filter();
        playTimeline(kMoveIn[shown_]);
    });
}

}  // namespace qorv::scene::activity::compact_campaign
