// Tests the limits that the servers enforce, for example on rewards and purchases that are available only once, once a
// day or once a week.
#include "Contract/Game/Activity/GoldenAppleInput.pb.h"
#include "Contract/Game/Activity/GoldenAppleOutput.pb.h"
#include "Contract/Game/Activity/GoldenAppleRankInput.pb.h"
#include "Contract/Game/Activity/GoldenAppleRankOutput.pb.h"
#include "Contract/Game/Config/RandomPlayerNamesGetInput.pb.h"
#include "Contract/Game/Config/RandomPlayerNamesGetOutput.pb.h"
#include "Contract/Game/Friendship/FellowListInput.pb.h"
#include "Contract/Game/Friendship/FellowListOutput.pb.h"
#include "Contract/Game/Friendship/FriendshipEstablishInput.pb.h"
#include "Contract/Game/Friendship/FriendshipEstablishOutput.pb.h"
#include "Contract/Game/Friendship/FriendshipRequestInput.pb.h"
#include "Contract/Game/Friendship/FriendshipRequestOutput.pb.h"
#include "Contract/Game/Market/MarketPurchaseInput.pb.h"
#include "Contract/Game/Market/MarketPurchaseOutput.pb.h"
#include "Contract/Game/Market/MarketResetInput.pb.h"
#include "Contract/Game/Market/MarketResetOutput.pb.h"
#include "Contract/Game/ShopData/PurchaseInput.pb.h"
#include "Contract/Game/ShopData/PurchaseOutput.pb.h"
#include "Contract/Game/UserData/DataSyncInput.pb.h"
#include "Contract/Game/UserData/DataSyncOutput.pb.h"
#include "Contract/Game/UserData/ItemUseInput.pb.h"
#include "Contract/Game/UserData/ItemUseOutput.pb.h"
#include "Contract/Game/UserData/MonthlyCardUseInput.pb.h"
#include "Contract/Game/UserData/MonthlyCardUseOutput.pb.h"
#include "Contract/Game/UserData/PlayerCreateInput.pb.h"
#include "Contract/Game/UserData/PlayerCreateOutput.pb.h"
#include "Contract/Game/UserData/SkillUpgradeInput.pb.h"
#include "Contract/Game/UserData/SkillUpgradeOutput.pb.h"
#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "sandbox/ActivityStates.h"
#include "sandbox/Bots.h"
#include "sandbox/Payments.h"
#include "sandbox/SavedWorld.h"
#include "sandbox/Shop.h"
#include "support/Folder.h"
#include "support/World.h"

using namespace qorv::pb::contract::game::activity;
using namespace qorv::pb::contract::game::config;
using namespace qorv::pb::contract::game::friendship;
using namespace qorv::pb::contract::game::market;
using namespace qorv::pb::contract::game::shop_data;
using namespace qorv::pb::contract::game::user_data;
using namespace qorv::pb::entity::game::market_data;
using qorv::pb::entity::game::message_data::FRIEND;
using qorv::pb::entity::game::message_data::FRIEND_REQUEST;
using qorv::pb::entity::game::message_data::Message;

namespace {

constexpr std::int64_t kHour = 60 * 60, kDay = 24 * kHour;

class ServerLimits : public InWorld {};

// --- Friends

std::vector<Message> friendRequests(const sandbox::PlayerState& state) {
    std::vector<Message> requests;
    for (const Message& mail : state.mails())
        if (mail.type() == FRIEND_REQUEST) requests.push_back(mail);
    return requests;
}

TEST_F(ServerLimits, FriendRequestAddsFriendOnlyOnce) {
    ASSERT_EQ(friendRequests(*state).size(), 1u);
    const Message request = friendRequests(*state).front();
    EXPECT_EQ(request.category(), FRIEND);
    const struct {
        bool isAccepted;
        int code, friends;
    } cases[] = {{false, 0, 0}, {true, 0, 1}, {true, 0, 1}, {false, sandbox::kInvalidRequest, 1}};
    for (const auto& testCase : cases) {
        FriendshipEstablishInput input;
        input.mutable_data()->set_friendship_id(request.unknown_id());
        input.mutable_data()->set_agree(testCase.isAccepted);
        EXPECT_EQ(call<FriendshipEstablishOutput>("Friendship/Establish", input).contact().code(), testCase.code);
        EXPECT_EQ(call<FellowListOutput>("Friendship/FellowList", FellowListInput()).fellows_size(), testCase.friends);
    }
}

TEST_F(ServerLimits, LoadingRemovesDuplicateFriends) {
    const Message request = friendRequests(*state).front();
    for (const auto category : {1, 2}) {
        Message& mail = *state->add_mails();
        mail = request;
        mail.set_category(qorv::pb::entity::game::message_data::MessageCategory(category));
    }
    for (const unsigned friendId : {12, 101, 12, 12}) state->add_friends()->set_player_id(friendId);
    const std::filesystem::path folder = support::createTemporaryFolder("friends");
    sandbox::SavedWorld(folder / "world").save(world.state);
    sandbox::WorldState loadedState;
    sandbox::SavedWorld(folder / "world").load(loadedState);
    support::removeFolder(folder);
    const sandbox::PlayerState& player = loadedState.accounts(0).players(0);
    EXPECT_EQ(player.friends_size(), 2);
    ASSERT_EQ(friendRequests(player).size(), 1u);
    EXPECT_EQ(friendRequests(player).front().category(), FRIEND);
}

TEST_F(ServerLimits, FriendCannotBeInvitedAgain) {
    const auto invite = [&] {
        FriendshipRequestInput input;
        input.mutable_data()->set_player_id(sandbox::kHectorId);
        return call<FriendshipRequestOutput>("Friendship/FriendRequest", input).contact().text();
    };
    EXPECT_EQ(invite(), "");
    EXPECT_EQ(invite(), "") << "the invitation can be repeated until it is accepted";
    now += kHour;
    EXPECT_EQ(invite(), "You're already friends.");
}

// --- Shop

TEST_F(ServerLimits, ShopEnforcesDailyAndLifetimeLimits) {
    constexpr unsigned kWhetstone = 17044, kStarterPack = 17045;
    const auto purchase = [&](unsigned item, unsigned count) {
        PurchaseInput input;
        input.mutable_data()->set_item_class_id(item);
        input.mutable_data()->set_count(count);
        input.mutable_data()->set_instant_consume(false);
        return call<PurchaseOutput>("UserData/Purchase", input).contact().code() == 0;
    };
    sandbox::giveItems(*state->mutable_player(), sandbox::kCoin, 10'000);
    EXPECT_TRUE(purchase(kWhetstone, 5) && purchase(kStarterPack, 1));
    EXPECT_FALSE(purchase(kWhetstone, 1) || purchase(kStarterPack, 1));
    now += kDay;
    EXPECT_TRUE(purchase(kWhetstone, 5));
    EXPECT_FALSE(purchase(kStarterPack, 1)) << "each player can buy the starter pack only once";

    // At 20 diamonds each, the total price doesn't fit into 32 bits.
    constexpr unsigned kPotion = 17003, kHuge = 1u << 30;
    EXPECT_FALSE(purchase(kPotion, kHuge));
}

TEST_F(ServerLimits, RefusalSaysHowManyItemsAreLeftToday) {
    constexpr unsigned kWhetstone = 17044;
    sandbox::giveItems(*state->mutable_player(), sandbox::kCoin, 10'000);
    sandbox::giveItems(*state->mutable_player(), sandbox::kHolyWine, 10);
    const auto buyWhetstones = [&](unsigned count) {
        PurchaseInput input;
        input.mutable_data()->set_item_class_id(kWhetstone);
        input.mutable_data()->set_count(count);
        return call<PurchaseOutput>("UserData/Purchase", input).contact().text();
    };
    const auto drinkWine = [&](unsigned count) {
        ItemUseInput input;
        input.mutable_data()->set_item_class_no(sandbox::kHolyWine);
        input.mutable_data()->set_count(count);
        return call<ItemUseOutput>("UserData/ItemUse", input).contact().text();
    };
    const struct {
        std::string text;
        const char* expected;
    } cases[] = {
        {buyWhetstones(3), ""}, {buyWhetstones(3), "Only 2 left today."},
        {buyWhetstones(2), ""}, {buyWhetstones(1), "Daily limit reached."},
        {drinkWine(1), ""},     {drinkWine(2), "Only 1 left today."},
        {drinkWine(1), ""},     {drinkWine(1), "Daily limit reached."},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

// --- Skills

TEST_F(ServerLimits, OnlyTheFirstSkillUpgradeAlwaysSucceeds) {
    constexpr unsigned kSkill = 4006;
    sandbox::Player& player = *state->mutable_player();
    sandbox::giveItems(player, sandbox::kCoin, 100'000);
    const unsigned talent = player.storage().storage_hero().heroes(0).talent_skill_id();
    const auto levelAfterUpgrade = [&] {
        SkillUpgradeInput input;
        input.mutable_skill_info()->set_skill_id(talent);
        input.mutable_skill_info()->add_consumable_skill_ids(
            sandbox::giveSkill(player, world.tables, kSkill).skill_id());
        EXPECT_EQ(call<SkillUpgradeOutput>("UserData/SkillUpgrade", input).contact().code(), 0);
        return sandbox::findSkill(player, talent)->level();
    };
    EXPECT_EQ(levelAfterUpgrade(), 2u);
    EXPECT_EQ(levelAfterUpgrade(), 2u);
}

// --- Markets

class MarketGoods : public ServerLimits {
protected:
    MarketGoods() {
        for (const unsigned currencyItem : {17001, 17002, 17071, 17128, 17129})
            sandbox::giveItems(*state->mutable_player(), currencyItem, 1'000'000);
    }
    Market createMarket(MarketType type) {
        return sandbox::createMarket({world, 1, account, state, state->mutable_player()}, type);
    }
    MarketPurchaseOutput purchase(MarketType type, const MarketProduct& product) {
        MarketPurchaseInput input;
        input.mutable_data()->set_market_type(type);
        input.mutable_data()->set_product_id(product.product_id());
        return call<MarketPurchaseOutput>("Market/MarketPurchase", input);
    }
    void resetMarket(MarketType type) {
        MarketResetInput input;
        input.mutable_data()->set_market_type(type);
        EXPECT_EQ(call<MarketResetOutput>("Market/MarketReset", input).contact().code(), 0);
    }
};

TEST_F(MarketGoods, RejectsPurchaseOfOutdatedOffer) {
    const struct {
        const char* name;
        MarketType type;
        std::function<void()> prepare, changeMarket;
    } cases[] = {
        {"market reset", NormalMarket, [] {}, [&] { resetMarket(NormalMarket); }},
        {"next day", BlackMarket, [&] { resetMarket(BlackMarket); }, [&] { now += kDay; }},
        {"different trial", JasperMarket, [&] { state->set_current_trial_id(95021); },
         [&] { state->set_current_trial_id(95023); }},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.name);
        testCase.prepare();
        const Market outdatedMarket = createMarket(testCase.type);
        testCase.changeMarket();
        const std::string oldStorage = state->player().storage().SerializePartialAsString();
        for (const MarketProduct& product : outdatedMarket.products())
            EXPECT_EQ(purchase(testCase.type, product).contact().code(), sandbox::kInvalidRequest) << product.name();
        EXPECT_TRUE(state->player().storage().SerializePartialAsString() == oldStorage);
        EXPECT_EQ(purchase(testCase.type, createMarket(testCase.type).products(0)).contact().code(), 0);
    }
}

TEST_F(MarketGoods, ProductNamesMarkFragments) {
    std::vector<std::string> names;
    const Market market = createMarket(BlackMarket);
    for (const MarketProduct& product : market.products()) names.push_back(product.name());
    EXPECT_THAT(names, testing::IsSupersetOf({"Daybreak Fragment", "Ring of Dawn Fragment x5", "Sword of Dawn"}));
}

// --- Days and weeks

TEST_F(ServerLimits, DaylightSavingDoesNotAffectMonthlyCard) {
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    const auto diamonds = [&] { return sandbox::countItems(state->player(), sandbox::kDiamond); };
    // The card is valid for 31 days. Buy it once in winter, once late in the evening before the clocks go forward, and
    // once shortly after midnight before they go back. In the last two cases, adding 31 times 24 hours would give the
    // wrong day.
    for (const std::int64_t purchasedAt : {1'700'000'000, 1'710'109'800, 1'728'513'000}) {
        now = purchasedAt;
        const std::string order = "order_id: '" + std::to_string(purchasedAt) + "'";
        ASSERT_TRUE(sandbox::handlePaymentNotification(world, order + " state: PAID pay_id: 2001"));
        DataSyncInput syncInput;
        syncInput.mutable_data()->add_sync_type_list(qorv::pb::entity::game::user_data::DataSyncInputData::ORDER_INFO);
        syncInput.mutable_data()->add_order_info_list()->set_order_id(std::to_string(purchasedAt));
        call<DataSyncOutput>("UserData/DataSync", syncInput);
        const unsigned oldDiamonds = diamonds();
        for (const std::int64_t end = now + 40 * kDay; now < end; now += 6 * kHour)
            call<MonthlyCardUseOutput>("UserData/MonthlyCardUse", MonthlyCardUseInput());
        EXPECT_EQ(diamonds(), oldDiamonds + 31 * 100);
    }
}

TEST_F(ServerLimits, HeartRankingCoversThisAndLastWeek) {
    constexpr unsigned kApple = 17074;
    sandbox::giveItems(*state->mutable_player(), kApple, 200);
    GoldenAppleInput input;
    input.mutable_data()->set_golden_apple_count(200);
    input.mutable_data()->set_option(qorv::pb::entity::game::activity::Aphrodite);
    call<GoldenAppleOutput>("Activity/GoldenApple", input);
    input.mutable_data()->set_golden_apple_count(0);
    EXPECT_EQ(call<GoldenAppleOutput>("Activity/GoldenApple", input).contact().code(), sandbox::kInvalidRequest);
    // Returns the player's hearts in the ranking, or -1 if the player isn't listed.
    const auto hearts = [&](bool isLastWeek) {
        GoldenAppleRankInput rankInput;
        rankInput.mutable_data()->set_is_last_week(isLastWeek);
        const auto ranking = call<GoldenAppleRankOutput>("Activity/GoldenAppleRank", rankInput);
        for (const auto& item : ranking.data().ranks())
            if (item.is_me()) return int(item.red_heart_count());
        return -1;
    };
    const struct {
        int days, thisWeek, lastWeek;
    } cases[] = {{0, 200, -1}, {4, 200, -1}, {2, 0, 200}, {7, 0, -1}, {14, 0, -1}};
    for (const auto& [days, thisWeek, lastWeek] : cases) {
        now += days * kDay;
        EXPECT_EQ(hearts(false), thisWeek) << days;
        EXPECT_EQ(hearts(true), lastWeek) << days;
    }
}

// --- Names

TEST_F(ServerLimits, EveryProposedNameIsFreeAndShortEnough) {
    std::set<std::string> names{state->player().status().name()};
    for (const auto* const bots : {&sandbox::specialBots(), &sandbox::rankedBots()})
        for (const sandbox::Bot& bot : *bots) names.insert(world.localize(bot.name));
    for (int round = 0; round < 3; ++round) {
        state = nullptr;
        const auto proposedNames =
            call<RandomPlayerNamesGetOutput>("Config/RandomPlayerNamesGet", RandomPlayerNamesGetInput()).player_names();
        EXPECT_GT(proposedNames.names_size(), 0);
        for (const auto& proposedName : proposedNames.names()) {
            EXPECT_LE(proposedName.name().size(), 8u);
            EXPECT_TRUE(names.insert(proposedName.name()).second) << proposedName.name();
            account = &world.addAccount("", "");
            PlayerCreateInput input;
            input.mutable_data()->set_player_name(proposedName.name());
            EXPECT_TRUE(call<PlayerCreateOutput>("UserData/PlayerCreate", input).result().success());
        }
    }
}

}  // namespace
