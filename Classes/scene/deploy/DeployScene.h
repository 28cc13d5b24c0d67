// Scene in which the player changes the order of the heroes in the formation. A single request saves all changes when
// the player confirms them.
#pragma once
#include "control/TouchPriority.h"
#include "scene/ViewScene.h"
#include "scene/team/FormationSlots.h"

namespace qorv::scene::deploy {

class MainUi : public LayoutWidget<MainUi, engine::Layer>, public team::FormationSlots {
public:
    enum Button { kExit, kConfirm };

    static constexpr auto kClass = "scene::deploy::MainUi";
    static constexpr auto kLayout = "interface/%s/deploy_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.buttonHandlers(&MainUi::buttonCallback,
                               {{"onExitButtonClicked", kExit}, {"onConfirmButtonClicked", kConfirm}});
        binding.widgetClasses<team::FormationSlot, control::Buttons<TouchPriority::kSceneButtons>>();
        bindSlots(binding);
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;

    bool isChanged() const;
    /// Returns the hero IDs in slot order. Omits heroes after the first empty slot, because they don't fight.
    std::vector<std::uint32_t> currentFormation() const;

private:
    static constexpr int kNone = -1;

    void onSlotClicked(unsigned slotIndex, team::FormationSlot::ClickTag tag);
    /// Selects the hero in a slot, or clears the selection if the hero was already selected. While a hero is selected,
    /// every other hero has a button for swapping slots with the selected one.
    void toggleSelection(unsigned slotIndex);
    /// Swaps the selected hero with the hero in a slot, and clears the selection.
    void swapSelectedHeroWith(unsigned slotIndex);
    bool hasHero(unsigned slotIndex) const { return slots()[slotIndex]->hero() != nullptr; }

    int selectedSlotIndex_ = kNone;
    std::size_t fightingHeroCount_ = 0;  // number of heroes before the first empty slot; only these heroes fight
};

class Scene : public ViewScene<MainUi> {
public:
    Scene() : ViewScene(Ident::kDeploy) {}
    bool init() override;

private:
    void onButtonClicked(int button);
    void showExitConfirmMessage();
    void invokePlayerFormationSet();
};

}  // namespace qorv::scene::deploy
