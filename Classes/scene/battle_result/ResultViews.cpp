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
    return kTimelines[std::clamp(rating, 1, int(std::size(kTimelines))) - 1];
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
        showWayOut(true);
        safeCallFunction(finishedCallback);
    };
    showWayOut(false);
}

void MainUi::showWayOut(bool shown) {
    exitButton_->setVisible(shown);
    skipButton_->setVisible(!shown);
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
        showPlayer();
        rewardListPanel_->setBattleResult(battle.replay->result(), !battle.resultsShown);
        upgradeButton_->setVisible(!battle.win());
    }
    heroListPanel_->setBattleResult(battle);
    if (battle.resultsShown) showWayOut(true);
}

void MainUi::showPlayer() {
    const auto& status = user_data::PlayerData::instance().status();
    const std::uint32_t needed = status.experience_to_levelup();
    experienceBar_->setPercentage(needed > 0 ? float(status.experience()) / float(needed) * 100 : 0);
    playerLevel_->setLevel(status.level());

    // The two labels read "current/required" experience. Move the second label so that it directly follows the first
    // one.
    const float before = playerExperienceLabel_->contentSize().width;
    setLabel(playerExperienceLabel_.get(), status.experience());
    setLabel(playerNextExperienceLabel_.get(), needed, "/");
    const float growth = playerExperienceLabel_->contentSize().width - before;
    playerNextExperienceLabel_->setPosition(playerNextExperienceLabel_->position() + engine::Point{growth, 0});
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
