// Small icons for values such as quality, rank or currency. Most have one timeline (animation in the layout) for each
// value, which shows the right picture.
#pragma once
#include "control/MaskedSprite.h"
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "utility/Binding.h"

namespace qorv::control {

/// Icon for a quality from 1 (D) to 5 (S). Depending on the layout, it is a letter or a coloured frame.
class QualityIcon : public LayoutWidget<QualityIcon> {
public:
    static constexpr auto kClass = "control::QualityIcon";
    void setQuality(int quality);
    /// Like `setQuality`, but hides the icon if `quality` is 0.
    void showQuality(int quality);
};

/// Returns the name of the timeline that shows a quality. All layouts use the same names. If the quality is invalid,
/// returns "none".
const char* timelineForQuality(int quality);
/// Returns the name of the timeline that shows a hero class, or null if `vocation` isn't a valid hero class, such as 0.
const char* timelineForVocation(int vocation);

/// Medal for ranks 1 to 3. Hidden for all other ranks.
class RankIcon : public LayoutWidget<RankIcon> {
public:
    static constexpr auto kClass = "control::RankIcon";
    void onLayoutLoaded() { playTimeline("1st"); }
    void setRank(unsigned rank);
};

class CurrencyIcon : public LayoutWidget<CurrencyIcon, engine::Sprite> {
public:
    static constexpr auto kClass = "control::CurrencyIcon";
    void onLayoutLoaded();
    void setCurrencyType(int type);

private:
    int type_ = 0;
};

/// Badge that shows an item's position in a list, from 1 to 8. `number` is the zero-based index: 0 is shown as 1.
class ItemListNumber : public LayoutWidget<ItemListNumber> {
public:
    enum State : int { kNormal, kHighlight };
    static constexpr auto kClass = "control::ItemListNumber";
    void onLayoutLoaded(unsigned number) { setNumberWithState(number, kNormal); }
    void setNumber(unsigned number) { setNumberWithState(number, state_); }
    void setState(State state) { setNumberWithState(number_, state); }
    void setNumberWithState(unsigned number, State state);

private:
    unsigned number_ = 0;
    State state_ = State(3);  // invalid, so that the first `setNumberWithState` call always takes effect
};

/// Badge for an item that belongs to an equipment set. It looks different when the set is complete.
class SuitIcon : public LayoutWidget<SuitIcon> {
public:
    enum State { kNormal, kHighlight, kComplete };
    static constexpr auto kClass = "control::SuitIcon";
    void onLayoutLoaded();
    void setState(int state);

private:
    int state_ = 0;
};

/// Icon for a hero class, such as mage or hunter.
class VocationIcon : public LayoutWidget<VocationIcon, engine::Sprite> {
public:
    static constexpr auto kClass = "control::VocationIcon";
    void setVocation(int vocation);
    int vocation() const { return vocation_; }

private:
    int vocation_ = 0;
};

class WeaponCategoryIcon : public LayoutWidget<WeaponCategoryIcon, engine::Sprite> {
public:
    static constexpr auto kClass = "control::WeaponCategoryIcon";
    void setWeaponCategory(int category);
};

/// Row of up to three stars that shows the refinement level of a piece of equipment.
class StarRating : public LayoutWidget<StarRating> {
public:
    static constexpr auto kClass = "control::StarRating";
    void onLayoutLoaded();
    void setRating(unsigned rating);

private:
    unsigned rating_ = 0;
};

/// Icon of an item fragment: the item's picture with a notched mask. The colour of the frame shows the item's quality.
class FragmentIcon : public LayoutWidget<FragmentIcon> {
public:
    static constexpr auto kClass = "control::FragmentIcon";
    static void bind(Binding<FragmentIcon>& binding) {
        binding.members({LAYOUT_MEMBER(frame_), LAYOUT_MEMBER(iconNode_)}).widgetClasses<QualityIcon>();
    }
    void onLayoutLoaded() { initWidget(frame_); }
    void setIconAndQuality(engine::SpriteFrame* icon, int quality);

private:
    Owned<QualityIcon> frame_;
    Owned<engine::Node> iconNode_;
    void createPicture(engine::SpriteFrame* icon);
    Owned<MaskedSprite> picture_;  // created when the first icon is set
};

/// Icon of a piece of equipment or a skill, with its name, quality and stars, and a badge if it belongs to an equipment
/// set.
class ItemIcon : public LayoutWidget<ItemIcon, engine::Layer> {
public:
    static constexpr auto kClass = "control::ItemIcon";
    static void bind(Binding<ItemIcon>& binding) {
        binding
            .members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(rating_), LAYOUT_MEMBER(qualityIcon_),
                      LAYOUT_MEMBER(suitIcon_), LAYOUT_MEMBER(nameLabel_)})
            .widgetClasses<StarRating, QualityIcon, SuitIcon>();
    }
    void onLayoutLoaded();
    void setIcon(engine::SpriteFrame* frame);
    void setName(const std::string& name);
    void setRating(unsigned stars);
    void setQuality(int quality);
    void showSuitIcon(bool visible);
    /// `state` is a value of `SuitIcon::State`.
    void setSuitIcon(int state);

private:
    Owned<engine::Sprite> icon_;
    Owned<StarRating> rating_;
    Owned<QualityIcon> qualityIcon_;
    Owned<SuitIcon> suitIcon_;
    Owned<engine::TextLabel> nameLabel_;
};

}  // namespace qorv::control
