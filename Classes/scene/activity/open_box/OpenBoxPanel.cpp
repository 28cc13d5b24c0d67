#include "scene/activity/open_box/OpenBoxPanel.h"

#include "net/contract/Items.h"
#include "panel/ServerCall.h"
#include "user_data/PlayerData.h"

namespace qorv::scene::activity::open_box {

using user_data::PlayerData;

LAYOUT_CLASS(OpenBoxUi);

// --- OpenBoxUi

void OpenBoxUi::onLayoutLoaded() {
    int type = kWooden;
    for (const auto* box : {&box1_, &box2_, &box3_, &box4_}) initWidget(*box, TreasureBoxType(type++));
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
        box->batchCallback = [this](TreasureBoxType type, std::uint32_t count) { open(type, count); };
    }
    view()->instructionCallback = [this] { addChild(instructionPanel_.get()); };

    purchase_ = uniqued_from_object(createNode<panel::ItemPurchase>());
    openingBoxPanel_ = uniqued_from_object(createNode<panel::opening_box::OpeningBoxPanel>());
    instructionPanel_ = uniqued_from_object(createNode<InstructionPanel>());
    if (!openingBoxPanel_) LOG_INFO("OpeningBoxPanel::create failed!");
    if (!instructionPanel_) LOG_INFO("InstructionPanel::create failed!");
    if (!openingBoxPanel_ || !instructionPanel_) return false;
    purchase_->boughtCallback = [this] { refresh(); };
    addChild(purchase_.get());
    openingBoxPanel_->closedCallback = [this](int) { refresh(); };
    return true;
}

void OpenBoxPanel::onBoxButtonClicked(TreasureBoxType type, TreasureBoxButton button) {
    using net::remote_api::contract::game::user_data::ItemUse;
    const bool isRepeated = panel::wasResponseLost<ItemUse>(openingBoxPanel_.get(), chestOf(type), 1u);
    if (button == kKeyButton && isRepeated) return open(type, 1);
    const PlayerData& player = PlayerData::instance();
    const bool hasKey = player.itemExists(keyOf(type));
    if (button == kBoxButton && hasKey) return;
    if (button == kKeyButton && !player.itemExists(chestOf(type))) return purchase_->offer(chestOf(type));
    hasKey ? open(type, 1) : purchase_->offer(keyOf(type));
}

void OpenBoxPanel::open(TreasureBoxType type, std::uint32_t count) {
    openingBoxPanel_->open(chestOf(type), count);
    addChild(openingBoxPanel_.get());
}

}  // namespace qorv::scene::activity::open_box
