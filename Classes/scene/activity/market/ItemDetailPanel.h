// Popup that describes an item for sale and shows how many the player already owns.
#pragma once
#include "panel/DetailPopup.h"

namespace qorv::scene::activity::market {

class ItemDetailContentPanel : public LayoutWidget<ItemDetailContentPanel, engine::Layer> {
public:
    static constexpr auto kClass = "scene::activity::market::ItemDetailContentPanel";
    static void bind(Binding<ItemDetailContentPanel>& binding) { binding.members({LAYOUT_MEMBER(descriptionLabel_)}); }
    void setDescription(const std::string& description);

private:
    Owned<engine::TextLabel> descriptionLabel_;
};

class ItemDetailUi : public panel::DetailPopup<ItemDetailUi, ItemDetailContentPanel> {
public:
    static constexpr auto kClass = "scene::activity::market::ItemDetailUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/market/item_detail_ui";
    static void bind(Binding<ItemDetailUi>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(countLabel_)});
        bindPage(binding);
    }
    void onLayoutLoaded() { initPage(); }
    void setItemClassId(std::uint32_t itemClassId);

private:
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> countLabel_;
};

using ItemDetailPanel = control::popup_panel::DefaultPanel<ItemDetailUi, TouchPriority::kPopups>;

}  // namespace qorv::scene::activity::market
