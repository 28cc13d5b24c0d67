// An answer was lost, and the player has tried again: what the servers did, and whether his client is in step with it.
#include <google/protobuf/text_format.h>

#include "Entity/Game/EventData/EventList.pb.h"
#include "mission/MissionFlow.h"
#include "sandbox/Operations.h"
#include "support/Held.h"
#include "support/Phone.h"

using namespace sandbox;
using google::protobuf::Message;
using qorv::pb::entity::game::event_data::EventList;
using qorv::user_data::PlayerData;

namespace {

constexpr const char *kDraw = "UserData/HeroDrawNew", *kKing = "data { type: KING }";

class LostAnswers : public Phone {
protected:
    LostAnswers() {
        world.now = [] { return std::int64_t(1'700'000'000); };
        state = &world.addPlayer(account, 1, 1001, "Ajax");
        state->set_day(dayOf(world.now()));
        state->mutable_player()->mutable_status()->set_level(20);
    }
    std::unique_ptr<Message> call(const std::string& path, const std::string& text = "") {
        const Operation& operation = *findOperation(path);
        const auto input = operation.makeInput();
        google::protobuf::TextFormat::Parser parser;
        parser.AllowPartialMessage(true);
        EXPECT_TRUE(parser.ParseFromString(text, static_cast<Message*>(input.get()))) << path;
        auto output = operation.makeOutput();
        Session session{world, 1, &account, state, state->mutable_player()};
        world.run(path, session, *input, *output);
        complete(*output);
        return std::unique_ptr<Message>(static_cast<Message*>(output.release()));
    }
    void have(unsigned itemClassId, unsigned count) {
        ASSERT_TRUE(takeItems(*state->mutable_player(), itemClassId, countItems(state->player(), itemClassId)));
        giveItems(*state->mutable_player(), itemClassId, count);
    }
    static void take(Message& answer) {
        qorv::mission::MissionFlow::instance().putMissionsWithEventList(*eventsOf(answer), false);
    }
    /// The client logs in, and knows all.
    std::string heldAfterLogin() {
        complete(*state);
        PlayerData::instance().setPlayer(state->player());
        return held();
    }

    sandbox::World world{[](unsigned) { return ""; }, "en"};
    Account& account = world.addAccount("", "");
    PlayerState* state;
};

TEST_F(LostAnswers, LeaveTheClientInStepAfterTheNextTry) {
    // A repeated call is the same one, or the next action; or that one is not possible.
    enum Result { kOnce, kTwice, kRefused };
    const auto heat = [this](int seconds) {
        state->mutable_forge()->set_cools_until(world.now() + seconds);
        state->mutable_forge()->set_is_overheating(seconds >= 600);
    };
    const auto piece = [this] {
        have(kCoin, 10000);
        giveEquipment(*state->mutable_player(), world.tables, 2001);
    };
    const struct {
        const char *path, *input;
        Result result;
        std::function<void()> prepare = [] {};
    } calls[] = {
        {"UserData/EquipmentUpgrade", "equipment_info { equipment_id: 1 }", kTwice, piece},
        {"UserData/EquipmentUpgrade", "equipment_info { equipment_id: 1 }", kRefused, [&] { heat(599); }},
        {"UserData/ForgeCooldown", "", kOnce, [&] { heat(600); }},
        {"UserData/FormationRefresh", "", kOnce,
         [this] {
             Gain& gain = *state->mutable_forge()->add_gains();
             gain.set_hero_id(1);
             gain.mutable_modifier()->set_attack(7);
         }},
        {"UserData/HeroDevelop", "data { hero_id: 1 develop_type: COMMON_ONE }", kTwice},
        {"UserData/HeroDevelop", "data { hero_id: 1 develop_type: COMMON_ONE }", kOnce,
         [this] { have(kTrainPotion, 5); }},
        {"Battle/ArenaRank", "", kOnce},
        {"Battle/fight", "data { enemy_player_id: 12 }", kTwice},
        {"UserData/OnlineRewardGet", "data { order_no: 1 }", kOnce,
         [this] { state->mutable_online_reward()->set_ready_at(1); }},
        {kDraw, kKing, kOnce, [this] { have(kDiamond, 0); }},
    };
    for (const auto& [path, input, result, prepare] : calls) {
        SCOPED_TRACE(path);
        prepare();
        heldAfterLogin();
        call(path, input);
        const std::string after = state->player().ShortDebugString();
        const auto answer = call(path, input);
        EXPECT_EQ(codeOf(*answer) != 0, result == kRefused);
        EXPECT_EQ(state->player().ShortDebugString() != after, result == kTwice);
        take(*answer);
        const std::string here = held();
        EXPECT_EQ(here, heldAfterLogin());
    }
}

// He has drawn a hero before, and bought something since: only that answer was lost.
TEST_F(LostAnswers, MakeNoOldDrawANewOne) {
    have(kDiamond, 600);
    call(kDraw, kKing);  // the free one
    EXPECT_EQ(codeOf(*call(kDraw, kKing)), 0);
    call("UserData/Purchase", "data { item_class_id: 17007 count: 2 instant_consume: false }");
    const auto refused = call(kDraw, kKing);
    EXPECT_NE(codeOf(*refused), 0);
    take(*refused);
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kDiamond), countItems(state->player(), kDiamond));
}

// What was sold stays in his list until he tries again, later on.
TEST_F(LostAnswers, AreToldWithWhatHeHasByNow) {
    have(kDiamond, 600);
    giveEquipment(*state->mutable_player(), world.tables, 2001);
    heldAfterLogin();
    call("UserData/EquipmentSell", "data { equipment_ids: 1 }");
    take(*call("UserData/GoldExchange", "data { times: 1 }"));
    take(*call("UserData/EquipmentSell", "data { equipment_ids: 1 }"));
    const std::string here = held();
    EXPECT_EQ(here, heldAfterLogin());
}

// Of the day's reward, which he has from the first try on.
TEST_F(LostAnswers, ShowTheCalendarUntilThePlayerIsInTheTown) {
    const auto isShown = [this] {
        const auto answer = call("game/Enter");
        const auto& events = eventsOf(*answer)->events();
        return std::any_of(events.begin(), events.end(),
                           [](const auto& event) { return event.event() == EventList::LOGIN_REWARD; });
    };
    EXPECT_TRUE(isShown());
    const unsigned coins = countItems(state->player(), kCoin);
    EXPECT_TRUE(isShown());
    call("UserData/DataSync");
    EXPECT_FALSE(isShown());
    EXPECT_EQ(countItems(state->player(), kCoin), coins);
}

}  // namespace
