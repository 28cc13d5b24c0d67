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
    /// Returns `count` rewards in protobuf text format, with the quantities 1, 2, 3 and so on.
    static std::string createRewards(unsigned count) {
        std::string text;
        for (unsigned i = 0; i < count; ++i)
            text += "lottery_items { looted_type: ITEM item_class_id: 17007 quantity: " + std::to_string(i + 1) + " }";
        return text;
    }
    /// Returns the positions of the rewards on the screen.
    std::vector<engine::Point> rewardPositions() const {
        std::vector<engine::Point> positions;
        for (const RewardItem* const item : findNodes<RewardItem>(panel.get()))
            positions.push_back(item->toWorldSpace({}));
        return positions;
    }
    const engine::Ref<ClearResultPanel> panel = createNode<ClearResultPanel>();
};

TEST_F(SweepResult, ListsRewardsInTwoColumns) {
    panel->view()->setResult(kCampaign, kLevel,
                             support::parseText<LevelClearOutputData>(
                                 "challenge_times: 10 player_exps: 4200 gain_coin: 1234567 " + createRewards(25)));
    openPopup(panel);
    saveScreenshot("sweep-top");
    EXPECT_TRUE(sees("断桥 × 10"));
    EXPECT_TRUE(sees("+1,234,567"));
    EXPECT_TRUE(sees("+4,200"));
    const auto positions = rewardPositions();
    ASSERT_EQ(positions.size(), 25u);
    EXPECT_EQ(positions[0].y, positions[1].y);
    EXPECT_LT(positions[0].x, positions[1].x);
    EXPECT_GT(positions[0].y, positions[2].y);
    EXPECT_EQ(positions[0].x, positions[24].x);

    for (int i = 0; i < 6; ++i) {
        engine::TouchDispatcher::instance().beginTouch({180, 100});
        for (float y = 110; y <= 260; y += 15) {
            engine::TouchDispatcher::instance().moveTouch({180, y});
            play(0.03);
        }
        engine::TouchDispatcher::instance().endTouch({180, 260});
        play(1);
    }
    saveScreenshot("sweep-bottom");
    EXPECT_TRUE(sees("25"));
    EXPECT_FALSE(sees("断桥 × 10"));
    tap("确定");
    play(0.5);
    EXPECT_EQ(closeReason, 0);
}

TEST_F(SweepResult, ReusedPanelShowsOnlyNewResult) {
    panel->view()->setResult(
        kCampaign, kLevel,
        support::parseText<LevelClearOutputData>("challenge_times: 1 player_exps: 1 gain_coin: 1 " + createRewards(9)));
    openPopup(panel);
    panel->removeFromParent();
    panel->view()->setResult(kCampaign, 99,
                             support::parseText<ConditionalCampaignClearOutputData>(
                                 "challenge_times: 2 player_exps: 0 gain_coin: 7 " + createRewards(1)));
    openPopup(panel);
    saveScreenshot("sweep-one");
    EXPECT_TRUE(sees("+7"));
    EXPECT_EQ(rewardPositions().size(), 1u);
    panel->view()->setResult(
        kCampaign, kLevel, support::parseText<LevelClearOutputData>("challenge_times: 1 player_exps: 5 gain_coin: 8"));
    saveScreenshot("sweep-nothing");
    EXPECT_TRUE(sees("断桥 × 1"));
    EXPECT_TRUE(rewardPositions().empty());
}

}  // namespace
