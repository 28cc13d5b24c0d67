// Popup with the details of an item in the backpack.
#pragma once
#include "panel/DetailPopup.h"
#include "scene/backpack/ItemList.h"

namespace qorv::scene::backpack {

enum DetailPanelCloseReason { kExit, kOpen, kUse };

class DetailContentPanel : public LayoutWidget<DetailContentPanel> {
public:
    static constexpr auto kClass = "scene::backpack::DetailContentPanel";
    static void bind(Binding<DetailContentPanel>& binding) { binding.members({LAYOUT_MEMBER(descriptionLabel_)}); }
    void setItem(const user_data::ItemData& item);

private:
    Owned<engine::TextLabel> descriptionLabel_;
};

class DetailUi : public panel::DetailPopup<DetailUi, DetailContentPanel> {
public:
    static constexpr auto kClass = "scene::backpack::DetailUi";
    static constexpr auto kLayout = "interface/%s/backpack_scene/detail_ui";
    static void bind(Binding<DetailUi>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(countLabel_),
                         LAYOUT_MEMBER(openButton_), LAYOUT_MEMBER(useButton_)});
        binding.buttonHandlers(&DetailUi::closeWithReason,
                               {{"onOpenButtonClicked", kOpen}, {"onUseButtonClicked", kUse}});
        bindPage(binding);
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

using DetailPanel = control::popup_panel::DefaultPanel<DetailUi, TouchPriority::kPopups>;

}  // namespace qorv::scene::backpack
