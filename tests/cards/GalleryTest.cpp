// Tests for the popups that show details of heroes, equipment and skills.
#include "Entity/Common/CommonTypes.pb.h"
#include "panel/gallery/DetailPanels.h"
#include "panels/Popups.h"
#include "sandbox/Operations.h"
#include "scene/gallery/GalleryScene.h"

using namespace qorv;
using namespace qorv::panel::gallery;
using pb::entity::common::Looted;

namespace {

class DetailCards : public Popups {
protected:
    DetailCards() {
        changePlayer([](sandbox::Player& player) {
            player.MergeFrom(support::parseText<sandbox::Player>(R"(storage {
                storage_hero { heroes { hero_id: 901 hero_class_id: 1003 level: 1 surmount_level: 1 }
                               heroes { hero_id: 902 hero_class_id: 1004 level: 1 surmount_level: 99 } }
                storage_hero_soul { hero_souls { hero_class_id: 1008 quantity: 45 }
                                    hero_souls { hero_class_id: 1004 quantity: 12 } }
                storage_skill_fragment { skill_fragments { skill_class_id: 4012 quantity: 9 section: 1 } }
                storage_equip_fragment { equip_fragments { equipment_class_id: 2007 quantity: 11 } } })"));
            sandbox::fillRequiredFields(player);
        });
    }
    /// Opens the popup for a reward, given in protobuf text format. Returns false if rewards of this type have no
    /// details.
    bool openDetails(const std::string& reward, int buttons = kNoButtons) {
        const bool hasDetails = showDetail(screen.get(), support::parseText<Looted>(reward), buttons);
        play(0.6);
        return hasDetails;
    }
    void closeDetails() {
        constexpr engine::Point kCloseButton{443, 278};
        tap(kCloseButton);
        play(0.5);
        ASSERT_FALSE(engine::TouchDispatcher::instance().findModalAbove(*screen));
    }
};

TEST_F(DetailCards, ShowsDetailsForEachLootType) {
    const struct {
        const char* reward;
        std::vector<const char*> visibleTexts, hiddenTexts;
    } cases[] = {
        {"looted_type: HERO item_class_id: 1002", {"霜语法师", "420", "62", "霜环", "召唤：0/40"}, {"套装"}},
        {"looted_type: SOUL item_class_id: 1008", {"召唤：45/"}, {}},
        {"looted_type: HERO item_class_id: 1003", {"夜刃", "超越：0/"}, {}},
        {"looted_type: HERO item_class_id: 1004", {"裂岩者", "12"}, {"超越：12/"}},
        {"looted_type: EQUIPMENT item_class_id: 2006",
         {"晨曦长剑", "攻击", "60", "晨曦战甲", "晨曦指环", "碎片：0/50"},
         {}},
        {"looted_type: EQUIPMENT_FRAGMENT item_class_id: 2007",
         {"晨曦战甲", "生命", "300", "晨曦长剑", "碎片：11/50"},
         {}},
        {"looted_type: EQUIPMENT item_class_id: 2012", {"铁指环", "速度", "3"}, {"套装"}},
        {"looted_type: SKILL item_class_id: 4001",
         {"焰斩", "60", "燃火的剑刃劈开护甲。", "造成 160% 伤害。", "碎片：0/8"},
         {}},
        {"looted_type: SKILL_FRAGMENT item_class_id: 4012", {"碎片：9/"}, {}},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.reward);
        ASSERT_TRUE(openDetails(std::string(testCase.reward) + " quantity: 1"));
        const std::string nameWithoutField = std::string(testCase.reward).substr(std::string("looted_type: ").size());
        saveScreenshot("gallery-" + nameWithoutField);
        for (const char* const text : testCase.visibleTexts) EXPECT_TRUE(sees(text)) << text;
        for (const char* const text : testCase.hiddenTexts) EXPECT_FALSE(sees(text)) << text;
        closeDetails();
    }
    EXPECT_FALSE(openDetails("looted_type: ITEM item_class_id: 17007 quantity: 1"));
    EXPECT_FALSE(openDetails("looted_type: FORMATION item_class_id: 1 quantity: 1"));
    EXPECT_FALSE(openDetails("looted_type: EQUIPMENT item_class_id: 999999 quantity: 1"));
}

TEST_F(DetailCards, ButtonsOpenSourceInfoAndGallery) {
    ASSERT_TRUE(openDetails("looted_type: EQUIPMENT item_class_id: 2007 quantity: 1", kSourceButton | kGalleryButton));
    saveScreenshot("gallery-buttons");
    tap("获取途径");
    play(0.6);
    saveScreenshot("gallery-source");
    EXPECT_TRUE(sees("可以在竞技场商店兑换。"));
    constexpr engine::Point kCloseSourceInfo{411, 281};
    tap(kCloseSourceInfo);
    play(0.5);
    EXPECT_FALSE(sees("可以在竞技场商店兑换。"));
    screen = nullptr;
    tap("图鉴");
    ASSERT_TRUE(playUntil([] { return scene<scene::gallery::Scene>() != nullptr; }));
    EXPECT_TRUE(waitFor("晨曦长剑")) << "the gallery must open on the equipment tab";
}

TEST_F(DetailCards, ReusedCardClearsPreviousItem) {
    const engine::Ref<WeaponDetailPanel> weapon = createNode<WeaponDetailPanel>();
    weapon->view()->setClassId(2006);
    openPopup(weapon);
    EXPECT_TRUE(sees("晨曦指环"));
    weapon->view()->setClassId(2001);
    EXPECT_TRUE(sees("青铜剑"));
    EXPECT_FALSE(sees("晨曦指环"));
    weapon->view()->setClassId(999999);
    EXPECT_FALSE(sees("青铜剑"));
    saveScreenshot("gallery-unknown");
    weapon->removeFromParent();

    const engine::Ref<HeroDetailPanel> hero = createNode<HeroDetailPanel>();
    hero->view()->setClassId(1001);
    hero->view()->setClassId(999999);
    openPopup(hero);
    saveScreenshot("gallery-unknown-hero");
    EXPECT_FALSE(sees("赤焰剑士"));
    EXPECT_FALSE(sees("焰斩"));
}

}  // namespace
