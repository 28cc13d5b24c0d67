// Tests for soul stars, which increase the attributes of all heroes in the formation: the scene that lists them, and
// upgrading them by sacrificing heroes and souls.
#include "Contract/Game/UserData/SoulStarUpgradeInput.pb.h"
#include "Routes.h"
#include "heroes/Heroes.h"
#include "scene/soulstar/SoulStarScene.h"
#include "scene/soulstar_upgrade/UpgradeScene.h"
#include "scene/town/TownScene.h"

using namespace qorv;
using pb::contract::game::user_data::SoulStarUpgradeInput;
using user_data::PlayerData;
using user_data::SoulStarData;
using StarsScene = scene::soulstar::Scene;
using UpgradeScene = scene::soulstar_upgrade::Scene;

namespace {

constexpr engine::Point kBackButton{22, 284}, kScreenCenter{240, 160}, kFirstStarButton{372, 226}, kFirstHero{230, 205},
    kFirstSoul{390, 205}, kSecondSoul{390, 155}, kClearButton{230, 28}, kOfferButton{388, 28};
constexpr const char* kUpgradePath = "UserData/SoulStarUpgrade";

class SoulStars : public Heroes {
protected:
    SoulStars() {
        changePlayer([this](sandbox::Player& player) {
            player.mutable_status()->set_level(32);
            for (const unsigned classId : {kNightblade, kStonebreaker, kWindrunner}) addHero(player, classId, 3);
            addSouls(player, kGroveApprentice, 5);
            addSouls(player, kSilverMarshal, 60);
        });
    }
    static std::shared_ptr<SoulStarData> star(pb::entity::common::StatusType type = pb::entity::common::HEALTH) {
        return PlayerData::instance().soulStarForStatusType(type);
    }
    void enter() {
        openFromEmptyScene(
            [] { engine::Director::instance().replace(createNode<UpgradeScene>(scene::Ident::kSoulStar, star())); });
        play(1);
    }
};

TEST_F(SoulStars, ShowsLockedStarsAndOpensUpgradeScene) {
    openFromEmptyScene(routes::toSoulStars);
    waitForScene<StarsScene>();
    saveScreenshot("stars");
    EXPECT_TRUE(sees("生命之星"));
    EXPECT_FALSE(sees("守护之星")) << "this star is locked until level 35";
    EXPECT_TRUE(sees("35"));
    constexpr engine::Point kLeftOfStarButton{200, 226};
    tap(kLeftOfStarButton);
    EXPECT_TRUE(scene<StarsScene>()) << "only the star's button opens the upgrade scene";
    tap(kFirstStarButton);
    waitForScene<UpgradeScene>();
    EXPECT_TRUE(sees("生命之星"));
    tap(kBackButton);
    waitForScene<StarsScene>();
    tap(kBackButton);
    waitForScene<scene::town::Scene>();
}

TEST_F(SoulStars, UpgradePreviewMatchesServerResult) {
    enter();
    tap(kOfferButton);
    EXPECT_TRUE(sees("先选择英雄或魂魄"));
    play(2);
    tap(kFirstHero);
    tap(kFirstHero);                              // ignored: this hero is already selected
    for (int i = 0; i < 7; ++i) tap(kFirstSoul);  // the player only has five of these souls
    tap(kSecondSoul);
    play(1.2);
    saveScreenshot("chosen");
    const std::string previewedLevel = "5", previewedCount = "30";
    EXPECT_TRUE(sees(previewedLevel));
    EXPECT_TRUE(sees(previewedCount));
    const unsigned oldHealth = heroOfClass(kFrostwhisper)->message().status().health();
    const std::size_t oldHeroCount = PlayerData::instance().heroes().size();

    tap(kOfferButton);
    play(1);
    saveScreenshot("offered");
    const auto request = support::server().lastRequest<SoulStarUpgradeInput>(kUpgradePath);
    EXPECT_EQ(request.data().consumed_hero_ids_size(), 1);
    ASSERT_EQ(request.data().consumed_souls_size(), 2);
    EXPECT_EQ(request.data().consumed_souls(0).quantity(), 5u);
    EXPECT_EQ(std::to_string(star()->message().level()), previewedLevel);
    EXPECT_EQ(std::to_string(star()->message().count()), previewedCount);
    EXPECT_EQ(PlayerData::instance().heroes().size(), oldHeroCount - 1);
    EXPECT_GT(heroOfClass(kFrostwhisper)->message().status().health(), oldHealth);
    EXPECT_FALSE(sees("夜刃"));
}

TEST_F(SoulStars, SelectionStartsAgainAfterUpgrade) {
    enter();
    tap(kFirstHero);
    tap(kSecondSoul);
    tap(kOfferButton);
    play(1);
    tap(kSecondSoul);
    play(1.2);
    saveScreenshot("selected-after-upgrade");
    std::set<std::string> previewTexts;
    for (const auto* const label : findNodes<engine::TextLabel>(scene<UpgradeScene>()))
        previewTexts.insert(label->text());
    tap(kOfferButton);
    play(1);
    const auto request = support::server().lastRequest<SoulStarUpgradeInput>(kUpgradePath);
    EXPECT_EQ(request.data().consumed_hero_ids_size(), 0);
    ASSERT_EQ(request.data().consumed_souls_size(), 1);
    EXPECT_EQ(request.data().consumed_souls(0).quantity(), 1u);
    EXPECT_TRUE(previewTexts.contains(std::to_string(star()->message().level())));
    EXPECT_TRUE(previewTexts.contains(std::to_string(star()->message().count())));
}

TEST_F(SoulStars, ResetClearsSelectionAndPreview) {
    enter();
    tap(kFirstHero);
    tap(kFirstSoul);
    play(1.2);
    EXPECT_FALSE(sees("11")) << "the preview must show the points needed for a later level";
    tap(kClearButton);
    play(0.2);
    EXPECT_TRUE(sees("11"));
    tap(kOfferButton);
    EXPECT_TRUE(sees("先选择英雄或魂魄")) << "the reset must clear the selection";
    EXPECT_EQ(support::server().countRequests(kUpgradePath), 0u);
}

TEST_F(SoulStars, HoldingAddsSoulsUntilFingerMovesAway) {
    enter();
    auto& touches = engine::TouchDispatcher::instance();
    const auto displayedSouls = [] {
        const auto rows = findNodes<scene::soulstar_upgrade::SoulListItemLayer>(scene<UpgradeScene>());
        return std::stoi(findNodes<engine::TextLabel>(rows.at(1)).back()->text());
    };
    touches.beginTouch(kSecondSoul);
    play(0.45);
    EXPECT_EQ(displayedSouls(), 60);
    play(0.8);
    EXPECT_LT(displayedSouls(), 55) << "souls must be added faster while the touch continues";
    const engine::Point outsideRow = kSecondSoul + engine::Point{-160, 0};
    touches.moveTouch(outsideRow);
    play(0.1);
    saveScreenshot("held");
    const int oldSouls = displayedSouls();
    play(1);
    EXPECT_EQ(displayedSouls(), oldSouls) << "no souls are added while the finger is outside the row";
    touches.endTouch(outsideRow);
}

TEST_F(SoulStars, PreviewStopsAtHighestLevel) {
    scene::soulstar_upgrade::StarPreview preview;
    SoulStarData star = *SoulStars::star();
    star.message().set_level(147);
    star.message().set_count(4000);
    preview.reset(star);
    preview.addPoint(100000);
    float maxPercent = 0;
    for (int frame = 0; frame < 40; ++frame) {
        preview.animatePoints(1.0f / 30, star);
        maxPercent = std::max(maxPercent, preview.percent());
        EXPECT_LE(maxPercent, 100);
    }
    EXPECT_EQ(preview.level(), 150u);
    EXPECT_EQ(preview.points(), 0u);
    preview.addPoint(10);
    EXPECT_FALSE(preview.animatePoints(1, star));
    EXPECT_EQ(star.modifierText(151), "---");
}

TEST_F(SoulStars, TutorialLeadsToFirstUpgrade) {
    openFromEmptyScene(routes::toSoulStarsTutorial);
    waitForScene<StarsScene>();
    saveScreenshot("lesson");
    EXPECT_TRUE(sees("每颗魂星"));
    tap(kScreenCenter);
    play(0.5);
    tap(kScreenCenter);
    play(0.5);
    tap(kFirstStarButton);
    waitForScene<UpgradeScene>();
    play(1);
    saveScreenshot("lesson-offer");
    EXPECT_TRUE(sees("选择不需要的英雄"));
    tap(kClearButton);
    tap(kFirstHero);
    tap(kFirstSoul);
    play(1);
    saveScreenshot("lesson-chosen");
    tap(kOfferButton);
    ASSERT_TRUE(playUntil([] { return star()->message().level() > 0; }));
    EXPECT_FALSE(sees("选择不需要的英雄"));
}

TEST_F(SoulStars, TutorialPointsAtAvailableMaterials) {
    const auto enterTutorial = [this] {
        openFromEmptyScene([] {
            engine::Director::instance().replace(
                createNode<scene::soulstar_upgrade::SceneWithTutorial>(scene::Ident::kSoulStar, star()));
        });
        play(1.5);
    };
    const auto handPosition = [] {
        const auto sprites = findNodes<engine::Sprite>(scene<UpgradeScene>());
        const auto hand = std::find_if(sprites.begin(), sprites.end(), [](const engine::Sprite* sprite) {
            return sprite->frame() == engine::TextureCache::instance().frame("hand.png");
        });
        return hand == sprites.end() ? engine::Point() : (*hand)->parent()->toWorldSpace({30, 30});
    };
    const auto expectHandAt = [&](engine::Point expectedPosition) {
        EXPECT_NEAR(handPosition().x, expectedPosition.x, 10);
        EXPECT_NEAR(handPosition().y, expectedPosition.y, 10);
    };
    enterTutorial();
    expectHandAt(kFirstHero);

    changePlayer([](sandbox::Player& player) {
        auto& heroes = *player.mutable_storage()->mutable_storage_hero()->mutable_heroes();
        heroes.DeleteSubrange(2, heroes.size() - 2);  // keeps only the heroes in the formation
    });
    enterTutorial();
    saveScreenshot("lesson-souls");
    expectHandAt(kFirstSoul);

    changePlayer([](sandbox::Player& player) { player.mutable_storage()->clear_storage_hero_soul(); });
    enterTutorial();
    EXPECT_FALSE(sees("选择不需要的英雄"));
    tap(kBackButton);
    waitForScene<StarsScene>();
}

}  // namespace
