// Tests for the forge: enhancing equipment, the forge's heat, and refining equipment, which adds stars to it.
#include "Entity/Game/UserData/ForgeData.pb.h"
#include "Routes.h"
#include "heroes/Heroes.h"
#include "scene/enhance/EnhanceScene.h"
#include "scene/formation/FormationScene.h"
#include "scene/refine/RefineScene.h"
#include "user_data/EquipmentData.h"

using namespace qorv;
using scene::Ident;
using user_data::PlayerData;

namespace {

constexpr engine::Point kBackButton{22, 284}, kOutsidePopup{240, 20}, kEnhanceButton{398, 52}, kRefineButton{330, 70};
constexpr unsigned kStaff = 2002, kDawnSword = 2006, kSeersAmulet = 2013;
constexpr const char *kEnhancePath = "UserData/EquipmentUpgrade", *kRefreshPath = "UserData/FormationRefresh",
                     *kRefinePath = "UserData/EquipmentRefine";

class Forge : public Heroes {
protected:
    static constexpr bool kEquipped = true;

    /// Gives the player a piece of equipment and returns its ID. If `isEquipped` is true, the first hero equips it as a
    /// weapon.
    unsigned giveEquipment(unsigned classId, unsigned level, bool isEquipped = false) {
        unsigned id = 0;
        changePlayer([&](sandbox::Player& player) {
            auto& equipment = sandbox::giveEquipment(player, *tables, classId);
            sandbox::setEquipmentLevel(equipment, *tables, level);
            id = equipment.equipment_id();
            if (isEquipped)
                player.mutable_storage()->mutable_storage_hero()->mutable_heroes(0)->set_equipped_weapon_id(id);
        });
        return id;
    }
    static auto findEquipment(unsigned id) { return PlayerData::instance().equipmentForId(id); }
    template <class Scene>
    void enter(unsigned id) {
        screen = nullptr;
        engine::Director::instance().replace(createNode<Scene>(Ident::kFormation, findEquipment(id)));
        play(0.6);
    }
    static bool isInFormation() { return scene<scene::formation::Scene>() != nullptr; }
};

TEST_F(Forge, OverheatsAfterRepeatedEnhancement) {
    setItems(sandbox::kCoin, 100000);
    setItems(sandbox::kDiamond, 100);
    const unsigned id = giveEquipment(kStaff, 1, kEquipped);
    const int oldModifier = findEquipment(id)->baseModifier().second;
    const unsigned oldIntelligence = heroOfClass(kFrostwhisper)->message().status().intelligence();
    enter<scene::enhance::Scene>(id);
    saveScreenshot("cold");
    unsigned enhanceCount = 0;
    while (!sees("立即冷却") && enhanceCount < 20) {
        tap(kEnhanceButton);
        ASSERT_TRUE(waitFor("点击任意处继续"));
        play(0.5);
        ++enhanceCount;
        if (enhanceCount == 1) saveScreenshot("result");
        if (sees("大成功！")) saveScreenshot("masterly");
        tap(kOutsidePopup);
        play(0.6);
        if (enhanceCount == 3) saveScreenshot("warm");
    }
    play(1);
    saveScreenshot("overheated");
    EXPECT_GT(enhanceCount, 4u);
    EXPECT_GE(findEquipment(id)->message().level(), 1 + enhanceCount);
    EXPECT_TRUE(sees("过热，正在冷却"));
    const unsigned gainedIntelligence = 2 * (findEquipment(id)->message().level() - 1);  // each new level adds 2
    EXPECT_EQ(findEquipment(id)->baseModifier().second, oldModifier + int(gainedIntelligence));

    tap("立即冷却");
    play(0.5);
    saveScreenshot("price");
    EXPECT_TRUE(sees("花费 ")) << "the dialog must show the price of cooling";
    tap("确定");
    play(1);
    EXPECT_FALSE(sees("立即冷却"));
    EXPECT_LT(PlayerData::instance().itemQuantityForClassId(kDiamond), 100u);

    EXPECT_EQ(heroOfClass(kFrostwhisper)->message().status().intelligence(), oldIntelligence);
    tap(kBackButton);
    ASSERT_TRUE(playUntil(isInFormation));
    EXPECT_EQ(support::server().countRequests(kRefreshPath), 1u);
    EXPECT_EQ(heroOfClass(kFrostwhisper)->message().status().intelligence(), oldIntelligence + gainedIntelligence);
}

TEST_F(Forge, ChecksLevelLimitAndCoinsBeforeEnhancing) {
    // The player has level 20, and equipment is limited to three times the player's level.
    const unsigned idAtLimit = giveEquipment(kStaff, 60);
    setItems(sandbox::kCoin, 100000);
    enter<scene::enhance::Scene>(idAtLimit);
    tap(kEnhanceButton);
    EXPECT_TRUE(sees("不能超过统帅等级的三倍"));
    const unsigned idBelowLimit = giveEquipment(kStaff, 59);
    setItems(sandbox::kCoin, 3);
    enter<scene::enhance::Scene>(idBelowLimit);
    tap(kEnhanceButton);
    play(0.6);
    saveScreenshot("exchange");
    EXPECT_EQ(support::server().countRequests(kEnhancePath), 0u);
    EXPECT_TRUE(sees("兑换"));
    EXPECT_FALSE(isInFormation());
}

TEST_F(Forge, UpdatesDiamondsAfterTopUp) {
    setItems(sandbox::kDiamond, 7);
    enter<scene::enhance::Scene>(giveEquipment(kStaff, 1));
    EXPECT_FALSE(sees("4,321"));
    routes::pushChargeScene();
    play(1);
    setItems(sandbox::kDiamond, 4321);
    tap(kBackButton);
    play(1);
    EXPECT_TRUE(scene<scene::enhance::Scene>());
    EXPECT_TRUE(sees("4,321"));
}

TEST_F(Forge, ClosesAfterReachingMaximumLevel) {
    changePlayer([](sandbox::Player& player) { player.mutable_status()->set_level(60); });
    setItems(sandbox::kCoin, 1000000);
    const unsigned id = giveEquipment(kStaff, 149);
    enter<scene::enhance::Scene>(id);
    tap(kEnhanceButton);
    ASSERT_TRUE(waitFor("点击任意处继续"));
    play(0.5);
    tap(kOutsidePopup);
    play(0.6);
    EXPECT_EQ(findEquipment(id)->message().level(), 150u);
    saveScreenshot("highest");
    tap("确定");
    EXPECT_TRUE(playUntil(isInFormation));
}

TEST_F(Forge, HeatGaugeUpdatesBetweenResponses) {
    const unsigned id = giveEquipment(kStaff, 1);
    enter<scene::enhance::Scene>(id);
    auto& gauge = *findNodes<scene::enhance::CooldownFrame>(scene<scene::enhance::Scene>()).at(0);
    const auto bars = findNodes<engine::ProgressBar>(&gauge);
    ASSERT_EQ(bars.size(), 2u);
    const auto setForgeData = [&](unsigned cooldownSeconds, bool isOverheating) {
        pb::entity::game::user_data::ForgeData data;
        data.set_cooldown_seconds(cooldownSeconds);
        data.set_forge_seconds(100);
        data.set_is_overheating(isOverheating);
        gauge.refreshWithData(data);
    };
    setForgeData(50, false);
    playWithoutWaiting(1);
    EXPECT_NEAR(bars[0]->percentage(), 49, 1) << "the cooldown must have dropped from 50 to 49 seconds";
    setForgeData(110, true);
    playWithoutWaiting(0.1);
    EXPECT_TRUE(bars[0]->isVisible()) << "the normal bar stays visible until the gauge has risen to the actual heat";
    playWithoutWaiting(1);
    EXPECT_TRUE(bars[1]->isVisible());
    EXPECT_EQ(bars[1]->percentage(), 100);
    gauge.setUpdatable(false);
    playWithoutWaiting(30);
    EXPECT_EQ(bars[1]->percentage(), 100) << "the gauge must not move while updates are disabled";
    gauge.setUpdatable(true);
    playWithoutWaiting(0.1);
    EXPECT_NEAR(bars[1]->percentage(), 79, 1);
    EXPECT_EQ(gauge.remainingMinutes(), 2u);
    engine::Director::instance().pause();
    playWithoutWaiting(60);
    engine::Director::instance().resume();
    playWithoutWaiting(0.1);
    EXPECT_NEAR(bars[1]->percentage(), 19, 1) << "the forge must also cool while the game is paused";
    EXPECT_EQ(gauge.remainingMinutes(), 1u);
    setForgeData(0, false);
    EXPECT_TRUE(bars[0]->isVisible());
    EXPECT_EQ(bars[0]->percentage(), 0);
}

TEST_F(Forge, RefiningResultMatchesPreview) {
    const struct {
        const char* name;
        unsigned classId, level;
    } cases[] = {{"own", kDawnSword, 25}, {"other", kSeersAmulet, 20}};
    setItems(sandbox::kRefiningTear, 1000);
    changePlayer([](sandbox::Player& player) { player.mutable_status()->set_level(60); });
    for (const auto& [name, classId, level] : cases) {
        SCOPED_TRACE(name);
        const unsigned id = giveEquipment(classId, level);
        enter<scene::refine::Scene>(id);
        saveScreenshot(std::string("stars-") + name);
        for (unsigned stars = 1; stars <= 3; ++stars) {
            const auto labels = findNodes<control::IncrementLabel>(scene<scene::refine::Scene>());
            const auto previewTexts = findNodes<engine::TextLabel>(labels.at(0));
            const std::string oldValue = previewTexts.at(1)->text(), newValue = previewTexts.at(3)->text();
            tap(kRefineButton);
            ASSERT_TRUE(waitFor("精炼成功"));
            play(0.4);
            saveScreenshot("star-" + std::to_string(stars));
            EXPECT_TRUE(sees(oldValue)) << oldValue;
            EXPECT_TRUE(sees(newValue)) << newValue;
            EXPECT_EQ(findEquipment(id)->message().refine_level(), stars);
            tap(kOutsidePopup);
            play(0.6);
        }
        saveScreenshot(std::string("all-stars-") + name);
        tap("确定");
        EXPECT_TRUE(playUntil(isInFormation));
    }
}

TEST_F(Forge, RefiningChargesOnceWhenResponseIsLost) {
    // Raise the player's level, which limits the number of stars that equipment can have.
    changePlayer([](sandbox::Player& player) { player.mutable_status()->set_level(60); });
    for (const bool isCancelled : {false, true}) {
        for (const unsigned remainingTears : {100u, 0u}) {
            SCOPED_TRACE(testing::Message() << isCancelled << ' ' << remainingTears);
            const unsigned id = giveEquipment(kDawnSword, 5);
            setItems(sandbox::kRefiningTear, findEquipment(id)->tearsRequiredForRefine() + remainingTears);
            enter<scene::refine::Scene>(id);
            support::server().loseNextResponse(kRefinePath);
            tap(kRefineButton);
            ASSERT_TRUE(waitFor("重试"));
            tap(isCancelled ? "取消" : "重试");
            ASSERT_TRUE(waitFor("精炼成功"));
            EXPECT_EQ(findEquipment(id)->message().refine_level(), 1u);
            EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kRefineTear), remainingTears);
        }
    }
}

TEST_F(Forge, HeroAttributesUpdateDespiteLostResponses) {
    setItems(sandbox::kCoin, 1000);
    const unsigned id = giveEquipment(kStaff, 1, kEquipped);
    const unsigned oldIntelligence = heroOfClass(kFrostwhisper)->message().status().intelligence();
    enter<scene::enhance::Scene>(id);
    support::server().loseNextResponse(kEnhancePath);
    tap(kEnhanceButton);
    cancelFailedCall();
    tap(kOutsidePopup);  // closes the result
    play(0.6);
    support::server().loseNextResponse(kRefreshPath);
    tap(kBackButton);
    ASSERT_TRUE(waitFor("重试"));
    play(0.5);
    tap("重试");
    ASSERT_TRUE(playUntil(isInFormation));
    EXPECT_GT(heroOfClass(kFrostwhisper)->message().status().intelligence(), oldIntelligence);
}

}  // namespace
