// Where the player chooses one of his heroes. What the choice is for, each picker says itself.
#pragma once
#include "control/Tabs.h"
#include "scene/PickerScene.h"
#include "scene/hero/HeroList.h"

namespace qorv::scene::hero {

/// All heroes, or those of one people.
class ForceSwitchControl : public control::Tabs<ForceSwitchControl, HeroForce> {
public:
    static constexpr auto kClass = "scene::hero::ForceSwitchControl";
    static constexpr bool kIsSwitch = true;
    static void bind(Binding<ForceSwitchControl>& b);
    ForceSwitchControl() : Tabs(0, SameTab::kCounts) {}  // filtering anew takes back the choice
};

class SelectHeroUi : public PickerUi<SelectHeroUi, HeroListView> {
public:
    static constexpr auto kClass = "scene::hero::SelectHeroUi";
    static constexpr auto kLayout = "interface/%s/hero_scene/select_hero_ui";
    static void bind(Binding<SelectHeroUi>& b) {
        bindPicker(b);
        b.members({BOUND(contentSwitcher_)}).embeds<ForceSwitchControl>();
    }
    void onLayoutLoaded();
    void onEnter() override;
    void refresh(const HeroDataPtr& selected, const HeroDataPtr& target);

private:
    Owned<ForceSwitchControl> contentSwitcher_;
};

/// Base of the pickers. One that is made once and pushed many times calls `refresh` before each time.
class SelectHeroScene : public PickerScene<SelectHeroUi> {
public:
    SelectHeroScene() : PickerScene(Ident::kHeroSelect) {}

    void setListOption(HeroListView::ListOption option) { list().setListOption(option); }
    /// With one hero in front and selected; the target is whom the choice is for. Either may be empty.
    void refresh(const HeroDataPtr& selected, const HeroDataPtr& target) { mainUi_->refresh(selected, target); }
    /// Null when none is.
    HeroDataPtr selectedHero() const;
};

}  // namespace qorv::scene::hero
