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
    releaseUnused();
    TRACE_CONSTRUCTION();
}

bool Scene::init(Ident returnTo, const HeroDataPtr& target) {
    if (!ViewScene::init()) return false;
    returnIdent_ = returnTo;
    targetHero_ = target;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->setTargetHero(target);
    if (!makePopup(selectHeroScene_, "hero picker") || !makePopup(selectPotionScene_, "potion picker") ||
        !makePopup(resultPanel_, &Scene::onResultPanelClosed, "result panel") ||
        !makePopup(quantityInputPanel_, &Scene::onQuantityInputPanelClosed, "quantity input panel"))
        return false;
    selectHeroScene_->confirmedCallback = [this](const HeroDataPtr& hero) { mainUi_->setConsumeHero(hero); };
    selectPotionScene_->confirmedCallback = [this](const ItemDataPtr& potion, int code) {
        onPotionSelected(potion, code);
    };
    refreshPotionIcon();
    return true;
}

void Scene::goBack() { routes::backFromRaising(returnIdent_); }

/// Selects the better potion, unless the player only has the ordinary one.
void Scene::refreshPotionIcon() {
    const PlayerData& player = PlayerData::instance();
    const ItemDataPtr usual = player.itemForClassId(kInheritPotion), great = player.itemForClassId(kGreatInheritPotion);
    const bool hasUsualAlone = usual->message().quantity() != 0 && great->message().quantity() == 0;
    mainUi_->setPotion(hasUsualAlone ? usual : great);
}

// --- Player input

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) goBack();
    if (button == MainUi::kConfirm) confirm();
    if (button == MainUi::kConsumeHero) selectConsumeHero();
    if (button == MainUi::kPotion) SceneSwitcher::push(selectPotionScene_.get(), false);
}

void Scene::confirm() {
    if (!mainUi_->consumeHero()) {
        showNotification(localizedString("NO_CONSUME_HERO"));
        return;
    }
    const bool hasPotion = mainUi_->potion()->message().quantity() != 0;
    if (hasPotion || panel::wasResponseLost<contract::user_data::HeroInherit>(
                         this, mainUi_->consumeHero()->key(), targetHero_->key(), mainUi_->potion()->key()))
        invokeHeroInherit();
    else
        showAskBuyPotionMessageBox();
}

void Scene::selectConsumeHero() {
    if (!PlayerData::instance().haveHeroForInherit(targetHero_)) {
        showNotification(localizedString("NO_AVAILABLE_HERO_FOR_INHERIT"));
        return;
    }
    selectHeroScene_->refresh(mainUi_->consumeHero(), targetHero_);
    SceneSwitcher::push(selectHeroScene_.get(), false);
}

void Scene::onPotionSelected(const ItemDataPtr& potion, int code) {
    mainUi_->setPotion(potion);
    if (code == kBuyPotion) buyCurrentPotion();
}

void Scene::onResultPanelClosed(int) {
    if (!targetHero_->maxLevelReached()) return;
    auto* const box = showConfirmMessageBox(localizedString("MAX_LEVEL_REACHED"));
    if (box) box->setAnswers("CONFIRM", nullptr, [this](Buttons) { goBack(); });
}

// --- Potions

void Scene::showAskBuyPotionMessageBox() {
    auto* const box = showQuestionMessageBox(localizedString("NO_INHERIT_POTION"));
    if (!box) return;
    box->setAnswers("BUY", "ABORT", [this](Buttons button) {
        if (button == kOk) buyCurrentPotion();
    });
}

void Scene::buyCurrentPotion() {
    const std::uint32_t itemClassId = mainUi_->potion()->key();
    const auto* const offer = asset_mgr::ShopItemInfoManager::instance()->informationForClassId(itemClassId);
    if (!offer) return LOG_WARNING("Can't find shop item information by class id:%u", itemClassId);
    const std::uint32_t price = asset_mgr::ShopItemInfoManager::priceOf(*offer);
    const std::uint32_t owned = PlayerData::instance().amountForCurrencyType(offer->currency_type());
    if (owned < price) return showNoEnoughMoneyMessageBox(offer->currency_type());
    quantityInputPanel_->setPanel(offer->item_name(), offer->currency_type(), price, price == 0 ? 0 : owned / price,
                                  QuantityInputUi::kBuy);
    addChild(quantityInputPanel_.get());
}

void Scene::onQuantityInputPanelClosed(int reason) {
    if (reason == QuantityInputUi::kOk) invokePurchase(quantityInputPanel_->view()->quantity);
}

// --- Server calls

void Scene::invokeHeroInherit() {
    const auto inherited = [this](const contract::user_data::HeroInherit& answer) {
        mainUi_->setTargetHero(targetHero_);
        mainUi_->setConsumeHero(nullptr);
        mainUi_->setPotion(PlayerData::instance().itemForClassId(mainUi_->potion()->key()));
        resultPanel_->view()->setResult(answer.result());
        addChild(resultPanel_.get());
    };
    callServer<contract::user_data::HeroInherit>(this, "INHERITING_HERO", inherited, {}, mainUi_->consumeHero()->key(),
                                                 targetHero_->key(), mainUi_->potion()->key());
}

void Scene::invokePurchase(std::uint32_t quantity) {
    const std::uint32_t itemClassId = mainUi_->potion()->key();
    const auto bought = [this, itemClassId, quantity](const auto&) {
        mainUi_->setPotion(PlayerData::instance().itemForClassId(itemClassId));
        showNotification(localizedString("PURCHASE_SUCCESSED"));
        TalkingDataSdk::instance().purchaseItemFinished(itemClassId, quantity);
    };
    callServer<contract::shop_data::Purchase>(this, "PURCHASE_ITEM", bought, {}, itemClassId, quantity, false);
}

}  // namespace qorv::scene::inherit

void qorv::routes::toInheritance(scene::Ident returnTo, const std::shared_ptr<user_data::HeroData>& hero) {
    scene::loading::goTo<scene::inherit::Scene>(returnTo, hero);
}
