#include "scene/backpack/BackpackScene.h"

#include "Entity/Game/UserData/ItemUseData.pb.h"
#include "Entity/Game/UserData/PackageOpenData.pb.h"
#include "Routes.h"
#include "TalkingDataSdk.h"
#include "net/contract/Items.h"
#include "panel/ServerCall.h"
#include "panel/tutorial/Guide.h"
#include "scene/loading/LoadingScene.h"
#include "utility/Localization.h"

namespace qorv::scene::backpack {

namespace contract = net::remote_api::contract::game::user_data;
using panel::item_received::showRewards;
using panel::tutorial::Guide;
using pb::entity::game::user_data::Item;
using user_data::ItemData;

LAYOUT_CLASS(ManageUi, "enter");

void ManageUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

void ManageUi::refresh() {
    listView_->refresh();
    refreshCurrencies();
}

ManageScene::ManageScene() : ViewScene(Ident::kBackpack) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool ManageScene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [](int) { routes::toTown(); };
    mainUi_->list().itemClickedCallback = [this](unsigned index, int action) { onItemClicked(index, action); };
    return createPopup(detailPanel_, &ManageScene::onDetailPanelClosed, "detail panel") &&
           createPopup(salePanel_, "sale panel") &&
           createPopup(drawingCardPanel_, &ManageScene::onDrawingCardPanelClosed, "drawing card panel") &&
           createPopup(itemReceivedPanel_, &ManageScene::onItemReceivedPanelClosed, "item received panel");
}

void ManageScene::onEnter() {
    ViewScene::onEnter();
    mainUi_->refresh();
    if (mainUi_->list().rowCount() == 0) showNotification(utility::localizedString("EMPTY_ITEM_LIST"));
}

// --- List and details

void ManageScene::onItemClicked(unsigned index, int action) {
    const ItemDataPtr item = mainUi_->list().itemForIndex(index);
    if (!item) return;
    if (action == kShowItem) showDetailPanel(item);
    if (action == kOpenItem) openItem(item->key());
    if (action == kUseItem) useItem(*item);
    if (action == kSellItem) salePanel_->sell(this, *item, [this] { mainUi_->refresh(); });
}

void ManageScene::showDetailPanel(const ItemDataPtr& item) {
    detailPanel_->view()->setItem(item);
    addChild(detailPanel_.get());
}

void ManageScene::onDetailPanelClosed(int reason) {
    if (reason == kExit) return;
    const ItemDataPtr item = detailPanel_->view()->item();
    if (!item) return;
    if (reason == kOpen) openItem(item->key());
    if (reason == kUse) useItem(*item);
}

// --- Packs

void ManageScene::openItem(std::uint32_t itemClassId) {
    const auto showContents = [this](const contract::PackageOpen& response) {
        mainUi_->refresh();
        onPackageOpened();  // ends the tutorial, if there is one
        showRewards(this, response.result().items());
    };
    panel::callServer<contract::PackageOpen>(this, "OPENING_PACKAGE", showContents, {}, itemClassId);
}

// --- Usable items

void ManageScene::useItem(const ItemData& item) {
    const auto type = item.information().item_type();
    if (type == Item::Consumables) return consumeItem(item);
    if (type == Item::DrawCard) return drawCard(item.key());
    LOG_INFO("Wrong item type:%d", type);
}

/// Uses an item. For items that apply to a hero or a piece of equipment, opens the scene where the player selects the
/// target.
void ManageScene::consumeItem(const ItemData& item) {
    switch (item.information().consume_type()) {
        case Item::EquipmentList:
            return routes::toEquipment();
        case Item::HeroList:
            return routes::toHeroes(kHeroes);
        case Item::HeroExperience:
            return routes::pushExperienceBooks(item.key());
        default:
            return invokeItemUse(item.key());
    }
}

void ManageScene::invokeItemUse(std::uint32_t itemClassId) {
    constexpr std::uint32_t kUsedQuantity = 1;
    const auto showResult = [this, itemClassId](const contract::ItemUse& response) {
        mainUi_->refresh();
        const auto& result = response.result();
        const bool hasRewards = showRewards(this, result.items());
        if (!hasRewards && !result.result().empty()) showNotification(result.result(0));
        TalkingDataSdk::instance().itemUseFinished(itemClassId, kUsedQuantity);
    };
    panel::callServer<contract::ItemUse>(this, "USING_ITEM", showResult, {}, itemClassId, kUsedQuantity);
}

// --- Recruiting heroes

void ManageScene::drawCard(std::uint32_t itemClassId) {
    drawingCardPanel_->useItem(itemClassId);
    addChild(drawingCardPanel_.get());
}

void ManageScene::onDrawingCardPanelClosed(int reason) {
    if (reason != shop::DrawingCardPanel::kFinished) return;
    mainUi_->refresh();
    const auto rewards = drawingCardPanel_->loots();
    if (!rewards || rewards->empty()) return;
    const auto& firstReward = rewards->Get(0);
    const auto rewardType = firstReward.looted_type();
    if (rewardType == pb::entity::common::HERO || rewardType == pb::entity::common::SOUL)
        itemReceivedPanel_->view()->showLootWithMode(firstReward, panel::item_received::kOneHero);
    else
        itemReceivedPanel_->setLoots(rewards);
    addChild(itemReceivedPanel_.get());
}

void ManageScene::onItemReceivedPanelClosed(int reason) {
    if (reason == panel::item_received::kShowHero) routes::toHeroes(kHeroes);
}

// --- Tutorial

bool ManageSceneWithTutorial::init() {
    if (!ManageScene::init()) return false;
    mainUi_->refresh();  // fill the list now, because an empty list can't be scrolled
    const bool hasOpenablePackage = mainUi_->list().scrollToFirstOpenablePackage();
    if (!hasOpenablePackage) return true;
    Guide::of(this).show<panel::tutorial::TutorialUi_step22>([this]() -> std::vector<engine::Node*> {
        engine::Node* const openButton = mainUi_->list().firstOpenButton();
        return openButton ? std::vector{openButton} : std::vector<engine::Node*>();
    });
    return true;
}

void ManageSceneWithTutorial::onPackageOpened() { Guide::of(this).endStep(); }

}  // namespace qorv::scene::backpack

void qorv::routes::toBackpack() { scene::loading::goTo<scene::backpack::ManageScene>(); }
void qorv::routes::toBackpackTutorial() { scene::loading::goTo<scene::backpack::ManageSceneWithTutorial>(); }
