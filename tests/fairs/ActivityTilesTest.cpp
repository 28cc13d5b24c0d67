// Tests that the badges on the tiles in the activity hub (the menu of limited-time events) are updated after the player
// uses an activity.
#include "activity/Hub.h"
#include "scene/activity/market/MarketPanel.h"
#include "scene/activity/open_box/OpenBoxPanel.h"
#include "scene/activity/sacrifice/SacrificePanel.h"
#include "scene/reward_list/RewardListScene.h"

using namespace qorv;
using namespace scene::activity;

namespace {

constexpr unsigned kSacrifice = 95001, kChests = 95004, kBlackMarket = 95012;

class ActivityBadges : public InHub {
protected:
    static void openActivity(unsigned activityId) {
        ASSERT_TRUE(mainUi()->scrollToActivity(activityId)) << activityId;
        play(0.5);
        const Item* const tile = mainUi()->table().findTile(activityId);
        tap(tile->toWorldSpace({tile->contentSize().width / 2, tile->contentSize().height / 2}));
        play(0.7);
    }
    static MainUi* mainUi() { return findNodes<MainUi>(scene<Scene>()).at(0); }
    template <class Ui>
    static void closePanel() {
        findNodes<Ui>(scene<Scene>()).at(0)->closeWithReason(0);
        play(0.8);
    }
    /// Returns the number on the badge of an activity's tile, or an empty string if the badge is hidden.
    static std::string badgeText(unsigned activityId) {
        const auto badge = findNodes<control::NumberNotification>(mainUi()->table().findTile(activityId)).at(0);
        return badge->isVisible() ? findNodes<engine::TextLabel>(badge).at(0)->text() : "";
    }
};

TEST_F(ActivityBadges, UpdateAfterUsingAnActivity) {
    enter();
    EXPECT_EQ(badgeText(kSacrifice), "3");
    EXPECT_EQ(badgeText(kBlackMarket), "1");
    openActivity(kSacrifice);
    tap("献祭");
    ASSERT_TRUE(waitFor("点击任意处继续"));
    constexpr engine::Point kOutsidePopup{20, 160};
    tap(kOutsidePopup);
    play(1);
    tap("献祭");
    ASSERT_TRUE(playUntil([] { return scene<qorv::scene::reward_list::Scene>() != nullptr; }));
    play(0.6);
    tap("确定");
    ASSERT_TRUE(playUntil([] { return scene<Scene>() != nullptr; }));
    play(1);
    saveScreenshot("road-sacrifice");
    EXPECT_TRUE(sees("2/3")) << "the panel must be open again after the reward list";
    closePanel<sacrifice::SacrificeUi>();
    EXPECT_EQ(badgeText(kSacrifice), "1");

    openActivity(kBlackMarket);
    saveScreenshot("road-market");
    EXPECT_TRUE(sees("月影"));
    closePanel<market::MarketUi>();
    EXPECT_EQ(badgeText(kBlackMarket), "");
    saveScreenshot("road-hub");

    openActivity(kChests);
    EXPECT_TRUE(findPanel<open_box::OpenBoxPanel>());
    closePanel<open_box::OpenBoxUi>();
    EXPECT_FALSE(findPanel<open_box::OpenBoxPanel>());
}

}  // namespace
