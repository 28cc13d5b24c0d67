// Tests for improving heroes with books and souls. The client predicts the result, and the prediction must match the
// server's result.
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

constexpr unsigned kBook = 17051, kSecrets = 17052;
constexpr engine::Point kBack{22, 284}, kSurmount{330, 70};

class HeroUpgrades : public Heroes {
protected:
    void read(unsigned book) {
        scene = createNode<scene::hero::TapHeroScene>(book);
        engine::Director::instance().push(scene.get());
        play(0.6);
    }
    const scene::hero::TapHeroModel& model() const {
        return all<scene::hero::TapHeroListView>(scene.get()).at(0)->model();
    }
    engine::Ref<scene::hero::TapHeroScene> scene;
};

TEST_F(HeroUpgrades, TapUsesOneBookAndHoldingUsesMore) {
    setItems(kBook, 60);
    read(kBook);
    picture("books");
    EXPECT_TRUE(sees("x 60"));
    tap("见习卫士");
    EXPECT_TRUE(sees("x 59"));
    auto& touches = engine::TouchDispatcher::instance();
    touches.began(middle("霜语法师"));
    play(0.45);
    EXPECT_TRUE(sees("x 59"));
    play(0.1);
    EXPECT_TRUE(sees("x 58"));
    play(1);
    touches.ended(middle("霜语法师"));
    play(0.1);
    picture("books-read");
    const unsigned left = model().itemCount();
    EXPECT_LT(left, 50u);
    play(0.5);
    EXPECT_EQ(model().itemCount(), left) << "no more books are used after the touch has ended";

    std::vector<std::pair<unsigned, std::uint64_t>> foretold;
    for (const auto& entry : model().entries()) foretold.emplace_back(entry.growth.level(), entry.growth.experience());
    tap(kBack);
    ASSERT_TRUE(playUntil([] { return Interface::scene<qorv::scene::hero::TapHeroScene>() == nullptr; }));
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kBook), left);
    for (std::size_t at = 0; const unsigned classId : {1002u, 1006u}) {
        const auto& hero = heroOfClass(classId)->message();
        EXPECT_EQ(std::make_pair(hero.level(), hero.experience()), foretold[at++]) << classId;
    }
}

TEST_F(HeroUpgrades, LevelLabelsStayVisibleDuringFastLevelUps) {
    change([](sandbox::Player& player) { sandbox::giveItems(player, kSecrets, 60); });
    read(kSecrets);
    auto& touches = engine::TouchDispatcher::instance();
    touches.began(middle("霜语法师"));
    play(2);
    touches.ended(middle("霜语法师"));
    play(0.5);
    for (const control::LevelLabel* const level : all<control::LevelLabel>(scene.get()))
        EXPECT_TRUE(level->isVisible());
}

TEST_F(HeroUpgrades, RetrySucceedsAfterLostResponse) {
    change([](sandbox::Player& player) {
        sandbox::giveItems(player, kSecrets, 1);
        addSouls(player, 1002, 15);
    });
    const auto expectAsServed = [] {
        support::server().changePlayer([](sandbox::PlayerState& state) {
            EXPECT_EQ(heroOfClass(1002)->message().ShortDebugString(),
                      state.player().storage().storage_hero().heroes(0).ShortDebugString());
        });
    };
    read(kSecrets);
    tap("霜语法师");
    support::server().loseNextResponse("UserData/HeroExpItemUse");
    tap(kBack);
    ASSERT_TRUE(waitFor("重试"));
    play(0.4);
    tap("重试");
    play(1);
    EXPECT_FALSE(sees("重试"));
    expectAsServed();

    routes::toSurmounting(Ident::kHeroManage, PlayerData::instance().heroSoulForClassId(1002));
    ASSERT_TRUE(waitFor("需要魂魄"));
    play(1);
    support::server().loseNextResponse("UserData/HeroSurmount");
    tap(kSurmount);
    ASSERT_TRUE(waitFor("重试"));
    play(0.4);
    tap("重试");
    EXPECT_TRUE(waitFor("超越成功"));
    expectAsServed();
}

TEST_F(HeroUpgrades, ListsOnlyHeroesWhoCanUseBook) {
    change([this](sandbox::Player& player) {
        add(player, 1004, 1);
        sandbox::giveItems(player, kSecrets, 2);
    });
    read(kSecrets);
    picture("secrets");
    EXPECT_TRUE(sees("霜语法师"));
    EXPECT_FALSE(sees("见习卫士"));
    tap("霜语法师");
    EXPECT_TRUE(sees("x 1"));
    support::server().setNextError("UserData/HeroExpItemUse", 9, "书被锁住了");
    tap(kBack);
    ASSERT_TRUE(waitFor("书被锁住了"));
    play(0.4);
    tap("取消");
    play(0.5);
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kSecrets), 2u);
}

TEST_F(HeroUpgrades, GrowthStopsAtLevelCapWithFullBar) {
    change([](sandbox::Player& player) { player.mutable_status()->set_level(3); });
    user_data::HeroGrowth growth(*heroOfClass(1002));
    ASSERT_TRUE(growth.canGrow());
    growth.gain(1ull << 40);
    EXPECT_FALSE(growth.canGrow());
    EXPECT_EQ(growth.percent(), 100);
    const auto level = growth.level();
    growth.gain(1000);
    EXPECT_EQ(growth.level(), level);
}

TEST_F(HeroUpgrades, SurmountingRaisesStarsUpToMaximum) {
    change([](sandbox::Player& player) {
        addSouls(player, 1002, 100);
        player.mutable_storage()->mutable_storage_hero()->mutable_heroes(0)->set_surmount_level(5);
    });
    const auto soul = PlayerData::instance().heroSoulForClassId(1002);
    engine::Director::instance().replace(createNode<scene::surmount::Scene>(qorv::scene::Ident::kHeroManage, soul));
    screen = nullptr;
    play(0.6);
    picture("surmount");
    const unsigned potential = heroOfClass(1002)->message().status().potential();
    tap(kSurmount);
    ASSERT_TRUE(waitFor("超越成功"));
    play(0.6);
    picture("surmount-result");
    EXPECT_GT(heroOfClass(1002)->message().status().potential(), potential);
    EXPECT_EQ(heroOfClass(1002)->message().surmount_level(), 6u);
    tap(engine::Point{10, 10});
    play(0.5);
    tap(kSurmount);
    ASSERT_TRUE(waitFor("超越成功"));
    play(0.6);
    tap(engine::Point{10, 10});
    ASSERT_TRUE(waitFor("已达到上限"));
    play(0.4);
    picture("surmount-last");
    tap(engine::Point{240, 160});
    play(0.3);
    if (sees("确定")) tap("确定");
    EXPECT_TRUE(playUntil([] { return Interface::scene<qorv::scene::hero::ManageScene>() != nullptr; }));
}

}  // namespace
