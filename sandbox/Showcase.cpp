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
void showLabels(ReplayWriter& record, Action::Side side) {
    for (int type = Label::Type_MIN; type <= Label::Type_MAX; ++type) {
        if (!Label::Type_IsValid(type)) continue;
        const bool isLoss = type == Label::MANA_DEBUFF;
        const char* const text = type == Label::TEXT            ? "焰斩"
                                 : type == Label::HEALTH_BUFF   ? "+120"
                                 : type == Label::HEALTH_DEBUFF ? "-120"
                                                                : "-360";
        record.add(side, kPause).label(0, Label::Type(type), text, isLoss ? -30 : 30);
        record.add(side, 0).label(1, Label::Type(type), text, isLoss ? -30 : 30);  // same label for a hero in the queue
    }
}

/// Changes each value and then restores it, so that the values in the rest of the battle stay correct.
void showValues(ReplayWriter& record, Action::Side side) {
    for (const int change : {-10, 10})
        for (const auto value : {Value::HP, Value::MP, Value::MAX_HP, Value::MAX_MP})
            record.add(side, kPause).value(0, value, value == Value::HP ? change : -change);
    record.add(side, 8 * kPause).fury(100);
    record.add(side, kPause).fury(-100);
    record.add(side, 0).poison(0, Buff::ADD);
    record.add(side, 0).poison(0, Buff::REMOVE);
}

void show(ReplayWriter& record, Action::Side side) {
    record.beginTurn();
    record.add(side, 0).state(1, State::STANDBY);
    for (const auto state : {State::DEFEND_IN, State::DEFEND_OUT}) record.add(side, 2 * kPause).state(0, state);
    for (const auto state : {State::ATTACK_IN, State::ATTACK_OUT}) record.add(side, 3 * kPause).state(1, state);
    for (int motion = Effects::Motion_MIN; motion <= Effects::Motion_MAX; ++motion)
        record.add(side, kPause).motion(Motion(motion));
    showLabels(record, side);
    showValues(record, side);
    for (unsigned sound = 1; sound <= 4; ++sound) record.add(side, kPause).sound(sound);
}

}  // namespace

Replay showcase(const World& world) {
    const Bot hero{1, "阿喀琉斯 || Achilles", 60, 8, {1001, 1002, 1003, 1004, 1005, 1008, 1009, 1010}, 12};
    const Army heroes = armyOf(playerFor(hero, world), world.tables);
    const Army monsters = armyOfMonsters({60007, 60002, 60003, 60004, 60005, 60006, 60001, 60007}, world.tables);
    Replay replay = fight(heroes, monsters, 18001, 1);

    ReplayWriter record(replay);
    record.beginRound(0, 0);
    for (const auto side : {Action::LEFT_HAND, Action::RIGHT_HAND}) show(record, side);
    record.add(Action::CENTER, kPause).effect(101);
    // Move the new round from the end to the second position, after the round in which both sides enter.
    for (int at = replay.rounds_size() - 1; at > 1; --at) replay.mutable_rounds()->SwapElements(at, at - 1);
    return replay;
}

}  // namespace sandbox
