// Tests for treasure chests: opening one or several at once, and buying missing chests and keys.
#include "Contract/Game/ShopData/PurchaseInput.pb.h"
#include "Contract/Game/UserData/ItemUseInput.pb.h"
#include "fairs/Fairs.h"
#include "scene/activity/open_box/OpenBoxPanel.h"
#include "support/English.h"

using namespace qorv;
using namespace scene::activity::open_box;
using pb::contract::game::shop_data::PurchaseInput;
using pb::contract::game::user_data::ItemUseInput;

namespace {

constexpr const char *kUse = "UserData/ItemUse", *kPurchase = "UserData/Purchase";
constexpr unsigned kWoodenChest = 17017, kWoodenKey = 17013, kGoldenChest = 17014, kGoldenKey = 17010;

class Chests : public Fairs {
protected:
    enum Place { kOpenIt, kKeys, kBatch };
    /// Taps one of a chest's three buttons.
    static void press(const OpenBoxPanel& panel, TreasureBoxType type, Place place) {
        constexpr float kHeights[] = {98, 63, 25};
        tapRelativeTo(panel.view()->boxes()[type], {53, kHeights[place]});
        play(0.3);
    }
};

TEST_F(Chests, BatchOpensUpToTenChestsWithKeys) {
    const struct {
        unsigned chests, keys, opened;
    } cases[] = {{3, 12, 3}, {12, 3, 3}, {15, 15, 10}, {0, 5, 0}, {5, 0, 0}};
    for (const auto& c : cases) {
        SCOPED_TRACE(std::to_string(c.chests) + " chests, " + std::to_string(c.keys) + " keys");
        setItems({{kWoodenChest, c.chests}, {kWoodenKey, c.keys}});
        const auto panel = open<OpenBoxPanel>();
        const unsigned before = support::server().countRequests(kUse);
        picture("chests-" + std::to_string(&c - cases));
        press(*panel, kWooden, kBatch);
        EXPECT_EQ(support::server().countRequests(kUse), before + (c.opened != 0));
        if (c.opened != 0) {
            EXPECT_EQ(support::server().lastRequest<ItemUseInput>(kUse).data().count(), c.opened);
            ASSERT_TRUE(waitFor("金币"));
            play(1);
            tap(engine::Point{20, 160});
            play(1);
            EXPECT_EQ(held(kWoodenChest), c.chests - c.opened);
        }
        panel->removeFromParent();
        play(0.1);
    }
}

TEST_F(Chests, AwardsRewardFromDisplayedList) {
    setItems({{kGoldenChest, 1}, {kGoldenKey, 1}});
    support::server().changeWorld([](sandbox::World& world) { world.rollPercent = [] { return 0.0f; }; });
    const auto panel = open<OpenBoxPanel>();
    press(*panel, kGolden, kOpenIt);
    EXPECT_TRUE(waitFor("月影"));
}

TEST_F(Chests, ShowsBonusOfReceivedEquipment) {
    setItems({{kGoldenChest, 1}, {kGoldenKey, 1}});
    // The random value 5.9 selects the third reward in the chest's list.
    support::server().changeWorld([](sandbox::World& world) { world.rollPercent = [] { return 5.9f; }; });
    const auto panel = open<OpenBoxPanel>();
    press(*panel, kGolden, kOpenIt);
    ASSERT_TRUE(waitFor("晨曦长剑"));
    play(1);
    picture("chests-equipment");
    EXPECT_TRUE(sees("+60"));
}

TEST_F(Chests, SellsMissingChestsAndKeys) {
    const struct {
        unsigned chests, keys;
        Chests::Place button;
        const char* sees;
    } cases[] = {{0, 0, kOpenIt, "金宝箱不足。每个 60 钻石，要购买吗？"},
                 {1, 0, kOpenIt, "金钥匙不足。每个 40 钻石，要购买吗？"},
                 {0, 0, kKeys, "金钥匙不足。每个 40 钻石，要购买吗？"},
                 {0, 1, kKeys, ""}};
    for (const auto& c : cases) {
        setItems({{kGoldenChest, c.chests}, {kGoldenKey, c.keys}, {kDiamond, 100}});
        const auto panel = open<OpenBoxPanel>();
        press(*panel, kGolden, c.button);
        EXPECT_EQ(sees("取消"), *c.sees != 0);
        EXPECT_TRUE(!*c.sees || sees(c.sees));
        panel->removeFromParent();
        play(0.1);
    }

    setItems({{kGoldenKey, 0}, {kDiamond, 100}});
    const auto panel = open<OpenBoxPanel>();
    press(*panel, kGolden, kKeys);
    picture("buy");
    tap("购买");
    play(0.6);
    picture("how-many");
    auto* const quantity = all<panel::quantity_input::QuantityInputUi>(panel.get()).at(0);
    EXPECT_EQ(quantity->maxQuantity, 2u) << "100 diamonds are enough for two keys";
    quantity->quantity = 2;
    tap("确定");
    ASSERT_TRUE(waitFor("购买成功"));
    EXPECT_EQ(held(kGoldenKey), 2u);
    EXPECT_EQ(support::server().lastRequest<PurchaseInput>(kPurchase).data().item_class_id(), kGoldenKey);
    play(3);
    EXPECT_TRUE(sees("20")) << "the panel must show the remaining diamonds";

    setItems({{kGoldenKey, 0}, {kDiamond, 39}});
    panel->refresh();
    press(*panel, kGolden, kKeys);
    tap("购买");
    play(0.5);
    EXPECT_TRUE(sees("钻石不足"));
}

TEST_F(Chests, ListsPossibleRewards) {
    const auto panel = open<OpenBoxPanel>();
    tap("奖励");
    play(0.6);
    picture("rewards-wood");
    EXPECT_TRUE(sees("赤焰剑士"));
    for (const char* const kind : {"铜", "银", "金"}) {
        tap(kind);
        play(0.3);
        picture(std::string("rewards-") + kind);
    }
    EXPECT_TRUE(sees("月影"));
    all<RewardListView>(panel.get()).at(0)->verticalCenterForIndex(7);
    play(0.7);
    picture("rewards-end");
    EXPECT_TRUE(sees("圣酒"));
}

using ChestsInEnglish = support::InEnglish<Chests>;

TEST_F(ChestsInEnglish, OpensRewardList) {
    setItems({{kWoodenChest, 123}, {kWoodenKey, 45}, {kDiamond, 123456789}});
    open<OpenBoxPanel>();
    picture("en-chests");
    tap("Rewards");
    play(0.6);
    picture("en-rewards");
}

}  // namespace
