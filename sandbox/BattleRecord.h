// Writes what happens in a battle, so that the client shows it as it is meant.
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

/// All that begins at one moment on one side. Heroes are told by their place in its team.
class Step {
public:
    Step(Action& action, Action::Side side, unsigned pause);

    Step& state(int hero, HeroState state);
    Step& value(int hero, HeroValue value, int change);
    Step& fury(int change);
    Step& poison(int hero, Action::ModifyHeroBuffData::Operation operation);
    Step& effect(unsigned animationClassId);
    /// One at most: a second one would take the place of the first.
    Step& motion(Motion motion);
    Step& label(int hero, Label::Type type, const std::string& text = "", int value = 0);
    Step& sound(unsigned soundClassId);

private:
    /// The client looks at nothing that has not been announced.
    Action& with(Action::Command command);
    Action& action_;
};

class BattleRecord {
public:
    explicit BattleRecord(Replay& replay) : replay_(replay) {}

    /// With the heroes who face each other.
    void beginRound(int left, int right);
    void beginTurn() { replay_.mutable_rounds()->rbegin()->add_turns(); }
    /// The next step waits for so many milliseconds.
    Step add(Action::Side side, unsigned pause);

private:
    Replay& replay_;
};

}  // namespace sandbox
