/*
 * Builds one list of class IDs per tab from the game tables and shows the list of the selected
 * tab. Discovery flags come separately from the server and are stored for all three tabs at once,
 * so a tab change needs no new request. Indexes passed to the list refer to the selected tab and
 * mean something else after a switch. The tab control holds the selection, and the list copies it
 * when the rows are swapped.
 */
#include "scene/gallery/GalleryViews.h"

#include <algorithm>

#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/UserData/ArchiveData.pb.h"
#include "Entity/Game/UserData/Equipment.pb.h"
#include "Entity/Game/UserData/Hero.pb.h"
#include "Entity/Game/UserData/Skill.pb.h"
#include "asset_mgr/EquipmentInfoManager.h"
#include "asset_mgr/HeroTables.h"
#include "asset_mgr/SkillInfoManager.h"
#include "control/DisplayData.h"
#include "utility/Labels.h"

namespace qorv::scene::gallery {

using namespace pb::entity::common;
using pb::entity::game::user_data::ArchiveOutputData;

LAYOUT_CLASS(IconListItemLayer, "disabled", "enabled");
LAYOUT_CLASS(IconListView);
LAYOUT_CLASS(CatalogFilterControl);
LAYOUT_CLASS(MainUi, "enter", "begin_slide", "end_slide");

namespace {

/// Returns the class IDs of all rows in a table, best quality first. `getClassId` is the getter for a row's class ID.
template <class Table>
std::vector<std::uint32_t> classIdsByQuality(std::uint32_t (Table::Information::*getClassId)() const) {
    auto rows = Table::instance()->allInformation();
    // The stable sort keeps the table's order among rows of equal quality: qualities 3, 5, 3
    // become 5, then the first 3, then the second.
    std::stable_sort(rows.begin(), rows.end(),
                     [](const auto& a, const auto& b) { return a->quality() > b->quality(); });
    std::vector<std::uint32_t> classIds;
    for (const auto& row : rows) classIds.push_back(((*row).*getClassId)());
    return classIds;
}

}  // namespace

// --- Icon

void IconListItemLayer::setItem(const control::DisplayData& displayData, bool isDiscovered) {
    constexpr float kMaxNameHeight = 22;  // space below the picture
    control::showPicture(icon_.get(), displayData.picture);
    // Passes the layout's font instead of the label's current one, which an earlier long name may
    // have made smaller.
    setTextWithinHeight(kMaxNameHeight, nameLabel_.get(), nameFont_.get(), displayData.name);
    qualityIcon_->setQuality(displayData.quality);
    // The timeline starts only when the state changes. The initial -1 differs from both 0 and 1,
    // so the first call starts one in either case.
    if (isDiscovered_.setIfDifferent(isDiscovered)) playTimeline(isDiscovered ? "enabled" : "disabled");
}

// --- List

bool IconListView::init() {
    using namespace asset_mgr;
    // The order must match the enum, because `selectedCollection` computes the index from it:
    // `kSkills` is 3, which gives 3 - 1 = 2.
    collections_ = {
        Collection{HERO, classIdsByQuality<HeroInfoManager>(&HeroInfoManager::Information::hero_class_id), {}},
        Collection{EQUIPMENT,
                   classIdsByQuality<EquipmentInfoManager>(&EquipmentInfoManager::Information::equipment_class_id),
                   {}},
        Collection{SKILL, classIdsByQuality<SkillInfoManager>(&SkillInfoManager::Information::skill_class_id), {}}};
    return GridList::init();
}

void IconListView::refresh(GalleryCatalog catalog) {
    // `catalog_` starts as `kHeroes`, so opening the gallery on that tab returns here without a
    // reload.
    if (catalog == catalog_) return;
    catalog_ = catalog;
    reloadData();
}

void IconListView::refresh(const ArchiveOutputData& archive) {
    // Same order as `collections_`, since the loop below pairs both by index.
    const google::protobuf::RepeatedPtrField<ArchiveOutputData::Archive>* const lists[] = {
        &archive.hero_archives(), &archive.equipment_archives(), &archive.skill_archives()};
    for (std::size_t i = 0; i < std::size(lists); ++i) {
        auto& isDiscoveredByClassId = collections_[i].isDiscoveredByClassId;
        // Needed because `emplace` doesn't overwrite: without it, a flag from an earlier response
        // would win over the new one.
        isDiscoveredByClassId.clear();
        for (const auto& entry : *lists[i])
            // If the server sends a class ID twice, `emplace` keeps the first entry.
            isDiscoveredByClassId.emplace(entry.class_id(), entry.archive_status() != UNKNOWN);
    }
    reloadData();
}

bool IconListView::isDiscovered(unsigned recordIndex) const {
    const Collection& collection = selectedCollection();
    const auto it = collection.isDiscoveredByClassId.find(collection.classIds[recordIndex]);
    // An ID that is missing from the response counts as undiscovered, just like one with the
    // status `UNKNOWN`.
    return it != collection.isDiscoveredByClassId.end() && it->second;
}

Looted IconListView::rewardOf(unsigned recordIndex) const {
    Looted reward;
    reward.set_looted_type(LootedType(selectedCollection().rewardType));
    reward.set_item_class_id(selectedCollection().classIds[recordIndex]);
    return reward;
}

void IconListView::showRecord(IconListItemLayer& layer, unsigned recordIndex) {
    // An entry without display data is shown with default values, so the row still exists and
    // later indexes don't shift.
    const auto displayData = control::findDisplayData(rewardOf(recordIndex)).value_or(control::DisplayData());
    layer.setItem(displayData, isDiscovered(recordIndex));
}

// --- Main view

void MainUi::onLayoutLoaded() {
    initWidget(iconListView_);
    initWidget(catalogFilterControl_);
    // The argument can be ignored because `showSelectedTab` reads the tab from the control.
    catalogFilterControl_->filterChangedCallback = [this](GalleryCatalog) { animateTabSwitch(); };
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

void MainUi::setInitialTab(GalleryCatalog catalog) {
    // Must come first, as `showSelectedTab` asks the control for its filter.
    catalogFilterControl_->setFilter(catalog);
    showSelectedTab();
}

void MainUi::animateTabSwitch() {
    playTimeline("begin_slide", [this] {
        // Reads the filter when the callback runs, so if the player picks another tab in the
        // meantime, the latest choice is shown.
        showSelectedTab();
        playTimeline("end_slide");
    });
}

}  // namespace qorv::scene::gallery
