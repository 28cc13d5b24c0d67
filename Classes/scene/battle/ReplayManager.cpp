#include "scene/battle/ReplayManager.h"

#include "Entity/Game/BattleData/Replay.pb.h"
#include "engine/Clock.h"
#include "utility/Logger.h"
#include "utility/SoundManager.h"

namespace qorv::scene::battle {
namespace {

using pb::entity::game::battle_data::Action_ModifyHeroStateData;

utility::SoundManager& sounds() { return utility::SoundManager::instance(); }

Side sideOf(const Action& action) {
    if (action.side() == Action::CENTER) return Side::kCenter;
    return action.side() == Action::RIGHT_HAND ? Side::kRight : Side::kLeft;
}
bool has(const Action& action, Action::Command command) { return (action.commands() & unsigned(command)) != 0; }

/// Returns a function that creates labels for a pool. Each label returns to the pool when its animation ends.
template <class T>
std::function<T*()> makerFor(utility::NodePool<T>& pool) {
    return [&pool] {
        T* const label = T::load();
        if (label) label->finishedCallback = [&pool](T* left) { pool.free(left); };
        return label;
    };
}

/// Fills an empty pool with `count` labels, so that they don't have to be loaded during the battle.
template <class T>
void stock(utility::NodePool<T>& pool, std::size_t count) {
    if (pool.idle() > 0) return;
    std::vector<engine::Ref<T>> made(count);
    for (auto& label : made) label = pool.alloc();
    for (const auto& label : made)
        if (label) pool.free(label.get());
}

}  // namespace

// --- ActionManager

ActionManager::ActionManager(ReplayListener* listener)
    : listener_(listener), popupLabels_(makerFor(popupLabels_)), skillNameLabels_(makerFor(skillNameLabels_)) {}

void ActionManager::preload(const Action& action) {
    if (has(action, Action::ADD_VISUAL_EFFECT)) {
        const auto& effects = action.add_visual_effect_data();
        for (const std::uint32_t id : effects.animations()) animations_.preload(id, sideOf(action));
        if (effects.labels_size() > 0) {
            constexpr std::size_t kPopupsAtOnce = 4;
            stock(popupLabels_, kPopupsAtOnce);
            stock(skillNameLabels_, 1);
        }
    }
    if (has(action, Action::ADD_AUDITORY_EFFECT))
        sounds().preloadEffectWithClassId(action.add_auditory_effect_data().sound_class_id());
}

bool ActionManager::processAction(const Action& action) {
    if (!waiting_) {
        apply(action);
        if (action.sleep() == 0) return true;
        startedAt_ = engine::monotonicMilliseconds();
        pause_ = double(action.sleep()) / speedRatio_;
        waiting_ = true;
    }
    waiting_ = double(engine::monotonicMilliseconds() - startedAt_) < pause_;
    return !waiting_;
}

void ActionManager::apply(const Action& action) {
    const Side side = sideOf(action);
    if (has(action, Action::MODIFY_HERO_STATE)) changeHeroStates(action);
    if (has(action, Action::MODIFY_TEAM_STATUS))
        for (const auto& change : action.modify_team_status_data())
            listener_->onTeamStatusChanged(side, change.item(), change.detla());
    if (has(action, Action::MODIFY_HERO_STATUS))
        for (const auto& change : action.modify_hero_status_data())
            listener_->onHeroStatusChanged(side, change.target(), change.item(), change.detla());
    if (has(action, Action::ADD_VISUAL_EFFECT)) addVisualEffects(action);
    if (has(action, Action::ADD_AUDITORY_EFFECT))
        sounds().playEffectWithClassId(action.add_auditory_effect_data().sound_class_id());
}

void ActionManager::changeHeroStates(const Action& action) {
    using Change = void (ReplayListener::*)(Side, int);
    constexpr Change kChanges[] = {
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
        if (const Change tell = kChanges[change.state()]) (listener_->*tell)(sideOf(action), change.index());
    }
}

void ActionManager::addVisualEffects(const Action& action) {
    const Side side = sideOf(action);
    const auto& effects = action.add_visual_effect_data();
    for (const std::uint32_t id : effects.animations()) {
        if (const auto animation = animations_.animationWithId(id, side))
            listener_->addAnimation(side, animation.get());
        else
            LOG_INFO("Can't create animation %d", int(id));
    }
    for (const int motion : effects.motions()) listener_->addMotion(side, motion);
    for (const Label& label : effects.labels()) addLabel(side, label);
}

void ActionManager::addLabel(Side side, const Label& label) {
    if (label.type() == Label::TEXT) {
        LOG_INFO("add skill name label:%s", label.text().c_str());
        const auto banner = skillNameLabels_.alloc();
        if (!banner) return;
        banner->setSkill(side, label.text());
        return listener_->addSkillNameLabel(banner.get());
    }
    const auto popup = popupLabels_.alloc();
    if (!popup) return;
    popup->setPosition({});
    popup->setScale(1);
    popup->setLabel(label);
    const bool isHit = label.type() == Label::HEALTH_DEBUFF || label.type() == Label::HEALTH_DEBUFF_CRITICAL;
    listener_->addPopupLabel(side, label.target(), popup.get(), !isHit);
    if (!popup->parent()) popupLabels_.free(popup.get());  // the view didn't add the label
}

// --- ReplayManager

ReplayManager::ReplayManager(ReplayListener* listener, std::function<void()> finished)
    : actions_(listener), finishedCallback_(std::move(finished)) {}

ReplayManager::~ReplayManager() { sounds().unloadAllEffects(); }

void ReplayManager::playback(const std::shared_ptr<const Replay>& replay, float speedRatio) {
    replay_ = replay;
    setSpeedRatio(speedRatio);
    round_ = turn_ = action_ = 0;
    if (replay->rounds().empty())
        LOG_INFO("empty round? currentRound_:%u,replay->rounds_size:%u", unsigned(round_), 0u);
    for (const auto& round : replay->rounds())
        for (const auto& turn : round.turns())
            for (const Action& action : turn.actions()) actions_.preload(action);
}

void ReplayManager::update(float) {
    while (replay_) {
        const Action* const action = currentAction();
        if (!action) return end();
        if (!actions_.processAction(*action)) return;
        ++action_;
    }
}

const Action* ReplayManager::currentAction() {
    for (; round_ < replay_->rounds_size(); ++round_, turn_ = 0) {
        const auto& turns = replay_->rounds(round_).turns();
        for (; turn_ < turns.size(); ++turn_, action_ = 0)
            if (action_ < turns.Get(turn_).actions_size()) return &turns.Get(turn_).actions(action_);
    }
    return nullptr;
}

void ReplayManager::end() {
    LOG_INFO("Replay finished");
    stop();
    safeCallFunction(finishedCallback_);
}

}  // namespace qorv::scene::battle
