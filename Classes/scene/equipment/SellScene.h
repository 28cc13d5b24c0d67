// Scene in which the player sells up to fifty pieces of equipment at once. Equipment worn by heroes in the formation
// isn't listed.
#pragma once
#include "scene/ViewScene.h"
#include "scene/equipment/ManageUi.h"

namespace qorv::scene::equipment {

class SellUi : public LayoutWidget<SellUi, engine::Layer>, public control::CurrencyLabels {
public:
    enum Button { kBack = 1, kConfirm };

    static constexpr auto kClass = "scene::equipment::SellUi";
    static constexpr auto kLayout = "interface/%s/equipment_scene/sell_ui";
    static void bind(Binding<SellUi>& binding) {
        binding.members({LAYOUT_MEMBER(listView_), LAYOUT_MEMBER(priceLabel_), LAYOUT_MEMBER(confirmButton_),
                         LAYOUT_MEMBER(backButton_)});
        binding.buttonHandlers(
            &SellUi::buttonCallback,
            {{"onExitButtonClicked", kBack}, {"onBackButtonClicked", kBack}, {"onConfirmButtonClicked", kConfirm}});
        binding.widgetClasses<EquipListView, control::Buttons<TouchPriority::kSceneButtons>>();
        bindCurrencyLabels(binding);
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;

    /// Lists the equipment from a tab of the equipment scene. The list is empty for the fragments tab, because
    /// fragments are sold in the equipment scene itself.
    void setFilter(CatalogFilter filter);
    /// Updates the list and the displayed currencies after a sale and clears the selection.
    void refresh();
    bool isEmptyList() const { return listView_->rowCount() == 0; }
    /// Returns the selected equipment in list order.
    std::vector<EquipmentDataPtr> selectedEquipments() const;

private:
    void onSelectionChanged();

    CatalogFilter filter_ = kWeapons;
    Owned<EquipListView> listView_;
    Owned<engine::TextLabel> priceLabel_;
    Owned<engine::Button> confirmButton_;
    Owned<engine::Button> backButton_;
};

class SellScene : public ViewScene<SellUi> {
public:
    SellScene();
    using ViewScene::init;
    bool init(CatalogFilter filter);
    void onEnterTransitionFinished() override;

private:
    void onButtonClicked(int button);
    /// Sells the selected equipment. If any of it is valuable, asks the player to confirm the sale first.
    void confirmSale();
    void sellSelectedEquipments();
    /// Returns to the equipment scene, which restores its tab and scroll position.
    void returnToEquipmentScene();
};

}  // namespace qorv::scene::equipment
