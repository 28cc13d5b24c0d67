// Views of the formation scene. They add buttons for changing the formation to the read-only views in `scene/team`.
#pragma once
#include "control/TouchPriority.h"
#include "scene/team/HeroDetail.h"
#include "scene/team/Places.h"

namespace qorv::scene::formation {

using user_data::HeroData;

class EquipmentIcon : public LayoutWidget<EquipmentIcon, team::EquipmentIcon> {
public:
    static constexpr auto kClass = "scene::formation::EquipmentIcon";
    static void bind(Binding<EquipmentIcon>& b) { b.handlers({{"onItemClicked", &EquipmentIcon::onItemClicked}}); }

private:
    void onItemClicked() { safeCallFunction(clickCallback, place_); }
};

class SkillIcon : public LayoutWidget<SkillIcon, team::SkillIcon> {
public:
    static constexpr auto kClass = "scene::formation::SkillIcon";
    static void bind(Binding<SkillIcon>& b) { b.handlers({{"onItemClicked", &SkillIcon::onItemClicked}}); }

private:
    void onItemClicked() { safeCallFunction(clickCallback, place_); }
};

class HeroDetailPanel : public LayoutWidget<HeroDetailPanel, team::HeroDetailPanel> {
public:
    enum Button { kReplace, kDetail };
    static constexpr auto kClass = "scene::formation::HeroDetailPanel";
    static void bind(Binding<HeroDetailPanel>& b) {
        b.members({BOUND(experienceLabel_), BOUND(experienceNode_)});
        b.codes(&HeroDetailPanel::buttonCallback,
                {{"onReplaceButtonClicked", kReplace}, {"onDetailButtonClicked", kDetail}});
        b.embeds<EquipmentIcon, SkillIcon>();
    }
    std::function<void(int button)> buttonCallback;

    /// The callbacks receive the equipment category or the skill slot that the player taps.
    void onLayoutLoaded(const std::function<void(int category)>& equipmentClicked,
                        const std::function<void(int slot)>& skillClicked);
    void refreshWithHero(const HeroData& hero);
    /// Return the icons that the tutorial points at. The index starts at 0.
    engine::Node* equipmentIcon(unsigned at) const { return equipmentIcons()[at]; }
    engine::Node* skillIcon(unsigned at) const { return skillIcons()[at]; }

private:
    Owned<engine::TextLabel> experienceLabel_;
    Owned<engine::Node> experienceNode_;
};

class HeroIcon : public LayoutWidget<HeroIcon, team::HeroIcon> {
public:
    static constexpr auto kClass = "scene::formation::HeroIcon";
    static constexpr auto kLayout = "interface/%s/formation_scene/fragment/hero_icon";
    void onLayoutLoaded() { team::HeroIcon::onLayoutLoaded(); }
};

/// Icons of the unlocked formation slots, followed by an icon that opens the overview of all slots. A slot that is
/// unlocked while the scene is open appears on the next visit.
class HeroIconListScrollView
    : public LayoutWidget<HeroIconListScrollView, control::WithTouchPriority<control::IconStrip, kSceneScrollViews>> {
public:
    static constexpr auto kClass = "scene::formation::HeroIconListScrollView";
    bool init() override;
    void onLayoutLoaded();
    void onEnter() override;

    HeroIcon* heroIcon(unsigned index) const { return static_cast<HeroIcon*>(icon(index)); }
    /// Scrolls to the first empty slot and returns its icon. Returns null if there is no empty slot.
    engine::Node* showEmptyPlace();
    // `scrollUp` moves the icons up to show the last ones. `scrollDown` moves them down to show the first ones.
    void scrollUp() { setOffset({0, 0}, kScrollSeconds); }
    void scrollDown() { setOffset(minOffset(), kScrollSeconds); }

private:
    void refresh();
    void onIconTapped(unsigned index) override;
    /// Calls `move`, which scrolls the strip, even if the strip is locked. Tutorial steps lock the strip only to
    /// prevent the player from dragging it.
    void moveThoughLocked(const std::function<void()>& move);
};

class HeroListPanel : public LayoutWidget<HeroListPanel>, public team::Outlines {
public:
    static constexpr auto kClass = "scene::formation::HeroListPanel";
    static void bind(Binding<HeroListPanel>& b) {
        bindOutlines(b);
        b.embeds<control::HeroOutlineItem>();
    }
    std::function<void(unsigned place)> itemClickedCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void refresh() { showOwnTeam(); }
};

class MainUi : public LayoutWidget<MainUi, engine::Layer>, public team::Contents {
public:
    enum Button { kExit, kDeploy, kSelectHero, kReplace, kDetailButton };
    static constexpr auto kClass = "scene::formation::MainUi";
    static constexpr auto kLayout = "interface/%s/formation_scene/main_ui";
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(heroListPanel_), BOUND(heroDetailPanel_), BOUND(heroIconScrollView_), BOUND(exitButton_)});
        b.codes(&MainUi::buttonCallback, {{"onExitButtonClicked", kExit},
                                          {"onDeployButtonClicked", kDeploy},
                                          {"onSelectHeroButtonClicked", kSelectHero}});
        b.handlers({{"onScrollUpButtonClicked", &MainUi::onScrollUpButtonClicked},
                    {"onScrollDownButtonClicked", &MainUi::onScrollDownButtonClicked}});
        b.embeds<HeroListPanel, HeroDetailPanel, HeroIconListScrollView, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;
    std::function<void(int category)> equipmentIconClickedCallback;
    std::function<void(int slot)> skillIconClickedCallback;

    void onLayoutLoaded();
    void onEnter() override;

    HeroIconListScrollView& icons() const { return *heroIconScrollView_; }
    HeroListPanel& heroes() const { return *heroListPanel_; }
    HeroDetailPanel& detail() const { return *heroDetailPanel_; }
    engine::Node* exitButton() const { return exitButton_.get(); }
    void setDisplayMode(DisplayMode mode);

private:
    void onScrollUpButtonClicked() { heroIconScrollView_->scrollUp(); }
    void onScrollDownButtonClicked() { heroIconScrollView_->scrollDown(); }

    Owned<HeroListPanel> heroListPanel_;
    Owned<HeroDetailPanel> heroDetailPanel_;
    Owned<HeroIconListScrollView> heroIconScrollView_;
    Owned<engine::Button> exitButton_;
};

}  // namespace qorv::scene::formation
