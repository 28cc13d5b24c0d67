// Measures how long each frame of a battle takes at four times the normal speed, without drawing. The limit is a tenth
// of a 60 Hz frame: 1.67 ms.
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
battle::Record longBattle() {
    battle::Record record({1001, 1002, 1003, 1004, 1005}, {1008, 1009, 1010, 1011, 1012});
    for (const auto side : {battle::kLeft, battle::kRight}) record.addAction(side, 0).setState(0, HeroState::ACTIVE);
    for (unsigned blow = 0; blow < 110; ++blow) {
        const auto by = blow % 2 ? battle::kLeft : battle::kRight, at = blow % 2 ? battle::kRight : battle::kLeft;
        const bool isHelped = blow % 5 == 0;
        if (isHelped) record.addAction(by, 300).setState(1 + int(blow) % 4, HeroState::ATTACK_IN);
        record.addAction(by, 0).addLabel(0, battle::Label::TEXT, "Flame Slash");
        record.addAction(at, 0).addLabel(0, battle::Label::DEFENSE_DEBUFF);
        record.blow(by, at, 0, blow % 3 ? 1 : 400, 1 + blow % 13);
        if (isHelped) record.addAction(by, 0).setState(1 + int(blow) % 4, HeroState::ATTACK_OUT);
        record.addAction(at, 0).changeValue(0, battle::HeroStatus::HP, 400);
        record.addAction(by, 0).changeFury(blow % 20 ? 12 : -200);
    }
    return record;
}

void BattleFrame(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    constexpr float kSpeed = 4;
    support::startClient();
    const battle::Record record = longBattle();
    engine::Director& director = engine::Director::instance();
    const engine::Ref<scene::battle::MainUi> ui = scene::battle::MainUi::load();
    ui->setReplay(*record.replay);
    scene::battle::ReplayManager manager(ui.get(), [] {});
    manager.playback(record.replay, kSpeed);
    auto* const stage = engine::Scene::create();
    stage->addChild(ui.get());
    director.replace(stage);
    director.step(1.0 / 60);
    director.setTimeScale(kSpeed);

    constexpr double kBudget = 1000.0 / 60 / 10;
    double worst = 0, tooSlow = 0;
    for (int frame = 0; auto _ : state) {
        if (++frame % 1800 == 0) manager.playback(record.replay, kSpeed);  // restarts the battle when it has ended
        const auto begun = Clock::now();
        manager.update(0);
        director.step(1.0 / 60);
        const double taken = std::chrono::duration<double, std::milli>(Clock::now() - begun).count();
        worst = std::max(worst, taken);
        tooSlow += taken > kBudget;
    }
    state.counters["worst_ms"] = worst;
    // Number of frames that exceeded the limit. Other processes on the computer can increase this number.
    state.counters["too_slow"] = tooSlow;
    director.setTimeScale(1);
    director.replace(engine::Scene::create());
    director.step(1.0 / 60);
}
BENCHMARK(BattleFrame)->Unit(benchmark::kMicrosecond)->Iterations(3600);

}  // namespace
