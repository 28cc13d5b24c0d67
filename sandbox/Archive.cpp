// The archive lists all heroes, equipment and skills in the game, with a status for each one: owned, discovered or
// unknown. The client shows it in the gallery.
#include "Contract/Game/UserData/ArchiveInput.pb.h"
#include "Contract/Game/UserData/ArchiveOutput.pb.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::entity::game::user_data;
using qorv::pb::contract::game::user_data::ArchiveInput;
using qorv::pb::contract::game::user_data::ArchiveOutput;
using qorv::pb::entity::common::ArchiveStatus;

namespace {

using Entries = google::protobuf::RepeatedPtrField<ArchiveOutputData::Archive>;

/// Adds an entry for the class of each record, unless the archive already contains this class.
template <class Records, class Record>
void addEntries(Entries& entries, ArchiveStatus status, const Records& records, unsigned (Record::*key)() const) {
    for (const Record& record : records) {
        const unsigned classId = (record.*key)();
        if (find(entries, &ArchiveOutputData::Archive::class_id, classId)) continue;
        auto& entry = *entries.Add();
        entry.set_class_id(classId);
        entry.set_archive_status(status);
    }
}

void addOwnedClasses(ArchiveOutputData& archive, ArchiveStatus status, const Storage& storage) {
    addEntries(*archive.mutable_hero_archives(), status, storage.storage_hero().heroes(), &Hero::hero_class_id);
    addEntries(*archive.mutable_equipment_archives(), status, storage.storage_equipment().equipments(),
               &Equipment::equipment_class_id);
    addEntries(*archive.mutable_skill_archives(), status, storage.storage_skill().acquired_skills(),
               &Skill::skill_class_id);
}

/// Adds an `UNKNOWN` entry for every hero, equipment and skill class that the archive doesn't contain yet.
void addUndiscoveredClasses(ArchiveOutputData& archive, const Tables& tables) {
    constexpr auto kUnknown = ArchiveStatus::UNKNOWN;
    addEntries(*archive.mutable_hero_archives(), kUnknown, tables.get<Hero::All>().heroes(),
               &Hero::Information::hero_class_id);
    addEntries(*archive.mutable_equipment_archives(), kUnknown, tables.get<Equipment::All>().equipments(),
               &Equipment::Information::equipment_class_id);
    addEntries(*archive.mutable_skill_archives(), kUnknown, tables.get<Skill::All>().skills(),
               &Skill::Information::skill_class_id);
}

}  // namespace

void updateArchive(PlayerState& state) {
    constexpr auto kDiscovered = ArchiveStatus::DISCOVERED;
    const Storage& storage = state.player().storage();
    ArchiveOutputData& archive = *state.mutable_archive();
    addOwnedClasses(archive, kDiscovered, storage);
    addEntries(*archive.mutable_hero_archives(), kDiscovered, storage.storage_hero_soul().hero_souls(),
               &HeroSoul::hero_class_id);
    addEntries(*archive.mutable_equipment_archives(), kDiscovered, storage.storage_equip_fragment().equip_fragments(),
               &EquipFragment::equipment_class_id);
    addEntries(*archive.mutable_skill_archives(), kDiscovered, storage.storage_skill_fragment().skill_fragments(),
               &SkillFragment::skill_class_id);
    addEntries(*archive.mutable_skill_archives(), kDiscovered, storage.storage_skill().hidden_skills(),
               &Skill::skill_class_id);
}

void registerArchiveHandlers(World& world) {
    world.registerPlayerHandler<ArchiveInput, ArchiveOutput>(
        "UserData/Archive", [](CallContext& context, const ArchiveInput&, ArchiveOutput& output) {
            ArchiveOutputData& archive = *output.mutable_data();
            addOwnedClasses(archive, ArchiveStatus::OWNED, context.player->storage());
            // The saved archive lists the same heroes, equipment and skills again, but the client ignores the second
            // entry for each of them.
            archive.MergeFrom(context.playerState->archive());
            addUndiscoveredClasses(archive, context.world.tables);
        });
}

}  // namespace sandbox
