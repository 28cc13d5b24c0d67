// Tests that the servers do what the game's texts and tables promise. Each case performs the action that a text
// describes, and checks what the player receives.
#include "Contract/Game/Activity/BloodBattleEnterOutput.pb.h"
#include "Contract/Game/Activity/SoulSacrificeOutput.pb.h"
#include "Contract/Game/BattleData/ArenaRankOutput.pb.h"
#include "Contract/Game/Friendship/FellowListOutput.pb.h"
#include "Contract/Game/Friendship/FriendFindOutput.pb.h"
#include "Contract/Game/UserData/DailyTaskOutput.pb.h"
#include "Contract/Game/UserData/DataSyncOutput.pb.h"
#include "Contract/Game/UserData/HeroDevelopOutput.pb.h"
#include "Contract/Game/UserData/ItemUseOutput.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "Entity/Game/ShopData/RedeemItem.pb.h"
#include "sandbox/ActivityStates.h"
#include "sandbox/Bots.h"
#include "sandbox/Growth.h"
#include "sandbox/Payments.h"
#include "support/World.h"

using namespace qorv::pb::contract::game;
using namespace qorv::pb::entity::game::market_data;
using google::protobuf::Message;
using qorv::pb::entity::game::battle_data::ArenaRankRecord;
using qorv::pb::entity::game::event_data::EventList;
using qorv::pb::entity::game::shop_data::RedeemItem;

namespace {

constexpr unsigned kWine = 17007, kDrum = 17008, kSummons = 17043, kWhetstone = 17044;

class Promises : public InWorld {
protected:
    /// Replaces the current player with a new one who has just entered the game.
    void startAsNewPlayer() {
        account = &world.addAccount("", "");
        state = &world.addPlayer(*account, 1, 1001, "Ajax" + std::to_string(world.state.accounts_size()));
        sendRequest("game/Enter");
    }
    template <class Output = Message>
    std::unique_ptr<Output> sendRequest(const std::string& path, const std::string& text = "") {
        return std::unique_ptr<Output>(static_cast<Output*>(::sendRequest(context(), path, text).release()));
    }
    sandbox::CallContext context() { return {world, 1, account, state, &player()}; }
    sandbox::Player& player() { return *state->mutable_player(); }
    auto& status() { return *player().mutable_status(); }
    unsigned count(unsigned item) { return sandbox::countItems(player(), item); }

    void nextDay() { now += 24 * 60 * 60; }
    void topUp(unsigned payId) {
        const std::string order = "order_id: '" + std::to_string(world.state.orders_size()) + "'";
        ASSERT_TRUE(sandbox::handlePaymentNotification(world, order + " state: PAID pay_id: " + std::to_string(payId)));
        sendRequest("UserData/DataSync", "data { sync_type_list: ORDER_INFO order_info_list { " + order + " } }");
    }
    std::string use(unsigned item, unsigned count) {
        sandbox::giveItems(player(), item, count);
        return sendRequest<user_data::ItemUseOutput>(
                   "UserData/ItemUse",
                   "data { item_class_no: " + std::to_string(item) + " count: " + std::to_string(count) + " }")
            ->contact()
            .text();
    }
    void claimTimedRewards(unsigned count) {
        for (unsigned time = 0; time < count; ++time) {
            now = std::max(now, state->online_reward().ready_at());
            sendRequest("UserData/OnlineRewardGet", "data { order_no: 0 }");
        }
    }
    /// Gives the player a piece of equipment of this level, one whetstone and 1000 coins, and upgrades the piece.
    /// Returns the remaining coins.
    unsigned upgradeFrom(unsigned level) {
        auto& piece = sandbox::giveEquipment(player(), world.tables, 2006);
        sandbox::setEquipmentLevel(piece, world.tables, level);
        status().set_level(20);
        sandbox::giveItems(player(), kWhetstone, 1);
        EXPECT_TRUE(sandbox::removeItems(player(), sandbox::kCoin, count(sandbox::kCoin) - 1000));
        sendRequest("UserData/EquipmentUpgrade",
                    "equipment_info { equipment_id: " + std::to_string(piece.equipment_id()) + " }");
        return count(sandbox::kCoin);
    }
    unsigned questProgress(unsigned number) {
        const auto response = sendRequest<user_data::DailyTaskOutput>("UserData/DailyTask");
        return response->data().daily_task_items(int(number) - 1).complete_times();
    }
    unsigned levelsToBonus(unsigned level, unsigned highestLevelToday) {
        sendRequest("BloodBattle/Enter");
        auto& status = *state->mutable_blood_battle()->mutable_status();
        status.set_current_level(level);
        status.set_max_reached_level(highestLevelToday);
        return sendRequest<activity::BloodBattleEnterOutput>("BloodBattle/Enter")
            ->data()
            .status_data()
            .level_to_gain_bonus();
    }
    /// Trains the hero. Returns the sum of the proposed attribute changes.
    int train() {
        const auto response = sendRequest<user_data::HeroDevelopOutput>("UserData/HeroDevelop",
                                                                        "data { hero_id: 1 develop_type: COMMON_ONE }");
        int gain = 0;
        for (const auto& change : response->data().modifier_changes()) gain += change.delta_value();
        return gain;
    }
    unsigned countReadyChests() {
        return sendRequest<user_data::DataSyncOutput>("UserData/DataSync", "data { sync_type_list: DAILY_TASK }")
            ->result()
            .daily_task_bonus_count();
    }
    /// Opens the gift packages of this class that the player has received by mail.
    void openMailPackage(unsigned item) {
        for (const auto& mail : state->mails())
            if (mail.unknown_id() == item)
                sendRequest("UserData/PackageOpen",
                            "data { misc_class_id: " + std::to_string(mail.message_id()) + " }");
    }
    unsigned countPlayersFound(const std::string& name) {
        const auto response =
            sendRequest<friendship::FriendFindOutput>("Friendship/Find", "data { criteria: '" + name + "' }");
        return unsigned(response->candidates_size());
    }
    unsigned countEnemiesAt(unsigned level) {
        status().set_level(level);
        return unsigned(sendRequest<friendship::FellowListOutput>("Friendship/FellowList")->enemies_size());
    }
};

TEST_F(Promises, PlayerGetsWhatGameTextsPromise) {
    const struct {
        const char* promise;
        std::function<unsigned()> fulfilPromise;  // performs the described action and returns what the player receives
        unsigned expected;
    } promises[] = {
        {"VIP 6: Holy Wine: 8 a day", [&] { return topUp(2006), use(kWine, 8), status().holy_water_consumed_times(); },
         8},
        {"VIP 6: War Drum: 8 a day", [&] { return topUp(2006), use(kDrum, 8), status().drum_consumed_times(); }, 8},
        {"VIP 6: Holy Wine: 8 a day, also on later days",
         [&] { return status().set_vip_level(6), nextDay(), use(kWine, 8), status().holy_water_consumed_times(); }, 8},
        {"Rank 61 earns a reward once a day",
         [&] {
             for (int visit = 0; visit < 3; ++visit) {
                 sendRequest("Battle/ArenaRank");
                 if (visit == 0) nextDay();
             }
             return count(18061);
         },
         1},
        {"Rank 62 earns a reward each day, even if the player doesn't open the arena",
         [&] {
             return sendRequest("Battle/ArenaRank"), nextDay(), countReadyChests(), nextDay(), countReadyChests(),
                    count(18062);
         },
         2},
        {"Whetstone: saves 400 coins", [&] { return upgradeFrom(3); }, 1000 - 519 + 400},
        {"Whetstone: not used for upgrades that cost less than 400 coins",
         [&] { return upgradeFrom(2), count(kWhetstone); }, 1},
        {"Claim a timed reward: available again on the next day",
         [&] { return claimTimedRewards(5), nextDay(), countReadyChests(), claimTimedRewards(1), questProgress(2); },
         1},
        {"Timed rewards: unclaimed ones remain available on the next day",
         [&] { return claimTimedRewards(2), nextDay(), countReadyChests(), state->online_reward().left_times(); }, 3},
        {"To reward: 5", [&] { return levelsToBonus(1, 1); }, 5},
        {"To reward: 6, because today's earlier rewards can't be earned again", [&] { return levelsToBonus(5, 7); }, 6},
        {"Training makes your first hero stronger",
         [&] {
             unsigned strongerCount = 0;
             for (int player = 0; player < 20; ++player) startAsNewPlayer(), ++now, strongerCount += train() > 0;
             return strongerCount;
         },
         20},
        {"Use an item: a Book of Battles",
         [&] {
             sendRequest("UserData/HeroExpItemUse", "data { records { item_class_no: 17051 count: 1 hero_id: 1 } }");
             return questProgress(14);
         },
         1},
        {"Use an item, Recruit a hero: a Summons counts for both quests",
         [&] {
             sandbox::giveItems(player(), kSummons, 1);
             sendRequest("UserData/DrawCardUseNew", "data { misc_class_id: 17043 }");
             return questProgress(14) + 10 * questProgress(10);
         },
         11},
        {"Play Lucky Cards", [&] { return sendRequest("Activity/CardLottery"), questProgress(15); }, 1},
        {"A treasure box is ready", [&] { return countReadyChests(); }, 1},
        {"Log in: also completed at midnight if the player is still online",
         [&] { return sendRequest("Activity/CardLottery"), nextDay(), countReadyChests() + 10 * questProgress(1); },
         11},
        {"Hector is an enemy once the arena is unlocked", [&] { return countEnemiesAt(8); }, 2},
        {"Hector is no enemy before the arena is unlocked", [&] { return countEnemiesAt(7); }, 1},
        {"You have received 1 golden chest: the mail also contains its key",
         [&] { return openMailPackage(17014), count(17014) + 10 * count(17010); }, 11},
        {"Enter a name: Hector", [&] { return countPlayersFound("Hector"); }, 1},
        {"Enter a name: Cassandra", [&] { return countPlayersFound("Cassandra"); }, 1},
        {"You need a Golden Key", [&] { return unsigned(use(17014, 1).find("Golden Key") != std::string::npos); }, 1},
    };
    for (const auto& [promise, fulfilPromise, expected] : promises) {
        startAsNewPlayer();
        EXPECT_EQ(fulfilPromise(), expected) << promise;
    }
}

TEST_F(Promises, HectorIsListedForRevengeAtEachRank) {
    startAsNewPlayer();
    sendRequest("Battle/ArenaRank");
    auto& rankedPlayerIds = *world.state.mutable_ladders(0)->mutable_player_ids();
    const unsigned replacedBotId = sandbox::rankedBots()[59 * 200 / 60].playerId;
    for (const int rank : {61, 60, 30, 1}) {
        SCOPED_TRACE(rank);
        rankedPlayerIds.SwapElements(
            int(std::find(rankedPlayerIds.begin(), rankedPlayerIds.end(), status().player_id()) -
                rankedPlayerIds.begin()),
            rank - 1);
        std::replace(rankedPlayerIds.begin(), rankedPlayerIds.end(), sandbox::kHectorId,
                     replacedBotId);  // removes Hector from the ranking, as in worlds saved by old versions
        const auto response = sendRequest<battle_data::ArenaRankOutput>("Battle/ArenaRank");
        const auto& opponents = response->ranks().records_relative();
        const auto* const hector = sandbox::find(opponents, &ArenaRankRecord::player_id, sandbox::kHectorId);
        ASSERT_TRUE(hector);
        EXPECT_EQ(hector->button_type(), ArenaRankRecord::REVENGE);
        EXPECT_TRUE(std::is_sorted(opponents.begin(), opponents.end(),
                                   [](const auto& a, const auto& b) { return a.rank() < b.rank(); }));
    }
}

TEST_F(Promises, MarketsSellListedGoodsForValidCurrencies) {
    std::set<unsigned> arenaItemIds;
    for (const int type : {NormalMarket, BlackMarket, WanderMarket, ArenaMarket})
        for (unsigned resets = 0; resets < 2; ++resets) {
            sandbox::createMarket(context(), type);
            for (auto& marketState : *state->mutable_markets()) marketState.set_reset_count(resets);
            const Market market = sandbox::createMarket(context(), type);
            for (const auto& product : market.products()) {
                EXPECT_NE(product.currency_type(), qorv::pb::entity::common::MONEY) << product.name();
                if (type == ArenaMarket) arenaItemIds.insert(product.item_class_id());
            }
        }
    std::set<unsigned> redeemItemIds;
    for (const auto& row : world.tables.get<RedeemItem::All>().items()) redeemItemIds.insert(row.item_class_id());
    EXPECT_EQ(redeemItemIds, arenaItemIds) << "the client's table of arena goods must match the market";
}

// The third sacrifice awards a piece of equipment. The response must contain its ID, so that the client can show its
// details.
TEST_F(Promises, ThirdSacrificeReportsIdOfNewEquipment) {
    startAsNewPlayer();
    for (int i = 0; i < 2; ++i) sendRequest("Activity/SoulSacrifice");
    const auto response = sendRequest<activity::SoulSacrificeOutput>("Activity/SoulSacrifice");
    const auto& equipment = response->data().bonus_items(0);
    ASSERT_EQ(equipment.looted_type(), qorv::pb::entity::common::EQUIPMENT);
    EXPECT_NE(equipment.item_id(), 0u);
}

TEST_F(Promises, SeveralLevelUpsAreReportedInOneEvent) {
    EventList events;
    sandbox::giveExperience(player(), world.tables, 100 + 200 + 300 + 400 + 500, events);
    const auto& levelUp = events.events(0);
    EXPECT_EQ(levelUp.event(), EventList::PLAYER_LEVEL_UP);
    ASSERT_EQ(levelUp.player_upgrade().items_size(), 2);
    EXPECT_EQ(levelUp.player_upgrade().items(0).quantity(), 200u * (2 + 3 + 4 + 5 + 6));
    EXPECT_EQ(levelUp.player_upgrade().items(1).quantity(), 5u * 5);
    EXPECT_EQ(levelUp.player_upgrade().formation_length(), 4u);
    for (int i = 1; i < events.events_size(); ++i) EXPECT_EQ(events.events(i).event(), EventList::FEATURE_ACTIVE);
    EXPECT_EQ(events.events_size(), 1 + 9);

    sandbox::giveExperience(player(), world.tables, 1'000'000, events);
    EXPECT_EQ(status().level(), 100u);
    EXPECT_EQ(status().experience(), status().experience_to_levelup())
        << "excess experience is lost at the highest level";
}

}  // namespace
