// Plays the replay of a battle: passes each recorded action to the view at the right time.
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

/// Applies the actions of a replay one by one. Each action can be followed by a pause.
class ActionManager {
public:
    /// Doesn't take ownership of `listener`, which must outlive this object.
    explicit ActionManager(ReplayListener* listener);
    /// Loads the animations, labels and sounds of an action in advance.
    void preload(const Action& action);
    /// Applies the action on the first call. Returns true once the pause after the action is over. Until then, call
    /// this with the same action in each frame.
    bool processAction(const Action& action);
    /// Sets the playback speed. A pause that has already begun keeps its length.
    void setSpeedRatio(float ratio) { speedRatio_ = ratio; }

private:
    void applyAction(const Action& action);
    void reportHeroStates(const Action& action);
    void addVisualEffects(const Action& action);
    void addLabel(Side side, const Label& label);

    ReplayListener* listener_;
    AnimationNodePool animations_;
    utility::NodePool<PopupLabel> popupLabels_;
    utility::NodePool<SkillNameLabel> skillNameLabels_;
    float speedRatio_ = 1;
    bool isPausing_ = false;           // whether the pause after the current action is in progress
    std::int64_t pauseStartedAt_ = 0;  // in milliseconds
    double pauseMilliseconds_ = 0;
};

/// Plays a whole replay. Actions without a pause between them are applied in the same frame.
class ReplayManager {
public:
    /// `finishedCallback` is called once, from `update`, when the replay ends.
    ReplayManager(ReplayListener* listener, std::function<void()> finishedCallback);
    ~ReplayManager();
    /// Loads all animations and sounds of the battle, then starts its replay.
    void playback(const std::shared_ptr<const Replay>& replay, float speedRatio);
    void setSpeedRatio(float ratio) { actionManager_.setSpeedRatio(ratio); }
    void update(float);
    /// Stops the replay without calling `finishedCallback`.
    void stop() { replay_ = nullptr; }

private:
    /// Returns the action at the current indexes. At the end of a turn or a round, moves on to the next one first.
    /// Returns null at the end of the replay.
    const Action* currentAction();
    void end();

    ActionManager actionManager_;
    std::function<void()> finishedCallback_;
    std::shared_ptr<const Replay> replay_;  // null if no replay is running
    int roundIndex_ = 0;
    int turnIndex_ = 0;
    int actionIndex_ = 0;
};

}  // namespace qorv::scene::battle
