// Popup with the details of an item in the backpack.
#pragma once
#include "panel/DetailPopup.h"
#include "scene/backpack/ItemList.h"

namespace qorv::scene::backpack {

enum DetailPanelCloseReason { kExit, kOpen, kUse };

class DetailContentPanel : public LayoutWidget<DetailContentPanel> {
public:
    static constexpr auto kClass = "scene::backpack::DetailContentPanel";
    static void bind(Binding<DetailContentPanel>& b) { b.members({BOUND(descriptionLabel_)}); }
    void setItem(const user_data::ItemData& item);

private:
    Owned<engine::TextLabel> descriptionLabel_;
};

class DetailUi : public panel::DetailPopup<DetailUi, DetailContentPanel> {
public:
    static constexpr auto kClass = "scene::backpack::DetailUi";
    static constexpr auto kLayout = "interface/%s/backpack_scene/detail_ui";
    static void bind(Binding<DetailUi>& b) {
        b.members({BOUND(icon_), BOUND(nameLabel_), BOUND(countLabel_), BOUND(openButton_), BOUND(useButton_)});
        b.codes(&DetailUi::closeWithReason, {{"onOpenButtonClicked", kOpen}, {"onUseButtonClicked", kUse}});
        bindPage(b);
    }
    void onLayoutLoaded() { initPage(); }
    void setItem(const ItemDataPtr& item);
    /// Returns null if the player no longer has the item.
    ItemDataPtr item() const;

private:
    std::weak_ptr<user_data::ItemData> item_;
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> countLabel_;
    Owned<engine::Button> openButton_, useButton_;
};

using DetailPanel = control::popup_panel::DefaultPanel<DetailUi, kPopups>;

}  // namespace qorv::scene::backpack
