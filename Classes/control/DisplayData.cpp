#include "control/DisplayData.h"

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

constexpr float kUnscaled = 1;
constexpr unsigned kSmallPicture = 0;  // picture variant for skills

template <class Avatars>
AvatarWithScaling pictureForAvatar(std::uint32_t avatarId, unsigned category) {
    return {Singleton<Avatars>::instance().avatarForId(avatarId, category), kUnscaled};
}

std::optional<DisplayData> findDisplayDataForClass(const auto* table, std::uint32_t classId, unsigned category) {
    const auto row = table->informationForClassId(classId);
    return row ? std::optional(displayDataOf(*row, category)) : std::nullopt;
}

std::optional<DisplayData> findDisplayDataForKind(int kind, std::uint32_t classId,
                                                  const PictureCategories& categories) {
    using namespace pb::entity::common;
    switch (kind) {
        case HERO:
        case SOUL:
            return findDisplayDataForClass(HeroInfoManager::instance(), classId, categories.hero);
        case EQUIPMENT:
        case EQUIPMENT_FRAGMENT:
            return findDisplayDataForClass(EquipmentInfoManager::instance(), classId, categories.equipment);
        case ITEM:
            return findDisplayDataForClass(ItemInfoManager::instance(), classId, categories.item);
        case SKILL:
        case SKILL_FRAGMENT:
            return findDisplayDataForClass(SkillInfoManager::instance(), classId, categories.skill);
        default:
            return std::nullopt;
    }
}

DisplayData soulDisplayData(DisplayData hero) {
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

std::optional<DisplayData> findDisplayData(const pb::entity::common::Looted& reward,
                                           const PictureCategories& categories) {
    const int kind = reward.looted_type();
    auto displayData = findDisplayDataForKind(kind, reward.item_class_id(), categories);
    if (!displayData) return displayData;
    if (kind == pb::entity::common::SOUL) displayData = soulDisplayData(std::move(*displayData));
    if (kind == pb::entity::common::EQUIPMENT_FRAGMENT || kind == pb::entity::common::SKILL_FRAGMENT)
        displayData = fragmentDisplayData(std::move(*displayData));
    displayData->count = reward.quantity();
    return displayData;
}

DisplayData displayDataOf(const pb::entity::game::user_data::Hero_Information& row, unsigned category) {
    return {.picture = Singleton<HeroAvatarManager>::instance().avatarForId(row.avatar_class_id(), category),
            .title = row.title(),
            .name = row.name(),
            .quality = row.quality()};
}

DisplayData displayDataOf(const pb::entity::game::user_data::Equipment_Information& row, unsigned category) {
    return {.picture = pictureForAvatar<EquipmentAvatarManager>(row.avatar_class_id(), category),
            .name = row.name(),
            .quality = row.quality()};
}

DisplayData displayDataOf(const pb::entity::game::user_data::Item_Information& row, unsigned category) {
    return {.picture = pictureForAvatar<ItemAvatarManager>(row.avatar_class_id(), category),
            .name = row.name(),
            .description = row.description()};
}

DisplayData displayDataOf(const pb::entity::game::user_data::Skill_Information& row, unsigned category) {
    return {.picture = pictureForAvatar<SkillAvatarManager>(row.avatar_class_id(), category),
            .name = row.name(),
            .description = row.description(),
            .quality = row.quality()};
}

DisplayData displayDataOfSkill(std::uint32_t skillClassId) {
    if (const auto row = SkillInfoManager::instance()->informationForClassId(skillClassId))
        return displayDataOf(*row, kSmallPicture);
    LOG_WARNING("Can't find skill informaiton by class id:%u", skillClassId);
    return {.name = "---"};
}

DisplayData fragmentDisplayData(DisplayData itemData) {
    itemData.name += utility::localizedString("FRAGMENT");
    itemData.isFragment = true;
    return itemData;
}

}  // namespace qorv::control
