// Tests for the pictures of heroes and items: caching them, default pictures for missing files, and releasing unused
// pictures between scenes.
#include "Entity/Common/CommonTypes.pb.h"
#include "Tables.h"
#include "asset_mgr/Avatars.h"

using namespace qorv;
using namespace qorv::asset_mgr;
using utility::Singleton;

namespace {

class Avatars : public Tables {
protected:
    static void copyPicture(const std::string& from, const std::string& to) {
        putFile(to, *engine::Files::instance().read("zh/avatar/" + from));
    }
    HeroAvatarManager& heroes = Singleton<HeroAvatarManager>::instance();
    EquipmentAvatarManager& equipment = Singleton<EquipmentAvatarManager>::instance();
};

template <class Manager>
void expectStandIns(unsigned categories) {
    for (unsigned category = 0; category < categories; ++category)
        EXPECT_TRUE(Singleton<Manager>::instance().spriteFrameForFaultTolerant(category)) << category;
}

TEST_F(Avatars, EveryCategoryHasDefaultPicture) {
    expectStandIns<ActivityAvatarManager>(2);
    expectStandIns<AdAvatarManager>(1);
    expectStandIns<EquipmentAvatarManager>(2);
    expectStandIns<InstructionAvatarManager>(1);
    expectStandIns<ItemAvatarManager>(2);
    expectStandIns<SceneAvatarManager>(1);
    expectStandIns<SkillAvatarManager>(2);
    expectStandIns<HeroAvatarManager>(7);
}

TEST_F(Avatars, RetriesMissingPictureOnNextRequest) {
    EXPECT_EQ(equipment.avatarForId(9999, 0), equipment.spriteFrameForFaultTolerant(0));
    copyPicture("equipment/2001/s.pvr.ccz", "avatar/equipment/9999/s.pvr.ccz");
    engine::SpriteFrame* const frame = equipment.avatarForId(9999, 0);
    EXPECT_NE(frame, equipment.spriteFrameForFaultTolerant(0));
    EXPECT_EQ(equipment.avatarForId(9999, 0), frame) << "the second request must return the cached picture";
    EXPECT_FALSE(equipment.avatarForId(9999, 2)) << "equipment has no picture category 2";

    auto& ads = Singleton<AdAvatarManager>::instance();
    EXPECT_FALSE(ads.available(5, 0));
    copyPicture("equipment/2001/s.pvr.ccz", "avatar/ad/5/l.pvr.ccz");
    EXPECT_TRUE(ads.available(5, 0));
    auto& items = Singleton<ItemAvatarManager>::instance();
    EXPECT_EQ(items.avatarForItemClassId(1, 1), items.spriteFrameForFaultTolerant(1));
}

TEST_F(Avatars, HeroPicturesAreCroppedByTemplate) {
    for (const char* const name : {"xs", "s", "t"})
        copyPicture(std::string("hero/1001/") + name + ".pvr.ccz", std::string("avatar/hero/77/") + name + ".pvr.ccz");
    const auto standIn = [&](unsigned category) { return heroes.spriteFrameForFaultTolerant(category); };
    EXPECT_EQ(heroes.avatarForId(77, 2).first.get(), standIn(2)) << "without a template, the default picture is used";
    const std::string rest = R"(, "hl": {"rect": "0,0,2,2"}, "l": {"rect": "0,0,2,2"}, "m": {"rect": "0,0,2,2"}})";
    for (const std::string& damaged :
         {std::string("[1]"), std::string("7"), std::string("{"), R"({"xl": {"rect": "0,0,2,2"})" + rest,
          R"({"xl": {"rect": "0,0,2"}, "xm": {"rect": [1]})" + rest}) {
        putFile("avatar/hero/77/t.bin", damaged);
        EXPECT_EQ(heroes.avatarForId(77, 2).first.get(), standIn(2)) << damaged;
    }
    putFile("avatar/hero/77/t.bin",
            R"({"xl": {"rect": "0,0,2,2", "scale": 0.5}, "xm": {"rect": "100,40,200,300"})" + rest);
    const auto framed = heroes.avatarForId(77, 2), again = heroes.avatarForId(77, 2);
    EXPECT_NE(framed.first.get(), again.first.get());
    EXPECT_EQ(framed.first->texture(), again.first->texture());
    const engine::Rect& rect = framed.first->rect();
    EXPECT_EQ(std::tuple(rect.origin.x, rect.origin.y, rect.size.width, rect.size.height),
              std::tuple(50, 20, 100, 150));
    EXPECT_EQ(framed.second, 1);
    EXPECT_EQ(heroes.avatarForId(77, 6).second, 0.5f);
    EXPECT_EQ(heroes.avatarForHeroClassId(4, 1).first.get(), standIn(1));
}

TEST_F(Avatars, KeepsFormationPicturesBetweenScenes) {
    user_data::PlayerData::instance().setPlayer(fromText<pb::entity::game::user_data::Player>(
        "formation { queue: 1 } storage { storage_hero { heroes { hero_id: 1 hero_class_id: 1001 } } }"));
    const auto mine = heroes.avatarForId(1001, 1).first, other = heroes.avatarForId(1002, 1).first;
    releaseAllUselessAvatars();
    EXPECT_EQ(heroes.avatarForId(1001, 1).first, mine);
    EXPECT_NE(heroes.avatarForId(1002, 1).first, other);
    releaseAllAvatars();
    EXPECT_NE(heroes.avatarForId(1001, 1).first, mine);
}

TEST_F(Avatars, FindsPictureForEachRewardType) {
    using namespace pb::entity::common;
    const std::tuple<int, std::uint32_t, engine::SpriteFrame*> cases[] = {
        {SOUL, 1001, heroes.avatarForId(1001, 1).first.get()},
        {EQUIPMENT_FRAGMENT, 2001, equipment.avatarForId(2001, 0)},
        {ITEM, 17001, Singleton<ItemAvatarManager>::instance().avatarForId(17001, 0)},
        {SKILL, 4001, Singleton<SkillAvatarManager>::instance().avatarForId(4001, 0)}};
    for (const auto& [type, id, frame] : cases) {
        const auto found = AvatarUtilities::avatarWithTypeForList(type, id);
        EXPECT_EQ(found.first.get(), frame) << type;
        EXPECT_EQ(found.second, 1) << type;
    }
    EXPECT_FALSE(AvatarUtilities::avatarWithTypeForList(FORMATION, 1).first);
    EXPECT_EQ(AvatarUtilities::avatarWithTypeForList(FORMATION, 1).second, 0);
}

}  // namespace
