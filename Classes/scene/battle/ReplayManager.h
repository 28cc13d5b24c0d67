// Turns the record of a battle into calls of the view, each at its time.
#pragma once
#include <functional>
#include <memory>

#include "scene/battle/BattleLabels.h"
#include "scene/battle/EffectAnimations.h"

namespace qorv::pb::entity::game::battle_data {
class Action;
class Replay;
}  // namespace qorv::pb::entity::game::battle_data

namespace qorv::scene::battle {

using pb::entity::game::battle_data::Action;
using pb::entity::game::battle_data::Replay;

/// Applies one action whole, then waits for its pause.
class ActionManager {
public:
    /// The listener is not owned.
    explicit ActionManager(ReplayListener* listener);
    /// Loads what an action shows and plays.
    void preload(const Action& action);
    /// True when the next one may start.
    bool processAction(const Action& action);
    /// Counts from the next action on.
    void setSpeedRatio(float ratio) { speedRatio_ = ratio; }

private:
    void apply(const Action& action);
    void changeHeroStates(const Action& action);
    void addVisualEffects(const Action& action);
    void addLabel(Side side, const Label& label);

    ReplayListener* listener_;
    AnimationNodePool animations_;
    utility::NodePool<PopupLabel> popupLabels_;
    utility::NodePool<SkillNameLabel> skillNameLabels_;
    float speedRatio_ = 1;
    bool waiting_ = false;  // the action has been applied
    std::int64_t startedAt_ = 0;
    double pause_ = 0;  // in milliseconds
};

/// All actions up to the next pause start in one frame.
class ReplayManager {
public:
    /// `finished` is called once, from `update`.
    ReplayManager(ReplayListener* listener, std::function<void()> finished);
    ~ReplayManager();
    /// Loads all that the battle shows and plays.
    void playback(const std::shared_ptr<const Replay>& replay, float speedRatio);
    void setSpeedRatio(float ratio) { actions_.setSpeedRatio(ratio); }
    void update(float);
    /// Nothing happens any more.
    void stop() { replay_ = nullptr; }

private:
    /// Null when the battle is over.
    const Action* currentAction();
    void end();

    ActionManager actions_;
    std::function<void()> finishedCallback_;
    std::shared_ptr<const Replay> replay_;  // while it plays
    int round_ = 0;
    int turn_ = 0;
    int action_ = 0;
};

}  // namespace qorv::scene::battle
