#include "scene/activity/market/MarketList.h"

#include "asset_mgr/Avatars.h"
#include "control/DisplayData.h"

namespace qorv::scene::activity::market {

using control::tableview::Item;

LAYOUT_CLASS(ListItemLayer, "normal", "promotion_normal", "selected", "promotion_selected", "soldout",
             "promotion_soldout");
LAYOUT_CLASS(ListView);

void ListItemLayer::onLayoutLoaded() {
    initNameAndDescription();
    initPrice();
    initWidget(fragmentIcon_);
}

void ListItemLayer::setMarketProduct(const MarketProduct& product) {
    isSoldOut_ = product.is_sold_out();
    soldLabel_->setVisible(isSoldOut_);
    purchaseLabel_->setVisible(!isSoldOut_);
    purchaseButton_->setEnabled(!isSoldOut_);
    showNameAndDescription(product.name(), product.item_description(), contentSize().width);
    qualityIcon_->showQuality(product.has_quality() ? product.quality() : 0);
    showPrice(product.currency_type(), product.price(),
              product.is_on_sale() ? std::optional(product.on_sale_price()) : std::nullopt);
    setIcon(product);
    setItemState(state_);  // update the timeline: it depends on whether the product is on sale or sold out
}

void ListItemLayer::setIcon(const MarketProduct& product) {
    using namespace pb::entity::common;
    const int rewardType = product.looted_type();
    const bool isFragment = rewardType == SKILL_FRAGMENT || rewardType == EQUIPMENT_FRAGMENT;
    const auto picture = asset_mgr::AvatarUtilities::avatarWithTypeForList(rewardType, product.avatar_class_id());
    soulIcon_->setVisible(rewardType == SOUL);
    fragmentIcon_->setVisible(isFragment);
    if (isFragment) fragmentIcon_->setIconAndQuality(picture.first.get(), product.quality());
    // Fragments use `fragmentIcon_` instead of `icon_`.
    control::showPicture(icon_.get(), isFragment ? asset_mgr::AvatarWithScaling{} : picture);
}

void ListItemLayer::setItemState(Item::State state) {
    state_ = state;
    const char* const selectionTimeline = state == Item::kNormal ? "normal" : "selected";
    const std::string timeline = isSoldOut_ ? "soldout" : selectionTimeline;
    playTimeline(isOnSale() ? "promotion_" + timeline : timeline);
    playTimelineOf(background_.get(), isSoldOut_ ? "disabled" : selectionTimeline);
}

void ListView::refresh(const std::shared_ptr<const Market>& market) {
    replaceRows(market ? std::shared_ptr<const Products>(market, &market->products()) : nullptr);
}

}  // namespace qorv::scene::activity::market
