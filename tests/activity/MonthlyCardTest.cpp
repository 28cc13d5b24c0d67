// Tests for the monthly card: buying it, and the diamonds that the player receives each day.
#include "activity/Hub.h"
#include "channel/Script.h"
#include "global_data/PlayerStorage.h"
#include "scene/activity/monthly_bonus/MonthlyBonusPanel.h"
#include "scene/town/TownScene.h"
#include "third_party_platform/AnySdkPlatformSdk.h"

using namespace qorv;
using namespace scene::activity;
using monthly_bonus::MonthlyBonusPanel;

namespace {

constexpr const char *kUse = "UserData/MonthlyCardUse", *kNoCard = "还没有购买月卡", *kCredited = "充值已到账";

class MonthlyCard : public InHub {
protected:
    MonthlyCard() {
        channel::script().answers.clear();
        third_party_platform::PluginChannel::getInstance()->loadPlugins();
    }
    void open() {
        enter();
        tap("月卡");
        play(0.6);
    }
    static std::size_t payments() {
        return std::size_t(std::count(channel::script().calls.begin(), channel::script().calls.end(), "pay"));
    }
    static std::vector<ActionButton*> buttons() { return all<ActionButton>(panel<MonthlyBonusPanel>()); }
};

TEST_F(MonthlyCard, PurchasedCardGrantsDailyDiamonds) {
    open();
    EXPECT_TRUE(sees(kNoCard));
    EXPECT_FALSE(buttons()[0]->isVisible());
    picture("card-none");
    const unsigned before = diamonds();
    tap("购买");
    EXPECT_EQ(channel::script().product["Product_Price"], "30");
    channel::tellPayment(0);
    pass(0.3);
    tap("确定");  // closes the message about the pending payment
    ASSERT_TRUE(waitFor(kCredited));
    const std::size_t asked = support::server().countRequests(kRefresh);
    tap("确定");
    play(1);
    EXPECT_EQ(support::server().countRequests(kRefresh), asked + 1);
    EXPECT_TRUE(sees("月卡剩余 31 天"));
    EXPECT_FALSE(buttons()[1]->isAvailable());
    picture("card-bought");
    EXPECT_EQ(diamonds(), before + 300);
    tap("领取");
    play(1);
    EXPECT_EQ(support::server().countRequests(kUse), 1u);
    EXPECT_EQ(diamonds(), before + 400);
    picture("card-diamonds");
    tap("收下");
    play(0.5);
    EXPECT_FALSE(buttons()[0]->isAvailable());
    picture("card-taken");
}

TEST_F(MonthlyCard, PaymentIsCreditedAfterLeavingTheHub) {
    open();
    tap("购买");
    routes::toTown();
    ASSERT_TRUE(playUntil([] { return scene<scene::town::Scene>(); }));
    channel::tellPayment(0);
    EXPECT_TRUE(waitFor(kCredited));
}

TEST_F(MonthlyCard, RejectsSecondPurchaseWhilePaymentIsPending) {
    open();
    tap("购买");
    channel::tellPayment(0);
    pass(0.3);
    tap("确定");
    tap("购买");
    EXPECT_TRUE(sees("上一张月卡正在到账，请稍候"));
    EXPECT_EQ(payments(), 1u);
}

TEST_F(MonthlyCard, ReopenedPanelShowsNoOldPaymentMessage) {
    open();
    tap("购买");
    panel<monthly_bonus::MonthlyBonusUi>()->closeWithReason(0);
    play(0.6);
    channel::tellPayment(0);
    ASSERT_TRUE(waitFor(kCredited));
    tap("确定");
    play(1);
    tap("月卡");
    play(0.6);
    EXPECT_TRUE(sees("月卡剩余 31 天"));
    EXPECT_FALSE(sees("确定"));
}

TEST_F(MonthlyCard, ButtonsAndPricesMatchCardStatus) {
    const struct {
        const char* status;
        const char* text;
        bool canTake, canBuy, pays;
    } cases[] = {
        {"left_days: 0 is_avaliable_today: false charge_option { pay_id: 1 price: 29.9 daily_diamond: 100 }", kNoCard,
         false, true, true},
        {"left_days: 7 is_avaliable_today: true charge_option { pay_id: 1 price: 128 daily_diamond: 1000 left_days: 9 "
         "}",
         "月卡剩余 7 天", true, true, false},
        {"left_days: 8 is_avaliable_today: false", "月卡剩余 8 天", false, false, false},
        {"left_days: 0 is_avaliable_today: false", kNoCard, false, true, false},
    };
    const char* const digits[][2] = {{"29.9", "3100"}, {"128", "31000"}, {"0", "0"}, {"0", "0"}};
    int number = 0;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.status);
        answerRefresh(std::string("activity_ids: 95009 monthly_card_status { ") + c.status + " }");
        open();
        picture("card-" + std::to_string(number));
        EXPECT_TRUE(sees(c.text));
        EXPECT_EQ(buttons()[0]->isAvailable(), c.canTake);
        EXPECT_EQ(buttons()[1]->isAvailable(), c.canBuy);
        const auto labels = all<control::LabelAtlasWithKerning>(panel<MonthlyBonusPanel>());
        const auto shows = [&](const char* text) {
            return std::any_of(labels.begin(), labels.end(), [&](auto* label) { return label->text() == text; });
        };
        EXPECT_TRUE(shows(digits[number][0]));
        EXPECT_TRUE(shows(digits[number][1]));
        ++number;
        const std::size_t before = payments();
        if (c.canBuy) tap("购买");
        EXPECT_EQ(payments() - before, c.pays);
        if (!c.pays) continue;
        channel::tellPayment(1);
        play(1);
        EXPECT_FALSE(sees("充值没有成功")) << "this panel doesn't report failed payments";
    }
}

}  // namespace
