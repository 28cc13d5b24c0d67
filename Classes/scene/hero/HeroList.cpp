/*
 * Lists the player's heroes according to a filter and manages the buttons in each row. `refresh`
 * collects the heroes, sorts them with the selected one at the top and replaces the rows. A row
 * gets its mode before its hero, because the mode decides whether buttons may appear at all and
 * the hero's level then decides about the inherit button.
 */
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
    const bool canInherit = !hero->maxLevelReached();
    refreshButtons(canInherit);
}

void HeroListItemLayer::setItemState(Item::State state) {
    // Every state other than `kNormal` gets the same highlight.
    const bool isHighlighted = state != Item::kNormal;
    playTimelineOf(background_.get(), isHighlighted ? "selected" : "normal");
    levelLabel_->setHighlight(isHighlighted);
}

void HeroListItemLayer::setItemMode(OperationMode mode) {
    isClickable_ = mode == control::tableview::kClickable;
    refreshButtons(/*canInherit=*/true);  // `setHero` is called next and hides the inherit button if necessary
}

void HeroListItemLayer::refreshButtons(bool canInherit) {
    // Inheriting depends on mode and level, training on the mode alone: in a clickable row, a hero
    // at the maximum level keeps only the train button.
    inheritButton_->setVisible(isClickable_ && canInherit);
    inheritButtonLabel_->setVisible(isClickable_ && canInherit);
    trainButton_->setVisible(isClickable_);
    trainButtonLabel_->setVisible(isClickable_);
}

// --- List

void HeroListView::setListOption(ListOption option) {
    if (option == heroFilter_) return;
    heroFilter_ = option;
    // No inherit target is passed here. After a switch to `kHeroesForInherit`, the old rows
    // therefore stay until `refresh` is called with a target.
    refresh();
}

RecordList<HeroData> HeroListView::heroesForFilter(const HeroDataPtr& inheritTarget) const {
    const PlayerData& player = PlayerData::instance();
    switch (heroFilter_) {
        case kNoHeroes:
            return {};
        case kIdleHeroes:
            // The race matters only for this filter; the other cases ignore it.
            return player.heroesInIdle(race_);
        case kFormationHeroes:
            return player.formation().heroes();
        case kHeroesForInherit:
            return player.heroesForInherit(inheritTarget);
        case kAllHeroes:
            return player.allHeroes();
    }
    // Reached only if `heroFilter_` holds a value outside the enum's cases above.
    return {};
}

void HeroListView::refresh(const HeroDataPtr& selectedHero, const HeroDataPtr& inheritTarget) {
    // The race tabs refresh the list without passing `inheritTarget`. The list for XP transfers isn't filtered by race,
    // so keep the current rows.
    const bool isTargetUnknown = heroFilter_ == kHeroesForInherit && !inheritTarget;
    if (isTargetUnknown) return reloadData();
    const user_data::FormationData& formation = PlayerData::instance().formation();
    const auto comesBefore = [&](const HeroDataPtr& a, const HeroDataPtr& b) {
        const bool isFormationFirst = heroFilter_ == kAllHeroes;
        // If just one of the two is in the formation, it comes first. If both or neither are,
        // `isBetter` decides, as it does for the other filters.
        if (isFormationFirst && formation.exist(a) != formation.exist(b)) return formation.exist(a);
        return user_data::isBetter(a, b);
    };
    auto heroes = std::make_shared<RecordList<HeroData>>(heroesForFilter(inheritTarget));
    const bool isSelectedHeroFirst = user_data::sortWithSelectedFirst(*heroes, selectedHero, comesBefore);
    setRows(std::move(heroes));
    if (isSelectedHeroFirst) return select(0);
    // Reached when a selected hero was passed but isn't in the first row, for example because the
    // filter excludes it. Nothing gets selected then.
    if (selectedHero) LOG_WARNING("selected hero must at head of list");
}

engine::Node* HeroListView::trainButtonOfFirstRow() const {
    const HeroListItemLayer* const firstRow = visibleRow(0);
    return firstRow ? firstRow->trainButton() : nullptr;
}

HeroDataPtr HeroListView::heroForIndex(unsigned index) const {
    // An index past the end gives null instead of an exception from `at`: with three rows, 2 is
    // the last valid index.
    return index < rowCount() ? rows()->at(index) : nullptr;
}

}  // namespace qorv::scene::hero
