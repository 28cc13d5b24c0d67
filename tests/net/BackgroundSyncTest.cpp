// Tests the background data sync: what it requests, how often, and where it stores the results.
#include "Contract/Game/UserData/DataSyncInput.pb.h"
#include "Contract/Game/UserData/DataSyncOutput.pb.h"
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "channel/Script.h"
#include "engine/Director.h"
#include "global_data/AccountManager.h"
#include "global_data/MessageStorage.h"
#include "global_data/PlayerStorage.h"
#include "net/BackgroundSyncClient.h"
#include "net/Client.h"
#include "net/contract/Server.h"
#include "sandbox/Operations.h"
#include "support/Phone.h"
#include "third_party_platform/AnySdkPlatformSdk.h"
#include "user_data/OnlineRewardData.h"
#include "user_data/PlayerData.h"
#include "utility/Session.h"

namespace {

using qorv::net::BackgroundSyncClient;
using qorv::net::remote_api::contract::game::server::GetNewsboard;
using qorv::pb::contract::game::user_data::DataSyncInput;
using qorv::pb::contract::game::user_data::DataSyncOutput;
using qorv::user_data::PlayerData;
using support::server;
using support::waitUntilIdle;
using testing::ElementsAre;

constexpr const char* kSync = "UserData/DataSync";
constexpr std::uint32_t kTown = 0x1cf, kStatus = 0x3, kNews = 0x20, kOrders = 0x100;

struct Listener : BackgroundSyncClient::Delegate {
    void onDataSynchronized(const BackgroundSyncClient::Answer&) override {
        ++told;
        if (then) then();
    }
    int told = 0;
    std::function<void()> then;
};

class BackgroundSync : public Phone {
protected:
    BackgroundSync() {
        qorv::pb::entity::game::config::ConfigMisc config;
        auto& intervals = *config.mutable_data_sync_config();
        intervals.set_player_info_interval(30);
        intervals.set_diamond_info_interval(60);
        intervals.set_message_info_interval(60);
        intervals.set_online_reward_info_interval(20);
        intervals.set_news_list_interval(3);
        intervals.set_order_info_interval(10);
        sandbox::fillRequiredFields(config);
        write("package/zh/configuration/game_config.bin", config.SerializeAsString());
        server().changePlayer([](auto& state) { PlayerData::instance().setPlayer(state.player()); });
    }

    /// Advances the game time, then waits for pending responses.
    void pass(double seconds) {
        engine::Director::instance().step(seconds);
        waitUntilIdle();
    }
    std::vector<int> lastTypes() const {
        const auto input = server().lastRequest<DataSyncInput>(kSync);
        return {input.data().sync_type_list().begin(), input.data().sync_type_list().end()};
    }
    std::size_t syncs() const { return server().countRequests(kSync); }

    BackgroundSyncClient& client = *BackgroundSyncClient::instance();
    Listener town, status;
};

TEST_F(BackgroundSync, SyncsAtShortestRequestedInterval) {
    client.addDelegateForBitmask(&town, kTown);
    waitUntilIdle();
    EXPECT_EQ(syncs(), 1u);
    EXPECT_THAT(lastTypes(), ElementsAre(1, 2, 4, 8, 64, 128, 256));
    pass(9.9);
    EXPECT_EQ(syncs(), 1u);
    pass(0.2);
    EXPECT_EQ(syncs(), 2u);
    EXPECT_EQ(town.told, 2);

    // Adding the same listener again with another bitmask replaces its previous entry and requests the data
    // immediately.
    client.addDelegateForBitmask(&town, kStatus);
    waitUntilIdle();
    EXPECT_THAT(lastTypes(), ElementsAre(1, 2));
    EXPECT_EQ(town.told, 3);
    pass(29);
    EXPECT_EQ(syncs(), 3u);

    client.addDelegateForBitmask(&status, kNews);  // the interval for news is 3 s, but the minimum is 5 s
    waitUntilIdle();
    pass(4.9);
    EXPECT_EQ(syncs(), 4u);
    pass(0.2);
    EXPECT_EQ(syncs(), 5u);

    client.removeDelegate(&town);
    client.removeDelegate(&status);
    pass(1000);
    EXPECT_EQ(syncs(), 5u);
}

TEST_F(BackgroundSync, ListenerAddedDuringSyncTriggersNextSync) {
    server().holdResponses(kSync);
    client.addDelegateForBitmask(&town, kStatus);
    client.addDelegateForBitmask(&status, kNews);
    server().releaseResponses(kSync);
    waitUntilIdle();
    EXPECT_EQ(syncs(), 1u);
    pass(0.02);
    EXPECT_EQ(syncs(), 2u);
    EXPECT_THAT(lastTypes(), ElementsAre(1, 2, 32));
    client.removeDelegate(&town);
    client.removeDelegate(&status);
}

TEST_F(BackgroundSync, StoresEachPartOfResponse) {
    DataSyncOutput output;
    auto& data = *output.mutable_result();
    data.mutable_player_info()->set_current_energy(17);
    data.mutable_player_info()->set_player_energy_next_sync_seconds(0);
    data.mutable_diamond_info()->set_current_diamond(99);
    data.mutable_message_info()->set_message_count_system(1);
    data.mutable_message_info()->set_message_count_reward(2);
    data.mutable_message_info()->set_message_count_friend(4);
    data.mutable_online_reward_info()->set_total_second(300);
    data.mutable_online_reward_info()->set_remaining_second(120);
    data.mutable_online_reward_info()->set_reward_left_times(3);
    server().setNextResponse(kSync, output);
    client.addDelegateForBitmask(&town, kTown);
    waitUntilIdle();
    EXPECT_EQ(PlayerData::instance().status().energy(), 17u);
    EXPECT_EQ(PlayerData::instance().energy().value_, 17u);
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(17002), 99u);
    EXPECT_EQ(qorv::global_data::MessageStorage::instance().newMessageCount_, 7u);
    EXPECT_EQ(qorv::user_data::OnlineRewardData::instance().remainingSecond(), 120);
    client.removeDelegate(&town);
}

TEST_F(BackgroundSync, DiscardsStaleDiamondCountAndSyncsAgain) {
    DataSyncOutput before;
    before.mutable_result()->mutable_diamond_info()->set_current_diamond(99);
    server().holdResponses(kSync);
    server().setNextResponse(kSync, before);
    client.addDelegateForBitmask(&town, kStatus);
    int answers = 0;
    qorv::net::Client::instance()->invoke(
        std::make_shared<GetNewsboard>([&](const qorv::net::remote_api::Contract&) { ++answers; }));
    ASSERT_TRUE(support::repeatUntil([] { engine::Director::instance().step(0); }, [&] { return answers != 0; }));
    PlayerData::instance().setItemQuantityForClassId(17002, 40);
    server().changePlayer([](auto& state) { sandbox::giveItems(*state.mutable_player(), 17002, 7); });
    server().releaseResponses(kSync);
    waitUntilIdle();
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(17002), 40u);
    pass(0.02);
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(17002), 57u);
    client.removeDelegate(&town);
}

TEST_F(BackgroundSync, RefreshesDiamondsIfTopUpOverlapsAnotherRequest) {
    DataSyncOutput credited;
    auto& event = *credited.mutable_events()->add_events();
    event.set_event(qorv::pb::entity::game::event_data::EventList::DIFF_DATA);
    event.mutable_diff()->set_type(qorv::pb::entity::game::common::Diff::PLAYER_STORAGE_MISC);
    auto& diamonds = *event.mutable_diff()->mutable_misc();
    diamonds.set_method(qorv::pb::entity::game::common::Diff::REPLACE);
    diamonds.set_misc_class_id(17002);
    diamonds.set_quantity(350);
    server().holdResponses(kSync);
    server().setNextResponse(kSync, credited);
    client.addDelegateForBitmask(&town, kOrders);
    int answers = 0;
    qorv::net::Client::instance()->invoke(
        std::make_shared<GetNewsboard>([&](const qorv::net::remote_api::Contract&) { ++answers; }));
    ASSERT_TRUE(support::repeatUntil([] { engine::Director::instance().step(0); }, [&] { return answers != 0; }));
    server().releaseResponses(kSync);
    waitUntilIdle();
    pass(0.02);
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(17002), 50u)
        << "the next sync must replace the outdated 350";
    pass(10);
    EXPECT_THAT(lastTypes(), testing::IsEmpty()) << "no orders are open, and the number of diamonds is up to date";
    client.removeDelegate(&town);
}

TEST_F(BackgroundSync, ListenersCanBeChangedDuringNotification) {
    Listener late;
    town.then = [&] {
        client.removeDelegate(&status);
        client.addDelegateForBitmask(&late, kNews);
    };
    server().holdResponses(kSync);
    client.addDelegateForBitmask(&town, kStatus);
    client.addDelegateForBitmask(&status, kStatus);
    server().releaseResponses(kSync);
    waitUntilIdle();
    EXPECT_EQ(town.told, 1);
    EXPECT_EQ(status.told, 0);
    EXPECT_EQ(late.told, 0);
    client.removeDelegate(&town);
    client.removeDelegate(&late);
}

TEST_F(BackgroundSync, StopsAfterFifteenFailures) {
    for (int i = 0; i < 15; ++i) server().setNextResponseBytes(kSync, "", 500);
    client.addDelegateForBitmask(&town, kStatus);
    waitUntilIdle();
    for (int i = 0; i < 20; ++i) pass(31);
    EXPECT_EQ(syncs(), 15u);
    EXPECT_EQ(town.told, 0);
    client.restart();
    waitUntilIdle();
    pass(31);
    EXPECT_EQ(syncs(), 17u);
    EXPECT_EQ(town.told, 2);
    client.removeDelegate(&town);
}

TEST_F(BackgroundSync, ReportedPaymentResumesRegularSyncs) {
    third_party_platform::PluginChannel::getInstance()->loadPlugins();
    for (int i = 0; i < 15; ++i) server().setNextResponseBytes(kSync, "", 500);
    client.addDelegateForBitmask(&town, kOrders);
    waitUntilIdle();
    for (int i = 0; i < 20; ++i) pass(11);
    EXPECT_EQ(syncs(), 15u);
    channel::tellPayment(2);  // reports a failed payment
    pass(11);
    EXPECT_EQ(syncs(), 15u);
    channel::tellPayment(0);
    pass(9);
    EXPECT_EQ(syncs(), 15u);
    pass(2);
    EXPECT_EQ(syncs(), 16u);
    pass(11);
    EXPECT_EQ(syncs(), 17u);
    client.removeDelegate(&town);
}

TEST_F(BackgroundSync, SendsOrdersUntilServerConfirmsThem) {
    auto& orders = qorv::global_data::PlayerStorage::instance();
    orders.addOrderForProduct("order1", 1, "receipt");

    // The first request contains no orders. The client repeats it until it succeeds.
    server().setNextResponseBytes(kSync, "", 500);
    client.addDelegateForBitmask(&town, 0x100);
    waitUntilIdle();
    pass(11);
    EXPECT_THAT(lastTypes(), ElementsAre(256));
    EXPECT_EQ(server().lastRequest<DataSyncInput>(kSync).data().order_info_list_size(), 0);

    DataSyncOutput output;
    auto& order = *output.mutable_result()->add_order_info();
    order.set_order_id("order1");
    order.set_order_stat(qorv::pb::entity::game::user_data::SUCCESS);
    server().setNextResponse(kSync, output);
    pass(11);
    const auto asked = server().lastRequest<DataSyncInput>(kSync).data();
    ASSERT_EQ(asked.order_info_list_size(), 1);
    EXPECT_EQ(asked.order_info_list(0).order_id(), "order1");
    EXPECT_EQ(asked.order_info_list(0).order_receipt(), "receipt");

    std::string finished;
    EXPECT_TRUE(third_party_platform::sharedPlatformSdk()->takeFinishedOrderId(finished));
    EXPECT_EQ(finished, "order1");
    pass(11);
    EXPECT_TRUE(lastTypes().empty());  // no open orders are left
    client.removeDelegate(&town);
}

TEST_F(BackgroundSync, UploadsThePushIdUntilItIsConfirmed) {
    auto& account = qorv::global_data::AccountManager::instance();
    account.getui_setClientId("push");
    server().setNextResponse(kSync, DataSyncOutput());
    client.addDelegateForBitmask(&town, kStatus);
    waitUntilIdle();
    EXPECT_THAT(lastTypes(), ElementsAre(1, 2, 512));
    EXPECT_EQ(server().lastRequest<DataSyncInput>(kSync).data().push_id(), "push");
    server().holdResponses(kSync);
    client.restart();
    account.getui_setClientId("newer");  // the ID changes while the first one is being uploaded
    server().releaseResponses(kSync);
    waitUntilIdle();
    pass(31);  // the next sync uploads the new ID, and the sandbox confirms it
    EXPECT_EQ(server().lastRequest<DataSyncInput>(kSync).data().push_id(), "newer");
    pass(31);
    EXPECT_THAT(lastTypes(), ElementsAre(1, 2));
    client.removeDelegate(&town);
}

TEST_F(BackgroundSync, DetectsExpiredLogin) {
    server().changeWorld([](sandbox::World& world) {
        for (auto& account : *world.state.mutable_accounts()) account.clear_logins();
    });
    client.addDelegateForBitmask(&town, kStatus);
    waitUntilIdle();
    EXPECT_TRUE(qorv::global_data::AccountManager::instance().reloginRequired_)
        << "a rejected sync can also report an expired login";
    client.removeDelegate(&town);
}

TEST_F(BackgroundSync, IgnoresResponseForPreviousPlayer) {
    server().holdResponses(kSync);
    client.addDelegateForBitmask(&town, kStatus);
    qorv::utility::Session::begin();
    PlayerData::instance().setItemQuantityForClassId(17002, 1);
    server().releaseResponses(kSync);
    waitUntilIdle();
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(17002), 1u);
    EXPECT_EQ(town.told, 0);
    engine::Director::instance().step(0.1);
    waitUntilIdle();
    EXPECT_EQ(town.told, 1) << "a sync for the new player follows immediately";
    client.removeDelegate(&town);
}

}  // namespace
