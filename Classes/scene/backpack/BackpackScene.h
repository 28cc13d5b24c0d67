// Backpack scene, in which the player opens, uses and sells items.
#pragma once
#include "control/CurrencyLabels.h"
#include "panel/item_received/ItemReceivedPanel.h"
#include "scene/SalePanel.h"
#include "scene/ViewScene.h"
#include "scene/backpack/DetailPanel.h"
#include "scene/shop/DrawingCardPanel.h"

namespace qorv::scene::backpack {

class ManageUi : public LayoutWidget<ManageUi, engine::Layer>, public control::CurrencyLabels {
public:
    enum Button { kExit };

    static constexpr auto kClass = "scene::backpack::ManageUi";
    static constexpr auto kLayout = "interface/%s/backpack_scene/manage_ui";
    static void bind(Binding<ManageUi>& binding) {
        binding.members({LAYOUT_MEMBER(listView_)});
        bindCurrencyLabels(binding);
        binding.buttonHandlers(&ManageUi::buttonCallback, {{"onExitButtonClicked", kExit}});
        binding.widgetClasses<ListView, control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded() { initWidget(listView_); }
    void onEnter() override;
    void refresh();
    ListView& list() const { return *listView_; }

private:
    Owned<ListView> listView_;
};

class ManageScene : public ViewScene<ManageUi> {
public:
    ManageScene();
    bool init() override;
    void onEnter() override;

protected:
    virtual void onPackageOpened() {}

private:
    void onItemClicked(unsigned index, int action);
    void showDetailPanel(const ItemDataPtr& item);
    void onDetailPanelClosed(int reason);
    void openItem(std::uint32_t itemClassId);
    void useItem(const user_data::ItemData& item);
    void consumeItem(const user_data::ItemData& item);
    void invokeItemUse(std::uint32_t itemClassId);
    void drawCard(std::uint32_t itemClassId);
    void onDrawingCardPanelClosed(int reason);
    void onItemReceivedPanelClosed(int reason);

    Owned<DetailPanel> detailPanel_;
    Owned<SalePanel> salePanel_;
    Owned<shop::DrawingCardPanel> drawingCardPanel_;
    Owned<panel::item_received::ItemReceivedPanel> itemReceivedPanel_;  // shows the rewards of a hero draw
};

/// Backpack scene with a tutorial. Until the player opens a pack, the tutorial points at the first one that can be
/// opened.
class ManageSceneWithTutorial : public ManageScene {
public:
    bool init() override;

private:
    void onPackageOpened() override;
};

}  // namespace qorv::scene::backpack
