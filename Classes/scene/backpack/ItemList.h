// List of the items in the backpack.
#pragma once
#include "control/Decorations.h"
#include "control/tableview/TableList.h"
#include "user_data/ItemData.h"

namespace qorv::scene::backpack {

using ItemDataPtr = std::shared_ptr<user_data::ItemData>;

/// Codes that a row reports when the player taps the row or one of its buttons.
enum ItemRowCode { kShowItem, kOpenItem, kUseItem, kSellItem };

class ListItemLayer : public LayoutWidget<ListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "scene::backpack::ListItemLayer";
    static constexpr auto kLayout = "interface/%s/backpack_scene/fragment/backpack_list_item";
    static void bind(Binding<ListItemLayer>& b) {
        b.members({BOUND(background_), BOUND(icon_), BOUND(nameLabel_), BOUND(quantityLabel_), BOUND(descriptionLabel_),
                   BOUND(openButton_), BOUND(useButton_), BOUND(sellingButton_), BOUND(buttonLabel_)});
        b.codes(
            &ListItemLayer::clickCallback,
            {{"onOpenButtonClicked", kOpenItem}, {"onUseButtonClicked", kUseItem}, {"onSellButtonClicked", kSellItem}});
    }
    std::function<void(int code)> clickCallback;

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
    : public control::tableview::SharedRowList<ListView, ListItemLayer,
                                               const user_data::RecordList<user_data::ItemData>, kSceneLists> {
public:
    static constexpr auto kClass = "scene::backpack::ListView";
    static void bind(Binding<ListView>& b) { b.members({BOUND(scrollBar_)}).embeds<control::ScrollBar>(); }
    static void show(ListItemLayer& row, const ItemDataPtr& item) { row.setItem(*item); }

    /// Reloads the player's items and keeps the scroll position.
    void refresh();
    /// Returns null if the index is out of range.
    ItemDataPtr itemForIndex(unsigned index) const { return index < rowCount() ? rows()->at(index) : nullptr; }

    /// Scrolls to the first pack that can be opened. Returns false if there is none. Used by the tutorial.
    bool showFirstPack();
    /// Returns the open button of the first pack that can be opened. Returns null if the button isn't visible.
    engine::Node* firstOpenButton() const;

private:
    unsigned firstPack() const;
};

}  // namespace qorv::scene::backpack
