// Widget for a stage (level) in a chapter's list of stages. It has a battle button and a sweep (auto-complete) button,
// and expands to show the costs and rewards of a battle.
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
using campaign_data::SweepButtonState;

/// Button that starts a battle. It ignores taps while it is disabled.
class BattleButton : public LayoutWidget<BattleButton> {
public:
    static constexpr auto kClass = "scene::campaign::BattleButton";
    static void bind(Binding<BattleButton>& binding) {
        binding.handlersWithoutSound({{"onClicked", &BattleButton::onClicked}})
            .widgetClasses<control::Buttons<TouchPriority::kActivityButtons>>();
    }
    std::function<void()> clickCallback;

    /// Sets the appearance. `levelType` is a value of `Level_LevelType`.
    void setAppearance(int levelType, bool enabled);
    bool isEnabled() const { return isEnabled_; }

private:
    void onClicked();
    bool isEnabled_ = false;
};

/// Button that sweeps (auto-completes) a stage. It shows the number of possible sweeps, or what the player has to buy
/// first. This information isn't passed to `clickCallback`, because it may be stale when the player taps the button.
class ClearButton : public LayoutWidget<ClearButton> {
public:
    static constexpr auto kClass = "scene::campaign::ClearButton";
    static void bind(Binding<ClearButton>& binding) {
        binding.members({LAYOUT_MEMBER(normalFontNode_)})
            .widgetClasses<control::Buttons<TouchPriority::kActivityButtons>>();
        binding.handlersWithoutSound({{"onClicked", &ClearButton::onClicked}});
    }
    std::function<void()> clickCallback;

    void onLayoutLoaded();
    /// Updates the appearance. If the type is `kNone`, the button is disabled and ignores taps.
    void setSweepState(const SweepButtonState& sweepState);

private:
    void onClicked();
    SweepButtonState sweepState_;
    Owned<engine::Node> normalFontNode_;
    Owned<control::LabelAtlasWithKerning> countLabel_;
};

/// Icon for one of a stage's possible rewards.
class RewardItemIcon : public LayoutWidget<RewardItemIcon> {
public:
    using Looted = pb::entity::common::Looted;

    static constexpr auto kClass = "scene::campaign::RewardItemIcon";
    static void bind(Binding<RewardItemIcon>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(qualityIcon_),
                         LAYOUT_MEMBER(fragmentIcon_)});
        binding.handlers({{"onItemClicked", &RewardItemIcon::onClicked}});
        binding.widgetClasses<control::QualityIcon, control::FragmentIcon,
                              control::Buttons<TouchPriority::kActivityButtons>>();
    }
    std::function<void(const Looted& reward)> clickCallback;

    void onLayoutLoaded();
    void setLooted(const Looted& reward);

private:
    void onClicked() { safeCallFunction(clickCallback, reward_); }
    Looted reward_;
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
    void setAppearance(int levelType, bool enabled);
};

using BattleButtonCallback = std::function<void(const LevelRef& level, bool isSweep)>;
using RewardItemCallback = std::function<void(const pb::entity::common::Looted& reward)>;

class LevelIcon : public LayoutWidget<LevelIcon, control::StripIcon> {
public:
    static constexpr auto kClass = "scene::campaign::LevelIcon";
    static constexpr auto kLayout = "interface/%s/campaign_scene/fragment/level_icon";
    static void bind(Binding<LevelIcon>& binding) {
        binding.members({LAYOUT_MEMBER(backgroundTopFrame_), LAYOUT_MEMBER(backgroundBottomFrame_),
                         LAYOUT_MEMBER(avatar_), LAYOUT_MEMBER(iconRootNode_), LAYOUT_MEMBER(informationRootNode_),
                         LAYOUT_MEMBER(titleLabel_), LAYOUT_MEMBER(energyConsumptionLabel_),
                         LAYOUT_MEMBER(playTimesLabel_), LAYOUT_MEMBER(maxPlayTimesLabel_),
                         LAYOUT_MEMBER(experienceLabel_), LAYOUT_MEMBER(coinLabel_), LAYOUT_MEMBER(rewardItemIcon1_),
                         LAYOUT_MEMBER(rewardItemIcon2_), LAYOUT_MEMBER(battleButton_), LAYOUT_MEMBER(clearButton_),
                         LAYOUT_MEMBER(starRating_), LAYOUT_MEMBER(limitedLabel_), LAYOUT_MEMBER(timesRootNode_)});
        binding.widgetClasses<control::NodeWithScaleChangedCallback, RewardItemIcon, IconBackground, BattleButton,
                              ClearButton, control::AnimationNode, control::StarRating>();
    }
    /// Called when the player taps the battle button or the sweep (auto-complete) button.
    BattleButtonCallback battleCallback;
    RewardItemCallback rewardItemClickedCallback;

    void onLayoutLoaded();
    /// Shows the stage's static game data. The icon starts collapsed, and stays disabled until `refresh` finds the
    /// player's progress.
    void setLevelIcon(const LevelRef& level);
    const LevelRef& level() const { return level_; }
    void refresh();
    /// Expands the icon, or collapses it again.
    void toggle();
    /// Returns null if the stage can't be played yet.
    engine::Node* enabledBattleButton() const { return battleButton_->isEnabled() ? battleButton_.get() : nullptr; }

private:
    using Information = pb::entity::game::campaign_data::Level_Information;

    const char* timelineFor(State oldState, State newState) const override;
    void setEnabled(bool enabled);
    void showRewards(const Information& row);
    void updateWidth();

    LevelRef level_;
    int levelType_ = 0;
    bool areRewardsLoaded_ = false;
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
