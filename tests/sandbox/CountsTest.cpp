// What the servers give, and how often: by the day, by the week, or once.
#include "Contract/Game/Friendship/FellowListInput.pb.h"
#include "Contract/Game/Friendship/FellowListOutput.pb.h"
#include "Contract/Game/Friendship/FriendshipEstablishInput.pb.h"
#include "Contract/Game/Friendship/FriendshipEstablishOutput.pb.h"
#include "Contract/Game/Market/MarketPurchaseInput.pb.h"
#include "Contract/Game/Market/MarketPurchaseOutput.pb.h"
#include "Contract/Game/Market/MarketResetInput.pb.h"
#include "Contract/Game/Market/MarketResetOutput.pb.h"
#include "sandbox/Fairs.h"
#include "sandbox/SavedWorld.h"
#include "support/Folder.h"
#include "support/World.h"

using namespace qorv::pb::contract::game::friendship;
using namespace qorv::pb::contract::game::market;
using namespace qorv::pb::entity::game::market_data;
using qorv::pb::entity::game::message_data::FRIEND;
using qorv::pb::entity::game::message_data::FRIEND_REQUEST;
using qorv::pb::entity::game::message_data::Message;

namespace {

constexpr std::int64_t kHour = 60 * 60, kDay = 24 * kHour;

class Counts : public InWorld {};

// --- Friends

std::vector<Message> friendRequests(const sandbox::PlayerState& state) {
    std::vector<Message> found;
    for (const Message& mail : state.mails())
        if (mail.type() == FRIEND_REQUEST) found.push_back(mail);
    return found;
}

TEST_F(Counts, ARequestMakesOneFriendHoweverOftenItIsAnswered) {
    ASSERT_EQ(friendRequests(*state).size(), 1u);
    const Message request = friendRequests(*state).front();
    EXPECT_EQ(request.category(), FRIEND);
    const struct {
        bool agrees;
        int code, friends;
    } cases[] = {{false, 0, 0}, {true, 0, 1}, {true, 0, 1}, {false, sandbox::kNotPossible, 1}};
    for (const auto& c : cases) {
        FriendshipEstablishInput input;
        input.mutable_data()->set_friendship_id(request.unknown_id());
        input.mutable_data()->set_agree(c.agrees);
        EXPECT_EQ(call<FriendshipEstablishOutput>("Friendship/Establish", input).contact().code(), c.code);
        EXPECT_EQ(call<FellowListOutput>("Friendship/FellowList", FellowListInput()).fellows_size(), c.friends);
    }
}

TEST_F(Counts, AFriendWhoWasSavedThreeTimesIsOneAgain) {
    const Message request = friendRequests(*state).front();
    for (const auto category : {1, 2}) {
        Message& mail = *state->add_mails();
        mail = request;
        mail.set_category(qorv::pb::entity::game::message_data::MessageCategory(category));
    }
    for (const unsigned friendId : {12, 101, 12, 12}) state->add_friends()->set_player_id(friendId);
    const std::filesystem::path folder = support::makeFolder("friends");
    sandbox::SavedWorld(folder / "world").save(world.state);
    sandbox::WorldState loaded;
    sandbox::SavedWorld(folder / "world").load(loaded);
    support::removeFolder(folder);
    const sandbox::PlayerState& player = loaded.accounts(0).players(0);
    EXPECT_EQ(player.friends_size(), 2);
    ASSERT_EQ(friendRequests(player).size(), 1u);
    EXPECT_EQ(friendRequests(player).front().category(), FRIEND);
}

// --- Markets

class Goods : public Counts {
protected:
    Goods() {
        for (const unsigned purse : {17001, 17002, 17071, 17128, 17129})
            sandbox::giveItems(*state->mutable_player(), purse, 1'000'000);
    }
    Market look(MarketType type) {
        return sandbox::marketFor({world, 1, account, state, state->mutable_player()}, type);
    }
    MarketPurchaseOutput buy(MarketType type, const MarketProduct& product) {
        MarketPurchaseInput input;
        input.mutable_data()->set_market_type(type);
        input.mutable_data()->set_product_id(product.product_id());
        return call<MarketPurchaseOutput>("Market/MarketPurchase", input);
    }
    void renew(MarketType type) {
        MarketResetInput input;
        input.mutable_data()->set_market_type(type);
        EXPECT_EQ(call<MarketResetOutput>("Market/MarketReset", input).contact().code(), 0);
    }
};

TEST_F(Goods, AreBoughtAsThePlayerSeesThemOrNotAtAll) {
    const struct {
        const char* what;
        MarketType type;
        std::function<void()> before, meanwhile;
    } cases[] = {
        {"new goods", NormalMarket, [] {}, [&] { renew(NormalMarket); }},
        {"midnight", BlackMarket, [&] { renew(BlackMarket); }, [&] { now += kDay; }},
        {"another campaign", JasperMarket, [&] { state->set_current_trial(95021); },
         [&] { state->set_current_trial(95023); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        c.before();
        const Market seen = look(c.type);
        c.meanwhile();
        const std::string had = state->player().storage().SerializePartialAsString();
        for (const MarketProduct& product : seen.products())
            EXPECT_EQ(buy(c.type, product).contact().code(), sandbox::kNotPossible) << product.name();
        EXPECT_TRUE(state->player().storage().SerializePartialAsString() == had);
        EXPECT_EQ(buy(c.type, look(c.type).products(0)).contact().code(), 0);
    }
}

TEST_F(Goods, AreCalledPiecesWhereTheyAreNotTheWholeThing) {
    std::vector<std::string> names;
    const Market market = look(BlackMarket);
    for (const MarketProduct& product : market.products()) names.push_back(product.name());
    EXPECT_THAT(names, testing::IsSupersetOf({"Daybreak piece", "Ring of Dawn piece x5", "Sword of Dawn"}));
}

}  // namespace
