#include "sandbox/Changes.h"

#include <google/protobuf/text_format.h>

#include <map>

#include "sandbox/Inventory.h"
#include "sandbox/Operations.h"

namespace sandbox {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using qorv::pb::entity::game::common::Diff;
using qorv::pb::entity::game::event_data::EventList;
using qorv::pb::entity::game::user_data::Hero;
using qorv::pb::entity::game::user_data::Player;

namespace {

/// A list of records in `Player`, and the `Diff` type and field that report changes to it.
struct RecordList {
    const char* path;
    Diff::Type type;
    const char* field;
};
constexpr RecordList kRecords[] = {
    {"storage.storage_item.items", Diff::PLAYER_STORAGE_MISC, "misc"},
    {"storage.storage_equipment.equipments", Diff::PLAYER_STORAGE_EQUIPMENT, "player_storage_equipments"},
    {"storage.storage_equip_fragment.equip_fragments", Diff::PLAYER_STORAGE_EQUIPMENT_FRAGMENT, "equip_fragments"},
    {"storage.storage_skill.acquired_skills", Diff::PLAYER_STORAGE_SKILL, "player_storage_skills"},
    {"storage.storage_skill.hidden_skills", Diff::PLAYER_STORAGE_HIDDEN_SKILL, "player_storage_hidden_skills"},
    {"storage.storage_skill_fragment.skill_fragments", Diff::PLAYER_STORAGE_SKILL_FRAGMENT, "skill_fragments"},
    {"storage.storage_hero_soul.hero_souls", Diff::PLAYER_STORAGE_HERO_SOUL, "player_storage_hero_souls"},
    {"storage.storage_hero.heroes", Diff::PLAYER_STORAGE_HERO, "player_storage_heros"},
    {"soul_stars", Diff::PLAYER_SOUL_STAR, "soul_star"},
};

bool isSame(const Message& a, const Message& b) { return a.SerializePartialAsString() == b.SerializePartialAsString(); }

const FieldDescriptor* fieldOf(const Message& message, const std::string& name) {
    return message.GetDescriptor()->FindFieldByName(name);
}

std::string valueOf(const Message& message, const FieldDescriptor* field) {
    std::string text;
    google::protobuf::TextFormat::PrintFieldValueToString(message, field, -1, &text);
    return text;
}

/// Returns a record's key, which is the first field of every record type.
unsigned keyOf(const Message& record) {
    const FieldDescriptor* const key = record.GetDescriptor()->FindFieldByNumber(1);
    const auto* const reflection = record.GetReflection();
    return key->cpp_type() == FieldDescriptor::CPPTYPE_ENUM ? unsigned(reflection->GetEnumValue(record, key))
                                                            : reflection->GetUInt32(record, key);
}

std::map<unsigned, const Message*> recordsAt(const Message& owner, const std::string& path) {
    const auto* const reflection = owner.GetReflection();
    const std::size_t dot = path.find('.');
    const FieldDescriptor* const field = fieldOf(owner, path.substr(0, dot));
    if (dot != std::string::npos) return recordsAt(reflection->GetMessage(owner, field), path.substr(dot + 1));
    std::map<unsigned, const Message*> records;
    for (int i = 0; i < reflection->FieldSize(owner, field); ++i) {
        const Message& record = reflection->GetRepeatedMessage(owner, field, i);
        records[keyOf(record)] = &record;
    }
    return records;
}

/// Sets cleared fields to their default values explicitly. The client ignores fields that are missing from a change, so
/// it would otherwise keep their old values.
void setClearedFields(const Message& before, Message& after) {
    std::vector<const FieldDescriptor*> previousFields;
    before.GetReflection()->ListFields(before, &previousFields);
    for (const FieldDescriptor* field : previousFields)
        if (!field->is_repeated() && !after.GetReflection()->HasField(after, field)) setDefault(after, field);
}

/// Fills in a change to a record of any type: the method, the record's key and its new data. Depending on the type of
/// the change, the data is the whole record or only some of its fields.
void fillChange(Message& change, Diff::Method method, const Message* before, const Message* after) {
    const Message& record = after ? *after : *before;
    const auto* const reflection = change.GetReflection();
    for (int i = 0; i < change.GetDescriptor()->field_count(); ++i) {
        const FieldDescriptor* const field = change.GetDescriptor()->field(i);
        const FieldDescriptor* const recordField = fieldOf(record, field->name());
        if (field->number() == 1) {
            reflection->SetEnumValue(&change, field, method);
        } else if (field->message_type() == record.GetDescriptor()) {
            Message& copy = *reflection->MutableMessage(&change, field);
            copy.CopyFrom(record);
            if (before) setClearedFields(*before, copy);
        } else if (field->number() == 2) {
            reflection->SetUInt32(&change, field, keyOf(record));
        } else if (recordField && after) {
            reflection->SetUInt32(&change, field, record.GetReflection()->GetUInt32(record, recordField));
        }
    }
    fillRequiredFields(change);
}

std::int64_t numberOf(const Message& record, const std::string& name) {
    return record.GetReflection()->GetUInt32(record, fieldOf(record, name));
}

template <class Ids>
void addMissingIds(const Ids& ids, const Ids& otherIds, Ids& missing) {
    for (const unsigned id : ids)
        if (std::find(otherIds.begin(), otherIds.end(), id) == otherIds.end()) missing.Add(id);
}

/// Fills in the changes to a hero. Attributes are sent as differences, everything else as new values.
void fillChange(Diff::HeroUpdateDiff& change, const Hero& before, const Hero& after) {
    change.set_hero_id(after.hero_id());
    auto& status = *change.mutable_status();
    for (int i = 0; i < status.GetDescriptor()->field_count(); ++i) {
        const FieldDescriptor* const field = status.GetDescriptor()->field(i);
        const auto difference = numberOf(after.status(), field->name()) - numberOf(before.status(), field->name());
        if (difference != 0) status.GetReflection()->SetInt32(&status, field, std::int32_t(difference));
    }
    if (before.status().potential() != after.status().potential()) change.set_potential(after.status().potential());
    for (const char* const name :
         {"level", "surmount_level", "equipped_weapon_id", "equipped_armor_id", "equipped_accessory_id",
          "talent_skill_id", "equipment_set_skill_id", "second_skill_id", "third_skill_id"})
        if (numberOf(before, name) != numberOf(after, name))
            change.GetReflection()->SetUInt32(&change, fieldOf(change, name), unsigned(numberOf(after, name)));
    if (before.experience() != after.experience()) change.set_experience(after.experience());
    addMissingIds(after.active_affection_id(), before.active_affection_id(), *change.mutable_affection_ids_to_add());
    addMissingIds(before.active_affection_id(), after.active_affection_id(), *change.mutable_affection_ids_to_remove());
}

class ChangeEvents {
public:
    void compareStatus(const Player::Status& before, Player::Status after) {
        setClearedFields(before, after);
        const auto* const reflection = after.GetReflection();
        std::vector<const FieldDescriptor*> fields;
        reflection->ListFields(after, &fields);
        for (const FieldDescriptor* field : fields)
            if (reflection->HasField(before, field) && valueOf(before, field) == valueOf(after, field))
                reflection->ClearField(&after, field);
        if (after.ByteSizeLong() != 0) *add(Diff::PLAYER_STATUS).mutable_player_status() = after;
    }
    void compareFormation(const Player::Formation& before, const Player::Formation& after) {
        if (isSame(before, after)) return;
        auto& change = *add(Diff::PLAYER_FORMATION).mutable_player_formation();
        change.set_method(Diff::ONLY_QUEUE);
        *change.mutable_player_formation()->mutable_queue() = after.queue();
    }
    void addAllHeroes(const Player& player) {
        auto& change = *add(Diff::PLAYER_FORMATION).mutable_player_formation();
        change.set_method(Diff::QUEUE_AND_HERO);
        *change.mutable_player_formation()->mutable_queue() = player.formation().queue();
        *change.mutable_player_formation()->mutable_heroes() = player.storage().storage_hero().heroes();
    }
    void compareRecords(const RecordList& list, const Message& before, const Message& after) {
        const auto oldRecords = recordsAt(before, list.path), newRecords = recordsAt(after, list.path);
        for (const auto& [key, record] : newRecords) {
            const auto oldRecord = oldRecords.find(key);
            if (oldRecord == oldRecords.end())
                fillChange(addRecordChange(list), Diff::ADD, nullptr, record);
            else if (isSame(*oldRecord->second, *record))
                continue;
            else if (list.type == Diff::PLAYER_STORAGE_HERO)
                fillChange(*add(Diff::PLAYER_HERO_UPDATE).add_hero_updates(),
                           static_cast<const Hero&>(*oldRecord->second), static_cast<const Hero&>(*record));
            else
                fillChange(addRecordChange(list), Diff::REPLACE, oldRecord->second, record);
        }
        for (const auto& [key, record] : oldRecords)
            if (!newRecords.contains(key)) fillChange(addRecordChange(list), Diff::REMOVE, record, nullptr);
    }
    /// A new chapter is sent with all its stages (levels). For an existing chapter, the client reads only the chapter's
    /// own state from the event, so each changed stage is sent in a separate event.
    void compareCampaign(const Player& before, const Player& after) {
        const unsigned campaignClassId = after.campaign().campaign_class_id();
        const auto oldChapters = recordsAt(before, "campaign.chapters");
        for (const auto& chapter : after.campaign().chapters()) {
            const auto oldChapter = oldChapters.find(chapter.chapter_class_id());
            const bool isNew = oldChapter == oldChapters.end();
            if (isNew || valueOf(*oldChapter->second, fieldOf(chapter, "state")) !=
                             valueOf(chapter, fieldOf(chapter, "state"))) {
                auto& change = *add(Diff::PLAYER_CHAPTER).add_player_chapters();
                fillChange(change, isNew ? Diff::ADD : Diff::REPLACE, nullptr, &chapter);
                change.set_campaign_class_id(campaignClassId);
            }
            if (isNew) continue;
            const int firstNewEvent = events_.events_size();
            compareRecords({"levels", Diff::PLAYER_LEVEL, "player_levels"}, *oldChapter->second, chapter);
            for (int i = firstNewEvent; i < events_.events_size(); ++i) {
                auto& change = *events_.mutable_events(i)->mutable_diff()->mutable_player_levels(0);
                change.set_chapter_class_id(chapter.chapter_class_id());
                change.set_campaign_class_id(campaignClassId);
            }
        }
    }
    EventList& events() { return events_; }

private:
    Diff& add(Diff::Type type) {
        auto& event = *events_.add_events();
        event.set_event(EventList::DIFF_DATA);
        event.mutable_diff()->set_type(type);
        return *event.mutable_diff();
    }
    Message& addRecordChange(const RecordList& list) {
        Diff& diff = add(list.type);
        const FieldDescriptor* const field = fieldOf(diff, list.field);
        return field->is_repeated() ? *diff.GetReflection()->AddMessage(&diff, field)
                                    : *diff.GetReflection()->MutableMessage(&diff, field);
    }
    EventList events_;
};

}  // namespace

EventList changesBetween(const Player& before, const Player& after) {
    ChangeEvents changes;
    if (isSame(before, after)) return {};
    changes.compareStatus(before.status(), after.status());
    for (const RecordList& records : kRecords) changes.compareRecords(records, before, after);
    changes.compareFormation(before.formation(), after.formation());
    changes.compareCampaign(before, after);
    return std::move(changes.events());
}

EventList heroesSnapshot(const Player& player) {
    ChangeEvents changes;
    changes.addAllHeroes(player);
    return std::move(changes.events());
}

}  // namespace sandbox
