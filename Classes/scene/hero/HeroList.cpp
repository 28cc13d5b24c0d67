#include "scene/hero/HeroList.h"

#include "user_data/HeroData.h"
#include "user_data/Sorting.h"
#include "utility/Logger.h"

namespace qorv::scene::hero {

using control::tableview::Item;
using control::tableview::OperationMode;
using user_data::HeroData;
using user_data::PlayerData;
using user_data::RecordList;

LAYOUT_CLASS(HeroListItemLayer);
LAYOUT_CLASS(HeroListView);

// --- Row

void HeroListItemLayer::setHero(const HeroDataPtr& hero) {
    showHeading(*hero, asset_mgr::HeroAvatar::kList);
    isMemberLabel_->setVisible(PlayerData::instance().formation().exist(hero));
    showButtons(!hero->maxLevelReached());
}

void HeroListItemLayer::setItemState(Item::State state) {
    playTimelineOf(background_.get(), state == Item::kNormal ? "normal" : "selected");
    levelLabel_->setHighlight(state != Item::kNormal);
}

void HeroListItemLayer::setItemMode(OperationMode mode) {
    isClickable_ = mode == control::tableview::kClickable;
    showButtons(true);
}

void HeroListItemLayer::showButtons(bool canInherit) {
    inheritButton_->setVisible(isClickable_ && canInherit);
    inheritButtonLabel_->setVisible(isClickable_ && canInherit);
    trainButton_->setVisible(isClickable_);
    trainButtonLabel_->setVisible(isClickable_);
}

// --- List

void HeroListView::setListOption(ListOption option) {
    if (option == option_) return;
    option_ = option;
    refresh();
}

RecordList<HeroData> HeroListView::heroesFor(const HeroDataPtr& target) const {
    const PlayerData& player = PlayerData::instance();
    switch (option_) {
        case kNobody:
            return {};
        case kIdleHeroes:
            return player.heroesInIdle(force_);
        case kFormationHeroes:
            return player.formation().heroes();
        case kHeroesForInherit:
            return player.heroesForInherit(target);
        case kAllHeroes:
            return player.allHeroes();
    }
    return {};
}

void HeroListView::refresh(const HeroDataPtr& selected, const HeroDataPtr& target) {
    if (option_ == kHeroesForInherit && !target) return reloadData();
    const user_data::FormationData& formation = PlayerData::instance().formation();
    const auto before = [&](const HeroDataPtr& a, const HeroDataPtr& b) {
        if (option_ == kAllHeroes && formation.exist(a) != formation.exist(b)) return formation.exist(a);
        return user_data::isBetter(a, b);
    };
    auto heroes = std::make_shared<RecordList<HeroData>>(heroesFor(target));
    const bool leads = user_data::sortWithChosenFirst(*heroes, selected, before);
    setRows(std::move(heroes));
    if (leads) return select(0);
    if (selected) LOG_WARNING("selected hero must at head of list");
}

engine::Node* HeroListView::trainButtonOfFirstRow() const {
    const HeroListItemLayer* const row = visibleRow(0);
    return row ? row->trainButton() : nullptr;
}

HeroDataPtr HeroListView::heroForIndex(unsigned index) const {
    return index < rowCount() ? rows()->at(index) : nullptr;
}

}  // namespace qorv::scene::hero
