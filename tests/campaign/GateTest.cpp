// Tests for starting a battle in a level, and for sweeping a level (collecting its rewards without a battle). If the
// player lacks energy, attempts or tokens, the client offers to buy them and then continues without another tap.
#include "Contract/Game/BattleData/LevelChallengeInput.pb.h"
#include "Contract/Game/BattleData/LevelClearInput.pb.h"
#include "Contract/Game/ShopData/PurchaseInput.pb.h"
#include "Contract/Game/ShopData/PurchaseOutput.pb.h"
#include "campaign/Campaign.h"
#include "sandbox/Growth.h"

using namespace qorv;
using namespace pb::contract::game::battle_data;
using campaign_data::BattleButtonType;
using campaign_data::SweepConditions;
using campaign_data::SweepOffer;
using pb::contract::game::shop_data::PurchaseInput;

namespace qorv::campaign_data {
void PrintTo(const SweepOffer& offer, std::ostream* out) { *out << int(offer.type) << " x" << offer.count; }
}  // namespace qorv::campaign_data

namespace {

TEST(SweepRule, OffersSweepOrMissingResource) {
    const auto kSweep = BattleButtonType::kSweep, kTokens = BattleButtonType::kBuyTokens,
               kEnergy = BattleButtonType::kRecoverEnergy, kReset = BattleButtonType::kReset;
    const struct {
        SweepConditions conditions;
        SweepOffer offer;
    } cases[] = {
        {{.energy = 50, .cost = 5, .triesLeft = 3, .tokens = 9}, {kSweep, 3}},
        {{.energy = 12, .cost = 5, .triesLeft = 3, .tokens = 9}, {kSweep, 2}},
        {{.energy = 500, .cost = 5, .triesLeft = 50, .tokens = 99}, {kSweep, 10}},
        {{.energy = 100, .cost = 0, .triesLeft = 50, .tokens = 4}, {kSweep, 4}},
        {{.energy = 10, .cost = 6, .triesLeft = 3, .tokens = 0}, {kTokens, 1}},
        {{.energy = 4, .cost = 5, .triesLeft = 3, .tokens = 9}, {kEnergy, 0}},
        {{.energy = 0, .cost = 0, .triesLeft = 3, .tokens = 0}, {kEnergy, 0}},
        {{.energy = 0, .cost = 5, .triesLeft = 0, .tokens = 0}, {kReset, 0}},
        {{.energy = 99, .cost = 5, .triesLeft = 8, .tokens = 9, .isConditional = true}, {kSweep, 1}},
        {{.energy = 99, .cost = 5, .triesLeft = 8, .tokens = 0, .isConditional = true}, {kTokens, 1}},
    };
    for (const auto& [conditions, offer] : cases) EXPECT_EQ(sweepOffer(conditions), offer);
}

class BattleAndSweep : public InCampaign {
protected:
    /// The player's resources. `times` is the number of today's attempts, `drinks` the number of today's energy
    /// refills.
    struct Player {
        unsigned energy = 50, diamonds = 1000, wine = 0, tokens = 5, times = 0, drinks = 0;
    };
    void enter(const Player& with, unsigned playerLevel = 30) {
        change([&](sandbox::Player& player, Level& level) {
            auto& status = *player.mutable_status();
            status.set_level(playerLevel);
            status.set_energy(with.energy);
            status.set_max_energy(50);
            status.set_holy_water_consumed_times(with.drinks);
            status.set_holy_water_max_times(5);
            setItems(player, sandbox::kDiamond, with.diamonds);
            setItems(player, kEnergyRecovery, with.wine);
            setItems(player, kSweepToken, with.tokens);
            level.set_times(with.times);
            level.set_rating(3);
            level.set_first_time_challenge(false);
        });
        InCampaign::enter();
        known_ = support::server().requests().size();
    }
    /// Returns the paths of all requests since the previous call to this function, except background syncs.
    std::vector<std::string> calls() {
        std::vector<std::string> paths;
        const auto all = support::server().requests();
        for (std::size_t i = known_; i < all.size(); ++i)
            if (all[i].path.find("Sync") == std::string::npos) paths.push_back(all[i].path);
        known_ = all.size();
        return paths;
    }
    static void tapWhenShown(const char* text) {
        ASSERT_TRUE(waitFor(text)) << text;
        play(0.4);
        tap(text);
        play(0.5);
    }

private:
    std::size_t known_ = 0;
};

constexpr const char *kChallenge = "Battle/LevelChallenge", *kClear = "Battle/LevelClear",
                     *kReset = "Battle/LevelReset", *kProgress = "Game/CampaignGet", *kPurchase = "UserData/Purchase",
                     *kUse = "UserData/ItemUse";

TEST_F(BattleAndSweep, BuysMissingResourcesAndContinues) {
    const struct {
        const char* name;
        engine::Point button;
        Player with;
        std::vector<const char*> answers;
        std::vector<std::string> calls;
    } cases[] = {
        {"fight", kFight, {}, {}, {kChallenge}},
        {"fight-wine", kFight, {.energy = 0, .wine = 1}, {"饮用圣酒"}, {kUse, kChallenge}},
        {"fight-energy", kFight, {.energy = 0}, {"购买并饮用"}, {kPurchase, kChallenge}},
        {"fight-tries", kFight, {.times = 10}, {"购买"}, {kChallenge}},
        {"fight-all", kFight, {.energy = 0, .times = 10}, {"购买并饮用", "购买"}, {kPurchase, kChallenge}},
        {"sweep", kSweep, {}, {}, {kClear}},
        {"sweep-wine", kSweep, {.energy = 0, .wine = 1}, {"饮用圣酒"}, {kUse, kClear}},
        {"sweep-tokens", kSweep, {.tokens = 0}, {"购买"}, {kPurchase, kClear}},
        {"sweep-tries", kSweep, {.times = 10}, {"购买"}, {kReset, kClear}},
        {"sweep-all",
         kSweep,
         {.energy = 0, .tokens = 0, .times = 10},
         {"购买", "购买并饮用", "购买"},
         {kReset, kPurchase, kPurchase, kClear}},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        enter(one.with);
        picture(std::string("gate-") + one.name);
        tap(one.button);
        for (const char* const text : one.answers) tapWhenShown(text);
        play(0.5);
        EXPECT_EQ(calls(), one.calls);
        if (one.button == kFight)
            EXPECT_EQ(support::server().lastRequest<LevelChallengeInput>(kChallenge).data().use_diamond(),
                      one.with.times > 0);
        else
            EXPECT_EQ(support::server().lastRequest<LevelClearInput>(kClear).data().count(),
                      one.with.tokens ? 5u : 10u);
    }
}

TEST_F(BattleAndSweep, ShowsOfferAgainAfterCancelledPurchase) {
    const struct {
        Player with;
        const char* offer;
        std::string call;
    } cases[] = {{{.tokens = 0}, "购买", kPurchase}, {{.energy = 0, .wine = 1}, "饮用圣酒", kUse}};
    for (const auto& [with, offer, call] : cases) {
        enter(with);
        support::server().setNextError(call, 5, "商店关门了");
        tap(kSweep);
        tapWhenShown(offer);
        EXPECT_TRUE(sees("商店关门了"));
        tapWhenShown("取消");
        tapWhenShown(offer);
        EXPECT_EQ(calls(), (std::vector<std::string>{call, call, kClear}));
    }
    EXPECT_EQ(support::server().lastRequest<PurchaseInput>(kPurchase).data().count(), 10u);
}

// A background sync delivers the energy before the player cancels the purchase.
TEST_F(BattleAndSweep, CancelledPurchaseNeverStartsBattle) {
    enter({.energy = 0});
    support::server().loseNextResponse(kPurchase);
    tap(kFight);
    tapWhenShown("购买并饮用");
    ASSERT_TRUE(waitFor("重试"));
    sync();
    tapWhenShown("取消");
    EXPECT_EQ(calls(), std::vector<std::string>{kPurchase});
}

// The first request uses up the last attempts, tokens or diamonds, and a background sync delivers the new numbers. If
// the player taps the button again, he must get the result of this request.
TEST_F(BattleAndSweep, RepeatsLostRequestAfterSync) {
    const struct {
        Player with;
        engine::Point button;
        const char* offer;
        std::string call;
    } cases[] = {{{.times = 9}, kFight, nullptr, kChallenge},
                 {{.diamonds = 20, .times = 10}, kFight, "购买", kChallenge},
                 {{.tokens = 5}, kSweep, nullptr, kClear}};
    for (const auto& [with, button, offer, call] : cases) {
        SCOPED_TRACE(testing::Message() << call << ' ' << with.times);
        change([](sandbox::Player&, Level& level) { level.set_reset_times(0); });
        enter(with);
        support::server().loseNextResponse(call);
        tap(button);
        if (offer) tapWhenShown(offer);
        cancelAndSync();
        unsigned energy = 0;
        change([&](sandbox::Player& player, Level&) { energy = player.status().energy(); });
        tap(button);
        play(0.5);
        EXPECT_EQ(calls(), (std::vector<std::string>{call, call}));
        change([&](sandbox::Player& player, Level&) { EXPECT_EQ(player.status().energy(), energy); });
    }
}

// The first request uses up all sweep tokens, but its response is lost. The retry must still return the sweep's result.
TEST_F(BattleAndSweep, RetryAfterLostResponseShowsSweepResult) {
    enter({});
    support::server().loseNextResponse(kClear);
    tap(kSweep);
    tapWhenShown("重试");
    EXPECT_TRUE(waitFor("扫荡结果"));
}

// After a lost response, the player can retry, or cancel and tap the button again. In both cases, the server returns
// the result of the first request instead of charging twice.
TEST_F(BattleAndSweep, ChargesOnceWhenResponseIsLost) {
    const struct {
        Player with;
        engine::Point button;
        const char* offer;
        std::vector<std::string> calls;
        unsigned price;
    } cases[] = {{{.energy = 0, .drinks = 2}, kFight, "购买并饮用", {kPurchase, kPurchase, kChallenge}, 50},
                 {{.energy = 0, .wine = 2, .drinks = 2}, kFight, "饮用圣酒", {kUse, kUse, kChallenge}, 0},
                 {{.times = 10}, kSweep, "购买", {kReset, kReset, kClear}, 20},
                 {{.times = 10}, kFight, "购买", {kChallenge, kChallenge}, 20}};
    for (const auto& one : cases) {
        for (const std::string choice : {"重试", "取消"}) {
            SCOPED_TRACE(one.offer + choice);
            change([](sandbox::Player&, Level& level) { level.set_reset_times(0); });
            enter(one.with);
            support::server().loseNextResponse(one.calls.front());
            tap(one.button);
            tapWhenShown(one.offer);
            tapWhenShown(choice.c_str());
            if (choice == "取消") {
                if (!sees(one.offer)) tap(one.button);
                tapWhenShown(one.offer);
            }
            play(0.5);
            EXPECT_EQ(calls(), one.calls);
            change([&](sandbox::Player& player, Level&) {
                EXPECT_GE(sandbox::countItems(player, kDiamond), 1000 - one.price);
                EXPECT_EQ(sandbox::countItems(player, kEnergyRecovery), one.with.wine / 2);
            });
        }
    }
}

// In this test, buying energy also raises the player's level. The message about the new level must wait until the sweep
// has finished and its result is closed.
TEST_F(BattleAndSweep, ShowsLevelUpOnlyAfterSweepResult) {
    enter({.energy = 0});
    support::server().setHandler<PurchaseInput, pb::contract::game::shop_data::PurchaseOutput>(
        kPurchase, [](sandbox::CallContext& context, const auto&, auto& output) {
            context.player->mutable_status()->set_energy(50);
            sandbox::giveExperience(*context.player, context.world.tables, 100, *output.mutable_events());
        });
    support::server().holdResponses(kClear);
    tap(kSweep);
    ASSERT_TRUE(waitFor("购买并饮用"));
    play(0.4);
    press(middle("购买并饮用"));
    auto& director = engine::Director::instance();
    ASSERT_TRUE(support::repeatUntil([&] { director.step(0.01); },
                                     [] { return support::server().countRequests(kClear) != 0; }));
    for (int i = 0; i < 100; ++i) director.step(0.05);
    EXPECT_FALSE(sees("升到 31 级！"));
    press(kSweep);
    support::server().releaseResponses(kClear);
    ASSERT_TRUE(waitFor("扫荡结果"));
    play(1);
    picture("gate-swept");
    EXPECT_FALSE(sees("升到 31 级！"));
    tap("确定");
    EXPECT_TRUE(waitFor("升到 31 级！"));
    EXPECT_EQ(calls(), (std::vector<std::string>{kPurchase, kClear}));
}

TEST_F(BattleAndSweep, OffersTopUpIfDiamondsAreInsufficient) {
    for (const auto& [with, offer] : {std::pair{Player{.energy = 0, .diamonds = 1}, "购买并饮用"},
                                      {Player{.diamonds = 1, .tokens = 0}, "购买"},
                                      {Player{.diamonds = 1, .times = 10}, "购买"}}) {
        enter(with);
        tap(kSweep);
        tapWhenShown(offer);
        EXPECT_TRUE(sees("前往充值"));
        tapWhenShown("取消");
        EXPECT_EQ(sees(offer), with.times == 0) << "only the offer to buy attempts must not reappear";
        EXPECT_TRUE(calls().empty());
    }
}

TEST_F(BattleAndSweep, CancelledPaidBattleDoesNotChargeNextBattle) {
    enter({.times = 10});
    support::server().setNextError(kChallenge, 5, "道路不通");
    tap(kFight);
    tapWhenShown("购买");
    tapWhenShown("取消");
    change([](auto&, Level& level) { level.set_times(0); });
    campaign_data::CampaignData::put(player.campaign());
    tap(kFight);
    play(0.5);
    EXPECT_EQ(calls(), (std::vector<std::string>{kChallenge, kChallenge}));
    EXPECT_FALSE(support::server().lastRequest<LevelChallengeInput>(kChallenge).data().use_diamond());
}

TEST_F(BattleAndSweep, LockedSweepOffersNoPurchases) {
    enter({.energy = 0, .tokens = 0}, 1);
    tap(kSweep);
    play(0.5);
    EXPECT_TRUE(sees("达到 2 级后开启。"));
    EXPECT_TRUE(calls().empty());
}

TEST_F(BattleAndSweep, OffersSweepAgainAfterEnergyRecovers) {
    enter({.energy = 0});
    EXPECT_TRUE(sees("恢复体力"));
    engine::Director::instance().step(3600);
    play(1.1);
    EXPECT_FALSE(sees("恢复体力"));
}

TEST_F(BattleAndSweep, DisabledSweepButtonSendsNoRequest) {
    enter({});
    change([](auto&, Level& level) { level.set_rating(2); });
    InCampaign::enter();
    picture("gate-two-stars");
    (void)calls();
    tap(kSweep);
    EXPECT_TRUE(calls().empty());
}

}  // namespace
