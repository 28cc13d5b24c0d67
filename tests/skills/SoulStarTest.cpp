// Tests for soul stars: the scene that shows them, and upgrading them with heroes and souls.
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
using Stars = scene::soulstar::Scene;
using Upgrading = scene::soulstar_upgrade::Scene;

namespace {

constexpr engine::Point kBack{22, 284}, kFirstStar{372, 226}, kFirstHero{230, 205}, kFirstSoul{390, 205},
    kSecondSoul{390, 155}, kStartOver{230, 28}, kOffer{388, 28};
constexpr const char* kCall = "UserData/SoulStarUpgrade";

class SoulStars : public Heroes {
protected:
    SoulStars() {
        change([this](sandbox::Player& player) {
            player.mutable_status()->set_level(32);
            for (const unsigned classId : {1003u, 1004u, 1005u}) add(player, classId, 3);
            addSouls(player, 1007, 5);
            addSouls(player, 1008, 60);
        });
    }
    static std::shared_ptr<SoulStarData> star(pb::entity::common::StatusType type = pb::entity::common::HEALTH) {
        return PlayerData::instance().soulStarForStatusType(type);
    }
    void enter() {
        leaveTo([] { engine::Director::instance().replace(createNode<Upgrading>(scene::Ident::kSoulStar, star())); });
        play(1);
    }
};

TEST_F(SoulStars, ShowsLockedStarsAndOpensUpgradeScene) {
    leaveTo(routes::toSoulStars);
    arrive<Stars>();
    picture("stars");
    EXPECT_TRUE(sees("生命之星"));
    EXPECT_FALSE(sees("守护之星")) << "this star is locked until level 35";
    EXPECT_TRUE(sees("35"));
    tap(engine::Point{200, 226});
    EXPECT_TRUE(scene<Stars>()) << "only the star's button opens the upgrade scene";
    tap(kFirstStar);
    arrive<Upgrading>();
    EXPECT_TRUE(sees("生命之星"));
    tap(kBack);
    arrive<Stars>();
    tap(kBack);
    arrive<scene::town::Scene>();
}

TEST_F(SoulStars, UpgradePreviewMatchesServerResult) {
    enter();
    tap(kOffer);
    EXPECT_TRUE(sees("先选择英雄或魂魄"));
    play(2);
    tap(kFirstHero);
    tap(kFirstHero);                                       // ignored: this hero is already selected
    for (int time = 0; time < 7; ++time) tap(kFirstSoul);  // the player only has five of these souls
    tap(kSecondSoul);
    play(1.2);
    picture("chosen");
    const auto labels = all<control::LevelLabel>(scene<Upgrading>());
    const std::string level = "5", count = "30";
    EXPECT_TRUE(sees(level));
    EXPECT_TRUE(sees(count));
    const unsigned health = heroOfClass(1002)->message().status().health();
    const std::size_t heroes = PlayerData::instance().heroes().size();

    tap(kOffer);
    play(1);
    picture("offered");
    const auto sent = support::server().lastRequest<SoulStarUpgradeInput>(kCall);
    EXPECT_EQ(sent.data().consumed_hero_ids_size(), 1);
    ASSERT_EQ(sent.data().consumed_souls_size(), 2);
    EXPECT_EQ(sent.data().consumed_souls(0).quantity(), 5u);
    EXPECT_EQ(std::to_string(star()->message().level()), level);
    EXPECT_EQ(std::to_string(star()->message().count()), count);
    EXPECT_EQ(PlayerData::instance().heroes().size(), heroes - 1);
    EXPECT_GT(heroOfClass(1002)->message().status().health(), health);
    EXPECT_FALSE(sees("夜刃"));
}

// The server has accepted the first offer. If the player then selects something else, only this must be offered.
TEST_F(SoulStars, SelectionStartsAgainAfterLostResponse) {
    enter();
    tap(kFirstHero);
    tap(kSecondSoul);
    support::server().loseNextResponse(kCall);
    tap(kOffer);
    cancelAndSync();
    tap(kSecondSoul);
    play(1.2);
    picture("selected-after-lost-response");
    std::set<std::string> preview;
    for (const auto* const label : all<engine::TextLabel>(scene<Upgrading>())) preview.insert(label->text());
    tap(kOffer);
    play(1);
    const auto sent = support::server().lastRequest<SoulStarUpgradeInput>(kCall);
    EXPECT_EQ(sent.data().consumed_hero_ids_size(), 0);
    ASSERT_EQ(sent.data().consumed_souls_size(), 1);
    EXPECT_EQ(sent.data().consumed_souls(0).quantity(), 1u);
    EXPECT_TRUE(preview.contains(std::to_string(star()->message().level())));
    EXPECT_TRUE(preview.contains(std::to_string(star()->message().count())));
}

TEST_F(SoulStars, ResetClearsSelectionAndPreview) {
    enter();
    tap(kFirstHero);
    tap(kFirstSoul);
    play(1.2);
    EXPECT_FALSE(sees("11")) << "the preview must show the requirement of a later level";
    tap(kStartOver);
    play(0.2);
    EXPECT_TRUE(sees("11"));
    tap(kOffer);
    EXPECT_TRUE(sees("先选择英雄或魂魄")) << "the reset must clear the selection";
    EXPECT_EQ(support::server().countRequests(kCall), 0u);
}

TEST_F(SoulStars, HoldingAddsSoulsUntilFingerMovesAway) {
    enter();
    auto& touches = engine::TouchDispatcher::instance();
    const auto left = [] {
        const auto rows = all<scene::soulstar_upgrade::SoulListItemLayer>(scene<Upgrading>());
        return std::stoi(all<engine::TextLabel>(rows.at(1)).back()->text());
    };
    touches.began(kSecondSoul);
    play(0.45);
    EXPECT_EQ(left(), 60);
    play(0.8);
    EXPECT_LT(left(), 55) << "souls must be added faster while the touch continues";
    touches.moved(kSecondSoul + engine::Point{-160, 0});
    play(0.1);
    picture("held");
    const int before = left();
    play(1);
    EXPECT_EQ(left(), before) << "no souls are added while the finger is outside the row";
    touches.ended(kSecondSoul + engine::Point{-160, 0});
}

TEST_F(SoulStars, PreviewStopsAtHighestLevel) {
    scene::soulstar_upgrade::StarPreview preview;
    SoulStarData star = *SoulStars::star();
    star.message().set_level(147);
    star.message().set_count(4000);
    preview.show(star);
    preview.addPoint(100000);
    float percent = 0;
    for (int frame = 0; frame < 40; ++frame) {
        preview.advance(1.0f / 30, star);
        percent = std::max(percent, preview.percent());
        EXPECT_LE(percent, 100);
    }
    EXPECT_EQ(preview.level(), 150u);
    EXPECT_EQ(preview.count(), 0u);
    preview.addPoint(10);
    EXPECT_FALSE(preview.advance(1, star));
    EXPECT_EQ(star.modifierText(151), "---");
}

TEST_F(SoulStars, TutorialLeadsToFirstUpgrade) {
    leaveTo(routes::toSoulStarsGuided);
    arrive<Stars>();
    picture("lesson");
    EXPECT_TRUE(sees("每颗魂星"));
    tap(engine::Point{240, 160});
    play(0.5);
    tap(engine::Point{240, 160});
    play(0.5);
    tap(kFirstStar);
    arrive<Upgrading>();
    play(1);
    picture("lesson-offer");
    EXPECT_TRUE(sees("选择不需要的英雄"));
    tap(kStartOver);
    tap(kFirstHero);
    tap(kFirstSoul);
    play(1);
    picture("lesson-chosen");
    tap(kOffer);
    ASSERT_TRUE(playUntil([] { return star()->message().level() > 0; }));
    EXPECT_FALSE(sees("选择不需要的英雄"));
}

TEST_F(SoulStars, TutorialPointsAtAvailableMaterials) {
    const auto enterLesson = [this] {
        leaveTo([] {
            engine::Director::instance().replace(
                createNode<scene::soulstar_upgrade::SceneWithTutorial>(scene::Ident::kSoulStar, star()));
        });
        play(1.5);
    };
    const auto placeOfHand = [] {
        const auto sprites = all<engine::Sprite>(scene<Upgrading>());
        const auto hand = std::find_if(sprites.begin(), sprites.end(), [](const engine::Sprite* sprite) {
            return sprite->frame() == engine::TextureCache::instance().frame("hand.png");
        });
        return hand == sprites.end() ? engine::Point() : (*hand)->parent()->toWorldSpace({30, 30});
    };
    const auto expectHandAt = [&](engine::Point place) {
        EXPECT_NEAR(placeOfHand().x, place.x, 10);
        EXPECT_NEAR(placeOfHand().y, place.y, 10);
    };
    enterLesson();
    expectHandAt(kFirstHero);

    change([](sandbox::Player& player) {
        auto& heroes = *player.mutable_storage()->mutable_storage_hero()->mutable_heroes();
        heroes.DeleteSubrange(2, heroes.size() - 2);  // keeps only the heroes in the formation
    });
    enterLesson();
    picture("lesson-souls");
    expectHandAt(kFirstSoul);

    change([](sandbox::Player& player) { player.mutable_storage()->clear_storage_hero_soul(); });
    enterLesson();
    EXPECT_FALSE(sees("选择不需要的英雄"));
    tap(kBack);
    arrive<Stars>();
}

}  // namespace
