#include "asset_mgr/Avatars.h"

#include <json/json.h>

#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/UserData/Hero.pb.h"
#include "Entity/Game/UserData/Item.pb.h"
#include "asset_mgr/HeroTables.h"
#include "asset_mgr/ItemInfoManager.h"
#include "engine/Director.h"
#include "user_data/PlayerData.h"
#include "utility/IoKit.h"
#include "utility/Logger.h"

namespace qorv::asset_mgr {
namespace {

using utility::IoKit;
using utility::Singleton;

constexpr AvatarCategory kActivity[] = {{"avatar/event/%u/s.pvr.ccz", "event_img_s.png"},
                                        {"avatar/event/%u/l.pvr.ccz", "event_img_s.png"}};
constexpr AvatarCategory kAd[] = {{"avatar/ad/%u/l.pvr.ccz", "battle_scene.png"}};
constexpr AvatarCategory kEquipment[] = {{"avatar/equipment/%u/s.pvr.ccz", "list_img.png"},
                                         {"avatar/equipment/%u/l.pvr.ccz", "info_img.png"}};
constexpr AvatarCategory kItem[] = {{"avatar/item/%u/s.pvr.ccz", "list_img.png"},
                                    {"avatar/item/%u/l.pvr.ccz", "info_img.png"}};
constexpr AvatarCategory kSkill[] = {{"avatar/skill/%u/s.pvr.ccz", "list_img.png"},
                                     {"avatar/skill/%u/m.pvr.ccz", "award_img.png"}};
constexpr AvatarCategory kInstruction[] = {{"avatar/instruction/%u/l.pvr.ccz", "battle_scene.png"}};
constexpr AvatarCategory kScene[] = {{"avatar/scene/%u/l.pvr.ccz", "battle_scene.png"}};

constexpr const char* kHeroTextures[] = {"avatar/hero/%u/xs.pvr.ccz", "avatar/hero/%u/s.pvr.ccz",
                                         "avatar/hero/%u/t.pvr.ccz"};
constexpr const char* kHeroTemplate = "avatar/hero/%u/t.bin";
constexpr const char* kClippingKeys[] = {"xl", "hl", "l", "xm", "m"};

/// Category of hero pictures: the index of its texture, the index of its crop rectangle (-1 for the whole texture), and
/// the placeholder that is shown if the picture can't be loaded.
struct HeroCategory {
    unsigned texture;
    int clipping;
    const char* fallbackFrame;
};
constexpr HeroCategory kHeroCategories[] = {
    {0, -1, "battle_team_img.png"}, {1, -1, "list_img.png"}, {2, 3, "award_img.png"}, {2, 4, "award_img.png"},
    {2, 1, "battle_img.png"},       {2, 2, "info_img.png"},  {2, 0, "info_img.png"},
};

std::string withId(const char* format, std::uint32_t id) {
    std::string path = format;
    return path.replace(path.find("%u"), 2, std::to_string(id));
}

engine::SpriteFrame* loadFrame(const std::string& path) {
    auto* frame = IoKit::loadLocalizedSpriteFrame("%s/" + path);
    if (!frame) LOG_INFO("Can't create sprite frame from file:%s!", path.c_str());
    return frame;
}

engine::SpriteFrame* fallback(const char* frame) { return engine::TextureCache::instance().frame(frame); }

}  // namespace

engine::SpriteFrame* AvatarCache::avatarForId(std::uint32_t id, unsigned category) {
    if (category >= categories_.size()) {
        ASSERTION_LINE();
        return nullptr;
    }
    const std::uint64_t key = std::uint64_t(id) << 8 | category;
    if (const auto known = frames_.find(key); known != frames_.end()) return known->second.get();
    engine::SpriteFrame* const frame = loadFrame(withId(categories_[category].file, id));
    if (!frame) return spriteFrameForFaultTolerant(category);
    frames_.emplace(key, frame);
    return frame;
}

engine::SpriteFrame* AvatarCache::spriteFrameForFaultTolerant(unsigned category) const {
    return category < categories_.size() ? fallback(categories_[category].fallbackFrame) : nullptr;
}

ActivityAvatarManager::ActivityAvatarManager() : AvatarCache(kActivity) {}
AdAvatarManager::AdAvatarManager() : AvatarCache(kAd) {}
EquipmentAvatarManager::EquipmentAvatarManager() : AvatarCache(kEquipment) {}
InstructionAvatarManager::InstructionAvatarManager() : AvatarCache(kInstruction) {}
ItemAvatarManager::ItemAvatarManager() : AvatarCache(kItem) {}
SceneAvatarManager::SceneAvatarManager() : AvatarCache(kScene) {}
SkillAvatarManager::SkillAvatarManager() : AvatarCache(kSkill) {}

bool AdAvatarManager::available(std::uint32_t id, unsigned category) const {
    return category < categories_.size() &&
           IoKit::isLocalizedFileExists("%s/" + withId(categories_[category].file, id));
}

engine::SpriteFrame* ItemAvatarManager::avatarForItemClassId(std::uint32_t itemClassId, unsigned category) {
    const auto item = ItemInfoManager::instance()->informationForClassId(itemClassId);
    return item ? avatarForId(item->avatar_class_id(), category) : spriteFrameForFaultTolerant(category);
}

std::optional<AvatarWithScaling> HeroAvatar::avatar(unsigned category) {
    const HeroCategory& wanted = kHeroCategories[category];
    auto& texture = textures_[wanted.texture];
    if (!texture) texture = loadFrame(withId(kHeroTextures[wanted.texture], id_));
    if (!texture || !loadClippingTemplate()) return std::nullopt;
    if (wanted.clipping < 0) return AvatarWithScaling(texture, 1.0f);
    const RectWithScaling& clipping = (*clippings_)[std::size_t(wanted.clipping)];
    return AvatarWithScaling(engine::SpriteFrame::create(texture->texture(), clipping.rect), clipping.scale);
}

bool HeroAvatar::loadClippingTemplate() {
    if (clippings_) return true;
    const std::string path = withId(kHeroTemplate, id_);
    Json::Value root;
    if (!IoKit::loadLocalizedJsonValue("%s/" + path, root) || !root.isObject()) {
        LOG_INFO("Load template failed:%s", path.c_str());
        return false;
    }
    std::array<RectWithScaling, 5> clippings;
    for (std::size_t i = 0; i < clippings.size(); ++i) {
        const auto clipping = rectWithScalingFromValue(root[kClippingKeys[i]]);
        if (!clipping) {
            LOG_INFO("Clipping template Json错误, ClippingCategory:%d", int(i));
            ASSERTION_LINE();
            return false;  // the caller shows a placeholder, and the next request reads the file again
        }
        clippings[i] = *clipping;
    }
    clippings_ = clippings;
    return true;
}

std::optional<HeroAvatar::RectWithScaling> HeroAvatar::rectWithScalingFromValue(const Json::Value& value) {
    if (!value.isObject() || !value["rect"].isString()) return std::nullopt;
    int x, y, width, height;  // in texture pixels
    if (std::sscanf(value["rect"].asCString(), "%d,%d,%d,%d", &x, &y, &width, &height) != 4) return std::nullopt;
    const auto points = [](int pixels) { return float(pixels) / engine::Director::kPixelsPerPoint; };
    const Json::Value& scale = value["scale"];
    return RectWithScaling{{{points(x), points(y)}, {points(width), points(height)}},
                           scale.isNumeric() ? scale.asFloat() : 1.0f};
}

AvatarWithScaling HeroAvatarManager::avatarForId(std::uint32_t id, unsigned category) {
    if (category >= std::size(kHeroCategories)) {
        ASSERTION_LINE();
        return {nullptr, 1.0f};
    }
    auto avatar = heroes_.try_emplace(id, id).first->second.avatar(category);
    return avatar ? std::move(*avatar) : AvatarWithScaling(spriteFrameForFaultTolerant(category), 1.0f);
}

AvatarWithScaling HeroAvatarManager::avatarForHeroClassId(std::uint32_t heroClassId, unsigned category) {
    const auto hero = HeroInfoManager::instance()->informationForClassId(heroClassId);
    return hero ? avatarForId(hero->avatar_class_id(), category)
                : AvatarWithScaling(spriteFrameForFaultTolerant(category), 1.0f);
}

engine::SpriteFrame* HeroAvatarManager::spriteFrameForFaultTolerant(unsigned category) const {
    return category < std::size(kHeroCategories) ? fallback(kHeroCategories[category].fallbackFrame) : nullptr;
}

void HeroAvatarManager::clearUnusedAvatars() {
    const auto& player = Singleton<user_data::PlayerData>::instance();
    for (auto& [id, hero] : heroes_) {
        if (player.heroAvatarUsed(id)) continue;
        LOG_INFO("Release unused hero avatar id:%u", id);
        hero.clear();
    }
}

AvatarWithScaling AvatarUtilities::avatarWithTypeForList(int lootedType, std::uint32_t id) {
    using namespace pb::entity::common;
    switch (lootedType) {
        case HERO:
        case SOUL:
            return Singleton<HeroAvatarManager>::instance().avatarForId(id, HeroAvatar::kList);
        case EQUIPMENT:
        case EQUIPMENT_FRAGMENT:
            return {Singleton<EquipmentAvatarManager>::instance().avatarForId(id, 0), 1.0f};
        case ITEM:
            return {Singleton<ItemAvatarManager>::instance().avatarForId(id, 0), 1.0f};
        case SKILL:
        case SKILL_FRAGMENT:
            return {Singleton<SkillAvatarManager>::instance().avatarForId(id, 0), 1.0f};
        default:
            return {nullptr, 0.0f};
    }
}

void releaseAllUselessAvatars() {
    Singleton<EquipmentAvatarManager>::instance().clear();
    Singleton<HeroAvatarManager>::instance().clearUnusedAvatars();
    Singleton<SceneAvatarManager>::instance().clear();
    Singleton<SkillAvatarManager>::instance().clear();
    Singleton<ItemAvatarManager>::instance().clear();
    Singleton<InstructionAvatarManager>::instance().clear();
}

void releaseAllAvatars() {
    releaseAllUselessAvatars();
    Singleton<HeroAvatarManager>::instance().clear();
}

}  // namespace qorv::asset_mgr
