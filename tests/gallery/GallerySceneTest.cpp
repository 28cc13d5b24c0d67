// Tests for the gallery. It lists all heroes, equipment and skills in the game, but only shows details of those that
// the player has already found.
#include "Contract/Game/UserData/ArchiveOutput.pb.h"
#include "Routes.h"
#include "heroes/Heroes.h"
#include "panel/gallery/DetailPanels.h"
#include "scene/gallery/GalleryScene.h"
#include "scene/town/TownScene.h"

using namespace qorv;
using pb::contract::game::user_data::ArchiveOutput;
using scene::gallery::GalleryCatalog;

namespace {

constexpr const char* kArchive = "UserData/Archive";
constexpr unsigned kBronzeSword = 2001, kIronRing = 2012, kHeavyBlow = 4006;

class GalleryScene : public Heroes {
protected:
    using Gallery = scene::gallery::Scene;

    /// Creates a player who owns the heroes 霜语法师 and 见习卫士, souls of a third hero, two pieces of equipment, and
    /// a skill.
    GalleryScene() {
        change([this](sandbox::Player& player) {
            addSouls(player, 1010, 3);
            sandbox::giveEquipment(player, *tables, kBronzeSword);
            sandbox::giveEquipment(player, *tables, kIronRing);
            sandbox::giveSkill(player, *tables, kHeavyBlow);
        });
    }
    void leaveFor(GalleryCatalog catalog) {
        leaveTo([&] { routes::toGallery(catalog); });
        ASSERT_TRUE(playUntil([] { return scene<Gallery>() != nullptr; }));
    }
    void enter(GalleryCatalog catalog = scene::gallery::kHeroes) {
        leaveFor(catalog);
        play(1);
    }
    static void open(const char* tab) {
        tap(tab);
        play(0.5);
    }
    /// Taps a point and returns whether this opens a detail card. If so, closes the card again.
    static bool opensCard(engine::Point at) {
        tap(at);
        play(0.6);
        const bool opened = sees("获取途径");
        if (!opened) return false;
        EXPECT_FALSE(sees("图鉴") && middle("图鉴").y < 100)
            << "the card must hide its gallery button inside the gallery";
        tap(engine::Point{443, 278});
        play(0.5);
        return true;
    }
    static bool opensCard(const char* name) { return opensCard(middle(name)); }
    static auto& table() { return *all<control::tableview::ListLayer>(scene<Gallery>()).at(0)->tableView(); }
};

TEST_F(GalleryScene, OpensDetailsOnlyForDiscoveredHeroes) {
    enter();
    picture("heroes");
    EXPECT_EQ(order({"见习卫士", "霜语法师", "月影", "银铠统领"}),
              (std::vector<std::string>{"月影", "银铠统领", "霜语法师"}));
    EXPECT_TRUE(opensCard("月影")) << "the player owns souls of this hero";
    EXPECT_TRUE(opensCard("霜语法师"));
    EXPECT_FALSE(opensCard("银铠统领"));
    drag({200, 60}, {200, 220});
    picture("heroes-end");
    EXPECT_TRUE(opensCard("见习卫士"));
}

TEST_F(GalleryScene, ShowsMatchingDetailCardForEachKind) {
    enter(scene::gallery::kEquipments);
    picture("equipment");
    EXPECT_FALSE(opensCard("晨曦长剑"));
    drag({200, 60}, {200, 220});
    picture("equipment-end");
    tap("青铜剑");
    play(0.6);
    picture("weapon");
    EXPECT_EQ(all<panel::gallery::WeaponDetailUi>(scene<Gallery>()).size(), 1u);
    tap(engine::Point{443, 278});
    play(0.5);
    drag({200, 60}, {200, 220});  // scrolls back, because the tap has moved the sword's row to the middle
    tap("铁指环");
    play(0.6);
    EXPECT_TRUE(all<panel::gallery::WeaponDetailUi>(scene<Gallery>()).empty());
    EXPECT_TRUE(sees("获取途径"));
    tap(engine::Point{443, 278});
    play(0.5);

    open("技能");
    picture("skills");
    EXPECT_FALSE(opensCard("战吼"));
    drag({200, 60}, {200, 220});
    picture("skills-end");
    tap("重击");
    play(0.6);
    EXPECT_EQ(all<panel::gallery::SkillDetailUi>(scene<Gallery>()).size(), 1u);
}

TEST_F(GalleryScene, LongNamesFitBelowPicture) {
    const engine::Ref<scene::gallery::IconListItemLayer> icon = scene::gallery::IconListItemLayer::load();
    icon->setPosition({180, 120});
    screen->addChild(icon.get());
    for (const std::string name : {"A name that no hero of ours has", "月影"}) {
        icon->setItem({.name = name, .quality = 5}, true);
        play(0.1);
        picture("name-" + std::to_string(name.size()));
        EXPECT_LE(find(name)->contentSize().height, 22);
    }
    EXPECT_EQ(find("月影")->font(), engine::Font::load("", 11)) << "a short name must use the normal font again";
}

TEST_F(GalleryScene, OnlyIconsRespondToTaps) {
    enter(scene::gallery::kEquipments);
    drag({200, 60}, {200, 220});
    const float end = table().offset().y;
    const engine::Point last = middle("铁指环");
    for (const float right : {102.0f, 204.0f, 306.0f})  // tap to the right of the last row's only icon
        EXPECT_FALSE(opensCard({last.x + right, last.y + 20}));
    EXPECT_EQ(table().offset().y, end);

    const float y = middle("青铜剑").y + 30, edge = middle("青铜剑").x - 51;
    const auto slip = [&](float from, float to) {
        engine::TouchDispatcher::instance().began({from, y});
        engine::TouchDispatcher::instance().ended({to, y});
        play(0.6);
    };
    slip(edge + 2, edge - 2);
    EXPECT_FALSE(sees("获取途径"));
    slip(edge - 2, edge + 2);
    EXPECT_TRUE(sees("获取途径")) << "the tap must count where the finger is lifted";
}

TEST_F(GalleryScene, TapDuringTabChangeOpensVisibleItem) {
    enter();
    press(middle("技能"));
    pass(0.05);
    press(middle("月影"));
    play(1);
    EXPECT_EQ(all<panel::gallery::HeroDetailUi>(scene<Gallery>()).size(), 1u);
    picture("card-over-new-tab");
    tap(engine::Point{443, 278});
    play(0.5);
    EXPECT_TRUE(sees("战吼"));
    EXPECT_EQ(table().offset().y, table().minOffset().y) << "a new tab must start at the top";
}

TEST_F(GalleryScene, LastTappedTabIsShown) {
    enter();
    press(middle("技能"));
    pass(0.05);
    press(middle("装备"));
    play(1);
    EXPECT_TRUE(sees("晨曦长剑"));
    drag({200, 60}, {200, 120});
    open("装备");
    EXPECT_NE(table().offset().y, table().minOffset().y)
        << "tapping the selected tab must not reset the scroll position";
}

TEST_F(GalleryScene, UsesFirstStatusForDuplicateEntries) {
    const auto answer = support::parseText<ArchiveOutput>(R"(data {
        hero_archives { class_id: 1010 archive_status: UNKNOWN } hero_archives { class_id: 1010 archive_status: OWNED }
        hero_archives { class_id: 1011 archive_status: DISCOVERED }
        hero_archives { class_id: 1011 archive_status: UNKNOWN } })");
    support::server().setNextResponse(kArchive, answer);
    enter();
    EXPECT_FALSE(opensCard("月影"));
    EXPECT_TRUE(opensCard("战神之子"));
    EXPECT_FALSE(opensCard("霜语法师"));
}

TEST_F(GalleryScene, EquipmentStaysDiscoveredAfterItIsGone) {
    enter(scene::gallery::kEquipments);
    change([](sandbox::Player& player) { player.mutable_storage()->mutable_storage_equipment()->clear_equipments(); });
    enter(scene::gallery::kEquipments);
    drag({200, 60}, {200, 220});
    EXPECT_TRUE(opensCard("青铜剑"));
}

TEST_F(GalleryScene, FailedRequestCanBeRetriedOrCancelled) {
    support::server().setNextError(kArchive, 9, "服务器正忙");
    leaveFor(scene::gallery::kHeroes);
    ASSERT_TRUE(waitFor("服务器正忙"));
    play(1);
    support::server().setNextError(kArchive, 9, "还是很忙");
    tap("重试");
    ASSERT_TRUE(waitFor("还是很忙"));
    play(1);
    picture("busy");
    tap("取消");
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));

    enter();
    EXPECT_TRUE(opensCard("月影"));
    tap(engine::Point{22, 284});
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
}

}  // namespace
