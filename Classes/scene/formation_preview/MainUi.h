// View of another player's formation. It has a strip with an icon for each slot, and next to it either the details of
// one hero or an overview of all slots.
#pragma once
#include "Entity/Game/UserData/Player.pb.h"
#include "control/TouchPriority.h"
#include "scene/team/FormationSlots.h"
#include "scene/team/HeroDetail.h"

namespace qorv::scene::formation_preview {

using team::FormationSlot;
using team::HeroDetailPanel;
using team::HeroIcon;

/// Strip with an icon for each slot. An additional icon at the start opens the overview of all slots. Empty slots can't
/// be selected.
class HeroIconListScrollView
    : public LayoutWidget<HeroIconListScrollView,
                          control::WithTouchPriority<control::IconStrip, TouchPriority::kSceneScrollViews>> {
public:
    static constexpr auto kClass = "scene::formation_preview::HeroIconListScrollView";
    bool init() override;
    void refresh(const pb::entity::game::user_data::Player& player);
    HeroIcon* heroIcon(unsigned index) const { return static_cast<HeroIcon*>(icon(index)); }
    // `scrollUp` moves the icons up to show the last ones. `scrollDown` moves them down to show the first ones.
    void scrollUp() { setOffset({0, 0}, kScrollSeconds); }
    void scrollDown() { setOffset(minOffset(), kScrollSeconds); }
};

class HeroOutlineItem : public LayoutWidget<HeroOutlineItem, FormationSlot> {
public:
    static constexpr auto kClass = "scene::formation_preview::HeroOutlineItem";
};

class HeroListPanel : public LayoutWidget<HeroListPanel>, public team::FormationSlots {
public:
    static constexpr auto kClass = "scene::formation_preview::HeroListPanel";
    static void bind(Binding<HeroListPanel>& binding) {
        bindSlots(binding);
        binding.widgetClasses<HeroOutlineItem>();
    }
    std::function<void(unsigned slotIndex)> itemClickedCallback;

    void onLayoutLoaded();
    void refresh(const pb::entity::game::user_data::Player& player);
};

class MainUi : public LayoutWidget<MainUi, engine::Layer>, public team::ContentSwitcher {
public:
    enum Button { kExit };

    static constexpr auto kClass = "scene::formation_preview::MainUi";
    static constexpr auto kLayout = "interface/%s/formation_preview_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members(
            {LAYOUT_MEMBER(heroListPanel_), LAYOUT_MEMBER(heroDetailPanel_), LAYOUT_MEMBER(heroIconScrollView_)});
        binding.buttonHandlers(&MainUi::buttonCallback, {{"onExitButtonClicked", kExit}});
        binding.handlers({{"onScrollUpButtonClicked", &MainUi::onScrollUpButtonClicked},
                          {"onScrollDownButtonClicked", &MainUi::onScrollDownButtonClicked}});
        binding.widgetClasses<HeroListPanel, HeroDetailPanel, HeroIconListScrollView,
                              control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    /// Shows a player's formation. Keeps a copy of `player`.
    void setPlayerProtobuf(const pb::entity::game::user_data::Player& player);
    /// Shows the hero in a slot. Does nothing if the slot is empty.
    void selectSlot(unsigned slotIndex);

private:
    void onIconSelected(unsigned iconIndex);
    void setDisplayMode(DisplayMode mode);
    void onScrollUpButtonClicked() { heroIconScrollView_->scrollUp(); }
    void onScrollDownButtonClicked() { heroIconScrollView_->scrollDown(); }

    Owned<HeroListPanel> heroListPanel_;
    Owned<HeroDetailPanel> heroDetailPanel_;
    Owned<HeroIconListScrollView> heroIconScrollView_;
    pb::entity::game::user_data::Player player_;
};

}  // namespace qorv::scene::formation_preview
