// Tests for the popups that compare the two sides of a battle.
#include "Entity/Game/BattleData/Replay.pb.h"
#include "engine/Sprite.h"
#include "panel/damage_compare/DamageComparePanel.h"
#include "panel/formation_compare/FormationComparePanel.h"
#include "panels/Popups.h"
#include "user_data/ReplayData.h"

using namespace qorv;
using panel::damage_compare::DamageComparePanel;
using panel::formation_compare::FormationComparePanel;
using pb::entity::game::battle_data::Replay;
using testing::ElementsAre;
using user_data::ReplayData;

namespace {

class Comparisons : public Popups {
protected:
    static std::shared_ptr<const ReplayData> battle(const std::string& text) {
        return std::make_shared<ReplayData>(ReplayData::kCampaign,
                                            std::make_shared<Replay>(support::parseText<Replay>(text)));
    }
    static std::string damage(const char* side, const std::string& name, unsigned damage, const char* more = "") {
        return std::string(side) + "_damage { name: '" + name +
               "' avatar_class_id: 1003 damage_cause: " + std::to_string(damage) + " " + more + "} ";
    }
    static std::vector<int> barsOf(engine::Node* root) {
        std::vector<int> percents;
        for (auto* const row : all<panel::damage_compare::HeroListItemLayer>(root))
            percents.push_back(int(all<engine::ProgressBar>(row).at(0)->percentage() + 0.5f));
        return percents;
    }
    /// Returns how many visible labels show exactly this text.
    static int countOf(engine::Node* root, const std::string& text) {
        int count = 0;
        for (const auto* const label : all<engine::TextLabel>(root)) {
            bool isVisible = label->text() == text;
            for (const engine::Node* node = label; node && isVisible; node = node->parent())
                isVisible = node->isVisible();
            count += isVisible;
        }
        return count;
    }
};

TEST_F(Comparisons, ScalesDamageBarsToHighestDamage) {
    const engine::Ref<DamageComparePanel> panel = createNode<DamageComparePanel>(
        battle("result { " + damage("attacker", "赤焰剑士", 1200, "title: '远征军' quality: B surmount_level: 7") +
               damage("attacker", "月影", 0) + damage("attacker", "裂岩者", 300) +
               damage("defender", "独眼首领", 3000, "surmount_level: 2") + "}"));
    show(panel);
    picture("damage");
    EXPECT_THAT(barsOf(panel.get()), ElementsAre(40, 0, 10, 100));
    EXPECT_TRUE(sees("1200"));
    EXPECT_EQ(countOf(panel.get(), "先锋"), 2) << "the first hero of each side is marked";
    EXPECT_EQ(countOf(panel.get(), "主将"), 2) << "the last hero of each side is marked, even if it is also the first";
}

TEST_F(Comparisons, ShowsEightHeroesPerSideWithLargestNumbers) {
    std::string result;
    for (const char* const side : {"attacker", "defender"})
        for (unsigned i = 0; i < 8; ++i)
            result +=
                damage(side, "名字很长很长的英雄", 4294967295u - i, "title: '远征军团' quality: S surmount_level: 7 ");
    const engine::Ref<DamageComparePanel> panel = createNode<DamageComparePanel>(battle("result { " + result + "}"));
    for (int visit = 0; visit < 2; ++visit) {
        show(panel);
        picture("damage-of-eight");
        EXPECT_THAT(barsOf(panel.get()), testing::Each(100));
        panel->view()->closeWithReason(0);
        play(0.5);
        EXPECT_EQ(closed, 0);
    }
}

TEST_F(Comparisons, ShowsMonsterPortraitsAndEmptyDamageBars) {
    const engine::Ref<DamageComparePanel> panel = createNode<DamageComparePanel>(
        battle("result { defender_damage { name: '山贼' avatar_class_id: 60001 damage_cause: 0 } }"));
    show(panel);
    const auto portrait =
        utility::Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(60001, asset_mgr::HeroAvatar::kList);
    const auto sprites = all<engine::Sprite>(panel.get());
    EXPECT_TRUE(std::any_of(sprites.begin(), sprites.end(),
                            [&](const auto* sprite) { return sprite->frame() == portrait.first.get(); }));
    EXPECT_THAT(barsOf(panel.get()), ElementsAre(0));
}

TEST_F(Comparisons, MarksFirstAndLastHeroOfEachTeam) {
    std::string heroes;
    for (unsigned i = 1001; i <= 1005; ++i)
        heroes += "members { hero_class_id: " + std::to_string(i) + " level: 12 surmount_level: 3 } ";
    const engine::Ref<FormationComparePanel> panel = createNode<FormationComparePanel>(
        battle("left_hand_side { player_name: '阿喀琉斯' player_level: 100 " + heroes +
               "} right_hand_side { members { hero_class_id: 60003 is_monster: true level: 9 } }"));
    show(panel);
    picture("teams");
    EXPECT_TRUE(sees("阿喀琉斯"));
    EXPECT_TRUE(sees("满级"));
    EXPECT_TRUE(sees("独眼首领"));
    EXPECT_EQ(countOf(panel.get(), "0"), 0) << "a team of monsters has no player level";
    EXPECT_EQ(countOf(panel.get(), "先锋"), 1);
    EXPECT_GE(countOf(panel.get(), "主将"), 1) << "a single hero is marked as the leader";
}

}  // namespace
