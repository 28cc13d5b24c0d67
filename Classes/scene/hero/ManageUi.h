// View of the hero scene, with a tab for heroes and a tab for their souls.
#pragma once
#include "control/Tabs.h"
#include "scene/TwoListsUi.h"
#include "scene/hero/ContentType.h"
#include "scene/hero/HeroList.h"
#include "scene/hero/SoulList.h"

namespace qorv::scene::hero {

class ContentSwitchControl : public control::Tabs<ContentSwitchControl, HeroContentType> {
public:
    static constexpr auto kClass = "scene::hero::ContentSwitchControl";
    static constexpr bool kIsSwitch = true;
    static void bind(Binding<ContentSwitchControl>& binding) {
        bindTabs(binding, {{"onTypeHeroActivated", kHeroes}, {"onTypeSoulActivated", kHeroSouls}});
    }
    ContentSwitchControl() : Tabs(kHeroes) {}
};

class ManageUi : public TwoListsUi<ManageUi, ContentSwitchControl, HeroListView, SoulListView> {
public:
    enum Button { kFormation, kExit };

    static constexpr auto kClass = "scene::hero::ManageUi";
    static constexpr auto kLayout = "interface/%s/hero_scene/manage_ui";
    static constexpr ListTimelines kListTimelines{"switch_to_hero", "switch_to_soul"};
    static void bind(Binding<ManageUi>& binding) {
        binding.buttonHandlers(&ManageUi::buttonCallback,
                               {{"onGotoFormationButtonClicked", kFormation}, {"onExitButtonClicked", kExit}});
        bindLists(binding, "heroListView_", "soulListView_", "contentSwitcher_");
    }
    static bool showsSecondList(HeroContentType tab) { return tab == kHeroSouls; }

    HeroListView& heroList() const { return firstList(); }
    SoulListView& soulList() const { return secondList(); }

    void refresh();
    /// Updates the lists after a hero is summoned. The souls keep their order.
    void refreshWithClassId(std::uint32_t heroClassId);
};

}  // namespace qorv::scene::hero
