// Tests screens with countdowns: if a response is lost and the player retries the request minutes later, the repeated
// response contains old times. The screen must then show the same as one that has just been opened.
#include <atomic>

#include "Routes.h"
#include "global_data/ActivityId.h"
#include "heroes/Heroes.h"
#include "scene/activity/ActivityScene.h"
#include "scene/enhance/EnhanceScene.h"
#include "scene/shop/ShopScene.h"
#include "user_data/EquipmentData.h"
#include "utility/GlobalScheduler.h"

using namespace qorv;
using scene::Ident;

namespace {

class LateRetry : public Heroes {
protected:
    LateRetry() {
        for (const unsigned currency : {sandbox::kCoin, sandbox::kDiamond}) setItems(currency, 1'000'000);
        changePlayer([this](sandbox::Player& player) {
            constexpr unsigned kStaff = 2002;
            equipmentId = sandbox::giveEquipment(player, *tables, kStaff).equipment_id();
        });
        // The servers' clock advances with the game time.
        static std::atomic<std::int64_t> now = support::kNow;
        clockConnection =
            utility::GlobalScheduler::instance()->tickSignal.connect([](float seconds) { now += int(seconds); });
        support::server().updateWorld([](sandbox::World& world) { world.now = [] { return now.load(); }; });
    }

    struct Action {
        const char *name, *path;
        std::function<void()> openScreen, start;
    };
    std::vector<Action> actions() const {
        const auto openForge = [this] {
            const auto equipment = user_data::PlayerData::instance().equipmentForId(equipmentId);
            engine::Director::instance().replace(createNode<scene::enhance::Scene>(Ident::kFormation, equipment));
        };
        const auto openShop = [] {
            engine::Director::instance().replace(createNode<scene::shop::Scene>(Ident::kTown, scene::shop::kHeroCards));
        };
        const auto openActivity = [](unsigned activityId) { return [=] { routes::toActivityPanel(activityId); }; };
        const auto tapPoint = [](engine::Point point) { return [=] { tap(point); }; };
        const auto buyFromMerchant = [] {
            tap("购买");
            play(0.5);
            tap("确定");
        };
        const auto sendBoat = [] {
            tap("运送货物");
            play(0.5);
            tap("开船");
        };
        constexpr engine::Point kEnhanceButton{398, 52}, kWarriorCard{72, 26};
        return {{"forge", "UserData/EquipmentUpgrade", openForge, tapPoint(kEnhanceButton)},
                {"shop", "UserData/HeroDrawNew", openShop, tapPoint(kWarriorCard)},
                {"merchant", "Market/MarketPurchase", openActivity(kWanderingMarket), buyFromMerchant},
                {"ferry", "StyxFerry/Ferry", openActivity(kStyxFerry), sendBoat}};
    }
    /// Returns all visible countdowns, such as "01:23:45" or "12 分 3 秒", without the seconds.
    static std::vector<std::string> visibleCountdowns() {
        std::vector<std::string> countdowns;
        for (engine::TextLabel* const label :
             findNodes<engine::TextLabel>(engine::Director::instance().runningScene())) {
            const std::string& text = label->text();
            const std::size_t end = std::min(text.rfind(':'), text.rfind("分"));
            const auto nodes = label->selfAndAncestors();
            const bool isVisible =
                std::all_of(nodes.begin(), nodes.end(), [](const auto& node) { return node->isVisible(); });
            if (isVisible && end != std::string::npos) countdowns.push_back(text.substr(0, end));
        }
        return countdowns;
    }
    static void closeResult() {
        for (const char* const text : {"收下", "点击任意处继续"})
            if (sees(text)) tap(text);
        constexpr engine::Point kBackButton{22, 284};
        if (sees("换一批货物")) tap(kBackButton);  // returns to the first page of the ferry
        play(1);
    }

    unsigned equipmentId = 0;
    utility::TickConnection clockConnection;
};

TEST_F(LateRetry, ScreenShowsCurrentCountdowns) {
    screen = nullptr;
    for (const Action& action : actions()) {
        SCOPED_TRACE(action.name);
        action.openScreen();
        play(3);
        support::server().loseNextResponse(action.path);
        action.start();
        ASSERT_TRUE(waitFor("重试"));
        constexpr int kSecondsBeforeRetry = 150;
        for (int second = 0; second < kSecondsBeforeRetry; ++second) engine::Director::instance().step(1);
        tap("重试");
        play(2);
        saveScreenshot(std::string("late-result-") + action.name);
        closeResult();
        saveScreenshot(std::string("late-") + action.name);
        const auto countdowns = visibleCountdowns();
        EXPECT_FALSE(countdowns.empty());
        action.openScreen();
        play(2);
        saveScreenshot(std::string("late-reopened-") + action.name);
        EXPECT_EQ(countdowns, visibleCountdowns());
    }
}

TEST_F(LateRetry, FailedReloadIsRepeatedInBackground) {
    screen = nullptr;
    const Action forge = actions().front();
    forge.openScreen();
    play(3);
    support::server().loseNextResponse(forge.path);
    forge.start();
    ASSERT_TRUE(waitFor("重试"));
    constexpr const char* kReloadPath = "UserData/ForgeStatusGet";
    support::server().cutNextResponse(kReloadPath);
    tap("重试");
    play(2);
    EXPECT_TRUE(sees("点击任意处继续"));
    EXPECT_FALSE(sees("重试"));
    const std::size_t requests = support::server().countRequests(kReloadPath);
    support::setDeviceClock(support::kNow + 60);
    play(2);
    EXPECT_EQ(support::server().countRequests(kReloadPath), requests + 1);
}

}  // namespace
