#include "scene/blood_battle_result/BloodBattleResultScene.h"

#include "Entity/Game/BattleData/Replay.pb.h"
#include "Routes.h"
#include "scene/battle_result/ResultViews.h"
#include "scene/blood_battle/BattleDataManager.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/ReplayData.h"
#include "utility/Labels.h"
#include "utility/SoundManager.h"

namespace qorv::scene::blood_battle_result {

using blood_battle::BattleDataManager;
using utility::SoundManager;

LAYOUT_CLASS(MainUi, "no_present", "count_down");

void MainUi::setRating(int rating) {
    playTimelineOf(title_.get(), battle_result::timelineForRating(rating));
    const auto data = BattleDataManager::instance().data();
    if (!data) return playTimeline("no_present");
    const auto& status = data->status_data();
    // `current_level()` is the floor to play next, so the player has passed the floors before it.
    const std::uint32_t passedLevels = std::max(status.current_level(), 1u) - 1;
    setLabel(levelLabel_.get(), passedLevels);
    setLabel(gainedStarLabel_.get(), status.gained_stars());
    setLabel(levelToImproveLabel_.get(), status.level_to_gain_additions());
    setLabel(levelToRewardLabel_.get(), status.level_to_gain_bonus());
    // Each floor (level) gives its reward only once a day. If the player is repeating floors from an earlier run today,
    // show that their rewards are already claimed.
    const bool isRepeatingLevels = status.current_level() < status.max_reached_level();
    playTimeline(isRepeatingLevels ? "no_present" : "count_down");
}

Scene::Scene() : ViewScene(Ident::kBloodResult) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init(battle::BattleContext context, const std::shared_ptr<user_data::ReplayData>& battle) {
    if (!battle || !ViewScene::init()) return false;
    context_ = context;
    battle_ = battle;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->setRating(battle->replay->result().title());
    const bool isPopupCreated = createPopup(itemReceivedPanel_, "item received panel");
    if (!isPopupCreated) return false;
    itemReceivedPanel_->closedCallback = [this](int) { showNextLoot(); };
    return true;
}

void Scene::onEnterTransitionFinished() {
    ViewScene::onEnterTransitionFinished();
    SoundManager::instance().playUiEffect(battle_->win() ? SoundManager::kWin : SoundManager::kLose);
    showNextLoot();
}

void Scene::showNextLoot() {
    const auto data = BattleDataManager::instance().data();
    const bool hasMoreRewards = data && nextRewardIndex_ < data->loots_size();
    if (!hasMoreRewards) {
        areRewardsShown_ = true;
        battle_->resultsShown = true;
        return;
    }
    itemReceivedPanel_->view()->showLootWithMode(data->loots(nextRewardIndex_++), panel::item_received::kOneItem);
    addChild(itemReceivedPanel_.get());
}

void Scene::onButtonClicked(int button) {
    if (!areRewardsShown_) return;
    if (button == MainUi::kReplay) routes::toBattle(context_, battle_);
    if (button == MainUi::kExit) gotoNextScene();
}

void Scene::gotoNextScene() {
    if (!battle_->win()) return routes::toBloodBattle();
    const auto data = BattleDataManager::instance().data();
    if (!data) {
        LOG_INFO("null battle data?");
        return routes::toBloodBattle();
    }
    const bool canChooseBoost = data->status_data().view_type() == pb::entity::game::activity::CHOOSE_ADDITION;
    if (canChooseBoost)
        routes::toBloodImprovement(blood_battle::kImprove);
    else
        routes::toBloodChallenge();
}

}  // namespace qorv::scene::blood_battle_result

void qorv::routes::toBloodBattleResult(scene::battle::BattleContext context,
                                       const std::shared_ptr<user_data::ReplayData>& battle) {
    scene::loading::goTo<scene::blood_battle_result::Scene>(context, battle);
}
