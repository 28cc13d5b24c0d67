// List of the items in the backpack.
#pragma once
#include "control/Decorations.h"
#include "control/tableview/TableList.h"
#include "user_data/ItemData.h"

namespace qorv::scene::backpack {

using ItemDataPtr = std::shared_ptr<user_data::ItemData>;

/// Codes passed to `itemClickedCallback` when the player taps the row itself or one of its buttons.
enum ItemRowAction { kShowItem, kOpenItem, kUseItem, kSellItem };

class ListItemLayer : public LayoutWidget<ListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "scene::backpack::ListItemLayer";
    static constexpr auto kLayout = "interface/%s/backpack_scene/fragment/backpack_list_item";
    static void bind(Binding<ListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_),
                         LAYOUT_MEMBER(quantityLabel_), LAYOUT_MEMBER(descriptionLabel_), LAYOUT_MEMBER(openButton_),
                         LAYOUT_MEMBER(useButton_), LAYOUT_MEMBER(sellingButton_), LAYOUT_MEMBER(buttonLabel_)});
        binding.buttonHandlers(
            &ListItemLayer::clickCallback,
            {{"onOpenButtonClicked", kOpenItem}, {"onUseButtonClicked", kUseItem}, {"onSellButtonClicked", kSellItem}});
    }
    std::function<void(int action)> clickCallback;

    void setItem(const user_data::ItemData& item);
    void setItemState(control::tableview::Item::State state);
    engine::Node* openButton() const { return openButton_.get(); }

private:
    Owned<engine::Node> background_;
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> quantityLabel_;
    Owned<engine::TextLabel> descriptionLabel_;
    Owned<engine::Button> openButton_, useButton_, sellingButton_;
    Owned<engine::Node> buttonLabel_;  // caption of `openButton_` or `useButton_`, whichever is visible
};

class ListView
    : public control::tableview::SharedRowList<
          ListView, ListItemLayer, const user_data::RecordList<user_data::ItemData>, TouchPriority::kSceneLists> {
public:
    static constexpr auto kClass = "scene::backpack::ListView";
    static void bind(Binding<ListView>& binding) {
        binding.members({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    static void show(ListItemLayer& row, const ItemDataPtr& item) { row.setItem(*item); }

    /// Reloads the player's items and keeps the scroll position.
    void refresh();
    /// Returns null if the index is out of range.
    ItemDataPtr itemForIndex(unsigned index) const { return index < rowCount() ? rows()->at(index) : nullptr; }

    /// Scrolls to the first pack that can be opened. Returns false if there is none. Used by the tutorial.
    bool scrollToFirstOpenablePackage();
    /// Returns the "Open" button of the first pack that can be opened. Returns null if the button isn't visible.
    engine::Node* firstOpenButton() const;

private:
    /// Returns the index of the first pack that can be opened. Returns `rowCount()` if there is none.
    unsigned firstOpenablePackageIndex() const;
};

}  // namespace qorv::scene::backpack
