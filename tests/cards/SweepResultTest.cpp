// Tests for the popup with the rewards for sweeping a level (completing it without a battle).
#include "Entity/Game/BattleData/LevelClearData.pb.h"
#include "Entity/Game/ConditionalCampaignData/ConditionalCampaignClearData.pb.h"
#include "panels/Popups.h"
#include "scene/battle_result/ClearResultPanel.h"

using namespace qorv;
using namespace qorv::scene::battle_result;
using pb::entity::game::battle_data::LevelClearOutputData;
using pb::entity::game::conditional_campaign_data::ConditionalCampaignClearOutputData;

namespace {

constexpr std::uint32_t kCampaign = 20001, kLevel = 21002;

class SweepResult : public Popups {
protected:
    static std::string loots(unsigned count) {
        std::string text;
        for (unsigned i = 0; i < count; ++i)
            text += "lottery_items { looted_type: ITEM item_class_id: 17007 quantity: " + std::to_string(i + 1) + " }";
        return text;
    }
    /// Returns the positions of the rewards on the screen.
    std::vector<engine::Point> places() const {
        std::vector<engine::Point> found;
        for (const RewardItem* const item : all<RewardItem>(panel.get())) found.push_back(item->toWorldSpace({}));
        return found;
    }
    const engine::Ref<ClearResultPanel> panel = createNode<ClearResultPanel>();
};

TEST_F(SweepResult, ListsRewardsInTwoColumns) {
    panel->view()->setResult(kCampaign, kLevel,
                             support::parseText<LevelClearOutputData>(
                                 "challenge_times: 10 player_exps: 4200 gain_coin: 1234567 " + loots(25)));
    show(panel);
    picture("sweep-top");
    EXPECT_TRUE(sees("断桥 × 10"));
    EXPECT_TRUE(sees("+1,234,567"));
    EXPECT_TRUE(sees("+4,200"));
    const auto at = places();
    ASSERT_EQ(at.size(), 25u);
    EXPECT_EQ(at[0].y, at[1].y);
    EXPECT_LT(at[0].x, at[1].x);
    EXPECT_GT(at[0].y, at[2].y);
    EXPECT_EQ(at[0].x, at[24].x);

    for (int i = 0; i < 6; ++i) {
        engine::TouchDispatcher::instance().began({180, 100});
        for (float y = 110; y <= 260; y += 15) {
            engine::TouchDispatcher::instance().moved({180, y});
            play(0.03);
        }
        engine::TouchDispatcher::instance().ended({180, 260});
        play(1);
    }
    picture("sweep-bottom");
    EXPECT_TRUE(sees("25"));
    EXPECT_FALSE(sees("断桥 × 10"));
    tap("确定");
    play(0.5);
    EXPECT_EQ(closed, 0);
}

TEST_F(SweepResult, ReusedPanelShowsOnlyNewResult) {
    panel->view()->setResult(
        kCampaign, kLevel,
        support::parseText<LevelClearOutputData>("challenge_times: 1 player_exps: 1 gain_coin: 1 " + loots(9)));
    show(panel);
    panel->removeFromParent();
    panel->view()->setResult(kCampaign, 99,
                             support::parseText<ConditionalCampaignClearOutputData>(
                                 "challenge_times: 2 player_exps: 0 gain_coin: 7 " + loots(1)));
    show(panel);
    picture("sweep-one");
    EXPECT_TRUE(sees("+7"));
    EXPECT_EQ(places().size(), 1u);
    panel->view()->setResult(
        kCampaign, kLevel, support::parseText<LevelClearOutputData>("challenge_times: 1 player_exps: 5 gain_coin: 8"));
    picture("sweep-nothing");
    EXPECT_TRUE(sees("断桥 × 1"));
    EXPECT_TRUE(places().empty());
}

}  // namespace
