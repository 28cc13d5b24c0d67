// Tests for the popup that shows a hero's details: its text and its buttons.
#include "Entity/Game/EventData/EventList.pb.h"
#include "asset_mgr/HeroTables.h"
#include "heroes/Heroes.h"
#include "scene/hero/DetailPopups.h"
#include "utility/IoKit.h"

using namespace qorv;
using pb::entity::game::user_data::Hero;

namespace {

class HeroDetails : public Heroes {
protected:
    HeroDetails() : panel(createNode<scene::hero::HeroDetailPanel>()) {}

    /// Replaces the game's hero table with a copy in which some heroes have different talents. `talents` maps hero
    /// class IDs to their new talent IDs.
    void setTalents(const std::map<unsigned, std::vector<unsigned>>& talents) {
        Hero::All heroes = tables->get<Hero::All>();
        for (Hero::Information& row : *heroes.mutable_heroes()) {
            const auto newTalents = talents.find(row.hero_class_id());
            // Heroes that aren't in the map keep their talents.
            if (newTalents == talents.end()) continue;
            // Assign() replaces the old IDs instead of adding to them, so an empty list leaves the
            // hero without talents.
            row.mutable_affection_id()->Assign(newTalents->second.begin(), newTalents->second.end());
        }
        const std::string bytes = heroes.SerializeAsString();
        const std::string path = utility::IoKit::makeFullPath("DLC/zh/information/hero/all_heroes.bin", kLibraryPath);
        ASSERT_TRUE(utility::IoKit::writeBinary(path, bytes.data(), bytes.size()));
        // Discards the table in memory, so that the manager's next use loads the changed one. This
        // must come after the file has been written.
        asset_mgr::HeroInfoManager::release();
    }
    // Searches the panel instead of the running scene, so it also works after the panel has been
    // removed from its parent.
    engine::ScrollView* page() const { return findNodes<control::ScrollViewWithBar>(panel.get()).at(0); }
    // Hidden items don't count, because the panel may keep items that the current hero doesn't
    // need.
    unsigned countVisibleTalents() const {
        const auto talents = findNodes<scene::hero::TalentItemPanel>(panel.get());
        return unsigned(
            std::count_if(talents.begin(), talents.end(), [](auto* talent) { return talent->isVisible(); }));
    }
    // The tests show several heroes in this one panel, which reveals anything left over from the
    // hero before.
    engine::Ref<scene::hero::HeroDetailPanel> panel;
};

TEST_F(HeroDetails, PageHeightMatchesNumberOfTalents) {
    // Covers more talents than the page shows (eight, of which six are visible), a pair in which
    // 5999 is unknown, and no talents at all.
    setTalents({{kEmberBlade, {5001, 5002, 5003, 5001, 5002, 5003, 5001, 5002}},
                {kSilverMarshal, {5001, 5999}},
                {kMoonshade, {}}});
    changePlayer([this](sandbox::Player& player) {
        for (const unsigned classId : {kEmberBlade, kSilverMarshal, kMoonshade}) addHero(player, classId, 5);
        // Index 2 is kEmberBlade: the player already has two heroes, and new ones are added at the
        // end.
        player.mutable_storage()->mutable_storage_hero()->mutable_heroes(2)->add_active_affection_id(5001);
    });
    const auto showHeroAndMeasurePage = [&](unsigned classId) {
        panel->view()->setHero(heroOfClass(classId));
        openPopup(panel);
        saveScreenshot("talents-" + std::to_string(classId));
        EXPECT_EQ(page()->offset().y, page()->minOffset().y) << "the page must open at its top";
        const float height = page()->container()->contentSize().height;
        // The panel must be free of its parent before openPopup() can show it again for the next
        // hero.
        panel->removeFromParent();
        return height;
    };
    const float heightWithSixTalents = showHeroAndMeasurePage(kEmberBlade);
    EXPECT_EQ(countVisibleTalents(), 6u);
    // The page must scroll far enough to show all of its content. Its smallest offset is the
    // height of the view minus that of the content, with a tolerance of 1.
    EXPECT_LT(page()->minOffset().y, page()->viewSize().height - heightWithSixTalents + 1);
    const float heightWithTwoTalents = showHeroAndMeasurePage(kSilverMarshal);
    EXPECT_EQ(countVisibleTalents(), 2u);
    EXPECT_FALSE(sees("无声之刃")) << "an unknown talent must not show the previous hero's talent";
    const float heightWithoutTalents = showHeroAndMeasurePage(kMoonshade);
    EXPECT_EQ(countVisibleTalents(), 0u);
    // From six talents to two the page loses four items, and from two to none it loses two. Both
    // divisions give the height of one item, which must be the same.
    EXPECT_FLOAT_EQ((heightWithSixTalents - heightWithTwoTalents) / 4,
                    (heightWithTwoTalents - heightWithoutTalents) / 2);
    // Going from no talents back to six must restore the full height.
    EXPECT_FLOAT_EQ(showHeroAndMeasurePage(kEmberBlade), heightWithSixTalents);
}

TEST_F(HeroDetails, ExperienceLabelStaysNextToName) {
    changePlayer([this](sandbox::Player& player) { addHero(player, kGroveApprentice, 5); });
    const auto gapAfterName = [&](unsigned classId, const char* name) {
        panel->view()->setHero(heroOfClass(classId));
        openPopup(panel);
        engine::TextLabel* const label = find(name);
        // Both edges are converted to world coordinates, because the two labels may have different
        // parents.
        const float nameEnd = label->toWorldSpace({label->contentSize().width, 0}).x;
        const float experienceStart = find("经验")->toWorldSpace({0, 0}).x;
        panel->removeFromParent();
        return experienceStart - nameEnd;
    };
    // The first hero sets the expected gap. Showing it again after another hero checks that the
    // label's position doesn't depend on what was displayed before.
    const float expectedGap = gapAfterName(kFrostwhisper, "霜语法师");
    EXPECT_NEAR(gapAfterName(kGroveApprentice, "山林学徒"), expectedGap, 0.5);
    EXPECT_NEAR(gapAfterName(kFrostwhisper, "霜语法师"), expectedGap, 0.5);
}

TEST_F(HeroDetails, ButtonsDoNothingForRemovedHero) {
    changePlayer([this](sandbox::Player& player) { addHero(player, kEmberBlade, 5); });
    // Keep a reference to the hero's data, as a list on the screen would. The hero is removed below.
    const auto hero = heroOfClass(kEmberBlade);
    panel->view()->setHero(hero);
    openPopup(panel);
    // Removes the hero that was added last, which is the one in the popup. The popup still holds
    // its data.
    changePlayer([](sandbox::Player& player) {
        player.mutable_storage()->mutable_storage_hero()->mutable_heroes()->RemoveLast();
    });
    for (const char* const button : {"传承", "培养", "获取途径"}) {
        tap(button);
        play(0.5);
        // The popup must stay open: no reason for closing has been reported, and its talent
        // heading is still visible.
        EXPECT_EQ(closeReason, -1) << button;
        EXPECT_TRUE(sees("天赋技能")) << button;
    }
}

}  // namespace
