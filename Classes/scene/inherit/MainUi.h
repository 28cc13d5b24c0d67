// View of the XP transfer scene. It shows the hero who gives up XP, the hero who receives it, and the level that the
// receiving hero will reach.
#pragma once
#include "control/ItemCard.h"
#include "control/TouchPriority.h"

namespace qorv::scene::inherit {

using HeroDataPtr = std::shared_ptr<user_data::HeroData>;
using ItemDataPtr = std::shared_ptr<user_data::ItemData>;

/// Card of the hero who gives up XP. The player taps the card to choose this hero. Until a hero is chosen, the back of
/// the card is visible.
class ClickableItemCard : public LayoutWidget<ClickableItemCard> {
public:
    static constexpr auto kClass = "scene::inherit::ClickableItemCard";
    static void bind(Binding<ClickableItemCard>& binding) {
        binding.members({LAYOUT_MEMBER(itemCard_)}).handlers({{"onClicked", &ClickableItemCard::onClicked}});
        binding.widgetClasses<control::ItemCard>();
    }
    std::function<void()> clickedCallback;

    void onLayoutLoaded();
    void setHero(const HeroDataPtr& hero);
    const HeroDataPtr& hero() const { return hero_; }

private:
    void onClicked() { safeCallFunction(clickedCallback); }
    HeroDataPtr hero_;
    Owned<control::ItemCard> itemCard_;
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kExit, kConfirm, kSelectConsumedHero, kSelectPotion };

    static constexpr auto kClass = "scene::inherit::MainUi";
    static constexpr auto kLayout = "interface/%s/inherit_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(potionIcon_), LAYOUT_MEMBER(consumeItemCard_), LAYOUT_MEMBER(targetItemCard_),
                         LAYOUT_MEMBER(experienceLabel_), LAYOUT_MEMBER(potionQuantityLabel_),
                         LAYOUT_MEMBER(incrementLevel_)});
        binding.buttonHandlers(&MainUi::buttonCallback, {{"onExitButtonClicked", kExit},
                                                         {"onConfirmButtonClicked", kConfirm},
                                                         {"onPotionIconClicked", kSelectPotion}});
        binding.widgetClasses<control::ItemCard, control::IncrementLevel, ClickableItemCard,
                              control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;

    void setTargetHero(const HeroDataPtr& hero);
    /// Sets the hero who gives up XP. Pass null to remove the current one.
    void setConsumeHero(const HeroDataPtr& hero);
    const HeroDataPtr& consumeHero() const { return consumeItemCard_->hero(); }
    void setPotion(const ItemDataPtr& potion);
    const ItemDataPtr& potion() const { return potion_; }

private:
    void refreshExperienceLabel();

    std::weak_ptr<user_data::HeroData> targetHero_;
    ItemDataPtr potion_;
    Owned<engine::Sprite> potionIcon_;
    Owned<ClickableItemCard> consumeItemCard_;
    Owned<control::ItemCard> targetItemCard_;
    Owned<engine::TextLabel> experienceLabel_;
    Owned<engine::TextLabel> potionQuantityLabel_;
    Owned<control::IncrementLevel> incrementLevel_;
};

}  // namespace qorv::scene::inherit
