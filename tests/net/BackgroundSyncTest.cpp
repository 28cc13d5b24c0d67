// Tests the background data sync: what it requests, how often, and where it stores the results.
#include "Contract/Game/UserData/DataSyncInput.pb.h"
#include "Contract/Game/UserData/DataSyncOutput.pb.h"
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "channel/Simulation.h"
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
// Each bit stands for one type of data, and a request lists the set bits as separate numbers. For
// example, 0x1cf becomes 1, 2, 4, 8, 64, 128 and 256, and 0x3 becomes 1 and 2.
constexpr std::uint32_t kTownData = 0x1cf, kPlayerStatus = 0x3, kNewsData = 0x20, kOrderData = 0x100;

// Counts its notifications and can run a callback during each one. The count is raised first, so
// the callback already sees the current notification included.
struct TestDelegate : BackgroundSyncClient::Delegate {
    void onDataSynchronized(const BackgroundSyncClient::SyncData&) override {
        ++notificationCount;
        if (onNotified) onNotified();
    }
    int notificationCount = 0;
    // Empty unless a test sets it. Calling an empty std::function would throw, hence the check
    // before the call.
    std::function<void()> onNotified;
};

// Fixture that runs the sync client on simulated time against the sandbox server. Adding a
// delegate starts a sync, advanceTime() lets later ones become due, and held or prepared responses
// decide what arrives and when. The client is shared and is given plain pointers to the delegates,
// so a test must remove its delegates before they are destroyed.
class BackgroundSync : public Phone {
protected:
    // Writes a configuration with known intervals, on which the times in the tests are based.
    // Orders have the shortest interval in kTownData, 10 s, and player status has 30 s.
    BackgroundSync() {
        qorv::pb::entity::game::config::ConfigMisc config;
        auto& intervals = *config.mutable_data_sync_config();
        intervals.set_player_info_interval(30);
        intervals.set_diamond_info_interval(60);
        intervals.set_message_info_interval(60);
        intervals.set_online_reward_info_interval(20);
        intervals.set_news_list_interval(3);
        intervals.set_order_info_interval(10);
        // Must come before the serialization, because protobuf expects all required fields to be
        // set by then.
        sandbox::fillRequiredFields(config);
        write("package/zh/configuration/game_config.bin", config.SerializeAsString());
        server().updateTestPlayer([](auto& state) { PlayerData::instance().setPlayer(state.player()); });
    }

    /// Advances the game time, then waits for pending responses.
    void advanceTime(double seconds) {
        // The step makes due syncs start, and waiting afterwards lets their responses arrive, so a
        // test can check the result at once.
        engine::Director::instance().step(seconds);
        waitUntilIdle();
    }
    std::vector<int> lastRequestedTypes() const {
        const auto input = server().lastRequest<DataSyncInput>(kSync);
        // Copies the types, because the request is a local object that is gone after the return.
        return {input.data().sync_type_list().begin(), input.data().sync_type_list().end()};
    }
    // Includes requests that the server answered with an error, on which the tests with 15
    // failures rely.
    std::size_t syncCount() const { return server().countRequests(kSync); }

    BackgroundSyncClient& syncClient = *BackgroundSyncClient::instance();
    TestDelegate townDelegate, playerDelegate;
};

TEST_F(BackgroundSync, SyncsAtShortestRequestedInterval) {
    // Adding the delegate is enough to start the first sync, without any time passing.
    syncClient.addDelegateForBitmask(&townDelegate, kTownData);
    waitUntilIdle();
    EXPECT_EQ(syncCount(), 1u);
    EXPECT_THAT(lastRequestedTypes(), ElementsAre(1, 2, 4, 8, 64, 128, 256));
    // 9.9 s is just below the order interval of 10 s, and the next 0.2 s exceed it, so the two
    // checks enclose the moment of the sync.
    advanceTime(9.9);
    EXPECT_EQ(syncCount(), 1u);
    advanceTime(0.2);
    EXPECT_EQ(syncCount(), 2u);
    EXPECT_EQ(townDelegate.notificationCount, 2);

    // Adding the same delegate again with a different bitmask replaces its previous entry and requests the data
    // immediately.
    syncClient.addDelegateForBitmask(&townDelegate, kPlayerStatus);
    waitUntilIdle();
    EXPECT_THAT(lastRequestedTypes(), ElementsAre(1, 2));
    EXPECT_EQ(townDelegate.notificationCount, 3);
    // Orders are no longer wanted, so the old interval of 10 s must not apply any more. The
    // shortest one is now 30 s, and nothing is due after 29 s.
    advanceTime(29);
    EXPECT_EQ(syncCount(), 3u);

    syncClient.addDelegateForBitmask(&playerDelegate,
                                     kNewsData);  // the interval for news is 3 s, but the minimum is 5 s
    waitUntilIdle();
    // Adding the delegate caused the fourth sync. The fifth must come between 4.9 s and 5.1 s
    // later, which shows the minimum of 5 s.
    advanceTime(4.9);
    EXPECT_EQ(syncCount(), 4u);
    advanceTime(0.2);
    EXPECT_EQ(syncCount(), 5u);

    syncClient.removeDelegate(&townDelegate);
    syncClient.removeDelegate(&playerDelegate);
    // Without delegates, no sync may happen, however much time passes.
    advanceTime(1000);
    EXPECT_EQ(syncCount(), 5u);
}

TEST_F(BackgroundSync, ListenerAddedDuringSyncTriggersNextSync) {
    // Keeps the first sync unanswered, so that the second delegate is added while it is still
    // running.
    server().holdRequests(kSync);
    syncClient.addDelegateForBitmask(&townDelegate, kPlayerStatus);
    syncClient.addDelegateForBitmask(&playerDelegate, kNewsData);
    server().releaseRequests(kSync);
    waitUntilIdle();
    // The second delegate must wait for the running sync instead of starting another one beside
    // it.
    EXPECT_EQ(syncCount(), 1u);
    // Far less than any interval, so this sync must come from the new delegate and not from the
    // timer.
    advanceTime(0.02);
    EXPECT_EQ(syncCount(), 2u);
    // The follow-up asks for the data of both delegates: 0x3 and 0x20 together give 1, 2 and 32.
    EXPECT_THAT(lastRequestedTypes(), ElementsAre(1, 2, 32));
    syncClient.removeDelegate(&townDelegate);
    syncClient.removeDelegate(&playerDelegate);
}

TEST_F(BackgroundSync, StoresEachPartOfResponse) {
    DataSyncOutput output;
    auto& data = *output.mutable_result();
    data.mutable_player_info()->set_current_energy(17);
    data.mutable_player_info()->set_player_energy_next_sync_seconds(0);
    data.mutable_diamond_info()->set_current_diamond(99);
    // The counts 1, 2 and 4 add up to the 7 checked below. As they are different powers of two, a
    // wrong sum reveals which of them was left out.
    data.mutable_message_info()->set_message_count_system(1);
    data.mutable_message_info()->set_message_count_reward(2);
    data.mutable_message_info()->set_message_count_friend(4);
    data.mutable_online_reward_info()->set_total_second(300);
    data.mutable_online_reward_info()->set_remaining_second(120);
    data.mutable_online_reward_info()->set_reward_left_times(3);
    // Replaces the sandbox's own answer to the next sync, so the test knows each value that
    // arrives.
    server().setNextResponse(kSync, output);
    syncClient.addDelegateForBitmask(&townDelegate, kTownData);
    waitUntilIdle();
    EXPECT_EQ(PlayerData::instance().status().energy(), 17u);
    // The energy is kept in two places, and the sync must update both.
    EXPECT_EQ(PlayerData::instance().energy().value_, 17u);
    // Diamonds are stored as an item with the class ID 17002, not in a field of their own.
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(17002), 99u);
    EXPECT_EQ(qorv::global_data::MessageStorage::instance().newMessageCount_, 7u);
    EXPECT_EQ(qorv::user_data::OnlineRewardData::instance().remainingSecond(), 120);
    syncClient.removeDelegate(&townDelegate);
}

TEST_F(BackgroundSync, DiscardsStaleDiamondCountAndSyncsAgain) {
    DataSyncOutput outdatedOutput;
    outdatedOutput.mutable_result()->mutable_diamond_info()->set_current_diamond(99);
    // Holding the sync lets another request finish first. After that, the diamond count in the
    // held response may be out of date.
    server().holdRequests(kSync);
    server().setNextResponse(kSync, outdatedOutput);
    syncClient.addDelegateForBitmask(&townDelegate, kPlayerStatus);
    int responseCount = 0;
    qorv::net::Client::instance()->invoke(
        std::make_shared<GetNewsboard>([&](const qorv::net::remote_api::Contract&) { ++responseCount; }));
    // Steps of 0 s process responses without letting an interval expire. The loop ends with the
    // newsboard response, while the sync stays held.
    ASSERT_TRUE(support::repeatUntil([] { engine::Director::instance().step(0); }, [&] { return responseCount != 0; }));
    // Differs from both the 99 in the held response and the count on the server, so the checks
    // below can tell which value was kept.
    PlayerData::instance().setItemQuantityForClassId(17002, 40);
    server().updateTestPlayer([](auto& state) { sandbox::giveItems(*state.mutable_player(), 17002, 7); });
    server().releaseRequests(kSync);
    waitUntilIdle();
    // The response arrives, but its 99 must be ignored.
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(17002), 40u);
    advanceTime(0.02);
    // The sandbox player has 50 diamonds and was given 7 more, so 57 can come only from a second
    // sync that follows at once.
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(17002), 57u);
    syncClient.removeDelegate(&townDelegate);
}

TEST_F(BackgroundSync, RefreshesDiamondsIfTopUpOverlapsAnotherRequest) {
    DataSyncOutput outputWithDiamonds;
    // Delivers the diamonds as a change event rather than in the sync result. It replaces the
    // stored quantity with 350 instead of adding to it.
    auto& event = *outputWithDiamonds.mutable_events()->add_events();
    event.set_event(qorv::pb::entity::game::event_data::EventList::DIFF_DATA);
    event.mutable_diff()->set_type(qorv::pb::entity::game::common::Diff::PLAYER_STORAGE_MISC);
    auto& diamondChange = *event.mutable_diff()->mutable_misc();
    diamondChange.set_method(qorv::pb::entity::game::common::Diff::REPLACE);
    diamondChange.set_misc_class_id(17002);
    diamondChange.set_quantity(350);
    server().holdRequests(kSync);
    server().setNextResponse(kSync, outputWithDiamonds);
    // The delegate asks for orders alone, so a later refresh of the diamonds must be the client's
    // own decision.
    syncClient.addDelegateForBitmask(&townDelegate, kOrderData);
    int responseCount = 0;
    // This request is sent after the sync but answered before it, which makes the order of the two
    // results uncertain.
    qorv::net::Client::instance()->invoke(
        std::make_shared<GetNewsboard>([&](const qorv::net::remote_api::Contract&) { ++responseCount; }));
    ASSERT_TRUE(support::repeatUntil([] { engine::Director::instance().step(0); }, [&] { return responseCount != 0; }));
    server().releaseRequests(kSync);
    waitUntilIdle();
    advanceTime(0.02);
    // 50 is what the server really holds.
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(17002), 50u)
        << "the next sync must replace the outdated 350";
    advanceTime(10);
    // The extra request for diamonds was made for one sync and must not be repeated in the regular
    // ones.
    EXPECT_THAT(lastRequestedTypes(), testing::IsEmpty())
        << "no orders are open, and the number of diamonds is up to date";
    syncClient.removeDelegate(&townDelegate);
}

TEST_F(BackgroundSync, ListenersCanBeChangedDuringNotification) {
    TestDelegate lateDelegate;
    // Changes the list while the client is going through it: one delegate that is still waiting
    // for its turn is removed, and a new one is added.
    townDelegate.onNotified = [&] {
        syncClient.removeDelegate(&playerDelegate);
        syncClient.addDelegateForBitmask(&lateDelegate, kNewsData);
    };
    // Both delegates must be registered before the response arrives, so that they would be
    // notified by the same sync.
    server().holdRequests(kSync);
    syncClient.addDelegateForBitmask(&townDelegate, kPlayerStatus);
    syncClient.addDelegateForBitmask(&playerDelegate, kPlayerStatus);
    server().releaseRequests(kSync);
    waitUntilIdle();
    EXPECT_EQ(townDelegate.notificationCount, 1);
    // Delegates are notified in the order in which they were added, so this one was removed before
    // its turn.
    EXPECT_EQ(playerDelegate.notificationCount, 0);
    // A delegate that is added during a notification has to wait for the next sync.
    EXPECT_EQ(lateDelegate.notificationCount, 0);
    syncClient.removeDelegate(&townDelegate);
    // This delegate is a local variable, so it must be removed before the test returns.
    syncClient.removeDelegate(&lateDelegate);
}

TEST_F(BackgroundSync, StopsAfterFifteenFailures) {
    // Makes the next 15 syncs fail with HTTP status 500. Later ones get the normal answer of the
    // sandbox.
    for (int i = 0; i < 15; ++i) server().setNextResponseBytes(kSync, "", 500);
    syncClient.addDelegateForBitmask(&townDelegate, kPlayerStatus);
    waitUntilIdle();
    // Each step exceeds the interval of 30 s. The first sync failed on adding the delegate, 14
    // more steps use up the failures, and the remaining 6 must send nothing.
    for (int i = 0; i < 20; ++i) advanceTime(31);
    EXPECT_EQ(syncCount(), 15u);
    EXPECT_EQ(townDelegate.notificationCount, 0);
    syncClient.restart();
    waitUntilIdle();
    advanceTime(31);
    // Restarting sends one sync at once and another after 31 s, so 15 becomes 17. Both succeed,
    // which gives the two notifications.
    EXPECT_EQ(syncCount(), 17u);
    EXPECT_EQ(townDelegate.notificationCount, 2);
    syncClient.removeDelegate(&townDelegate);
}

TEST_F(BackgroundSync, ReportedPaymentResumesRegularSyncs) {
    third_party_platform::PluginChannel::getInstance()->loadPlugins();
    for (int i = 0; i < 15; ++i) server().setNextResponseBytes(kSync, "", 500);
    syncClient.addDelegateForBitmask(&townDelegate, kOrderData);
    waitUntilIdle();
    // Uses up the 15 failures as in the previous test, here with steps just above the order
    // interval of 10 s.
    for (int i = 0; i < 20; ++i) advanceTime(11);
    EXPECT_EQ(syncCount(), 15u);
    channel::reportPaymentResult(2);  // reports a failed payment
    advanceTime(11);
    EXPECT_EQ(syncCount(), 15u);
    // Result 0 resumes the syncs, but not immediately: nothing is sent within 9 s, and the next
    // sync follows before 11 s have passed.
    channel::reportPaymentResult(0);
    advanceTime(9);
    EXPECT_EQ(syncCount(), 15u);
    advanceTime(2);
    EXPECT_EQ(syncCount(), 16u);
    advanceTime(11);
    // Another sync after one more interval shows that the payment restarted the regular rhythm and
    // not just a single request.
    EXPECT_EQ(syncCount(), 17u);
    syncClient.removeDelegate(&townDelegate);
}

TEST_F(BackgroundSync, SendsOrdersUntilServerConfirmsThem) {
    auto& orders = qorv::global_data::PlayerStorage::instance();
    orders.addOrderForProduct("order1", 1, "receipt");

    // The first sync contains no order IDs, so that the server reports all orders that the client hasn't queried yet.
    // The client repeats this request until it succeeds.
    server().setNextResponseBytes(kSync, "", 500);
    syncClient.addDelegateForBitmask(&townDelegate, 0x100);
    waitUntilIdle();
    advanceTime(11);
    EXPECT_THAT(lastRequestedTypes(), ElementsAre(256));
    // The first sync failed, so the second one must again be sent without order IDs, although an
    // order is stored.
    EXPECT_EQ(server().lastRequest<DataSyncInput>(kSync).data().order_info_list_size(), 0);

    DataSyncOutput output;
    auto& order = *output.mutable_result()->add_order_info();
    order.set_order_id("order1");
    order.set_order_stat(qorv::pb::entity::game::user_data::SUCCESS);
    // Answers the third sync, the first one that contains the order ID, and confirms the order as
    // successful.
    server().setNextResponse(kSync, output);
    advanceTime(11);
    const auto lastRequestData = server().lastRequest<DataSyncInput>(kSync).data();
    ASSERT_EQ(lastRequestData.order_info_list_size(), 1);
    EXPECT_EQ(lastRequestData.order_info_list(0).order_id(), "order1");
    EXPECT_EQ(lastRequestData.order_info_list(0).order_receipt(), "receipt");

    std::string finishedOrderId;
    // The confirmed order is passed on to the platform SDK, where it can be picked up as finished.
    EXPECT_TRUE(third_party_platform::sharedPlatformSdk()->takeFinishedOrderId(finishedOrderId));
    EXPECT_EQ(finishedOrderId, "order1");
    advanceTime(11);
    EXPECT_TRUE(lastRequestedTypes().empty());  // no open orders are left
    syncClient.removeDelegate(&townDelegate);
}

TEST_F(BackgroundSync, UploadsThePushIdUntilItIsConfirmed) {
    auto& account = qorv::global_data::AccountManager::instance();
    account.getui_setClientId("push");
    // An empty response doesn't confirm the push ID, so the client has to upload it again.
    server().setNextResponse(kSync, DataSyncOutput());
    syncClient.addDelegateForBitmask(&townDelegate, kPlayerStatus);
    waitUntilIdle();
    // 512 is added for the push ID, although the delegate asked for 1 and 2 only.
    EXPECT_THAT(lastRequestedTypes(), ElementsAre(1, 2, 512));
    EXPECT_EQ(server().lastRequest<DataSyncInput>(kSync).data().push_id(), "push");
    server().holdRequests(kSync);
    // Starts a second upload of the old ID, which is held so that the ID can change before the
    // answer.
    syncClient.restart();
    account.getui_setClientId("newer");  // the push ID changes while the old one is being uploaded
    server().releaseRequests(kSync);
    waitUntilIdle();
    advanceTime(31);  // the next sync uploads the new ID, and the sandbox confirms it
    // The answer to the old upload must not count as a confirmation of the new ID.
    EXPECT_EQ(server().lastRequest<DataSyncInput>(kSync).data().push_id(), "newer");
    advanceTime(31);
    // Once the new ID is confirmed, 512 disappears from the requests.
    EXPECT_THAT(lastRequestedTypes(), ElementsAre(1, 2));
    syncClient.removeDelegate(&townDelegate);
}

TEST_F(BackgroundSync, DetectsExpiredLogin) {
    server().updateWorld([](sandbox::World& world) {
        // Ends the login of all accounts on the server, so that it rejects the next sync.
        for (auto& account : *world.state.mutable_accounts()) account.clear_login();
    });
    syncClient.addDelegateForBitmask(&townDelegate, kPlayerStatus);
    waitUntilIdle();
    EXPECT_TRUE(qorv::global_data::AccountManager::instance().reloginRequired_)
        << "a rejected sync can also report an expired login";
    syncClient.removeDelegate(&townDelegate);
}

TEST_F(BackgroundSync, IgnoresResponseForPreviousPlayer) {
    server().holdRequests(kSync);
    syncClient.addDelegateForBitmask(&townDelegate, kPlayerStatus);
    // Starts a new session while the sync of the old one is still unanswered.
    qorv::utility::Session::begin();
    // A marker for the new player's data: if the old response were applied, it would overwrite
    // this 1.
    PlayerData::instance().setItemQuantityForClassId(17002, 1);
    server().releaseRequests(kSync);
    waitUntilIdle();
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(17002), 1u);
    // The outdated response must not reach the delegates either.
    EXPECT_EQ(townDelegate.notificationCount, 0);
    // Much shorter than the interval of 30 s, so the regular timer can't be the cause of the new
    // sync.
    engine::Director::instance().step(0.1);
    waitUntilIdle();
    EXPECT_EQ(townDelegate.notificationCount, 1) << "a sync for the new player follows immediately";
    syncClient.removeDelegate(&townDelegate);
}

}  // namespace
