#include "scene/backpack/ItemList.h"

#include "control/DisplayData.h"
#include "scene/activity/open_box/TreasureBox.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Utf8String.h"

namespace qorv::scene::backpack {

using control::tableview::Item;

LAYOUT_CLASS(ListItemLayer);
LAYOUT_CLASS(ListView);

namespace {

/// Returns whether the player can open the item now. A treasure chest requires a matching key.
bool canOpen(const user_data::ItemData& item) {
    using namespace activity::open_box;
    for (const TreasureBoxType type : {kWooden, kBronze, kSilver, kGolden}) {
        const bool isChest = item.key() == chestClassIdOf(type);
        if (isChest) return user_data::PlayerData::instance().itemExists(keyClassIdOf(type));
    }
    return item.openable();
}

}  // namespace

// --- Row

void ListItemLayer::setItem(const user_data::ItemData& item) {
    constexpr float kMaxQuantityWidth = 44;
    constexpr unsigned kSmallPicture = 0;
    const auto& row = item.information();
    control::showPicture(icon_.get(), control::displayDataOf(row, kSmallPicture).picture);
    nameLabel_->setText(row.name());
    setLabel(quantityLabel_.get(), item.message().quantity());
    shrinkToWidth(kMaxQuantityWidth, quantityLabel_.get());
    descriptionLabel_->setText(utility::Utf8String::excerptOf(row.description()));
    openButton_->setVisible(item.openable());
    useButton_->setVisible(item.useable());
    buttonLabel_->setVisible(item.openable() || item.useable());
    playTimelineOf(buttonLabel_.get(), item.openable() ? "open" : "use");
    sellingButton_->setEnabled(item.sellingPrice() != 0);
}

void ListItemLayer::setItemState(Item::State state) {
    playTimelineOf(background_.get(), state == Item::kNormal ? "normal" : "selected");
}

// --- List

void ListView::refresh() {
    replaceRows(
        std::make_shared<const user_data::RecordList<user_data::ItemData>>(user_data::PlayerData::instance().items()));
}

unsigned ListView::firstOpenablePackageIndex() const {
    unsigned index = 0;
    while (index < rowCount() && !canOpen(*itemForIndex(index))) ++index;
    return index;
}

bool ListView::scrollToFirstOpenablePackage() {
    const unsigned index = firstOpenablePackageIndex();
    if (index == rowCount()) return false;
    verticalCenterForIndex(index);
    return true;
}

engine::Node* ListView::firstOpenButton() const {
    const ListItemLayer* const row = visibleRow(firstOpenablePackageIndex());
    return row ? row->openButton() : nullptr;
}

}  // namespace qorv::scene::backpack
