// Tests for selling equipment: which equipment can be sold, when the player must confirm the sale, and which scene
// opens afterwards.
#include "Contract/Game/UserData/EquipmentSellInput.pb.h"
#include "equipment/EquipmentScene.h"
#include "scene/equipment/SellScene.h"

using namespace qorv;
using pb::contract::game::user_data::EquipmentSellInput;
using scene::equipment::SellScene;

namespace {

constexpr const char* kSellPath = "UserData/EquipmentSell";

class Selling : public InEquipmentScene {
protected:
    static constexpr engine::Point kFirstRow{200, 190}, kSecondRow{200, 132};

    /// Opens a tab of the equipment scene, and from there the scene for selling equipment.
    void enterFrom(const char* tab) {
        enter();
        openTab(tab);
        tap("出售");
        ASSERT_TRUE(playUntil([] { return scene<SellScene>() != nullptr; }));
        play(1);
    }
    /// Taps the sell button, which is only visible while equipment is selected.
    static void tapSellButton() { tap(engine::Point{436, 284}); }
    static std::vector<unsigned> requestedEquipmentIds() {
        const auto input = support::server().lastRequest<EquipmentSellInput>(kSellPath);
        return {input.data().equipment_ids().begin(), input.data().equipment_ids().end()};
    }
};

TEST_F(Selling, OnlyValuableEquipmentNeedsConfirmation) {
    const struct {
        unsigned classId, level;
        bool needsConfirmation;
    } cases[] = {{kBow, 9, false}, {kBow, 10, true}, {kDagger, 1, true}};
    for (const auto& [classId, level, needsConfirmation] : cases) {
        changePlayer([](sandbox::Player& player) {
            player.mutable_storage()->mutable_storage_equipment()->mutable_equipments()->Clear();
        });
        giveEquipment({classId}, level);
        enterFrom("武器");
        tap(kFirstRow);
        const unsigned oldRequestCount = unsigned(support::server().countRequests(kSellPath));
        tapSellButton();
        EXPECT_EQ(sees("其中有珍贵的装备，确定要出售吗？"), needsConfirmation) << classId << " at level " << level;
        if (needsConfirmation) {
            saveScreenshot("precious");
            tap("取消");
            play(0.5);
            EXPECT_EQ(support::server().countRequests(kSellPath), oldRequestCount);
            tapSellButton();
            play(0.5);
            tap("出售");
        }
        ASSERT_TRUE(waitFor("装备已售出"));
        EXPECT_EQ(support::server().countRequests(kSellPath), oldRequestCount + 1);
        tap("确定");
        ASSERT_TRUE(playUntil([] { return scene<Manage>() != nullptr; }))
            << "the scene must close when nothing is left to sell";
    }
}

TEST_F(Selling, RetryAfterLostResponsePaysOnce) {
    giveEquipment({kJerkin, kJerkin, kDawnArmour, kJerkin});
    changePlayer([](sandbox::Player& player) {
        player.mutable_storage()->mutable_storage_hero()->mutable_heroes(0)->set_equipped_armor_id(3);
    });
    enterFrom("防具");
    saveScreenshot("to-sell");
    EXPECT_FALSE(sees("晨曦战甲")) << "equipped items must not be listed";
    tap(kFirstRow);
    tap(kSecondRow);
    saveScreenshot("chosen");
    const unsigned price = 2 * user_data::PlayerData::instance().equipmentForId(1)->priceForSell();
    const unsigned oldCoins = coins();
    support::server().loseNextResponse(kSellPath);
    tapSellButton();
    ASSERT_TRUE(waitFor("重试"));
    tap("重试");
    ASSERT_TRUE(waitFor("装备已售出"));
    saveScreenshot("sold-pieces");
    EXPECT_EQ(requestedEquipmentIds(), (std::vector<unsigned>{1, 2}));
    EXPECT_EQ(coins(), oldCoins + price);
    tap("确定");
    play(0.5);
    EXPECT_TRUE(scene<SellScene>()) << "the scene must stay open while there is something left to sell";
    tap(kBackButton);
    ASSERT_TRUE(playUntil([] { return scene<Manage>() != nullptr; }));
    play(1);
    EXPECT_TRUE(sees("晨曦战甲")) << "the equipment scene must return to the same tab";
}

TEST_F(Selling, SellsAtMostFiftyPiecesAtOnce) {
    for (int piece = 0; piece < 52; ++piece) giveEquipment({kBronze});
    enterFrom("武器");
    auto& list = *findNodes<scene::equipment::EquipListView>(scene<SellScene>()).at(0);
    for (unsigned row = 0; row < 52; ++row) list.select(row);
    tapSellButton();
    ASSERT_TRUE(waitFor("装备已售出"));
    EXPECT_EQ(requestedEquipmentIds().size(), 50u);
}

TEST_F(Selling, ListsNoFragmentsForSale) {
    giveEquipment({kBronze});
    setFragments({{kBronze, 4}});
    enterFrom("碎片");
    EXPECT_TRUE(sees("没有可以出售的装备。"));
    play(2.5);
    tap(kBackButton);
    ASSERT_TRUE(playUntil([] { return scene<Manage>() != nullptr; }));
    play(1);
    EXPECT_TRUE(sees("4/5"));
}

TEST_F(Selling, UnlocksAtRequiredLevel) {
    giveEquipment({kBronze});
    changePlayer([](sandbox::Player& player) { player.mutable_status()->set_level(2); });
    enter();
    tap("出售");
    play(0.5);
    EXPECT_TRUE(scene<Manage>());
    EXPECT_TRUE(sees("3"));
}

}  // namespace
