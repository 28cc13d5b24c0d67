// The places of a team: as a strip of icons to choose from, and all eight at once.
#pragma once
#include "control/HeroOutlineItem.h"
#include "control/IconStrip.h"
#include "control/TouchPriority.h"
#include "scene/formation_preview/ShownHero.h"

namespace qorv::scene::formation_preview {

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
        finishLayout(surmountRating_);
        setSymbol(Outline::kNoSymbol);
    }

    Type type() const { return type_; }
    /// An empty place, or the icon for all of them.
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

/// Of another player's team, the icon for all stands first, and empty places cannot be chosen.
class HeroIconListScrollView
    : public LayoutWidget<HeroIconListScrollView, control::WithTouchPriority<control::IconStrip, kSceneScrollViews>> {
public:
    static constexpr auto kClass = "scene::formation_preview::HeroIconListScrollView";
    bool init() override;
    void refresh(const pb::entity::game::user_data::Player& player);
    HeroIcon* heroIcon(unsigned index) const { return static_cast<HeroIcon*>(icon(index)); }
    // Up goes the strip itself, to its end.
    void scrollUp() { setOffset({0, 0}, kSeconds); }
    void scrollDown() { setOffset(minOffset(), kSeconds); }
};

/// A further base of what shows all eight places.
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
    /// Who stands where in the player's own team, and which place opens next.
    void showOwnTeam();
    /// The first and the last of the open places.
    void markEnds(unsigned openPlaces);
    std::array<Outline*, 8> outlines() const;

private:
    Owned<Outline> outlineItem1_, outlineItem2_, outlineItem3_, outlineItem4_, outlineItem5_, outlineItem6_,
        outlineItem7_, outlineItem8_;
};

class HeroOutlineItem : public LayoutWidget<HeroOutlineItem, Outline> {
public:
    static constexpr auto kClass = "scene::formation_preview::HeroOutlineItem";
};

class HeroListPanel : public LayoutWidget<HeroListPanel>, public Outlines {
public:
    static constexpr auto kClass = "scene::formation_preview::HeroListPanel";
    static void bind(Binding<HeroListPanel>& b) {
        bindOutlines(b);
        b.embeds<HeroOutlineItem>();
    }
    std::function<void(unsigned place)> itemClickedCallback;

    void onLayoutLoaded();
    void refresh(const pb::entity::game::user_data::Player& player);
};

}  // namespace qorv::scene::formation_preview
