// Measures the frame time of a battle at four times the normal speed, without drawing. The limit is 1.67 ms, a tenth of
// the time available at 60 frames per second.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>

#include "../../support/Client.h"
#include "../Record.h"
#include "engine/Director.h"
#include "scene/battle/MainUi.h"
#include "scene/battle/ReplayManager.h"

using namespace qorv;
using battle::HeroState;

namespace {

/// Returns a replay of about two minutes, with attacks, skills, labels, and heroes who join and leave.
battle::Record createLongBattle() {
    battle::Record record({1001, 1002, 1003, 1004, 1005}, {1008, 1009, 1010, 1011, 1012});
    for (const auto side : {battle::kLeft, battle::kRight}) record.addAction(side, 0).setState(0, HeroState::ACTIVE);
    for (unsigned attack = 0; attack < 110; ++attack) {
        const bool isLeftAttacking = attack % 2 == 1;
        const auto attacker = isLeftAttacking ? battle::kLeft : battle::kRight;
        const auto defender = isLeftAttacking ? battle::kRight : battle::kLeft;
        const bool hasHelper = attack % 5 == 0;
        const int helperIndex = 1 + int(attack) % 4;
        if (hasHelper) record.addAction(attacker, 300).setState(helperIndex, HeroState::ATTACK_IN);
        record.addAction(attacker, 0).addLabel(0, battle::Label::TEXT, "Flame Slash");
        record.addAction(defender, 0).addLabel(0, battle::Label::DEFENSE_DEBUFF);
        record.addAttack(attacker, defender, 0, attack % 3 ? 1 : 400, 1 + attack % 13);
        if (hasHelper) record.addAction(attacker, 0).setState(helperIndex, HeroState::ATTACK_OUT);
        record.addAction(defender, 0).changeValue(0, battle::HeroStatus::HP, 400);
        record.addAction(attacker, 0).changeFury(attack % 20 ? 12 : -200);
    }
    return record;
}

void BattleFrame(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    constexpr float kSpeed = 4;
    support::startClient();
    const battle::Record record = createLongBattle();
    engine::Director& director = engine::Director::instance();
    const engine::Ref<scene::battle::MainUi> ui = scene::battle::MainUi::load();
    ui->setReplay(*record.replay);
    scene::battle::ReplayManager manager(ui.get(), [] {});
    manager.playback(record.replay, kSpeed);
    auto* const battleScene = engine::Scene::create();
    battleScene->addChild(ui.get());
    director.replace(battleScene);
    director.step(1.0 / 60);
    director.setTimeScale(kSpeed);

    constexpr double kMaxMilliseconds = 1000.0 / 60 / 10;
    double worstMilliseconds = 0, slowFrameCount = 0;
    for (int frame = 0; auto _ : state) {
        // Restart the replay every 30 s (1800 frames), because it ends after about that time.
        if (++frame % 1800 == 0) manager.playback(record.replay, kSpeed);
        const auto startTime = Clock::now();
        manager.update(0);
        director.step(1.0 / 60);
        const double frameMilliseconds = std::chrono::duration<double, std::milli>(Clock::now() - startTime).count();
        worstMilliseconds = std::max(worstMilliseconds, frameMilliseconds);
        slowFrameCount += frameMilliseconds > kMaxMilliseconds;
    }
    state.counters["worst_ms"] = worstMilliseconds;
    // Number of frames that exceeded the limit. Other processes on the computer can increase this number.
    state.counters["too_slow"] = slowFrameCount;
    director.setTimeScale(1);
    director.replace(engine::Scene::create());
    director.step(1.0 / 60);
}
BENCHMARK(BattleFrame)->Unit(benchmark::kMicrosecond)->Iterations(3600);

}  // namespace
