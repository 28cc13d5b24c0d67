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
            const auto own = talents.find(row.hero_class_id());
            if (own == talents.end()) continue;
            row.mutable_affection_id()->Assign(own->second.begin(), own->second.end());
        }
        const std::string bytes = heroes.SerializeAsString();
        const std::string path = utility::IoKit::makeFullPath("DLC/zh/information/hero/all_heroes.bin", kLibraryPath);
        ASSERT_TRUE(utility::IoKit::writeBinary(path, bytes.data(), bytes.size()));
        asset_mgr::HeroInfoManager::release();
    }
    engine::ScrollView* page() const { return all<control::ScrollViewWithBar>(panel.get()).at(0); }
    unsigned talentsShown() const {
        const auto talents = all<scene::hero::TalentItemPanel>(panel.get());
        return unsigned(std::count_if(talents.begin(), talents.end(), [](auto* one) { return one->isVisible(); }));
    }
    engine::Ref<scene::hero::HeroDetailPanel> panel;
};

TEST_F(HeroDetails, PageHeightMatchesNumberOfTalents) {
    setTalents({{1001, {5001, 5002, 5003, 5001, 5002, 5003, 5001, 5002}}, {1008, {5001, 5999}}, {1010, {}}});
    change([this](sandbox::Player& player) {
        for (const unsigned classId : {1001u, 1008u, 1010u}) add(player, classId, 5);
        player.mutable_storage()->mutable_storage_hero()->mutable_heroes(2)->add_active_affection_id(5001);
    });
    const auto showClass = [&](unsigned classId) {
        panel->view()->setHero(heroOfClass(classId));
        show(panel);
        picture("talents-" + std::to_string(classId));
        EXPECT_EQ(page()->offset().y, page()->minOffset().y) << "the page must open at its top";
        const float height = page()->container()->contentSize().height;
        panel->removeFromParent();
        return height;
    };
    const float six = showClass(1001);
    EXPECT_EQ(talentsShown(), 6u);
    EXPECT_LT(page()->minOffset().y, page()->viewSize().height - six + 1);
    const float two = showClass(1008);
    EXPECT_EQ(talentsShown(), 2u);
    EXPECT_FALSE(sees("无声之刃")) << "an unknown talent must not show the previous hero's talent";
    const float none = showClass(1010);
    EXPECT_EQ(talentsShown(), 0u);
    EXPECT_FLOAT_EQ((six - two) / 4, (two - none) / 2);
    EXPECT_FLOAT_EQ(showClass(1001), six);
}

TEST_F(HeroDetails, ExperienceLabelStaysNextToName) {
    change([this](sandbox::Player& player) { add(player, 1007, 5); });
    const auto gap = [&](unsigned classId, const char* name) {
        panel->view()->setHero(heroOfClass(classId));
        show(panel);
        engine::TextLabel* const label = find(name);
        const float end = label->toWorldSpace({label->contentSize().width, 0}).x;
        const float begin = find("经验")->toWorldSpace({0, 0}).x;
        panel->removeFromParent();
        return begin - end;
    };
    const float usual = gap(1002, "霜语法师");
    EXPECT_NEAR(gap(1007, "山林学徒"), usual, 0.5);
    EXPECT_NEAR(gap(1002, "霜语法师"), usual, 0.5);
}

TEST_F(HeroDetails, ButtonsDoNothingForRemovedHero) {
    change([this](sandbox::Player& player) { add(player, 1001, 5); });
    // Keep a reference to the hero's data, as a list on the screen would. The hero is removed below.
    const auto listed = heroOfClass(1001);
    panel->view()->setHero(listed);
    show(panel);
    change([](sandbox::Player& player) {
        player.mutable_storage()->mutable_storage_hero()->mutable_heroes()->RemoveLast();
    });
    for (const char* const button : {"传承", "培养", "获取途径"}) {
        tap(button);
        play(0.5);
        EXPECT_EQ(closed, -1) << button;
        EXPECT_TRUE(sees("天赋技能")) << button;
    }
}

}  // namespace
