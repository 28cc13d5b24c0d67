#include "scene/inherit/InheritScene.h"

#include "Entity/Game/ShopData/ShopItem.pb.h"
#include "Routes.h"
#include "TalkingDataSdk.h"
#include "asset_mgr/ShopTables.h"
#include "net/contract/Heroes.h"
#include "net/contract/Shop.h"
#include "panel/ServerCall.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"

namespace qorv::scene::inherit {

namespace contract = net::remote_api::contract::game;
using panel::callServer;
using panel::quantity_input::QuantityInputUi;
using user_data::PlayerData;
using utility::localizedString;
using utility::SceneSwitcher;

Scene::Scene() : ViewScene(Ident::kInherit) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init(Ident returnTo, const HeroDataPtr& targetHero) {
    if (!ViewScene::init()) return false;
    returnIdent_ = returnTo;
    targetHero_ = targetHero;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->setTargetHero(targetHero);
    if (!createPopup(selectHeroScene_, "hero picker") || !createPopup(selectPotionScene_, "potion picker") ||
        !createPopup(resultPanel_, &Scene::onResultPanelClosed, "result panel") ||
        !createPopup(quantityInputPanel_, &Scene::onQuantityInputPanelClosed, "quantity input panel"))
        return false;
    selectHeroScene_->confirmedCallback = [this](const HeroDataPtr& hero) { mainUi_->setConsumeHero(hero); };
    selectPotionScene_->confirmedCallback = [this](const ItemDataPtr& potion, int action) {
        onPotionSelected(potion, action);
    };
    refreshPotionIcon();
    return true;
}

void Scene::goBack() { routes::leaveUpgradeScene(returnIdent_); }

/// Selects the better potion, unless the player only has the ordinary one.
void Scene::refreshPotionIcon() {
    const PlayerData& player = PlayerData::instance();
    const ItemDataPtr ordinaryPotion = player.itemForClassId(kInheritPotion);
    const ItemDataPtr greatPotion = player.itemForClassId(kGreatInheritPotion);
    const bool hasOnlyOrdinaryPotion =
        ordinaryPotion->message().quantity() != 0 && greatPotion->message().quantity() == 0;
    mainUi_->setPotion(hasOnlyOrdinaryPotion ? ordinaryPotion : greatPotion);
}

// --- Player input

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) goBack();
    if (button == MainUi::kConfirm) inheritHero();
    if (button == MainUi::kSelectConsumedHero) showSelectHeroScene();
    if (button == MainUi::kSelectPotion) SceneSwitcher::push(selectPotionScene_.get(), /*animated=*/false);
}

void Scene::inheritHero() {
    if (!mainUi_->consumeHero()) {
        showNotification(localizedString("NO_CONSUME_HERO"));
        return;
    }
    const bool hasPotion = mainUi_->potion()->message().quantity() != 0;
    if (hasPotion)
        invokeHeroInherit();
    else
        showAskBuyPotionMessageBox();
}

void Scene::showSelectHeroScene() {
    if (!PlayerData::instance().haveHeroForInherit(targetHero_)) {
        showNotification(localizedString("NO_AVAILABLE_HERO_FOR_INHERIT"));
        return;
    }
    selectHeroScene_->refresh(mainUi_->consumeHero(), targetHero_);
    SceneSwitcher::push(selectHeroScene_.get(), /*animated=*/false);
}

void Scene::onPotionSelected(const ItemDataPtr& potion, int action) {
    mainUi_->setPotion(potion);
    if (action == kBuyPotion) buyCurrentPotion();
}

/// Called after an XP transfer. If the hero can't receive any more XP, shows a message and then leaves the scene.
void Scene::onResultPanelClosed(int) {
    if (!targetHero_->maxLevelReached()) return;
    auto* const messageBox = showConfirmMessageBox(localizedString("MAX_LEVEL_REACHED"));
    constexpr const char* kNoCancelButton = nullptr;
    if (messageBox) messageBox->setButtons("CONFIRM", kNoCancelButton, [this](Buttons) { goBack(); });
}

// --- Potions

void Scene::showAskBuyPotionMessageBox() {
    auto* const messageBox = showQuestionMessageBox(localizedString("NO_INHERIT_POTION"));
    if (!messageBox) return;
    messageBox->setButtons("BUY", "ABORT", [this](Buttons button) {
        if (button == kOk) buyCurrentPotion();
    });
}

void Scene::buyCurrentPotion() {
    const std::uint32_t itemClassId = mainUi_->potion()->key();
    const auto* const shopItem = asset_mgr::ShopItemInfoManager::instance()->informationForClassId(itemClassId);
    if (!shopItem) {
        LOG_WARNING("Can't find shop item information by class id:%u", itemClassId);
        return;
    }
    const std::uint32_t price = asset_mgr::ShopItemInfoManager::priceOf(*shopItem);
    const std::uint32_t ownedMoney = PlayerData::instance().amountForCurrencyType(shopItem->currency_type());
    if (ownedMoney < price) return showNoEnoughMoneyMessageBox(shopItem->currency_type());
    const std::uint32_t maxQuantity = price == 0 ? QuantityInputUi::kUnlimited : ownedMoney / price;
    quantityInputPanel_->setPanel(shopItem->item_name(), shopItem->currency_type(), price, maxQuantity,
                                  QuantityInputUi::kBuy);
    addChild(quantityInputPanel_.get());
}

void Scene::onQuantityInputPanelClosed(int reason) {
    if (reason == QuantityInputUi::kOk) invokePurchase(quantityInputPanel_->view()->quantity);
}

// --- Server calls

void Scene::invokeHeroInherit() {
    const auto showImprovedHero = [this](const contract::user_data::HeroInherit& response) {
        mainUi_->setTargetHero(targetHero_);
        mainUi_->setConsumeHero(nullptr);
        mainUi_->setPotion(PlayerData::instance().itemForClassId(mainUi_->potion()->key()));  // shows the new quantity
        resultPanel_->view()->setResult(response.result());
        addChild(resultPanel_.get());
    };
    callServer<contract::user_data::HeroInherit>(this, "INHERITING_HERO", showImprovedHero, {},
                                                 mainUi_->consumeHero()->key(), targetHero_->key(),
                                                 mainUi_->potion()->key());
}

void Scene::invokePurchase(std::uint32_t quantity) {
    const std::uint32_t itemClassId = mainUi_->potion()->key();
    const auto showNewPotions = [this, itemClassId, quantity](const auto&) {
        mainUi_->setPotion(PlayerData::instance().itemForClassId(itemClassId));
        showNotification(localizedString("PURCHASE_SUCCESSED"));
        TalkingDataSdk::instance().purchaseItemFinished(itemClassId, quantity);
    };
    callServer<contract::shop_data::Purchase>(this, "PURCHASE_ITEM", showNewPotions, {}, itemClassId, quantity,
                                              /*instantConsume=*/false);
}

}  // namespace qorv::scene::inherit

void qorv::routes::toInheritance(scene::Ident returnTo, const std::shared_ptr<user_data::HeroData>& hero) {
    scene::loading::goTo<scene::inherit::Scene>(returnTo, hero);
}
