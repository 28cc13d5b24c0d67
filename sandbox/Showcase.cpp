// Creates a replay that contains everything that the client can play back.
#include "sandbox/Battles.h"
#include "sandbox/Bots.h"
#include "sandbox/ReplayWriter.h"

namespace sandbox {
namespace {

using State = Action::ModifyHeroStateData;
using Value = Action::ModifyHeroStatusData;
using Buff = Action::ModifyHeroBuffData;
using Effects = Action::AddVisualEffectData;

constexpr unsigned kPause = 250;

/// Shows every type of label with a text as in a real battle: a signed number, or the name of a skill.
void addAllLabels(ReplayWriter& replayWriter, Action::Side side) {
    for (int type = Label::Type_MIN; type <= Label::Type_MAX; ++type) {
        if (!Label::Type_IsValid(type)) continue;
        const bool isNegative = type == Label::MANA_DEBUFF;
        const char* const text = type == Label::TEXT            ? "焰斩"
                                 : type == Label::HEALTH_BUFF   ? "+120"
                                 : type == Label::HEALTH_DEBUFF ? "-120"
                                                                : "-360";
        replayWriter.addAction(side, kPause).addLabel(0, Label::Type(type), text, isNegative ? -30 : 30);
        // The same label for a hero in the queue.
        replayWriter.addAction(side, 0).addLabel(1, Label::Type(type), text, isNegative ? -30 : 30);
    }
}

/// Changes each value and then restores it, so that the values in the rest of the battle stay correct.
void addAllValues(ReplayWriter& replayWriter, Action::Side side) {
    for (const int change : {-10, 10})
        for (const auto value : {Value::HP, Value::MP, Value::MAX_HP, Value::MAX_MP})
            replayWriter.addAction(side, kPause).changeValue(0, value, value == Value::HP ? change : -change);
    replayWriter.addAction(side, 8 * kPause).changeFury(100);
    replayWriter.addAction(side, kPause).changeFury(-100);
    replayWriter.addAction(side, 0).changePoison(0, Buff::ADD);
    replayWriter.addAction(side, 0).changePoison(0, Buff::REMOVE);
}

void addAllActions(ReplayWriter& replayWriter, Action::Side side) {
    replayWriter.beginTurn();
    replayWriter.addAction(side, 0).setState(1, State::STANDBY);
    for (const auto state : {State::DEFEND_IN, State::DEFEND_OUT})
        replayWriter.addAction(side, 2 * kPause).setState(0, state);
    for (const auto state : {State::ATTACK_IN, State::ATTACK_OUT})
        replayWriter.addAction(side, 3 * kPause).setState(1, state);
    for (int motion = Effects::Motion_MIN; motion <= Effects::Motion_MAX; ++motion)
        replayWriter.addAction(side, kPause).setMotion(Motion(motion));
    addAllLabels(replayWriter, side);
    addAllValues(replayWriter, side);
    for (unsigned sound = 1; sound <= 4; ++sound) replayWriter.addAction(side, kPause).setSound(sound);
}

}  // namespace

Replay createShowcaseReplay(const World& world) {
    const Bot hero{1, "阿喀琉斯 || Achilles", 60, 8, {1001, 1002, 1003, 1004, 1005, 1008, 1009, 1010}, 12};
    const Army heroes = armyOf(playerFor(hero, world), world.tables);
    const Army monsters = armyOfMonsters({60007, 60002, 60003, 60004, 60005, 60006, 60001, 60007}, world.tables);
    Replay replay = fight(heroes, monsters, 18001, 1);

    ReplayWriter replayWriter(replay);
    replayWriter.beginRound(0, 0);
    for (const auto side : {Action::LEFT_HAND, Action::RIGHT_HAND}) addAllActions(replayWriter, side);
    replayWriter.addAction(Action::CENTER, kPause).addEffect(101);
    // Move the new round from the end to the second position, after the round in which both sides enter.
    for (int i = replay.rounds_size() - 1; i > 1; --i) replay.mutable_rounds()->SwapElements(i, i - 1);
    return replay;
}

}  // namespace sandbox
