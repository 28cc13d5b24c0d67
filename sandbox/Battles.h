// Battles: armies, fights and rewards.
#pragma once
#include <string>
#include <vector>

#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "Entity/Game/UserData/Player.pb.h"

namespace sandbox {

struct CallContext;
class Tables;
class World;

// --- Armies

/// The properties of a skill that affect a battle.
struct Ability {
    struct Buff {
        int attribute;  // a `StatusType`
        int percent;
    };
    std::string name;
    unsigned animationClassId = 0;
    int manaCost = 0;
    int damagePercent = 0;    // damage as a percentage of a normal attack; 0 if the skill only buffs the team
    int splashPercent = 0;    // percentage of this damage that the next enemy in the queue also takes
    std::vector<Buff> buffs;  // for the caster's team
};

/// A hero or monster in a battle. The attributes include all bonuses.
struct Fighter {
    qorv::pb::entity::game::battle_data::Team::Member member;  // the state at the start of the battle
    // Name, class, level and so on, as shown in the result's damage list. The damage is filled in after the battle.
    qorv::pb::entity::game::battle_data::Result::HeroDamage profile;
    int attack = 0, defense = 0, speed = 0, intelligence = 0;
    std::vector<Ability> abilities;
};

struct Army {
    std::vector<Fighter> fighters = {};  // at most eight, in the order in which they enter the battle
    unsigned playerId = 0;               // 0 for monsters
    std::string playerName = {};
    unsigned playerLevel = 0;
};

/// Returns the heroes in the player's formation, up to its first empty slot.
Army armyOf(const qorv::pb::entity::game::user_data::Player& player, const Tables& tables);
/// Returns an army of the monsters with these class IDs. Skips IDs that aren't in the monster table.
Army armyOfMonsters(const std::vector<unsigned>& monsterClassIds, const Tables& tables);

// --- Fights

/// Computes a battle and returns its replay. The same armies and seed always produce the same battle. The attacker is
/// on the left side.
qorv::pb::entity::game::battle_data::Replay fight(const Army& attacker, const Army& defender, unsigned sceneId,
                                                  unsigned seed);
/// Computes a battle between two players. The replay contains no rewards, so it can also be sent to the defender by
/// mail.
qorv::pb::entity::game::battle_data::Replay duel(const qorv::pb::entity::game::user_data::Player& attacker,
                                                 const qorv::pb::entity::game::user_data::Player& defender,
                                                 const Tables& tables, unsigned seed);
/// Returns a replay that contains every kind of action, hero state, motion and label, for tests and benchmarks.
qorv::pb::entity::game::battle_data::Replay createShowcaseReplay(const World& world);

/// Whether the attacker won.
inline bool isVictory(const qorv::pb::entity::game::battle_data::Replay& replay) {
    return replay.result().title() >= qorv::pb::entity::game::battle_data::Result::VICTORY_S;
}

// --- Rewards

struct BattleRewards {
    unsigned coins = 0, diamonds = 0;
    unsigned experience = 0;      // for the player
    unsigned heroExperience = 0;  // for each hero in the formation
    google::protobuf::RepeatedPtrField<qorv::pb::entity::common::Looted> items = {};
};
/// Gives the rewards to the player and reports them to the client: the amounts in `result`, and any level-ups and
/// unlocked features in `events`. Also used for sweeps (auto-completed stages), which have no battle.
void giveBattleRewards(const CallContext& context, const BattleRewards& rewards,
                       qorv::pb::entity::game::battle_data::Result& result,
                       qorv::pb::entity::game::event_data::EventList& events);

}  // namespace sandbox
