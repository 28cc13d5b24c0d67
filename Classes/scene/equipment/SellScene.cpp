#include "scene/equipment/SellScene.h"

#include "Entity/Game/UserData/EquipmentSellData.pb.h"
#include "net/contract/Items.h"
#include "panel/ServerCall.h"
#include "scene/SceneSwitcher.h"
#include "scene/equipment/ManageScene.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::equipment {

using net::remote_api::contract::game::user_data::EquipmentSell;
using user_data::PlayerData;
using utility::localizedString;

LAYOUT_CLASS(SellUi, "enter");

// --- View

void SellUi::onLayoutLoaded() {
    constexpr unsigned kMax = 50;
    initWidget(listView_);
    listView_->setOperationMode(control::tableview::kMultiSelect);
    listView_->setMultiSelectLimitation(kMax);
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
    if (filter_ != kFragments) listView_->listIdleEquipmentsForCategory(categoryOf(filter_));
}

std::vector<EquipmentDataPtr> SellUi::chosen() const {
    std::vector<EquipmentDataPtr> pieces;
    for (const unsigned index : listView_->selection()) pieces.push_back(listView_->equipmentForIndex(index));
    return pieces;
}

/// Called when the player changes the selection. If the response to a sale was lost, a background sync may already have
/// removed the sold pieces. In this case, reloads the list, and only keeps the other pieces selected.
void SellUi::onSelectionChanged() {
    auto pieces = chosen();
    const auto isSold = [](const auto& piece) { return !PlayerData::instance().equipmentForId(piece->key()); };
    if (std::erase_if(pieces, isSold) != 0) {
        refresh();
        for (unsigned index = 0; index < listView_->rowCount(); ++index)
            if (std::ranges::count(pieces, listView_->equipmentForIndex(index)) != 0) listView_->select(index);
        return;
    }
    std::uint32_t price = 0;
    for (const EquipmentDataPtr& piece : pieces) price += piece->priceForSell();
    setLabelForNumber(priceLabel_.get(), price);
    confirmButton_->setVisible(!listView_->selection().empty());
    backButton_->setVisible(listView_->selection().empty());
}

// --- Scene

SellScene::SellScene() : ViewScene(Ident::kEquipmentSell) {
    releaseUnused();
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
    if (mainUi_->isEmpty()) showNotification(localizedString("NO_AVAILABLE_EQUIPMENT_FOR_SELL"));
}

void SellScene::onButtonClicked(int button) {
    LOG_INFO("Button %d clicked.", button);
    if (button == SellUi::kBack) leave();
    if (button == SellUi::kConfirm) confirmSale();
}

/// Returns to the equipment scene, which restores its tab and scroll position.
void SellScene::leave() { utility::SceneSwitcher::replace(createNode<ManageScene>()); }

void SellScene::confirmSale() {
    const auto isPrecious = [](const EquipmentDataPtr& piece) {
        return piece->message().level() > 9 || piece->information().quality() > pb::entity::common::B;
    };
    const auto pieces = mainUi_->chosen();
    if (std::none_of(pieces.begin(), pieces.end(), isPrecious)) return sell();
    auto* const box = showQuestionMessageBox(localizedString("CONFIRM_SELL_RARE"));
    if (!box) return;
    box->setAnswers("SELL", "ABORT", [this](Buttons button) {
        if (button == kOk) sell();
    });
}

void SellScene::sell() {
    std::vector<std::uint32_t> ids;
    for (const EquipmentDataPtr& piece : mainUi_->chosen()) ids.push_back(piece->key());
    const auto tell = [this](const EquipmentSell& answer) {
        mainUi_->refresh();
        auto* const box = showConfirmMessageBox(utility::formatText("PATTERN_EQUIPMENT_SOLD", answer.result().coin()));
        if (!box) return;
        box->setAnswers("CONFIRM", nullptr, [this](Buttons) {
            if (mainUi_->isEmpty()) leave();
        });
    };
    panel::callServer<EquipmentSell>(this, "SELLING_EQUIPMENT", tell, {}, ids);
}

}  // namespace qorv::scene::equipment
