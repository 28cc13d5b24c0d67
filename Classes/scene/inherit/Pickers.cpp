#include "scene/inherit/Pickers.h"

#include "Entity/Game/ShopData/ShopItem.pb.h"
#include "asset_mgr/ShopTables.h"
#include "scene/SceneSwitcher.h"
#include "user_data/ItemData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::inherit {

using user_data::PlayerData;
using utility::SceneSwitcher;

LAYOUT_CLASS(PotionListItemLayer, "normal", "selected");
LAYOUT_CLASS(PotionListView);
LAYOUT_CLASS(SelectPotionUi);

// --- Hero selection

bool SelectHeroScene::init() {
    if (!hero::SelectHeroScene::init()) return false;
    setListOption(hero::HeroListView::kHeroesForInherit);
    return true;
}

void SelectHeroScene::onEnterTransitionFinished() {
    hero::SelectHeroScene::onEnterTransitionFinished();
    if (numberOfItems() == 0) showNotification(utility::localizedString("NO_AVAILABLE_HERO"));
}

void SelectHeroScene::onButtonClicked(int button) {
    if (button == hero::SelectHeroUi::kConfirm) safeCallFunction(confirmedCallback, selectedHero());
    SceneSwitcher::pop();
}

// --- Potion selection

void PotionListItemLayer::setItem(const user_data::ItemData& item) {
    constexpr unsigned kSmallPicture = 0;
    const bool hasPotion = item.message().quantity() != 0;
    icon_->setFrame(item.avatar(kSmallPicture));
    nameLabel_->setText(item.information().name());
    setLabel(quantityLabel_.get(), item.message().quantity());
    descriptionLabel_->setText(item.information().description());
    useButton_->setVisible(hasPotion);
    buyButton_->setVisible(!hasPotion);
    playTimelineOf(buttonLabel_.get(), hasPotion ? "use" : "buy");

    const auto* const shopItem = asset_mgr::ShopItemInfoManager::instance()->informationForClassId(item.key());
    currencyIcon_->setVisible(shopItem != nullptr);
    priceLabel_->setVisible(shopItem != nullptr);
    if (!shopItem) return;
    currencyIcon_->setCurrencyType(shopItem->currency_type());
    setLabelForNumber(priceLabel_.get(), asset_mgr::ShopItemInfoManager::priceOf(*shopItem));
}

void PotionListItemLayer::setItemState(control::tableview::Item::State state) {
    const bool isHighlighted = state != control::tableview::Item::kNormal;
    playTimeline(isHighlighted ? "selected" : "normal");
}

void PotionListView::onEnter() {
    RowList::onEnter();
    reloadData();  // the player may have used or bought potions since the last visit
}

ItemDataPtr PotionListView::potionForIndex(unsigned index) const {
    const std::uint32_t potionClassId = index == 0 ? kInheritPotion : kGreatInheritPotion;
    return PlayerData::instance().itemForClassId(potionClassId);
}

void SelectPotionUi::onEnter() {
    LayoutWidget::onEnter();
    setLabelForNumber(diamondLabel_.get(), PlayerData::instance().itemQuantityForClassId(kDiamond));
}

bool SelectPotionScene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [](int) { SceneSwitcher::pop(); };
    mainUi_->list().itemClickedCallback = [this](unsigned index, int action) { onPotionItemClicked(index, action); };
    return true;
}

void SelectPotionScene::onPotionItemClicked(unsigned index, int action) {
    if (action != kUsePotion && action != kBuyPotion) return;
    safeCallFunction(confirmedCallback, mainUi_->list().potionForIndex(index), action);
    SceneSwitcher::pop();
}

}  // namespace qorv::scene::inherit
