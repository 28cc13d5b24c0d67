#include "scene/hero/ManageUi.h"

#include <optional>

#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Session.h"

namespace qorv::scene::hero {

LAYOUT_CLASS(ContentSwitchControl);
LAYOUT_CLASS(ManageUi, "enter", "switch_to_hero", "switch_to_soul");

namespace {

struct State {
    HeroContentType content;
    float heroOffset;
    float soulOffset;
};
utility::KeptForSession<std::optional<State>>& keptState() {
    static utility::KeptForSession<std::optional<State>> state;
    return state;
}

}  // namespace

void ManageUi::onLayoutLoaded() {
    finishLayout(heroListView_);
    finishLayout(soulListView_);
    finishLayout(contentSwitcher_);
    contentSwitcher_->filterChangedCallback = [this](HeroContentType content) {
        run(content == kHeroes ? "switch_to_hero" : "switch_to_soul");
        safeCallFunction(contentChangedCallback, content);
    };
}

void ManageUi::onEnter() {
    LayoutWidget::onEnter();
    loadState();
    run(content() == kHeroes ? "enter" : "switch_to_soul");
}

bool ManageUi::isEmptyList() const {
    return (content() == kHeroes ? heroListView_->rowCount() : soulListView_->rowCount()) == 0;
}

void ManageUi::refresh() {
    refreshPlayerInfo();
    heroListView_->refresh();
    soulListView_->refresh();
}

void ManageUi::refreshWithClassId(std::uint32_t heroClassId) {
    refreshPlayerInfo();
    heroListView_->refresh();
    soulListView_->refreshWithClassId(heroClassId);
}

void ManageUi::refreshPlayerInfo() {
    using user_data::PlayerData;
    setLabelForNumber(coinLabel_.get(), PlayerData::instance().itemQuantityForClassId(kCoin));
    setLabelForNumber(diamondLabel_.get(), PlayerData::instance().itemQuantityForClassId(kDiamond));
}

// --- What is kept

void ManageUi::saveState() {
    keptState() = State{content(), heroListView_->tableView()->offset().y, soulListView_->tableView()->offset().y};
}

void ManageUi::clearState() { keptState() = std::optional<State>(); }

void ManageUi::loadState() {
    const std::optional<State>& state = keptState();
    if (!state) return;
    setContent(state->content);
    heroListView_->verticalScroll(state->heroOffset, false);
    soulListView_->verticalScroll(state->soulOffset, false);
}

}  // namespace qorv::scene::hero
