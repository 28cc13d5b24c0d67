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
    // Takes a `Replay` in protobuf text format, so each test spells out only the fields it needs.
    static std::shared_ptr<const ReplayData> createReplay(const std::string& text) {
        return std::make_shared<ReplayData>(ReplayData::kCampaign,
                                            std::make_shared<Replay>(support::parseText<Replay>(text)));
    }
    /// Returns a battle result's entry for the damage dealt by one hero, in protobuf text format.
    static std::string damageEntry(const char* side, const std::string& heroName, unsigned damage,
                                   const char* otherFields = "") {
        // `side` becomes the start of the field name, as in "attacker_damage". The trailing space
        // allows entries to be joined directly.
        return std::string(side) + "_damage { name: '" + heroName +
               "' avatar_class_id: 1003 damage_cause: " + std::to_string(damage) + " " + otherFields + "} ";
    }
    /// Returns the fill percentage of each hero's damage bar.
    static std::vector<int> barPercentagesOf(engine::Node* root) {
        std::vector<int> percents;
        // Takes the first progress bar in each row; `at(0)` throws if a row has none. Adding 0.5
        // rounds to the nearest whole number, so 39.99 counts as 40 instead of 39.
        for (auto* const row : findNodes<panel::damage_compare::HeroListItemLayer>(root))
            percents.push_back(int(findNodes<engine::ProgressBar>(row).at(0)->percentage() + 0.5f));
        return percents;
    }
    /// Returns the number of visible labels that show exactly this text.
    static int countVisibleLabels(engine::Node* root, const std::string& text) {
        int count = 0;
        for (const auto* const label : findNodes<engine::TextLabel>(root)) {
            // A label may be hidden through any of its ancestors, so the loop climbs to the top of
            // the node tree and stops at the first hidden node.
            bool isVisible = label->text() == text;
            for (const engine::Node* node = label; node && isVisible; node = node->parent())
                isVisible = node->isVisible();
            if (isVisible) ++count;
        }
        return count;
    }
};

TEST_F(Comparisons, ScalesDamageBarsToHighestDamage) {
    const engine::Ref<DamageComparePanel> panel = createNode<DamageComparePanel>(createReplay(
        "result { " + damageEntry("attacker", "赤焰剑士", 1200, "title: '远征军' quality: B surmount_level: 7") +
        damageEntry("attacker", "月影", 0) + damageEntry("attacker", "裂岩者", 300) +
        damageEntry("defender", "独眼首领", 3000, "surmount_level: 2") + "}"));
    openPopup(panel);
    saveScreenshot("damage");
    // Both sides share one scale, set by the defender's 3000: 1200 gives 40, 0 gives 0, 300 gives
    // 10 and 3000 gives 100.
    EXPECT_THAT(barPercentagesOf(panel.get()), ElementsAre(40, 0, 10, 100));
    EXPECT_TRUE(sees("1200"));
    // "先锋" (vanguard) marks the first hero and "主将" (commander) the last. The only defender gets
    // both, so each text appears twice.
    EXPECT_EQ(countVisibleLabels(panel.get(), "先锋"), 2) << "the first hero of each side is marked";
    EXPECT_EQ(countVisibleLabels(panel.get(), "主将"), 2)
        << "the last hero of each side is marked, even if it is also the first";
}

TEST_F(Comparisons, ShowsEightHeroesPerSideWithLargestNumbers) {
    // Builds entries with long names and damage counting down from 4294967295, the largest 32-bit
    // unsigned value, to check both layout and arithmetic at the limits.
    std::string damageEntries;
    for (const char* const side : {"attacker", "defender"})
        for (unsigned i = 0; i < 8; ++i)
            damageEntries += damageEntry(side, "名字很长很长的英雄", 4294967295u - i,
                                         "title: '远征军团' quality: S surmount_level: 7 ");
    const engine::Ref<DamageComparePanel> panel =
        createNode<DamageComparePanel>(createReplay("result { " + damageEntries + "}"));
    // Opens the same panel twice, so anything left over from the first showing would appear in the
    // second.
    for (int visit = 0; visit < 2; ++visit) {
        openPopup(panel);
        saveScreenshot("damage-of-eight");
        // The values differ by at most 7 in about 4.3 billion, so each bar rounds to 100.
        EXPECT_THAT(barPercentagesOf(panel.get()), testing::Each(100));
        panel->view()->closeWithReason(0);
        // Gives the popup time to close before the reason is checked and the panel is opened
        // again.
        play(0.5);
        EXPECT_EQ(closeReason, 0);
    }
}

TEST_F(Comparisons, ShowsMonsterPortraitsAndEmptyDamageBars) {
    const engine::Ref<DamageComparePanel> panel = createNode<DamageComparePanel>(
        createReplay("result { defender_damage { name: '山贼' avatar_class_id: 60001 damage_cause: 0 } }"));
    openPopup(panel);
    const auto portrait =
        utility::Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(60001, asset_mgr::HeroAvatar::kList);
    const auto sprites = findNodes<engine::Sprite>(panel.get());
    // Compares frame pointers, so a sprite must show the very frame that the avatar manager
    // returns for this monster.
    EXPECT_TRUE(std::any_of(sprites.begin(), sprites.end(),
                            [&](const auto* sprite) { return sprite->frame() == portrait.first.get(); }));
    // The highest damage is 0 here, so the percentage can't come from a plain division; the bar
    // must be empty.
    EXPECT_THAT(barPercentagesOf(panel.get()), ElementsAre(0));
}

TEST_F(Comparisons, MarksFirstAndLastHeroOfEachTeam) {
    std::string teamMembers;
    // Five heroes on the left face a single monster on the right, which has neither a player name
    // nor a player level.
    for (unsigned i = 1001; i <= 1005; ++i)
        teamMembers += "members { hero_class_id: " + std::to_string(i) + " level: 12 surmount_level: 3 } ";
    const engine::Ref<FormationComparePanel> panel = createNode<FormationComparePanel>(
        createReplay("left_hand_side { player_name: '阿喀琉斯' player_level: 100 " + teamMembers +
                     "} right_hand_side { members { hero_class_id: 60003 is_monster: true level: 9 } }"));
    openPopup(panel);
    saveScreenshot("teams");
    EXPECT_TRUE(sees("阿喀琉斯"));
    EXPECT_TRUE(sees("满级"));
    // The replay text holds only the class id 60003, so this name has to be looked up from it.
    EXPECT_TRUE(sees("独眼首领"));
    EXPECT_EQ(countVisibleLabels(panel.get(), "0"), 0) << "a team of monsters has no player level";
    // Only the team of five has a "先锋". Unlike in the damage panel, a hero who is alone doesn't
    // get both marks.
    EXPECT_EQ(countVisibleLabels(panel.get(), "先锋"), 1);
    EXPECT_GE(countVisibleLabels(panel.get(), "主将"), 1) << "a single hero is marked as the leader";
}

}  // namespace
