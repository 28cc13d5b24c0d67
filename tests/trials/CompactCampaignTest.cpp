// The small campaigns: three panels over one campaign, their battles, sweeps, markets and rankings.
#include "heroes/Heroes.h"
#include "scene/activity/compact_campaign/CompactCampaignPanel.h"
#include "scene/battle/BattleScene.h"

using namespace qorv;
using namespace scene::activity::compact_campaign;
using user_data::PlayerData;

namespace {

constexpr engine::Point kRules{424, 266}, kCloseRules{401, 263}, kFirstChallenge{89, 88}, kFirstSweep{89, 56};

class CompactCampaign : public Heroes {
protected:
    CompactCampaign() {
        change([this](sandbox::Player& player) {
            for (auto& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
                sandbox::raiseHero(hero, *tables, 60);
            player.mutable_status()->set_energy(100);
        });
    }
    engine::Ref<CompactCampaignPanel> open(CompactCampaignType type) {
        const engine::Ref<CompactCampaignPanel> panel = createNode<CompactCampaignPanel>(type);
        show(panel);
        play(1);
        return panel;
    }
};

TEST_F(CompactCampaign, EachShowsItsOwnLevelsGoodsAndRanks) {
    const auto race = open(kRace);
    picture("race");
    EXPECT_TRUE(sees("山林之众"));
    EXPECT_TRUE(sees("3/3")) << "tries";
    tap("排行");
    play(1);
    picture("ranks");
    EXPECT_TRUE(sees("伤害"));
    tap("英雄榜");
    play(0.5);
    EXPECT_TRUE(sees("赤焰剑士"));
    tap(kRules);
    play(0.6);
    EXPECT_TRUE(sees("造成的伤害越高"));
    tap(kCloseRules);
    play(0.6);
    race->removeFromParent();

    const auto vocation = open(kVocation);
    EXPECT_TRUE(sees("刺客之影"));
    tap("集市");
    play(1);
    picture("market");
    EXPECT_TRUE(sees("落雷"));
    vocation->removeFromParent();
    show(race);
    play(1);
    picture("again");
    EXPECT_TRUE(sees("山林之众")) << "on the first tab again, with its own levels";
    EXPECT_FALSE(sees("刺客之影"));
}

TEST_F(CompactCampaign, IsFoughtAndSweptWithOneTryEach) {
    setItems(kSweepToken, 0);
    setItems(kDiamond, 1000);
    const auto panel = open(kRace);
    tap(kFirstChallenge);
    ASSERT_TRUE(playUntil([] { return scene<scene::battle::Scene>() != nullptr; }));
    support::server().changePlayer([](sandbox::PlayerState& state) {
        state.mutable_trials(0)->mutable_progress()->mutable_chapters(0)->mutable_levels(0)->set_rating(3);
        EXPECT_GT(state.trials(0).best_damage(), 0u);
    });
    EXPECT_EQ(PlayerData::instance().status().conditional_campaign_challenge_times_left(), 2u);

    screen = createNode<Screen>();
    engine::Director::instance().replace(screen.get());
    play(0.1);
    const auto again = open(kRace);
    picture("won");
    tap(kFirstSweep);
    play(0.5);
    picture("tokens");
    tap("购买");
    ASSERT_TRUE(waitFor("扫荡结果")) << "it goes on by itself";
    play(0.5);
    picture("swept");
    EXPECT_EQ(PlayerData::instance().status().conditional_campaign_challenge_times_left(), 1u);
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kSweepToken), 0u);
}

}  // namespace
