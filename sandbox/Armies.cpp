// Creates armies from players' formations, and from rows of the monster table.
#include "Entity/Game/CampaignData/Monster.pb.h"
#include "sandbox/Battles.h"
#include "sandbox/Growth.h"
#include "sandbox/Inventory.h"
#include "sandbox/Tables.h"

namespace sandbox {

using namespace qorv::pb::entity::game::user_data;
using qorv::pb::entity::game::campaign_data::Monster;

namespace {

constexpr unsigned kMonsterMaxMana = 100;
constexpr std::size_t kMaxArmySize = 8;

void addAbility(Fighter& fighter, const Skill& skill, const Skill::Information& row) {
    using namespace qorv::pb::entity::common;
    Ability& ability = fighter.abilities.emplace_back();
    ability.name = row.name();
    ability.animationClassId = row.animation_class_id();
    // Cap the cost at the fighter's maximum mana. Otherwise, the fighter could never use the ability.
    ability.manaCost = int(std::min(skill.mana_cost(), fighter.member.max_mana()));
    if (row.category() == Skill::EXPANSION) ability.splashPercent = int(skill.expansion());
    if (row.category() != Skill::BLESS) ability.damagePercent = int(skill.ratio());
    for (const auto& modifier : skill.modifier()) {
        const bool isPercentBuff = modifier.number_type() == PERCENT && modifier.buff_type() == Skill::BUFF;
        const bool isHealthOrMana = modifier.status_type() < ATTACK;  // battles have no health or mana buffs
        if (isPercentBuff && !isHealthOrMana)
            ability.buffs.push_back({modifier.status_type(), modifier.value_number()});
    }
}

void addMonsterAbility(Fighter& monster, const Tables& tables, unsigned skillClassId, unsigned skillLevel) {
    const auto* const row = find(tables.get<Skill::All>().skills(), &Skill::Information::skill_class_id, skillClassId);
    if (row) addAbility(monster, createSkill(*row, skillLevel), *row);
}

/// Adds the player's skill with this ID to the fighter's abilities. Does nothing if the ID is 0, which marks an empty
/// skill slot.
void addHeroAbility(Fighter& hero, const Player& player, const Tables& tables, unsigned skillId) {
    const auto& skills = player.storage().storage_skill();
    const Skill* skill = find(skills.acquired_skills(), &Skill::skill_id, skillId);
    if (!skill) skill = find(skills.hidden_skills(), &Skill::skill_id, skillId);
    if (!skill) return;
    const auto& rows = tables.get<Skill::All>().skills();
    if (const auto* const row = find(rows, &Skill::Information::skill_class_id, skill->skill_class_id()))
        addAbility(hero, *skill, *row);
}

/// Creates a fighter and fills in the data that heroes and monsters have in common.
template <class Row>
Fighter createFighter(const Row& row, unsigned classId, unsigned level) {
    Fighter fighter;
    fighter.member.set_hero_class_id(classId);
    fighter.member.set_level(level);
    fighter.profile.set_name(row.name());
    fighter.profile.set_avatar_class_id(row.avatar_class_id());
    fighter.profile.set_vocation(row.vocation());
    fighter.profile.set_level(level);
    return fighter;
}

void setHealth(Fighter& fighter, unsigned health, unsigned maxHealth) {
    fighter.member.set_max_health(std::max(maxHealth, 1u));
    fighter.member.set_health(std::min(health, fighter.member.max_health()));
}

void setMana(Fighter& fighter, unsigned mana, unsigned maxMana) {
    fighter.member.set_max_mana(maxMana);
    fighter.member.set_mana(std::min(mana, maxMana));
}

template <class Status>
void setAttributes(Fighter& fighter, const Status& status) {
    fighter.attack = int(status.attack());
    fighter.defense = int(status.defense());
    fighter.speed = int(status.speed());
    fighter.intelligence = int(status.intelligence());
}

Fighter createHeroFighter(const Hero& hero, const Hero::Information& row, const Player& player, const Tables& tables) {
    Fighter fighter = createFighter(row, hero.hero_class_id(), hero.level());
    const Hero::Status& status = hero.status();
    setHealth(fighter, status.health(), status.max_health());
    setMana(fighter, status.mana(), status.max_mana());
    setAttributes(fighter, status);
    fighter.member.set_surmount_level(hero.surmount_level());
    fighter.profile.set_title(row.title());
    fighter.profile.set_quality(row.quality());
    fighter.profile.set_surmount_level(hero.surmount_level());
    for (const unsigned skillId :
         {hero.talent_skill_id(), hero.second_skill_id(), hero.third_skill_id(), hero.equipment_set_skill_id()})
        addHeroAbility(fighter, player, tables, skillId);
    return fighter;
}

}  // namespace

Army armyOf(const Player& player, const Tables& tables) {
    Army army{.playerId = player.status().player_id(),
              .playerName = player.status().name(),
              .playerLevel = player.status().level()};
    for (const unsigned heroId : player.formation().queue()) {
        const Hero* const hero = find(player.storage().storage_hero().heroes(), &Hero::hero_id, heroId);
        if (!hero || army.fighters.size() == kMaxArmySize) break;  // heroes after an empty slot don't fight
        const auto& rows = tables.get<Hero::All>().heroes();
        if (const auto* const row = find(rows, &Hero::Information::hero_class_id, hero->hero_class_id()))
            army.fighters.push_back(createHeroFighter(*hero, *row, player, tables));
    }
    return army;
}

Army armyOfMonsters(const std::vector<unsigned>& monsterClassIds, const Tables& tables) {
    Army army;
    for (const unsigned classId : monsterClassIds) {
        const auto& rows = tables.get<Monster::All>().monsters();
        const auto* const row = find(rows, &Monster::Information::monster_class_id, classId);
        if (!row || army.fighters.size() == kMaxArmySize) continue;
        Fighter& fighter = army.fighters.emplace_back(createFighter(*row, classId, row->level()));
        const unsigned health = unsigned(row->status().health());
        setHealth(fighter, health, health);
        setMana(fighter, unsigned(row->status().mana()), kMonsterMaxMana);
        setAttributes(fighter, row->status());
        fighter.member.set_is_monster(true);
        addMonsterAbility(fighter, tables, row->first_skill_class_id(), row->first_skill_level());
        addMonsterAbility(fighter, tables, row->second_skill_class_id(), row->second_skill_level());
    }
    return army;
}

}  // namespace sandbox
