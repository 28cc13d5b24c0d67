// Tests for the markets: their lists of products, purchases, and the travelling merchant, who leaves after some time.
#include "Contract/Game/Market/MarketInfoInput.pb.h"
#include "Contract/Game/Market/MarketInfoOutput.pb.h"
#include "Contract/Game/Market/MarketPurchaseInput.pb.h"
#include "fairs/Fairs.h"
#include "scene/activity/market/MarketPanel.h"
#include "support/English.h"

using namespace qorv;
using namespace scene::activity::market;
using pb::contract::game::market::MarketInfoInput;
using pb::contract::game::market::MarketInfoOutput;
using pb::contract::game::market::MarketPurchaseInput;

namespace {

constexpr const char *kInfo = "Market/MarketInfo", *kPurchase = "Market/MarketPurchase", *kReset = "Market/MarketReset";

class Markets : public Fairs {
protected:
    Markets() { setActivities(""); }

    /// Makes the server return this market from now on. `market` is in protobuf text format.
    static void offer(const std::string& market) {
        support::server().setHandler<MarketInfoInput, MarketInfoOutput>(
            kInfo, [market](sandbox::CallContext&, const MarketInfoInput&, MarketInfoOutput& output) {
                *output.mutable_data()->mutable_market() = support::parseText<Market>(market);
            });
    }
    ListItemLayer* row(const std::string& name) {
        for (ListItemLayer* const layer : all<ListItemLayer>(screen.get()))
            for (const auto* const label : all<engine::TextLabel>(layer))
                if (label->text() == name) return layer;
        ADD_FAILURE() << "row not found: " << name;
        return nullptr;
    }
    void buy(const std::string& name) {
        if (auto* const layer = row(name)) tapRelativeTo(layer, {356, 19});
        play(0.4);
    }
};

TEST_F(Markets, ChecksBalanceForEachCurrency) {
    constexpr unsigned kScore = 17071, kJasper = 17128, kJade = 17129;
    const struct {
        const char* currency;
        unsigned purse, held;
        const char* sees;
        bool buys;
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
    support::server().setNextError(kPurchase, 9, "服务器正忙");
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.currency) + " " + std::to_string(c.held));
        setItems({{c.purse, c.held}});
        offer(
            "type: BlackMarket Products { product_id: 7 item_class_id: 17007 avatar_class_id: 17007 quantity: 2 "
            "name: 'wine' price: 100 is_on_sale: true on_sale_price: 80 currency_type: " +
            std::string(c.currency) + " }");
        const auto panel = open<MarketPanel>(kNormal);
        const unsigned before = support::server().countRequests(kPurchase);
        buy("wine");
        picture("refusal-" + std::to_string(&c - cases));
        EXPECT_TRUE(sees(c.sees));
        if (c.buys) tap("确定");
        play(0.3);
        EXPECT_EQ(support::server().countRequests(kPurchase), before + c.buys);
        if (c.buys) {
            const auto sent = support::server().lastRequest<MarketPurchaseInput>(kPurchase).data();
            EXPECT_EQ(sent.product_id(), 7u);
            EXPECT_EQ(sent.market_type(), pb::entity::game::market_data::BlackMarket);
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
    offer(market);
    const auto panel = open<MarketPanel>(kBlack);
    for (const unsigned middle : {1u, 9u, 16u, 5u, 12u, 0u}) {
        panel->view()->list().verticalCenterForIndex(middle);
        play(0.7);
        picture("rows-" + std::to_string(middle));
        for (int index = 0; index < 18; ++index) {
            const std::string name = "thing-" + std::to_string(index) + "-";
            if (!sees(name)) continue;
            SCOPED_TRACE(name);
            std::set<std::string> shown;
            for (auto* const label : all<engine::TextLabel>(row(name))) {
                bool isVisible = !label->text().empty();
                for (const engine::Node* node = label; node; node = node->parent()) isVisible &= node->isVisible();
                if (isVisible) shown.insert(label->text());
            }
            EXPECT_EQ(shown.contains("已售罄"), index % 3 == 0);
            EXPECT_EQ(shown.contains("购买"), index % 3 != 0);
            EXPECT_EQ(shown.contains("70"), index % 2 == 1);
            EXPECT_TRUE(shown.contains("100"));
        }
    }
}

TEST_F(Markets, RefreshingProductsCostsCoins) {
    setItems({{kCoin, 1999}});
    const auto panel = open<MarketPanel>(kNormal);
    picture("market");
    EXPECT_EQ(Activities::instance().normalMarketActivity().todo_count(), 0u);
    tap("换一批");
    EXPECT_TRUE(sees("花费 2000 金币换一批商品？\n今天已经换过 0 次。"));
    tap("确定");
    play(0.5);
    EXPECT_TRUE(sees("兑换"));  // the popup that exchanges diamonds for coins is open
    EXPECT_EQ(support::server().countRequests(kReset), 0u);
    tap("取消");
    play(0.5);

    setItems({{kCoin, 9999}});
    const std::string first = panel->view()->list().rows()->Get(0).name();
    tap("换一批");
    tap("确定");
    play(0.5);
    EXPECT_NE(panel->view()->list().rows()->Get(0).name(), first);
    EXPECT_TRUE(sees("7,999")) << "the refresh must cost 2,000 coins";

    support::server().changePlayer([](sandbox::PlayerState& state) { state.mutable_markets(0)->set_reset_count(4); });
    support::server().loseNextResponse(kReset);
    tap("换一批");
    tap("确定");
    play(0.5);
    tap("重试");
    EXPECT_TRUE(sees("5,999")) << "retrying the last refresh of the day must not charge again";

    offer("reset_times: 3 reset_times_max: 3");
    panel->removeFromParent();
    play(0.1);
    show(panel);
    tap("换一批");
    EXPECT_TRUE(sees("今天不能再换商品了。"));
}

TEST_F(Markets, ChargesOnceWhenResponseIsLost) {
    setItems({{kCoin, 9000}, {17007, 0}});
    const auto panel = open<MarketPanel>(kNormal);
    support::server().loseNextResponse(kPurchase);
    buy("圣酒");
    picture("purchase");
    tap("确定");
    ASSERT_TRUE(waitFor("重试"));
    tap("重试");
    play(0.5);
    picture("purchased");
    EXPECT_EQ(held(17007), 1u);
    EXPECT_EQ(held(kCoin), 6000u) << "the retry must not charge again";
    EXPECT_TRUE(sees("6,000"));
    EXPECT_TRUE(sees("已售罄"));
    tap("圣酒");
    play(0.5);
    picture("item");
    EXPECT_TRUE(sees("恢复 50 点体力。"));
}

TEST_F(Markets, ShowsDetailCardForEachProductType) {
    const auto panel = open<MarketPanel>(kBlack);
    for (const char* const name : {"月影", "晨曦长剑", "月蚀"}) {
        panel->view()->list().verticalCenterForIndex(name == std::string("月影") ? 0 : 3);
        play(0.6);
        tap(name);
        play(0.5);
        picture(std::string("card-") + name);
        EXPECT_GT(all<control::QualityIcon>(screen.get()).size(), 0u);
        const auto cards = panel->children().back()->children();
        ASSERT_EQ(cards.size(), 1u) << name;
        cards.front()->removeFromParent();
        play(0.1);
    }
}

TEST_F(Markets, RefreshButtonDoesNothingWithoutData) {
    support::server().setNextError(kInfo, 9, "服务器正忙");
    const auto panel = open<MarketPanel>(kNormal);
    ASSERT_TRUE(waitFor("服务器正忙"));
    tap("取消");
    play(0.5);
    tap("换一批");
    play(0.3);
    picture("empty");
    EXPECT_FALSE(sees("确定"));
}

class Merchant : public Markets {
protected:
    static constexpr auto kGoods =
        "Products { product_id: 1 item_class_id: 17007 avatar_class_id: 17007 name: 'wine' }";
    static std::string merchant(int seconds) {
        return "type: WanderMarket station_type: Impermanent reset_hint_text: 'in {0}, {0}!' remaining_time: " +
               std::to_string(seconds) + " " + kGoods;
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
    for (const auto& c : cases) {
        offer(merchant(c.seconds));
        const engine::Ref<MarketPanel> panel = createNode<MarketPanel>(kWandering);
        add(panel);
        play(0.1);
        EXPECT_TRUE(sees(c.hint)) << c.seconds;
        panel->removeFromParent();
    }
    offer(std::string("station_type: Permanent reset_hint_text: 'each {0}' ") + kGoods);
    open<MarketPanel>(kNormal);
    EXPECT_TRUE(sees("each {0}"));
}

TEST_F(Merchant, DepartureClosesOpenItemDetails) {
    offer(merchant(6));
    const auto panel = open<MarketPanel>(kWandering);
    tap("wine");
    play(0.5);
    EXPECT_TRUE(sees("圣酒"));
    ASSERT_TRUE(waitFor("商人已经启程，去往下一座城镇。"));
    play(0.5);
    picture("left");
    tap("确定");
    play(1);
    EXPECT_EQ(closed, kMerchantLeft);
    offer(merchant(100));
    show(panel);
    picture("back");
    EXPECT_FALSE(sees("圣酒")) << "the item details must close when the merchant leaves";
    EXPECT_TRUE(sees("wine"));
}

using MarketsInEnglish = support::InEnglish<Markets>;

TEST_F(MarketsInEnglish, LongNamesFitIntoRows) {
    setItems({{kCoin, 123456789}, {kDiamond, 123456789}});
    offer(
        "Products { item_class_id: 17007 price: 12345678 is_on_sale: true on_sale_price: 9876543 item_description: "
        "'That' "
        "name: 'The extraordinarily long name of a thing that nobody has ever seen' }"
        "Products { item_class_id: 17007 name: 'Perfect Transfer Potion' item_description: 'Transfers all of it' }");
    for (const MarketType type : {kNormal, kBlack, kWandering}) {
        const auto panel = open<MarketPanel>(type);
        picture("en-market-" + std::to_string(type));
        for (auto* const layer : all<ListItemLayer>(screen.get()))
            for (auto* const label : all<engine::TextLabel>(layer))
                EXPECT_LT(label->toWorldSpace({label->contentSize().width, 0}).x,
                          layer->toWorldSpace({layer->contentSize().width, 0}).x)
                    << label->text();
        panel->removeFromParent();
        play(0.1);
    }
}

}  // namespace
