// List that shows either the items or the packs in the shop.
#pragma once
#include <vector>

#include "control/PriceLabels.h"
#include "control/ProductLabels.h"
#include "control/tableview/TableList.h"

namespace qorv::scene::shop {

/// Codes passed to `itemClickedCallback` when the player taps the row itself or its purchase button.
enum ItemRowAction { kShowItem, kPurchaseItem };

class ListItemLayer : public LayoutWidget<ListItemLayer, engine::Layer>,
                      public control::ProductLabels,
                      public control::PriceLabels {
public:
    static constexpr auto kClass = "scene::shop::ListItemLayer";
    static constexpr auto kLayout = "interface/%s/shop_scene/fragment/shop_list_item";
    static void bind(Binding<ListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(icon_)});
        binding.buttonHandlers(&ListItemLayer::clickCallback, {{"onPurchaseButtonClicked", kPurchaseItem}});
        bindNameAndDescription(binding);
        bindPrice(binding);
    }
    std::function<void(int action)> clickCallback;

    void onLayoutLoaded();
    void setClassId(std::uint32_t itemClassId);
    void setItemState(control::tableview::Item::State state);

private:
    control::tableview::Item::State state_ = control::tableview::Item::kNormal;
    Owned<engine::Node> background_;
    Owned<engine::Sprite> icon_;
};

/// List of items or packs. Stores only their class IDs, because the shop's table may be released while another scene
/// covers this one.
class ListView : public control::tableview::SharedRowList<ListView, ListItemLayer, const std::vector<std::uint32_t>,
                                                          TouchPriority::kSceneLists> {
public:
    enum ListOption { kProps = 1, kPacks };

    static constexpr auto kClass = "scene::shop::ListView";
    static void bind(Binding<ListView>& binding) {
        binding.members({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    static void show(ListItemLayer& row, std::uint32_t itemClassId) { row.setClassId(itemClassId); }

    void setListOption(ListOption option);
    /// Returns 0 if the index is out of range.
    std::uint32_t itemClassIdForIndex(unsigned index) const { return index < rowCount() ? rows()->at(index) : 0; }
};

}  // namespace qorv::scene::shop
