// Tests campaign stages on the game server: their costs and rewards.
#include <gmock/gmock.h>

#include <set>

#include "Contract/Game/BattleData/LevelBonusDrawInput.pb.h"
#include "Contract/Game/BattleData/LevelBonusDrawOutput.pb.h"
#include "Contract/Game/BattleData/LevelChallengeInput.pb.h"
#include "Contract/Game/BattleData/LevelChallengeOutput.pb.h"
#include "Contract/Game/BattleData/LevelClearInput.pb.h"
#include "Contract/Game/BattleData/LevelClearOutput.pb.h"
#include "Contract/Game/BattleData/LevelResetInput.pb.h"
#include "Contract/Game/BattleData/LevelResetOutput.pb.h"
#include "Contract/Game/CampaignData/CampaignGetInput.pb.h"
#include "Contract/Game/CampaignData/CampaignGetOutput.pb.h"
#include "Contract/Game/Server/GameEnterInput.pb.h"
#include "Contract/Game/Server/GameEnterOutput.pb.h"
#include "Contract/Game/UserData/HeroDrawInput.pb.h"
#include "Contract/Game/UserData/HeroDrawNewOutput.pb.h"
#include "Contract/Game/UserData/HeroEquipInput.pb.h"
#include "Contract/Game/UserData/HeroEquipOutput.pb.h"
#include "Contract/Game/UserData/HeroSwitchInput.pb.h"
#include "Contract/Game/UserData/HeroSwitchOutput.pb.h"
#include "sandbox/Bots.h"
#include "sandbox/Growth.h"
#include "sandbox/Levels.h"
#include "sandbox/Shop.h"
#include "support/World.h"

using namespace qorv::pb::contract::game::battle_data;
using namespace qorv::pb::contract::game::campaign_data;
using Table = qorv::pb::entity::game::campaign_data::Campaign;
using qorv::pb::entity::game::battle_data::Result;
using qorv::pb::entity::game::event_data::EventList;
using sandbox::kFirstLevel;
using sandbox::kSecondLevel;

namespace {

class Campaign : public InWorld, public testing::WithParamInterface<unsigned> {
protected:
    explicit Campaign(unsigned heroClassId = GetParam()) : InWorld(heroClassId) {
        CampaignGetInput input;
        input.mutable_data()->set_campaign_id(sandbox::kMainCampaign);
        call<CampaignGetOutput>("Game/CampaignGet", input);
    }
    LevelChallengeOutput challenge(unsigned level, bool usesDiamonds = false) {
        now += 60;
        LevelChallengeInput input;
        input.mutable_data()->set_level_class_id(level);
        input.mutable_data()->set_use_diamond(usesDiamonds);
        return call<LevelChallengeOutput>("Battle/LevelChallenge", input);
    }
    LevelClearOutput sweep(unsigned level, unsigned count) {
        LevelClearInput input;
        input.mutable_data()->set_level_class_id(level);
        input.mutable_data()->set_count(count);
        return call<LevelClearOutput>("Battle/LevelClear", input);
    }
    bool drawCard(const std::string& batchNo) {
        LevelBonusDrawInput input;
        input.mutable_data()->set_batch_no(batchNo);
        return call<LevelBonusDrawOutput>("Battle/LevelBonusDraw", input).contact().code() == 0;
    }
    auto& level(unsigned id) { return *sandbox::findLevel(player, world.tables, id).level; }

    sandbox::Player& player = *state->mutable_player();
};

/// Runs all `TEST_P` cases once for each hero that a new player can choose.
INSTANTIATE_TEST_SUITE_P(Each, Campaign, testing::Values(1001, 1002, 1003));

TEST_P(Campaign, NewPlayerWinsFirstTwoLevels) {
    for (const unsigned id : {kFirstLevel, kSecondLevel}) {
        const auto response = challenge(id);
        EXPECT_EQ(response.contact().code(), 0);
        EXPECT_EQ(response.data().replay().result().title(), Result::VICTORY_L) << id;
        EXPECT_EQ(response.data().lottery_items_size(), 0)
            << "the first victories in the tutorial stages offer no reward cards";
        for (const auto& item : response.data().replay().result().items())
            if (item.looted_type() == qorv::pb::entity::common::EQUIPMENT) {
                EXPECT_NE(item.item_id(), 0u) << "the client looks up looted equipment by this ID";
            }
    }
    EXPECT_EQ(player.status().level(), 2u);
    EXPECT_TRUE(sandbox::isLevelWon(player, kSecondLevel));
    EXPECT_EQ(level(21003).rating(), 0u);
    EXPECT_EQ(challenge(kFirstLevel).data().lottery_items_size(), 8);
}

TEST_P(Campaign, UnfinishedTutorialRestartsAtNextLogin) {
    using namespace qorv::pb::contract::game::user_data;
    const auto tutorialEventsAtLogin = [this] {
        using namespace qorv::pb::contract::game::server;
        const auto response = call<GameEnterOutput>("game/Enter", GameEnterInput());
        std::vector<int> tutorialEvents;
        for (const auto& event : response.events().events())
            if (event.event() >= EventList::FIRST_TIME_CHALLENGE_FIRST_LEVEL &&
                event.event() <= EventList::FIRST_TIME_OPEN_STORAGE)
                tutorialEvents.push_back(event.event());
        return tutorialEvents;
    };
    using testing::ElementsAre;
    EXPECT_THAT(tutorialEventsAtLogin(), ElementsAre(EventList::FIRST_TIME_CHALLENGE_FIRST_LEVEL));
    challenge(kFirstLevel);
    EXPECT_THAT(tutorialEventsAtLogin(), ElementsAre(EventList::FIRST_TIME_CHALLENGE_SECOND_LEVEL));
    challenge(kSecondLevel);
    EXPECT_THAT(tutorialEventsAtLogin(),
                ElementsAre(EventList::FIRST_TIME_EQUIP_HERO, EventList::FIRST_TIME_DRAW_HERO));

    HeroEquipInput equipInput;
    equipInput.mutable_data()->set_hero_id(player.formation().queue(0));
    equipInput.mutable_data()->set_equipment_id(
        player.storage().storage_equipment().equipments().rbegin()->equipment_id());
    EXPECT_EQ(call<HeroEquipOutput>("UserData/HeroEquip", equipInput).contact().code(), 0);
    EXPECT_THAT(tutorialEventsAtLogin(), ElementsAre(EventList::FIRST_TIME_DRAW_HERO));

    HeroDrawInput drawInput;
    drawInput.mutable_data()->set_type(qorv::pb::entity::game::user_data::NEWBIE);
    call<HeroDrawNewOutput>("UserData/HeroDrawNew", drawInput);
    EXPECT_THAT(tutorialEventsAtLogin(), ElementsAre(EventList::FIRST_TIME_SET_FORMATION));

    HeroSwitchInput switchInput;
    switchInput.mutable_data()->set_selected_hero_id(player.storage().storage_hero().heroes(1).hero_id());
    switchInput.mutable_data()->set_position(1);
    EXPECT_EQ(call<HeroSwitchOutput>("UserData/HeroSwitch", switchInput).contact().code(), 0);
    EXPECT_THAT(tutorialEventsAtLogin(), ElementsAre(EventList::FIRST_TIME_OPEN_STORAGE));
}

/// Players who fill their formation with recruited heroes can win the whole first chapter without paying for attempts.
TEST_P(Campaign, FirstChapterCanBeFinishedOnFirstDay) {
    using namespace qorv::pb::entity::game::user_data;
    const auto& heroes = player.storage().storage_hero().heroes();
    const unsigned diamonds = sandbox::countItems(player, sandbox::kDiamond);
    for (unsigned id = kFirstLevel; id <= 21005; ++id) {
        if (id == 21003) {
            for (const auto type : {NEWBIE, WARRIOR, ELITE, KING}) {
                qorv::pb::contract::game::user_data::HeroDrawInput input;
                input.mutable_data()->set_type(type);
                call<qorv::pb::contract::game::user_data::HeroDrawNewOutput>("UserData/HeroDrawNew", input);
            }
        }
        auto& team = *player.mutable_formation()->mutable_queue();
        for (int slot = 0; slot < std::min(team.size(), heroes.size()); ++slot) team[slot] = heroes[slot].hero_id();
        challenge(id);
        ASSERT_TRUE(sandbox::isLevelWon(player, id)) << id;
    }
    EXPECT_GE(sandbox::countItems(player, sandbox::kDiamond), diamonds);
}

class CampaignAtLevel20 : public Campaign {
protected:
    CampaignAtLevel20() : Campaign(1001) {
        player.mutable_status()->set_level(20);
        player.mutable_status()->set_experience_to_levelup(100'000);
        player.mutable_status()->set_energy(500);
        sandbox::giveItems(player, sandbox::kDiamond, 1000);
        sandbox::levelUpHero(*player.mutable_storage()->mutable_storage_hero()->mutable_heroes(0), world.tables, 60);
    }
};

/// Each case is a team that an active player typically has on the given day, but without equipment.
TEST_F(CampaignAtLevel20, LaterChaptersNeedStrongerTeams) {
    const struct {
        const char* day;
        std::size_t heroes;
        unsigned level;
        bool winsSecond, winsThird;
    } cases[] = {
        {"first day", 4, 10, false, false}, {"first week", 6, 22, true, false}, {"third week", 8, 60, true, true}};
    for (const auto& [day, heroes, level, winsSecond, winsThird] : cases) {
        std::vector<unsigned> team{1001, 1002, 1003, 1004, 1005, 1006, 1007, 1008};
        team.resize(heroes);
        const auto isVictoryAt = [&, level = level](unsigned bossLevelId) {
            const auto& monsters = sandbox::findLevel(player, world.tables, bossLevelId).row->monster_class_id();
            const auto replay = fight(armyOf(createBotPlayer({20, "Ajax", level, 0, team, level}, world), world.tables),
                                      armyOfMonsters({monsters.begin(), monsters.end()}, world.tables), 1, 1);
            return replay.result().title() >= Result::VICTORY_S;
        };
        EXPECT_EQ(isVictoryAt(21009), winsSecond) << day;
        EXPECT_EQ(isVictoryAt(21013), winsThird) << day;
    }
}

TEST_F(CampaignAtLevel20, LevelsDropMatchingKeysForChests) {
    constexpr unsigned kFirstKey = 17010, kFirstChest = 17014, kChestTypes = 4;
    std::set<unsigned> droppedItemIds{kFirstKey};  // no level drops this key, but players can draw it after a battle
    for (const auto& row : world.tables.get<Table::All>().campaigns(0).all_level_informations())
        for (const auto& item : row.reward_stuff()) droppedItemIds.insert(item.item_class_id());
    for (unsigned chestType = 0; chestType < kChestTypes; ++chestType)
        EXPECT_EQ(droppedItemIds.contains(kFirstChest + chestType), droppedItemIds.contains(kFirstKey + chestType))
            << chestType;
    EXPECT_TRUE(droppedItemIds.contains(sandbox::kBookOfBattles));
}

TEST_F(CampaignAtLevel20, BossVictoryUnlocksNextChapter) {
    EXPECT_NE(challenge(21006).contact().code(), 0) << "the second chapter is still locked";
    for (unsigned id = kFirstLevel; id < 21005; ++id) challenge(id);
    const auto bossBattle = challenge(21005);
    const auto& events = bossBattle.events().events();
    EXPECT_EQ(std::count_if(events.begin(), events.end(),
                            [](auto& event) { return event.event() == EventList::NEXT_CHAPTER; }),
              1);
    EXPECT_EQ(challenge(21006).contact().code(), 0);
    EXPECT_EQ(challenge(21014).contact().code(), 0) << "the trial stage of the first chapter is unlocked too";
}

TEST_F(CampaignAtLevel20, ExtraAttemptsCostMoreEachTime) {
    const auto diamonds = [&] { return sandbox::countItems(player, sandbox::kDiamond); };
    challenge(kFirstLevel);
    level(kFirstLevel).set_times(10);
    EXPECT_NE(challenge(kFirstLevel).contact().code(), 0);
    const unsigned oldDiamonds = diamonds();
    EXPECT_EQ(challenge(kFirstLevel, true).contact().code(), 0);
    EXPECT_EQ(diamonds(), oldDiamonds - 20);
    LevelResetInput input;
    input.mutable_data()->set_level_class_id(kFirstLevel);
    EXPECT_EQ(call<LevelResetOutput>("Battle/LevelReset", input).contact().code(), 0);
    EXPECT_EQ(diamonds(), oldDiamonds - 20 - 40);
    EXPECT_EQ(challenge(kFirstLevel).contact().code(), 0);

    now += 24 * 60 * 60;
    const unsigned diamondsBeforeMidnight = diamonds();
    EXPECT_EQ(call<LevelResetOutput>("Battle/LevelReset", input).contact().code(), 0);
    EXPECT_EQ(diamonds(), diamondsBeforeMidnight) << "a reset is free if the new day has already reset the attempts";
    EXPECT_EQ(challenge(kFirstLevel).contact().code(), 0);
    EXPECT_EQ(level(kFirstLevel).times(), 1u) << "the number of attempts is reset daily";
    EXPECT_EQ(level(kFirstLevel).reset_times(), 0u);
}

TEST_F(CampaignAtLevel20, SweepsGiveSameRewardsAsBattles) {
    ASSERT_EQ(sandbox::countItems(player, sandbox::kSweepToken), 5u);
    EXPECT_NE(sweep(kFirstLevel, 1).contact().code(), 0) << "sweeps require a three-star rating";
    challenge(kFirstLevel);
    ASSERT_EQ(level(kFirstLevel).rating(), 3u);
    const unsigned coins = sandbox::countItems(player, sandbox::kCoin), energy = player.status().energy();
    const auto sweepResponse = sweep(kFirstLevel, 4);
    ASSERT_EQ(sweepResponse.contact().code(), 0);
    EXPECT_EQ(sweepResponse.data().gain_coin(), 400u);
    EXPECT_EQ(sandbox::countItems(player, sandbox::kCoin), coins + 400);
    EXPECT_EQ(player.status().energy(), energy - 20);
    EXPECT_EQ(sweepResponse.data().lottery_items_size(), 3) << "identical items must be combined into one entry";
    EXPECT_EQ(level(kFirstLevel).times(), 5u);
    EXPECT_NE(sweep(kFirstLevel, 2).contact().code(), 0) << "only one sweep token is left";
}

TEST_F(CampaignAtLevel20, RepeatedSweepsDropEveryPossibleItem) {
    challenge(kFirstLevel);
    std::set<unsigned> receivedItemIds;
    for (int sweeps = 0; sweeps < 5; ++sweeps, ++now) {
        const auto sweepResponse = sweep(kFirstLevel, 1);
        for (const auto& item : sweepResponse.data().lottery_items()) receivedItemIds.insert(item.item_class_id());
    }
    EXPECT_EQ(receivedItemIds.size(), 3u);
}

TEST_F(CampaignAtLevel20, AllowsThreeBonusDrawsPerBattle) {
    challenge(kFirstLevel);
    const std::string batchNo = challenge(kFirstLevel).data().batch_no();
    const unsigned diamonds = sandbox::countItems(player, sandbox::kDiamond);
    EXPECT_FALSE(drawCard("other"));
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(drawCard(batchNo));
    EXPECT_LE(sandbox::countItems(player, sandbox::kDiamond), diamonds - 70 + 15);
    EXPECT_FALSE(drawCard(batchNo));
}

}  // namespace
