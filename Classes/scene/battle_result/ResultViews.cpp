#include "scene/battle_result/ResultViews.h"

#include "Entity/Game/BattleData/Replay.pb.h"
#include "control/SpriteReplacements.h"
#include "user_data/PlayerData.h"
#include "user_data/ReplayData.h"
#include "utility/Labels.h"

namespace qorv::scene::battle_result {

LAYOUT_CLASS(UpgradeButton);
LAYOUT_CLASS(MainUi, "growth", "damage");
LAYOUT_CLASS(UpgradeGuideUi);

const char* timelineForRating(int rating) {
    static constexpr const char* kTimelines[] = {"defeat_s",  "defeat_m",  "defeat_l",
                                                 "vectory_s", "vectory_m", "vectory_l"};
    constexpr int kMinRating = 1, kMaxRating = int(std::size(kTimelines));
    return kTimelines[std::clamp(rating, kMinRating, kMaxRating) - kMinRating];
}

// --- MainUi

void MainUi::onLayoutLoaded() {
    experienceBar_ = control::replaceByProgressBar(playerExperienceBar_.get());
    initWidget(playerLevel_);
    initWidget(heroListPanel_);
    initWidget(rewardListPanel_);
    upgradeButton_->clickCallback = [this](int) { safeCallFunction(buttonCallback, kUpgrade); };
    upgradeButton_->setVisible(false);
    heroListPanel_->finishedCallback = [this] {
        setExitVisible(true);
        safeCallFunction(finishedCallback);
    };
    setExitVisible(false);
}

void MainUi::setExitVisible(bool visible) {
    exitButton_->setVisible(visible);
    skipButton_->setVisible(!visible);
}

void MainUi::setViewMode(ResultViewMode mode) {
    mode_ = mode;
    playerDataNode_->setVisible(mode == kHeroGrowth);
    rewardListPanel_->setVisible(mode == kHeroGrowth);
    heroListPanel_->setViewMode(mode);
    playTimeline(mode == kDamage ? "damage" : "growth");
}

void MainUi::setBattleResult(const user_data::ReplayData& battle) {
    playTimelineOf(title_.get(), timelineForRating(battle.rating()));
    if (mode_ == kHeroGrowth) {
        showPlayerLevel();
        const bool isAnimated = !battle.resultsShown;
        rewardListPanel_->setBattleResult(battle.replay->result(), isAnimated);
        upgradeButton_->setVisible(!battle.win());
    }
    heroListPanel_->setBattleResult(battle);
    if (battle.resultsShown) setExitVisible(true);
}

void MainUi::showPlayerLevel() {
    const auto& status = user_data::PlayerData::instance().status();
    const std::uint32_t experienceToLevelUp = status.experience_to_levelup();
    const float percent = experienceToLevelUp > 0 ? float(status.experience()) / float(experienceToLevelUp) * 100 : 0;
    experienceBar_->setPercentage(percent);
    playerLevel_->setLevel(status.level());

    // Together, the two labels read "current/required". Move the second label so that it directly follows the first
    // one.
    const float oldWidth = playerExperienceLabel_->contentSize().width;
    setLabel(playerExperienceLabel_.get(), status.experience());
    setLabel(playerNextExperienceLabel_.get(), experienceToLevelUp, "/");
    const float offsetX = playerExperienceLabel_->contentSize().width - oldWidth;
    playerNextExperienceLabel_->setPosition(playerNextExperienceLabel_->position() + engine::Point{offsetX, 0});
}

void MainUi::enableButtons(bool enabled) {
    for (const auto* button : {&replayButton_, &exitButton_, &formationCompareButton_, &damageCompareButton_})
        (*button)->setEnabled(enabled);
}

// --- UpgradeGuideUi

void UpgradeGuideUi::onEnter() {
    PopupView::onEnter();
    particleSystem_->reset();
}

}  // namespace qorv::scene::battle_result
