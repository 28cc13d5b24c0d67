#include "scene/equipment/SellScene.h"

#include "Entity/Game/UserData/EquipmentSellData.pb.h"
#include "net/contract/Items.h"
#include "panel/ServerCall.h"
#include "scene/SceneSwitcher.h"
#include "scene/equipment/ManageScene.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::equipment {

using net::remote_api::contract::game::user_data::EquipmentSell;
using utility::localizedString;

LAYOUT_CLASS(SellUi, "enter");

// --- View

void SellUi::onLayoutLoaded() {
    constexpr unsigned kMaxSelectedEquipments = 50;
    initWidget(listView_);
    listView_->setOperationMode(control::tableview::kMultiSelect);
    listView_->setMultiSelectLimitation(kMaxSelectedEquipments);
    listView_->selectionChangedCallback = [this] { onSelectionChanged(); };
    onSelectionChanged();
}

void SellUi::onEnter() {
    LayoutWidget::onEnter();
    refreshCurrencies();
    playTimeline("enter");
}

void SellUi::setFilter(CatalogFilter filter) {
    filter_ = filter;
    refresh();
}

void SellUi::refresh() {
    refreshCurrencies();
    const bool canSellCategory = filter_ != kFragments;  // fragments are sold in the equipment scene
    if (canSellCategory) listView_->listIdleEquipmentsForCategory(categoryOf(filter_));
}

std::vector<EquipmentDataPtr> SellUi::selectedEquipments() const {
    std::vector<EquipmentDataPtr> equipments;
    for (const unsigned index : listView_->selection()) equipments.push_back(listView_->equipmentForIndex(index));
    return equipments;
}

void SellUi::onSelectionChanged() {
    std::uint32_t totalPrice = 0;
    for (const EquipmentDataPtr& equipment : selectedEquipments()) totalPrice += equipment->priceForSell();
    setLabelForNumber(priceLabel_.get(), totalPrice);
    const bool hasSelection = !listView_->selection().empty();
    confirmButton_->setVisible(hasSelection);
    backButton_->setVisible(!hasSelection);
}

// --- Scene

SellScene::SellScene() : ViewScene(Ident::kEquipmentSell) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool SellScene::init(CatalogFilter filter) {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->setFilter(filter);
    return true;
}

void SellScene::onEnterTransitionFinished() {
    ViewScene::onEnterTransitionFinished();
    if (mainUi_->isEmptyList()) showNotification(localizedString("NO_AVAILABLE_EQUIPMENT_FOR_SELL"));
}

void SellScene::onButtonClicked(int button) {
    LOG_INFO("Button %d clicked.", button);
    if (button == SellUi::kBack) returnToEquipmentScene();
    if (button == SellUi::kConfirm) confirmSale();
}

void SellScene::returnToEquipmentScene() { utility::SceneSwitcher::replace(createNode<ManageScene>()); }

void SellScene::confirmSale() {
    constexpr std::uint32_t kMinValuableLevel = 10;
    const auto isValuable = [](const EquipmentDataPtr& equipment) {
        return equipment->message().level() >= kMinValuableLevel ||
               equipment->information().quality() > pb::entity::common::B;
    };
    const std::vector<EquipmentDataPtr> equipments = mainUi_->selectedEquipments();
    const bool needsConfirmation = std::any_of(equipments.begin(), equipments.end(), isValuable);
    if (!needsConfirmation) return sellSelectedEquipments();
    auto* const messageBox = showQuestionMessageBox(localizedString("CONFIRM_SELL_RARE"));
    if (!messageBox) return;
    messageBox->setButtons("SELL", "ABORT", [this](Buttons button) {
        if (button == kOk) sellSelectedEquipments();
    });
}

void SellScene::sellSelectedEquipments() {
    std::vector<std::uint32_t> equipmentIds;
    for (const EquipmentDataPtr& equipment : mainUi_->selectedEquipments()) equipmentIds.push_back(equipment->key());
    const auto showReceivedCoins = [this](const EquipmentSell& response) {
        mainUi_->refresh();
        const std::uint32_t coins = response.result().coin();
        auto* const messageBox = showConfirmMessageBox(utility::formatText("PATTERN_EQUIPMENT_SOLD", coins));
        if (!messageBox) return;
        messageBox->setButtons("CONFIRM", /*cancelKey=*/nullptr, [this](Buttons) {
            if (mainUi_->isEmptyList()) returnToEquipmentScene();
        });
    };
    panel::callServer<EquipmentSell>(this, "SELLING_EQUIPMENT", showReceivedCoins, {}, equipmentIds);
}

}  // namespace qorv::scene::equipment
