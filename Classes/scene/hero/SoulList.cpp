#include "scene/hero/SoulList.h"

#include <algorithm>

#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::hero {

using control::tableview::Item;
using control::tableview::OperationMode;
using user_data::HeroSoulData;
using user_data::PlayerData;
using user_data::RecordList;

LAYOUT_CLASS(SoulListItemLayer);
LAYOUT_CLASS(SoulListView);

// --- Row

void SoulListItemLayer::setHeroSoul(const HeroSoulDataPtr& soul) {
    soul_ = soul;
    showHeading(soul->information(), asset_mgr::HeroAvatar::kList);
    setLabel(quantityLabel_.get(), soul->message().quantity());
    refreshRequirementLabel();
    refreshButtons();
}

void SoulListItemLayer::setItemState(Item::State state) {
    playTimelineOf(background_.get(), state == Item::kNormal ? "normal" : "selected");
}

void SoulListItemLayer::setItemMode(OperationMode mode) {
    isClickable_ = mode == control::tableview::kClickable;
    refreshButtons();
}

void SoulListItemLayer::refreshRequirementLabel() {
    const bool isOwned = soul_->hero() != nullptr;
    const std::uint32_t needed = isOwned ? soul_->soulRequiredForSurmount() : soul_->information().fragment_count();
    const std::uint32_t held = soul_->message().quantity();
    requirementLabel_->setVisible(held < needed);
    if (held >= needed) return;
    requirementLabel_->setText(utility::formatText(
        isOwned ? "PATTERN_NEED_MORE_FOR_SURMOUNT" : "PATTERN_NEED_MORE_FOR_SUMMON", needed - held));
}

void SoulListItemLayer::refreshButtons() {
    const bool canSummon = isClickable_ && soul_ && soul_->summonable();
    const bool canSurmount = isClickable_ && soul_ && soul_->surmountable();
    summonButton_->setVisible(canSummon);
    surmountButton_->setVisible(canSurmount);
    buttonLabel_->setVisible(canSummon || canSurmount);
    if (canSummon || canSurmount) playTimelineOf(buttonLabel_.get(), canSummon ? "summon" : "surmount");
}

// --- List

void SoulListView::refresh() {
    struct Place {
        int group;
        int quality;
        HeroSoulDataPtr soul;
    };
    std::vector<Place> places;  // stores the sort keys, because computing them requires a search through all heroes
    for (const HeroSoulDataPtr& soul : PlayerData::instance().heroSouls())
        places.push_back({soul->summonable() ? 0 : soul->surmountable() ? 1 : 2, -soul->information().quality(), soul});
    std::stable_sort(places.begin(), places.end(), [](const Place& a, const Place& b) {
        return std::pair(a.group, a.quality) < std::pair(b.group, b.quality);
    });
    auto souls = std::make_shared<RecordList<HeroSoulData>>();
    for (Place& place : places) souls->push_back(std::move(place.soul));
    setRows(std::move(souls));
}

void SoulListView::refreshWithClassId(std::uint32_t classId) {
    for (unsigned index = 0; index < rowCount(); ++index)
        if (heroSoulForIndex(index)->key() == classId) return refreshRow(index);
}

HeroSoulDataPtr SoulListView::heroSoulForIndex(unsigned index) const {
    return index < rowCount() ? rows()->at(index) : nullptr;
}

}  // namespace qorv::scene::hero
