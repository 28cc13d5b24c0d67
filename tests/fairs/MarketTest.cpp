// Tests for the markets: their lists of products, purchases, and the travelling merchant, who leaves after some time.
#include "Contract/Game/Market/MarketInfoInput.pb.h"
#include "Contract/Game/Market/MarketInfoOutput.pb.h"
#include "Contract/Game/Market/MarketPurchaseInput.pb.h"
#include "fairs/ActivityPanels.h"
#include "scene/activity/market/MarketPanel.h"
#include "support/English.h"

using namespace qorv;
using namespace scene::activity::market;
using pb::contract::game::market::MarketInfoInput;
using pb::contract::game::market::MarketInfoOutput;
using pb::contract::game::market::MarketPurchaseInput;

namespace {

constexpr const char *kInfoPath = "Market/MarketInfo", *kPurchasePath = "Market/MarketPurchase",
                     *kResetPath = "Market/MarketReset";

class Markets : public ActivityPanels {
protected:
    Markets() { setActivities(""); }

    /// Makes the server return this market from now on. `market` is in protobuf text format.
    static void setMarketResponse(const std::string& market) {
        support::server().setHandler<MarketInfoInput, MarketInfoOutput>(
            kInfoPath, [market](sandbox::CallContext&, const MarketInfoInput&, MarketInfoOutput& output) {
                *output.mutable_data()->mutable_market() = support::parseText<Market>(market);
            });
    }
    ListItemLayer* findRow(const std::string& name) {
        for (ListItemLayer* const row : findNodes<ListItemLayer>(screen.get()))
            for (const auto* const label : findNodes<engine::TextLabel>(row))
                if (label->text() == name) return row;
        ADD_FAILURE() << "row not found: " << name;
        return nullptr;
    }
    void tapBuyButton(const std::string& name) {
        if (auto* const row = findRow(name)) tapRelativeTo(row, {356, 19});
        play(0.4);
    }
};

TEST_F(Markets, ChecksBalanceForEachCurrency) {
    constexpr unsigned kScore = 17071, kJasper = 17128, kJade = 17129;
    const struct {
        const char* currency;
        unsigned itemClassId, balance;
        const char* expectedText;
        bool canBuy;
    } cases[] = {
        {"COIN", kCoin, 79, "兑换", false},
        {"COIN", kCoin, 80, "确认购买", true},
        {"DIAMOND", kDiamond, 79, "钻石不足", false},
        {"DIAMOND", kDiamond, 80, "确认购买", true},
        {"ArenaScore", kScore, 79, "竞技积分不足。去竞技场获取吗？", false},
        {"Jasper", kJasper, 79, "青玉不足", false},
        {"Jade", kJade, 79, "白玉不足", false},
        {"Jade", kJade, 80, "确认购买", true},
        {"MONEY", kCoin, 5000, "集市", false},
    };
    support::server().setNextError(kPurchasePath, 9, "服务器正忙");
    for (const auto& testCase : cases) {
        SCOPED_TRACE(std::string(testCase.currency) + " " + std::to_string(testCase.balance));
        setItems({{testCase.itemClassId, testCase.balance}});
        setMarketResponse(
            "type: BlackMarket Products { product_id: 7 item_class_id: 17007 avatar_class_id: 17007 quantity: 2 "
            "name: 'wine' price: 100 is_on_sale: true on_sale_price: 80 currency_type: " +
            std::string(testCase.currency) + " }");
        const auto panel = openPanel<MarketPanel>(kNormal);
        const unsigned oldRequestCount = support::server().countRequests(kPurchasePath);
        tapBuyButton("wine");
        const auto caseIndex = &testCase - cases;
        saveScreenshot("refusal-" + std::to_string(caseIndex));
        EXPECT_TRUE(sees(testCase.expectedText));
        if (testCase.canBuy) tap("确定");
        play(0.3);
        EXPECT_EQ(support::server().countRequests(kPurchasePath), oldRequestCount + testCase.canBuy);
        if (testCase.canBuy) {
            const auto purchaseData = support::server().lastRequest<MarketPurchaseInput>(kPurchasePath).data();
            EXPECT_EQ(purchaseData.product_id(), 7u);
            EXPECT_EQ(purchaseData.market_type(), pb::entity::game::market_data::BlackMarket);
        }
        panel->removeFromParent();
        play(0.5);
    }
}

TEST_F(Markets, RecycledRowsShowCorrectProducts) {
    // With eighteen rows, the list has to reuse its cells for products that look different.
    std::string market;
    for (int index = 0; index < 18; ++index) {
        const std::string number = std::to_string(index);
        market += "Products { product_id: " + number +
                  " item_class_id: 17007 avatar_class_id: 17007 price: 100 name: 'thing-" + number +
                  "-' is_on_sale: " + (index % 2 ? "true" : "false") +
                  " on_sale_price: 70 is_sold_out: " + (index % 3 == 0 ? "true" : "false") +
                  (index % 5 == 0 ? " quality: S" : "") + " }";
    }
    setMarketResponse(market);
    const auto panel = openPanel<MarketPanel>(kBlack);
    for (const unsigned centerIndex : {1u, 9u, 16u, 5u, 12u, 0u}) {
        panel->view()->list().verticalCenterForIndex(centerIndex);
        play(0.7);
        saveScreenshot("rows-" + std::to_string(centerIndex));
        for (int index = 0; index < 18; ++index) {
            const std::string name = "thing-" + std::to_string(index) + "-";
            if (!sees(name)) continue;
            SCOPED_TRACE(name);
            std::set<std::string> visibleTexts;
            for (auto* const label : findNodes<engine::TextLabel>(findRow(name))) {
                bool isVisible = !label->text().empty();
                for (const engine::Node* node = label; node; node = node->parent()) isVisible &= node->isVisible();
                if (isVisible) visibleTexts.insert(label->text());
            }
            EXPECT_EQ(visibleTexts.contains("已售罄"), index % 3 == 0);
            EXPECT_EQ(visibleTexts.contains("购买"), index % 3 != 0);
            EXPECT_EQ(visibleTexts.contains("70"), index % 2 == 1);
            EXPECT_TRUE(visibleTexts.contains("100"));
        }
    }
}

TEST_F(Markets, RefreshingProductsCostsCoins) {
    setItems({{kCoin, 1999}});
    const auto panel = openPanel<MarketPanel>(kNormal);
    saveScreenshot("market");
    EXPECT_EQ(Activities::instance().normalMarketActivity().todo_count(), 0u);
    tap("换一批");
    EXPECT_TRUE(sees("花费 2000 金币换一批商品？\n今天已经换过 0 次。"));
    tap("确定");
    play(0.5);
    EXPECT_TRUE(sees("兑换"));  // the popup that exchanges diamonds for coins is open
    EXPECT_EQ(support::server().countRequests(kResetPath), 0u);
    tap("取消");
    play(0.5);

    setItems({{kCoin, 9999}});
    const std::string oldProductName = panel->view()->list().rows()->Get(0).name();
    tap("换一批");
    tap("确定");
    play(0.5);
    EXPECT_NE(panel->view()->list().rows()->Get(0).name(), oldProductName);
    EXPECT_TRUE(sees("7,999")) << "the refresh must cost 2,000 coins";

    support::server().updateTestPlayer(
        [](sandbox::PlayerState& state) { state.mutable_markets(0)->set_reset_count(4); });
    support::server().loseNextResponse(kResetPath);
    tap("换一批");
    tap("确定");
    play(0.5);
    tap("重试");
    EXPECT_TRUE(sees("5,999")) << "retrying the last refresh of the day must not charge again";

    setMarketResponse("reset_times: 3 reset_times_max: 3");
    panel->removeFromParent();
    play(0.1);
    openPopup(panel);
    tap("换一批");
    EXPECT_TRUE(sees("今天不能再换商品了。"));
}

TEST_F(Markets, ChargesOnceWhenResponseIsLost) {
    setItems({{kCoin, 9000}, {17007, 0}});
    const auto panel = openPanel<MarketPanel>(kNormal);
    support::server().loseNextResponse(kPurchasePath);
    tapBuyButton("圣酒");
    saveScreenshot("purchase");
    tap("确定");
    ASSERT_TRUE(waitFor("重试"));
    tap("重试");
    play(0.5);
    saveScreenshot("purchased");
    EXPECT_EQ(itemCount(17007), 1u);
    EXPECT_EQ(itemCount(kCoin), 6000u) << "the retry must not charge again";
    EXPECT_TRUE(sees("6,000"));
    EXPECT_TRUE(sees("已售罄"));
    tap("圣酒");
    play(0.5);
    saveScreenshot("item");
    EXPECT_TRUE(sees("恢复 50 点体力。"));
}

TEST_F(Markets, OpenMarketRestocksOnNewDay) {
    setItems({{kCoin, 9000}});
    const auto panel = openPanel<MarketPanel>(kNormal);
    tapBuyButton("圣酒");
    tap("确定");
    play(0.5);
    EXPECT_TRUE(sees("已售罄"));
    constexpr int kSecondsPerHour = 60 * 60;
    support::server().updateWorld(
        [](sandbox::World& world) { world.now = [] { return support::kNow + 20 * kSecondsPerHour; }; });
    support::setDeviceClock(support::kNow + 24 * kSecondsPerHour);
    play(2);
    EXPECT_FALSE(sees("已售罄"));
}

TEST_F(Markets, ShowsDetailCardForEachProductType) {
    const auto panel = openPanel<MarketPanel>(kBlack);
    for (const char* const name : {"月影", "晨曦长剑", "月蚀"}) {
        panel->view()->list().verticalCenterForIndex(name == std::string("月影") ? 0 : 3);
        play(0.6);
        tap(name);
        play(0.5);
        saveScreenshot(std::string("card-") + name);
        EXPECT_GT(findNodes<control::QualityIcon>(screen.get()).size(), 0u);
        const auto cards = panel->children().back()->children();
        ASSERT_EQ(cards.size(), 1u) << name;
        cards.front()->removeFromParent();
        play(0.1);
    }
}

TEST_F(Markets, RefreshButtonDoesNothingWithoutData) {
    support::server().setNextError(kInfoPath, 9, "服务器正忙");
    const auto panel = openPanel<MarketPanel>(kNormal);
    ASSERT_TRUE(waitFor("服务器正忙"));
    tap("取消");
    play(0.5);
    tap("换一批");
    play(0.3);
    saveScreenshot("empty");
    EXPECT_FALSE(sees("确定"));
}

class Merchant : public Markets {
protected:
    static constexpr auto kProduct =
        "Products { product_id: 1 item_class_id: 17007 avatar_class_id: 17007 name: 'wine' }";
    static std::string merchantMarket(int seconds) {
        return "type: WanderMarket station_type: Impermanent reset_hint_text: 'in {0}, {0}!' remaining_time: " +
               std::to_string(seconds) + " " + kProduct;
    }
};

TEST_F(Merchant, ShowsTimeUntilDeparture) {
    const struct {
        int seconds;
        const char* hint;
    } cases[] = {{125, "in 2 分 5 秒, 2 分 5 秒!"},
                 {60, "in 1 分 0 秒, 1 分 0 秒!"},
                 {59, "in 59 秒, 59 秒!"},
                 {3725, "in 2 分 5 秒, 2 分 5 秒!"}};
    for (const auto& testCase : cases) {
        setMarketResponse(merchantMarket(testCase.seconds));
        const engine::Ref<MarketPanel> panel = createNode<MarketPanel>(kWandering);
        startOpeningPopup(panel);
        play(0.1);
        EXPECT_TRUE(sees(testCase.hint)) << testCase.seconds;
        panel->removeFromParent();
    }
    setMarketResponse(std::string("station_type: Permanent reset_hint_text: 'each {0}' ") + kProduct);
    openPanel<MarketPanel>(kNormal);
    EXPECT_TRUE(sees("each {0}"));
}

TEST_F(Merchant, DepartureClosesOpenItemDetails) {
    setMarketResponse(merchantMarket(6));
    const auto panel = openPanel<MarketPanel>(kWandering);
    tap("wine");
    play(0.5);
    EXPECT_TRUE(sees("圣酒"));
    ASSERT_TRUE(waitFor("商人已经启程，去往下一座城镇。"));
    play(0.5);
    saveScreenshot("left");
    tap("确定");
    play(1);
    EXPECT_EQ(closeReason, kMerchantLeft);
    setMarketResponse(merchantMarket(100));
    openPopup(panel);
    saveScreenshot("back");
    EXPECT_FALSE(sees("圣酒")) << "the item details must close when the merchant leaves";
    EXPECT_TRUE(sees("wine"));
}

TEST_F(Merchant, WaitsUntilFailedPurchaseIsRetried) {
    setItems({{kCoin, 9000}});
    setMarketResponse(merchantMarket(6));
    openPanel<MarketPanel>(kWandering);
    support::server().setNextError(kPurchasePath, 9, "服务器正忙");
    tapBuyButton("wine");
    tap("确定");
    play(10);
    EXPECT_FALSE(sees("商人已经启程"));
    tap("取消");
    play(2);
    EXPECT_TRUE(sees("商人已经启程"));
}

using MarketsInEnglish = support::InEnglish<Markets>;

TEST_F(MarketsInEnglish, LongNamesFitIntoRows) {
    setItems({{kCoin, 123456789}, {kDiamond, 123456789}});
    setMarketResponse(
        "Products { item_class_id: 17007 price: 12345678 is_on_sale: true on_sale_price: 9876543 item_description: "
        "'That' "
        "name: 'The extraordinarily long name of a thing that nobody has ever seen' }"
        "Products { item_class_id: 17007 name: 'Perfect Transfer Potion' item_description: 'Transfers all of it' }");
    for (const MarketType type : {kNormal, kBlack, kWandering}) {
        const auto panel = openPanel<MarketPanel>(type);
        saveScreenshot("en-market-" + std::to_string(type));
        for (auto* const row : findNodes<ListItemLayer>(screen.get()))
            for (auto* const label : findNodes<engine::TextLabel>(row))
                EXPECT_LT(label->toWorldSpace({label->contentSize().width, 0}).x,
                          row->toWorldSpace({row->contentSize().width, 0}).x)
                    << label->text();
        panel->removeFromParent();
        play(0.1);
    }
}

}  // namespace
