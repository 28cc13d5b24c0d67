// The view of the hero scene: heroes and souls, a tab each.
#pragma once
#include "control/Tabs.h"
#include "scene/hero/ContentType.h"
#include "scene/hero/HeroList.h"
#include "scene/hero/SoulList.h"

namespace qorv::scene::hero {

class ContentSwitchControl : public control::Tabs<ContentSwitchControl, HeroContentType> {
public:
    static constexpr auto kClass = "scene::hero::ContentSwitchControl";
    static void bind(Binding<ContentSwitchControl>& b) {
        bindTabs(b, {{"onTypeHeroActivated", kHeroes}, {"onTypeSoulActivated", kHeroSouls}});
    }
    ContentSwitchControl() : Tabs(kHeroes) {}
};

class ManageUi : public LayoutWidget<ManageUi, engine::Layer> {
public:
    enum Button { kFormation, kExit };

    static constexpr auto kClass = "scene::hero::ManageUi";
    static constexpr auto kLayout = "interface/%s/hero_scene/manage_ui";
    static void bind(Binding<ManageUi>& b) {
        b.members({BOUND(heroListView_), BOUND(soulListView_), BOUND(contentSwitcher_), BOUND(coinLabel_),
                   BOUND(diamondLabel_)});
        b.codes(&ManageUi::buttonCallback,
                {{"onGotoFormationButtonClicked", kFormation}, {"onExitButtonClicked", kExit}});
        b.embeds<HeroListView, SoulListView, ContentSwitchControl, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;
    /// Once the player sees the other tab.
    std::function<void(HeroContentType content)> contentChangedCallback;

    void onLayoutLoaded();
    void onEnter() override;

    HeroListView& heroes() const { return *heroListView_; }
    SoulListView& souls() const { return *soulListView_; }
    /// Before the view is shown.
    void setContent(HeroContentType content) { contentSwitcher_->setFilter(content); }
    HeroContentType content() const { return contentSwitcher_->filter(); }
    bool isEmptyList() const;

    void refresh();
    /// After a summoning: the souls stay in their order.
    void refreshWithClassId(std::uint32_t heroClassId);

    // Tab and places of the lists, for when the player comes back from raising a hero. They count until he leaves.
    void saveState();
    static void clearState();

private:
    void refreshPlayerInfo();
    void loadState();

    Owned<HeroListView> heroListView_;
    Owned<SoulListView> soulListView_;
    Owned<ContentSwitchControl> contentSwitcher_;
    Owned<engine::TextLabel> coinLabel_;
    Owned<engine::TextLabel> diamondLabel_;
};

}  // namespace qorv::scene::hero
