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

constexpr const char* kArchivePath = "UserData/Archive";
constexpr unsigned kBronzeSword = 2001, kIronRing = 2012, kHeavyBlow = 4006;

class GalleryScene : public Heroes {
protected:
    using Gallery = scene::gallery::Scene;
    static constexpr engine::Point kBackButton{22, 284}, kCloseButton{443, 278};

    /// Creates a player who owns the heroes 霜语法师 and 见习卫士, souls of a third hero, two pieces of equipment, and
    /// a skill.
    GalleryScene() {
        // The finds are added before a gallery is opened, so that its first request for the
        // archive already reports them.
        changePlayer([this](sandbox::Player& player) {
            addSouls(player, kMoonshade, 3);
            sandbox::giveEquipment(player, *tables, kBronzeSword);
            sandbox::giveEquipment(player, *tables, kIronRing);
            sandbox::giveSkill(player, *tables, kHeavyBlow);
        });
    }
    // Returns as soon as the gallery is the running scene, possibly before its content or an error
    // has arrived. enter() plays another second, so that the list can be used.
    void openCatalog(GalleryCatalog catalog) {
        openFromEmptyScene([&] { routes::toGallery(catalog); });
        ASSERT_TRUE(playUntil([] { return scene<Gallery>() != nullptr; }));
    }
    void enter(GalleryCatalog catalog = scene::gallery::kHeroes) {
        openCatalog(catalog);
        play(1);
    }
    static void openTab(const char* tab) {
        tap(tab);
        play(0.5);
    }
    /// Taps a point and returns whether this opens a detail card. If so, closes the card again.
    static bool tapOpensCard(engine::Point position) {
        tap(position);
        play(0.6);
        // The detail cards contain this text but the gallery itself doesn't, so it tells whether a
        // card is open.
        const bool isCardOpen = sees("获取途径");
        if (!isCardOpen) return false;
        // The position matters because the same text may also be displayed higher up, in the
        // gallery itself. sees() comes first, so that the position is looked up only if the text
        // exists.
        EXPECT_FALSE(sees("图鉴") && centerOfText("图鉴").y < 100)
            << "the card must hide its gallery button inside the gallery";
        tap(kCloseButton);
        play(0.5);
        return true;
    }
    // The name must be on the screen. Tests drag the list first to reach items further down.
    static bool tapOpensCard(const char* name) { return tapOpensCard(centerOfText(name)); }
    // Refers to the first list in the running gallery, so don't keep the result after the gallery
    // has been replaced.
    static auto& table() { return *findNodes<control::tableview::ListLayer>(scene<Gallery>()).at(0)->tableView(); }
};

TEST_F(GalleryScene, OpensDetailsOnlyForDiscoveredHeroes) {
    enter();
    saveScreenshot("heroes");
    // 见习卫士 is searched for but not expected, because its row is below the visible part of the
    // list. The drag further down brings it into view.
    EXPECT_EQ(visibleTextsFromTop({"见习卫士", "霜语法师", "月影", "银铠统领"}),
              (std::vector<std::string>{"月影", "银铠统领", "霜语法师"}));
    EXPECT_TRUE(tapOpensCard("月影")) << "the player owns souls of this hero";
    EXPECT_TRUE(tapOpensCard("霜语法师"));
    // The player has neither this hero nor any of its souls.
    EXPECT_FALSE(tapOpensCard("银铠统领"));
    drag({200, 60}, {200, 220});
    saveScreenshot("heroes-end");
    EXPECT_TRUE(tapOpensCard("见习卫士"));
}

TEST_F(GalleryScene, ShowsMatchingDetailCardForEachKind) {
    enter(scene::gallery::kEquipments);
    saveScreenshot("equipment");
    EXPECT_FALSE(tapOpensCard("晨曦长剑"));
    drag({200, 60}, {200, 220});
    saveScreenshot("equipment-end");
    tap("青铜剑");
    play(0.6);
    saveScreenshot("weapon");
    EXPECT_EQ(findNodes<panel::gallery::WeaponDetailUi>(scene<Gallery>()).size(), 1u);
    tap(kCloseButton);
    play(0.5);
    drag({200, 60}, {200, 220});  // scrolls back, because the tap has moved the sword's row to the middle
    tap("铁指环");
    play(0.6);
    // The ring isn't a weapon, so its card must use a different panel. The check for the card's
    // text is needed too, because the weapon panel would also be missing if no card had opened.
    EXPECT_TRUE(findNodes<panel::gallery::WeaponDetailUi>(scene<Gallery>()).empty());
    EXPECT_TRUE(sees("获取途径"));
    tap(kCloseButton);
    play(0.5);

    openTab("技能");
    saveScreenshot("skills");
    EXPECT_FALSE(tapOpensCard("战吼"));
    drag({200, 60}, {200, 220});
    saveScreenshot("skills-end");
    tap("重击");
    play(0.6);
    EXPECT_EQ(findNodes<panel::gallery::SkillDetailUi>(scene<Gallery>()).size(), 1u);
}

TEST_F(GalleryScene, LongNamesFitBelowPicture) {
    const engine::Ref<scene::gallery::IconListItemLayer> icon = scene::gallery::IconListItemLayer::load();
    icon->setPosition({180, 120});
    screen->addChild(icon.get());
    // Both names go into the same icon, because lists reuse their icons. The long name comes
    // first, so that the short one shows whether the change of font is undone.
    for (const std::string name : {"A name that no hero of ours has", "月影"}) {
        icon->setItem({.name = name, .quality = 5}, true);
        play(0.1);
        // The byte count keeps Chinese characters out of the file name: the long name gives
        // "name-31", and the two characters of 月影 give "name-6" in UTF-8.
        saveScreenshot("name-" + std::to_string(name.size()));
        EXPECT_LE(find(name)->contentSize().height, 22);
    }
    EXPECT_EQ(find("月影")->font(), engine::Font::load("", 11)) << "a short name must use the normal font again";
}

TEST_F(GalleryScene, OnlyIconsRespondToTaps) {
    enter(scene::gallery::kEquipments);
    drag({200, 60}, {200, 220});
    // Opening an item scrolls its row to the middle. An unchanged offset therefore shows that the
    // taps beside the icon were ignored altogether.
    const float oldOffset = table().offset().y;
    const engine::Point lastName = centerOfText("铁指环");
    // The distances are multiples of the column width of 102, so the taps hit the places where the
    // second to fourth icons of a full row would be.
    for (const float distance : {102.0f, 204.0f, 306.0f})  // tap to the right of the last row's only icon
        EXPECT_FALSE(tapOpensCard({lastName.x + distance, lastName.y + 20}));
    EXPECT_EQ(table().offset().y, oldOffset);

    // The name is centered below the picture. Half a column, 51, to the left of it is the icon's
    // edge, and 30 above it is inside the picture.
    const float iconY = centerOfText("青铜剑").y + 30, iconEdge = centerOfText("青铜剑").x - 51;
    const auto touchAndLift = [&](float from, float to) {
        engine::TouchDispatcher::instance().beginTouch({from, iconY});
        engine::TouchDispatcher::instance().endTouch({to, iconY});
        play(0.6);
    };
    // Both touches move by just 4, across the icon's edge. The first starts on the icon and leaves
    // it, so nothing may open; the second goes the other way.
    touchAndLift(iconEdge + 2, iconEdge - 2);
    EXPECT_FALSE(sees("获取途径"));
    touchAndLift(iconEdge - 2, iconEdge + 2);
    EXPECT_TRUE(sees("获取途径")) << "the tap must open the item where the finger is lifted";
}

TEST_F(GalleryScene, TapDuringTabChangeOpensVisibleItem) {
    enter();
    tapInstantly(centerOfText("技能"));
    // After such a short time the tab change is still in progress and the heroes are still
    // visible. The next tap must open the hero that the player sees, not a skill.
    playWithoutWaiting(0.05);
    tapInstantly(centerOfText("月影"));
    play(1);
    EXPECT_EQ(findNodes<panel::gallery::HeroDetailUi>(scene<Gallery>()).size(), 1u);
    saveScreenshot("card-over-new-tab");
    tap(kCloseButton);
    play(0.5);
    EXPECT_TRUE(sees("战吼"));
    // The smallest offset is the top of the list, because scrolling down increases the offset.
    EXPECT_EQ(table().offset().y, table().minOffset().y) << "a new tab must start at the top";
}

TEST_F(GalleryScene, LastTappedTabIsShown) {
    enter();
    tapInstantly(centerOfText("技能"));
    playWithoutWaiting(0.05);
    // This tap arrives while the change to the skills is still in progress. It must not be
    // dropped, nor be undone when the first change ends.
    tapInstantly(centerOfText("装备"));
    play(1);
    EXPECT_TRUE(sees("晨曦长剑"));
    // Moves the list away from its top, since a reset of the scroll position would go unnoticed
    // there.
    drag({200, 60}, {200, 120});
    openTab("装备");
    EXPECT_NE(table().offset().y, table().minOffset().y)
        << "tapping the selected tab must not reset the scroll position";
}

TEST_F(GalleryScene, UsesFirstStatusForDuplicateEntries) {
    // Covers both orders: hero 1010 is first unknown and then owned, so it must stay closed, while
    // hero 1011 is first discovered and then unknown, so it must open.
    const auto response = support::parseText<ArchiveOutput>(R"(data {
        hero_archives { class_id: 1010 archive_status: UNKNOWN } hero_archives { class_id: 1010 archive_status: OWNED }
        hero_archives { class_id: 1011 archive_status: DISCOVERED }
        hero_archives { class_id: 1011 archive_status: UNKNOWN } })");
    support::server().setNextResponse(kArchivePath, response);
    enter();
    EXPECT_FALSE(tapOpensCard("月影"));
    EXPECT_TRUE(tapOpensCard("战神之子"));
    // The response has no entry for this hero. The gallery must go by the response, even though
    // the player owns the hero.
    EXPECT_FALSE(tapOpensCard("霜语法师"));
}

TEST_F(GalleryScene, EquipmentStaysDiscoveredAfterItIsGone) {
    enter(scene::gallery::kEquipments);
    // Removes the equipment from the storage, so that the second visit can't derive the discovery
    // from what the player has now.
    changePlayer(
        [](sandbox::Player& player) { player.mutable_storage()->mutable_storage_equipment()->clear_equipments(); });
    enter(scene::gallery::kEquipments);
    drag({200, 60}, {200, 220});
    EXPECT_TRUE(tapOpensCard("青铜剑"));
}

TEST_F(GalleryScene, FailedRequestCanBeRetriedOrCancelled) {
    support::server().setNextError(kArchivePath, 9, "服务器正忙");
    openCatalog(scene::gallery::kHeroes);
    ASSERT_TRUE(waitFor("服务器正忙"));
    play(1);
    // Must be set before the button is tapped, because the retry receives it. The different text
    // proves that a second request was sent and that this isn't still the first message.
    support::server().setNextError(kArchivePath, 9, "还是很忙");
    tap("重试");
    ASSERT_TRUE(waitFor("还是很忙"));
    play(1);
    saveScreenshot("busy");
    tap("取消");
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));

    // No error is set this time: a cancelled visit must not prevent a later one from working.
    enter();
    EXPECT_TRUE(tapOpensCard("月影"));
    tap(kBackButton);
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
}

}  // namespace
