/*
 * Turns artwork IDs into sprite frames by building a file path, loading the file and keeping the
 * result for later calls. `AvatarCache` does this for everything except heroes, with a table of
 * path formats that each manager supplies. `HeroAvatarManager` keeps one `HeroAvatar` per artwork
 * ID, which crops several pictures from one texture. Failed loads end in a placeholder frame that
 * is looked up by name. The managers are reached as singletons, so the release functions at the
 * end affect the pictures of all screens.
 */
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

// In this table and the ones below, an entry's position is the category number that callers pass.
// Reordering entries changes which picture they get.
constexpr AvatarCategory kActivityCategories[] = {{"avatar/event/%u/s.pvr.ccz", "event_img_s.png"},
                                                  {"avatar/event/%u/l.pvr.ccz", "event_img_s.png"}};
constexpr AvatarCategory kAdCategories[] = {{"avatar/ad/%u/l.pvr.ccz", "battle_scene.png"}};
constexpr AvatarCategory kEquipmentCategories[] = {{"avatar/equipment/%u/s.pvr.ccz", "list_img.png"},
                                                   {"avatar/equipment/%u/l.pvr.ccz", "info_img.png"}};
constexpr AvatarCategory kItemCategories[] = {{"avatar/item/%u/s.pvr.ccz", "list_img.png"},
                                              {"avatar/item/%u/l.pvr.ccz", "info_img.png"}};
constexpr AvatarCategory kSkillCategories[] = {{"avatar/skill/%u/s.pvr.ccz", "list_img.png"},
                                               {"avatar/skill/%u/m.pvr.ccz", "award_img.png"}};
constexpr AvatarCategory kInstructionCategories[] = {{"avatar/instruction/%u/l.pvr.ccz", "battle_scene.png"}};
constexpr AvatarCategory kSceneCategories[] = {{"avatar/scene/%u/l.pvr.ccz", "battle_scene.png"}};

constexpr const char* kHeroTextureFiles[] = {"avatar/hero/%u/xs.pvr.ccz", "avatar/hero/%u/s.pvr.ccz",
                                             "avatar/hero/%u/t.pvr.ccz"};
constexpr const char* kHeroClippingFile = "avatar/hero/%u/t.bin";
// `loadClippingTemplate` stores the rectangles in this order, and `clippingIndex` refers to it:
// index 3 is "xm". A change here needs the same change in `kHeroCategories`.
constexpr const char* kClippingKeys[] = {"xl", "hl", "l", "xm", "m"};

// Negative, so that it can't be mistaken for an index in `kClippingKeys`.
constexpr int kWholeTexture = -1;

/// Picture variant of a hero. `fallbackFrame` is shown if the picture can't be loaded.
struct HeroCategory {
    unsigned textureIndex;  // index in `kHeroTextureFiles`
    int clippingIndex;      // index in `kClippingKeys`, or `kWholeTexture`
    const char* fallbackFrame;
};
// Indexed directly by `HeroAvatar::Category`, so the entries must stay in the order of that
// enumeration.
constexpr HeroCategory kHeroCategories[] = {
    {0, kWholeTexture, "battle_team_img.png"},  // kTiny
    {1, kWholeTexture, "list_img.png"},         // kList
    {2, 3, "award_img.png"},                    // kAward
    {2, 4, "award_img.png"},                    // kMiddle
    {2, 1, "battle_img.png"},                   // kBattle
    {2, 2, "info_img.png"},                     // kInformation
    {2, 0, "info_img.png"},                     // kFullPicture
};

/// Replaces "%u" in the path format with the artwork ID.
std::string insertId(const char* pathFormat, std::uint32_t id) {
    std::string path = pathFormat;
    // Replaces just the first "%u": "avatar/item/%u/s.pvr.ccz" with ID 42 becomes
    // "avatar/item/42/s.pvr.ccz". A format without "%u" would make `replace` throw
    // `std::out_of_range`.
    return path.replace(path.find("%u"), 2, std::to_string(id));
}

engine::SpriteFrame* loadFrame(const std::string& path) {
    // The path must already have gone through `insertId`, so that "%s" is the only placeholder
    // left in it.
    auto* frame = IoKit::loadLocalizedSpriteFrame("%s/" + path);
    if (!frame) LOG_INFO("Can't create sprite frame from file:%s!", path.c_str());
    return frame;
}

engine::SpriteFrame* findFrame(const char* name) { return engine::TextureCache::instance().frame(name); }

}  // namespace

engine::SpriteFrame* AvatarCache::avatarForId(std::uint32_t id, unsigned category) {
    if (category >= categories_.size()) {
        LOG_FAILED_ASSERTION();
        return nullptr;
    }
    // The category takes the low 8 bits and the ID the bits above them: ID 5 with category 1 gives
    // 5 * 256 + 1 = 1281. Keys stay unique as long as a table has at most 256 entries. The ID is
    // widened before the shift because a 32-bit shift would lose its upper 8 bits.
    const std::uint64_t key = std::uint64_t(id) << 8 | category;
    if (const auto cachedFrame = frames_.find(key); cachedFrame != frames_.end()) return cachedFrame->second.get();
    engine::SpriteFrame* const frame = loadFrame(insertId(categories_[category].pathFormat, id));
    if (!frame) return spriteFrameForFaultTolerant(category);  // not cached, so the next call tries again
    frames_.emplace(key, frame);
    return frame;
}

engine::SpriteFrame* AvatarCache::spriteFrameForFaultTolerant(unsigned category) const {
    // The range check is needed although `avatarForId` has its own: `avatarForItemClassId` passes
    // its category here unchecked when the item is unknown.
    return category < categories_.size() ? findFrame(categories_[category].fallbackFrame) : nullptr;
}

ActivityAvatarManager::ActivityAvatarManager() : AvatarCache(kActivityCategories) {}
AdAvatarManager::AdAvatarManager() : AvatarCache(kAdCategories) {}
EquipmentAvatarManager::EquipmentAvatarManager() : AvatarCache(kEquipmentCategories) {}
InstructionAvatarManager::InstructionAvatarManager() : AvatarCache(kInstructionCategories) {}
ItemAvatarManager::ItemAvatarManager() : AvatarCache(kItemCategories) {}
SceneAvatarManager::SceneAvatarManager() : AvatarCache(kSceneCategories) {}
SkillAvatarManager::SkillAvatarManager() : AvatarCache(kSkillCategories) {}

bool AdAvatarManager::available(std::uint32_t id, unsigned category) const {
    // The range check comes first because the second operand indexes the table. An invalid
    // category counts as unavailable.
    return category < categories_.size() &&
           IoKit::isLocalizedFileExists("%s/" + insertId(categories_[category].pathFormat, id));
}

// Translates the item class to its artwork ID first, so item classes with the same artwork share
// one cached frame. An unknown class gives the placeholder of the category.
engine::SpriteFrame* ItemAvatarManager::avatarForItemClassId(std::uint32_t itemClassId, unsigned category) {
    const auto item = ItemInfoManager::instance()->informationForClassId(itemClassId);
    return item ? avatarForId(item->avatar_class_id(), category) : spriteFrameForFaultTolerant(category);
}

// Loads what is still missing, then returns the whole texture or a crop of it. For example,
// `kBattle` has the entry {2, 1}: the third texture, "t.pvr.ccz", cropped to the rectangle "hl".
// The category isn't checked here, so callers must do that, as `HeroAvatarManager::avatarForId`
// does.
std::optional<AvatarWithScaling> HeroAvatar::avatar(unsigned category) {
    const HeroCategory& heroCategory = kHeroCategories[category];
    auto& texture = textures_[heroCategory.textureIndex];
    // A failed load leaves the slot null, so the next request tries again. Categories with the
    // same texture index share the slot, so the file is loaded once for all of them.
    if (!texture) texture = loadFrame(insertId(kHeroTextureFiles[heroCategory.textureIndex], id_));
    // Load the crop rectangles even for pictures that aren't cropped: if a hero's files are incomplete, all pictures of
    // this hero should be placeholders.
    if (!texture || !loadClippingTemplate()) return std::nullopt;
    if (heroCategory.clippingIndex == kWholeTexture) return AvatarWithScaling(texture, 1.0f);
    const RectWithScaling& clipping = (*clippings_)[std::size_t(heroCategory.clippingIndex)];
    // Cropped frames aren't cached: each call creates a new one on the shared texture. The `Ref`
    // in the result keeps it alive for the caller.
    return AvatarWithScaling(engine::SpriteFrame::create(texture->texture(), clipping.rect), clipping.scale);
}

bool HeroAvatar::loadClippingTemplate() {
    if (clippings_) return true;
    const std::string path = insertId(kHeroClippingFile, id_);
    Json::Value root;
    if (!IoKit::loadLocalizedJsonValue("%s/" + path, root) || !root.isObject()) {
        LOG_INFO("Load template failed:%s", path.c_str());
        return false;
    }
    // Filled locally and stored in `clippings_` only when all five entries are valid. A value in
    // `clippings_` therefore means a complete set, which `avatar` relies on when it indexes the
    // array.
    std::array<RectWithScaling, 5> clippings;
    for (std::size_t i = 0; i < clippings.size(); ++i) {
        // A missing key gives a null JSON value, which is rejected like a malformed entry.
        const auto clipping = rectWithScalingFromValue(root[kClippingKeys[i]]);
        if (!clipping) {
            LOG_INFO("Clipping template Json错误, ClippingCategory:%d", int(i));
            LOG_FAILED_ASSERTION();
            return false;  // the caller shows a placeholder, and the next request reads the file again
        }
        clippings[i] = *clipping;
    }
    clippings_ = clippings;
    return true;
}

std::optional<HeroAvatar::RectWithScaling> HeroAvatar::rectWithScalingFromValue(const Json::Value& value) {
    // The type is checked first because jsoncpp doesn't allow access by name on values such as
    // numbers or strings.
    if (!value.isObject() || !value["rect"].isString()) return std::nullopt;
    int x, y, width, height;  // in texture pixels
    // All four numbers are required: "10,20,30" yields 3 and is rejected. Text after the fourth
    // number is ignored.
    if (std::sscanf(value["rect"].asCString(), "%d,%d,%d,%d", &x, &y, &width, &height) != 4) return std::nullopt;
    // Converts to `float` before dividing, so fractions survive: at 2 pixels per point, 25 pixels
    // would be 12.5 points.
    const auto toPoints = [](int pixels) { return float(pixels) / engine::Director::kPixelsPerPoint; };
    const engine::Rect rect{{toPoints(x), toPoints(y)}, {toPoints(width), toPoints(height)}};
    const Json::Value& scale = value["scale"];
    // The scale is optional. If it is absent or not a number, the picture is shown at its original
    // size.
    return RectWithScaling{rect, scale.isNumeric() ? scale.asFloat() : 1.0f};
}

AvatarWithScaling HeroAvatarManager::avatarForId(std::uint32_t id, unsigned category) {
    if (category >= std::size(kHeroCategories)) {
        LOG_FAILED_ASSERTION();
        return {nullptr, 1.0f};
    }
    // Creates the entry on the first request; the second `id` is the argument for the `HeroAvatar`
    // constructor. The entry stays even if loading fails, so parts that did load aren't read
    // again.
    HeroAvatar& hero = heroes_.try_emplace(id, id).first->second;
    auto picture = hero.avatar(category);
    return picture ? std::move(*picture) : AvatarWithScaling(spriteFrameForFaultTolerant(category), 1.0f);
}

AvatarWithScaling HeroAvatarManager::avatarForHeroClassId(std::uint32_t heroClassId, unsigned category) {
    const auto hero = HeroInfoManager::instance()->informationForClassId(heroClassId);
    // The category is checked on both paths, by `avatarForId` or by `spriteFrameForFaultTolerant`.
    return hero ? avatarForId(hero->avatar_class_id(), category)
                : AvatarWithScaling(spriteFrameForFaultTolerant(category), 1.0f);
}

engine::SpriteFrame* HeroAvatarManager::spriteFrameForFaultTolerant(unsigned category) const {
    return category < std::size(kHeroCategories) ? findFrame(kHeroCategories[category].fallbackFrame) : nullptr;
}

void HeroAvatarManager::clearUnusedAvatars() {
    const auto& player = Singleton<user_data::PlayerData>::instance();
    for (auto& [id, hero] : heroes_) {
        if (player.heroAvatarUsed(id)) continue;
        LOG_INFO("Release unused hero avatar id:%u", id);
        // The entry stays in the map with its crop rectangles, so a later request reloads the
        // texture without parsing the JSON file again.
        hero.clear();
    }
}

// `id` is used directly as an artwork ID, without a lookup by class ID. Souls show the picture of
// their hero, and fragments that of the complete equipment or skill.
AvatarWithScaling AvatarUtilities::avatarWithTypeForList(int rewardType, std::uint32_t id) {
    using namespace pb::entity::common;
    constexpr unsigned kListPicture = 0;  // the small icon of equipment, items and skills
    constexpr float kUnscaled = 1;
    switch (rewardType) {
        case HERO:
        case SOUL:
            return Singleton<HeroAvatarManager>::instance().avatarForId(id, HeroAvatar::kList);
        case EQUIPMENT:
        case EQUIPMENT_FRAGMENT:
            return {Singleton<EquipmentAvatarManager>::instance().avatarForId(id, kListPicture), kUnscaled};
        case ITEM:
            return {Singleton<ItemAvatarManager>::instance().avatarForId(id, kListPicture), kUnscaled};
        case SKILL:
        case SKILL_FRAGMENT:
            return {Singleton<SkillAvatarManager>::instance().avatarForId(id, kListPicture), kUnscaled};
        default:
            return {nullptr, 0.0f};  // other rewards have no picture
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
    // The call above keeps the textures of heroes in use. This one drops every hero entry,
    // including the crop rectangles.
    Singleton<HeroAvatarManager>::instance().clear();
}

}  // namespace qorv::asset_mgr
