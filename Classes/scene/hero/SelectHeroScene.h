// Scene in which the player chooses a hero. Subclasses decide what to do with the hero.
#pragma once
#include "control/Tabs.h"
#include "scene/PickerScene.h"
#include "scene/hero/HeroList.h"

namespace qorv::scene::hero {

/// Tabs that filter the list: all heroes, or only those of one race.
class ForceSwitchControl : public control::Tabs<ForceSwitchControl, HeroForce> {
public:
    static constexpr auto kClass = "scene::hero::ForceSwitchControl";
    static constexpr bool kIsSwitch = true;
    static void bind(Binding<ForceSwitchControl>& binding);
    // `kReported`: tapping the selected tab again reloads the list, which clears the selection.
    ForceSwitchControl() : Tabs(0, RepeatedTap::kReported) {}
};

class SelectHeroUi : public PickerUi<SelectHeroUi, HeroListView> {
public:
    static constexpr auto kClass = "scene::hero::SelectHeroUi";
    static constexpr auto kLayout = "interface/%s/hero_scene/select_hero_ui";
    static void bind(Binding<SelectHeroUi>& binding) {
        bindPicker(binding);
        binding.members({LAYOUT_MEMBER(contentSwitcher_)}).widgetClasses<ForceSwitchControl>();
    }
    void onLayoutLoaded();
    void onEnter() override;
    void refresh(const HeroDataPtr& selectedHero, const HeroDataPtr& inheritTarget);

private:
    /// Lists the heroes of the race that the player has chosen, and clears the selection.
    void applyFilter();

    Owned<ForceSwitchControl> contentSwitcher_;
};

/// Base class for scenes in which the player chooses a hero. If you push the same scene object more than once, call
/// `refresh` before each push, because the list of heroes isn't updated automatically.
class SelectHeroScene : public PickerScene<SelectHeroUi> {
public:
    SelectHeroScene() : PickerScene(Ident::kHeroSelect) {}

    void setListOption(HeroListView::ListOption option) { list().setListOption(option); }
    /// Reloads the list. `selectedHero` becomes the first row and is selected. `inheritTarget` is the hero who will
    /// receive transferred XP. Both can be null.
    void refresh(const HeroDataPtr& selectedHero, const HeroDataPtr& inheritTarget) {
        mainUi_->refresh(selectedHero, inheritTarget);
    }
    /// Returns null if no hero is selected.
    HeroDataPtr selectedHero() const;
};

}  // namespace qorv::scene::hero
