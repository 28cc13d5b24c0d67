#include "scene/arena/ArenaViews.h"

#include <cfloat>

#include "user_data/ItemData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Session.h"

namespace qorv::scene::arena {

using user_data::PlayerData;

LAYOUT_CLASS(CatalogFilterControl);
LAYOUT_CLASS(MainUi, "enter", "begin_slide_player", "end_slide_player", "slide_to_player", "slide_to_reward");
LAYOUT_CLASS(PopupMenuUi, "enter", "exit");

namespace {

constexpr int kNoCatalog = 0;
constexpr float kNoOffset = FLT_MAX;
/// Selected tab and scroll position.
struct ViewState {
    int catalog = kNoCatalog;  // an `ArenaCatalog`, or `kNoCatalog` if no tab must be restored
    float offset = kNoOffset;
};
utility::SessionScoped<ViewState>& savedState() {
    static utility::SessionScoped<ViewState> state;
    return state;
}

}  // namespace

void MainUi::onLayoutLoaded() {
    constexpr unsigned kSceneAvatarId = 18006;
    constexpr unsigned kPictureCategory = 0;  // scene pictures have only one size
    initWidget(playerListView_);
    initWidget(rewardListView_);
    initWidget(catalogFilterControl_);
    catalogFilterControl_->filterChangedCallback = [this](ArenaCatalog catalog) {
        setFilter(catalog);
        safeCallFunction(tabChangedCallback);
    };
    resetButton_->setVisible(false);  // only the shop tab has this button
    scene_->setFrame(
        utility::Singleton<asset_mgr::SceneAvatarManager>::instance().avatarForId(kSceneAvatarId, kPictureCategory));
    refreshPlayerInfo();
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    // The rewards tab may still be selected if the player returns from another scene.
    playTimeline(selectedTab_ == kRewards ? "slide_to_reward" : "enter");
    schedule(&MainUi::refreshPlayerInfo, 1);  // morale recovers over time, and a new day brings new attempts
}

void MainUi::refreshPlayerInfo(float) {
    const auto& player = PlayerData::instance();
    setLabelForNumber(scoreLabel_.get(), player.itemQuantityForClassId(kArenaScore));
    setLabelForNumber(moraleLabel_.get(), player.morale().value_);
    setLabel(remainTimesLabel_.get(), player.status().arena_left_challenge_times());
}

void MainUi::refreshWithRanks(const Ranks& nearbyRanks, const Ranks& topTenRanks) {
    nearbyRanks_ = std::make_shared<const Ranks>(nearbyRanks);
    topTenRanks_ = std::make_shared<const Ranks>(topTenRanks);
    refreshPlayerInfo();
    showRanks();
    const int ownIndex = findOwnIndex(nearbyRanks);
    if (ownIndex >= 0) setLabelForNumber(scoreRewardLabel_.get(), hourlyScoreOf(nearbyRanks[ownIndex]));
    loadState();  // restores the tab and the scroll position from before the request
}

void MainUi::refreshWithMarket(const std::shared_ptr<const Market>& market) {
    descriptionLabel_->setText(market->reset_hint_text());
    rewardListView_->refresh(market);
}

// --- Tabs

void MainUi::showRanks() {
    if (catalogFilterControl_->filter() == kPlayers) playerListView_->refreshWithRecordList(nearbyRanks_);
    if (catalogFilterControl_->filter() == kTopTen) playerListView_->refreshWithRecordList(topTenRanks_);
}

void MainUi::setFilter(ArenaCatalog catalog) {
    catalogFilterControl_->setFilter(catalog);
    refreshButton_->setVisible(catalog == kPlayers);
    resetButton_->setVisible(catalog == kRewards);
    const ArenaCatalog oldTab = std::exchange(selectedTab_, catalog);
    if (catalog == kRewards) {
        if (oldTab != kRewards) playTimeline("slide_to_reward");
        return;
    }
    if (oldTab == kRewards) {
        showRanks();
        return playTimeline("slide_to_player");
    }
    // The two ranking tabs share one list. Hide it while its contents change.
    playTimeline("begin_slide_player", [this] {
        showRanks();
        // `showRanks` resets the scroll position, so restore it.
        if (catalogFilterControl_->filter() == kTopTen) restoreScrollPosition();
        playTimeline("end_slide_player");
    });
}

// --- Saved tab and scroll position

void MainUi::saveState() {
    if (catalogFilterControl_->filter() == kPlayers) return;  // this tab always opens at the player's own rank
    savedState() = ViewState{catalogFilterControl_->filter(), playerListView_->tableView()->offset().y};
}

void MainUi::clearState() { savedState() = ViewState{}; }

void MainUi::loadState() {
    // Only restore the tab once: the ranks may be requested again while another tab is open.
    const int catalog = std::exchange(savedState().get().catalog, kNoCatalog);
    if (catalog == kNoCatalog) return;
    setFilter(ArenaCatalog(catalog));
    restoreScrollPosition();
}

void MainUi::restoreScrollPosition() {
    const float offset = savedState().get().offset;
    constexpr bool kAnimated = false;
    if (offset != kNoOffset) playerListView_->verticalScroll(offset, kAnimated);
}

}  // namespace qorv::scene::arena
