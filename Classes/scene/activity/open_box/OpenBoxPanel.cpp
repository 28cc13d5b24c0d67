#include "scene/activity/open_box/OpenBoxPanel.h"

#include "user_data/PlayerData.h"

namespace qorv::scene::activity::open_box {

using user_data::PlayerData;

LAYOUT_CLASS(OpenBoxUi);

// --- OpenBoxUi

void OpenBoxUi::onLayoutLoaded() {
    initWidget(box1_, kWooden);
    initWidget(box2_, kBronze);
    initWidget(box3_, kSilver);
    initWidget(box4_, kGolden);
}

void OpenBoxUi::refresh() {
    for (TreasureBox* const box : boxes()) box->refresh();
    refreshCurrencies();
}

// --- OpenBoxPanel

bool OpenBoxPanel::init() {
    if (!HubPanel::init()) return false;
    for (TreasureBox* const box : view()->boxes()) {
        box->clickedCallback = [this](TreasureBoxType type, TreasureBoxButton button) {
            onBoxButtonClicked(type, button);
        };
        box->batchOpenCallback = [this](TreasureBoxType type, std::uint32_t count) { open(type, count); };
    }
    view()->instructionButtonCallback = [this] { addChild(instructionPanel_.get()); };

    itemPurchase_ = uniqued_from_object(createNode<panel::ItemPurchase>());
    openingBoxPanel_ = uniqued_from_object(createNode<panel::opening_box::OpeningBoxPanel>());
    instructionPanel_ = uniqued_from_object(createNode<InstructionPanel>());
    if (!openingBoxPanel_) LOG_INFO("OpeningBoxPanel::create failed!");
    if (!instructionPanel_) LOG_INFO("InstructionPanel::create failed!");
    if (!openingBoxPanel_ || !instructionPanel_) return false;
    itemPurchase_->purchasedCallback = [this] { refresh(); };
    addChild(itemPurchase_.get());
    openingBoxPanel_->closedCallback = [this](int) { refresh(); };
    return true;
}

/// `kKeyButton` opens a chest, or lets the player buy the missing chest or key. `kBoxButton` lets the player buy a key
/// if they have none.
void OpenBoxPanel::onBoxButtonClicked(TreasureBoxType type, TreasureBoxButton button) {
    const PlayerData& player = PlayerData::instance();
    const bool hasChest = player.itemExists(chestClassIdOf(type));
    const bool hasKey = player.itemExists(keyClassIdOf(type));
    if (button == kBoxButton && hasKey) return;  // the button only displays the number of keys
    if (button == kKeyButton && !hasChest)
        itemPurchase_->offer(chestClassIdOf(type));
    else if (!hasKey)
        itemPurchase_->offer(keyClassIdOf(type));
    else
        open(type, 1);
}

void OpenBoxPanel::open(TreasureBoxType type, std::uint32_t count) {
    openingBoxPanel_->open(chestClassIdOf(type), count);
    addChild(openingBoxPanel_.get());
}

}  // namespace qorv::scene::activity::open_box
