#include "sandbox/Changes.h"

#include <google/protobuf/text_format.h>

#include <map>

#include "sandbox/Inventory.h"
#include "sandbox/Operations.h"

namespace sandbox {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using qorv::pb::entity::game::campaign_data::Chapter;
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
constexpr RecordList kRecordLists[] = {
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

/// Returns null if messages of this type don't have the field.
const FieldDescriptor* findField(const Message& message, const std::string& name) {
    return message.GetDescriptor()->FindFieldByName(name);
}

std::string valueAsText(const Message& message, const FieldDescriptor* field) {
    std::string text;
    google::protobuf::TextFormat::PrintFieldValueToString(message, field, -1, &text);
    return text;
}

/// Returns a record's key, which is field 1 in every type of record.
unsigned keyOf(const Message& record) {
    const FieldDescriptor* const key = record.GetDescriptor()->FindFieldByNumber(1);
    const auto* const reflection = record.GetReflection();
    return key->cpp_type() == FieldDescriptor::CPPTYPE_ENUM ? unsigned(reflection->GetEnumValue(record, key))
                                                            : reflection->GetUInt32(record, key);
}

/// Returns the records at this path, such as "storage.storage_item.items", indexed by their keys.
std::map<unsigned, const Message*> recordsByKey(const Message& owner, const std::string& path) {
    const auto* const reflection = owner.GetReflection();
    const std::size_t dot = path.find('.');
    const FieldDescriptor* const field = findField(owner, path.substr(0, dot));
    if (dot != std::string::npos) return recordsByKey(reflection->GetMessage(owner, field), path.substr(dot + 1));
    std::map<unsigned, const Message*> records;
    for (int i = 0; i < reflection->FieldSize(owner, field); ++i) {
        const Message& record = reflection->GetRepeatedMessage(owner, field, i);
        records[keyOf(record)] = &record;
    }
    return records;
}

/// Finds the fields that are set in `oldMessage`, but not in `newMessage`, and sets them to their default values in
/// `newMessage`. Without this, the client would keep the old values, because it ignores missing fields.
void setClearedFields(const Message& oldMessage, Message& newMessage) {
    std::vector<const FieldDescriptor*> oldFields;
    oldMessage.GetReflection()->ListFields(oldMessage, &oldFields);
    for (const FieldDescriptor* field : oldFields) {
        const bool isCleared = !field->is_repeated() && !newMessage.GetReflection()->HasField(newMessage, field);
        if (isCleared) setDefault(newMessage, field);
    }
}

/// Fills in `change` for a record of any type: the method (add, replace or remove), the record's key and its new data.
/// Depending on the type of `change`, the data is the whole record or only some of its fields. `oldRecord` is null for
/// a new record, and `newRecord` for a removed one.
void writeChange(Message& change, Diff::Method method, const Message* oldRecord, const Message* newRecord) {
    constexpr int kMethodField = 1, kKeyField = 2;  // field numbers, which are the same in all change messages
    const Message& record = newRecord ? *newRecord : *oldRecord;
    const auto* const reflection = change.GetReflection();
    for (int i = 0; i < change.GetDescriptor()->field_count(); ++i) {
        const FieldDescriptor* const field = change.GetDescriptor()->field(i);
        const FieldDescriptor* const recordField = findField(record, field->name());
        if (field->number() == kMethodField) {
            reflection->SetEnumValue(&change, field, method);
        } else if (field->message_type() == record.GetDescriptor()) {
            Message& recordCopy = *reflection->MutableMessage(&change, field);
            recordCopy.CopyFrom(record);
            if (oldRecord) setClearedFields(*oldRecord, recordCopy);
        } else if (field->number() == kKeyField) {
            reflection->SetUInt32(&change, field, keyOf(record));
        } else if (recordField && newRecord) {
            reflection->SetUInt32(&change, field, record.GetReflection()->GetUInt32(record, recordField));
        }
    }
    fillRequiredFields(change);
}

std::int64_t numberInField(const Message& message, const std::string& fieldName) {
    return message.GetReflection()->GetUInt32(message, findField(message, fieldName));
}

/// Adds the IDs that are in `ids`, but not in `otherIds`, to `missingIds`.
template <class Ids>
void addMissingIds(const Ids& ids, const Ids& otherIds, Ids& missingIds) {
    for (const unsigned id : ids)
        if (std::find(otherIds.begin(), otherIds.end(), id) == otherIds.end()) missingIds.Add(id);
}

/// Writes the changes to a hero: deltas for the attributes, the affections to add and remove, and new values for
/// everything else.
void writeHeroChange(Diff::HeroUpdateDiff& change, const Hero& oldHero, const Hero& newHero) {
    change.set_hero_id(newHero.hero_id());
    auto& status = *change.mutable_status();
    for (int i = 0; i < status.GetDescriptor()->field_count(); ++i) {
        const FieldDescriptor* const field = status.GetDescriptor()->field(i);
        const std::int64_t oldValue = numberInField(oldHero.status(), field->name());
        const std::int64_t newValue = numberInField(newHero.status(), field->name());
        if (newValue != oldValue) status.GetReflection()->SetInt32(&status, field, std::int32_t(newValue - oldValue));
    }
    const unsigned newPotential = newHero.status().potential();
    if (newPotential != oldHero.status().potential()) change.set_potential(newPotential);
    for (const char* const fieldName :
         {"level", "surmount_level", "equipped_weapon_id", "equipped_armor_id", "equipped_accessory_id",
          "talent_skill_id", "equipment_set_skill_id", "second_skill_id", "third_skill_id"}) {
        const std::int64_t newValue = numberInField(newHero, fieldName);
        if (newValue != numberInField(oldHero, fieldName))
            change.GetReflection()->SetUInt32(&change, findField(change, fieldName), unsigned(newValue));
    }
    if (oldHero.experience() != newHero.experience()) change.set_experience(newHero.experience());
    const auto &oldAffectionIds = oldHero.active_affection_id(), &newAffectionIds = newHero.active_affection_id();
    addMissingIds(newAffectionIds, oldAffectionIds, *change.mutable_affection_ids_to_add());
    addMissingIds(oldAffectionIds, newAffectionIds, *change.mutable_affection_ids_to_remove());
}

/// Creates the events that report the differences between an old and a new state of the player.
class ChangeEvents {
public:
    void addStatusChanges(const Player::Status& oldStatus, const Player::Status& newStatus) {
        Player::Status changedFields = newStatus;
        setClearedFields(oldStatus, changedFields);
        const auto* const reflection = changedFields.GetReflection();
        std::vector<const FieldDescriptor*> fields;
        reflection->ListFields(changedFields, &fields);
        for (const FieldDescriptor* field : fields) {
            const bool isUnchanged = reflection->HasField(oldStatus, field) &&
                                     valueAsText(oldStatus, field) == valueAsText(changedFields, field);
            if (isUnchanged) reflection->ClearField(&changedFields, field);
        }
        if (changedFields.ByteSizeLong() != 0) *addDiff(Diff::PLAYER_STATUS).mutable_player_status() = changedFields;
    }
    void addFormationChange(const Player::Formation& oldFormation, const Player::Formation& newFormation) {
        if (isSame(oldFormation, newFormation)) return;
        auto& change = *addDiff(Diff::PLAYER_FORMATION).mutable_player_formation();
        change.set_method(Diff::ONLY_QUEUE);
        *change.mutable_player_formation()->mutable_queue() = newFormation.queue();
    }
    void addAllHeroes(const Player& player) {
        auto& change = *addDiff(Diff::PLAYER_FORMATION).mutable_player_formation();
        change.set_method(Diff::QUEUE_AND_HERO);
        *change.mutable_player_formation()->mutable_queue() = player.formation().queue();
        *change.mutable_player_formation()->mutable_heroes() = player.storage().storage_hero().heroes();
    }
    /// Adds events for the differences between the old and the new list at `list.path`.
    void addRecordChanges(const RecordList& list, const Message& oldOwner, const Message& newOwner) {
        const auto oldRecords = recordsByKey(oldOwner, list.path), newRecords = recordsByKey(newOwner, list.path);
        for (const auto& [key, newRecord] : newRecords) {
            const auto it = oldRecords.find(key);
            const Message* const oldRecord = it == oldRecords.end() ? nullptr : it->second;
            if (!oldRecord)
                writeChange(addRecordDiff(list), Diff::ADD, nullptr, newRecord);
            else if (isSame(*oldRecord, *newRecord))
                continue;
            else if (list.type == Diff::PLAYER_STORAGE_HERO)
                writeHeroChange(*addDiff(Diff::PLAYER_HERO_UPDATE).add_hero_updates(),
                                static_cast<const Hero&>(*oldRecord), static_cast<const Hero&>(*newRecord));
            else
                writeChange(addRecordDiff(list), Diff::REPLACE, oldRecord, newRecord);
        }
        for (const auto& [key, oldRecord] : oldRecords)
            if (!newRecords.contains(key)) writeChange(addRecordDiff(list), Diff::REMOVE, oldRecord, nullptr);
    }
    /// Adds events for new and changed chapters and stages (levels). The event for a new chapter includes its stages.
    /// Changed stages of existing chapters need separate events, because the client ignores the stages in the event for
    /// an existing chapter.
    void addCampaignChanges(const Player& oldPlayer, const Player& newPlayer) {
        const unsigned campaignClassId = newPlayer.campaign().campaign_class_id();
        const auto oldChapters = recordsByKey(oldPlayer, "campaign.chapters");
        for (const Chapter& newChapter : newPlayer.campaign().chapters()) {
            const auto it = oldChapters.find(newChapter.chapter_class_id());
            const auto* const oldChapter = it == oldChapters.end() ? nullptr : static_cast<const Chapter*>(it->second);
            if (!oldChapter || oldChapter->state() != newChapter.state()) {
                auto& change = *addDiff(Diff::PLAYER_CHAPTER).add_player_chapters();
                writeChange(change, oldChapter ? Diff::REPLACE : Diff::ADD, nullptr, &newChapter);
                change.set_campaign_class_id(campaignClassId);
            }
            if (!oldChapter) continue;
            // Add the chapter and campaign IDs to the stage events, because the client needs them to find the stages.
            const int firstLevelEvent = events_.events_size();
            addRecordChanges({"levels", Diff::PLAYER_LEVEL, "player_levels"}, *oldChapter, newChapter);
            for (int i = firstLevelEvent; i < events_.events_size(); ++i) {
                auto& change = *events_.mutable_events(i)->mutable_diff()->mutable_player_levels(0);
                change.set_chapter_class_id(newChapter.chapter_class_id());
                change.set_campaign_class_id(campaignClassId);
            }
        }
    }
    EventList& events() { return events_; }

private:
    Diff& addDiff(Diff::Type type) {
        auto& event = *events_.add_events();
        event.set_event(EventList::DIFF_DATA);
        event.mutable_diff()->set_type(type);
        return *event.mutable_diff();
    }
    /// Adds an event for a change to one record of the list. Returns the message to write the change to.
    Message& addRecordDiff(const RecordList& list) {
        Diff& diff = addDiff(list.type);
        const FieldDescriptor* const field = findField(diff, list.field);
        return field->is_repeated() ? *diff.GetReflection()->AddMessage(&diff, field)
                                    : *diff.GetReflection()->MutableMessage(&diff, field);
    }
    EventList events_;
};

}  // namespace

EventList changesBetween(const Player& oldPlayer, const Player& newPlayer) {
    if (isSame(oldPlayer, newPlayer)) return {};
    ChangeEvents changes;
    changes.addStatusChanges(oldPlayer.status(), newPlayer.status());
    for (const RecordList& list : kRecordLists) changes.addRecordChanges(list, oldPlayer, newPlayer);
    changes.addFormationChange(oldPlayer.formation(), newPlayer.formation());
    changes.addCampaignChanges(oldPlayer, newPlayer);
    return std::move(changes.events());
}

EventList createHeroesSnapshot(const Player& player) {
    ChangeEvents changes;
    changes.addAllHeroes(player);
    return std::move(changes.events());
}

}  // namespace sandbox
