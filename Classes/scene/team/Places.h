// Views that show the slots of a formation: an icon for a single slot, and an overview of all eight slots.
#pragma once
#include "control/HeroOutlineItem.h"
#include "control/IconStrip.h"

namespace qorv::pb::entity::game::user_data {
class Hero;
}

namespace qorv::scene::team {

using Outline = control::HeroOutlineItem;

class HeroIcon : public LayoutWidget<HeroIcon, control::StripIcon> {
public:
    enum Type { kHero, kViewAll, kEmpty };
    static constexpr auto kClass = "scene::formation_preview::HeroIcon";
    static constexpr auto kLayout = "interface/%s/formation_preview_scene/fragment/hero_icon";
    static void bind(Binding<HeroIcon>& b) {
        b.members({BOUND(icon_), BOUND(pioneerNode_), BOUND(leaderNode_), BOUND(surmountRating_)});
        b.embeds<control::StarNumberRating>();
    }
    void onLayoutLoaded() {
        initWidget(surmountRating_);
        setSymbol(Outline::kNoSymbol);
    }

    Type type() const { return type_; }
    /// Shows the icon for an empty slot, or the icon that opens the overview of all slots.
    void showType(Type type);
    void showHero(const pb::entity::game::user_data::Hero& hero);
    void setSymbol(Outline::Symbol symbol);

private:
    const char* timelineFor(State before, State now) const override;

    Type type_ = kEmpty;
    Owned<engine::Sprite> icon_;
    Owned<engine::Node> pioneerNode_;
    Owned<engine::Node> leaderNode_;
    Owned<control::StarNumberRating> surmountRating_;
};

/// Mixin for views that show all eight slots of a formation.
class Outlines {
protected:
    template <class Self>
    static void bindOutlines(Binding<Self>& b) {
        b.members({{"outlineItem1_", &Outlines::outlineItem1_},
                   {"outlineItem2_", &Outlines::outlineItem2_},
                   {"outlineItem3_", &Outlines::outlineItem3_},
                   {"outlineItem4_", &Outlines::outlineItem4_},
                   {"outlineItem5_", &Outlines::outlineItem5_},
                   {"outlineItem6_", &Outlines::outlineItem6_},
                   {"outlineItem7_", &Outlines::outlineItem7_},
                   {"outlineItem8_", &Outlines::outlineItem8_}});
    }
    using ClickCallback = std::function<void(unsigned place, Outline::ClickTag tag)>;
    void finishOutlines(const ClickCallback& clicked);
    /// Shows the player's own formation and marks the slot that will be unlocked next.
    void showOwnTeam();
    /// Marks the first unlocked slot with the pioneer symbol, and the last unlocked slot with the leader symbol.
    void markEnds(unsigned openPlaces);
    std::array<Outline*, 8> outlines() const;

private:
    Owned<Outline> outlineItem1_, outlineItem2_, outlineItem3_, outlineItem4_, outlineItem5_, outlineItem6_,
        outlineItem7_, outlineItem8_;
};

/// Mixin for views that show either one hero or an overview of all slots, next to the slot icons. The old content
/// disappears before the new content appears. If the mode changes again in the meantime, only the content of the last
/// mode appears.
class Contents {
public:
    enum DisplayMode { kNothing, kDetail, kEmpty, kHeroList };
    DisplayMode displayMode() const { return mode_; }

protected:
    /// Function that plays a timeline of the view and then calls `ended`.
    using Run = std::function<void(const char* timeline, std::function<void()> ended)>;
    void change(DisplayMode mode, const Run& playTimeline, const std::function<void()>& prepare);
    /// Sets the mode that the layout shows initially.
    void begin(DisplayMode mode) { mode_ = mode; }

private:
    DisplayMode mode_ = kNothing;
    bool isLeaving_ = false;
};

}  // namespace qorv::scene::team
