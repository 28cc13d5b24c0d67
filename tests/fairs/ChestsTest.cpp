// Tests for treasure chests: opening one or several at once, and buying chests and keys.
#include "Contract/Game/ShopData/PurchaseInput.pb.h"
#include "Contract/Game/UserData/ItemUseInput.pb.h"
#include "fairs/ActivityPanels.h"
#include "scene/activity/open_box/OpenBoxPanel.h"
#include "support/English.h"

using namespace qorv;
using namespace scene::activity::open_box;
using pb::contract::game::shop_data::PurchaseInput;
using pb::contract::game::user_data::ItemUseInput;

namespace {

constexpr const char *kUsePath = "UserData/ItemUse", *kPurchasePath = "UserData/Purchase";
constexpr unsigned kWoodenChest = 17017, kWoodenKey = 17013, kGoldenChest = 17014, kGoldenKey = 17010;

class Chests : public ActivityPanels {
protected:
    enum ChestButton { kOpenButton, kBuyKeysButton, kOpenBatchButton };
    /// Taps one of a chest's three buttons.
    static void tapButton(const OpenBoxPanel& panel, TreasureBoxType chestType, ChestButton button) {
        constexpr float kButtonHeights[] = {98, 63, 25};
        tapRelativeTo(panel.view()->boxes()[chestType], {53, kButtonHeights[button]});
        play(0.3);
    }
};

TEST_F(Chests, BatchOpensUpToTenChestsWithKeys) {
    const struct {
        unsigned chests, keys, openedChests;
    } cases[] = {{3, 12, 3}, {12, 3, 3}, {15, 15, 10}, {0, 5, 0}, {5, 0, 0}};
    for (const auto& testCase : cases) {
        SCOPED_TRACE(std::to_string(testCase.chests) + " chests, " + std::to_string(testCase.keys) + " keys");
        setItems({{kWoodenChest, testCase.chests}, {kWoodenKey, testCase.keys}});
        const auto panel = openPanel<OpenBoxPanel>();
        const unsigned oldRequestCount = support::server().countRequests(kUsePath);
        const auto caseIndex = &testCase - cases;
        saveScreenshot("chests-" + std::to_string(caseIndex));
        tapButton(*panel, kWooden, kOpenBatchButton);
        EXPECT_EQ(support::server().countRequests(kUsePath), oldRequestCount + (testCase.openedChests != 0));
        if (testCase.openedChests != 0) {
            EXPECT_EQ(support::server().lastRequest<ItemUseInput>(kUsePath).data().count(), testCase.openedChests);
            ASSERT_TRUE(waitFor("金币"));
            play(1);
            constexpr engine::Point kOutsidePopup{20, 160};
            tap(kOutsidePopup);
            play(1);
            EXPECT_EQ(itemCount(kWoodenChest), testCase.chests - testCase.openedChests);
        }
        panel->removeFromParent();
        play(0.1);
    }
}

TEST_F(Chests, AwardsRewardFromDisplayedList) {
    setItems({{kGoldenChest, 1}, {kGoldenKey, 1}});
    support::server().updateWorld([](sandbox::World& world) { world.rollPercent = [] { return 0.0f; }; });
    const auto panel = openPanel<OpenBoxPanel>();
    tapButton(*panel, kGolden, kOpenButton);
    EXPECT_TRUE(waitFor("月影"));
}

TEST_F(Chests, ShowsBonusOfReceivedEquipment) {
    setItems({{kGoldenChest, 1}, {kGoldenKey, 1}});
    // With this random number, the chest contains the third of its possible rewards, a sword.
    support::server().updateWorld([](sandbox::World& world) { world.rollPercent = [] { return 5.9f; }; });
    const auto panel = openPanel<OpenBoxPanel>();
    tapButton(*panel, kGolden, kOpenButton);
    ASSERT_TRUE(waitFor("晨曦长剑"));
    play(1);
    saveScreenshot("chests-equipment");
    EXPECT_TRUE(sees("+60"));
}

TEST_F(Chests, SellsMissingChestsAndKeys) {
    const struct {
        unsigned chests, keys;
        Chests::ChestButton button;
        const char* offer;
    } cases[] = {{0, 0, kOpenButton, "金宝箱不足。每个 60 钻石，要购买吗？"},
                 {1, 0, kOpenButton, "金钥匙不足。每个 40 钻石，要购买吗？"},
                 {0, 0, kBuyKeysButton, "金钥匙不足。每个 40 钻石，要购买吗？"},
                 {0, 1, kBuyKeysButton, nullptr}};
    for (const auto& testCase : cases) {
        setItems({{kGoldenChest, testCase.chests}, {kGoldenKey, testCase.keys}, {kDiamond, 100}});
        const auto panel = openPanel<OpenBoxPanel>();
        tapButton(*panel, kGolden, testCase.button);
        const bool expectsOffer = testCase.offer != nullptr;
        EXPECT_EQ(sees("取消"), expectsOffer);
        EXPECT_TRUE(!expectsOffer || sees(testCase.offer));
        panel->removeFromParent();
        play(0.1);
    }

    setItems({{kGoldenKey, 0}, {kDiamond, 100}});
    const auto panel = openPanel<OpenBoxPanel>();
    tapButton(*panel, kGolden, kBuyKeysButton);
    saveScreenshot("buy");
    tap("购买");
    play(0.6);
    saveScreenshot("how-many");
    auto* const quantityInput = findNodes<panel::quantity_input::QuantityInputUi>(panel.get()).at(0);
    EXPECT_EQ(quantityInput->maxQuantity, 2u) << "100 diamonds are enough for two keys";
    quantityInput->quantity = 2;
    tap("确定");
    ASSERT_TRUE(waitFor("购买成功"));
    EXPECT_EQ(itemCount(kGoldenKey), 2u);
    EXPECT_EQ(support::server().lastRequest<PurchaseInput>(kPurchasePath).data().item_class_id(), kGoldenKey);
    play(3);
    EXPECT_TRUE(sees("20")) << "the panel must show the remaining diamonds";

    setItems({{kGoldenKey, 0}, {kDiamond, 39}});
    panel->refresh();
    tapButton(*panel, kGolden, kBuyKeysButton);
    tap("购买");
    play(0.5);
    EXPECT_TRUE(sees("钻石不足"));
}

TEST_F(Chests, ListsPossibleRewards) {
    const auto panel = openPanel<OpenBoxPanel>();
    tap("奖励");
    play(0.6);
    saveScreenshot("rewards-wood");
    EXPECT_TRUE(sees("赤焰剑士"));
    for (const char* const chestName : {"铜", "银", "金"}) {
        tap(chestName);
        play(0.3);
        saveScreenshot(std::string("rewards-") + chestName);
    }
    EXPECT_TRUE(sees("月影"));
    findNodes<RewardListView>(panel.get()).at(0)->verticalCenterForIndex(7);
    play(0.7);
    saveScreenshot("rewards-end");
    EXPECT_TRUE(sees("圣酒"));
}

using ChestsInEnglish = support::InEnglish<Chests>;

TEST_F(ChestsInEnglish, OpensRewardList) {
    setItems({{kWoodenChest, 123}, {kWoodenKey, 45}, {kDiamond, 123456789}});
    openPanel<OpenBoxPanel>();
    saveScreenshot("en-chests");
    tap("Rewards");
    play(0.6);
    saveScreenshot("en-rewards");
}

}  // namespace
