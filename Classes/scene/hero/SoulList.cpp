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
    const bool isHighlighted = state != Item::kNormal;
    playTimelineOf(background_.get(), isHighlighted ? "selected" : "normal");
}

void SoulListItemLayer::setItemMode(OperationMode mode) {
    isClickable_ = mode == control::tableview::kClickable;
    refreshButtons();
}

void SoulListItemLayer::refreshRequirementLabel() {
    const bool isHeroOwned = soul_->hero() != nullptr;
    const std::uint32_t requiredSouls =
        isHeroOwned ? soul_->soulRequiredForSurmount() : soul_->information().fragment_count();
    const std::uint32_t ownedSouls = soul_->message().quantity();
    const bool hasEnoughSouls = ownedSouls >= requiredSouls;
    requirementLabel_->setVisible(!hasEnoughSouls);
    if (hasEnoughSouls) return;
    const char* const textKey = isHeroOwned ? "PATTERN_NEED_MORE_FOR_SURMOUNT" : "PATTERN_NEED_MORE_FOR_SUMMON";
    requirementLabel_->setText(utility::formatText(textKey, requiredSouls - ownedSouls));
}

void SoulListItemLayer::refreshButtons() {
    const bool canSummon = isClickable_ && soul_ && soul_->summonable();
    const bool canSurmount = isClickable_ && soul_ && soul_->surmountable();
    const bool hasButton = canSummon || canSurmount;
    summonButton_->setVisible(canSummon);
    surmountButton_->setVisible(canSurmount);
    buttonLabel_->setVisible(hasButton);
    if (hasButton) playTimelineOf(buttonLabel_.get(), canSummon ? "summon" : "surmount");
}

// --- List

namespace {

/// Determines the order of the list: souls with a lower value come first.
enum SortGroup { kCanSummon, kCanSurmount, kTooFewSouls };

SortGroup sortGroupOf(const HeroSoulData& soul) {
    if (soul.summonable()) return kCanSummon;
    return soul.surmountable() ? kCanSurmount : kTooFewSouls;
}

}  // namespace

void SoulListView::refresh() {
    // Cache the group for sorting, because `sortGroupOf` searches all heroes.
    struct SortEntry {
        SortGroup group;
        int quality;
        HeroSoulDataPtr soul;
    };
    std::vector<SortEntry> entries;
    for (const HeroSoulDataPtr& soul : PlayerData::instance().heroSouls())
        entries.push_back({sortGroupOf(*soul), soul->information().quality(), soul});
    std::stable_sort(entries.begin(), entries.end(), [](const SortEntry& a, const SortEntry& b) {
        return a.group != b.group ? a.group < b.group : a.quality > b.quality;
    });
    auto sortedSouls = std::make_shared<RecordList<HeroSoulData>>();
    for (SortEntry& entry : entries) sortedSouls->push_back(std::move(entry.soul));
    setRows(std::move(sortedSouls));
}

void SoulListView::refreshWithClassId(std::uint32_t heroClassId) {
    for (unsigned index = 0; index < rowCount(); ++index)
        if (heroSoulForIndex(index)->key() == heroClassId) return refreshRow(index);
}

HeroSoulDataPtr SoulListView::heroSoulForIndex(unsigned index) const {
    return index < rowCount() ? rows()->at(index) : nullptr;
}

}  // namespace qorv::scene::hero
