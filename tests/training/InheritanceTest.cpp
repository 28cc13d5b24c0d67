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

constexpr const char* kInheritPath = "UserData/HeroInherit";
constexpr const char* kPurchasePath = "UserData/Purchase";
constexpr engine::Point kBackButton{22, 284}, kOutsidePopup{20, 20}, kSourceHeroSlot{80, 156}, kPotionIcon{240, 216},
    kInheritButton{408, 30};

/// Fixture in which `kFrostwhisper` (level 8) is in the formation and receives XP. `kEmberBlade` (level 12) and
/// `kGroveApprentice` (level 3) can transfer theirs.
class Inheritance : public Heroes {
protected:
    Inheritance() {
        setItems(kInheritPotion, 0);
        changePlayer([this](sandbox::Player& player) {
            addHero(player, kEmberBlade, 12);
            addHero(player, kGroveApprentice, 3);
            addHero(player, kMoonshade, 1);
        });
    }
    void enter(unsigned classId = 1002) {
        openFromEmptyScene([&] { routes::toInheritance(scene::Ident::kHeroManage, heroOfClass(classId)); });
        waitForScene<Scene>();
    }
    static void selectSourceHero(const std::string& hero) {
        tap(kSourceHeroSlot);
        play(0.5);
        tap(hero);
        tap("确定");
        play(0.5);
    }
    static unsigned potionCount(unsigned itemClassId) {
        return user_data::PlayerData::instance().itemQuantityForClassId(itemClassId);
    }
    static std::uint64_t experienceOf(unsigned classId) { return heroOfClass(classId)->totalExperience(); }
};

TEST_F(Inheritance, PotionDecidesTransferredExperience) {
    setItems(kInheritPotion, 1);
    setItems(kGreatInheritPotion, 2);
    enter();
    saveScreenshot("inheritance");
    tap(kInheritButton);
    EXPECT_TRUE(sees("请先选择传出经验的英雄。"));
    play(3);

    selectSourceHero("赤焰剑士");
    const std::uint64_t sourceExperience = experienceOf(kEmberBlade);
    const std::uint64_t transferredExperience = sourceExperience * 4 / 5;  // the normal potion transfers 80%
    EXPECT_TRUE(sees(std::to_string(sourceExperience)));
    saveScreenshot("inheritance-chosen");
    tap(kPotionIcon);
    play(0.5);
    saveScreenshot("potions");
    const engine::Point selectPotionButton{376, centerOfText("传承药水").y - 18};
    tap(selectPotionButton);
    play(0.5);
    EXPECT_TRUE(sees(std::to_string(transferredExperience)));

    const auto targetHero = heroOfClass(kFrostwhisper);
    const unsigned predictedLevel = targetHero->levelForExperienceGained(transferredExperience);
    EXPECT_GT(predictedLevel, targetHero->message().level());
    tap(kInheritButton);
    ASSERT_TRUE(waitFor("传承成功"));
    play(0.5);
    saveScreenshot("inheritance-result");
    EXPECT_TRUE(sees("+" + std::to_string(transferredExperience)));
    EXPECT_EQ(targetHero->message().level(), predictedLevel);
    EXPECT_EQ(heroOfClass(kEmberBlade), nullptr);
    tap(kOutsidePopup);
    play(0.5);
    EXPECT_FALSE(sees("传承成功"));
    EXPECT_TRUE(sees("选择英雄")) << "the source hero's slot must be empty after the transfer";
    support::server().updateTestPlayer([&](sandbox::PlayerState& state) {
        for (const auto& hero : state.player().storage().storage_hero().heroes())
            EXPECT_NE(hero.hero_class_id(), kEmberBlade) << "the server must delete the source hero too";
        EXPECT_EQ(sandbox::countItems(state.player(), kInheritPotion), 0u);
    });

    tap(kSourceHeroSlot);
    play(0.5);
    saveScreenshot("givers-left");
    EXPECT_FALSE(sees("赤焰剑士"));
    tap(kBackButton);
    play(0.5);
    tap(kBackButton);
    ASSERT_TRUE(playUntil([] { return scene<scene::hero::ManageScene>() != nullptr; }));
    play(0.5);
    EXPECT_FALSE(sees("赤焰剑士"));
}

TEST_F(Inheritance, SelectsBetterPotionIfAvailable) {
    const struct {
        unsigned normalPotions, greatPotions;
        std::uint32_t expectedPotion;
    } cases[] = {
        {0, 0, kGreatInheritPotion}, {3, 0, kInheritPotion}, {3, 4, kGreatInheritPotion}, {0, 4, kGreatInheritPotion}};
    for (const auto& [normalPotions, greatPotions, expectedPotion] : cases) {
        setItems(kInheritPotion, normalPotions);
        setItems(kGreatInheritPotion, greatPotions);
        enter();
        EXPECT_EQ(findNodes<scene::inherit::MainUi>(scene<Scene>()).at(0)->potion()->key(), expectedPotion)
            << normalPotions << greatPotions;
    }
}

TEST_F(Inheritance, RemembersSourceHeroBetweenVisits) {
    enter();
    for (int visit = 0; visit < 3; ++visit) {
        if (visit == 0) selectSourceHero("山林学徒");
        EXPECT_TRUE(sees(std::to_string(experienceOf(kGroveApprentice))));
        tap(kSourceHeroSlot);
        play(0.5);
        EXPECT_EQ(visibleTextsFromTop({"赤焰剑士", "山林学徒"}).front(), "山林学徒")
            << "the selected hero must be at the top of the list";
        tap("赤焰剑士");
        tap(kBackButton);
        play(0.5);
        EXPECT_TRUE(sees(std::to_string(experienceOf(kGroveApprentice)))) << "the new selection wasn't confirmed";
        tap(kSourceHeroSlot);
        play(0.5);
        tap("山林学徒");
        tap("确定");
        EXPECT_TRUE(sees("全部")) << "the tap deselected the hero, so there is nothing to confirm";
        tap(kBackButton);
        play(0.5);
    }
}

TEST_F(Inheritance, ReportsWhenNoSourceHeroExists) {
    changePlayer([](sandbox::Player& player) {
        player.mutable_storage()->mutable_storage_hero()->mutable_heroes()->DeleteSubrange(2, 2);
    });
    enter();
    tap(kSourceHeroSlot);
    EXPECT_TRUE(sees("没有可以传出经验的英雄。"));
    EXPECT_TRUE(scene<Scene>());
}

TEST_F(Inheritance, OffersToBuyMissingPotion) {
    setItems(kDiamond, 200);
    enter();
    selectSourceHero("赤焰剑士");
    tap(kInheritButton);
    ASSERT_TRUE(waitFor("没有传承药水。要购买吗？"));
    play(0.5);
    tap("购买");
    play(0.5);
    saveScreenshot("buy-potion");
    EXPECT_TRUE(sees("完美传承药水"));
    support::server().setNextError(kPurchasePath, 9, "服务器正忙");
    tap("确定");
    ASSERT_TRUE(waitFor("服务器正忙"));
    play(0.5);
    tap("重试");
    ASSERT_TRUE(waitFor("购买成功"));
    EXPECT_EQ(support::server().lastRequest<pb::contract::game::shop_data::PurchaseInput>(kPurchasePath).data().count(),
              1u);
    EXPECT_EQ(potionCount(kGreatInheritPotion), 1u);
    play(2);
    tap(kInheritButton);
    EXPECT_TRUE(waitFor("传承成功"));
}

TEST_F(Inheritance, PotionListOffersPurchaseOrTopUp) {
    constexpr unsigned kPotionPrice = 60;
    for (const unsigned diamonds : {kPotionPrice, kPotionPrice - 1}) {
        setItems(kDiamond, diamonds);
        setItems(kInheritPotion, 1);
        enter();
        tap(kPotionIcon);
        play(0.5);
        tap("购买");
        ASSERT_TRUE(playUntil([] { return scene<Scene>() != nullptr; }));
        play(1);
        saveScreenshot("picked-" + std::to_string(diamonds));
        const bool canBuyPotion = diamonds >= kPotionPrice;
        EXPECT_EQ(!findNodes<panel::quantity_input::QuantityInputUi>(scene<Scene>()).empty(), canBuyPotion);
        EXPECT_EQ(findNodes<panel::message_box::MessageBox>(scene<Scene>()).empty(), canBuyPotion);
    }
}

TEST_F(Inheritance, MaximumLevelClosesScene) {
    changePlayer([this](sandbox::Player& player) { addHero(player, kThunderSeer, 70); });
    setItems(kGreatInheritPotion, 1);
    enter();
    selectSourceHero("雷鸣先知");
    saveScreenshot("inheritance-highest");
    tap(kInheritButton);
    ASSERT_TRUE(waitFor("传承成功"));
    play(0.5);
    tap(kOutsidePopup);
    ASSERT_TRUE(waitFor("已达到上限。"));
    play(0.5);
    tap("确定");
    EXPECT_TRUE(playUntil([] { return scene<scene::hero::ManageScene>() != nullptr; }));
}

TEST_F(Inheritance, UsesOnePotionDespiteLostResponse) {
    const struct {
        const char* heroName;
        unsigned classId, oldPotionCount;
        bool isCancelled;
    } cases[] = {{"赤焰剑士", kEmberBlade, 2, false}, {"山林学徒", kGroveApprentice, 1, true}};
    for (const auto& [heroName, classId, oldPotionCount, isCancelled] : cases) {
        setItems(kGreatInheritPotion, oldPotionCount);
        enter();
        selectSourceHero(heroName);
        const std::string experience = std::to_string(experienceOf(classId));
        support::server().loseNextResponse(kInheritPath);
        tap(kInheritButton);
        ASSERT_TRUE(waitFor("重试"));
        play(0.5);
        tap(isCancelled ? "取消" : "重试");
        ASSERT_TRUE(waitFor("传承成功"));
        EXPECT_TRUE(sees("+" + experience));
        EXPECT_EQ(potionCount(kGreatInheritPotion), oldPotionCount - 1) << "the retry must not use a second potion";
        EXPECT_EQ(heroOfClass(classId), nullptr);
    }
}

}  // namespace
