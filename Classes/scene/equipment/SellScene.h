// Where the player sells equipment that nobody in his formation wears, up to fifty pieces at once.
#pragma once
#include "scene/ViewScene.h"
#include "scene/equipment/ManageUi.h"

namespace qorv::scene::equipment {

class SellUi : public LayoutWidget<SellUi, engine::Layer>, public control::Purse {
public:
    enum Button { kBack = 1, kConfirm };

    static constexpr auto kClass = "scene::equipment::SellUi";
    static constexpr auto kLayout = "interface/%s/equipment_scene/sell_ui";
    static void bind(Binding<SellUi>& b) {
        b.members({BOUND(listView_), BOUND(priceLabel_), BOUND(confirmButton_), BOUND(backButton_)});
        b.codes(&SellUi::buttonCallback,
                {{"onExitButtonClicked", kBack}, {"onBackButtonClicked", kBack}, {"onConfirmButtonClicked", kConfirm}});
        b.embeds<EquipListView, control::Buttons<kSceneButtons>>();
        bindPurse(b);
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;

    /// Fragments are sold elsewhere: their tab lists nothing.
    void setFilter(CatalogFilter filter);
    /// Without what was sold, and with nothing chosen.
    void refresh();
    bool isEmpty() const { return listView_->rowCount() == 0; }
    /// The chosen pieces, from the top down.
    std::vector<EquipmentDataPtr> chosen() const;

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
    /// Asks first when there is something precious among them.
    void confirmSale();
    void sell();
    void leave();
};

}  // namespace qorv::scene::equipment
