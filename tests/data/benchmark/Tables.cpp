// Benchmarks for loading a large hero table, and for applying server updates to a player with many heroes and skills.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "Entity/Game/EventData/EventList.pb.h"
#include "Entity/Game/UserData/Hero.pb.h"
#include "Entity/Game/UserData/Player.pb.h"
#include "JavaBridge.h"
#include "asset_mgr/HeroTables.h"
#include "engine/Files.h"
#include "engine/Java.h"
#include "mission/MissionFlow.h"
#include "sandbox/Operations.h"
#include "user_data/PlayerData.h"
#include "utility/IoKit.h"

using namespace qorv;
namespace schema = pb::entity::game::user_data;

namespace {

// The diffs use IDs from 1 to `kRecordCount`, but the player gets records for the even IDs only,
// so `kRecordCount` is twice the number of stored heroes.
constexpr std::uint32_t kHeroCount = 5000, kRecordCount = 2000, kDiffCount = 1000;

/// Returns the class ID of the hero in this row of the table. The IDs are in pseudo-random order.
std::uint32_t heroClassIdAt(std::uint32_t index) { return index * 2654435761u % 1000003; }

/// Creates a table file with 5,000 heroes on the first call. Returns its path.
const std::string& createHeroTable() {
    // The initializer of a static variable runs once per process. Any benchmark can therefore call
    // this function first, also when a filter selects just one of them.
    static const std::string path = [] {
        const auto folder = std::filesystem::temp_directory_path() / ("tables-" + std::to_string(getpid()));
        engine::Files::instance().setPackageRoot(folder);
        engine::Files::instance().setWritableFolder(folder);
        std::filesystem::create_directories(folder / ".com.kestovia.tovas/library");
        const auto java = std::make_shared<engine::FakeJava>();  // provides the folder for the log file
        java->setResult(android::kUtilityClass, "getSdPath", "()Ljava/lang/String;", folder.string());
        engine::setJavaInvoker(java);
        schema::Hero_All table;
        for (std::uint32_t index = 0; index < kHeroCount; ++index) {
            auto& hero = *table.add_heroes();
            // Row 1 gets 2654435761 % 1000003 = 427799, row 2 gets 901187 and row 3 gets 328983,
            // so the file isn't sorted by ID.
            hero.set_hero_class_id(heroClassIdAt(index));
            hero.set_name("英雄" + std::to_string(index));
            hero.set_legendary("以火淬剑，以身为盾。他从不后退，也从不解释。");
            hero.set_racial_traits("生命与防御成长更高");
            for (std::uint32_t affection = 0; affection < 4; ++affection) hero.add_affection_id(5000 + affection);
        }
        // Must come before serialization, because protobuf requires all required fields to be set
        // at that point.
        sandbox::fillRequiredFields(table);
        const std::string bytes = table.SerializeAsString();
        const std::string path = folder / "zh/information/hero/all_heroes.bin";
        utility::IoKit::writeBinary(path, bytes.data(), bytes.size());
        return path;
    }();
    return path;
}

/// Baseline for `LoadHeroTable`: parses the table without the client's code.
void PlainParse(benchmark::State& state) {
    for (auto _ : state) {
        schema::Hero_All table;
        // The file is read again in each iteration, so the measured time includes reading as well
        // as parsing.
        table.ParseFromString(*engine::Files::instance().read(createHeroTable()));
        benchmark::DoNotOptimize(table);
    }
}
BENCHMARK(PlainParse)->Unit(benchmark::kMillisecond);

void LoadHeroTable(benchmark::State& state) {
    // Creates the table before the timed loop, so that generating it doesn't count as loading.
    createHeroTable();
    for (auto _ : state) {
        // Without the release, later iterations would just return the table that is already
        // loaded.
        asset_mgr::HeroInfoManager::release();
        benchmark::DoNotOptimize(asset_mgr::HeroInfoManager::instance());
    }
}
BENCHMARK(LoadHeroTable)->Unit(benchmark::kMillisecond);

void FindHero(benchmark::State& state) {
    createHeroTable();
    const auto& heroes = *asset_mgr::HeroInfoManager::instance();
    std::uint32_t index = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(heroes.informationForClassId(heroClassIdAt(index)));
        // Walks through the rows in file order and starts over after the last one. The looked-up
        // IDs jump around, because neighboring rows have unrelated IDs.
        index = (index + 1) % kHeroCount;
    }
}
BENCHMARK(FindHero);

void ApplyThousandDiffs(benchmark::State& state) {
    createHeroTable();  // also creates the folders that the client needs
    schema::Player player;
    auto& storage = *player.mutable_storage();
    // Adds 1,000 heroes and 1,000 skills with the even IDs from 2 to 2000.
    for (std::uint32_t id = 1; id <= kRecordCount / 2; ++id) {
        storage.mutable_storage_hero()->add_heroes()->set_hero_id(id * 2);
        storage.mutable_storage_skill()->add_acquired_skills()->set_skill_id(id * 2);
    }
    pb::entity::game::event_data::EventList events;
    for (std::uint32_t index = 0; index < kDiffCount; ++index) {
        auto& event = *events.add_events();
        event.set_event(pb::entity::game::event_data::EventList_Event_DIFF_DATA);
        auto& diff = *event.mutable_diff();
        diff.set_type(pb::entity::game::common::Diff_Type_PLAYER_STORAGE_HERO);
        auto& hero = *diff.add_player_storage_heros();
        // 7919 and 2000 have no common factor, so the 1,000 diffs have different IDs: index 0
        // gives 1, and index 1 gives 1920. Even indexes give odd IDs, which the player lacks, and
        // odd indexes give stored heroes.
        const std::uint32_t id = index * 7919 % kRecordCount + 1;
        hero.set_method(pb::entity::game::common::Diff_Method(index % 3 + 1));  // cycles through add, remove, replace
        hero.set_hero_id(id);
        hero.mutable_hero()->set_hero_id(id);
    }
    for (auto _ : state) {
        state.PauseTiming();
        // The diffs change the player, so each iteration starts from a fresh copy of the same
        // state. The timer is paused to leave this out of the result.
        user_data::PlayerData::instance().setPlayer(player);
        state.ResumeTiming();
        mission::MissionFlow::instance().putMissionsWithEventList(events, false);
    }
    // Also deletes the hero table. `createHeroTable` doesn't write it a second time, so benchmarks
    // that need the file must be registered before this one.
    std::filesystem::remove_all(engine::Files::instance().writableFolder());
}
BENCHMARK(ApplyThousandDiffs)->Unit(benchmark::kMillisecond);

}  // namespace
