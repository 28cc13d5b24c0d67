// Views that show the slots of a formation: an icon for a single slot, and an overview of all eight slots.
#pragma once
#include "control/HeroOutlineItem.h"
#include "control/IconStrip.h"

namespace qorv::pb::entity::game::user_data {
class Hero;
}

namespace qorv::scene::team {

/// Widget that shows one slot, with its number and its hero.
using FormationSlot = control::HeroOutlineItem;

class HeroIcon : public LayoutWidget<HeroIcon, control::StripIcon> {
public:
    enum Type { kHero, kViewAll, kEmpty };
    static constexpr auto kClass = "scene::formation_preview::HeroIcon";
    static constexpr auto kLayout = "interface/%s/formation_preview_scene/fragment/hero_icon";
    static void bind(Binding<HeroIcon>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(pioneerNode_), LAYOUT_MEMBER(leaderNode_),
                         LAYOUT_MEMBER(surmountRating_)});
        binding.widgetClasses<control::StarNumberRating>();
    }
    void onLayoutLoaded() {
        initWidget(surmountRating_);
        setSymbol(FormationSlot::kNoSymbol);
    }

    Type type() const { return type_; }
    /// Shows the icon for an empty slot, or the icon that opens the overview of all slots.
    void showType(Type type);
    void showHero(const pb::entity::game::user_data::Hero& hero);
    void setSymbol(FormationSlot::Symbol symbol);

private:
    const char* timelineFor(State oldState, State newState) const override;

    Type type_ = kEmpty;
    Owned<engine::Sprite> icon_;
    Owned<engine::Node> pioneerNode_;
    Owned<engine::Node> leaderNode_;
    Owned<control::StarNumberRating> surmountRating_;
};

/// Mixin for views that show all eight slots of a formation.
class FormationSlots {
protected:
    template <class Self>
    static void bindSlots(Binding<Self>& binding) {
        binding.members({LAYOUT_MEMBER(outlineItem1_), LAYOUT_MEMBER(outlineItem2_), LAYOUT_MEMBER(outlineItem3_),
                         LAYOUT_MEMBER(outlineItem4_), LAYOUT_MEMBER(outlineItem5_), LAYOUT_MEMBER(outlineItem6_),
                         LAYOUT_MEMBER(outlineItem7_), LAYOUT_MEMBER(outlineItem8_)});
    }
    using ClickCallback = std::function<void(unsigned slotIndex, FormationSlot::ClickTag tag)>;
    void initSlots(const ClickCallback& onSlotClicked);
    /// Shows the player's own formation and marks the slot that will be unlocked next.
    void showOwnFormation();
    /// Marks the first unlocked slot with the pioneer symbol, and the last unlocked slot with the leader symbol.
    void showSymbols(unsigned unlockedSlotCount);
    std::array<FormationSlot*, 8> slots() const;

private:
    Owned<FormationSlot> outlineItem1_, outlineItem2_, outlineItem3_, outlineItem4_, outlineItem5_, outlineItem6_,
        outlineItem7_, outlineItem8_;
};

/// Mixin for views that switch between the details of a hero and an overview of all slots. The new content appears
/// after the old content's exit animation. If the mode changes again during the animation, only the content for the
/// latest mode appears.
class ContentSwitcher {
public:
    enum DisplayMode { kNothing, kDetail, kEmpty, kHeroList };
    DisplayMode displayMode() const { return mode_; }

protected:
    /// Function that plays a timeline of the view and then calls `onEnded`.
    using PlayTimeline = std::function<void(const char* timeline, std::function<void()> onEnded)>;
    /// Replaces the content. `prepareNewContent` is called before the new content appears. It must prepare the content
    /// for `displayMode()`, not for `mode`, because the mode can change again during the exit animation.
    void switchContent(DisplayMode mode, const PlayTimeline& playTimeline,
                       const std::function<void()>& prepareNewContent = {});
    /// Sets the mode without an animation. Call this once if the layout initially shows the content for that mode.
    void setInitialMode(DisplayMode mode) { mode_ = mode; }

private:
    DisplayMode mode_ = kNothing;
    bool isOldContentLeaving_ = false;
};

}  // namespace qorv::scene::team
