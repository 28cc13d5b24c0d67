#include "scene/shop/ShopScene.h"

#include "Entity/Game/Server/BarPolicyData.pb.h"
#include "Entity/Game/ShopData/ShopItem.pb.h"
#include "Entity/Game/UserData/HeroDrawData.pb.h"
#include "Routes.h"
#include "TalkingDataSdk.h"
#include "asset_mgr/ShopTables.h"
#include "net/contract/Heroes.h"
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
    releaseUnused();
    TRACE_CONSTRUCTION();
}

bool Scene::init(Ident returnTo, ShopItemCategory tab) {
    returnTo_ = returnTo;
    if (!ViewScene::init()) return false;
    mainUi_->buttonClickedCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->list().itemClickedCallback = [this](unsigned index, int code) { onItemClicked(index, code); };
    mainUi_->drawCards().drawButtonCallback = [this](int drawType) { onDrawCardButtonClicked(drawType); };
    mainUi_->drawCards().showHeroDetailCallback = [this](std::uint32_t classId) { showHeroDetailPanel(classId); };
    mainUi_->setFilter(tab);
    if (!makePopup(detailPanel_, &Scene::onDetailPanelClosed, "item detail panel") ||
        !makePopup(itemReceivedPanel_, &Scene::onItemReceivedPanelClosed, "item received panel") ||
        !makePopup(quantityInputPanel_, &Scene::onQuantityInputPanelClosed, "quantity input panel") ||
        !makePopup(drawingCardPanel_, &Scene::onDrawingCardPanelClosed, "drawing card panel") ||
        !makePopup(heroDetailPanel_, "hero detail panel") ||
        !makePopup(moneyExchangePanel_, &Scene::onMoneyExchangePanelClosed, "money exchange panel"))
        return false;
    moneyExchangePanel_->exchangedCallback = [this] { mainUi_->refresh(); };
    invokeBarPolicy();
    return true;
}

// --- Buttons

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) goBack();
    if (button == MainUi::kCharge) routes::pushCharge();
}

void Scene::goBack() {
    if (returnTo_ == Ident::kTown) routes::toTown();
    if (returnTo_ == Ident::kFormation) routes::toFormation();
    if (returnTo_ == Ident::kBackpack) routes::toBackpack();
}

// --- Items and packs

void Scene::onItemClicked(unsigned index, int code) {
    const std::uint32_t itemClassId = mainUi_->list().itemClassIdForIndex(index);
    if (code == kPurchaseItem) return beforePurchase(itemClassId);
    detailPanel_->view()->setItemClassId(itemClassId);
    addChild(detailPanel_.get());
}

void Scene::onDetailPanelClosed(int reason) {
    if (reason == kPurchase) beforePurchase(detailPanel_->view()->itemClassId());
}

void Scene::beforePurchase(std::uint32_t itemClassId) {
    const auto* const item = ShopItemInfoManager::instance()->informationForClassId(itemClassId);
    if (!item) return LOG_WARNING("Can't find info from ShopItemInfoManager by id:%u", itemClassId);
    const std::uint32_t owned = PlayerData::instance().amountForCurrencyType(item->currency_type());
    const bool isPack = item->limited_buy_times() == 1;
    const bool isRepeated =
        isPack && panel::wasResponseLost<contract::shop_data::Purchase>(this, itemClassId, 1u, false);
    if (!isRepeated && owned < ShopItemInfoManager::priceOf(*item))
        return showNoMoneyMessageBoxForPurchasingItem(item->currency_type());
    isPack ? confirmPurchase(*item) : askForQuantity(*item);
}

void Scene::showNoMoneyMessageBoxForPurchasingItem(int currencyType) {
    mainUi_->refresh();  // a background sync may have changed the displayed amounts
    if (currencyType == CurrencyType::COIN) return addChild(moneyExchangePanel_.get());
    showNoEnoughMoneyMessageBox(currencyType);
}

void Scene::onMoneyExchangePanelClosed(int reason) {
    mainUi_->refresh();
    if (reason == panel::money_exchange::kCharge) routes::pushCharge();
}

void Scene::confirmPurchase(const ShopItem_Information& item) {
    const char* const currency = item.currency_type() == CurrencyType::DIAMOND ? "DIAMOND" : "COIN";
    auto* const box = showQuestionMessageBox(utility::formatText(
        "CONFIRM_PURCHASE_%u_%s_%s", ShopItemInfoManager::priceOf(item), localizedString(currency), item.item_name()));
    if (!box) return;
    box->setAnswers("BUY", "CANCEL", [this, itemClassId = item.item_class_id()](Buttons button) {
        if (button == kOk) invokePurchase(itemClassId, 1);
    });
}

void Scene::askForQuantity(const ShopItem_Information& item) {
    const std::uint32_t price = ShopItemInfoManager::priceOf(item);
    const std::uint32_t owned = PlayerData::instance().amountForCurrencyType(item.currency_type());
    // A limit of 0 means unlimited. The popup then uses its own maximum, and the server decides whether the player can
    // pay.
    const std::uint32_t limit = item.limited_buy_times();
    quantityInputPanel_->setPanel(item.item_name(), item.currency_type(), price,
                                  price == 0 ? limit : std::min(owned / price, limit), QuantityInputUi::kBuy);
    quantityInputPanel_->itemClassId = item.item_class_id();
    addChild(quantityInputPanel_.get());
}

void Scene::onQuantityInputPanelClosed(int reason) {
    if (reason == QuantityInputUi::kOk)
        invokePurchase(quantityInputPanel_->itemClassId, quantityInputPanel_->view()->quantity);
}

void Scene::invokePurchase(std::uint32_t itemClassId, std::uint32_t quantity) {
    const auto bought = [this, itemClassId, quantity](const auto&) {
        mainUi_->refresh();
        showNotification(localizedString("PURCHASE_SUCCESSED"));
        TalkingDataSdk::instance().purchaseItemFinished(itemClassId, quantity);
    };
    // Also update the displayed currencies if the server refuses the purchase. An earlier purchase may have succeeded
    // although its response was lost. The refusal then contains the player's current amounts.
    const auto refused = [this](const auto&) {
        mainUi_->refresh();
        return false;
    };
    panel::callServer<contract::shop_data::Purchase>(this, "PURCHASE_ITEM", bought, {.failed = refused}, itemClassId,
                                                     quantity, false);
}

// --- Recruiting heroes

void Scene::invokeBarPolicy() {
    const auto show = [this](const contract::server::BarPolicy& answer) {
        mainUi_->drawCards().setBarPolicyDataList(answer.result().policy_data());
    };
    panel::callServer<contract::server::BarPolicy>(this, "GETTING_BAR_POLICY", show,
                                                   {.cancelled = [this] { goBack(); }});
}

void Scene::showHeroDetailPanel(std::uint32_t heroClassId) {
    heroDetailPanel_->view()->setClassId(heroClassId);
    addChild(heroDetailPanel_.get());
}

void Scene::onDrawCardButtonClicked(int drawType) {
    const auto price = mainUi_->drawCards().currentPriceForDraw(drawType);
    if (!price) return;
    const bool canPay = PlayerData::instance().itemQuantityForClassId(kDiamond) >= *price;
    if (canPay || panel::wasResponseLost<contract::user_data::HeroDraw>(drawingCardPanel_.get(), drawType))
        return drawHero(drawType);
    showNoEnoughMoneyMessageBox(CurrencyType::DIAMOND);
}

void Scene::drawHero(int drawType) {
    drawingCardPanel_->drawCardWithType(drawType);
    addChild(drawingCardPanel_.get());
}

void Scene::onDrawingCardPanelClosed(int reason) {
    if (reason != DrawingCardPanel::kFinished) return;
    mainUi_->drawCards().setBarPolicyDataList(drawingCardPanel_->barPolicyData()->policy_data());
    mainUi_->refresh();
    if (!drawn()->empty()) showReceivedItem();
}

void Scene::showReceivedItem() {
    if (drawingCardPanel_->drawType() == pb::entity::game::user_data::TEN)
        return routes::pushRewardList(ident_, drawingCardPanel_->loots());
    showOneReceived(*itemReceivedPanel_);
}

void Scene::showOneReceived(panel::item_received::ItemReceivedPanel& received) {
    using namespace pb::entity::common;
    const Looted& card = drawn()->Get(0);
    const bool isHero = card.looted_type() == HERO || card.looted_type() == SOUL;
    received.view()->showLootWithMode(card, isHero ? panel::item_received::kOneHero : panel::item_received::kOneItem);
    addChild(&received);
}

void Scene::onItemReceivedPanelClosed(int reason) {
    if (reason == panel::item_received::kShowHero) routes::toHeroes(kHeroes);
}

// --- Tutorial

bool SceneWithTutorial::init(Ident returnTo, ShopItemCategory tab) {
    if (!Scene::init(returnTo, tab) || !makePopup(drawHeroPanel_, "drawn hero panel")) return false;
    drawHeroPanel_->closedCallback = [this](int) {
        Guide::of(this).show<panel::tutorial::TutorialUi_step20>(mainUi_->exitButton());
    };
    Guide::of(this).show<panel::tutorial::TutorialUi_step18>([this] { return mainUi_->drawCards().drawButtons(); });
    return true;
}

void SceneWithTutorial::onDrawCardButtonClicked(int) {
    Guide::of(this).end();
    drawHero(pb::entity::game::user_data::NEWBIE);
}

void SceneWithTutorial::showReceivedItem() { showOneReceived(*drawHeroPanel_); }

}  // namespace qorv::scene::shop

void qorv::routes::toShop(scene::Ident returnTo) {
    scene::loading::goTo<scene::shop::Scene>(returnTo, scene::shop::kHeroCards);
}
void qorv::routes::toShopGuided(scene::Ident returnTo) {
    scene::loading::goTo<scene::shop::SceneWithTutorial>(returnTo, scene::shop::kHeroCards);
}
