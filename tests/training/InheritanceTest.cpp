// Tests for transferring XP from one hero to another. This requires a potion, which the player can buy if necessary.
#include "Contract/Game/ShopData/PurchaseInput.pb.h"
#include "Contract/Game/UserData/HeroInheritInput.pb.h"
#include "Routes.h"
#include "heroes/Heroes.h"
#include "scene/hero/ManageScene.h"
#include "scene/inherit/InheritScene.h"

using namespace qorv;
using scene::inherit::Scene;

namespace {

constexpr const char* kInherit = "UserData/HeroInherit";
constexpr const char* kPurchase = "UserData/Purchase";
constexpr engine::Point kBack{22, 284}, kGiver{80, 156}, kPotion{240, 216}, kHandOn{408, 30};

/// Fixture in which hero 1002 (level 8) is in the formation and receives XP. Heroes 1001 (level 12) and 1007 (level 3)
/// can transfer theirs.
class Inheritance : public Heroes {
protected:
    Inheritance() {
        setItems(kInheritPotion, 0);
        change([this](sandbox::Player& player) {
            add(player, 1001, 12);
            add(player, 1007, 3);
            add(player, 1010, 1);
        });
    }
    void enter(unsigned classId = 1002) {
        leaveTo([&] { routes::toInheritance(scene::Ident::kHeroManage, heroOfClass(classId)); });
        arrive<Scene>();
    }
    static void choose(const std::string& hero) {
        tap(kGiver);
        play(0.5);
        tap(hero);
        tap("确定");
        play(0.5);
    }
    static unsigned potions(unsigned itemClassId) {
        return user_data::PlayerData::instance().itemQuantityForClassId(itemClassId);
    }
    static std::uint64_t experienceOf(unsigned classId) { return heroOfClass(classId)->totalExperience(); }
};

TEST_F(Inheritance, PotionDecidesTransferredExperience) {
    setItems(kInheritPotion, 1);
    setItems(kGreatInheritPotion, 2);
    enter();
    picture("inheritance");
    tap(kHandOn);
    EXPECT_TRUE(sees("请先选择传出经验的英雄。"));
    play(3);

    choose("赤焰剑士");
    const std::uint64_t whole = experienceOf(1001);
    EXPECT_TRUE(sees(std::to_string(whole)));
    picture("inheritance-chosen");
    tap(kPotion);
    play(0.5);
    picture("potions");
    tap(engine::Point{376, middle("传承药水").y - 18});
    play(0.5);
    EXPECT_TRUE(sees(std::to_string(whole * 4 / 5)));

    const auto target = heroOfClass(1002);
    const unsigned foretold = target->levelForExperienceGained(whole * 4 / 5);
    EXPECT_GT(foretold, target->message().level());
    tap(kHandOn);
    ASSERT_TRUE(waitFor("传承成功"));
    play(0.5);
    picture("inheritance-result");
    EXPECT_TRUE(sees("+" + std::to_string(whole * 4 / 5)));
    EXPECT_EQ(target->message().level(), foretold);
    EXPECT_EQ(heroOfClass(1001), nullptr);
    tap(engine::Point{20, 20});
    play(0.5);
    EXPECT_FALSE(sees("传承成功"));
    EXPECT_TRUE(sees("选择英雄")) << "the source hero's slot must be empty after the transfer";
    support::server().changePlayer([&](sandbox::PlayerState& state) {
        for (const auto& hero : state.player().storage().storage_hero().heroes())
            EXPECT_NE(hero.hero_class_id(), 1001u) << "the server must delete the source hero too";
        EXPECT_EQ(sandbox::countItems(state.player(), kInheritPotion), 0u);
    });

    tap(kGiver);
    play(0.5);
    picture("givers-left");
    EXPECT_FALSE(sees("赤焰剑士"));
    tap(kBack);
    play(0.5);
    tap(kBack);
    ASSERT_TRUE(playUntil([] { return scene<scene::hero::ManageScene>() != nullptr; }));
    play(0.5);
    EXPECT_FALSE(sees("赤焰剑士"));
}

TEST_F(Inheritance, SelectsBetterPotionIfAvailable) {
    const struct {
        unsigned usual, great;
        std::uint32_t chosen;
    } cases[] = {
        {0, 0, kGreatInheritPotion}, {3, 0, kInheritPotion}, {3, 4, kGreatInheritPotion}, {0, 4, kGreatInheritPotion}};
    for (const auto& [usual, great, chosen] : cases) {
        setItems(kInheritPotion, usual);
        setItems(kGreatInheritPotion, great);
        enter();
        EXPECT_EQ(all<scene::inherit::MainUi>(scene<Scene>()).at(0)->potion()->key(), chosen) << usual << great;
    }
}

TEST_F(Inheritance, RemembersSourceHeroBetweenVisits) {
    enter();
    for (int visit = 0; visit < 3; ++visit) {
        if (visit == 0) choose("山林学徒");
        EXPECT_TRUE(sees(std::to_string(experienceOf(1007))));
        tap(kGiver);
        play(0.5);
        EXPECT_EQ(order({"赤焰剑士", "山林学徒"}).front(), "山林学徒")
            << "the selected hero must be at the top of the list";
        tap("赤焰剑士");
        tap(kBack);
        play(0.5);
        EXPECT_TRUE(sees(std::to_string(experienceOf(1007)))) << "the new selection wasn't confirmed";
        tap(kGiver);
        play(0.5);
        tap("山林学徒");
        tap("确定");
        EXPECT_TRUE(sees("全部")) << "the tap deselected the hero, so there is nothing to confirm";
        tap(kBack);
        play(0.5);
    }
}

TEST_F(Inheritance, ReportsWhenNoSourceHeroExists) {
    change([](sandbox::Player& player) {
        player.mutable_storage()->mutable_storage_hero()->mutable_heroes()->DeleteSubrange(2, 2);
    });
    enter();
    tap(kGiver);
    EXPECT_TRUE(sees("没有可以传出经验的英雄。"));
    EXPECT_TRUE(scene<Scene>());
}

TEST_F(Inheritance, OffersToBuyMissingPotion) {
    setItems(kDiamond, 200);
    enter();
    choose("赤焰剑士");
    tap(kHandOn);
    ASSERT_TRUE(waitFor("没有传承药水。要购买吗？"));
    play(0.5);
    tap("购买");
    play(0.5);
    picture("buy-potion");
    EXPECT_TRUE(sees("完美传承药水"));
    support::server().setNextError(kPurchase, 9, "服务器正忙");
    tap("确定");
    ASSERT_TRUE(waitFor("服务器正忙"));
    play(0.5);
    tap("重试");
    ASSERT_TRUE(waitFor("购买成功"));
    EXPECT_EQ(support::server().lastRequest<pb::contract::game::shop_data::PurchaseInput>(kPurchase).data().count(),
              1u);
    EXPECT_EQ(potions(kGreatInheritPotion), 1u);
    play(2);
    tap(kHandOn);
    EXPECT_TRUE(waitFor("传承成功"));
}

TEST_F(Inheritance, PotionListOffersPurchaseOrTopUp) {
    const struct {
        unsigned diamonds;
        const char* seen;
    } cases[] = {{60, "完美传承药水"}, {59, "钻石"}};
    for (const auto& [diamonds, seen] : cases) {
        setItems(kDiamond, diamonds);
        setItems(kInheritPotion, 1);
        enter();
        tap(kPotion);
        play(0.5);
        tap("购买");
        ASSERT_TRUE(playUntil([] { return scene<Scene>() != nullptr; }));
        play(1);
        picture("picked-" + std::to_string(diamonds));
        EXPECT_EQ(!all<panel::quantity_input::QuantityInputUi>(scene<Scene>()).empty(), diamonds == 60);
        EXPECT_EQ(all<panel::message_box::MessageBox>(scene<Scene>()).empty(), diamonds == 60);
    }
}

TEST_F(Inheritance, MaximumLevelClosesScene) {
    change([this](sandbox::Player& player) { add(player, 1009, 70); });
    setItems(kGreatInheritPotion, 1);
    enter();
    choose("雷鸣先知");
    picture("inheritance-highest");
    tap(kHandOn);
    ASSERT_TRUE(waitFor("传承成功"));
    play(0.5);
    tap(engine::Point{20, 20});
    ASSERT_TRUE(waitFor("已达到上限。"));
    play(0.5);
    tap("确定");
    EXPECT_TRUE(playUntil([] { return scene<scene::hero::ManageScene>() != nullptr; }));
}

TEST_F(Inheritance, UsesOnePotionDespiteLostResponse) {
    const struct {
        const char* hero;
        unsigned classId, potions;
        bool isCancelled;
    } cases[] = {{"赤焰剑士", 1001, 2, false}, {"山林学徒", 1007, 1, true}};
    for (const auto& [hero, classId, count, isCancelled] : cases) {
        setItems(kGreatInheritPotion, count);
        enter();
        choose(hero);
        const std::string experience = std::to_string(experienceOf(classId));
        support::server().loseNextResponse(kInherit);
        tap(kHandOn);
        ASSERT_TRUE(waitFor("重试"));
        play(0.5);
        if (isCancelled) {
            cancelAndSync();
            tap(kHandOn);
        } else {
            tap("重试");
        }
        ASSERT_TRUE(waitFor("传承成功"));
        EXPECT_TRUE(sees("+" + experience));
        EXPECT_EQ(potions(kGreatInheritPotion), count - 1) << "the retry must not use a second potion";
        EXPECT_EQ(heroOfClass(classId), nullptr);
    }
}

}  // namespace
