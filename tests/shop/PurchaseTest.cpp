// Tests for purchases in the shop: prices, quantities, and the requests to the server.
#include "Contract/Game/ShopData/PurchaseInput.pb.h"
#include "shop/Shop.h"
#include "support/English.h"

using namespace qorv;
using namespace scene::shop;
using pb::contract::game::shop_data::PurchaseInput;

namespace {

constexpr const char* kPurchasePath = "UserData/Purchase";

class Purchase : public InShop {
protected:
    /// Taps the buy button in the row with this name.
    static void tapBuyButton(const std::string& name) {
        const engine::Point buyButton{388, centerOfText(name).y - 25};
        tap(buyButton);
        play(0.5);
    }
};

TEST_F(Purchase, PromptDependsOnItemAndBalance) {
    const struct {
        const char* itemName;
        unsigned coins, diamonds;
        ShopItemCategory tab;
        const char *prompt, *button;
        unsigned purchaseCount;
    } cases[] = {
        {"传承药水", 0, 19, kItems, "钻石不足", "取消", 0},
        {"传承药水", 0, 20, kItems, "数量", "确定", 1},
        {"培养药水", 1999, 0, kItems, "兑换", "取消", 0},  // not enough coins: the player can exchange diamonds
        {"培养药水", 2000, 0, kItems, "数量", "取消", 0},
        {"强化石", 400, 0, kItems, "数量", "确定", 1},  // on sale: the usual price is 500
        {"新手礼包", 0, 10, kGiftBags, "花费 10 钻石购买“新手礼包”？", "购买", 1},
        {"新手礼包", 0, 10, kGiftBags, "花费 10 钻石购买“新手礼包”？", "取消", 0},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(std::string(testCase.itemName) + " " + testCase.button);
        setCoinsAndDiamonds(testCase.coins, testCase.diamonds);
        enter(testCase.tab);
        if (!sees(testCase.itemName)) findNodes<ListView>(scene<Scene>()).at(0)->verticalCenterForIndex(8);
        play(0.6);
        const unsigned oldRequestCount = support::server().countRequests(kPurchasePath);
        tapBuyButton(testCase.itemName);
        const auto caseIndex = &testCase - cases;
        saveScreenshot("purchase-" + std::to_string(caseIndex));
        EXPECT_TRUE(sees(testCase.prompt));
        if (sees(testCase.button)) tap(testCase.button);
        play(1);
        EXPECT_EQ(support::server().countRequests(kPurchasePath), oldRequestCount + testCase.purchaseCount);
        EXPECT_EQ(sees("购买成功"), testCase.purchaseCount != 0);
    }
}

TEST_F(Purchase, UsesSalePriceEverywhere) {
    setCoinsAndDiamonds(0, 45);
    enter(kItems);
    const auto& lists = findNodes<ListView>(scene<Scene>());
    lists.at(0)->verticalCenterForIndex(5);
    play(0.5);
    saveScreenshot("items");
    tap("挑战令");  // on sale: costs 20 diamonds instead of 25
    play(0.5);
    saveScreenshot("item");
    EXPECT_TRUE(sees("20"));
    EXPECT_TRUE(sees("25"));
    tap("购买");
    play(0.6);
    auto* const quantityInput = findNodes<panel::quantity_input::QuantityInputUi>(scene<Scene>()).at(0);
    EXPECT_EQ(quantityInput->unitPrice, 20u);
    quantityInput->quantity = 2;
    tap("确定");
    play(0.6);
    EXPECT_EQ(support::server().lastRequest<PurchaseInput>(kPurchasePath).data().count(), 2u);
    EXPECT_FALSE(support::server().lastRequest<PurchaseInput>(kPurchasePath).data().instant_consume());
    EXPECT_TRUE(sees("5")) << "the remaining diamonds";
}

TEST_F(Purchase, RetryAfterLostResponseChargesOnce) {
    const auto itemCount = [](unsigned itemClassId) {
        return user_data::PlayerData::instance().itemQuantityForClassId(itemClassId);
    };
    const struct {
        ShopItemCategory tab;
        const char *name, *button;
        unsigned itemClassId, diamonds, remainingDiamonds;
    } cases[] = {{kItems, "传承药水", "确定", 17003, 37, 17}, {kGiftBags, "新手礼包", "购买", 17045, 100, 90}};
    for (const auto& testCase : cases) {
        setCoinsAndDiamonds(0, testCase.diamonds);
        enter(testCase.tab);
        const unsigned oldItemCount = itemCount(testCase.itemClassId);
        support::server().loseNextResponse(kPurchasePath);
        tapBuyButton(testCase.name);
        tap(testCase.button);
        ASSERT_TRUE(waitFor("重试"));
        play(0.5);
        tap("重试");
        ASSERT_TRUE(waitFor("购买成功。"));
        EXPECT_EQ(itemCount(testCase.itemClassId), oldItemCount + 1);
        EXPECT_TRUE(sees(std::to_string(testCase.remainingDiamonds)));
    }
}

TEST_F(Purchase, KeepsScrollPositionAfterTopUp) {
    enter(kItems);
    auto* const list = findNodes<ListView>(scene<Scene>()).at(0);
    list->verticalCenterForIndex(8);
    play(0.6);
    const float oldScrollPosition = list->tableView()->offset().y;
    engine::Director::instance().push(createNode<Screen>());
    play(0.5);
    engine::Director::instance().pop();
    play(0.5);
    EXPECT_EQ(list->tableView()->offset().y, oldScrollPosition);
    tap("礼包");
    tap("道具");
    play(0.5);
    EXPECT_TRUE(sees("传承药水")) << "switching tabs resets the scroll position";
}

TEST_F(Purchase, ShowsSelectedTabAfterInterruptedAnimation) {
    enter();
    tap("道具");
    tapInstantly(centerOfText("礼包"));
    playWithoutWaiting(0.05);
    tapInstantly(centerOfText("英雄"));
    playWithoutWaiting(0.05);
    tapInstantly(centerOfText("礼包"));
    play(1);
    EXPECT_TRUE(sees("新手礼包"));
    EXPECT_FALSE(sees("精英"));
    tapInstantly(centerOfText("道具"));
    playWithoutWaiting(0.05);
    engine::Director::instance().push(createNode<Screen>());  // open another scene while the lists are sliding
    play(0.5);
    setCoinsAndDiamonds(0, 777);
    engine::Director::instance().pop();
    play(0.5);
    saveScreenshot("again");
    EXPECT_TRUE(sees("圣酒"));
    EXPECT_FALSE(sees("新手礼包"));
    EXPECT_TRUE(sees("777"));
}

using PurchaseInEnglish = support::InEnglish<Purchase>;

TEST_F(PurchaseInEnglish, NamesAndDescriptionsDoNotOverlap) {
    setCoinsAndDiamonds(123456789, 123456789);
    enter();
    saveScreenshot("en-cards");
    constexpr engine::Point kWarriorCard{72, 26};
    tap(kWarriorCard);
    ASSERT_TRUE(waitFor("Claim"));
    play(1);
    saveScreenshot("en-drawn");
    tap("Claim");
    play(1);
    saveScreenshot("en-cards-after");
    tap("Packs");
    play(0.5);
    saveScreenshot("en-packs");
    tap("Items");
    play(0.5);
    saveScreenshot("en-items");
    for (const auto* const row : findNodes<ListItemLayer>(scene<Scene>())) {
        const auto labels = findNodes<engine::TextLabel>(const_cast<ListItemLayer*>(row));
        EXPECT_GT(labels.at(1)->boundingBox().origin.x, labels.at(0)->boundingBox().right()) << labels.at(0)->text();
        EXPECT_LT(labels.at(1)->boundingBox().right(), row->contentSize().width) << labels.at(1)->text();
    }
    tap("Perfect Transfer");
    play(0.5);
    saveScreenshot("en-item");
}

}  // namespace
