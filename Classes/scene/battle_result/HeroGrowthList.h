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

/// Row for one hero, with a bar that fills gradually. Calls `finished` once when all of its animations have ended.
class HeroGrowthItem : public LayoutWidget<HeroGrowthItem> {
public:
    static constexpr auto kClass = "scene::battle_result::HeroGrowthItem";
    static void bind(Binding<HeroGrowthItem>& b) {
        b.members({BOUND(icon_), BOUND(levelLabel_), BOUND(surmountRating_), BOUND(progressBar_),
                   BOUND(expIncrementLabel_), BOUND(damageLabel_)});
        b.embeds<control::LevelLabel, control::StarNumberRating>();
    }
    void onLayoutLoaded(std::function<void()> finished);

    /// Shows the experience that a hero gained. Returns false and hides the row if the player doesn't own the hero.
    bool setHeroExperience(const pb::entity::game::battle_data::Result_HeroExperience& experience, bool animate);
    void setHeroDamage(const pb::entity::game::battle_data::Result_HeroDamage& damage, std::uint32_t maximum,
                       bool animate);
    void skip();

    void onEnter() override;
    void onEnterTransitionFinished() override;

private:
    void riseFromTo(float from, float to, unsigned wholeBars);
    void grow(float seconds);
    void onRisen();
    void finish();

    std::function<void()> finished_;
    ResultViewMode mode_ = kHeroGrowth;
    bool animates_ = false;
    bool isFinished_ = false;
    bool hasGainedLevel_ = false;
    bool isAtMaximum_ = false;
    float percentage_ = 0;
    float target_ = 0;
    float remaining_ = 0;  // remaining growth of the bar in percent, summed over all gained levels
    Owned<engine::Sprite> icon_;
    Owned<control::LevelLabel> levelLabel_;
    Owned<control::StarNumberRating> surmountRating_;
    Owned<engine::Sprite> progressBar_;
    engine::Ref<engine::ProgressBar> bar_;  // replaces `progressBar_`
    Owned<engine::TextLabel> expIncrementLabel_;
    Owned<engine::TextLabel> damageLabel_;
};

/// List of up to eight heroes. Calls `finishedCallback` once when the animations of all rows have ended.
class HeroGrowthListPanel : public LayoutWidget<HeroGrowthListPanel> {
public:
    static constexpr auto kClass = "scene::battle_result::HeroGrowthListPanel";
    static void bind(Binding<HeroGrowthListPanel>& b) {
        b.members({BOUND(item1_), BOUND(item2_), BOUND(item3_), BOUND(item4_), BOUND(item5_), BOUND(item6_),
                   BOUND(item7_), BOUND(item8_), BOUND(growthTitle_), BOUND(damageTitle_)});
        b.embeds<HeroGrowthItem>();
    }
    std::function<void()> finishedCallback;

    void onLayoutLoaded();
    void setViewMode(ResultViewMode mode);
    void setBattleResult(const user_data::ReplayData& battle);
    void skip();
    void onEnterTransitionFinished() override;

private:
    std::array<HeroGrowthItem*, 8> rows() const;
    void onRowFinished();

    ResultViewMode mode_ = kHeroGrowth;
    unsigned pending_ = 0;  // number of rows whose animations haven't ended yet
    bool isEmpty_ = true;
    Owned<HeroGrowthItem> item1_, item2_, item3_, item4_, item5_, item6_, item7_, item8_;
    Owned<engine::Node> growthTitle_;
    Owned<engine::Node> damageTitle_;
};

}  // namespace qorv::scene::battle_result
