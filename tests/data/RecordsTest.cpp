// Tests for the values that the client calculates from the player's records (such as heroes, skills and equipment) and
// the game tables.
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "Entity/Game/UserData/Equipment.pb.h"
#include "Entity/Game/UserData/EquipmentRefine.pb.h"
#include "Entity/Game/UserData/EquipmentUpgradeConsumption.pb.h"
#include "Entity/Game/UserData/Hero.pb.h"
#include "Entity/Game/UserData/HeroSurmount.pb.h"
#include "Entity/Game/UserData/HeroUpgrade.pb.h"
#include "Entity/Game/UserData/Item.pb.h"
#include "Entity/Game/UserData/Skill.pb.h"
#include "Entity/Game/UserData/SoulStarConsumption.pb.h"
#include "Tables.h"
#include "engine/Director.h"
#include "user_data/EquipmentData.h"
#include "user_data/HeroData.h"
#include "user_data/ItemData.h"
#include "user_data/OnlineRewardData.h"
#include "user_data/SkillData.h"
#include "user_data/protobuf_helper.h"

using namespace qorv;
using namespace qorv::user_data;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The records refer to each other by ID: hero 1 has weapon 31, hidden skill 21 as its talent and
// acquired skill 41. Some entries are edge cases on purpose: hero 4 stands behind the empty slot
// of the formation, hero 5 has a class that the hero table lacks, and hero 2 has a level beyond
// the end of the XP table. Many expected values below depend on these numbers, so a change here
// affects several tests.
constexpr const char* kPlayer = R"(
    status { player_id: 1 level: 10 energy: 10 max_energy: 12 }
    formation { queue: [1, 2, 0, 4] }
    storage {
        storage_hero {
            heroes { hero_id: 1 hero_class_id: 11 level: 3 experience: 5 equipped_weapon_id: 31 talent_skill_id: 21 second_skill_id: 41 surmount_level: 1 }
            heroes { hero_id: 2 hero_class_id: 12 level: 30 second_skill_id: 42 }
            heroes { hero_id: 3 hero_class_id: 12 level: 1 }
            heroes { hero_id: 4 hero_class_id: 12 level: 2 equipped_weapon_id: 32 }
            heroes { hero_id: 5 hero_class_id: 99 level: 1 experience: 7 } }
        storage_skill {
            hidden_skills { skill_id: 21 skill_class_id: 51 level: 1 }
            acquired_skills { skill_id: 41 skill_class_id: 52 level: 1 }
            acquired_skills { skill_id: 42 skill_class_id: 53 level: 2 }
            acquired_skills { skill_id: 43 skill_class_id: 51 level: 1 }
            acquired_skills { skill_id: 44 skill_class_id: 52 level: 1 }
            acquired_skills { skill_id: 45 skill_class_id: 53 level: 1 } }
        storage_equipment {
            equipments { equipment_id: 31 equipment_class_id: 61 level: 1 modifier { attack: 9 speed: 4 } }
            equipments { equipment_id: 32 equipment_class_id: 61 level: 2 }
            equipments { equipment_id: 33 equipment_class_id: 62 level: 10 refine_level: 1 } }
        storage_item { items { item_class_id: 17001 quantity: 500 } items { item_class_id: 17006 quantity: 3 } items { item_class_id: 17129 quantity: 2 } }
        storage_hero_soul { hero_souls { hero_class_id: 11 quantity: 20 } hero_souls { hero_class_id: 13 quantity: 20 } hero_souls { hero_class_id: 12 quantity: 1 } } }
    soul_stars { type: HEALTH level: 2 } soul_stars { type: MANA level: 1 })";

// Fills the game tables with a few small rows and then loads `kPlayer`. Tests change the
// `PlayerData` singleton directly, and the constructor loads the player again for each test.
class Records : public Tables {
protected:
    Records() {
        // A hero's level is limited by the player's level times `player_hero_level_factor`: player
        // level 10 allows hero level 30, and player level 1 allows 3. The soul star levels lie on
        // either side of player level 10, so that one star is unlocked and the other is not.
        putTable<pb::entity::game::config::ConfigMisc>("configuration/game_config.bin", R"(
            player_energy_regenerate_seconds: 360 player_hero_level_factor: 3
            configs { key: 'Hero.MaxLevel' value: '40' } configs { key: 'Hero.Surmount_MaxLevel' value: '2' }
            configs { key: 'Equipment.MaxLevel' value: '10' }
            configs { key: 'Equipment.Forge_BaseCDSeconds' value: '60' } configs { key: 'Equipment.NextLevelTimeIncreaseToCoolDown' value: '5' }
            soul_star_coming_out_config { type: HEALTH enabled_level: 20 } soul_star_coming_out_config { type: MANA enabled_level: 5 })");
        // `fragment_count` is the number of souls needed for summoning. Class 13 needs 20, exactly
        // what the player has, and no owned hero has that class.
        putTable<schema::Hero_All>("information/hero/all_heroes.bin", R"(
            heroes { hero_class_id: 11 quality: B quality_detail: B_NORMAL talent_skill_class_id: 50 fragment_count: 10 race: 1 avatar_class_id: 7 }
            heroes { hero_class_id: 12 quality: B quality_detail: B_NORMAL race: 2 }
            heroes { hero_class_id: 13 quality: S quality_detail: S_NORMAL fragment_count: 20 })");
        // `level_experience` is the XP needed to finish a level, and `experience` is the sum for
        // all levels before it: level 3 starts at 10 + 20 = 30.
        putTable<schema::HeroUpgrade_All>("information/hero/all_hero_growth_experience.bin", R"(
            hero_upgrade { quality_detail: B_NORMAL
                upgrade { level: 1 level_experience: 10 experience: 0 } upgrade { level: 2 level_experience: 20 experience: 10 }
                upgrade { level: 3 level_experience: 30 experience: 30 } upgrade { level: 4 level_experience: 40 experience: 60 } })");
        putTable<schema::HeroSurmount_All>("information/hero/hero_surmount_potential_growth.bin",
                                           "hero_surmount { quality: B soul_count: 15 }");
        putTable<schema::Skill_All>("information/skill/all_skills.bin", R"(
            skills { skill_class_id: 51 quality: B } skills { skill_class_id: 52 quality: A animation_class_id: 8 }
            skills { skill_class_id: 53 quality: B effect_desc_template: '$1 $2 $2 $5' })");
        // `Valid` marks a basic modifier and `SetValid` one that belongs to the suit, so the same
        // weapon has attack in the first group and speed in the second.
        putTable<schema::Equipment_All>("information/equipment/all_equipments.bin", R"(
            equipments { equipment_class_id: 61 category: WEAPON quality: B modifier_specification { attack: Valid speed: SetValid } }
            equipments { equipment_class_id: 62 category: ARMOR quality: A specific: SWORD })");
        // The row for a star is chosen by quality and `specific`. There are rows only for one and
        // two stars of quality A, so other refine levels and qualities find nothing.
        putTable<schema::EquipmentRefine_All>("information/equipment/all_equipment_refines.bin", R"(
            equipment_refine { quality: A specific: SWORD star: OneStar refine_modifier { defense: 20 } refine_count: 2 }
            equipment_refine { quality: A specific: SWORD star: TwoStars refine_modifier { defense: 30 } refine_count: 4 })");
        // The list is indexed by the current level, starting at 0. The second price is 2^32 + 1,
        // which does not fit into 32 bits; its low 32 bits are 1.
        putTable<schema::EquipmentUpgradeConsumption_All>("information/equipment/equipment_upgrade_consumption.bin",
                                                          "consumptions { quality: B consumptions { gold_consumption: "
                                                          "100 } consumptions { gold_consumption: 4294967297 }"
                                                          "consumptions { gold_consumption: 501 } }");
        putTable<schema::SoulStarConsumption_All>(
            "information/soulstar/soul_star_consumption.bin",
            "consumptions { consumptions { consumption: 10 } consumptions { consumption: 20 } }");
        // Loaded last, so that the tables are already in place for anything that is looked up
        // while the player is set.
        player.setPlayer(fromText<schema::Player>(kPlayer));
    }

    // Keeps the order of the list, so comparisons with `ElementsAre` also check how the records
    // are sorted.
    template <class Data>
    static std::vector<std::uint32_t> keysOf(const RecordList<Data>& list) {
        std::vector<std::uint32_t> keys;
        for (const auto& record : list) keys.push_back(record->key());
        return keys;
    }
    // Default member initializers run before the constructor body, so the constructor can already
    // use this reference.
    PlayerData& player = PlayerData::instance();
};

TEST_F(Records, PlayerLevelLimitsHeroLevel) {
    const HeroData& hero = *player.heroForId(1);
    EXPECT_EQ(hero.experienceForNextLevel(), 30u);
    // The 30 XP of the levels before level 3, plus the hero's current 5.
    EXPECT_EQ(hero.totalExperience(), 35u);
    // The hero has 5 of the 30 XP for level 3, so a gain of 25 reaches level 4. Another 40 finish
    // that level, so 65 reaches level 5, where the table ends. With the largest gain, adding the
    // current XP exceeds 32 bits, and the sum must not wrap around.
    const std::pair<std::uint64_t, std::uint32_t> levelsByGain[] = {
        {24, 3}, {25, 4}, {64, 4}, {65, 5}, {UINT32_MAX, 5}};
    for (const auto& [gain, level] : levelsByGain) EXPECT_EQ(hero.levelForExperienceGained(gain), level) << gain;
    // Only the level is sent. The limit drops to 1 * 3 = 3, the hero's current level, so even 1000
    // XP must not raise it.
    player.updateWithStatus(fromText<schema::Player_Status>("level: 1"));
    EXPECT_TRUE(hero.maxLevelReached());
    EXPECT_EQ(hero.levelForExperienceGained(1000), 3u);

    // This hero has level 30, but the XP table for heroes of this quality ends at level 4, so both values must be 0.
    const HeroData& highLevelHero = *player.heroForId(2);
    EXPECT_EQ(highLevelHero.experienceForNextLevel(), 0u);
    EXPECT_EQ(highLevelHero.totalExperience(), 0u);
    // The table starts at level 1, so level 0 has no row either.
    EXPECT_EQ(HeroData(fromText<schema::Hero>("hero_class_id: 11 level: 0")).experienceForNextLevel(), 0u);
    EXPECT_EQ(player.heroForId(5)->totalExperience(), 7u)
        << "without a table entry, only the hero's current experience counts";
}

TEST_F(Records, SoulsSummonNewOrSurmountOwnedHeroes) {
    // Returns two flags: whether the player can summon a hero with souls of this class, and whether the player can use
    // the souls to ascend ("surmount") an owned hero.
    const auto possibleActions = [&](std::uint32_t classId) {
        const auto soul = player.heroSoulForClassId(classId);
        return std::pair(soul->summonable(), soul->surmountable());
    };
    // Class 11 is owned at surmount level 1, and its 20 souls cover the 15 needed for quality B.
    EXPECT_EQ(possibleActions(11), std::pair(false, true)) << "an owned hero can't be summoned again";
    EXPECT_EQ(possibleActions(12), std::pair(false, false)) << "one soul is not enough";
    EXPECT_EQ(possibleActions(13), std::pair(true, false));
    // Edits the player's own record in place. Level 2 equals `Hero.Surmount_MaxLevel`, so the 20
    // souls are of no more use.
    player.heroForId(1)->message().set_surmount_level(2);
    EXPECT_EQ(possibleActions(11), std::pair(false, false)) << "the hero has reached the highest surmount level";
}

TEST_F(Records, HeroCannotEquipSameSkillTwice) {
    const HeroData& hero = *player.heroForId(1);
    // The class comes from the owned skill 21, not from the hero table, which names 50 for this
    // hero class.
    EXPECT_EQ(hero.talentSkillClassId(), 51u);
    EXPECT_EQ(player.heroForId(2)->talentSkillClassId(), 0u);
    // A hero can't have two skills of the same class. Skill 43 has the class of the hero's talent, and skill 44 has the
    // class of skill 41, which is in the second slot. Skill 42 is available, although another hero has it equipped.
    EXPECT_THAT(keysOf(hero.availableSkillsForSlot(kThirdSlot)), ElementsAre(42, 45));
    // Skill 41 would be replaced in this slot, so its class no longer blocks skill 44. Skill 41
    // itself is not listed, because it is already there.
    EXPECT_THAT(keysOf(hero.availableSkillsForSlot(kSecondSlot)), ElementsAre(42, 44, 45));
    EXPECT_TRUE(player.haveSkillForHeroWithSlot(player.heroForId(1), kThirdSlot));
    EXPECT_EQ(hero.skillForSlot(kSecondSlot)->key(), 41u);
    EXPECT_FALSE(hero.skillForSlot(kSuitSlot));
}

TEST_F(Records, CalculatesSkillUpgradeChanceAndCost) {
    const auto createSkill = [](const char* text) {
        return std::make_shared<SkillData>(fromText<schema::Skill>(text));
    };
    const auto level1 = createSkill("skill_id: 1 skill_class_id: 53 level: 1");
    const auto level2 = createSkill("skill_id: 2 skill_class_id: 53 level: 2");
    const auto level6 = createSkill("skill_id: 3 skill_class_id: 53 level: 6");
    const auto unknownSkill = createSkill("skill_id: 4 skill_class_id: 9 level: 1");
    // The materials' strength is divided by 32 for a target of level 6 and by 2 for level 2, then
    // scaled by a factor that grows with their number. Two materials of level 2 and one of level 1
    // count 2 + 2 + 1 = 5, so the chance is 100 * 5 / 32 * 0.8 = 12.5. Two of level 1 give 100 * 2
    // / 2 * 0.6 = 60. Without materials, or with a skill that is missing from the table, the
    // result is 3.
    const struct {
        std::shared_ptr<SkillData> target;
        RecordList<SkillData> materials;
        float expectedChance;  // in percent
    } cases[] = {{level2, {}, 3},
                 {level2, {level1, level1}, 60},
                 {level6, {level2, level2, level1}, 100 * 5 / 32.0f * 0.8f},
                 {level6, {unknownSkill}, 3},
                 {unknownSkill, {level1}, 3},
                 {level6, RecordList<SkillData>(9, level1), 100 * 9 / 32.0f * 1.1f}};
    for (const auto& [target, materials, expectedChance] : cases)
        EXPECT_FLOAT_EQ(target->upgradeProbability(materials), expectedChance)
            << target->key() << " with " << materials.size();

    EXPECT_EQ(createSkill("skill_class_id: 52 level: 3")->coinRequirementForUpgrade(), 8000u);
    // Skill 43 can't be its own material, and skills 41 and 42 are left out because heroes have
    // them equipped.
    EXPECT_THAT(keysOf(player.skillForSkillId(player.acquiredSkills(), 43)->availableSkillsForUpgradeMaterial({})),
                ElementsAre(44, 45));
    EXPECT_EQ(createSkill("skill_class_id: 52")->animationId(), 8u);
    // Class 53 has no `animation_class_id` in the table, so the skill's class ID is used instead.
    EXPECT_EQ(createSkill("skill_class_id: 53")->animationId(), 53u);
    // `$1` becomes the expansion, and `$2` the first modifier's value at both places. `$5` becomes
    // the value of the second modifier, so the placeholder numbers do not simply count the
    // modifiers.
    EXPECT_EQ(
        createSkill("skill_class_id: 53 expansion: 4 modifier { value_number: 35 status_type: ATTACK } modifier { "
                    "value_number: -2 status_type: MANA }")
            ->effectDescription(),
        "4 35 35 -2");
}

TEST_F(Records, CalculatesEquipmentPricesAndModifiers) {
    const auto createEquipment = [](const std::string& text) {
        return EquipmentData(fromText<schema::Equipment>(text));
    };
    const EquipmentData& weapon = *player.equipmentForId(31);
    EXPECT_EQ(weapon.priceForSell(), 40392u);
    EXPECT_EQ(createEquipment("equipment_class_id: 9 level: 5").priceForSell(), 0u)
        << "equipment that is missing from the tables has no price";
    EXPECT_EQ(weapon.baseModifier(), EquipmentData::Modifier(pb::entity::common::ATTACK, 9));
    EXPECT_THAT(weapon.suitModifiers(), ElementsAre(EquipmentData::Modifier(pb::entity::common::SPEED, 4)));
    // Level 1 reads the price 2^32 + 1 and yields 1. From level 3 on there is no entry, which
    // gives 0 instead of an access beyond the list.
    const std::pair<int, std::uint32_t> pricesByLevel[] = {{0, 100}, {1, 1}, {2, 501}, {3, 0}, {10, 0}};
    for (const auto& [level, price] : pricesByLevel)
        EXPECT_EQ(createEquipment("equipment_class_id: 61 level: " + std::to_string(level)).coinRequiredForEnhance(),
                  price)
            << level;
    EXPECT_FALSE(createEquipment("equipment_class_id: 61 level: 2").haveEnoughCoinForEnhance())
        << "the upgrade costs 501 coins, but the player has 500";
    // The base time is 60 seconds, and each level above the first adds 5: level 4 takes 60 + 3 * 5
    // = 75.
    EXPECT_EQ(weapon.durationForEnhance(), 60u);
    EXPECT_EQ(createEquipment("equipment_class_id: 61 level: 4").durationForEnhance(), 75u);
}

TEST_F(Records, CalculatesRefiningRequirementsAndBonus) {
    // Refers to the same record that is edited below, so the later checks see the new levels.
    const EquipmentData& armor = *player.equipmentForId(33);
    // The armor has one star, so the cost comes from the `TwoStars` row, while its current bonus
    // comes from the `OneStar` row.
    EXPECT_EQ(armor.tearsRequiredForRefine(), 4u);
    EXPECT_FALSE(armor.haveEnoughTearsForRefine());
    EXPECT_EQ(armor.levelRequiredForRefine(), 30u);
    EXPECT_EQ(armor.modifierValueFromRefining(), 20);
    // Neither 0 nor 9 stars have a row, so the bonus is 0.
    EXPECT_EQ(armor.modifierValueFromRefiningForLevel(0), 0);
    EXPECT_EQ(armor.modifierValueFromRefiningForLevel(9), 0);
    player.equipmentForId(33)->message().set_level(11);
    // Level 11 counts the row's defense of 20 twice, while level 10 counted it once.
    EXPECT_EQ(armor.modifierValueFromRefining(), 40);
    player.equipmentForId(33)->message().set_refine_level(7);
    EXPECT_EQ(armor.levelRequiredForRefine(), 150u);
    EXPECT_EQ(player.equipmentForId(31)->tearsRequiredForRefine(), 0u) << "equipment of quality B can't be refined";
}

TEST_F(Records, FormationEndsAtFirstEmptySlot) {
    const FormationData& formation = player.formation();
    // The queue is 1, 2, 0, 4, so counting stops at the third slot, and hero 4 does not count as
    // part of the formation.
    EXPECT_EQ(formation.numberOfHeroes(), 2u);
    EXPECT_TRUE(formation.heroForEquipmentId(31));
    // Hero 4 wears this weapon but stands behind the empty slot. For the same reason the weapon is
    // listed as idle below.
    EXPECT_FALSE(formation.heroForEquipmentId(32));
    // Hero 2 has no weapon, so its weapon ID is 0 as well, and a plain comparison would wrongly
    // find it.
    EXPECT_FALSE(formation.heroForEquipmentId(0) || formation.heroForSkillId(0)) << "ID 0 means an empty slot";
    EXPECT_THAT(keysOf(player.idleEquipmentsForCategory(0)), ElementsAre(32, 33));
    EXPECT_TRUE(player.heroAvatarUsed(7));
    // The argument is a race, and 0 means no filter. Hero 4 is missing here and in `allHeroes()`,
    // because its ID is in the queue but behind the empty slot. Hero 5 drops out when filtering by
    // race 2, since its class has no table entry.
    EXPECT_THAT(keysOf(player.heroesInIdle(0)), ElementsAre(3, 5));
    EXPECT_THAT(keysOf(player.heroesInIdle(2)), ElementsAre(3));
    EXPECT_THAT(keysOf(player.allHeroes()), ElementsAre(1, 2, 3, 5));
    EXPECT_THAT(keysOf(player.heroesForInherit(player.heroForId(1))), ElementsAre(5))
        << "hero 3 has no experience to transfer";
    EXPECT_TRUE(player.havaHeroForEmptySlot());
    // Index 2 is the empty slot and index 9 lies beyond the queue; both must give null.
    EXPECT_FALSE(formation.heroForIndex(2) || formation.heroForIndex(9));
    EXPECT_TRUE(formation.exist(player.heroForId(1)));
    EXPECT_FALSE(formation.exist(std::make_shared<HeroData>(pb::entity::game::user_data::Hero())))
        << "a hero without an ID can't be in the formation";
}

TEST_F(Records, CountsOwnedItemsAndCurrencies) {
    using namespace pb::entity::common;
    // Currencies that the player does not own, and the unknown type 99, count as 0.
    const std::pair<int, std::uint32_t> currencies[] = {{COIN, 500}, {DIAMOND, 0}, {MONEY, 0}, {Jade, 2}, {99, 0}};
    for (const auto& [type, amount] : currencies) EXPECT_EQ(player.amountForCurrencyType(type), amount) << type;
    // Equipment is counted by records: 31 and 32 share class 61, which gives 2. Heroes and skills
    // give 0 although the player owns some of these classes.
    const std::tuple<int, int, std::uint32_t> ownedRewards[] = {
        {SOUL, 11, 20}, {EQUIPMENT, 61, 2}, {ITEM, 17001, 500}, {HERO, 11, 0}, {SKILL, 51, 0}, {SKILL_FRAGMENT, 51, 0}};
    for (const auto& [type, id, quantity] : ownedRewards)
        EXPECT_EQ(player.quantityWithTypeForClassId(type, std::uint32_t(id)), quantity) << type;
    // An item that the player lacks still yields a record, with quantity 0, so callers need
    // `itemExists()` to tell the difference.
    EXPECT_EQ(player.itemForClassId(17003)->message().quantity(), 0u);
    EXPECT_FALSE(player.itemExists(17003));
    // Clears earlier messages, so that the check below covers only the lookups with ID 0. These
    // must return null without logging anything.
    engine::clearSystemLog();
    EXPECT_FALSE(player.heroForId(0) || player.equipmentForId(0) || player.itemForClassId(0));
    EXPECT_THAT(engine::systemLogLines(), IsEmpty());

    // The player's data lists `HEALTH` first, but `MANA` unlocks at level 5 and `HEALTH` only at
    // 20. At player level 10 only `MANA` is enabled.
    EXPECT_EQ(player.enabledSoulStars()[0]->message().type(), MANA) << "soul stars must be sorted by unlock level";
    EXPECT_TRUE(player.soulStarForStatusType(MANA)->enabled());
    const SoulStarData& star = *player.soulStarForStatusType(HEALTH);
    EXPECT_FALSE(star.enabled());
    // The list starts at level 0, so level 1 reads the second entry.
    EXPECT_EQ(star.quantityRequiredForLevel(1), 20u);
    EXPECT_EQ(star.quantityRequiredForLevel(200), 20u) << "levels beyond the table must use its last entry";
}

TEST_F(Records, EnergyRecoversUpToMaximum) {
    const auto playSeconds = [](double seconds) { engine::Director::instance().step(seconds); };
    // The fixture has already set the player's data. Setting it again must not start a second energy timer.
    player.setPlayer(fromText<schema::Player>(kPlayer));
    // One point takes 360 seconds, so energy rises from 10 to 11 and one second is left over. A
    // second timer would add another point.
    playSeconds(361);
    EXPECT_EQ(player.energy().value_, 11u);
    // Raises the limit from 12, which would otherwise stop the recovery before 13.
    player.updateWithStatus(fromText<schema::Player_Status>("max_energy: 20"));
    playSeconds(1000);
    EXPECT_EQ(player.energy().value_, 13u);
    // The leftover second counts: 1 + 1000 = 1001 seconds give two points for 720 seconds, and 281
    // remain.
    EXPECT_FLOAT_EQ(player.energy().elapsed_, 281);
    player.updateWithStatus(fromText<schema::Player_Status>("energy: 30"));
    playSeconds(1000);
    EXPECT_EQ(player.energy().value_, 30u) << "energy above the maximum must not change";
    // While energy is at or above the maximum no time may be saved up, or a point would come too
    // early after spending energy.
    EXPECT_EQ(player.energy().elapsed_, 0);
}

TEST_F(Records, OnlineRewardCountsDownToZero) {
    auto& reward = OnlineRewardData::instance();
    // -1 means that no countdown has been set, which differs from 0 for one that has run out.
    EXPECT_EQ(reward.remainingSecond(), -1);
    reward.setRemainingSecond(3, 60, 2);
    // Four steps of one second for a countdown of 3: the last step shows that it stays at 0 and
    // never falls back to -1.
    for (const float expectedSeconds : {2.0f, 1.0f, 0.0f, 0.0f}) {
        engine::Director::instance().step(1);
        EXPECT_FLOAT_EQ(reward.remainingSecond(), expectedSeconds);
    }
}

TEST_F(Records, FindsRecordsOfOtherPlayers) {
    // A separate message with the same content. The helpers search this message itself and do not
    // need `PlayerData`.
    const auto otherPlayer = fromText<schema::Player>(kPlayer);
    EXPECT_EQ(protobuf_helper::heroForFormationIndex(otherPlayer, 1)->hero_id(), 2u);
    // Index 2 holds ID 0, and index 8 is beyond the four entries.
    EXPECT_FALSE(protobuf_helper::heroForFormationIndex(otherPlayer, 2) ||
                 protobuf_helper::heroForFormationIndex(otherPlayer, 8));
    EXPECT_FALSE(protobuf_helper::heroForId(otherPlayer, 77));
    EXPECT_TRUE(protobuf_helper::equipmentForId(otherPlayer, 31) && protobuf_helper::hiddenSkillForId(otherPlayer, 21));
    // Skill 21 exists only among the hidden skills, so the two lists must be searched separately.
    EXPECT_FALSE(protobuf_helper::acquiredSkillForId(otherPlayer, 21));
}

}  // namespace
