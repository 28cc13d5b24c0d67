// Tests that the badges on the activity hub's tiles are updated after the player uses an activity.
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
    static void go(unsigned activityId) {
        ASSERT_TRUE(mainUi()->focusActivity(activityId)) << activityId;
        play(0.5);
        const Item* const tile = mainUi()->table().itemOf(activityId);
        tap(tile->toWorldSpace({tile->contentSize().width / 2, tile->contentSize().height / 2}));
        play(0.7);
    }
    static MainUi* mainUi() { return all<MainUi>(scene<Scene>()).at(0); }
    template <class Ui>
    static void leave() {
        all<Ui>(scene<Scene>()).at(0)->closeWithReason(0);
        play(0.8);
    }
    static std::string badge(unsigned activityId) {
        const auto number = all<control::NumberNotification>(mainUi()->table().itemOf(activityId)).at(0);
        return number->isVisible() ? all<engine::TextLabel>(number).at(0)->text() : "";
    }
};

TEST_F(ActivityBadges, UpdateAfterUsingAnActivity) {
    enter();
    EXPECT_EQ(badge(kSacrifice), "3");
    EXPECT_EQ(badge(kBlackMarket), "1");
    go(kSacrifice);
    tap("献祭");
    ASSERT_TRUE(waitFor("点击任意处继续"));
    tap(engine::Point{20, 160});
    play(1);
    tap("献祭");
    ASSERT_TRUE(playUntil([] { return scene<qorv::scene::reward_list::Scene>() != nullptr; }));
    play(0.6);
    tap("确定");
    ASSERT_TRUE(playUntil([] { return scene<Scene>() != nullptr; }));
    play(1);
    picture("road-sacrifice");
    EXPECT_TRUE(sees("2/3")) << "the panel must be open again after the reward list";
    leave<sacrifice::SacrificeUi>();
    EXPECT_EQ(badge(kSacrifice), "1");

    go(kBlackMarket);
    picture("road-market");
    EXPECT_TRUE(sees("月影"));
    leave<market::MarketUi>();
    EXPECT_EQ(badge(kBlackMarket), "");
    picture("road-hub");

    go(kChests);
    EXPECT_TRUE(panel<open_box::OpenBoxPanel>());
    leave<open_box::OpenBoxUi>();
    EXPECT_FALSE(panel<open_box::OpenBoxPanel>());
}

}  // namespace
