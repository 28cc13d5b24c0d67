// Scenes in which the player chooses the potion and the hero who gives up XP. The XP transfer scene creates each of
// these scenes once and reuses it.
#pragma once
#include "control/Icons.h"
#include "scene/hero/SelectHeroScene.h"

namespace qorv::scene::inherit {

using HeroDataPtr = hero::HeroDataPtr;
using ItemDataPtr = std::shared_ptr<user_data::ItemData>;

class SelectHeroScene : public hero::SelectHeroScene {
public:
    std::function<void(const HeroDataPtr& hero)> confirmedCallback;

    bool init() override;
    void onEnterTransitionFinished() override;

private:
    void onButtonClicked(int button) override;
};

/// Codes reported when the player taps one of a row's buttons. The scene passes them on to `confirmedCallback`.
enum PotionCode { kUsePotion = 1, kBuyPotion };

class PotionListItemLayer : public LayoutWidget<PotionListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "scene::inherit::PotionListItemLayer";
    static constexpr auto kLayout = "interface/%s/inherit_scene/fragment/potion_list_item";
    static void bind(Binding<PotionListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(quantityLabel_),
                         LAYOUT_MEMBER(descriptionLabel_), LAYOUT_MEMBER(currencyIcon_), LAYOUT_MEMBER(priceLabel_),
                         LAYOUT_MEMBER(useButton_), LAYOUT_MEMBER(buyButton_), LAYOUT_MEMBER(buttonLabel_)});
        binding.buttonHandlers(&PotionListItemLayer::clickCallback,
                               {{"onUseButtonClicked", kUsePotion}, {"onBuyButtonClicked", kBuyPotion}});
        binding.widgetClasses<control::CurrencyIcon>();
    }
    std::function<void(int action)> clickCallback;

    void onLayoutLoaded() { initWidget(currencyIcon_); }
    void setItem(const user_data::ItemData& item);
    void setItemState(control::tableview::Item::State state);

private:
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_, quantityLabel_, descriptionLabel_;
    Owned<control::CurrencyIcon> currencyIcon_;
    Owned<engine::TextLabel> priceLabel_;
    Owned<engine::Node> useButton_, buyButton_, buttonLabel_;
};

/// Lists both kinds of potion, whether or not the player has any.
class PotionListView
    : public control::tableview::RowList<PotionListView, PotionListItemLayer, TouchPriority::kSceneLists> {
public:
    static constexpr auto kClass = "scene::inherit::PotionListView";
    static void bind(Binding<PotionListView>& binding) {
        binding.members({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    void onEnter() override;
    unsigned rowCount() const { return 2; }
    void showRow(PotionListItemLayer& row, unsigned index) { row.setItem(*potionForIndex(index)); }
    ItemDataPtr potionForIndex(unsigned index) const;
};

class SelectPotionUi : public LayoutWidget<SelectPotionUi, engine::Layer> {
public:
    static constexpr auto kClass = "scene::inherit::SelectPotionUi";
    static constexpr auto kLayout = "interface/%s/inherit_scene/select_potion_ui";
    static void bind(Binding<SelectPotionUi>& binding) {
        binding.members({LAYOUT_MEMBER(listView_), LAYOUT_MEMBER(diamondLabel_)});
        binding.buttonHandlers(&SelectPotionUi::buttonCallback, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<PotionListView, control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded() { initWidget(listView_); }
    void onEnter() override;
    PotionListView& list() const { return *listView_; }

private:
    Owned<PotionListView> listView_;
    Owned<engine::TextLabel> diamondLabel_;
};

class SelectPotionScene : public ViewScene<SelectPotionUi> {
public:
    SelectPotionScene() : ViewScene(Ident::kPotionSelect) {}
    std::function<void(const ItemDataPtr& potion, int action)> confirmedCallback;

    bool init() override;

private:
    void onPotionItemClicked(unsigned index, int action);
};

}  // namespace qorv::scene::inherit
