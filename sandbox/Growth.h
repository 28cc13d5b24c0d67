// How players grow.
#pragma once
#include "Entity/Game/BattleData/Result.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "Entity/Game/UserData/Player.pb.h"

namespace sandbox {

class Tables;

/// The package for the player's level, if there is one. He opens it among the activities.
void giveLevelPackage(qorv::pb::entity::game::user_data::Player& player, const Tables& tables);

/// Levels that this brings are told among the answer's events, with what each opens.
void giveExperience(qorv::pb::entity::game::user_data::Player& player, const Tables& tables, unsigned experience,
                    qorv::pb::entity::game::event_data::EventList& events);
/// Whether his level has opened this place or deed, one of `Feature`.
bool isOpen(const qorv::pb::entity::game::user_data::Player& player, const Tables& tables, int feature);

/// By the highest of all, and by the player's own level.
unsigned heroLevelAllowed(const qorv::pb::entity::game::user_data::Player& player, const Tables& tables);
/// The hero's new levels, within what the player's own allows, make him stronger. Tells how far he has come.
qorv::pb::entity::game::battle_data::Result::HeroExperience giveHeroExperience(
    const qorv::pb::entity::game::user_data::Player& player, qorv::pb::entity::game::user_data::Hero& hero,
    const Tables& tables, std::uint64_t experience);
/// All that has brought him to where he is.
std::uint64_t totalExperience(const qorv::pb::entity::game::user_data::Hero& hero, const Tables& tables);
/// Without a fight: to make heroes of any level.
void raiseHero(qorv::pb::entity::game::user_data::Hero& hero, const Tables& tables, unsigned level);
/// The same for a piece that nobody wears.
void raiseEquipment(qorv::pb::entity::game::user_data::Equipment& piece, const Tables& tables, unsigned level);
/// As the tables tell.
qorv::pb::entity::game::user_data::Skill skillAt(const qorv::pb::entity::game::user_data::Skill_Information& row,
                                                 unsigned level);
void raiseSkill(qorv::pb::entity::game::user_data::Skill& skill, const Tables& tables, unsigned level);
/// For the lesson on it: whoever has no skill to raise and another one to spare, gets them.
void giveSkillsToRaise(qorv::pb::entity::game::user_data::Player& player, const Tables& tables);
/// What he wears or knows gives him this; `times` is -1 to take it away again.
void addModifier(qorv::pb::entity::game::user_data::Hero& hero, const qorv::pb::entity::common::Status& modifier,
                 int times);
/// What the player's soul stars give to each of his heroes, for one who is new.
void addStars(qorv::pb::entity::game::user_data::Hero& hero, const qorv::pb::entity::game::user_data::Player& player,
              const Tables& tables);
/// After anything that may have tied or torn one.
void renewBonds(qorv::pb::entity::game::user_data::Player& player, const Tables& tables);

}  // namespace sandbox
