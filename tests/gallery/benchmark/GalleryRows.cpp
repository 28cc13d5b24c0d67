// Measures how long it takes to fill a row of the gallery. The time must not depend on the number of heroes in the
// game.
#include <benchmark/benchmark.h>

#include "../../support/Client.h"
#include "Entity/Game/UserData/ArchiveData.pb.h"
#include "Entity/Game/UserData/Hero.pb.h"
#include "asset_mgr/HeroTables.h"
#include "sandbox/Operations.h"
#include "scene/gallery/GalleryViews.h"
#include "utility/IoKit.h"

using namespace qorv;
namespace schema = pb::entity::game::user_data;

namespace {

/// Loads a table with this number of heroes. Returns the gallery data of a player who owns all of them.
schema::ArchiveOutputData loadHeroTable(std::uint32_t heroCount) {
    schema::ArchiveOutputData archive;
    schema::Hero_All table;
    for (std::uint32_t classId = 1; classId <= heroCount; ++classId) {
        auto& hero = *table.add_heroes();
        hero.set_hero_class_id(classId);
        hero.set_avatar_class_id(1001);
        auto& entry = *archive.add_hero_archives();
        entry.set_class_id(classId);
        entry.set_archive_status(pb::entity::common::OWNED);
    }
    sandbox::fillRequiredFields(table);
    const std::string bytes = table.SerializeAsString(), name = support::startClient() / "heroes.bin";
    utility::IoKit::writeBinary(name, bytes.data(), bytes.size());
    asset_mgr::HeroInfoManager::instance()->load(name);
    return archive;
}

void FillRow(benchmark::State& state) {
    const schema::ArchiveOutputData archive = loadHeroTable(std::uint32_t(state.range(0)));
    const engine::Ref<scene::gallery::IconListView> list = scene::gallery::IconListView::create();
    list->refresh(archive);
    const engine::Ref<scene::gallery::IconListItemLayer> icon = scene::gallery::IconListItemLayer::load();
    unsigned recordIndex = 0;
    for (auto _ : state)
        for (unsigned column = 0; column < scene::gallery::IconListView::kInRow; ++column) {
            recordIndex = (recordIndex + 7) % list->recordCount();
            list->showRecord(*icon, recordIndex);
        }
}
BENCHMARK(FillRow)->Arg(50)->Arg(5000);

}  // namespace
