// Creates a replay that contains every kind of action that the client can play back, for tests and benchmarks.
#include "sandbox/Battles.h"
#include "sandbox/Bots.h"
#include "sandbox/ReplayWriter.h"

namespace sandbox {
namespace {

using State = Action::ModifyHeroStateData;
using Value = Action::ModifyHeroStatusData;
using Buff = Action::ModifyHeroBuffData;
using Effects = Action::AddVisualEffectData;

constexpr unsigned kPauseMilliseconds = 250;

// Team indexes of the active hero and of the next one in the queue.
constexpr int kActiveHeroIndex = 0, kWaitingHeroIndex = 1;

/// Returns sample text for a label: a signed number, or the name of a skill.
const char* textForLabel(int type) {
    switch (type) {
        case Label::TEXT:
            return "焰斩";
        case Label::HEALTH_BUFF:
            return "+120";
        case Label::HEALTH_DEBUFF:
            return "-120";
        default:
            return "-360";
    }
}

void addAllLabels(ReplayWriter& replayWriter, Action::Side side) {
    for (int type = Label::Type_MIN; type <= Label::Type_MAX; ++type) {
        if (!Label::Type_IsValid(type)) continue;
        const int value = type == Label::MANA_DEBUFF ? -30 : 30;
        replayWriter.addAction(side, kPauseMilliseconds)
            .addLabel(kActiveHeroIndex, Label::Type(type), textForLabel(type), value);
        replayWriter.addAction(side, 0).addLabel(kWaitingHeroIndex, Label::Type(type), textForLabel(type), value);
    }
}

/// Changes each value and then restores it, so that the values in the rest of the battle stay correct.
void addAllValues(ReplayWriter& replayWriter, Action::Side side) {
    for (const int change : {-10, 10}) {
        // Health is at its maximum, so it has to decrease before it can increase.
        replayWriter.addAction(side, kPauseMilliseconds).changeValue(kActiveHeroIndex, Value::HP, change);
        for (const auto otherValue : {Value::MP, Value::MAX_HP, Value::MAX_MP})
            replayWriter.addAction(side, kPauseMilliseconds).changeValue(kActiveHeroIndex, otherValue, -change);
    }
    replayWriter.addAction(side, 8 * kPauseMilliseconds).changeFury(100);
    replayWriter.addAction(side, kPauseMilliseconds).changeFury(-100);
    replayWriter.addAction(side, 0).changePoison(kActiveHeroIndex, Buff::ADD);
    replayWriter.addAction(side, 0).changePoison(kActiveHeroIndex, Buff::REMOVE);
}

void addAllActions(ReplayWriter& replayWriter, Action::Side side) {
    replayWriter.beginTurn();
    replayWriter.addAction(side, 0).setState(kWaitingHeroIndex, State::STANDBY);
    for (const auto state : {State::DEFEND_IN, State::DEFEND_OUT})
        replayWriter.addAction(side, 2 * kPauseMilliseconds).setState(kActiveHeroIndex, state);
    for (const auto state : {State::ATTACK_IN, State::ATTACK_OUT})
        replayWriter.addAction(side, 3 * kPauseMilliseconds).setState(kWaitingHeroIndex, state);
    for (int motion = Effects::Motion_MIN; motion <= Effects::Motion_MAX; ++motion)
        replayWriter.addAction(side, kPauseMilliseconds).setMotion(Motion(motion));
    addAllLabels(replayWriter, side);
    addAllValues(replayWriter, side);
    for (unsigned sound = 1; sound <= 4; ++sound) replayWriter.addAction(side, kPauseMilliseconds).setSound(sound);
}

}  // namespace

Replay createShowcaseReplay(const World& world) {
    constexpr unsigned kSceneId = 18001, kSeed = 1, kFuryEffect = 101;
    const Bot bot{.playerId = 1,
                  .name = "阿喀琉斯 || Achilles",
                  .level = 60,
                  .vipLevel = 8,
                  .heroClassIds = {1001, 1002, 1003, 1004, 1005, 1008, 1009, 1010},
                  .heroLevel = 12};
    const Army heroes = armyOf(createBotPlayer(bot, world), world.tables);
    const Army monsters = armyOfMonsters({60007, 60002, 60003, 60004, 60005, 60006, 60001, 60007}, world.tables);
    Replay replay = fight(heroes, monsters, kSceneId, kSeed);

    ReplayWriter replayWriter(replay);
    replayWriter.beginRound(kActiveHeroIndex, kActiveHeroIndex);
    for (const auto side : {Action::LEFT_HAND, Action::RIGHT_HAND}) addAllActions(replayWriter, side);
    replayWriter.addAction(Action::CENTER, kPauseMilliseconds).addEffect(kFuryEffect);
    // Move the new round from the end to the second position, after the round in which both sides enter.
    for (int i = replay.rounds_size() - 1; i > 1; --i) replay.mutable_rounds()->SwapElements(i, i - 1);
    return replay;
}

}  // namespace sandbox
