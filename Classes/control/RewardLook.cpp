#include "control/RewardLook.h"

#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/UserData/Equipment.pb.h"
#include "Entity/Game/UserData/Hero.pb.h"
#include "Entity/Game/UserData/Item.pb.h"
#include "Entity/Game/UserData/Skill.pb.h"
#include "asset_mgr/EquipmentInfoManager.h"
#include "asset_mgr/HeroTables.h"
#include "asset_mgr/ItemInfoManager.h"
#include "asset_mgr/SkillInfoManager.h"
#include "utility/Localization.h"
#include "utility/Logger.h"

namespace qorv::control {
namespace {

using namespace asset_mgr;
using utility::Singleton;

template <class Avatars>
AvatarWithScaling pictureOf(std::uint32_t avatarId, unsigned category) {
    return {Singleton<Avatars>::instance().avatarForId(avatarId, category), 1.0f};
}

std::optional<RewardLook> lookOfClass(const auto* table, std::uint32_t classId, unsigned category) {
    const auto row = table->informationForClassId(classId);
    return row ? std::optional(lookOf(*row, category)) : std::nullopt;
}

std::optional<RewardLook> lookOfKind(int kind, std::uint32_t classId, const RewardArtwork& artwork) {
    using namespace pb::entity::common;
    switch (kind) {
        case HERO:
        case SOUL:
            return lookOfClass(HeroInfoManager::instance(), classId, artwork.hero);
        case EQUIPMENT:
        case EQUIPMENT_FRAGMENT:
            return lookOfClass(EquipmentInfoManager::instance(), classId, artwork.equipment);
        case ITEM:
            return lookOfClass(ItemInfoManager::instance(), classId, artwork.item);
        case SKILL:
        case SKILL_FRAGMENT:
            return lookOfClass(SkillInfoManager::instance(), classId, artwork.skill);
        default:
            return std::nullopt;
    }
}

RewardLook soulOf(RewardLook hero) {
    hero.description = hero.name;
    hero.name += utility::localizedString("SOUL");
    return hero;
}

}  // namespace

void showPicture(engine::Sprite* icon, const AvatarWithScaling& picture) {
    if (!icon) return;
    icon->setFrame(picture.first.get());
    icon->setScale(picture.second);
}

std::optional<RewardLook> rewardLook(const pb::entity::common::Looted& reward, const RewardArtwork& artwork) {
    const int kind = reward.looted_type();
    auto look = lookOfKind(kind, reward.item_class_id(), artwork);
    if (!look) return look;
    if (kind == pb::entity::common::SOUL) look = soulOf(std::move(*look));
    if (kind == pb::entity::common::EQUIPMENT_FRAGMENT || kind == pb::entity::common::SKILL_FRAGMENT)
        look = fragmentOf(std::move(*look));
    look->count = reward.quantity();
    return look;
}

RewardLook lookOf(const pb::entity::game::user_data::Hero_Information& row, unsigned category) {
    return {.picture = Singleton<HeroAvatarManager>::instance().avatarForId(row.avatar_class_id(), category),
            .title = row.title(),
            .name = row.name(),
            .quality = row.quality()};
}

RewardLook lookOf(const pb::entity::game::user_data::Equipment_Information& row, unsigned category) {
    return {.picture = pictureOf<EquipmentAvatarManager>(row.avatar_class_id(), category),
            .name = row.name(),
            .quality = row.quality()};
}

RewardLook lookOf(const pb::entity::game::user_data::Item_Information& row, unsigned category) {
    return {.picture = pictureOf<ItemAvatarManager>(row.avatar_class_id(), category),
            .name = row.name(),
            .description = row.description()};
}

RewardLook lookOf(const pb::entity::game::user_data::Skill_Information& row, unsigned category) {
    return {.picture = pictureOf<SkillAvatarManager>(row.avatar_class_id(), category),
            .name = row.name(),
            .description = row.description(),
            .quality = row.quality()};
}

RewardLook lookOfSkill(std::uint32_t skillClassId) {
    if (const auto row = SkillInfoManager::instance()->informationForClassId(skillClassId)) return lookOf(*row, 0);
    LOG_WARNING("Can't find skill informaiton by class id:%u", skillClassId);
    return {.name = "---"};
}

RewardLook fragmentOf(RewardLook whole) {
    whole.name += utility::localizedString("FRAGMENT");
    whole.isFragment = true;
    return whole;
}

}  // namespace qorv::control
