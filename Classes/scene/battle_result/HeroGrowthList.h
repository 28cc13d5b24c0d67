// List of heroes on the result screen of a battle. Each row shows the experience that a hero gained, or the damage that
// the hero dealt.
#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <memory>

#include "control/NumberLabels.h"
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "utility/Binding.h"

namespace qorv::pb::entity::game::battle_data {
class Result_HeroDamage;
class Result_HeroExperience;
}  // namespace qorv::pb::entity::game::battle_data
namespace qorv::user_data {
struct ReplayData;
}

namespace qorv::scene::battle_result {

enum ResultViewMode { kHeroGrowth, kDamage };

/// Row for one hero, with a bar that fills gradually. Calls its callback once when all of its animations have ended.
class HeroGrowthItem : public LayoutWidget<HeroGrowthItem> {
public:
    static constexpr auto kClass = "scene::battle_result::HeroGrowthItem";
    static void bind(Binding<HeroGrowthItem>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(levelLabel_), LAYOUT_MEMBER(surmountRating_),
                         LAYOUT_MEMBER(progressBar_), LAYOUT_MEMBER(expIncrementLabel_), LAYOUT_MEMBER(damageLabel_)});
        binding.widgetClasses<control::LevelLabel, control::StarNumberRating>();
    }
    void onLayoutLoaded(std::function<void()> finishedCallback);

    /// Shows the experience that a hero gained. Returns false and hides the row if the player doesn't own the hero.
    bool setHeroExperience(const pb::entity::game::battle_data::Result_HeroExperience& experience, bool isAnimated);
    void setHeroDamage(const pb::entity::game::battle_data::Result_HeroDamage& damage, std::uint32_t maxDamage,
                       bool isAnimated);
    /// Skips to the end of the bar's animation.
    void skip();

    void onEnter() override;
    void onEnterTransitionFinished() override;

private:
    /// Sets the start and the end of the bar's animation. If `isAnimated_` is false, the bar shows `newPercent`
    /// immediately.
    void initBar(float oldPercent, float newPercent, unsigned gainedLevels = 0);
    void animateBar(float seconds);
    void onBarAnimationFinished();
    void finish();

    std::function<void()> finishedCallback_;
    ResultViewMode mode_ = kHeroGrowth;
    bool isAnimated_ = false;
    bool isFinished_ = false;
    bool hasGainedLevel_ = false;
    bool wasAtMaxLevel_ = false;  // before the battle
    float displayedPercent_ = 0;
    float targetPercent_ = 0;
    float remainingPercent_ = 0;  // percentage points that the bar still has to grow, over all gained levels
    Owned<engine::Sprite> icon_;
    Owned<control::LevelLabel> levelLabel_;
    Owned<control::StarNumberRating> surmountRating_;
    Owned<engine::Sprite> progressBar_;
    engine::Ref<engine::ProgressBar> bar_;  // replaces `progressBar_` at run time
    Owned<engine::TextLabel> expIncrementLabel_;
    Owned<engine::TextLabel> damageLabel_;
};

/// List of up to eight heroes. Calls `finishedCallback` once when the animations of all rows have ended.
class HeroGrowthListPanel : public LayoutWidget<HeroGrowthListPanel> {
public:
    static constexpr auto kClass = "scene::battle_result::HeroGrowthListPanel";
    static void bind(Binding<HeroGrowthListPanel>& binding) {
        binding.members({LAYOUT_MEMBER(item1_), LAYOUT_MEMBER(item2_), LAYOUT_MEMBER(item3_), LAYOUT_MEMBER(item4_),
                         LAYOUT_MEMBER(item5_), LAYOUT_MEMBER(item6_), LAYOUT_MEMBER(item7_), LAYOUT_MEMBER(item8_),
                         LAYOUT_MEMBER(growthTitle_), LAYOUT_MEMBER(damageTitle_)});
        binding.widgetClasses<HeroGrowthItem>();
    }
    std::function<void()> finishedCallback;

    void onLayoutLoaded();
    void setViewMode(ResultViewMode mode);
    void setBattleResult(const user_data::ReplayData& battle);
    void skip();
    void onEnterTransitionFinished() override;

private:
    std::array<HeroGrowthItem*, 8> items() const;
    void onItemFinished();

    ResultViewMode mode_ = kHeroGrowth;
    unsigned unfinishedItemCount_ = 0;  // number of items whose animations haven't ended yet
    bool mustReportEmptyList_ = true;   // whether the list is empty and hasn't called `finishedCallback` yet
    Owned<HeroGrowthItem> item1_, item2_, item3_, item4_, item5_, item6_, item7_, item8_;
    Owned<engine::Node> growthTitle_;
    Owned<engine::Node> damageTitle_;
};

}  // namespace qorv::scene::battle_result
