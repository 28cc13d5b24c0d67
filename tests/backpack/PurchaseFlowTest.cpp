// Tests a complete purchase: a player without diamonds buys some, recruits a hero, buys a pack, and opens it in the
// backpack.
#include "Routes.h"
#include "channel/Script.h"
#include "scene/backpack/BackpackScene.h"
#include "scene/charge/ChargeScene.h"
#include "shop/Shop.h"
#include "third_party_platform/AnySdkPlatformSdk.h"

using namespace qorv;
using scene::backpack::ManageScene;

namespace {

class PurchaseWalkthrough : public InShop {
protected:
    PurchaseWalkthrough() { third_party_platform::PluginChannel::getInstance()->loadPlugins(); }
    static unsigned count(unsigned item) { return user_data::PlayerData::instance().itemQuantityForClassId(item); }
    /// Waits for the card with the received item, then closes it.
    static void closeReceivedCard() {
        ASSERT_TRUE(waitFor("收下"));
        play(1);
        tap("收下");
        play(1);
    }
    static void buy(const char* name) {
        const engine::Point row = middle(name);
        tap(engine::Point{388, row.y - 26});
        play(0.5);
        tap("购买");
        ASSERT_TRUE(waitFor("购买成功"));
        play(3);
    }
};

TEST_F(PurchaseWalkthrough, PlayerTopsUpThenBuysAndUsesItems) {
    constexpr engine::Point kWarrior{72, 26}, kBack{22, 284};
    setPurse(0, 0);
    enter();
    tap(kWarrior);
    closeReceivedCard();
    EXPECT_TRUE(sees("后免费"));
    tap(kWarrior);
    ASSERT_TRUE(waitFor("前往充值"));
    picture("road-1-no-diamonds");
    play(0.5);
    tap("前往充值");
    ASSERT_TRUE(waitFor("29.90"));
    play(0.5);
    tap("29.90");
    ASSERT_TRUE(waitFor("充值请求已提交，钻石很快就会到账。"));
    play(0.5);
    tap("确定");
    ASSERT_TRUE(waitFor("充值已到账"));
    play(0.5);
    tap("确定");
    play(1);
    tap(kBack);
    ASSERT_TRUE(playUntil([] { return scene<Scene>() != nullptr; }));
    play(1);
    picture("road-2-back-at-the-cards");
    EXPECT_TRUE(sees("330"));
    const std::size_t heroes = user_data::PlayerData::instance().heroes().size();
    tap(kWarrior);
    closeReceivedCard();
    EXPECT_GE(user_data::PlayerData::instance().heroes().size(), heroes);
    EXPECT_LT(count(kDiamond), 330u);
    EXPECT_TRUE(sees("后免费"));

    tap("礼包");
    play(1);
    picture("road-3-packs");
    const unsigned packs = count(17045), summons = count(17043);
    buy("新手礼包");
    EXPECT_EQ(count(17045), packs + 1);
    EXPECT_EQ(summons, 3u) << "the first top-up also grants three summon items";
    routes::toBackpack();
    ASSERT_TRUE(playUntil([] { return scene<ManageScene>() != nullptr; }));
    play(1);
    scene<ManageScene>();
    all<scene::backpack::ListView>(scene<ManageScene>()).at(0)->verticalCenterForIndex(5);
    play(1);
    picture("road-4-backpack");
    tap(engine::Point{398, middle("新手礼包").y - 10});
    ASSERT_TRUE(waitFor("x100"));
    play(1);
    tap(engine::Point{30, 200});
    play(1);
    tap("英雄召集令");
    play(0.5);
    tap("使用");
    closeReceivedCard();
    EXPECT_EQ(count(17043), 2u);
}

}  // namespace
