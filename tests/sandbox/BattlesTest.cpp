// Tests the battles that the sandbox server simulates. Plays back their replays and checks everything that the client
// relies on.
#include "sandbox/Battles.h"

#include <gmock/gmock.h>

#include <numeric>
#include <set>

#include "Contract/Game/BattleData/BattleInput.pb.h"
#include "Contract/Game/BattleData/BattleOutput.pb.h"
#include "sandbox/Bots.h"
#include "support/World.h"

using namespace qorv::pb::contract::game::battle_data;
using namespace qorv::pb::entity::game::battle_data;
using qorv::pb::entity::game::event_data::EventList;
using sandbox::Army;

namespace {

using State = Action::ModifyHeroStateData;
using Value = Action::ModifyHeroStatusData;

/// Tracks the state of one side while a replay is played. The test fails if an action is impossible in this state, for
/// example if a dead hero attacks.
class ReplaySide {
public:
    explicit ReplaySide(const Team& team) : fury(team.fury()), maxFury(team.max_fury()) {
        for (const auto& member : team.members()) {
            health.push_back(member.health());
            maxHealth.push_back(member.max_health());
        }
        isDead.resize(health.size());
    }
    void play(const Action& action) {
        for (const auto& change : action.modify_hero_state_data()) setState(change.index(), change.state());
        for (const auto& change : action.modify_team_status_data()) {
            EXPECT_EQ(change.side(), action.side());
            fury += change.detla();
            EXPECT_TRUE(fury >= 0 && fury <= maxFury) << fury;
        }
        for (const auto& change : action.modify_hero_status_data()) {
            ASSERT_LT(change.target(), health.size());
            if (change.item() != Value::HP) continue;
            EXPECT_FALSE(isDead[change.target()]) << "the health of a dead hero must not change";
            health[change.target()] += change.detla();
            EXPECT_TRUE(health[change.target()] >= 0 && health[change.target()] <= maxHealth[change.target()]);
            EXPECT_EQ(action.modify_hero_state_data_size(), 0)
                << "a death must be reported in a separate action after the damage";
        }
        const auto& effects = action.add_visual_effect_data();
        EXPECT_LE(effects.motions_size(), 1);
        EXPECT_TRUE(effects.motions_size() == 0 || activeIndex >= 0) << "a motion needs an active hero";
        for (const auto& label : effects.labels()) {
            ASSERT_LT(label.target(), health.size());
            EXPECT_FALSE(isDead[label.target()]);
        }
    }
    bool isDefeated() const { return std::find(isDead.begin(), isDead.end(), false) == isDead.end(); }

    std::vector<std::int64_t> health, maxHealth;
    std::vector<bool> isDead;
    std::int64_t fury, maxFury;

private:
    void setState(int heroIndex, int state) {
        ASSERT_TRUE(heroIndex >= 0 && heroIndex < int(health.size()));
        EXPECT_FALSE(isDead[std::size_t(heroIndex)]) << "a dead hero must not change to state " << state;
        EXPECT_TRUE(helperIndex == -1 || (state != State::ACTIVE && state != State::DEAD))
            << "the helper must leave before another hero enters or dies";
        if (state == State::ACTIVE) {
            EXPECT_EQ(activeIndex, -1);
            activeIndex = heroIndex;
        }
        if (state == State::DEAD) {
            EXPECT_EQ(health[std::size_t(heroIndex)], 0);
            isDead[std::size_t(heroIndex)] = true;
            if (heroIndex == activeIndex) activeIndex = -1;
        }
        if (state == State::ATTACK_IN) {
            EXPECT_TRUE(activeIndex >= 0 && activeIndex != heroIndex && helperIndex == -1);
            helperIndex = heroIndex;
        }
        if (state == State::ATTACK_OUT) {
            EXPECT_EQ(std::exchange(helperIndex, -1), heroIndex);
        }
        EXPECT_TRUE(heroIndex == activeIndex || (state != State::DEFEND_IN && state != State::DEFEND_OUT));
    }
    int activeIndex = -1, helperIndex = -1;
};

bool isWon(const Replay& replay) { return replay.result().title() >= Result::VICTORY_S; }

/// Returns the command flags for the action's content. The client ignores content whose flag isn't set.
unsigned commandsFor(const Action& action) {
    return (action.modify_hero_state_data_size() > 0 ? 1 : 0) | (action.modify_team_status_data_size() > 0 ? 2 : 0) |
           (action.modify_hero_status_data_size() > 0 ? 4 : 0) | (action.has_add_visual_effect_data() ? 8 : 0) |
           (action.has_add_auditory_effect_data() ? 16 : 0) | (action.modify_hero_buff_data_size() > 0 ? 32 : 0);
}

void expectDamage(const google::protobuf::RepeatedPtrField<Result::HeroDamage>& damageList, const Team& team,
                  const ReplaySide& side) {
    ASSERT_EQ(damageList.size(), team.members_size());
    for (int i = 0; i < damageList.size(); ++i) {
        EXPECT_EQ(damageList[i].damage_bear(), team.members(i).health() - side.health[std::size_t(i)]);
        EXPECT_EQ(damageList[i].queue(), unsigned(i));
        EXPECT_FALSE(damageList[i].name().empty());
    }
}

template <class List>
unsigned sumOf(const List& damageList, unsigned (Result::HeroDamage::*damage)() const) {
    return std::accumulate(damageList.begin(), damageList.end(), 0u,
                           [&](unsigned sum, const auto& entry) { return sum + (entry.*damage)(); });
}

/// Plays the replay to the end and checks its result. Returns the replay's length in seconds.
double checkReplay(const Replay& replay) {
    EXPECT_TRUE(replay.IsInitialized()) << replay.InitializationErrorString();
    ReplaySide left(replay.left_hand_side()), right(replay.right_hand_side());
    unsigned time = 0;
    for (const auto& round : replay.rounds())
        for (const auto& turn : round.turns())
            for (const Action& action : turn.actions()) {
                EXPECT_EQ(action.commands(), commandsFor(action));
                time += action.sleep();
                if (action.side() != Action::CENTER) (action.side() == Action::LEFT_HAND ? left : right).play(action);
            }
    EXPECT_EQ(time, replay.total_time());
    EXPECT_EQ(isWon(replay), right.isDefeated());
    EXPECT_NE(isWon(replay), left.isDefeated());
    const Result& result = replay.result();
    expectDamage(result.attacker_damage(), replay.left_hand_side(), left);
    expectDamage(result.defender_damage(), replay.right_hand_side(), right);
    using Entry = Result::HeroDamage;
    EXPECT_EQ(sumOf(result.attacker_damage(), &Entry::damage_cause),
              sumOf(result.defender_damage(), &Entry::damage_bear));
    EXPECT_EQ(sumOf(result.defender_damage(), &Entry::damage_cause),
              sumOf(result.attacker_damage(), &Entry::damage_bear));
    return time / 1000.0;
}

class Battles : public InWorld {
protected:
    Army heroes(const std::vector<unsigned>& classIds, unsigned level) const {
        return armyOf(createBotPlayer({20, "Ajax", 30, 0, classIds, level}, world), world.tables);
    }
    Army monsters(const std::vector<unsigned>& classIds) const { return armyOfMonsters(classIds, world.tables); }
    BattleOutput attack(const char* path, unsigned enemy, bool usesDiamonds = false) {
        BattleInput input;
        input.mutable_data()->set_enemy_player_id(enemy);
        input.mutable_data()->set_use_diamond(usesDiamonds);
        return call<BattleOutput>(path, input);
    }
};

TEST_F(Battles, ReplayIsConsistentForEverySeed) {
    const struct {
        const char* name;
        Army left, right;
        bool hasTypicalLength = true;
    } cases[] = {
        {"two beginners", heroes({1001}, 1), heroes({1006}, 1)},
        {"three against three", heroes({1001, 1002, 1003}, 10), heroes({1008, 1003, 1005}, 10)},
        {"a beginner against three heroes", heroes({1002}, 1), heroes({1008, 1003, 1005}, 10), false},
        {"two full armies", heroes({1001, 1002, 1003, 1004, 1005, 1008, 1009, 1010}, 60),
         heroes({1010, 1011, 1012, 1001, 1002, 1003, 1004, 1005}, 60)},
        {"a campaign stage", heroes({1004, 1005}, 4), monsters({60001, 60002, 60003})},
        {"monsters on both sides", monsters({60007, 60001}), monsters({60004, 60005, 60006}), false},
    };
    for (const auto& testCase : cases) {
        double totalSeconds = 0;
        for (unsigned seed = 0; seed < 100; ++seed) {
            SCOPED_TRACE(testCase.name + (" with seed " + std::to_string(seed)));
            totalSeconds += checkReplay(fight(testCase.left, testCase.right, 18001, seed));
            if (HasFailure()) return;
        }
        EXPECT_TRUE(!testCase.hasTypicalLength || (totalSeconds / 100 > 20 && totalSeconds / 100 < 42))
            << testCase.name << ": " << totalSeconds / 100 << " s";
    }
}

TEST_F(Battles, EndsEvenWithExtremeOrEmptyTeams) {
    Army wounded = heroes({1001, 1002, 1003}, 5), weak = heroes({1006}, 1);
    wounded.fighters[0].member.set_health(0);
    wounded.fighters[1].member.set_health(1);
    Army giant = weak;
    giant.fighters[0].member.set_max_health(2'000'000'000);
    giant.fighters[0].member.set_health(2'000'000'000);
    giant.fighters[0].attack = 0;
    weak.fighters[0].attack = 0;
    weak.fighters[0].defense = 1'000'000;
    for (const auto& [left, right] : {std::pair(wounded, weak), {weak, wounded}, {giant, weak}, {giant, giant}})
        EXPECT_LT(checkReplay(fight(left, right, 1, 1)), 120);

    EXPECT_EQ(fight(weak, Army(), 1, 1).result().title(), Result::VICTORY_L);
    EXPECT_EQ(fight(Army(), weak, 1, 1).result().title(), Result::DEFEAT_L);
    EXPECT_EQ(fight(Army(), Army(), 1, 1).rounds_size(), 0);
}

TEST_F(Battles, StrongerTeamWins) {
    const auto countVictories = [](const Army& left, const Army& right) {
        int victoryCount = 0;
        for (unsigned seed = 0; seed < 100; ++seed) victoryCount += isWon(fight(left, right, 1, seed));
        return victoryCount;
    };
    const Army strongTeam = heroes({1001, 1002, 1003}, 20), weakTeam = heroes({1001, 1002, 1003}, 10);
    EXPECT_EQ(countVictories(strongTeam, weakTeam), 100);
    EXPECT_EQ(countVictories(weakTeam, strongTeam), 0);
    EXPECT_THAT(countVictories(weakTeam, weakTeam), testing::AllOf(testing::Gt(25), testing::Lt(75)))
        << "equal teams must win about equally often";
    EXPECT_EQ(fight(strongTeam, weakTeam, 1, 7).SerializeAsString(),
              fight(strongTeam, weakTeam, 1, 7).SerializeAsString());
}

TEST_F(Battles, BotHeroesGetBondBonuses) {
    const auto attackOfFirst = [this](const std::vector<unsigned>& team) { return heroes(team, 1).fighters[0].attack; };
    EXPECT_EQ(attackOfFirst({1001, 1008}), attackOfFirst({1001, 1003}) + 20);
}

/// Returns how many times the first hero on the left side casts this skill.
int countCasts(const Replay& replay, const std::string& skill) {
    int casts = 0;
    for (const auto& round : replay.rounds())
        for (const auto& turn : round.turns())
            for (const Action& action : turn.actions())
                for (const auto& label : action.add_visual_effect_data().labels())
                    casts += action.side() == Action::LEFT_HAND && label.target() == 0 && label.text() == skill;
    return casts;
}

TEST_F(Battles, HeroesCastEverySkillTheyLearn) {
    using namespace qorv::pb::entity::game::user_data;
    const auto& tables = world.tables;
    const auto countCastsOf = [&](const std::vector<unsigned>& team, const Skill::Information& skill) {
        sandbox::Player player = createBotPlayer({20, "Ajax", 30, 0, team, 20}, world);
        const unsigned skillId = giveSkill(player, tables, skill.skill_class_id()).skill_id();
        player.mutable_storage()->mutable_storage_hero()->mutable_heroes(0)->set_second_skill_id(skillId);
        int casts = 0;
        for (unsigned seed = 0; seed < 20; ++seed)
            casts += countCasts(fight(armyOf(player, tables), heroes(team, 20), 1, seed), skill.name());
        return casts;
    };
    for (const auto& hero : tables.get<Hero::All>().heroes())
        for (const auto& skill : tables.get<Skill::All>().skills()) {
            const bool canLearn =
                skill.vocation() == hero.vocation() || skill.vocation() == qorv::pb::entity::common::COMMON;
            if (!canLearn || skill.is_suit() || skill.skill_class_id() == hero.talent_skill_class_id()) continue;
            SCOPED_TRACE(hero.name() + " with " + skill.name());
            EXPECT_GT(countCastsOf({hero.hero_class_id(), 1004, 1005}, skill), 0);
            const bool isBlessing = skill.category() == Skill::BLESS;
            EXPECT_EQ(countCastsOf({hero.hero_class_id()}, skill) == 0, isBlessing) << "only blessings need a teammate";
        }
}

TEST_F(Battles, ShowcaseContainsEveryReplayFeature) {
    const Replay replay = createShowcaseReplay(world);
    EXPECT_LT(checkReplay(replay), 90);
    std::set<std::pair<const google::protobuf::EnumDescriptor*, int>> shownEnumValues;
    std::function<void(const google::protobuf::Message&)> collectEnumValues =
        [&](const google::protobuf::Message& message) {
            const auto* const reflection = message.GetReflection();
            std::vector<const google::protobuf::FieldDescriptor*> fields;
            reflection->ListFields(message, &fields);
            for (const auto* field : fields) {
                const int count = field->is_repeated() ? reflection->FieldSize(message, field) : 1;
                for (int i = 0; i < count; ++i) {
                    if (field->message_type())
                        collectEnumValues(field->is_repeated() ? reflection->GetRepeatedMessage(message, field, i)
                                                               : reflection->GetMessage(message, field));
                    else if (field->enum_type())
                        shownEnumValues.emplace(field->enum_type(),
                                                field->is_repeated()
                                                    ? reflection->GetRepeatedEnumValue(message, field, i)
                                                    : reflection->GetEnumValue(message, field));
                }
            }
        };
    unsigned commands = 0;
    for (const auto& round : replay.rounds())
        for (const auto& turn : round.turns())
            for (const Action& action : turn.actions()) {
                commands |= action.commands();
                collectEnumValues(action);
            }
    EXPECT_EQ(commands, 63u);
    for (const auto* enumType :
         {Action::Side_descriptor(), State::State_descriptor(), Value::Item_descriptor(),
          Action::AddVisualEffectData::Motion_descriptor(), Action::AddVisualEffectData::Label::Type_descriptor(),
          Action::ModifyHeroBuffData::Operation_descriptor()})
        for (int i = 0; i < enumType->value_count(); ++i)
            EXPECT_TRUE(shownEnumValues.contains({enumType, enumType->value(i)->number()}))
                << enumType->value(i)->full_name();
}

TEST_F(Battles, RewardsMatchReportedResult) {
    auto& player = *state->mutable_player();
    player.mutable_formation()->set_queue(1, giveHero(player, world.tables, 1002).hero_id());
    giveHero(player, world.tables, 1003);  // not in the formation, so this hero must not receive experience
    sandbox::BattleRewards rewards{.coins = 70, .diamonds = 3, .experience = 120, .heroExperience = 150};
    *rewards.items.Add() = sandbox::createReward(qorv::pb::entity::common::ITEM, 17014, 2);

    const sandbox::Player oldPlayer = player;
    Result result;
    EventList events;
    giveBattleRewards({world, 1, nullptr, state, &player}, rewards, result, events);
    EXPECT_EQ(result.coin(), 70u);
    EXPECT_EQ(sandbox::countItems(player, sandbox::kDiamond),
              sandbox::countItems(oldPlayer, sandbox::kDiamond) + 3 + 5);
    EXPECT_EQ(sandbox::countItems(player, 17014), 2u);
    EXPECT_EQ(result.items(0).quantity(), 2u);
    EXPECT_EQ(player.status().level(), 2u);
    EXPECT_EQ(events.events(0).event(), EventList::PLAYER_LEVEL_UP);

    ASSERT_EQ(result.hero_experiences_size(), 2);
    for (const auto& heroProgress : result.hero_experiences()) {
        const auto& hero = *sandbox::findHero(player, heroProgress.hero_id());
        EXPECT_EQ(heroProgress.delta(), 150u);
        EXPECT_EQ(heroProgress.level_from(), 1u);
        EXPECT_GT(heroProgress.level_to(), 1u);
        EXPECT_EQ(heroProgress.level_to(), hero.level());
        EXPECT_EQ(heroProgress.experiences_to(), hero.experience());
        EXPECT_GT(heroProgress.experiences_to_capacity(), 0u);
        EXPECT_GT(hero.status().attack(), oldPlayer.storage().storage_hero().heroes(0).status().attack());
    }
    // The player's level limits the heroes' levels, so the heroes must receive only part of this XP.
    rewards.heroExperience = 1'000'000;
    result.Clear();
    giveBattleRewards({world, 1, nullptr, state, &player}, rewards, result, events);
    EXPECT_EQ(result.hero_experiences(0).level_to(), 6u);
    EXPECT_EQ(result.hero_experiences(0).experiences_to_capacity(), 1u);
    EXPECT_LT(result.hero_experiences(0).delta(), 1'000'000u);
}

TEST_F(Battles, ArenaBattleCostsMoraleAndAttempt) {
    attack("Battle/fight", sandbox::kCassandraId);
    auto& status = *state->mutable_player()->mutable_status();
    status.set_morale(1);
    status.set_arena_left_challenge_times(1);
    const BattleOutput victory = attack("Battle/fight", sandbox::kCassandraId);
    EXPECT_EQ(victory.contact().code(), 0);
    EXPECT_TRUE(isWon(victory.replay())) << "Cassandra must be weak enough for a beginner";
    EXPECT_EQ(victory.replay().result().attacker_player_id(), status.player_id());
    EXPECT_EQ(victory.replay().result().defender_player_id(), sandbox::kCassandraId);
    EXPECT_EQ(victory.replay().result().hero_experiences_size(), 1);
    EXPECT_EQ(status.morale(), 0u);
    EXPECT_EQ(status.arena_left_challenge_times(), 0u);

    const BattleOutput response = attack("Battle/fight", sandbox::kHectorId);
    EXPECT_EQ(response.contact().code(), sandbox::kInvalidRequest);
    sandbox::giveItems(*state->mutable_player(), sandbox::kDiamond, 50);
    const unsigned diamonds = sandbox::countItems(state->player(), sandbox::kDiamond);
    EXPECT_FALSE(isWon(attack("Battle/fight", sandbox::kHectorId, true).replay()));
    EXPECT_EQ(sandbox::countItems(state->player(), sandbox::kDiamond), diamonds - 50);
    EXPECT_EQ(attack("Battle/fight", 999, true).contact().code(), sandbox::kInvalidRequest);

    const std::string oldPlayerBytes = state->player().SerializeAsString();
    EXPECT_GT(attack("Fighting/fight", sandbox::kSparringPartnerId).replay().rounds_size(), 1);
    EXPECT_EQ(state->player().SerializeAsString(), oldPlayerBytes)
        << "practice battles must not change the player's data";
}

TEST_F(Battles, AttackedPlayerReceivesReplayByMail) {
    auto& attacked = world.addPlayer(world.addAccount("", ""), 1, 1002, "Paris");
    world.addPlayer(world.addAccount("", ""), 2, 1002, "Helen");
    attacked.clear_mails();
    attacked.clear_battles();
    const unsigned attackedId = attacked.player().status().player_id();
    EXPECT_EQ(attack("Battle/fight", attackedId + 1).contact().code(), sandbox::kInvalidRequest)
        << "players on other servers can't be attacked";
    const BattleOutput battle = attack("Battle/fight", attackedId);
    ASSERT_EQ(attacked.mails_size(), 1);
    const auto& mail = attacked.mails(0);
    EXPECT_EQ(mail.sender_name(), "Ajax");
    EXPECT_EQ(mail.fight_replay_player_id(), attackedId);

    const auto watchMail = [&] {
        const std::string* const file = world.findFile(mail.fight_replay_url());
        Replay replay;
        EXPECT_TRUE(file && replay.ParseFromString(*file));
        checkReplay(replay);
        EXPECT_EQ(replay.result().defender_player_id(), attackedId);
        EXPECT_FALSE(replay.result().has_coin()) << "only the attacker receives coins";
        return replay;
    };
    const Replay first = watchMail();
    EXPECT_EQ(first.rounds_size(), battle.replay().rounds_size());
    const std::string originalReplay = first.SerializeAsString();
    world.files.clear();  // simulates a restart of the servers, which deletes these files
    EXPECT_EQ(watchMail().SerializeAsString(), originalReplay);
    EXPECT_FALSE(world.findFile("battle-1-9999"));
}

TEST_F(Battles, FirstMailsHaveValidReplays) {
    auto& player = *state->mutable_player();
    player.mutable_formation()->set_queue(1, sandbox::giveHero(player, world.tables, 1006).hero_id());
    std::set<std::string> names;
    for (const auto& mail : state->mails()) {
        if (!mail.has_fight_replay_url()) continue;
        EXPECT_TRUE(names.insert(mail.fight_replay_url()).second) << "the client caches replays by URL";
        const std::string* const file = world.findFile(mail.fight_replay_url());
        Replay replay;
        ASSERT_TRUE(file && replay.ParseFromString(*file));
        checkReplay(replay);
        EXPECT_EQ(replay.left_hand_side().player_name(), mail.sender_name());
        EXPECT_EQ(replay.right_hand_side().members_size(), 1) << "the second hero joined after the attack";
        EXPECT_EQ(replay.result().defender_player_id(), state->player().status().player_id());
    }
    EXPECT_EQ(names.size(), 2u);
}

}  // namespace
