// View of the shop, with tabs for recruiting heroes, for items and for packs.
#pragma once
#include "control/CurrencyLabels.h"
#include "control/NumberLabels.h"
#include "control/Tabs.h"
#include "scene/shop/DrawCards.h"
#include "scene/shop/ItemList.h"

namespace qorv::scene::shop {

enum ShopItemCategory { kHeroCards = 1, kItems, kGiftBags };

class CatalogFilterControl : public control::Tabs<CatalogFilterControl, ShopItemCategory> {
public:
    static constexpr auto kClass = "scene::shop::CatalogFilterControl";
    static void bind(Binding<CatalogFilterControl>& binding) {
        bindTabs(binding,
                 {{"onHeroActivated", kHeroCards}, {"onItemActivated", kItems}, {"onGiftBagActivated", kGiftBags}});
    }
    CatalogFilterControl() : Tabs(kHeroCards) {}
};

class MainUi : public LayoutWidget<MainUi, engine::Layer>, public control::CurrencyLabels {
public:
    enum Button { kExit, kCharge };

    static constexpr auto kClass = "scene::shop::MainUi";
    static constexpr auto kLayout = "interface/%s/shop_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(listView_), LAYOUT_MEMBER(drawCardPanel_), LAYOUT_MEMBER(catalogFilterControl_),
                         LAYOUT_MEMBER(level_), LAYOUT_MEMBER(vipLabel_), LAYOUT_MEMBER(exitButton_)});
        binding.buttonHandlers(&MainUi::buttonClickedCallback,
                               {{"onExitButtonClicked", kExit}, {"onChargeButtonClicked", kCharge}});
        binding.widgetClasses<ListView, DrawCardPanel, CatalogFilterControl, control::PlayerLevel, control::VipLabel,
                              control::Buttons<TouchPriority::kSceneButtons>>();
        bindCurrencyLabels(binding);
    }
    std::function<void(int button)> buttonClickedCallback;

    void onLayoutLoaded();
    void onEnter() override;

    /// Selects the initial tab. Call it before the view is shown.
    void setFilter(ShopItemCategory tab) { catalogFilterControl_->setFilter(tab); }
    /// Updates the displayed player level and currencies. Call it after each server response.
    void refresh(float = 0);

    ListView& list() const { return *listView_; }
    DrawCardPanel& drawCards() const { return *drawCardPanel_; }
    engine::Node* exitButton() const { return exitButton_.get(); }

private:
    void showTab(ShopItemCategory tab);
    void fillList();

    ShopItemCategory displayedTab_ = kHeroCards;
    // Tab whose items are in the list, or `kHeroCards` if the list hasn't been filled yet.
    ShopItemCategory listedTab_ = kHeroCards;
    Owned<ListView> listView_;
    Owned<DrawCardPanel> drawCardPanel_;
    Owned<CatalogFilterControl> catalogFilterControl_;
    Owned<control::PlayerLevel> level_;
    Owned<control::VipLabel> vipLabel_;
    Owned<engine::Node> exitButton_;
};

}  // namespace qorv::scene::shop
