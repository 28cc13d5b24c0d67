#include "scene/battle/ReplayManager.h"

#include "Entity/Game/BattleData/Replay.pb.h"
#include "engine/Clock.h"
#include "utility/Logger.h"
#include "utility/SoundManager.h"

namespace qorv::scene::battle {
namespace {

using pb::entity::game::battle_data::Action_ModifyHeroStateData;

utility::SoundManager& soundManager() { return utility::SoundManager::instance(); }

Side sideOf(const Action& action) {
    if (action.side() == Action::CENTER) return Side::kCenter;
    return action.side() == Action::RIGHT_HAND ? Side::kRight : Side::kLeft;
}
bool hasCommand(const Action& action, Action::Command command) { return (action.commands() & unsigned(command)) != 0; }

/// Returns a function that creates labels for a pool. Each label returns to the pool when its animation ends.
template <class T>
std::function<T*()> createLabelFactory(utility::NodePool<T>& pool) {
    return [&pool] {
        T* const label = T::load();
        if (label) label->finishedCallback = [&pool](T* finishedLabel) { pool.free(finishedLabel); };
        return label;
    };
}

/// Fills an empty pool with `count` labels, so that they don't have to be loaded during the battle.
template <class T>
void fillPool(utility::NodePool<T>& pool, std::size_t count) {
    if (pool.unusedCount() > 0) return;
    // Allocate all labels before freeing the first one: otherwise the pool would return the same label each time.
    std::vector<engine::Ref<T>> labels(count);
    for (auto& label : labels) label = pool.alloc();
    for (const auto& label : labels)
        if (label) pool.free(label.get());
}

}  // namespace

// --- ActionManager

ActionManager::ActionManager(ReplayListener* listener)
    : listener_(listener),
      // The pools aren't constructed yet. This is safe, because the factories only store references to them.
      popupLabels_(createLabelFactory(popupLabels_)),
      skillNameLabels_(createLabelFactory(skillNameLabels_)) {}

void ActionManager::preload(const Action& action) {
    if (hasCommand(action, Action::ADD_VISUAL_EFFECT)) {
        const auto& effects = action.add_visual_effect_data();
        for (const std::uint32_t animationId : effects.animations()) animations_.preload(animationId, sideOf(action));
        if (effects.labels_size() > 0) {
            constexpr std::size_t kPreloadedPopupLabels = 4, kPreloadedSkillNameLabels = 1;
            fillPool(popupLabels_, kPreloadedPopupLabels);
            fillPool(skillNameLabels_, kPreloadedSkillNameLabels);
        }
    }
    if (hasCommand(action, Action::ADD_AUDITORY_EFFECT))
        soundManager().preloadEffectWithClassId(action.add_auditory_effect_data().sound_class_id());
}

bool ActionManager::processAction(const Action& action) {
    const bool isFirstCallForAction = !isPausing_;
    if (isFirstCallForAction) {
        applyAction(action);
        if (action.sleep() == 0) return true;
        pauseStartedAt_ = engine::monotonicMilliseconds();
        pauseMilliseconds_ = double(action.sleep()) / speedRatio_;
        isPausing_ = true;
    }
    const auto elapsedMilliseconds = double(engine::monotonicMilliseconds() - pauseStartedAt_);
    isPausing_ = elapsedMilliseconds < pauseMilliseconds_;
    return !isPausing_;
}

void ActionManager::applyAction(const Action& action) {
    const Side side = sideOf(action);
    if (hasCommand(action, Action::MODIFY_HERO_STATE)) reportHeroStates(action);
    if (hasCommand(action, Action::MODIFY_TEAM_STATUS))
        for (const auto& change : action.modify_team_status_data())
            listener_->onTeamStatusChanged(side, change.item(), change.detla());
    if (hasCommand(action, Action::MODIFY_HERO_STATUS))
        for (const auto& change : action.modify_hero_status_data())
            listener_->onHeroStatusChanged(side, change.target(), change.item(), change.detla());
    if (hasCommand(action, Action::ADD_VISUAL_EFFECT)) addVisualEffects(action);
    if (hasCommand(action, Action::ADD_AUDITORY_EFFECT))
        soundManager().playEffectWithClassId(action.add_auditory_effect_data().sound_class_id());
}

void ActionManager::reportHeroStates(const Action& action) {
    using StateHandler = void (ReplayListener::*)(Side side, int heroIndex);
    constexpr StateHandler kStateHandlers[] = {
        nullptr,  // unused, because the enum starts at 1
        nullptr,  // STANDBY: the view does nothing
        &ReplayListener::onHeroActivated,
        &ReplayListener::onHeroDied,
        &ReplayListener::onHeroAttackIn,
        &ReplayListener::onHeroAttackOut,
        &ReplayListener::onHeroDefendIn,
        &ReplayListener::onHeroDefendOut,
    };
    for (const auto& change : action.modify_hero_state_data()) {
        LOG_INFO("Action_ModifyHeroStateData_State_%s,side:%d index:%d sleep:%d",
                 Action_ModifyHeroStateData::State_Name(change.state()).c_str(), int(action.side()), change.index(),
                 int(action.sleep()));
        const StateHandler handler = kStateHandlers[change.state()];
        if (handler) (listener_->*handler)(sideOf(action), change.index());
    }
}

void ActionManager::addVisualEffects(const Action& action) {
    const Side side = sideOf(action);
    const auto& effects = action.add_visual_effect_data();
    for (const std::uint32_t animationId : effects.animations()) {
        if (const auto animation = animations_.animationWithId(animationId, side))
            listener_->addAnimation(side, animation.get());
        else
            LOG_INFO("Can't create animation %d", int(animationId));
    }
    for (const int motion : effects.motions()) listener_->addMotion(side, motion);
    for (const Label& label : effects.labels()) addLabel(side, label);
}

void ActionManager::addLabel(Side side, const Label& label) {
    if (label.type() == Label::TEXT) {
        LOG_INFO("add skill name label:%s", label.text().c_str());
        const auto skillNameLabel = skillNameLabels_.alloc();
        if (!skillNameLabel) return;
        skillNameLabel->setSkill(side, label.text());
        return listener_->addSkillNameLabel(skillNameLabel.get());
    }
    const auto popupLabel = popupLabels_.alloc();
    if (!popupLabel) return;
    // The label may have been used before, so reset its position and scale.
    popupLabel->setPosition({});
    popupLabel->setScale(1);
    popupLabel->setLabel(label);
    const bool isHit = label.type() == Label::HEALTH_DEBUFF || label.type() == Label::HEALTH_DEBUFF_CRITICAL;
    const bool atFixedPosition = !isHit;  // hit labels alternate between positions, so that they don't overlap
    listener_->addPopupLabel(side, label.target(), popupLabel.get(), atFixedPosition);
    if (!popupLabel->parent()) popupLabels_.free(popupLabel.get());  // the view didn't add the label
}

// --- ReplayManager

ReplayManager::ReplayManager(ReplayListener* listener, std::function<void()> finishedCallback)
    : actionManager_(listener), finishedCallback_(std::move(finishedCallback)) {}

ReplayManager::~ReplayManager() { soundManager().unloadAllEffects(); }

void ReplayManager::playback(const std::shared_ptr<const Replay>& replay, float speedRatio) {
    replay_ = replay;
    setSpeedRatio(speedRatio);
    roundIndex_ = turnIndex_ = actionIndex_ = 0;
    if (replay->rounds().empty())
        LOG_INFO("empty round? currentRound_:%u,replay->rounds_size:%u", unsigned(roundIndex_), 0u);
    for (const auto& round : replay->rounds())
        for (const auto& turn : round.turns())
            for (const Action& action : turn.actions()) actionManager_.preload(action);
}

void ReplayManager::update(float) {
    while (replay_) {
        const Action* const action = currentAction();
        if (!action) return end();
        if (!actionManager_.processAction(*action)) return;
        ++actionIndex_;
    }
}

const Action* ReplayManager::currentAction() {
    // At the end of a turn or a round, continue with the next one that has actions.
    for (; roundIndex_ < replay_->rounds_size(); ++roundIndex_, turnIndex_ = 0) {
        const auto& turns = replay_->rounds(roundIndex_).turns();
        for (; turnIndex_ < turns.size(); ++turnIndex_, actionIndex_ = 0) {
            const auto& actions = turns.Get(turnIndex_).actions();
            if (actionIndex_ < actions.size()) return &actions.Get(actionIndex_);
        }
    }
    return nullptr;
}

void ReplayManager::end() {
    LOG_INFO("Replay finished");
    stop();
    safeCallFunction(finishedCallback_);
}

}  // namespace qorv::scene::battle
