// Tests the sandbox server's accounts, players and saved state, which the tests of the client's screens depend on.
#include "Contract/Game/ShopData/ChargeOptionsInput.pb.h"
#include "Contract/Game/ShopData/ChargeOptionsOutput.pb.h"
#include "Contract/Game/UserData/DataSyncInput.pb.h"
#include "Contract/Game/UserData/DataSyncOutput.pb.h"
#include "Contract/Game/UserData/HeroEquipInput.pb.h"
#include "Contract/Game/UserData/HeroEquipOutput.pb.h"
#include "Contract/System/Passport/LoginInput.pb.h"
#include "Contract/System/Passport/LoginOutput.pb.h"
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "campaign_data/CampaignData.h"
#include "mission/MissionFlow.h"
#include "net/Client.h"
#include "net/contract/Heroes.h"
#include "sandbox/Payments.h"
#include "support/ClientData.h"
#include "support/Phone.h"
#include "support/World.h"

using namespace qorv::pb::contract::game::shop_data;
using namespace qorv::pb::contract::game::user_data;
using namespace qorv::pb::contract::system::passport;
using namespace qorv::pb::entity::game::user_data;
using qorv::campaign_data::CampaignData;
using qorv::pb::entity::game::event_data::EventList;
using qorv::user_data::PlayerData;
using sandbox::CallContext;
using support::server;

namespace {

constexpr const char* kEquip = "UserData/HeroEquip";

class World : public InWorld {
protected:
    /// Requests all data that the town displays.
    DataSyncOutput sync() {
        DataSyncInput input;
        for (int type = 1; type <= 256; type *= 2)
            input.mutable_data()->add_sync_type_list(DataSyncInputData::SyncType(type));
        return call<DataSyncOutput>("UserData/DataSync", input);
    }
};

TEST_F(World, RegeneratesEnergyAtConfiguredInterval) {
    const unsigned interval =
        world.tables.get<qorv::pb::entity::game::config::ConfigMisc>().player_energy_regenerate_seconds();
    ASSERT_GT(interval, 10u);
    sync();
    state->mutable_player()->mutable_status()->set_energy(47);
    const struct {
        unsigned seconds, energy, secondsLeft;
    } cases[] = {
        {interval - 1, 47, 1},
        {1, 48, interval},
        {2 * interval + 5, 50, interval},
        {5, 50, interval},
    };
    for (const auto& testCase : cases) {
        now += testCase.seconds;
        const auto info = sync().result().player_info();
        EXPECT_EQ(info.current_energy(), testCase.energy);
        EXPECT_EQ(info.player_energy_next_sync_seconds(), testCase.secondsLeft);
    }
}

TEST_F(World, DataSyncProvidesCountsShownInTown) {
    now += 100;
    const DataSyncOutput response = sync();
    EXPECT_EQ(response.result().diamond_info().current_diamond(), 50u);
    EXPECT_EQ(response.result().message_info().message_count_system(), 3u);
    EXPECT_EQ(response.result().online_reward_info().remaining_second(), 200u);
    EXPECT_EQ(response.result().daily_task_bonus_count(), 1u) << "the login quest alone unlocks one treasure chest";
    EXPECT_EQ(response.result().todo_items_count(), 6u)
        << "three markets and three trials; the other activities are still locked";
    state->set_merchant_leaves_at(now);
    EXPECT_EQ(sync().result().todo_items_count(), 5u) << "a market doesn't count after its merchant has left";
}

TEST_F(World, CreditsEachPaidOrderOnce) {
    const auto chargeOptions = [&] {
        return call<ChargeOptionsOutput>("Payment/ChargeOptions", ChargeOptionsInput()).data();
    };
    const auto syncOrder = [&](const char* order) {
        DataSyncInput input;
        input.mutable_data()->add_sync_type_list(DataSyncInputData::ORDER_INFO);
        if (order) input.mutable_data()->add_order_info_list()->set_order_id(order);
        return call<DataSyncOutput>("UserData/DataSync", input);
    };
    const std::string ownedByPlayer =
        " server_id: 1 player_id: " + std::to_string(state->player().status().player_id());
    for (const std::string& order :
         {"'a' state: OPEN pay_id: 2002" + ownedByPlayer, "'a' state: PAID" + ownedByPlayer,
          "'b' state: PAID pay_id: 2002" + ownedByPlayer, "'card' state: PAID pay_id: 2001" + ownedByPlayer,
          "'open' state: OPEN pay_id: 2002" + ownedByPlayer, "'left' state: GIVEN_UP pay_id: 2002" + ownedByPlayer,
          "'no such offer' state: PAID pay_id: 7" + ownedByPlayer, std::string("'gift' state: PAID pay_id: 2007"),
          std::string("'of another' state: PAID pay_id: 2007 server_id: 1 player_id: 7")})
        ASSERT_TRUE(sandbox::handlePaymentNotification(world, "order_id: " + order));
    EXPECT_FALSE(sandbox::handlePaymentNotification(world, "order_id: 'a' state: LOST"));

    const auto& status = state->player().status();
    EXPECT_TRUE(chargeOptions().items(1).is_buy_once());
    EXPECT_EQ(chargeOptions().items(0).left_days(), 0u);
    const struct {
        const char* order;
        OrderStat stat;
        unsigned diamonds, charged, vip;
    } cases[] = {{"a", SUCCESS, 50 + 120, 60, 1},         {"a", SUCCESS, 50 + 120, 60, 1},
                 {"b", SUCCESS, 170 + 66, 120, 1},        {"card", SUCCESS, 236 + 300, 420, 2},
                 {"open", FAILED, 536, 420, 2},           {"left", INVALID, 536, 420, 2},
                 {"no such offer", INVALID, 536, 420, 2}, {"of another", INVALID, 536, 420, 2},
                 {"unknown", INVALID, 536, 420, 2},       {"gift", SUCCESS, 536 + 12180, 10400, 6}};
    for (const auto& [order, stat, diamonds, charged, vip] : cases) {
        const DataSyncOutput response = syncOrder(order);
        ASSERT_EQ(response.result().order_info_size(), 1) << order;
        EXPECT_EQ(response.result().order_info(0).order_stat(), stat) << order;
        EXPECT_EQ(sandbox::countItems(state->player(), sandbox::kDiamond), diamonds) << order;
        EXPECT_EQ(status.charged_diamond(), charged) << order;
        EXPECT_EQ(status.vip_level(), vip) << order;
    }
    EXPECT_EQ(state->player().storage().storage_hero().heroes_size(), 2) << "only the first top-up gives a hero";
    EXPECT_FALSE(chargeOptions().items(1).is_buy_once());
    EXPECT_EQ(chargeOptions().items(0).left_days(), 31u);

    // The client's first request after the game starts contains no order IDs. The server must then return all orders
    // credited since the last login, and return them again if the client repeats the request.
    now += 10;
    world.createToken(*account);
    EXPECT_EQ(syncOrder(nullptr).result().order_info_size(), 0)
        << "orders credited before the last login must not be reported again";
    ASSERT_TRUE(sandbox::handlePaymentNotification(world, "order_id: 'open' state: PAID"));
    for (int round = 0; round < 2; ++round) {
        const DataSyncOutput response = syncOrder(nullptr);
        ASSERT_EQ(response.result().order_info_size(), 1);
        EXPECT_EQ(response.result().order_info(0).order_id(), "open");
        EXPECT_EQ(sandbox::countItems(state->player(), sandbox::kDiamond), 12716u + 66);
    }
}

TEST_F(World, LoginIdentifiesChannelAccountsById) {
    LoginInput input;
    *input.mutable_user() = account->data();
    input.mutable_user()->set_user_name("channel user");
    EXPECT_EQ(call<LoginOutput>("Passport/Login", input).data().account().user_id(), account->data().user_id());
    input.mutable_user()->set_password("other");
    EXPECT_EQ(call<LoginOutput>("Passport/Login", input).contact().code(), sandbox::kWrongPassword);
}

TEST_F(World, RefusedRequestLeavesPlayerUnchanged) {
    world.registerHandler<HeroEquipInput, HeroEquipOutput>(kEquip, [](CallContext& context, const auto&, auto& output) {
        EXPECT_TRUE(sandbox::removeItems(*context.player, sandbox::kDiamond, 20));
        if (!sandbox::removeItems(*context.player, sandbox::kDiamond, 40))
            context.fail(output, sandbox::kInvalidRequest, "钻石不足 || Not enough diamonds");
    });
    const auto response = call<HeroEquipOutput>(kEquip, HeroEquipInput());
    EXPECT_EQ(response.contact().text(), "Not enough diamonds.");
    EXPECT_EQ(sandbox::countItems(state->player(), sandbox::kDiamond), 50u);
}

// --- Changes sent to the client

Player playerFrom(const char* text) {
    auto player = support::parseText<Player>(text);
    sandbox::fillRequiredFields(player);
    return player;
}

/// Sends a request whose handler applies `change` to the player. Then applies the response's events to the client's
/// data.
void applyChange(const std::function<void(Player&)>& change) {
    server().setHandler<HeroEquipInput, HeroEquipOutput>(
        kEquip, [change](CallContext& context, const auto&, auto&) { change(*context.player); });
    qorv::net::Client::instance()->invoke(std::make_shared<qorv::net::remote_api::contract::game::user_data::HeroEquip>(
        [](const auto& call) { qorv::mission::MissionFlow::instance().putMissionsWithEventList(call.events(), false); },
        1, 1, false));
    support::waitUntilIdle();
}

using WorldAndClient = Phone;

TEST_F(WorldAndClient, ResponseEventsUpdateAllClientData) {
    const Player oldPlayer = playerFrom(R"(
        status { player_id: 1 name: "old" level: 4 energy: 7 max_energy: 9 }
        formation { queue: [1, 2, 0] }
        storage {
            storage_hero { heroes { hero_id: 1 hero_class_id: 1001 equipped_weapon_id: 3 } heroes { hero_id: 2 hero_class_id: 1002 } }
            storage_skill { acquired_skills { skill_id: 1 skill_class_id: 4001 } hidden_skills { skill_id: 2 skill_class_id: 4002 } }
            storage_equipment { equipments { equipment_id: 3 equipment_class_id: 2001 } }
            storage_item { items { item_class_id: 17001 quantity: 5 } items { item_class_id: 17005 quantity: 1 } }
            storage_hero_soul { hero_souls { hero_class_id: 1003 quantity: 4 } }
            storage_skill_fragment { skill_fragments { skill_class_id: 4004 quantity: 3 section: 1 } }
            storage_equip_fragment { equip_fragments { equipment_class_id: 2002 quantity: 6 } } }
        soul_stars { type: HEALTH level: 2 }
        campaign { campaign_class_id: 20001 chapters { chapter_class_id: 1 state: NORMAL levels { level_class_id: 11 state: NORMAL } } })");
    const Player newPlayer = playerFrom(R"(
        status { player_id: 1 name: "old" level: 5 energy: 7 max_energy: 9 title: "new" }
        formation { queue: [3, 1, 0, 0] }
        storage {
            storage_hero { heroes { hero_id: 1 hero_class_id: 1001 equipped_weapon_id: 4 level: 6 } heroes { hero_id: 3 hero_class_id: 1003 } }
            storage_skill { acquired_skills { skill_id: 1 skill_class_id: 4001 level: 2 } acquired_skills { skill_id: 5 skill_class_id: 4003 } }
            storage_equipment { equipments { equipment_id: 4 equipment_class_id: 2002 } }
            storage_item { items { item_class_id: 17001 quantity: 1 } items { item_class_id: 17002 quantity: 2 } }
            storage_hero_soul { hero_souls { hero_class_id: 1003 quantity: 1 } hero_souls { hero_class_id: 1004 quantity: 8 } }
            storage_skill_fragment { skill_fragments { skill_class_id: 4005 quantity: 2 section: 2 } }
            storage_equip_fragment { equip_fragments { equipment_class_id: 2002 quantity: 7 } } }
        soul_stars { type: HEALTH level: 3 }
        campaign { campaign_class_id: 20001
            chapters { chapter_class_id: 1 state: NORMAL levels { level_class_id: 11 state: NORMAL rating: 3 } levels { level_class_id: 12 state: NORMAL } }
            chapters { chapter_class_id: 2 state: NORMAL levels { level_class_id: 21 state: NORMAL } } })");
    server().updateWorld([&](sandbox::World& world) {
        *world.findPlayer(*world.findAccount("tester"), 1)->mutable_player() = oldPlayer;
    });
    PlayerData::instance().setPlayer(newPlayer);
    CampaignData::put(newPlayer.campaign());
    const std::string expectedData = describeClientData();
    PlayerData::instance().setPlayer(oldPlayer);
    CampaignData::put(oldPlayer.campaign());
    ASSERT_NE(describeClientData(), expectedData);

    applyChange([&](Player& player) { player = newPlayer; });
    EXPECT_EQ(describeClientData(), expectedData);
    CampaignData& campaign = CampaignData::get(20001);
    EXPECT_TRUE(campaign.chapterForClassId(2));
    EXPECT_EQ(campaign.chapterForClassId(1)->levelForClassId(11)->rating, 3u);
    EXPECT_TRUE(campaign.chapterForClassId(1)->levelForClassId(12));

    applyChange([](Player& player) { sandbox::findHero(player, 1)->clear_equipped_weapon_id(); });
    EXPECT_EQ(PlayerData::instance().heroForId(1)->message().equipped_weapon_id(), 0u)
        << "a cleared field must also be cleared in the client";
}

TEST_F(WorldAndClient, ExpiredLoginSendsReloginEvent) {
    server().updateWorld([](sandbox::World& world) { world.findAccount("tester")->clear_login(); });
    bool isReported = false;
    qorv::net::Client::instance()->invoke(std::make_shared<qorv::net::remote_api::contract::game::user_data::HeroEquip>(
        [&](const auto& call) {
            EXPECT_EQ(call.error().message(), "登录已过期。");
            ASSERT_EQ(call.events().events_size(), 1);
            EXPECT_EQ(call.events().events(0).event(), EventList::RELOGIN);
            isReported = true;
        },
        1, 1, false));
    support::waitUntilIdle();
    EXPECT_TRUE(isReported);
}

TEST(SavedWorld, RestoresPlayersAndSetsDamagedFileAside) {
    const std::filesystem::path folder = support::createTemporaryFolder("world");
    const sandbox::Options options{.savedWorldPath = folder / "world"};
    const auto playerNames = [&] {
        std::vector<std::string> names;
        sandbox::Server server(options);
        server.updateWorld([&](sandbox::World& world) {
            for (const auto& account : world.state.accounts())
                for (const auto& state : account.players()) names.push_back(state.player().status().name());
        });
        return names;
    };
    EXPECT_TRUE(playerNames().empty());
    {
        sandbox::Server server(options);
        server.updateWorld([](sandbox::World& world) { world.addPlayer(world.addAccount("", ""), 1, 1001, "伊阿宋"); });
        std::ofstream(folder / "world.new") << "a save that was killed";
        EXPECT_THAT(playerNames(), testing::ElementsAre("伊阿宋"))
            << "changes must be saved while the server is still running";
    }
    std::ofstream(folder / "world") << "damaged";
    EXPECT_TRUE(playerNames().empty());
    EXPECT_TRUE(std::filesystem::exists(folder / "world.damaged"));
    std::filesystem::remove_all(folder);
}

}  // namespace
