// Views of the formation scene. They extend the read-only views in `scene/team` with buttons that change the formation.
#pragma once
#include "control/TouchPriority.h"
#include "scene/team/FormationSlots.h"
#include "scene/team/HeroDetail.h"

namespace qorv::scene::formation {

using user_data::HeroData;

class EquipmentIcon : public LayoutWidget<EquipmentIcon, team::EquipmentIcon> {
public:
    static constexpr auto kClass = "scene::formation::EquipmentIcon";
    static void bind(Binding<EquipmentIcon>& binding) {
        binding.handlers({{"onItemClicked", &EquipmentIcon::onItemClicked}});
    }

private:
    void onItemClicked() { safeCallFunction(clickCallback, slot_); }
};

class SkillIcon : public LayoutWidget<SkillIcon, team::SkillIcon> {
public:
    static constexpr auto kClass = "scene::formation::SkillIcon";
    static void bind(Binding<SkillIcon>& binding) { binding.handlers({{"onItemClicked", &SkillIcon::onItemClicked}}); }

private:
    void onItemClicked() { safeCallFunction(clickCallback, slot_); }
};

class HeroDetailPanel : public LayoutWidget<HeroDetailPanel, team::HeroDetailPanel> {
public:
    enum Button { kReplace, kDetail };
    static constexpr auto kClass = "scene::formation::HeroDetailPanel";
    static void bind(Binding<HeroDetailPanel>& binding) {
        binding.members({LAYOUT_MEMBER(experienceLabel_), LAYOUT_MEMBER(experienceNode_)});
        binding.buttonHandlers(&HeroDetailPanel::buttonCallback,
                               {{"onReplaceButtonClicked", kReplace}, {"onDetailButtonClicked", kDetail}});
        binding.widgetClasses<EquipmentIcon, SkillIcon>();
    }
    std::function<void(int button)> buttonCallback;

    /// The callbacks receive the equipment category or skill slot that the player tapped.
    void onLayoutLoaded(const std::function<void(int category)>& onEquipmentClicked,
                        const std::function<void(int slot)>& onSkillClicked);
    void refreshWithHero(const HeroData& hero);
    /// Return the icons that the tutorial points at. `index` is zero-based.
    engine::Node* equipmentIcon(unsigned index) const { return equipmentIcons()[index]; }
    engine::Node* skillIcon(unsigned index) const { return skillIcons()[index]; }

private:
    Owned<engine::TextLabel> experienceLabel_;
    Owned<engine::Node> experienceNode_;
};

class HeroIcon : public LayoutWidget<HeroIcon, team::HeroIcon> {
public:
    static constexpr auto kClass = "scene::formation::HeroIcon";
    static constexpr auto kLayout = "interface/%s/formation_scene/fragment/hero_icon";
    // Without this function, `load` would call the empty one in `LayoutWidget`, which hides the one in
    // `team::HeroIcon`.
    void onLayoutLoaded() { team::HeroIcon::onLayoutLoaded(); }
};

/// Icons of the unlocked formation slots, followed by an icon that opens the overview of all slots. A slot that is
/// unlocked while the scene is open appears on the next visit.
class HeroIconListScrollView
    : public LayoutWidget<HeroIconListScrollView,
                          control::WithTouchPriority<control::IconStrip, TouchPriority::kSceneScrollViews>> {
public:
    static constexpr auto kClass = "scene::formation::HeroIconListScrollView";
    bool init() override;
    void onLayoutLoaded();
    void onEnter() override;

    HeroIcon* heroIcon(unsigned index) const { return static_cast<HeroIcon*>(icon(index)); }
    /// Scrolls to the first empty slot and returns its icon. Returns null if there is no empty slot.
    engine::Node* scrollToFirstEmptySlot();
    // `scrollUp` moves the icons up to show the last ones. `scrollDown` moves them down to show the first ones.
    void scrollUp() { setOffset({0, 0}, kScrollSeconds); }
    void scrollDown() { setOffset(minOffset(), kScrollSeconds); }

private:
    void refresh();
    void onIconTapped(unsigned index) override;
    /// Calls `scroll`, which scrolls the strip of slot icons, even if a tutorial has locked the strip. The lock is only
    /// meant to prevent the player from dragging it.
    void scrollEvenIfLocked(const std::function<void()>& scroll);
};

class HeroListPanel : public LayoutWidget<HeroListPanel>, public team::FormationSlots {
public:
    static constexpr auto kClass = "scene::formation::HeroListPanel";
    static void bind(Binding<HeroListPanel>& binding) {
        bindSlots(binding);
        binding.widgetClasses<team::FormationSlot>();
    }
    std::function<void(unsigned slotIndex)> itemClickedCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void refresh() { showOwnFormation(); }
};

class MainUi : public LayoutWidget<MainUi, engine::Layer>, public team::ContentSwitcher {
public:
    enum Button { kExit, kDeploy, kSelectHero, kReplace, kDetails };
    static constexpr auto kClass = "scene::formation::MainUi";
    static constexpr auto kLayout = "interface/%s/formation_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(heroListPanel_), LAYOUT_MEMBER(heroDetailPanel_),
                         LAYOUT_MEMBER(heroIconScrollView_), LAYOUT_MEMBER(exitButton_)});
        binding.buttonHandlers(&MainUi::buttonCallback, {{"onExitButtonClicked", kExit},
                                                         {"onDeployButtonClicked", kDeploy},
                                                         {"onSelectHeroButtonClicked", kSelectHero}});
        binding.handlers({{"onScrollUpButtonClicked", &MainUi::onScrollUpButtonClicked},
                          {"onScrollDownButtonClicked", &MainUi::onScrollDownButtonClicked}});
        binding.widgetClasses<HeroListPanel, HeroDetailPanel, HeroIconListScrollView,
                              control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;
    std::function<void(int category)> equipmentIconClickedCallback;
    std::function<void(int slot)> skillIconClickedCallback;

    void onLayoutLoaded();
    void onEnter() override;

    HeroIconListScrollView& slotIcons() const { return *heroIconScrollView_; }
    HeroListPanel& slotOverview() const { return *heroListPanel_; }
    HeroDetailPanel& heroDetail() const { return *heroDetailPanel_; }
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
