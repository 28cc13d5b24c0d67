// Tests for the forge: enhancing equipment, the forge's heat, and refining equipment with stars.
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

constexpr engine::Point kBack{22, 284}, kEnhanceButton{398, 52}, kRefineButton{330, 70};
constexpr unsigned kStaff = 2002, kDawnSword = 2006, kSeersAmulet = 2013;
constexpr const char *kEnhance = "UserData/EquipmentUpgrade", *kRefresh = "UserData/FormationRefresh",
                     *kRefine = "UserData/EquipmentRefine";

class Forge : public Heroes {
protected:
    /// Gives the player a weapon and returns its ID. If `isWorn` is true, the first hero equips it.
    unsigned own(unsigned classId, unsigned level, bool isWorn = false) {
        unsigned id = 0;
        change([&](sandbox::Player& player) {
            auto& piece = sandbox::giveEquipment(player, *tables, classId);
            sandbox::setEquipmentLevel(piece, *tables, level);
            id = piece.equipment_id();
            if (isWorn) player.mutable_storage()->mutable_storage_hero()->mutable_heroes(0)->set_equipped_weapon_id(id);
        });
        return id;
    }
    static auto piece(unsigned id) { return PlayerData::instance().equipmentForId(id); }
    template <class Scene>
    void enter(unsigned id) {
        screen = nullptr;
        engine::Director::instance().replace(createNode<Scene>(Ident::kFormation, piece(id)));
        play(0.6);
    }
    static bool isInFormation() { return scene<scene::formation::Scene>() != nullptr; }
};

TEST_F(Forge, OverheatsAfterRepeatedEnhancement) {
    setItems(sandbox::kCoin, 100000);
    setItems(sandbox::kDiamond, 100);
    const unsigned id = own(kStaff, 1, true);
    const int before = piece(id)->baseModifier().second;
    const unsigned wits = heroOfClass(1002)->message().status().intelligence();
    enter<scene::enhance::Scene>(id);
    picture("cold");
    unsigned pressed = 0;
    while (!sees("立即冷却") && pressed < 20) {
        tap(kEnhanceButton);
        ASSERT_TRUE(waitFor("点击任意处继续"));
        play(0.5);
        if (++pressed == 1) picture("result");
        if (sees("大成功！")) picture("masterly");
        tap(engine::Point{240, 20});
        play(0.6);
        if (pressed == 3) picture("warm");
    }
    play(1);
    picture("overheated");
    EXPECT_GT(pressed, 4u);
    EXPECT_GE(piece(id)->message().level(), 1 + pressed);
    EXPECT_TRUE(sees("过热，正在冷却"));
    EXPECT_EQ(piece(id)->baseModifier().second, before + 2 * int(piece(id)->message().level() - 1));

    tap("立即冷却");
    play(0.5);
    picture("price");
    EXPECT_TRUE(sees("花费 ")) << "the dialog must show the price of cooling";
    tap("确定");
    play(1);
    EXPECT_FALSE(sees("立即冷却"));
    EXPECT_LT(PlayerData::instance().itemQuantityForClassId(kDiamond), 100u);

    EXPECT_EQ(heroOfClass(1002)->message().status().intelligence(), wits);
    tap(kBack);
    ASSERT_TRUE(playUntil(isInFormation));
    EXPECT_EQ(support::server().countRequests(kRefresh), 1u);
    EXPECT_EQ(heroOfClass(1002)->message().status().intelligence(), wits + 2 * (piece(id)->message().level() - 1));
}

TEST_F(Forge, ChecksLevelLimitAndCoinsBeforeEnhancing) {
    const unsigned id = own(kStaff, 60);  // the highest level allowed: three times the player's level of 20
    setItems(sandbox::kCoin, 100000);
    enter<scene::enhance::Scene>(id);
    tap(kEnhanceButton);
    EXPECT_TRUE(sees("不能超过统帅等级的三倍"));
    const unsigned second = own(kStaff, 59);
    setItems(sandbox::kCoin, 3);
    enter<scene::enhance::Scene>(second);
    tap(kEnhanceButton);
    play(0.6);
    picture("exchange");
    EXPECT_EQ(support::server().countRequests(kEnhance), 0u);
    EXPECT_TRUE(sees("兑换"));
    EXPECT_FALSE(isInFormation());
}

TEST_F(Forge, UpdatesDiamondsAfterTopUp) {
    setItems(sandbox::kDiamond, 7);
    enter<scene::enhance::Scene>(own(kStaff, 1));
    EXPECT_FALSE(sees("4,321"));
    routes::pushCharge();
    play(1);
    setItems(sandbox::kDiamond, 4321);
    tap(kBack);
    play(1);
    EXPECT_TRUE(scene<scene::enhance::Scene>());
    EXPECT_TRUE(sees("4,321"));
}

TEST_F(Forge, ClosesAfterReachingMaximumLevel) {
    change([](sandbox::Player& player) { player.mutable_status()->set_level(60); });
    setItems(sandbox::kCoin, 1000000);
    const unsigned id = own(kStaff, 149);
    enter<scene::enhance::Scene>(id);
    tap(kEnhanceButton);
    ASSERT_TRUE(waitFor("点击任意处继续"));
    play(0.5);
    tap(engine::Point{240, 20});
    play(0.6);
    EXPECT_EQ(piece(id)->message().level(), 150u);
    picture("highest");
    tap("确定");
    EXPECT_TRUE(playUntil(isInFormation));
}

TEST_F(Forge, HeatGaugeUpdatesBetweenResponses) {
    const unsigned id = own(kStaff, 1);
    enter<scene::enhance::Scene>(id);
    auto& gauge = *all<scene::enhance::CooldownFrame>(scene<scene::enhance::Scene>()).at(0);
    const auto bars = all<engine::ProgressBar>(&gauge);
    ASSERT_EQ(bars.size(), 2u);
    const auto tell = [&](unsigned cooldown, bool isOverheating) {
        pb::entity::game::user_data::ForgeData data;
        data.set_cooldown_seconds(cooldown);
        data.set_forge_seconds(100);
        data.set_is_overheating(isOverheating);
        gauge.refreshWithData(data);
    };
    tell(50, false);
    pass(1);
    EXPECT_NEAR(bars[0]->percentage(), 49, 1) << "the heat of 50 seconds has dropped by one second";
    tell(110, true);
    pass(0.1);
    EXPECT_TRUE(bars[0]->isVisible()) << "the normal bar stays visible until the gauge has risen to the actual heat";
    pass(1);
    EXPECT_TRUE(bars[1]->isVisible());
    EXPECT_EQ(bars[1]->percentage(), 100);
    gauge.setUpdatable(false);
    pass(30);
    EXPECT_EQ(bars[1]->percentage(), 100) << "the gauge must not move while updates are disabled";
    gauge.setUpdatable(true);
    pass(0.1);
    EXPECT_NEAR(bars[1]->percentage(), 79, 1);
    EXPECT_EQ(gauge.minutesLeft(), 2u);
    engine::Director::instance().pause();
    pass(60);
    engine::Director::instance().resume();
    pass(0.1);
    EXPECT_NEAR(bars[1]->percentage(), 19, 1) << "the forge must also cool while the game is paused";
    EXPECT_EQ(gauge.minutesLeft(), 1u);
    tell(0, false);
    EXPECT_TRUE(bars[0]->isVisible());
    EXPECT_EQ(bars[0]->percentage(), 0);
}

TEST_F(Forge, RefiningResultMatchesPreview) {
    const struct {
        const char* name;
        unsigned classId, level;
    } pieces[] = {{"own", kDawnSword, 25}, {"other", kSeersAmulet, 20}};
    setItems(sandbox::kRefiningTear, 1000);
    change([](sandbox::Player& player) { player.mutable_status()->set_level(60); });
    for (const auto& [name, classId, level] : pieces) {
        SCOPED_TRACE(name);
        const unsigned id = own(classId, level);
        enter<scene::refine::Scene>(id);
        picture(std::string("stars-") + name);
        for (unsigned star = 1; star <= 3; ++star) {
            const auto labels = all<control::IncrementLabel>(scene<scene::refine::Scene>());
            const auto texts = all<engine::TextLabel>(labels.at(0));
            const std::string now = texts.at(1)->text(), after = texts.at(3)->text();
            tap(kRefineButton);
            ASSERT_TRUE(waitFor("精炼成功"));
            play(0.4);
            picture("star-" + std::to_string(star));
            EXPECT_TRUE(sees(now)) << now;
            EXPECT_TRUE(sees(after)) << after;
            EXPECT_EQ(piece(id)->message().refine_level(), star);
            tap(engine::Point{240, 20});
            play(0.6);
        }
        picture(std::string("all-stars-") + name);
        tap("确定");
        EXPECT_TRUE(playUntil(isInFormation));
    }
}

TEST_F(Forge, RefiningChargesOnceWhenResponseIsLost) {
    change([](sandbox::Player& player) { player.mutable_status()->set_level(60); });  // allows several stars
    for (const bool isCancelled : {false, true}) {
        for (const unsigned remainingTears : {100u, 0u}) {
            SCOPED_TRACE(testing::Message() << isCancelled << ' ' << remainingTears);
            const unsigned id = own(kDawnSword, 5);
            setItems(sandbox::kRefiningTear, piece(id)->tearsRequiredForRefine() + remainingTears);
            enter<scene::refine::Scene>(id);
            support::server().loseNextResponse(kRefine);
            tap(kRefineButton);
            ASSERT_TRUE(waitFor("重试"));
            if (isCancelled) {
                cancelAndSync();
                tap(kRefineButton);
            } else {
                tap("重试");
            }
            ASSERT_TRUE(waitFor("精炼成功"));
            EXPECT_EQ(piece(id)->message().refine_level(), 1u);
            EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kRefineTear), remainingTears);
        }
    }
}

TEST_F(Forge, HeroAttributesUpdateDespiteLostResponses) {
    setItems(sandbox::kCoin, 1000);
    const unsigned id = own(kStaff, 1, true);
    const unsigned wits = heroOfClass(1002)->message().status().intelligence();
    enter<scene::enhance::Scene>(id);
    support::server().loseNextResponse(kEnhance);
    tap(kEnhanceButton);
    ASSERT_TRUE(waitFor("重试"));
    tap("取消");
    play(0.5);
    support::server().loseNextResponse(kRefresh);
    tap(kBack);
    ASSERT_TRUE(waitFor("重试"));
    play(0.5);
    tap("重试");
    ASSERT_TRUE(playUntil(isInFormation));
    EXPECT_GT(heroOfClass(1002)->message().status().intelligence(), wits);
}

}  // namespace
