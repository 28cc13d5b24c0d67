#include "scene/shop/ShopScene.h"

#include "Entity/Game/Server/BarPolicyData.pb.h"
#include "Entity/Game/ShopData/ShopItem.pb.h"
#include "Entity/Game/UserData/HeroDrawData.pb.h"
#include "Routes.h"
#include "TalkingDataSdk.h"
#include "asset_mgr/ShopTables.h"
#include "net/contract/Server.h"
#include "net/contract/Shop.h"
#include "panel/ServerCall.h"
#include "panel/tutorial/Guide.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"

namespace qorv::scene::shop {

namespace contract = net::remote_api::contract::game;
using asset_mgr::ShopItemInfoManager;
using panel::quantity_input::QuantityInputUi;
using panel::tutorial::Guide;
using pb::entity::common::CurrencyType;
using pb::entity::game::shop_data::ShopItem_Information;
using user_data::PlayerData;
using utility::localizedString;

Scene::Scene() : ViewScene(Ident::kShop) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init(Ident returnTo, ShopItemCategory tab) {
    returnTo_ = returnTo;
    if (!ViewScene::init()) return false;
    mainUi_->buttonClickedCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->list().itemClickedCallback = [this](unsigned index, int action) { onItemClicked(index, action); };
    mainUi_->drawCards().drawButtonCallback = [this](int drawType) { onDrawCardButtonClicked(drawType); };
    mainUi_->drawCards().showHeroDetailCallback = [this](std::uint32_t heroClassId) {
        showHeroDetailPanel(heroClassId);
    };
    mainUi_->setFilter(tab);
    if (!createPopup(detailPanel_, &Scene::onDetailPanelClosed, "item detail panel") ||
        !createPopup(itemReceivedPanel_, &Scene::onItemReceivedPanelClosed, "item received panel") ||
        !createPopup(quantityInputPanel_, &Scene::onQuantityInputPanelClosed, "quantity input panel") ||
        !createPopup(drawingCardPanel_, &Scene::onDrawingCardPanelClosed, "drawing card panel") ||
        !createPopup(heroDetailPanel_, "hero detail panel") ||
        !createPopup(moneyExchangePanel_, &Scene::onMoneyExchangePanelClosed, "money exchange panel"))
        return false;
    moneyExchangePanel_->exchangedCallback = [this] { mainUi_->refresh(); };
    invokeBarPolicy();
    return true;
}

// --- Buttons

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) goBack();
    if (button == MainUi::kCharge) routes::pushChargeScene();
}

void Scene::goBack() {
    if (returnTo_ == Ident::kTown) routes::toTown();
    if (returnTo_ == Ident::kFormation) routes::toFormation();
    if (returnTo_ == Ident::kBackpack) routes::toBackpack();
}

// --- Items and packs

void Scene::onItemClicked(unsigned index, int action) {
    const std::uint32_t itemClassId = mainUi_->list().itemClassIdForIndex(index);
    if (action == kPurchaseItem) return beforePurchase(itemClassId);
    detailPanel_->view()->setItemClassId(itemClassId);
    addChild(detailPanel_.get());
}

void Scene::onDetailPanelClosed(int reason) {
    if (reason == kPurchase) beforePurchase(detailPanel_->view()->itemClassId());
}

void Scene::beforePurchase(std::uint32_t itemClassId) {
    const auto* const item = ShopItemInfoManager::instance()->informationForClassId(itemClassId);
    if (!item) return LOG_WARNING("Can't find info from ShopItemInfoManager by id:%u", itemClassId);
    const std::uint32_t ownedAmount = PlayerData::instance().amountForCurrencyType(item->currency_type());
    if (ownedAmount < ShopItemInfoManager::priceOf(*item))
        return showNoMoneyMessageBoxForPurchasingItem(item->currency_type());
    const bool isSoldSingly = item->limited_buy_times() == 1;  // the player can't choose a quantity
    if (isSoldSingly)
        confirmPurchase(*item);
    else
        askForQuantity(*item);
}

void Scene::showNoMoneyMessageBoxForPurchasingItem(int currencyType) {
    if (currencyType == CurrencyType::COIN) return addChild(moneyExchangePanel_.get());
    showNoEnoughMoneyMessageBox(currencyType);
}

void Scene::onMoneyExchangePanelClosed(int reason) {
    mainUi_->refresh();
    if (reason == panel::money_exchange::kCharge) routes::pushChargeScene();
}

void Scene::confirmPurchase(const ShopItem_Information& item) {
    const char* const currencyKey = item.currency_type() == CurrencyType::DIAMOND ? "DIAMOND" : "COIN";
    auto* const messageBox =
        showQuestionMessageBox(utility::formatText("CONFIRM_PURCHASE_%u_%s_%s", ShopItemInfoManager::priceOf(item),
                                                   localizedString(currencyKey), item.item_name()));
    if (!messageBox) return;
    messageBox->setButtons("BUY", "CANCEL", [this, itemClassId = item.item_class_id()](Buttons button) {
        constexpr std::uint32_t quantity = 1;
        if (button == kOk) invokePurchase(itemClassId, quantity);
    });
}

void Scene::askForQuantity(const ShopItem_Information& item) {
    const std::uint32_t price = ShopItemInfoManager::priceOf(item);
    const std::uint32_t ownedAmount = PlayerData::instance().amountForCurrencyType(item.currency_type());
    // If the item has no purchase limit, `purchaseLimit` is 0, and so is `maxQuantity`, which means unlimited. The
    // player can then choose a quantity that is too expensive, but the server refuses the purchase.
    const std::uint32_t purchaseLimit = item.limited_buy_times();
    const std::uint32_t maxQuantity = price == 0 ? purchaseLimit : std::min(ownedAmount / price, purchaseLimit);
    quantityInputPanel_->setPanel(item.item_name(), item.currency_type(), price, maxQuantity, QuantityInputUi::kBuy);
    quantityInputPanel_->itemClassId = item.item_class_id();
    addChild(quantityInputPanel_.get());
}

void Scene::onQuantityInputPanelClosed(int reason) {
    if (reason == QuantityInputUi::kOk)
        invokePurchase(quantityInputPanel_->itemClassId, quantityInputPanel_->view()->quantity);
}

void Scene::invokePurchase(std::uint32_t itemClassId, std::uint32_t quantity) {
    const auto reportSuccess = [this, itemClassId, quantity](const auto&) {
        mainUi_->refresh();
        showNotification(localizedString("PURCHASE_SUCCESSED"));
        TalkingDataSdk::instance().purchaseItemFinished(itemClassId, quantity);
    };
    constexpr bool kInstantConsume = false;
    panel::callServer<contract::shop_data::Purchase>(this, "PURCHASE_ITEM", reportSuccess, {}, itemClassId, quantity,
                                                     kInstantConsume);
}

// --- Recruiting heroes

void Scene::invokeBarPolicy() {
    const auto showPrices = [this](const contract::server::BarPolicy& response) {
        mainUi_->drawCards().setBarPolicyDataList(response.result().policy_data());
        drawingCardPanel_->clearBarPolicyData();  // older than this response
    };
    panel::callServer<contract::server::BarPolicy>(this, "GETTING_BAR_POLICY", showPrices,
                                                   {.onCancelled = [this] { goBack(); }});
}

void Scene::showHeroDetailPanel(std::uint32_t heroClassId) {
    heroDetailPanel_->view()->setClassId(heroClassId);
    addChild(heroDetailPanel_.get());
}

void Scene::onDrawCardButtonClicked(int drawType) {
    const auto price = mainUi_->drawCards().currentPriceForDraw(drawType);
    if (!price) return;  // the server hasn't sent the price yet
    const bool canPay = PlayerData::instance().itemQuantityForClassId(kDiamond) >= *price;
    if (canPay)
        drawHero(drawType);
    else
        showNoEnoughMoneyMessageBox(CurrencyType::DIAMOND);
}

void Scene::drawHero(int drawType) {
    drawingCardPanel_->drawCardWithType(drawType);
    addChild(drawingCardPanel_.get());
}

void Scene::onDrawingCardPanelClosed(int reason) {
    if (reason != DrawingCardPanel::kFinished) return;
    const auto& prices = drawingCardPanel_->barPolicyData();
    if (prices) mainUi_->drawCards().setBarPolicyDataList(prices->policy_data());
    mainUi_->refresh();
    if (!drawnRewards()->empty()) showReceivedItem();
}

void Scene::showReceivedItem() {
    if (drawingCardPanel_->drawType() == pb::entity::game::user_data::TEN)
        return routes::pushRewardList(ident_, drawingCardPanel_->loots());
    showFirstReward(*itemReceivedPanel_);
}

void Scene::showFirstReward(panel::item_received::ItemReceivedPanel& popup) {
    using namespace pb::entity::common;
    const Looted& reward = drawnRewards()->Get(0);
    const bool isHero = reward.looted_type() == HERO || reward.looted_type() == SOUL;
    popup.view()->showLootWithMode(reward, isHero ? panel::item_received::kOneHero : panel::item_received::kOneItem);
    addChild(&popup);
}

void Scene::onItemReceivedPanelClosed(int reason) {
    if (reason == panel::item_received::kShowHero) routes::toHeroes(kHeroes);
}

// --- Tutorial

bool SceneWithTutorial::init(Ident returnTo, ShopItemCategory tab) {
    if (!Scene::init(returnTo, tab) || !createPopup(drawHeroPanel_, "drawn hero panel")) return false;
    drawHeroPanel_->closedCallback = [this](int) {
        Guide::of(this).show<panel::tutorial::TutorialUi_step20>(mainUi_->exitButton());
    };
    Guide::of(this).show<panel::tutorial::TutorialUi_step18>([this] { return mainUi_->drawCards().drawButtons(); });
    return true;
}

void SceneWithTutorial::onDrawCardButtonClicked(int) {
    Guide::of(this).endStep();
    drawHero(pb::entity::game::user_data::NEWBIE);
}

void SceneWithTutorial::showReceivedItem() { showFirstReward(*drawHeroPanel_); }

}  // namespace qorv::scene::shop

void qorv::routes::toShop(scene::Ident returnTo) {
    scene::loading::goTo<scene::shop::Scene>(returnTo, scene::shop::kHeroCards);
}
void qorv::routes::toShopTutorial(scene::Ident returnTo) {
    scene::loading::goTo<scene::shop::SceneWithTutorial>(returnTo, scene::shop::kHeroCards);
}
