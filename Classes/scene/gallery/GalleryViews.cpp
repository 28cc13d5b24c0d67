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

template <class Table>
std::vector<std::uint32_t> bestFirst(std::uint32_t (Table::Information::*classId)() const) {
    auto rows = Table::instance()->allInformation();
    std::stable_sort(rows.begin(), rows.end(),
                     [](const auto& a, const auto& b) { return a->quality() > b->quality(); });
    std::vector<std::uint32_t> classIds;
    for (const auto& row : rows) classIds.push_back(((*row).*classId)());
    return classIds;
}

}  // namespace

// --- Icon

void IconListItemLayer::setItem(const control::DisplayData& look, bool isMet) {
    constexpr float kTallestName = 22;  // maximum height of a name; fits into the space below the picture
    control::showPicture(icon_.get(), look.picture);
    setTextWithin(kTallestName, nameLabel_.get(), nameFont_.get(), look.name);
    qualityIcon_->setQuality(look.quality);
    if (isMet_.changeTo(isMet)) playTimeline(isMet ? "enabled" : "disabled");
}

// --- List

bool IconListView::init() {
    using namespace asset_mgr;
    collections_ = {
        Collection{HERO, bestFirst<HeroInfoManager>(&HeroInfoManager::Information::hero_class_id), {}},
        Collection{
            EQUIPMENT, bestFirst<EquipmentInfoManager>(&EquipmentInfoManager::Information::equipment_class_id), {}},
        Collection{SKILL, bestFirst<SkillInfoManager>(&SkillInfoManager::Information::skill_class_id), {}}};
    return GridList::init();
}

void IconListView::refresh(GalleryCatalog catalog) {
    if (catalog == catalog_) return;
    catalog_ = catalog;
    reloadData();
}

void IconListView::refresh(const ArchiveOutputData& archive) {
    const google::protobuf::RepeatedPtrField<ArchiveOutputData::Archive>* const lists[] = {
        &archive.hero_archives(), &archive.equipment_archives(), &archive.skill_archives()};
    for (std::size_t kind = 0; kind < std::size(lists); ++kind) {
        auto& met = collections_[kind].met;
        met.clear();
        for (const auto& entry : *lists[kind])
            // If the server sends a class ID twice, `emplace` keeps the first entry.
            met.emplace(entry.class_id(), entry.archive_status() != UNKNOWN);
    }
    reloadData();
}

bool IconListView::isMet(unsigned record) const {
    const auto found = shown().met.find(shown().classIds[record]);
    return found != shown().met.end() && found->second;
}

Looted IconListView::thing(unsigned record) const {
    Looted thing;
    thing.set_looted_type(LootedType(shown().kind));
    thing.set_item_class_id(shown().classIds[record]);
    return thing;
}

void IconListView::showRecord(IconListItemLayer& layer, unsigned record) {
    layer.setItem(control::findDisplayData(thing(record)).value_or(control::DisplayData()), isMet(record));
}

// --- Main view

void MainUi::onLayoutLoaded() {
    initWidget(iconListView_);
    initWidget(catalogFilterControl_);
    catalogFilterControl_->filterChangedCallback = [this](GalleryCatalog) { slideToChosenTab(); };
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

void MainUi::startWith(GalleryCatalog catalog) {
    catalogFilterControl_->setFilter(catalog);
    showChosenTab();
}

void MainUi::slideToChosenTab() {
    playTimeline("begin_slide", [this] {
        showChosenTab();
        playTimeline("end_slide");
    });
}

}  // namespace qorv::scene::gallery
