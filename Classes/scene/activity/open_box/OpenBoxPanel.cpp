#include "scene/activity/open_box/OpenBoxPanel.h"

#include "Entity/Game/ShopData/ShopItem.pb.h"
#include "TalkingDataSdk.h"
#include "asset_mgr/ShopTables.h"
#include "net/contract/Shop.h"
#include "panel/ServerCall.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"

namespace qorv::scene::activity::open_box {

using asset_mgr::ShopItemInfoManager;
using panel::quantity_input::QuantityInputUi;
using user_data::PlayerData;
using utility::localizedString;

LAYOUT_CLASS(OpenBoxUi);

// --- The view

void OpenBoxUi::onLayoutLoaded() {
    int type = kWooden;
    for (const auto* box : {&box1_, &box2_, &box3_, &box4_}) finishLayout(*box, TreasureBoxType(type++));
}

void OpenBoxUi::refresh() {
    for (TreasureBox* const box : boxes()) box->refresh();
    showPurse();
}

// --- The panel

bool OpenBoxPanel::init() {
    if (!HubPanel::init()) return false;
    for (TreasureBox* const box : view()->boxes()) {
        box->clickedCallback = [this](TreasureBoxType type, TreasureBoxButton button) {
            onBoxButtonClicked(type, button);
        };
        box->batchCallback = [this](TreasureBoxType type, std::uint32_t count) { open(type, count); };
    }
    view()->instructionCallback = [this] { addChild(instructionPanel_.get()); };

    quantityInputPanel_ = uniqued_from_object(createNode<panel::quantity_input::QuantityInputPanel>());
    openingBoxPanel_ = uniqued_from_object(createNode<panel::opening_box::OpeningBoxPanel>());
    instructionPanel_ = uniqued_from_object(createNode<InstructionPanel>());
    if (!quantityInputPanel_) LOG_INFO("QuantityInputPanel::create failed!");
    if (!openingBoxPanel_) LOG_INFO("OpeningBoxPanel::create failed!");
    if (!instructionPanel_) LOG_INFO("InstructionPanel::create failed!");
    if (!quantityInputPanel_ || !openingBoxPanel_ || !instructionPanel_) return false;
    quantityInputPanel_->closedCallback = [this](int reason) { onQuantityInputPanelClosed(reason); };
    openingBoxPanel_->closedCallback = [this](int) { refresh(); };
    return true;
}

void OpenBoxPanel::onBoxButtonClicked(TreasureBoxType type, TreasureBoxButton button) {
    const PlayerData& player = PlayerData::instance();
    const bool hasKey = player.itemExists(keyOf(type));
    if (button == kBoxButton && hasKey) return;
    if (button == kKeyButton && !player.itemExists(chestOf(type))) return showBuyItemMessageBox(chestOf(type));
    hasKey ? open(type, 1) : showBuyItemMessageBox(keyOf(type));
}

void OpenBoxPanel::open(TreasureBoxType type, std::uint32_t count) {
    openingBoxPanel_->open(chestOf(type), count);
    addChild(openingBoxPanel_.get());
}

// --- What is missing

void OpenBoxPanel::showBuyItemMessageBox(std::uint32_t itemClassId) {
    const auto* const item = ShopItemInfoManager::instance()->informationForClassId(itemClassId);
    if (!item) return void(showNotification(localizedString("NO_GOODS")));
    auto* const box = showQuestionMessageBox(
        utility::formatText("PATTERN_BUY_ITEM", item->item_name(), ShopItemInfoManager::priceOf(*item)));
    if (!box) return;
    box->setAnswers("BUY", "CANCEL", [this, itemClassId](Buttons button) {
        if (button == kOk) buyItem(itemClassId);
    });
}

void OpenBoxPanel::buyItem(std::uint32_t itemClassId) {
    const auto* const item = ShopItemInfoManager::instance()->informationForClassId(itemClassId);
    if (!item) return;
    const std::uint32_t price = ShopItemInfoManager::priceOf(*item);
    const std::uint32_t purse = PlayerData::instance().amountForCurrencyType(item->currency_type());
    // Whatever the currency is: diamonds buy the others.
    if (purse < price) return showNoEnoughMoneyMessageBox(pb::entity::common::DIAMOND);
    quantityInputPanel_->setPanel(item->item_name(), item->currency_type(), price, price != 0 ? purse / price : 0,
                                  QuantityInputUi::kBuy);
    quantityInputPanel_->itemClassId = itemClassId;
    addChild(quantityInputPanel_.get());
}

void OpenBoxPanel::onQuantityInputPanelClosed(int reason) {
    if (reason == QuantityInputUi::kOk)
        invokePurchase(quantityInputPanel_->itemClassId, quantityInputPanel_->view()->quantity);
}

void OpenBoxPanel::invokePurchase(std::uint32_t itemClassId, std::uint32_t count) {
    using net::remote_api::contract::game::shop_data::Purchase;
    const auto bought = [this, itemClassId, count](const Purchase&) {
        refresh();
        showNotification(localizedString("PURCHASE_SUCCESSED"));
        TalkingDataSdk::instance().purchaseItemFinished(itemClassId, count);
    };
    panel::callServer<Purchase>(this, "PURCHASE_ITEM", bought, {}, itemClassId, count, false);
}

}  // namespace qorv::scene::activity::open_box
