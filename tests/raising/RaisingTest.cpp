// Tests for improving heroes with experience books and souls. The client predicts the result, and the prediction must
// match the server's result.
#include "Routes.h"
#include "control/NumberLabels.h"
#include "heroes/Heroes.h"
#include "scene/hero/ManageScene.h"
#include "scene/hero/TapHeroScene.h"
#include "scene/surmount/SurmountScene.h"
#include "user_data/HeroGrowth.h"

using namespace qorv;
using qorv::scene::Ident;
using user_data::PlayerData;

namespace {

constexpr unsigned kExperienceBook = 17051, kMageBook = 17052;
constexpr engine::Point kBackButton{22, 284}, kOutsidePopup{10, 10}, kSurmountButton{330, 70};

class HeroUpgrades : public Heroes {
protected:
    /// Opens the scene in which the player gives experience books of this kind to heroes.
    void openBookScene(unsigned bookClassId) {
        bookScene = createNode<scene::hero::TapHeroScene>(bookClassId);
        engine::Director::instance().push(bookScene.get());
        play(0.6);
    }
    const scene::hero::TapHeroModel& model() const {
        return findNodes<scene::hero::TapHeroListView>(bookScene.get()).at(0)->model();
    }
    engine::Ref<scene::hero::TapHeroScene> bookScene;
};

TEST_F(HeroUpgrades, TapUsesOneBookAndHoldingUsesMore) {
    setItems(kExperienceBook, 60);
    openBookScene(kExperienceBook);
    saveScreenshot("books");
    EXPECT_TRUE(sees("x 60"));
    tap("见习卫士");
    EXPECT_TRUE(sees("x 59"));
    auto& touches = engine::TouchDispatcher::instance();
    touches.beginTouch(centerOfText("霜语法师"));
    play(0.45);
    EXPECT_TRUE(sees("x 59"));
    play(0.1);
    EXPECT_TRUE(sees("x 58"));
    play(1);
    touches.endTouch(centerOfText("霜语法师"));
    play(0.1);
    saveScreenshot("books-read");
    const unsigned remainingBooks = model().itemCount();
    EXPECT_LT(remainingBooks, 50u);
    play(0.5);
    EXPECT_EQ(model().itemCount(), remainingBooks) << "no more books are used after the touch has ended";

    std::vector<std::pair<unsigned, std::uint64_t>> predictedGrowth;
    for (const auto& entry : model().entries())
        predictedGrowth.emplace_back(entry.growth.level(), entry.growth.experience());
    tap(kBackButton);
    ASSERT_TRUE(playUntil([] { return scene<qorv::scene::hero::TapHeroScene>() == nullptr; }));
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kExperienceBook), remainingBooks);
    for (std::size_t heroIndex = 0; const unsigned classId : {kFrostwhisper, kYoungGuard}) {
        const auto& hero = heroOfClass(classId)->message();
        EXPECT_EQ(std::make_pair(hero.level(), hero.experience()), predictedGrowth[heroIndex]) << classId;
        ++heroIndex;
    }
}

TEST_F(HeroUpgrades, LevelLabelsStayVisibleDuringFastLevelUps) {
    changePlayer([](sandbox::Player& player) { sandbox::giveItems(player, kMageBook, 60); });
    openBookScene(kMageBook);
    auto& touches = engine::TouchDispatcher::instance();
    touches.beginTouch(centerOfText("霜语法师"));
    play(2);
    touches.endTouch(centerOfText("霜语法师"));
    play(0.5);
    for (const control::LevelLabel* const levelLabel : findNodes<control::LevelLabel>(bookScene.get()))
        EXPECT_TRUE(levelLabel->isVisible());
}

TEST_F(HeroUpgrades, RetrySucceedsAfterLostResponse) {
    changePlayer([](sandbox::Player& player) {
        sandbox::giveItems(player, kMageBook, 1);
        addSouls(player, kFrostwhisper, 15);
    });
    const auto expectSameHeroAsOnServer = [] {
        support::server().updateTestPlayer([](sandbox::PlayerState& state) {
            EXPECT_EQ(heroOfClass(kFrostwhisper)->message().ShortDebugString(),
                      state.player().storage().storage_hero().heroes(0).ShortDebugString());
        });
    };
    openBookScene(kMageBook);
    tap("霜语法师");
    support::server().loseNextResponse("UserData/HeroExpItemUse");
    tap(kBackButton);
    ASSERT_TRUE(waitFor("重试"));
    play(0.4);
    tap("重试");
    play(1);
    EXPECT_FALSE(sees("重试"));
    expectSameHeroAsOnServer();

    routes::toSurmounting(Ident::kHeroManage, PlayerData::instance().heroSoulForClassId(kFrostwhisper));
    ASSERT_TRUE(waitFor("需要魂魄"));
    play(1);
    support::server().loseNextResponse("UserData/HeroSurmount");
    tap(kSurmountButton);
    ASSERT_TRUE(waitFor("重试"));
    play(0.4);
    tap("重试");
    EXPECT_TRUE(waitFor("超越成功"));
    expectSameHeroAsOnServer();
}

TEST_F(HeroUpgrades, ListsOnlyHeroesWhoCanUseBook) {
    changePlayer([this](sandbox::Player& player) {
        addHero(player, kStonebreaker, 1);
        sandbox::giveItems(player, kMageBook, 2);
    });
    openBookScene(kMageBook);
    saveScreenshot("secrets");
    EXPECT_TRUE(sees("霜语法师"));
    EXPECT_FALSE(sees("见习卫士"));
    tap("霜语法师");
    EXPECT_TRUE(sees("x 1"));
    support::server().setNextError("UserData/HeroExpItemUse", 9, "书被锁住了");
    tap(kBackButton);
    ASSERT_TRUE(waitFor("书被锁住了"));
    play(0.4);
    tap("取消");
    play(0.5);
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kMageBook), 2u);
}

TEST_F(HeroUpgrades, GrowthStopsAtLevelCapWithFullBar) {
    changePlayer([](sandbox::Player& player) { player.mutable_status()->set_level(3); });
    user_data::HeroGrowth growth(*heroOfClass(kFrostwhisper));
    ASSERT_TRUE(growth.isBelowMaxLevel());
    growth.addExperience(1ull << 40);
    EXPECT_FALSE(growth.isBelowMaxLevel());
    EXPECT_EQ(growth.progressPercent(), 100);
    const auto maxLevel = growth.level();
    growth.addExperience(1000);
    EXPECT_EQ(growth.level(), maxLevel);
}

TEST_F(HeroUpgrades, SurmountingRaisesStarsUpToMaximum) {
    changePlayer([](sandbox::Player& player) {
        addSouls(player, kFrostwhisper, 100);
        player.mutable_storage()->mutable_storage_hero()->mutable_heroes(0)->set_surmount_level(5);
    });
    const auto soul = PlayerData::instance().heroSoulForClassId(kFrostwhisper);
    engine::Director::instance().replace(createNode<scene::surmount::Scene>(qorv::scene::Ident::kHeroManage, soul));
    screen = nullptr;
    play(0.6);
    saveScreenshot("surmount");
    const unsigned oldPotential = heroOfClass(kFrostwhisper)->message().status().potential();
    tap(kSurmountButton);
    ASSERT_TRUE(waitFor("超越成功"));
    play(0.6);
    saveScreenshot("surmount-result");
    EXPECT_GT(heroOfClass(kFrostwhisper)->message().status().potential(), oldPotential);
    EXPECT_EQ(heroOfClass(kFrostwhisper)->message().surmount_level(), 6u);
    tap(kOutsidePopup);
    play(0.5);
    tap(kSurmountButton);
    ASSERT_TRUE(waitFor("超越成功"));
    play(0.6);
    tap(kOutsidePopup);
    ASSERT_TRUE(waitFor("已达到上限"));
    play(0.4);
    saveScreenshot("surmount-last");
    constexpr engine::Point kScreenCenter{240, 160};
    tap(kScreenCenter);
    play(0.3);
    if (sees("确定")) tap("确定");
    EXPECT_TRUE(playUntil([] { return scene<qorv::scene::hero::ManageScene>() != nullptr; }));
}

}  // namespace
