// Writes the actions of a battle into a replay, in the form that the client plays back.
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
class Step {
public:
    Step(Action& action, Action::Side side, unsigned pause);

    Step& state(int hero, HeroState state);
    Step& value(int hero, HeroValue value, int change);
    Step& fury(int change);
    Step& poison(int hero, Action::ModifyHeroBuffData::Operation operation);
    Step& effect(unsigned animationClassId);
    /// Sets the motion. An action can have only one, so this replaces any previous motion.
    Step& motion(Motion motion);
    Step& label(int hero, Label::Type type, const std::string& text = "", int value = 0);
    Step& sound(unsigned soundClassId);

private:
    /// Adds a command flag to the action. The client ignores data whose command flag isn't set.
    Action& with(Action::Command command);
    Action& action_;
};

class ReplayWriter {
public:
    explicit ReplayWriter(Replay& replay) : replay_(replay) {}

    /// Starts a round between two heroes, identified by their indexes in the teams.
    void beginRound(int left, int right);
    void beginTurn() { replay_.mutable_rounds()->rbegin()->add_turns(); }
    /// Adds an action. The following action starts `pause` milliseconds later.
    Step add(Action::Side side, unsigned pause);

private:
    Replay& replay_;
};

}  // namespace sandbox
