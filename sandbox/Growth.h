// Levels and attributes of players, heroes, equipment and skills.
#pragma once
#include "Entity/Game/BattleData/Result.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "Entity/Game/UserData/Player.pb.h"

namespace sandbox {

class Tables;

/// Gives the player the gift package for their current level, if there is one. The player opens it in the activity hub.
void giveLevelPackage(qorv::pb::entity::game::user_data::Player& player, const Tables& tables);

/// Gives experience to the player. Adds any level-ups, and the features that they unlock, to `events`.
void giveExperience(qorv::pb::entity::game::user_data::Player& player, const Tables& tables, unsigned experience,
                    qorv::pb::entity::game::event_data::EventList& events);
/// Adds the empty formation slots that the player's level unlocks.
void unlockFormationSlots(qorv::pb::entity::game::user_data::Player& player, const Tables& tables);
/// Whether the player's level is high enough for a feature. `feature` is a value of the enum `Feature`.
bool isFeatureUnlocked(const qorv::pb::entity::game::user_data::Player& player, const Tables& tables, int feature);

/// Returns the maximum level of the player's heroes. It depends on the game's configuration and on the player's level.
unsigned maxHeroLevel(const qorv::pb::entity::game::user_data::Player& player, const Tables& tables);
/// Gives experience to a hero. The hero's level can't exceed `maxHeroLevel()`. Returns the hero's progress, as
/// shown in the battle result.
qorv::pb::entity::game::battle_data::Result::HeroExperience giveHeroExperience(
    const qorv::pb::entity::game::user_data::Player& player, qorv::pb::entity::game::user_data::Hero& hero,
    const Tables& tables, std::uint64_t experience);
/// Returns the total experience that the hero has gained since level 1.
std::uint64_t totalExperience(const qorv::pb::entity::game::user_data::Hero& hero, const Tables& tables);
/// Raises the hero to `level` and increases the attributes accordingly. Neither checks nor changes the hero's
/// experience.
void levelUpHero(qorv::pb::entity::game::user_data::Hero& hero, const Tables& tables, unsigned level);
/// Sets the level of a piece of equipment and updates its attributes. Doesn't change the hero who wears the piece.
void setEquipmentLevel(qorv::pb::entity::game::user_data::Equipment& equipment, const Tables& tables, unsigned level);
/// Returns a skill of this class and level, with the values from the tables. It has no ID yet.
qorv::pb::entity::game::user_data::Skill createSkill(const qorv::pb::entity::game::user_data::Skill_Information& row,
                                                     unsigned level);
void setSkillLevel(qorv::pb::entity::game::user_data::Skill& skill, const Tables& tables, unsigned level);
/// Makes sure that the player has the skills for the skill upgrade tutorial: at least two, one of them unequipped.
void giveSkillsForUpgradeTutorial(qorv::pb::entity::game::user_data::Player& player, const Tables& tables);
/// Adds the bonus of a piece of equipment, a suit (equipment set), an affection (bond) or a soul star to the hero's
/// attributes.
void addModifier(qorv::pb::entity::game::user_data::Hero& hero, const qorv::pb::entity::common::Status& modifier);
void removeModifier(qorv::pb::entity::game::user_data::Hero& hero, const qorv::pb::entity::common::Status& modifier);
/// Adds the bonuses of the player's soul stars to a new hero.
void applySoulStarBonuses(qorv::pb::entity::game::user_data::Hero& hero,
                          const qorv::pb::entity::game::user_data::Player& player, const Tables& tables);
/// Updates which affections (bonds between heroes, equipment and skills) are active. Must be called after each change
/// that can affect them.
void updateAffections(qorv::pb::entity::game::user_data::Player& player, const Tables& tables);

}  // namespace sandbox
