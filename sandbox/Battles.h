// Battles: who fights, how it went, and what it brings.
#pragma once
#include <string>
#include <vector>

#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "Entity/Game/UserData/Player.pb.h"

namespace sandbox {

struct Session;
class Tables;
class World;

// --- Who fights

/// What a hero can do once he has the mana.
struct Ability {
    struct Blessing {
        int attribute;  // a StatusType
        int percent;
    };
    std::string name;
    unsigned animationClassId = 0;
    int manaCost = 0;
    int power = 0;                    // percent of a blow; 0 for one that only blesses
    int spread = 0;                   // percent of it that the next one in the queue takes too
    std::vector<Blessing> blessings;  // on the own team
};

/// A hero or a monster, with his final values.
struct Fighter {
    qorv::pb::entity::game::battle_data::Team::Member member;       // as he enters the battle
    qorv::pb::entity::game::battle_data::Result::HeroDamage entry;  // his line in the damage list, without numbers
    int attack = 0, defense = 0, speed = 0, intelligence = 0;
    std::vector<Ability> abilities;
};

struct Army {
    std::vector<Fighter> fighters = {};  // eight at most; the first one enters first
    unsigned playerId = 0;               // 0 for monsters
    std::string playerName = {};
    unsigned playerLevel = 0;
};

/// The heroes of his formation, up to its first empty place.
Army armyOf(const qorv::pb::entity::game::user_data::Player& player, const Tables& tables);
/// Those that the tables lack stay away.
Army armyOfMonsters(const std::vector<unsigned>& monsterClassIds, const Tables& tables);

// --- How it went

/// A true record, always the same for the same seed. It changes nothing, and the strength of both sides decides it.
/// The attacker stands on the left.
qorv::pb::entity::game::battle_data::Replay fight(const Army& attacker, const Army& defender, unsigned sceneId,
                                                  unsigned seed);
/// The same between two players. What a mail holds is this: the gains were the attacker's.
qorv::pb::entity::game::battle_data::Replay duel(const qorv::pb::entity::game::user_data::Player& attacker,
                                                 const qorv::pb::entity::game::user_data::Player& defender,
                                                 const Tables& tables, unsigned seed);
/// A battle that has every command, state, motion, kind of label and item in it, for tests and measurements.
qorv::pb::entity::game::battle_data::Replay showcase(const World& world);

// --- What it brings

struct Gains {
    unsigned coins = 0, diamonds = 0;
    unsigned experience = 0;      // of the player
    unsigned heroExperience = 0;  // of each hero in his formation
    google::protobuf::RepeatedPtrField<qorv::pb::entity::common::Looted> items = {};
};
/// Gives it to the player, and tells it: in the result, and new levels with what they open among the events. It needs
/// no battle.
void reward(const Session& session, const Gains& gains, qorv::pb::entity::game::battle_data::Result& result,
            qorv::pb::entity::game::event_data::EventList& events);

}  // namespace sandbox
