// Tests for the pictures of heroes and items: caching, default pictures for missing files, and releasing unused
// pictures between scenes.
#include "Entity/Common/CommonTypes.pb.h"
#include "Tables.h"
#include "asset_mgr/Avatars.h"

using namespace qorv;
using namespace qorv::asset_mgr;
using utility::Singleton;

namespace {

// Gives the tests short names for two of the shared picture managers and a way to add picture
// files while a test runs.
class Avatars : public Tables {
protected:
    // Stores an existing picture under another name, so that an ID without a picture of its own
    // gets one. The source is relative to "zh/avatar/", the target is a complete path. The source
    // file must exist, because the result of read() is dereferenced.
    static void copyPicture(const std::string& sourceName, const std::string& targetName) {
        putFile(targetName, *engine::Files::instance().read("zh/avatar/" + sourceName));
    }
    HeroAvatarManager& heroAvatars = Singleton<HeroAvatarManager>::instance();
    EquipmentAvatarManager& equipmentAvatars = Singleton<EquipmentAvatarManager>::instance();
};

template <class Manager>
void expectDefaultPictures(unsigned categories) {
    // Categories are numbered from 0, so a count of 2 checks categories 0 and 1.
    for (unsigned category = 0; category < categories; ++category)
        EXPECT_TRUE(Singleton<Manager>::instance().spriteFrameForFaultTolerant(category)) << category;
}

TEST_F(Avatars, EveryCategoryHasDefaultPicture) {
    expectDefaultPictures<ActivityAvatarManager>(2);
    expectDefaultPictures<AdAvatarManager>(1);
    expectDefaultPictures<EquipmentAvatarManager>(2);
    expectDefaultPictures<InstructionAvatarManager>(1);
    expectDefaultPictures<ItemAvatarManager>(2);
    expectDefaultPictures<SceneAvatarManager>(1);
    expectDefaultPictures<SkillAvatarManager>(2);
    expectDefaultPictures<HeroAvatarManager>(7);
}

TEST_F(Avatars, RetriesMissingPictureOnNextRequest) {
    // There is no file for this ID yet, so the default picture is returned. It must not be cached
    // for the ID, or the file added below would never be found.
    EXPECT_EQ(equipmentAvatars.avatarForId(9999, 0), equipmentAvatars.spriteFrameForFaultTolerant(0));
    copyPicture("equipment/2001/s.pvr.ccz", "avatar/equipment/9999/s.pvr.ccz");
    engine::SpriteFrame* const frame = equipmentAvatars.avatarForId(9999, 0);
    EXPECT_NE(frame, equipmentAvatars.spriteFrameForFaultTolerant(0));
    EXPECT_EQ(equipmentAvatars.avatarForId(9999, 0), frame) << "the second request must return the cached picture";
    // An unknown category gives null, whereas a missing file gives the default picture.
    EXPECT_FALSE(equipmentAvatars.avatarForId(9999, 2)) << "equipment has no picture category 2";

    auto& adAvatars = Singleton<AdAvatarManager>::instance();
    // A negative answer must not be remembered either: the same call has to succeed once the file
    // exists.
    EXPECT_FALSE(adAvatars.available(5, 0));
    copyPicture("equipment/2001/s.pvr.ccz", "avatar/ad/5/l.pvr.ccz");
    EXPECT_TRUE(adAvatars.available(5, 0));
    auto& itemAvatars = Singleton<ItemAvatarManager>::instance();
    EXPECT_EQ(itemAvatars.avatarForItemClassId(1, 1), itemAvatars.spriteFrameForFaultTolerant(1));
}

TEST_F(Avatars, HeroPicturesAreCroppedByTemplate) {
    // Adds the picture files but not yet the template "t.bin", which is needed to cut the larger
    // sizes out of a picture.
    for (const char* const name : {"xs", "s", "t"})
        copyPicture(std::string("hero/1001/") + name + ".pvr.ccz", std::string("avatar/hero/77/") + name + ".pvr.ccz");
    const auto defaultPicture = [&](unsigned category) { return heroAvatars.spriteFrameForFaultTolerant(category); };
    EXPECT_EQ(heroAvatars.avatarForId(77, 2).first.get(), defaultPicture(2))
        << "without a template, the default picture is used";
    // The template defines a crop rectangle for each picture size. These three sizes have the same rectangles in all
    // test cases.
    const std::string otherSizes =
        R"(, "hl": {"rect": "0,0,2,2"}, "l": {"rect": "0,0,2,2"}, "m": {"rect": "0,0,2,2"}})";
    // The templates are, in order: an array, a number, incomplete JSON, an object without "xm",
    // and one whose rectangles have too few numbers or the wrong type. Category 2 uses "xm", so
    // each of them must lead to the default picture.
    for (const std::string& invalidTemplate :
         {std::string("[1]"), std::string("7"), std::string("{"), R"({"xl": {"rect": "0,0,2,2"})" + otherSizes,
          R"({"xl": {"rect": "0,0,2"}, "xm": {"rect": [1]})" + otherSizes}) {
        // Overwrites the same file each time. The manager must read it again on each request as
        // long as no valid template was found.
        putFile("avatar/hero/77/t.bin", invalidTemplate);
        EXPECT_EQ(heroAvatars.avatarForId(77, 2).first.get(), defaultPicture(2)) << invalidTemplate;
    }
    putFile("avatar/hero/77/t.bin",
            R"({"xl": {"rect": "0,0,2,2", "scale": 0.5}, "xm": {"rect": "100,40,200,300"})" + otherSizes);
    // Each request for a cropped picture creates a new frame, but the frames share one texture, so
    // the image is loaded only once.
    const auto avatar = heroAvatars.avatarForId(77, 2), sameAvatar = heroAvatars.avatarForId(77, 2);
    EXPECT_NE(avatar.first.get(), sameAvatar.first.get());
    EXPECT_EQ(avatar.first->texture(), sameAvatar.first->texture());
    // The rectangle is half of the template's "100,40,200,300": 100 / 2 = 50, 40 / 2 = 20, 200 / 2
    // = 100 and 300 / 2 = 150.
    const engine::Rect& rect = avatar.first->rect();
    EXPECT_EQ(std::tuple(rect.origin.x, rect.origin.y, rect.size.width, rect.size.height),
              std::tuple(50, 20, 100, 150));
    // The second value is the scale. "xm" doesn't define one, so it is 1. Category 6 uses "xl",
    // which sets 0.5.
    EXPECT_EQ(avatar.second, 1);
    EXPECT_EQ(heroAvatars.avatarForId(77, 6).second, 0.5f);
    EXPECT_EQ(heroAvatars.avatarForHeroClassId(4, 1).first.get(), defaultPicture(1));
}

TEST_F(Avatars, KeepsFormationPicturesBetweenScenes) {
    // The formation refers to hero 1, whose class is 1001. Pictures are stored by class, so the
    // manager has to look up the hero to know which picture to keep.
    user_data::PlayerData::instance().setPlayer(fromText<pb::entity::game::user_data::Player>(
        "formation { queue: 1 } storage { storage_hero { heroes { hero_id: 1 hero_class_id: 1001 } } }"));
    // Both references keep the old frames alive. A newly loaded frame therefore can't get the same
    // address, which makes the pointer comparisons below reliable.
    const auto formationPicture = heroAvatars.avatarForId(1001, 1).first;
    const auto otherPicture = heroAvatars.avatarForId(1002, 1).first;
    releaseAllUselessAvatars();
    EXPECT_EQ(heroAvatars.avatarForId(1001, 1).first, formationPicture);
    EXPECT_NE(heroAvatars.avatarForId(1002, 1).first, otherPicture);
    // Unlike the call above, this one also releases the pictures of the formation.
    releaseAllAvatars();
    EXPECT_NE(heroAvatars.avatarForId(1001, 1).first, formationPicture);
}

TEST_F(Avatars, FindsPictureForEachRewardType) {
    using namespace pb::entity::common;
    // Souls use the picture of the hero and fragments that of the equipment. Comparing pointers
    // works because these categories are cached, unlike the cropped hero pictures.
    const std::tuple<int, std::uint32_t, engine::SpriteFrame*> cases[] = {
        {SOUL, 1001, heroAvatars.avatarForId(1001, 1).first.get()},
        {EQUIPMENT_FRAGMENT, 2001, equipmentAvatars.avatarForId(2001, 0)},
        {ITEM, 17001, Singleton<ItemAvatarManager>::instance().avatarForId(17001, 0)},
        {SKILL, 4001, Singleton<SkillAvatarManager>::instance().avatarForId(4001, 0)}};
    for (const auto& [type, id, frame] : cases) {
        const auto avatar = AvatarUtilities::avatarWithTypeForList(type, id);
        EXPECT_EQ(avatar.first.get(), frame) << type;
        EXPECT_EQ(avatar.second, 1) << type;
    }
    // A type without a picture gives a null frame and a scale of 0, not a default picture.
    EXPECT_FALSE(AvatarUtilities::avatarWithTypeForList(FORMATION, 1).first);
    EXPECT_EQ(AvatarUtilities::avatarWithTypeForList(FORMATION, 1).second, 0);
}

}  // namespace
