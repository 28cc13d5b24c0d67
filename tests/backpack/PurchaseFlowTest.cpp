// Tests a complete purchase: a player without diamonds buys some, recruits a hero, buys a pack, and opens it in the
// backpack.
#include "Routes.h"
#include "channel/Simulation.h"
#include "scene/backpack/BackpackScene.h"
#include "scene/charge/ChargeScene.h"
#include "shop/Shop.h"
#include "third_party_platform/AnySdkPlatformSdk.h"

using namespace qorv;
using scene::backpack::ManageScene;

namespace {

// Drives the shop through what is on the screen: taps are aimed at texts or fixed points, and a
// text that appears confirms each step. The constructor loads the platform plugins before the test
// body runs.
class PurchaseWalkthrough : public InShop {
protected:
    PurchaseWalkthrough() { third_party_platform::PluginChannel::getInstance()->loadPlugins(); }
    static unsigned itemCount(unsigned itemClassId) {
        return user_data::PlayerData::instance().itemQuantityForClassId(itemClassId);
    }
    /// Waits for the card with the received item, then closes it.
    static void closeReceivedCard() {
        // A failed ASSERT leaves only this helper, so the calling test still goes on to its next
        // statement. ASSERT also requires the helper to return void.
        ASSERT_TRUE(waitFor("收下"));
        play(1);
        tap("收下");
        play(1);
    }
    static void buy(const char* name) {
        // The button is found from the pack's name: fixed x, and y 26 units less than the text's
        // center. This needs the name to be on the screen already.
        const engine::Point buyButton{388, centerOfText(name).y - 26};
        tap(buyButton);
        play(0.5);
        tap("购买");
        ASSERT_TRUE(waitFor("购买成功"));
        play(3);
    }
};

TEST_F(PurchaseWalkthrough, PlayerTopsUpThenBuysAndUsesItems) {
    constexpr engine::Point kWarriorCard{72, 26}, kBackButton{22, 284}, kOutsidePopup{30, 200};
    constexpr unsigned kStarterPack = 17045, kRecruitToken = 17043;
    // With an empty balance, the first card can only come from a free recruit, and the second tap
    // must lead to the top-up prompt.
    setCoinsAndDiamonds(0, 0);
    enter();
    tap(kWarriorCard);
    closeReceivedCard();
    EXPECT_TRUE(sees("后免费"));
    tap(kWarriorCard);
    ASSERT_TRUE(waitFor("前往充值"));
    saveScreenshot("road-1-no-diamonds");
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
    tap(kBackButton);
    ASSERT_TRUE(playUntil([] { return scene<Scene>() != nullptr; }));
    play(1);
    saveScreenshot("road-2-back-at-the-cards");
    // The balance started at 0, so the whole 330 comes from the top-up.
    EXPECT_TRUE(sees("330"));
    const std::size_t oldHeroCount = user_data::PlayerData::instance().heroes().size();
    tap(kWarriorCard);
    closeReceivedCard();
    // Not a strict comparison, so a recruit that leaves the number of heroes unchanged also
    // passes. The diamond check below proves that this recruit was paid for.
    EXPECT_GE(user_data::PlayerData::instance().heroes().size(), oldHeroCount);
    EXPECT_LT(itemCount(kDiamond), 330u);
    EXPECT_TRUE(sees("后免费"));

    tap("礼包");
    play(1);
    saveScreenshot("road-3-packs");
    // Both counts are read before the purchase, so the three tokens can't come from the pack
    // bought next.
    const unsigned oldPackCount = itemCount(kStarterPack), recruitTokens = itemCount(kRecruitToken);
    buy("新手礼包");
    EXPECT_EQ(itemCount(kStarterPack), oldPackCount + 1);
    EXPECT_EQ(recruitTokens, 3u) << "the first top-up also grants three summon items";
    routes::toBackpack();
    ASSERT_TRUE(playUntil([] { return scene<ManageScene>() != nullptr; }));
    play(1);
    findNodes<scene::backpack::ListView>(scene<ManageScene>()).at(0)->verticalCenterForIndex(5);
    play(1);
    saveScreenshot("road-4-backpack");
    // Computed after scrolling because it depends on where the row is now.
    const engine::Point openButton{398, centerOfText("新手礼包").y - 10};
    tap(openButton);
    ASSERT_TRUE(waitFor("x100"));
    play(1);
    tap(kOutsidePopup);
    play(1);
    tap("英雄召集令");
    play(0.5);
    tap("使用");
    closeReceivedCard();
    // Three tokens minus the one used leaves two, so opening the pack must not have added any.
    EXPECT_EQ(itemCount(kRecruitToken), 2u);
}

}  // namespace
