// Tests for purchases in the shop: prices, quantities, and the requests to the server.
#include "Contract/Game/ShopData/PurchaseInput.pb.h"
#include "shop/Shop.h"
#include "support/English.h"

using namespace qorv;
using namespace scene::shop;
using pb::contract::game::shop_data::PurchaseInput;

namespace {

constexpr const char* kPurchaseCall = "UserData/Purchase";

class Purchase : public InShop {
protected:
    /// Taps the buy button in the row with this name.
    static void buy(const std::string& name) {
        const float row = middle(name).y;
        tap(engine::Point{388, row - 25});
        play(0.5);
    }
};

TEST_F(Purchase, PromptDependsOnItemAndBalance) {
    const struct {
        const char* item;
        unsigned coins, diamonds;
        ShopItemCategory tab;
        const char *sees, *answer;
        unsigned bought;
    } cases[] = {
        {"传承药水", 0, 19, kItems, "钻石不足", "取消", 0},
        {"传承药水", 0, 20, kItems, "数量", "确定", 1},
        {"培养药水", 1999, 0, kItems, "兑换", "取消", 0},  // not enough coins: the player can exchange diamonds
        {"培养药水", 2000, 0, kItems, "数量", "取消", 0},
        {"强化石", 400, 0, kItems, "数量", "确定", 1},  // on sale: the usual price is 500
        {"新手礼包", 0, 10, kGiftBags, "花费 10 钻石购买“新手礼包”？", "购买", 1},
        {"新手礼包", 0, 10, kGiftBags, "花费 10 钻石购买“新手礼包”？", "取消", 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.item) + " " + c.answer);
        setPurse(c.coins, c.diamonds);
        enter(c.tab);
        if (!sees(c.item)) all<ListView>(scene<Scene>()).at(0)->verticalCenterForIndex(8);
        play(0.6);
        const unsigned before = support::server().countRequests(kPurchaseCall);
        buy(c.item);
        picture("purchase-" + std::to_string(&c - cases));
        EXPECT_TRUE(sees(c.sees));
        if (sees(c.answer)) tap(c.answer);
        play(1);
        EXPECT_EQ(support::server().countRequests(kPurchaseCall), before + c.bought);
        EXPECT_EQ(sees("购买成功"), c.bought != 0);
    }
}

TEST_F(Purchase, UsesSalePriceEverywhere) {
    setPurse(0, 45);
    enter(kItems);
    const auto& lists = all<ListView>(scene<Scene>());
    lists.at(0)->verticalCenterForIndex(5);
    play(0.5);
    picture("items");
    tap("挑战令");  // on sale: costs 20 diamonds instead of 25
    play(0.5);
    picture("item");
    EXPECT_TRUE(sees("20"));
    EXPECT_TRUE(sees("25"));
    tap("购买");
    play(0.6);
    auto* const quantity = all<panel::quantity_input::QuantityInputUi>(scene<Scene>()).at(0);
    EXPECT_EQ(quantity->unitPrice, 20u);
    quantity->quantity = 2;
    tap("确定");
    play(0.6);
    EXPECT_EQ(support::server().lastRequest<PurchaseInput>(kPurchaseCall).data().count(), 2u);
    EXPECT_FALSE(support::server().lastRequest<PurchaseInput>(kPurchaseCall).data().instant_consume());
    EXPECT_TRUE(sees("5")) << "the remaining diamonds";
}

TEST_F(Purchase, RetryAfterLostResponseChargesOnce) {
    const auto have = [](unsigned item) { return user_data::PlayerData::instance().itemQuantityForClassId(item); };
    const struct {
        ShopItemCategory tab;
        const char *name, *answer;
        unsigned item, diamonds, left;
    } cases[] = {{kItems, "传承药水", "确定", 17003, 37, 17}, {kGiftBags, "新手礼包", "购买", 17045, 100, 90}};
    for (const auto& c : cases) {
        setPurse(0, c.diamonds);
        enter(c.tab);
        const unsigned before = have(c.item);
        support::server().loseNextResponse(kPurchaseCall);
        buy(c.name);
        tap(c.answer);
        ASSERT_TRUE(waitFor("重试"));
        play(0.5);
        tap("重试");
        ASSERT_TRUE(waitFor("购买成功。"));
        EXPECT_EQ(have(c.item), before + 1);
        EXPECT_TRUE(sees(std::to_string(c.left)));
    }
}

TEST_F(Purchase, KeepsScrollPositionAfterTopUp) {
    enter(kItems);
    auto* const list = all<ListView>(scene<Scene>()).at(0);
    list->verticalCenterForIndex(8);
    play(0.6);
    const float place = list->tableView()->offset().y;
    engine::Director::instance().push(createNode<Screen>());
    play(0.5);
    engine::Director::instance().pop();
    play(0.5);
    EXPECT_EQ(list->tableView()->offset().y, place);
    tap("礼包");
    tap("道具");
    play(0.5);
    EXPECT_TRUE(sees("传承药水")) << "switching tabs resets the scroll position";
}

TEST_F(Purchase, ShowsSelectedTabAfterInterruptedAnimation) {
    enter();
    tap("道具");
    press(middle("礼包"));
    pass(0.05);
    press(middle("英雄"));
    pass(0.05);
    press(middle("礼包"));
    play(1);
    EXPECT_TRUE(sees("新手礼包"));
    EXPECT_FALSE(sees("精英"));
    press(middle("道具"));
    pass(0.05);
    engine::Director::instance().push(createNode<Screen>());  // open another scene while the lists are sliding
    play(0.5);
    setPurse(0, 777);
    engine::Director::instance().pop();
    play(0.5);
    picture("again");
    EXPECT_TRUE(sees("圣酒"));
    EXPECT_FALSE(sees("新手礼包"));
    EXPECT_TRUE(sees("777"));
}

using PurchaseInEnglish = support::InEnglish<Purchase>;

TEST_F(PurchaseInEnglish, NamesAndDescriptionsDoNotOverlap) {
    setPurse(123456789, 123456789);
    enter();
    picture("en-cards");
    tap(engine::Point{72, 26});
    ASSERT_TRUE(waitFor("Claim"));
    play(1);
    picture("en-drawn");
    tap("Claim");
    play(1);
    picture("en-cards-after");
    tap("Packs");
    play(0.5);
    picture("en-packs");
    tap("Items");
    play(0.5);
    picture("en-items");
    for (const auto* const row : all<ListItemLayer>(scene<Scene>())) {
        const auto labels = all<engine::TextLabel>(const_cast<ListItemLayer*>(row));
        EXPECT_GT(labels.at(1)->boundingBox().origin.x, labels.at(0)->boundingBox().right()) << labels.at(0)->text();
        EXPECT_LT(labels.at(1)->boundingBox().right(), row->contentSize().width) << labels.at(1)->text();
    }
    tap("Perfect Transfer");
    play(0.5);
    picture("en-item");
}

}  // namespace
