// Tests that the client applies the server's changes to the player's data ("diffs") correctly. Each test case starts
// with the same player.
#include "Entity/Game/CampaignData/Campaign.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "Tables.h"
#include "campaign_data/CampaignData.h"
#include "mission/MissionFlow.h"
#include "user_data/EquipmentData.h"
#include "user_data/HeroData.h"
#include "user_data/ItemData.h"
#include "user_data/SkillData.h"

using namespace qorv;
using campaign_data::CampaignData;
using mission::MissionFlow;
using pb::entity::game::event_data::EventList_EventData;
using user_data::PlayerData;

namespace {

// The records are not sorted by ID here, but the expected lists are, for example "1:7 5:8" for the
// heroes. Only the formation keeps the order of its queue. The queue entries 0 and 9 don't match
// any hero and are left out, so the formation starts as "5:8 1:7".
constexpr const char* kPlayer = R"(
    status { player_id: 1 level: 10 energy: 5 max_energy: 50 }
    formation { queue: [5, 1, 0, 9] }
    storage {
        storage_hero {
            heroes { hero_id: 5 hero_class_id: 1002 level: 8 status { attack: 3 health: 40 } }
            heroes { hero_id: 1 hero_class_id: 1001 level: 7 active_affection_id: [51, 52] } }
        storage_skill {
            acquired_skills { skill_id: 15 skill_class_id: 4002 level: 2 } acquired_skills { skill_id: 11 skill_class_id: 4001 level: 1 }
            hidden_skills { skill_id: 21 skill_class_id: 4003 level: 1 } }
        storage_equipment {
            equipments { equipment_id: 35 equipment_class_id: 2001 level: 3 } equipments { equipment_id: 31 equipment_class_id: 2001 level: 1 } }
        storage_item { items { item_class_id: 17007 quantity: 2 } items { item_class_id: 17001 quantity: 100 } }
        storage_hero_soul { hero_souls { hero_class_id: 1003 quantity: 4 } }
        storage_skill_fragment { skill_fragments { skill_class_id: 4004 quantity: 3 } }
        storage_equip_fragment { equip_fragments { equipment_class_id: 2002 quantity: 6 } } }
    soul_stars { type: HEALTH level: 2 count: 3 })";

// Described as "1/1 11/1*1;": chapter 1 in state 1, then level 11 in state 1 with a rating of 1.
constexpr const char* kCampaign = R"(
    campaign_class_id: 20001
    chapters { chapter_class_id: 1 state: NORMAL levels { level_class_id: 11 state: NORMAL rating: 1 } })";

/// The player's data as text. Maps the name of each section, such as "heroes" or "items", to its content.
using Sections = std::map<std::string, std::string>;

// Joins the descriptions with single spaces, in the order of the list. An empty list gives an
// empty text, which is how a test case expects that the last record of a section was removed.
template <class List, class Describe>
std::string joinRecords(const List& list, Describe describe) {
    std::string text;
    for (const auto& record : list) text += (text.empty() ? "" : " ") + describe(record->message());
    return text;
}
// Takes a pointer to the getter of the ID, because each message type names its ID differently. The
// result describes a record as ID and level, for example "5:8" for hero 5 at level 8.
const auto idAndLevel = [](auto id) {
    return
        [id](const auto& message) { return std::to_string((message.*id)()) + ":" + std::to_string(message.level()); };
};
// The same for records that are counted, for example "17001x100" for 100 items of class 17001.
const auto idAndQuantity = [](auto id) {
    return [id](const auto& message) {
        return std::to_string((message.*id)()) + "x" + std::to_string(message.quantity());
    };
};

/// Returns all data that a diff can change, as text.
Sections describePlayerData() {
    namespace schema = pb::entity::game::user_data;
    const PlayerData& player = PlayerData::instance();
    Sections sections;
    sections["status"] = player.status().ShortDebugString();
    // The formation shows the same heroes as the list below, so a test case that changes the level
    // of hero 1 or 5 must name both sections. With ONLY_QUEUE, the heroes in the diff are ignored:
    // level 99 is sent, but "1:7" is expected. With QUEUE_AND_HERO, they are applied, which gives
    // "1:99". Hero 77, which the player doesn't have, isn't added.
    sections["formation"] = joinRecords(player.formation().heroes(), idAndLevel(&schema::Hero::hero_id));
    sections["heroes"] = joinRecords(player.heroes(), idAndLevel(&schema::Hero::hero_id));
    // One section per hero makes sure that a change to one hero leaves all fields of the others
    // alone. In an update, attributes are differences, while level and potential are new values:
    // hero 5 has 40 health and gets 2, so 42 is expected. An attack of 3 - 5 = -2 is shown as 0.
    for (const auto& hero : player.heroes())
        sections["hero " + std::to_string(hero->key())] = hero->message().ShortDebugString();
    sections["skills"] = joinRecords(player.acquiredSkills(), idAndLevel(&schema::Skill::skill_id));
    // Hidden skills are separate from acquired ones. A REPLACE of skill 21 sent for the acquired
    // skills must therefore fail, although a hidden skill has this ID.
    sections["hidden skills"] = joinRecords(player.hiddenSkills(), idAndLevel(&schema::Skill::skill_id));
    // Category 0 must contain every kind of equipment used here: one test case turns record 35
    // from a sword into armour and still expects it in this list.
    sections["equipment"] = joinRecords(player.equipmentsForCategory(0), idAndLevel(&schema::Equipment::equipment_id));
    sections["souls"] = joinRecords(player.heroSouls(), idAndQuantity(&schema::HeroSoul::hero_class_id));
    sections["skill fragments"] =
        joinRecords(player.skillFragments(), idAndQuantity(&schema::SkillFragment::skill_class_id));
    sections["equipment fragments"] =
        joinRecords(player.equipmentFragments(), idAndQuantity(&schema::EquipFragment::equipment_class_id));
    // Items differ from the other records: a REPLACE for class 17002, which the player doesn't
    // have, adds the item. A REPLACE for class 0 is ignored.
    sections["items"] = joinRecords(player.items(), idAndQuantity(&schema::Item::item_class_id));
    // The section exists only if at least one star is enabled. For stars, the REMOVE case expects
    // the star to stay and to take the level and count from the diff, here level 4 and count 1.
    for (const auto& star : player.enabledSoulStars()) sections["stars"] += star->message().ShortDebugString();
    // Each chapter ends with a semicolon, so "1/1 11/1*1;2/2;" is chapter 1 with one level,
    // followed by chapter 2 without levels. A REPLACE without levels changes only the state of the
    // chapter and keeps its levels, as in "1/3 11/1*1;". A REMOVE for a chapter has no effect.
    for (const auto& chapter : CampaignData::get(20001).chapters()) {
        sections["campaign"] += std::to_string(chapter->chapterClassId()) + "/" + std::to_string(chapter->state());
        for (const auto& level : chapter->levels())
            sections["campaign"] += " " + std::to_string(level.levelClassId) + "/" + std::to_string(level.state) + "*" +
                                    std::to_string(level.rating);
        sections["campaign"] += ";";
    }
    return sections;
}

// One diff in protobuf text format and its expected effect. An empty list of changed sections
// means that the diff must leave all data as it was.
struct Case {
    const char* diff;
    /// Expected text of the sections that the diff changes. All other sections must stay the same.
    Sections changedSections;
    // Text that must be in the log after the diff has been applied.
    const char* expectedLog = "";
};

// Several rules repeat across the record types. An ADD with an existing ID overwrites the record,
// and for heroes, skills, equipment and items it also logs a message. A REMOVE with an unknown ID
// is ignored. A REPLACE with an unknown hero, skill or equipment fragment changes nothing and is
// logged. Types that the client doesn't handle are logged too, without any change to the data. For
// affections, removals of unknown IDs are ignored: 51 and 52, minus 51 and 60, plus 53, gives 52
// and 53.
const Case kCases[] = {
    {"type: PLAYER_STATUS player_status { level: 11 name: 'x' }",
     {{"status", "player_id: 1 name: \"x\" energy: 5 max_energy: 50 level: 11"}}},
    {"type: PLAYER_FORMATION player_formation { method: ONLY_QUEUE player_formation { queue: [1, 0] heroes { hero_id: "
     "1 level: 99 } } }",
     {{"formation", "1:7"}}},
    {"type: PLAYER_FORMATION player_formation { method: QUEUE_AND_HERO player_formation { queue: 1 heroes { hero_id: 1 "
     "level: 99 } heroes { hero_id: 77 } } }",
     {{"formation", "1:99"}, {"heroes", "1:99 5:8"}, {"hero 1", ""}}},

    {"type: PLAYER_STORAGE_HERO player_storage_heros { Method: ADD hero { hero_id: 3 hero_class_id: 1003 level: 1 } }",
     {{"heroes", "1:7 3:1 5:8"}, {"hero 3", ""}}},
    {"type: PLAYER_STORAGE_HERO player_storage_heros { Method: ADD hero { hero_id: 5 level: 2 } }",
     {{"heroes", "1:7 5:2"}, {"hero 5", ""}, {"formation", "5:2 1:7"}},
     "hero exists! id:5"},
    {"type: PLAYER_STORAGE_HERO player_storage_heros { Method: REMOVE hero_id: 1 } player_storage_heros { Method: "
     "REMOVE hero_id: 4 }",
     {{"heroes", "5:8"}, {"hero 1", ""}, {"formation", "5:8"}}},
    {"type: PLAYER_STORAGE_HERO player_storage_heros { Method: REPLACE hero { hero_id: 1 hero_class_id: 9 level: 9 "
     "experience: 4 } }",
     {{"heroes", "1:9 5:8"}, {"hero 1", ""}, {"formation", "5:8 1:9"}}},
    {"type: PLAYER_STORAGE_HERO player_storage_heros { Method: REPLACE hero { hero_id: 4 } }",
     {},
     "Can't update hero for id:4"},

    {"type: PLAYER_STORAGE_SKILL player_storage_skills { method: ADD skill { skill_id: 12 level: 4 } }",
     {{"skills", "11:1 12:4 15:2"}}},
    {"type: PLAYER_STORAGE_SKILL player_storage_skills { method: REMOVE skill_id: 11 }", {{"skills", "15:2"}}},
    {"type: PLAYER_STORAGE_SKILL player_storage_skills { method: REPLACE skill { skill_id: 15 level: 3 } }",
     {{"skills", "11:1 15:3"}}},
    {"type: PLAYER_STORAGE_SKILL player_storage_skills { method: REPLACE skill { skill_id: 21 } }",
     {},
     "Can't update skill for id:21"},
    {"type: PLAYER_STORAGE_HIDDEN_SKILL player_storage_hidden_skills { method: ADD skill { skill_id: 21 level: 6 } }",
     {{"hidden skills", "21:6"}},
     "skill exists! id:21"},
    {"type: PLAYER_STORAGE_HIDDEN_SKILL player_storage_hidden_skills { method: REMOVE skill_id: 21 }",
     {{"hidden skills", ""}}},

    {"type: PLAYER_STORAGE_EQUIPMENT player_storage_equipments { method: ADD equipment { equipment_id: 33 "
     "equipment_class_id: 2001 level: 2 } }",
     {{"equipment", "31:1 33:2 35:3"}}},
    {"type: PLAYER_STORAGE_EQUIPMENT player_storage_equipments { method: ADD equipment { equipment_id: 35 "
     "equipment_class_id: 2007 level: 2 } }",  // armour that replaces the sword with the same ID
     {{"equipment", "31:1 35:2"}},
     "equipment exists! id:35"},
    {"type: PLAYER_STORAGE_EQUIPMENT player_storage_equipments { method: REMOVE equipment_id: 35 } "
     "player_storage_equipments { method: REMOVE equipment_id: 36 }",
     {{"equipment", "31:1"}}},
    {"type: PLAYER_STORAGE_EQUIPMENT player_storage_equipments { method: REPLACE equipment { equipment_id: 31 "
     "equipment_class_id: 2001 level: 8 } }",
     {{"equipment", "31:8 35:3"}}},

    {"type: PLAYER_STORAGE_HERO_SOUL player_storage_hero_souls { Method: ADD hero_souls { hero_class_id: 1001 "
     "quantity: 2 } }",
     {{"souls", "1001x2 1003x4"}}},
    {"type: PLAYER_STORAGE_HERO_SOUL player_storage_hero_souls { Method: REMOVE hero_class_id: 1003 }",
     {{"souls", ""}}},
    {"type: PLAYER_STORAGE_HERO_SOUL player_storage_hero_souls { Method: REPLACE hero_souls { hero_class_id: 1003 "
     "quantity: 9 } }",
     {{"souls", "1003x9"}},
     "PLAYER_STORAGE_HERO_SOUL:count:1"},

    {"type: PLAYER_STORAGE_SKILL_FRAGMENT skill_fragments { method: ADD skill_class_id: 4001 quantity: 1 }",
     {{"skill fragments", "4001x1 4004x3"}}},
    {"type: PLAYER_STORAGE_SKILL_FRAGMENT skill_fragments { method: REMOVE skill_class_id: 4004 }",
     {{"skill fragments", ""}}},
    {"type: PLAYER_STORAGE_SKILL_FRAGMENT skill_fragments { method: REPLACE skill_class_id: 4004 quantity: 8 }",
     {{"skill fragments", "4004x8"}}},
    {"type: PLAYER_STORAGE_EQUIPMENT_FRAGMENT equip_fragments { method: ADD equipment_class_id: 2001 quantity: 1 }",
     {{"equipment fragments", "2001x1 2002x6"}}},
    {"type: PLAYER_STORAGE_EQUIPMENT_FRAGMENT equip_fragments { method: REMOVE equipment_class_id: 2002 }",
     {{"equipment fragments", ""}}},
    {"type: PLAYER_STORAGE_EQUIPMENT_FRAGMENT equip_fragments { method: REPLACE equipment_class_id: 2001 quantity: 1 }",
     {},
     "Can't update equipment fragment for id:2001"},

    {"type: PLAYER_STORAGE_MISC misc { method: ADD misc_class_id: 17001 quantity: 7 }",
     {{"items", "17001x7 17007x2"}},
     "item exists! id:17001"},
    {"type: PLAYER_STORAGE_MISC misc { method: REMOVE misc_class_id: 17007 quantity: 0 }", {{"items", "17001x100"}}},
    {"type: PLAYER_STORAGE_MISC misc { method: REMOVE misc_class_id: 17008 quantity: 3 }", {}},
    {"type: PLAYER_STORAGE_MISC misc { method: REPLACE misc_class_id: 17002 quantity: 3 }",
     {{"items", "17001x100 17002x3 17007x2"}}},
    {"type: PLAYER_STORAGE_MISC misc { method: REPLACE misc_class_id: 0 quantity: 3 }", {}},

    {"type: PLAYER_SOUL_STAR soul_star { method: REMOVE soul_star { type: HEALTH level: 4 count: 1 } }",
     {{"stars", "type: HEALTH level: 4 count: 1"}}},
    {"type: PLAYER_SOUL_STAR soul_star { method: ADD soul_star { type: MANA level: 4 } }",
     {},
     "Can't find soul star for type:2"},

    {"type: PLAYER_HERO_UPDATE hero_updates { hero_id: 5 status { attack: -5 health: 2 } potential: 6 level: 12 "
     "second_skill_id: 15 }",
     {{"heroes", "1:7 5:12"},
      {"formation", "5:12 1:7"},
      {"hero 5",
       "hero_id: 5 hero_class_id: 1002 level: 12 status { health: 42 max_health: 0 mana: 0 max_mana: 0 attack: 0 "
       "speed: 0 defense: 0 intelligence: 0 potential: 6 } experience: 0 second_skill_id: 15 surmount_level: 0"}}},
    {"type: PLAYER_HERO_UPDATE hero_updates { hero_id: 1 affection_ids_to_remove: [51, 60] affection_ids_to_add: 53 }",
     {{"hero 1",
       "hero_id: 1 hero_class_id: 1001 level: 7 status { health: 0 max_health: 0 mana: 0 max_mana: 0 attack: 0 speed: "
       "0 defense: 0 intelligence: 0 potential: 0 } active_affection_id: 52 active_affection_id: 53 experience: 0 "
       "surmount_level: 0"}}},
    {"type: PLAYER_HERO_UPDATE hero_updates { hero_id: 2 level: 3 }", {}, "Can't find hero by id:2"},

    {"type: PLAYER_CHAPTER player_chapters { method: ADD campaign_class_id: 20001 chapter { chapter_class_id: 2 state: "
     "LOCKED } }",
     {{"campaign", "1/1 11/1*1;2/2;"}}},
    {"type: PLAYER_CHAPTER player_chapters { method: ADD campaign_class_id: 20001 chapter { chapter_class_id: 1 state: "
     "NORMAL levels { level_class_id: 11 state: NORMAL rating: 3 } } }",
     {{"campaign", "1/1 11/1*3;"}}},
    {"type: PLAYER_CHAPTER player_chapters { method: REPLACE campaign_class_id: 20001 chapter { chapter_class_id: 1 "
     "state: DISABLE } }",
     {{"campaign", "1/3 11/1*1;"}}},
    {"type: PLAYER_CHAPTER player_chapters { method: REMOVE campaign_class_id: 20001 chapter_class_id: 1 }", {}},
    {"type: PLAYER_LEVEL player_levels { method: ADD campaign_class_id: 20001 chapter_class_id: 1 level { "
     "level_class_id: 12 state: LOCKED } }",
     {{"campaign", "1/1 11/1*1 12/2*0;"}}},
    {"type: PLAYER_LEVEL player_levels { method: REPLACE campaign_class_id: 20001 chapter_class_id: 1 level { "
     "level_class_id: 11 state: NORMAL rating: 3 } }",
     {{"campaign", "1/1 11/1*3;"}}},
    {"type: PLAYER_LEVEL player_levels { method: REPLACE campaign_class_id: 20001 chapter_class_id: 4 level { "
     "level_class_id: 11 } }",
     {},
     "Can't find chapter data with chapter class id:4"},

    {"type: PLAYER_STORAGE_SKILL_PUZZLE skill_puzzles { method: ADD skill_class_id: 4001 quantity: 4 }",
     {},
     "PLAYER_STORAGE_SKILL_PUZZLE"},
    {"type: PLAYER_STORAGE_FORMATION battle_formations { method: ADD }", {}, "Unknown diff type:15"},
};

// Provides the common starting state and sends diffs through MissionFlow, so that the tests also
// cover how a diff is passed on to the data it belongs to.
class Diffs : public Tables {
protected:
    // The player's data and the campaigns are global, so changes made by an earlier diff would
    // otherwise remain. The campaigns are cleared before the new one is put in, which also removes
    // those that another test has loaded. The log is cleared last, so it doesn't contain messages
    // from loading.
    static void resetData() {
        PlayerData::instance().setPlayer(fromText<pb::entity::game::user_data::Player>(kPlayer));
        CampaignData::reset();
        CampaignData::put(fromText<pb::entity::game::campaign_data::Campaign>(kCampaign));
        engine::clearSystemLog();
    }
    // Wraps the text in an event, so callers pass only the content of the diff. The text may
    // contain several entries of the same field, such as two player_storage_heros. They are then
    // applied as one diff.
    static void applyDiff(const std::string& diff) {
        MissionFlow::instance().processDiffData(
            fromText<EventList_EventData>("event: DIFF_DATA diff { " + diff + " }"));
    }
};

TEST_F(Diffs, EachDiffChangesOnlyItsOwnData) {
    for (const Case& testCase : kCases) {
        // Adds the text of the diff to each failure message, because all test cases share the same
        // checks.
        SCOPED_TRACE(testCase.diff);
        // Each test case starts from the same data, so the cases don't depend on their order.
        resetData();
        const Sections oldSections = describePlayerData();
        // Describing the data calls client code that may write to the log. Clearing it here means
        // that the expected message can only come from applying the diff.
        engine::clearSystemLog();
        applyDiff(testCase.diff);
        EXPECT_TRUE(isLogged(testCase.expectedLog));
        // Not const, because the lookups below use operator[]. It gives an empty text for a
        // section that no longer exists, such as the stars or a removed hero.
        Sections newSections = describePlayerData();
        for (const auto& [section, text] : testCase.changedSections) {
            // In a test case, an entry such as {"hero 1", ""} only means that this hero's details may change. The new
            // values aren't compared here.
            if (text.empty() && section.starts_with("hero ")) continue;
            EXPECT_EQ(newSections[section], text) << section;
        }
        // Checks the second half of the rule: whatever the test case doesn't name must have the
        // same text as before. This finds diffs that also change data of another type.
        for (const auto& [section, text] : oldSections) {
            if (testCase.changedSections.contains(section)) continue;
            EXPECT_EQ(newSections[section], text) << section;
        }
    }
}

TEST_F(Diffs, UpdatesExistingRecordsInPlace) {
    resetData();
    auto& player = PlayerData::instance();
    // These records are fetched before the diffs, as a screen that shows them would do. They must
    // then reflect the changes without being fetched again.
    const auto hero = player.heroForId(1);
    const auto soul = player.heroSoulForClassId(1003);
    applyDiff(
        "type: PLAYER_STORAGE_HERO player_storage_heros { Method: REPLACE hero { hero_id: 1 hero_class_id: 9 level: 9 "
        "} }");
    applyDiff("type: PLAYER_STORAGE_HERO_SOUL player_storage_hero_souls { Method: REMOVE hero_class_id: 1003 }");
    EXPECT_EQ(hero->message().level(), 9u);
    // The diff sends class 9, but the class of an existing hero must not change. Only the other
    // values, such as the level, are replaced.
    EXPECT_EQ(hero->message().hero_class_id(), 1001u);
    EXPECT_EQ(soul->message().quantity(), 0u) << "a removed record that is still in use must be empty";
    // A REMOVE deletes the item completely, although the diff gives a quantity of 0 and the player
    // has 100.
    applyDiff("type: PLAYER_STORAGE_MISC misc { method: REMOVE misc_class_id: 17001 quantity: 0 }");
    EXPECT_FALSE(player.itemExists(17001));
}

TEST_F(Diffs, AttributeChangesAddUpInAnyOrder) {
    // Hero 5 starts with an attack of 3, so both orders must give 3 - 5 + 10 = 8. In the first
    // order, the sum is -2 after one change. It is shown as 0 but has to be kept as -2: if it were
    // really set to 0, the result would be 10.
    for (const auto& [firstChange, secondChange] : {std::pair(-5, 10), {10, -5}}) {
        // Both orders have to start from an attack of 3, not from the result of the previous
        // round.
        resetData();
        for (const int change : {firstChange, secondChange})
            applyDiff("type: PLAYER_HERO_UPDATE hero_updates { hero_id: 5 status { attack: " + std::to_string(change) +
                      " } }");
        EXPECT_EQ(PlayerData::instance().heroForId(5)->message().status().attack(), 8u);
    }
    // Continues with the attack of 8 from the loop, so the sum is now 8 - 20 = -12.
    applyDiff("type: PLAYER_HERO_UPDATE hero_updates { hero_id: 5 status { attack: -20 } }");
    applyDiff(
        "type: PLAYER_STORAGE_HERO player_storage_heros { Method: REPLACE hero { hero_id: 5 status { attack: 2 } } }");
    // The REPLACE has set the attack to 2, so this gives 2 + 1 = 3. If the earlier changes still
    // counted, the sum would stay below zero.
    applyDiff("type: PLAYER_HERO_UPDATE hero_updates { hero_id: 5 status { attack: 1 } }");
    EXPECT_EQ(PlayerData::instance().heroForId(5)->message().status().attack(), 3u)
        << "replacing a hero must discard earlier attribute changes";
}

TEST_F(Diffs, IgnoresChaptersOfUnloadedCampaign) {
    // Campaign 7 must not be loaded when the diff arrives. The diff must then be dropped, not used
    // to create an incomplete campaign.
    CampaignData::reset();
    applyDiff(
        "type: PLAYER_CHAPTER player_chapters { method: ADD campaign_class_id: 7 chapter { chapter_class_id: 1 state: "
        "NORMAL levels { level_class_id: 2 state: NORMAL } } }");
    // get() can also be called for a campaign that isn't loaded. The result then has no levels, so
    // callers don't need to check first.
    EXPECT_FALSE(CampaignData::get(7).isLevelEnabled(1, 2));
    EXPECT_FALSE(CampaignData::get(7).findLevelData(1, 2));
    // The same chapter and level as in the diff, now loaded as part of the whole campaign, must be
    // found.
    CampaignData::put(fromText<pb::entity::game::campaign_data::Campaign>(
        "campaign_class_id: 7 chapters { chapter_class_id: 1 state: NORMAL levels { level_class_id: 2 state: NORMAL } }"
        "chapters { chapter_class_id: 3 state: LOCKED levels { level_class_id: 4 state: NORMAL } }"));
    EXPECT_TRUE(CampaignData::get(7).isLevelEnabled(1, 2));
    // Level 4 itself is in the state NORMAL, but its chapter is locked, and a level is enabled
    // only if its chapter is too.
    EXPECT_FALSE(CampaignData::get(7).isLevelEnabled(3, 4));
    // UINT32_MAX means that the campaign has no chapter with this class ID. Callers must check for
    // it before they use the result as an index.
    EXPECT_EQ(CampaignData::get(7).indexForClassId(9), UINT32_MAX);
}

}  // namespace
