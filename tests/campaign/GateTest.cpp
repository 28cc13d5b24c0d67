// Tests for starting a battle in a level, and for sweeping a level (collecting its rewards without a battle). Players
// who lack energy, attempts or tokens can buy them first; the battle or sweep then starts automatically.
#include "Contract/Game/BattleData/LevelChallengeInput.pb.h"
#include "Contract/Game/BattleData/LevelClearInput.pb.h"
#include "Contract/Game/ShopData/PurchaseInput.pb.h"
#include "Contract/Game/ShopData/PurchaseOutput.pb.h"
#include "campaign/Campaign.h"
#include "sandbox/Growth.h"

using namespace qorv;
using namespace pb::contract::game::battle_data;
using campaign_data::BattleButtonType;
using campaign_data::SweepButtonState;
using campaign_data::SweepConditions;
using pb::contract::game::shop_data::PurchaseInput;

namespace qorv::campaign_data {
void PrintTo(const SweepButtonState& state, std::ostream* out) { *out << int(state.type) << " x" << state.count; }
}  // namespace qorv::campaign_data

namespace {

TEST(SweepRule, OffersSweepOrMissingResource) {
    const auto kSweep = BattleButtonType::kSweep, kTokens = BattleButtonType::kBuyTokens,
               kEnergy = BattleButtonType::kRecoverEnergy, kReset = BattleButtonType::kReset;
    const struct {
        SweepConditions conditions;
        SweepButtonState expectedState;
    } cases[] = {
        {{.energy = 50, .energyPerSweep = 5, .remainingAttempts = 3, .sweepTokens = 9}, {kSweep, 3}},
        {{.energy = 12, .energyPerSweep = 5, .remainingAttempts = 3, .sweepTokens = 9}, {kSweep, 2}},
        {{.energy = 500, .energyPerSweep = 5, .remainingAttempts = 50, .sweepTokens = 99}, {kSweep, 10}},
        {{.energy = 100, .energyPerSweep = 0, .remainingAttempts = 50, .sweepTokens = 4}, {kSweep, 4}},
        {{.energy = 10, .energyPerSweep = 6, .remainingAttempts = 3, .sweepTokens = 0}, {kTokens, 1}},
        {{.energy = 4, .energyPerSweep = 5, .remainingAttempts = 3, .sweepTokens = 9}, {kEnergy, 0}},
        {{.energy = 0, .energyPerSweep = 0, .remainingAttempts = 3, .sweepTokens = 0}, {kEnergy, 0}},
        {{.energy = 0, .energyPerSweep = 5, .remainingAttempts = 0, .sweepTokens = 0}, {kReset, 0}},
        {{.energy = 99, .energyPerSweep = 5, .remainingAttempts = 8, .sweepTokens = 9, .isTrialLevel = true},
         {kSweep, 1}},
        {{.energy = 99, .energyPerSweep = 5, .remainingAttempts = 8, .sweepTokens = 0, .isTrialLevel = true},
         {kTokens, 1}},
    };
    for (const auto& [conditions, expectedState] : cases) EXPECT_EQ(sweepButtonStateOf(conditions), expectedState);
}

class BattleAndSweep : public InCampaign {
protected:
    /// The player's resources, and the number of attempts and energy refills used today.
    struct Resources {
        unsigned energy = 50, diamonds = 1000, wine = 0, tokens = 5, usedAttempts = 0, energyRefills = 0;
    };
    void enter(const Resources& resources, unsigned playerLevel = 30) {
        changeLevel([&](sandbox::Player& player, Level& level) {
            auto& status = *player.mutable_status();
            status.set_level(playerLevel);
            status.set_energy(resources.energy);
            status.set_max_energy(50);
            status.set_holy_water_consumed_times(resources.energyRefills);
            status.set_holy_water_max_times(5);
            setItems(player, sandbox::kDiamond, resources.diamonds);
            setItems(player, kEnergyRecovery, resources.wine);
            setItems(player, kSweepToken, resources.tokens);
            level.set_times(resources.usedAttempts);
            level.set_rating(3);
            level.set_first_time_challenge(false);
        });
        InCampaign::enter();
        knownRequestCount_ = support::server().requests().size();
    }
    /// Returns the paths of all requests since the previous call to this function, except background syncs.
    std::vector<std::string> takeNewRequestPaths() {
        std::vector<std::string> paths;
        const auto requests = support::server().requests();
        for (std::size_t i = knownRequestCount_; i < requests.size(); ++i)
            if (requests[i].path.find("Sync") == std::string::npos) paths.push_back(requests[i].path);
        knownRequestCount_ = requests.size();
        return paths;
    }
    static void tapWhenVisible(const char* text) {
        ASSERT_TRUE(waitFor(text)) << text;
        play(0.4);
        tap(text);
        play(0.5);
    }

private:
    std::size_t knownRequestCount_ = 0;
};

constexpr const char *kChallengePath = "Battle/LevelChallenge", *kClearPath = "Battle/LevelClear",
                     *kResetPath = "Battle/LevelReset", *kPurchasePath = "UserData/Purchase",
                     *kUsePath = "UserData/ItemUse";

TEST_F(BattleAndSweep, BuysMissingResourcesAndContinues) {
    const struct {
        const char* name;
        engine::Point button;
        Resources resources;
        std::vector<const char*> popupButtons;
        std::vector<std::string> requestPaths;
    } cases[] = {
        {"fight", kBattleButton, {}, {}, {kChallengePath}},
        {"fight-wine", kBattleButton, {.energy = 0, .wine = 1}, {"饮用圣酒"}, {kUsePath, kChallengePath}},
        {"fight-energy", kBattleButton, {.energy = 0}, {"购买并饮用"}, {kPurchasePath, kChallengePath}},
        {"fight-tries", kBattleButton, {.usedAttempts = 10}, {"购买"}, {kChallengePath}},
        {"fight-all",
         kBattleButton,
         {.energy = 0, .usedAttempts = 10},
         {"购买并饮用", "购买"},
         {kPurchasePath, kChallengePath}},
        {"sweep", kSweepButton, {}, {}, {kClearPath}},
        {"sweep-wine", kSweepButton, {.energy = 0, .wine = 1}, {"饮用圣酒"}, {kUsePath, kClearPath}},
        {"sweep-tokens", kSweepButton, {.tokens = 0}, {"购买"}, {kPurchasePath, kClearPath}},
        {"sweep-tries", kSweepButton, {.usedAttempts = 10}, {"购买"}, {kResetPath, kClearPath}},
        {"sweep-all",
         kSweepButton,
         {.energy = 0, .tokens = 0, .usedAttempts = 10},
         {"购买", "购买并饮用", "购买"},
         {kResetPath, kPurchasePath, kPurchasePath, kClearPath}},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.name);
        enter(testCase.resources);
        saveScreenshot(std::string("gate-") + testCase.name);
        tap(testCase.button);
        for (const char* const text : testCase.popupButtons) tapWhenVisible(text);
        play(0.5);
        EXPECT_EQ(takeNewRequestPaths(), testCase.requestPaths);
        if (testCase.button == kBattleButton)
            EXPECT_EQ(support::server().lastRequest<LevelChallengeInput>(kChallengePath).data().use_diamond(),
                      testCase.resources.usedAttempts > 0);
        else
            EXPECT_EQ(support::server().lastRequest<LevelClearInput>(kClearPath).data().count(),
                      testCase.resources.tokens ? 5u : 10u);
    }
}

TEST_F(BattleAndSweep, ShowsOfferAgainAfterCancelledPurchase) {
    const struct {
        Resources resources;
        const char* popupButton;
        std::string requestPath;
    } cases[] = {{{.tokens = 0}, "购买", kPurchasePath}, {{.energy = 0, .wine = 1}, "饮用圣酒", kUsePath}};
    for (const auto& [resources, popupButton, requestPath] : cases) {
        enter(resources);
        support::server().setNextError(requestPath, 5, "商店关门了");
        tap(kSweepButton);
        tapWhenVisible(popupButton);
        EXPECT_TRUE(sees("商店关门了"));
        tapWhenVisible("取消");
        tapWhenVisible(popupButton);
        EXPECT_EQ(takeNewRequestPaths(), (std::vector<std::string>{requestPath, requestPath, kClearPath}));
    }
    EXPECT_EQ(support::server().lastRequest<PurchaseInput>(kPurchasePath).data().count(), 10u);
}

// The purchase succeeds on the server, but its response is lost, and the player cancels.
TEST_F(BattleAndSweep, CancelledPurchaseNeverStartsBattle) {
    enter({.energy = 0});
    support::server().loseNextResponse(kPurchasePath);
    tap(kBattleButton);
    tapWhenVisible("购买并饮用");
    tapWhenVisible("取消");
    EXPECT_TRUE(sees("购买成功"));
    EXPECT_EQ(takeNewRequestPaths(), (std::vector<std::string>{kPurchasePath, kPurchasePath}));
}

// The first request uses up all sweep tokens, but its response is lost. The retry must still return the sweep's result.
TEST_F(BattleAndSweep, RetryAfterLostResponseShowsSweepResult) {
    enter({});
    support::server().loseNextResponse(kClearPath);
    tap(kSweepButton);
    tapWhenVisible("重试");
    EXPECT_TRUE(waitFor("扫荡结果"));
}

// After a lost response, the player can retry or cancel. In both cases, the server returns the result of the first
// request instead of charging twice. However, a purchase only starts the battle if the player hasn't cancelled.
TEST_F(BattleAndSweep, ChargesOnceWhenResponseIsLost) {
    const struct {
        Resources resources;
        engine::Point button;
        const char* offerButton;
        std::vector<std::string> requestPaths;
        unsigned price;
    } cases[] = {{{.energy = 0, .energyRefills = 2},
                  kBattleButton,
                  "购买并饮用",
                  {kPurchasePath, kPurchasePath, kChallengePath},
                  50},
                 {{.energy = 0, .wine = 2, .energyRefills = 2},
                  kBattleButton,
                  "饮用圣酒",
                  {kUsePath, kUsePath, kChallengePath},
                  0},
                 {{.usedAttempts = 10}, kSweepButton, "购买", {kResetPath, kResetPath, kClearPath}, 20},
                 {{.usedAttempts = 10}, kBattleButton, "购买", {kChallengePath, kChallengePath}, 20}};
    for (const auto& testCase : cases) {
        for (const std::string errorButton : {"重试", "取消"}) {
            SCOPED_TRACE(testCase.offerButton + errorButton);
            changeLevel([](sandbox::Player&, Level& level) { level.set_reset_times(0); });
            enter(testCase.resources);
            support::server().loseNextResponse(testCase.requestPaths.front());
            tap(testCase.button);
            tapWhenVisible(testCase.offerButton);
            tapWhenVisible(errorButton.c_str());
            play(0.5);
            auto requestPaths = testCase.requestPaths;
            if (errorButton == "取消") requestPaths.resize(2);
            EXPECT_EQ(takeNewRequestPaths(), requestPaths);
            changeLevel([&](sandbox::Player& player, Level&) {
                EXPECT_GE(sandbox::countItems(player, kDiamond), testCase.resources.diamonds - testCase.price);
                // Wine restores energy. If the player had two bottles, exactly one must have been used.
                const unsigned remainingWine = testCase.resources.wine / 2;
                EXPECT_EQ(sandbox::countItems(player, kEnergyRecovery), remainingWine);
            });
        }
    }
}

// In this test, the player levels up by buying energy. The level-up popup must wait until the sweep has finished and
// its result is closed.
TEST_F(BattleAndSweep, ShowsLevelUpOnlyAfterSweepResult) {
    enter({.energy = 0});
    support::server().setHandler<PurchaseInput, pb::contract::game::shop_data::PurchaseOutput>(
        kPurchasePath, [](sandbox::CallContext& context, const auto&, auto& output) {
            context.player->mutable_status()->set_energy(50);
            sandbox::giveExperience(*context.player, context.world.tables, 100, *output.mutable_events());
        });
    support::server().holdRequests(kClearPath);
    tap(kSweepButton);
    ASSERT_TRUE(waitFor("购买并饮用"));
    play(0.4);
    tapInstantly(centerOfText("购买并饮用"));
    auto& director = engine::Director::instance();
    ASSERT_TRUE(support::repeatUntil([&] { director.step(0.01); },
                                     [] { return support::server().countRequests(kClearPath) != 0; }));
    for (int i = 0; i < 100; ++i) director.step(0.05);
    EXPECT_FALSE(sees("升到 31 级！"));
    tapInstantly(kSweepButton);
    support::server().releaseRequests(kClearPath);
    ASSERT_TRUE(waitFor("扫荡结果"));
    play(1);
    saveScreenshot("gate-swept");
    EXPECT_FALSE(sees("升到 31 级！"));
    tap("确定");
    EXPECT_TRUE(waitFor("升到 31 级！"));
    EXPECT_EQ(takeNewRequestPaths(), (std::vector<std::string>{kPurchasePath, kClearPath}));
}

TEST_F(BattleAndSweep, OffersTopUpIfDiamondsAreInsufficient) {
    for (const auto& [resources, offerButton] : {std::pair{Resources{.energy = 0, .diamonds = 1}, "购买并饮用"},
                                                 {Resources{.diamonds = 1, .tokens = 0}, "购买"},
                                                 {Resources{.diamonds = 1, .usedAttempts = 10}, "购买"}}) {
        enter(resources);
        tap(kSweepButton);
        tapWhenVisible(offerButton);
        EXPECT_TRUE(sees("前往充值"));
        tapWhenVisible("取消");
        EXPECT_EQ(sees(offerButton), resources.usedAttempts == 0)
            << "after 'Cancel', every offer must reappear except the one for attempts";
        EXPECT_TRUE(takeNewRequestPaths().empty());
    }
}

TEST_F(BattleAndSweep, CancelledPaidBattleDoesNotChargeNextBattle) {
    enter({.usedAttempts = 10});
    support::server().setNextError(kChallengePath, 5, "道路不通");
    tap(kBattleButton);
    tapWhenVisible("购买");
    tapWhenVisible("取消");
    changeLevel([](auto&, Level& level) { level.set_times(0); });
    campaign_data::CampaignData::put(player.campaign());
    tap(kBattleButton);
    play(0.5);
    EXPECT_EQ(takeNewRequestPaths(), (std::vector<std::string>{kChallengePath, kChallengePath}));
    EXPECT_FALSE(support::server().lastRequest<LevelChallengeInput>(kChallengePath).data().use_diamond());
}

TEST_F(BattleAndSweep, LockedSweepOffersNoPurchases) {
    enter({.energy = 0, .tokens = 0}, 1);
    tap(kSweepButton);
    play(0.5);
    EXPECT_TRUE(sees("达到 2 级后开启。"));
    EXPECT_TRUE(takeNewRequestPaths().empty());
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
    changeLevel([](auto&, Level& level) { level.set_rating(2); });
    InCampaign::enter();
    saveScreenshot("gate-two-stars");
    (void)takeNewRequestPaths();  // discards the requests so far
    tap(kSweepButton);
    EXPECT_TRUE(takeNewRequestPaths().empty());
}

}  // namespace
