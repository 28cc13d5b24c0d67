// Popup with the details of an item in the shop.
#pragma once
#include "control/PriceLabels.h"
#include "panel/DetailPopup.h"

namespace qorv::scene::shop {

enum DetailPanelCloseReason { kExit, kPurchase };

class DetailContentPanel : public LayoutWidget<DetailContentPanel>, public control::PriceLabels {
public:
    static constexpr auto kClass = "scene::shop::DetailContentPanel";
    static void bind(Binding<DetailContentPanel>& binding) {
        binding.members({LAYOUT_MEMBER(descriptionLabel_)});
        bindPrice(binding);
    }
    void onLayoutLoaded() { initPrice(); }
    void showItem(const pb::entity::game::shop_data::ShopItem_Information& item);

private:
    Owned<engine::TextLabel> descriptionLabel_;
};

class DetailUi : public panel::DetailPopup<DetailUi, DetailContentPanel> {
public:
    static constexpr auto kClass = "scene::shop::DetailUi";
    static constexpr auto kLayout = "interface/%s/shop_scene/detail_ui";
    static void bind(Binding<DetailUi>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_)});
        binding.buttonHandlers(&DetailUi::closeWithReason, {{"onPurchaseButtonClicked", kPurchase}});
        bindPage(binding);
    }
    void onLayoutLoaded() { initPage(); }
    void setItemClassId(std::uint32_t itemClassId);
    std::uint32_t itemClassId() const { return itemClassId_; }

private:
    std::uint32_t itemClassId_ = 0;
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_;
};

using DetailPanel = control::popup_panel::DefaultPanel<DetailUi, TouchPriority::kPopups>;

}  // namespace qorv::scene::shop
