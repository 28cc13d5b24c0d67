// Tests for the golden apple activity (a limited-time event): offering apples and souls to the goddesses, their gifts,
// and the rankings.
#include "Contract/Game/Activity/GoldenAppleInput.pb.h"
#include "Routes.h"
#include "heroes/Heroes.h"
#include "scene/activity/ActivityScene.h"
#include "scene/activity/golden_apple/SelectGodnessPanel.h"

using namespace qorv;
using namespace scene::activity::golden_apple;
using scene::activity::Scene;
using user_data::PlayerData;

namespace {

constexpr unsigned kApple = 17074;
constexpr const char *kOfferPath = "Activity/GoldenApple", *kRankingPath = "Activity/GoldenAppleRank";
constexpr engine::Point kFirstSoul{68, 204}, kSecondSoul{166, 204}, kCloseSoulsButton{451, 284};

class GoldenApple : public Heroes {
protected:
    GoldenApple() {
        changePlayer([](sandbox::Player& player) {
            player.mutable_status()->set_level(40);
            // Just two souls, so that a test can tap this hero more often than it has souls.
            addSouls(player, kNightblade, 2);
            for (const unsigned classId : {kStonebreaker, kWindrunner, kGroveApprentice, kSilverMarshal})
                addSouls(player, classId, 40);
        });
        setItems(kApple, 10);
        // Starting without diamonds makes a gift of 20 show up as exactly 20, and reveals a gift
        // that is awarded twice.
        setItems(sandbox::kDiamond, 0);
        openFromEmptyScene([] { routes::toActivityPanel(95006); });
        waitForScene<Scene>();
        play(1);
    }
    static unsigned apples() { return PlayerData::instance().itemQuantityForClassId(kApple); }
    static void selectGoddess(const char* goddess) {
        tap(goddess);
        play(1);
    }
    // Apples and souls are offered through the same kind of request, so this works for both.
    static pb::entity::game::activity::GoldenAppleInputData lastOffering() {
        return support::server().lastRequest<pb::contract::game::activity::GoldenAppleInput>(kOfferPath).data();
    }
};

/// Returns whether any goddess's friendship gauge or heart icon is glowing. The glow is the first child of these nodes.
bool isAnyGaugeGlowing() {
    engine::Node* const runningScene = engine::Director::instance().runningScene();
    const auto gauges = findNodes<FriendshipGaugeControl>(runningScene);
    const auto hearts = findNodes<HeartIcon>(runningScene);
    // Without this check, a scene without gauges would count as not glowing, and the tests that
    // expect no glow would pass for the wrong reason.
    EXPECT_GE(gauges.size(), 3u);
    // The glow remains a child when it is off, so its opacity tells the state. Each gauge and
    // heart must have at least one child, because front() requires it.
    const auto isGlowing = [](const engine::Node* node) { return node->children().front()->opacity() != 0; };
    return std::any_of(gauges.begin(), gauges.end(), isGlowing) || std::any_of(hearts.begin(), hearts.end(), isGlowing);
}

TEST_F(GoldenApple, OfferingApplesEarnsGift) {
    saveScreenshot("choice");
    EXPECT_FALSE(isAnyGaugeGlowing());
    selectGoddess("阿佛洛狄忒");
    EXPECT_FALSE(sees("献上魂魄")) << "this goddess only accepts apples";
    tap("献上一个");
    ASSERT_TRUE(waitFor("女神收下了你的金苹果。"));
    EXPECT_EQ(apples(), 9u);
    // Gives the gauge time to react to the offering before its glow is checked.
    play(3);
    saveScreenshot("half");
    EXPECT_TRUE(isAnyGaugeGlowing());
    tap("全部献上");
    ASSERT_TRUE(playUntil([] { return apples() == 0; }));
    // The second offering must contain the nine apples that are left of the ten, not all ten.
    EXPECT_EQ(lastOffering().golden_apple_count(), 9u);
    play(3);
    EXPECT_FALSE(isAnyGaugeGlowing()) << "the heart must be empty again after the gift is earned";
    saveScreenshot("gift");
    tap("打开");
    play(1);
    saveScreenshot("received");
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(sandbox::kDiamond), 20u);
}

TEST_F(GoldenApple, RetryAfterLostResponseStillAwardsGift) {
    selectGoddess("阿佛洛狄忒");
    // Both steps are tested, the offering and the opening of the gift. In each, the first response
    // is lost and the player sends the request again.
    for (const auto& [path, button] : {std::pair{kOfferPath, "全部献上"}, {"Activity/GoldenAppleLottery", "打开"}}) {
        support::server().loseNextResponse(path);
        tap(button);
        ASSERT_TRUE(waitFor("重试"));
        play(0.5);
        tap("重试");
        play(3);
    }
    EXPECT_EQ(apples(), 0u);
    // The player began with 0 diamonds, so exactly 20 means that the repeated requests awarded the
    // gift once.
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(sandbox::kDiamond), 20u);
}

TEST_F(GoldenApple, OffersPurchaseIfNoApplesAreLeft) {
    setItems(kApple, 0);
    selectGoddess("雅典娜");
    tap("献上一个");
    ASSERT_TRUE(waitFor("购买"));
    saveScreenshot("buy");
    // The client must notice that there are no apples before it sends anything to the server.
    EXPECT_EQ(support::server().countRequests(kOfferPath), 0u);
}

TEST_F(GoldenApple, OffersSelectedSoulsInOneRequest) {
    selectGoddess("赫拉");
    tap("献上魂魄");
    play(1);
    // Three taps on a hero with two souls: the third must have no effect.
    for (int i = 0; i < 3; ++i) tap(kFirstSoul);
    tap(kSecondSoul);
    saveScreenshot("souls");
    // Closes the list while souls are still selected, which must lead to a question instead of an
    // offering or a silent loss.
    tap(kCloseSoulsButton);
    ASSERT_TRUE(waitFor("要献上选好的魂魄吗？")) << "selected souls must not be discarded without asking";
    tap("献祭");
    // Both heroes' souls must arrive in a single request, so the count must be 1 and not 2.
    ASSERT_TRUE(playUntil([] { return support::server().countRequests(kOfferPath) == 1; }));
    const auto offering = lastOffering();
    // There is one entry for each hero, not for each tap: four taps become two entries with 2
    // souls and 1 soul.
    ASSERT_EQ(offering.souls_size(), 2);
    EXPECT_EQ(offering.souls(0).soul_count(), 2u) << "the player only had two souls of this hero";
    EXPECT_EQ(offering.souls(1).soul_count(), 1u);
    play(3);
    EXPECT_FALSE(sees("夜刃")) << "no souls of this hero are left";
}

TEST_F(GoldenApple, RequestsEachWeeksRankingOnce) {
    tap("排行");
    play(1);
    saveScreenshot("ranks");
    EXPECT_EQ(support::server().countRequests(kRankingPath), 1u);
    tap("上周");
    play(1);
    saveScreenshot("ranks-last-week");
    // The first two tabs each caused a request, which makes two. Returning to this week must use
    // the ranking that is already loaded, so the count stays at 2.
    tap("本周");
    play(1);
    EXPECT_EQ(support::server().countRequests(kRankingPath), 2u) << "each week's ranking must be requested only once";
}

TEST_F(GoldenApple, RankingShowsNonHeroPortraits) {
    constexpr unsigned kHera = 4001;  // portrait ID of a goddess; no hero has this ID
    pb::entity::game::activity::GoldenAppleRankItem item;
    item.set_avatar_id(kHera);
    const engine::Ref<PlayerListItemLayer> row = PlayerListItemLayer::load();
    row->setRankItem(item, 5);
    const auto portrait =
        utility::Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(kHera, asset_mgr::HeroAvatar::kList);
    const auto sprites = findNodes<engine::Sprite>(row.get());
    // Compares the addresses of the frames, not their pictures. This relies on the manager handing
    // out the same frame object for the same portrait.
    EXPECT_TRUE(std::any_of(sprites.begin(), sprites.end(),
                            [&](const auto* sprite) { return sprite->frame() == portrait.first.get(); }));
}

}  // namespace
