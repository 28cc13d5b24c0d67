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

constexpr float kNoOffset = FLT_MAX;
struct ViewState {
    int catalog = 0;  // an `ArenaCatalog`, or 0 if no state is saved
    float offset = kNoOffset;
};
utility::SessionScoped<ViewState>& savedState() {
    static utility::SessionScoped<ViewState> state;
    return state;
}

}  // namespace

void MainUi::onLayoutLoaded() {
    constexpr unsigned kPicture = 18006;
    initWidget(playerListView_);
    initWidget(rewardListView_);
    initWidget(catalogFilterControl_);
    catalogFilterControl_->filterChangedCallback = [this](ArenaCatalog catalog) {
        setFilter(catalog);
        safeCallFunction(tabChangedCallback);
    };
    resetButton_->setVisible(false);
    scene_->setFrame(utility::Singleton<asset_mgr::SceneAvatarManager>::instance().avatarForId(kPicture, 0));
    refreshPlayerInfo();
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    // If the player returns from another scene, the shop tab may still be selected.
    playTimeline(shown_ == kRewards ? "slide_to_reward" : "enter");
}

void MainUi::refreshPlayerInfo() {
    const auto& player = PlayerData::instance();
    setLabelForNumber(scoreLabel_.get(), player.itemQuantityForClassId(kArenaScore));
    setLabelForNumber(moraleLabel_.get(), player.morale().value_);
    setLabel(remainTimesLabel_.get(), player.status().arena_left_challenge_times());
}

void MainUi::refreshWithRanks(const Ranks& relative, const Ranks& topTen) {
    relative_ = std::make_shared<const Ranks>(relative);
    topTen_ = std::make_shared<const Ranks>(topTen);
    refreshPlayerInfo();
    showRanks();
    const int own = ownIndex(relative);
    if (own >= 0) setLabelForNumber(scoreRewardLabel_.get(), scoreAnHour(relative[own]));
    loadState();
}

void MainUi::refreshWithMarket(const std::shared_ptr<const Market>& market) {
    descriptionLabel_->setText(market->reset_hint_text());
    rewardListView_->refresh(market);
}

// --- Tabs

void MainUi::showRanks() {
    if (catalogFilterControl_->filter() == kPlayers) playerListView_->refreshWithRecordList(relative_);
    if (catalogFilterControl_->filter() == kTopTen) playerListView_->refreshWithRecordList(topTen_);
}

void MainUi::setFilter(ArenaCatalog catalog) {
    catalogFilterControl_->setFilter(catalog);
    refreshButton_->setVisible(catalog == kPlayers);
    resetButton_->setVisible(catalog == kRewards);
    const ArenaCatalog before = std::exchange(shown_, catalog);
    if (catalog == kRewards) {
        if (before != kRewards) playTimeline("slide_to_reward");
        return;
    }
    if (before == kRewards) {
        showRanks();
        return playTimeline("slide_to_player");
    }
    playTimeline("begin_slide_player", [this] {
        showRanks();
        if (catalogFilterControl_->filter() == kTopTen) restoreOffset();
        playTimeline("end_slide_player");
    });
}

// --- Saved tab and scroll position

void MainUi::saveState() {
    if (catalogFilterControl_->filter() == kPlayers) return;
    savedState() = ViewState{catalogFilterControl_->filter(), playerListView_->tableView()->offset().y};
}

void MainUi::clearState() { savedState() = ViewState{}; }

void MainUi::loadState() {
    const int catalog = savedState().get().catalog;
    if (catalog == 0) return;
    setFilter(ArenaCatalog(catalog));
    restoreOffset();
}

void MainUi::restoreOffset() {
    const float offset = savedState().get().offset;
    if (offset != kNoOffset) playerListView_->verticalScroll(offset, false);
}

}  // namespace qorv::scene::arena
