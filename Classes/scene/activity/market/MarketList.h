// Product list for a market. Used by the markets and campaigns in the activity hub, and by the arena's market.
#pragma once
#include "Entity/Game/MarketData/Market.pb.h"
#include "control/Icons.h"
#include "control/PriceLabels.h"
#include "control/ProductLabels.h"
#include "control/tableview/TableList.h"

namespace qorv::scene::activity::market {

using pb::entity::game::market_data::Market;
using pb::entity::game::market_data::MarketProduct;
using Products = google::protobuf::RepeatedPtrField<MarketProduct>;

/// Codes that a row passes to `clickCallback`.
enum ProductRowCode { kShowProduct, kPurchaseProduct };

class ListItemLayer : public LayoutWidget<ListItemLayer, engine::Layer>,
                      public control::ProductLabels,
                      public control::PriceLabels {
public:
    static constexpr auto kClass = "scene::activity::market::ListItemLayer";
    static constexpr auto kLayout = "interface/%s/activity_scene/market/fragment/market_list_item";
    static void bind(Binding<ListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(fragmentIcon_),
                         LAYOUT_MEMBER(soulIcon_), LAYOUT_MEMBER(qualityIcon_), LAYOUT_MEMBER(purchaseLabel_),
                         LAYOUT_MEMBER(soldLabel_), LAYOUT_MEMBER(purchaseButton_)});
        binding.buttonHandlers(&ListItemLayer::clickCallback, {{"onPurchaseButtonClicked", kPurchaseProduct}});
        binding.widgetClasses<control::FragmentIcon, control::QualityIcon,
                              control::Buttons<TouchPriority::kActivityButtons>>();
        bindNameAndDescription(binding);
        bindPrice(binding);
    }
    std::function<void(int code)> clickCallback;

    void onLayoutLoaded();
    void setMarketProduct(const MarketProduct& product);
    void setItemState(control::tableview::Item::State state);
    engine::Node* purchaseButton() const { return purchaseButton_.get(); }

private:
    void setIcon(const MarketProduct& product);

    control::tableview::Item::State state_ = control::tableview::Item::kNormal;
    bool isSoldOut_ = false;
    Owned<engine::Node> background_;
    Owned<engine::Sprite> icon_;
    Owned<control::FragmentIcon> fragmentIcon_;
    Owned<engine::Node> soulIcon_;
    Owned<control::QualityIcon> qualityIcon_;
    Owned<engine::Node> purchaseLabel_, soldLabel_;
    Owned<engine::Button> purchaseButton_;
};

/// List of a market's products. It shares the `Market` object with the caller of `refresh` instead of copying it. Don't
/// modify this object: to change the products, pass a new one to `refresh`.
class ListView
    : public control::tableview::SharedRowList<ListView, ListItemLayer, const Products, TouchPriority::kActivityLists> {
public:
    static constexpr auto kClass = "scene::activity::market::ListView";
    static void bind(Binding<ListView>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    static void show(ListItemLayer& row, const MarketProduct& product) { row.setMarketProduct(product); }

    /// Replaces the products, but keeps the scroll position. If `market` is null, the list becomes empty.
    void refresh(const std::shared_ptr<const Market>& market);
};

}  // namespace qorv::scene::activity::market
