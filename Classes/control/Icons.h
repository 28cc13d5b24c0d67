// Small pictures that show one value by a timeline of their own layout.
#pragma once
#include "control/MaskedSprite.h"
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "utility/Binding.h"

namespace qorv::control {

/// The letter grade: 1 (D) to 5 (S).
class QualityIcon : public LayoutWidget<QualityIcon> {
public:
    static constexpr auto kClass = "control::QualityIcon";
    void setQuality(int quality);
    /// Hidden for a thing that has none.
    void showQuality(int quality);
};

/// The timeline that shows it, in all layouts that tell a quality; "none" for one that there is not.
const char* timelineForQuality(int quality);
/// Null for one that there is not.
const char* timelineForVocation(int vocation);

/// The medal of the first three places; hidden for all others.
class RankIcon : public LayoutWidget<RankIcon> {
public:
    static constexpr auto kClass = "control::RankIcon";
    void onLayoutLoaded() { run("1st"); }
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

/// The numbered badge of a place in a list.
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
    State state_ = State(3);  // none shown yet
};

class SuitIcon : public LayoutWidget<SuitIcon> {
public:
    enum State { kNormal, kHighlight, kComplete };
    static constexpr auto kClass = "control::SuitIcon";
    void onLayoutLoaded();
    void setState(int state);

private:
    int state_ = 0;
};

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

/// Up to three stars.
class StarRating : public LayoutWidget<StarRating> {
public:
    static constexpr auto kClass = "control::StarRating";
    void onLayoutLoaded();
    void setRating(unsigned rating);

private:
    unsigned rating_ = 0;
};

/// A picture cut to the shape of a fragment.
class FragmentIcon : public LayoutWidget<FragmentIcon> {
public:
    static constexpr auto kClass = "control::FragmentIcon";
    static void bind(Binding<FragmentIcon>& b) { b.members({BOUND(frame_), BOUND(iconNode_)}).embeds<QualityIcon>(); }
    void onLayoutLoaded() { finishLayout(frame_); }
    void setIconAndQuality(engine::SpriteFrame* icon, int quality);

private:
    Owned<QualityIcon> frame_;
    Owned<engine::Node> iconNode_;
    Owned<MaskedSprite> picture_;  // made with the first icon
};

/// An icon with name, quality, stars and suit mark.
class ItemIcon : public LayoutWidget<ItemIcon, engine::Layer> {
public:
    static constexpr auto kClass = "control::ItemIcon";
    static void bind(Binding<ItemIcon>& b) {
        b.members({BOUND(icon_), BOUND(rating_), BOUND(qualityIcon_), BOUND(suitIcon_), BOUND(nameLabel_)})
            .embeds<StarRating, QualityIcon, SuitIcon>();
    }
    void onLayoutLoaded();
    void setIcon(engine::SpriteFrame* frame);
    void setName(const std::string& name);
    void setRating(unsigned stars);
    void setQuality(int quality);
    void showSuitIcon(bool shown);
    void setSuitIcon(int state);

private:
    Owned<engine::Sprite> icon_;
    Owned<StarRating> rating_;
    Owned<QualityIcon> qualityIcon_;
    Owned<SuitIcon> suitIcon_;
    Owned<engine::TextLabel> nameLabel_;
};

}  // namespace qorv::control
