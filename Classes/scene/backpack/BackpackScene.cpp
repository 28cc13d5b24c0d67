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
    releaseUnused();
    TRACE_CONSTRUCTION();
}

bool ManageScene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [](int) { routes::toTown(); };
    mainUi_->list().itemClickedCallback = [this](unsigned index, int code) { onItemClicked(index, code); };
    return makePopup(detailPanel_, &ManageScene::onDetailPanelClosed, "detail panel") &&
           makePopup(salePanel_, "sale panel") &&
           makePopup(drawingCardPanel_, &ManageScene::onDrawingCardPanelClosed, "drawing card panel") &&
           makePopup(itemReceivedPanel_, &ManageScene::onItemReceivedPanelClosed, "item received panel");
}

void ManageScene::onEnter() {
    ViewScene::onEnter();
    mainUi_->refresh();
    if (mainUi_->list().rowCount() == 0) showNotification(utility::localizedString("EMPTY_ITEM_LIST"));
}

// --- List and details

void ManageScene::onItemClicked(unsigned index, int code) {
    const ItemDataPtr item = mainUi_->list().itemForIndex(index);
    if (!item) return;
    if (code == kShowItem) showDetailPanel(item);
    if (code == kOpenItem) openItem(item->key());
    if (code == kUseItem) useItem(*item);
    if (code == kSellItem) salePanel_->sell(this, *item, [this] { mainUi_->refresh(); });
}

void ManageScene::showDetailPanel(const ItemDataPtr& item) {
    detailPanel_->view()->setItem(item);
    addChild(detailPanel_.get());
}

void ManageScene::onDetailPanelClosed(int reason) {
    if (reason == kExit) return;
    const ItemDataPtr item = detailPanel_->view()->item();
    if (!item) return;
    reason == kOpen ? openItem(item->key()) : useItem(*item);
}

// --- Packs

void ManageScene::openItem(std::uint32_t itemClassId) {
    const auto opened = [this](const contract::PackageOpen& answer) {
        mainUi_->refresh();
        packageOpened();
        showRewards(this, answer.result().items());
    };
    panel::callServer<contract::PackageOpen>(this, "OPENING_PACKAGE", opened, {}, itemClassId);
}

// --- Usable items

void ManageScene::useItem(const ItemData& item) {
    const auto type = item.information().item_type();
    if (type == Item::Consumables) return consumeItem(item);
    if (type == Item::DrawCard) return drawCard(item.key());
    LOG_INFO("Wrong item type:%d", type);
}

/// Uses an item. Some items can only be used on a hero or a piece of equipment. For those, opens the scene in which the
/// player can do so.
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
    const auto used = [this, itemClassId](const contract::ItemUse& answer) {
        mainUi_->refresh();
        const auto& result = answer.result();
        if (!showRewards(this, result.items()) && !result.result().empty()) showNotification(result.result(0));
        TalkingDataSdk::instance().itemUseFinished(itemClassId, 1);
    };
    panel::callServer<contract::ItemUse>(this, "USING_ITEM", used, {}, itemClassId, 1u);
}

// --- Recruiting heroes

void ManageScene::drawCard(std::uint32_t itemClassId) {
    drawingCardPanel_->useItem(itemClassId);
    addChild(drawingCardPanel_.get());
}

void ManageScene::onDrawingCardPanelClosed(int reason) {
    if (reason != shop::DrawingCardPanel::kFinished) return;
    mainUi_->refresh();
    const auto drawn = drawingCardPanel_->loots();
    if (!drawn || drawn->empty()) return;
    const auto& first = drawn->Get(0);
    if (first.looted_type() == pb::entity::common::HERO || first.looted_type() == pb::entity::common::SOUL)
        itemReceivedPanel_->view()->showLootWithMode(first, panel::item_received::kOneHero);
    else
        itemReceivedPanel_->setLoots(drawn);
    addChild(itemReceivedPanel_.get());
}

void ManageScene::onItemReceivedPanelClosed(int reason) {
    if (reason == panel::item_received::kShowHero) routes::toHeroes(kHeroes);
}

// --- Tutorial

bool ManageSceneWithTutorial::init() {
    if (!ManageScene::init()) return false;
    mainUi_->refresh();
    if (!mainUi_->list().showFirstPack()) return true;
    Guide::of(this).show<panel::tutorial::TutorialUi_step22>([this]() -> std::vector<engine::Node*> {
        engine::Node* const button = mainUi_->list().firstOpenButton();
        return button ? std::vector{button} : std::vector<engine::Node*>();
    });
    return true;
}

void ManageSceneWithTutorial::packageOpened() { Guide::of(this).end(); }

}  // namespace qorv::scene::backpack

void qorv::routes::toBackpack() { scene::loading::goTo<scene::backpack::ManageScene>(); }
void qorv::routes::toBackpackGuided() { scene::loading::goTo<scene::backpack::ManageSceneWithTutorial>(); }
