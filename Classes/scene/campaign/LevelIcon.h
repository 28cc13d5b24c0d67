// Widget for a stage (level) in a chapter's list of stages. It has a battle button and a sweep button, and expands to
// show the costs and rewards of a battle.
#pragma once
#include "Entity/Common/CommonTypes.pb.h"
#include "campaign_data/LevelRef.h"
#include "control/Decorations.h"
#include "control/IconStrip.h"
#include "control/Icons.h"
#include "control/NumberLabels.h"
#include "control/TouchPriority.h"

namespace qorv::scene::campaign {

using campaign_data::BattleButtonType;
using campaign_data::LevelRef;
using campaign_data::SweepOffer;

/// Button that starts a battle. It ignores taps while it is disabled.
class BattleButton : public LayoutWidget<BattleButton> {
public:
    static constexpr auto kClass = "scene::campaign::BattleButton";
    static void bind(Binding<BattleButton>& b) {
        b.silentHandlers({{"onClicked", &BattleButton::onClicked}}).embeds<control::Buttons<kActivityButtons>>();
    }
    std::function<void()> clickCallback;

    /// Sets the appearance. `levelType` is a value of `Level_LevelType`.
    void setLook(int levelType, bool enabled);
    bool isEnabled() const { return enabled_; }

private:
    void onClicked();
    bool enabled_ = false;
};

/// Button that sweeps a stage, which means repeating it without showing the battles. It shows the number of sweeps, or
/// what the player has to buy first. This information isn't passed to `clickCallback`, because it may be outdated when
/// the player taps the button.
class ClearButton : public LayoutWidget<ClearButton> {
public:
    static constexpr auto kClass = "scene::campaign::ClearButton";
    static void bind(Binding<ClearButton>& b) {
        b.members({BOUND(normalFontNode_)}).embeds<control::Buttons<kActivityButtons>>();
        b.silentHandlers({{"onClicked", &ClearButton::onClicked}});
    }
    std::function<void()> clickCallback;

    void onLayoutLoaded();
    /// Updates the appearance. If the offer's type is `kNone`, the button is disabled and ignores taps.
    void setOffer(const SweepOffer& offer);

private:
    void onClicked();
    SweepOffer offer_;
    Owned<engine::Node> normalFontNode_;
    Owned<control::LabelAtlasWithKerning> countLabel_;
};

/// Icon for one of a stage's possible rewards.
class RewardItemIcon : public LayoutWidget<RewardItemIcon> {
public:
    using Looted = pb::entity::common::Looted;

    static constexpr auto kClass = "scene::campaign::RewardItemIcon";
    static void bind(Binding<RewardItemIcon>& b) {
        b.members({BOUND(icon_), BOUND(nameLabel_), BOUND(qualityIcon_), BOUND(fragmentIcon_)});
        b.handlers({{"onItemClicked", &RewardItemIcon::onClicked}});
        b.embeds<control::QualityIcon, control::FragmentIcon, control::Buttons<kActivityButtons>>();
    }
    std::function<void(const Looted& reward)> clickCallback;

    void onLayoutLoaded();
    void setLooted(const Looted& reward);

private:
    void onClicked() { safeCallFunction(clickCallback, looted_); }
    Looted looted_;
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_;
    engine::Ref<engine::Font> nameFont_;  // original font; long names use a smaller one
    Owned<control::QualityIcon> qualityIcon_;
    Owned<control::FragmentIcon> fragmentIcon_;
};

/// Frame whose colour depends on the type of the stage.
class IconBackground : public LayoutWidget<IconBackground, engine::NineSlice> {
public:
    static constexpr auto kClass = "scene::campaign::IconBackground";
    void setLook(int levelType, bool enabled);
};

using BattleButtonCallback = std::function<void(const LevelRef& level, bool isSweep)>;
using RewardItemCallback = std::function<void(const pb::entity::common::Looted& reward)>;

class LevelIcon : public LayoutWidget<LevelIcon, control::StripIcon> {
public:
    static constexpr auto kClass = "scene::campaign::LevelIcon";
    static constexpr auto kLayout = "interface/%s/campaign_scene/fragment/level_icon";
    static void bind(Binding<LevelIcon>& b) {
        b.members({BOUND(backgroundTopFrame_), BOUND(backgroundBottomFrame_), BOUND(avatar_), BOUND(iconRootNode_),
                   BOUND(informationRootNode_), BOUND(titleLabel_), BOUND(energyConsumptionLabel_),
                   BOUND(playTimesLabel_), BOUND(maxPlayTimesLabel_), BOUND(experienceLabel_), BOUND(coinLabel_),
                   BOUND(rewardItemIcon1_), BOUND(rewardItemIcon2_), BOUND(battleButton_), BOUND(clearButton_),
                   BOUND(starRating_), BOUND(limitedLabel_), BOUND(timesRootNode_)});
        b.embeds<control::NodeWithScaleChangedCallback, RewardItemIcon, IconBackground, BattleButton, ClearButton,
                 control::AnimationNode, control::StarRating>();
    }
    /// Called when the player taps the battle button or the sweep button.
    BattleButtonCallback battleCallback;
    RewardItemCallback rewardItemClickedCallback;

    void onLayoutLoaded();
    /// Shows the stage's data from the game's tables. The icon is collapsed. It stays disabled until `refresh` finds
    /// the player's progress.
    void setLevelIcon(const LevelRef& level);
    const LevelRef& level() const { return level_; }
    void refresh();
    /// Expands the icon, or collapses it again.
    void toggle();
    /// Returns null if the stage can't be played yet.
    engine::Node* battleButton() const { return battleButton_->isEnabled() ? battleButton_.get() : nullptr; }

private:
    using Information = pb::entity::game::campaign_data::Level_Information;

    const char* timelineFor(State before, State now) const override;
    void setEnabled(bool enabled);
    void showRewards(const Information& row);
    void updateWidth();

    LevelRef level_;
    int levelType_ = 0;
    bool rewardsShown_ = false;
    Owned<IconBackground> backgroundTopFrame_, backgroundBottomFrame_;
    Owned<engine::Sprite> avatar_;
    Owned<engine::Node> iconRootNode_;
    Owned<control::NodeWithScaleChangedCallback> informationRootNode_;  // the expandable part
    Owned<engine::TextLabel> titleLabel_;
    Owned<engine::TextLabel> energyConsumptionLabel_;
    Owned<engine::TextLabel> playTimesLabel_, maxPlayTimesLabel_;
    Owned<engine::TextLabel> experienceLabel_;
    Owned<engine::TextLabel> coinLabel_;
    Owned<RewardItemIcon> rewardItemIcon1_, rewardItemIcon2_;
    Owned<BattleButton> battleButton_;
    Owned<ClearButton> clearButton_;
    Owned<control::StarRating> starRating_;
    Owned<control::AnimationNode> limitedLabel_;
    Owned<engine::Node> timesRootNode_;
};

}  // namespace qorv::scene::campaign
