// Writes a battle's actions to a replay, which the client plays back.
#pragma once
#include <string>

#include "Entity/Game/BattleData/Replay.pb.h"

namespace sandbox {

using qorv::pb::entity::game::battle_data::Action;
using qorv::pb::entity::game::battle_data::Replay;

using HeroState = Action::ModifyHeroStateData::State;
using HeroValue = Action::ModifyHeroStatusData::Item;
using Motion = Action::AddVisualEffectData::Motion;
using Label = Action::AddVisualEffectData::Label;

/// Builder for one action of a replay: everything that starts at the same time on one side. Heroes are identified by
/// their index in the team.
class ActionBuilder {
public:
    ActionBuilder(Action& action, Action::Side side, unsigned pause);

    ActionBuilder& setState(int heroIndex, HeroState state);
    ActionBuilder& changeValue(int heroIndex, HeroValue value, int change);
    ActionBuilder& changeFury(int change);
    ActionBuilder& changePoison(int heroIndex, Action::ModifyHeroBuffData::Operation operation);
    ActionBuilder& addEffect(unsigned animationClassId);
    /// Sets the motion. An action can have only one, so this replaces any previous motion.
    ActionBuilder& setMotion(Motion motion);
    ActionBuilder& addLabel(int heroIndex, Label::Type type, const std::string& text = "", int value = 0);
    ActionBuilder& setSound(unsigned soundClassId);

private:
    /// Adds a command flag to the action. The client ignores data whose command flag isn't set.
    Action& addCommand(Action::Command command);
    Action& action_;
};

class ReplayWriter {
public:
    explicit ReplayWriter(Replay& replay) : replay_(replay) {}

    /// Starts a round between two heroes, identified by their indexes in the teams.
    void beginRound(int leftIndex, int rightIndex);
    void beginTurn() { replay_.mutable_rounds()->rbegin()->add_turns(); }
    /// Adds an action, followed by a pause of `pause` milliseconds.
    ActionBuilder addAction(Action::Side side, unsigned pause);

private:
    Replay& replay_;
};

}  // namespace sandbox
