// The pictures of heroes, equipment, items, skills and places, by artwork id. They are loaded when first asked for; a
// missing one is replaced by a picture of its kind, and tried again at the next request.
#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <utility>

#include "engine/Geometry.h"
#include "engine/Object.h"
#include "engine/Texture.h"
#include "utility/Singleton.h"

namespace Json {
class Value;
}

namespace qorv::asset_mgr {

/// What the artwork of one kind is made of: for each category its file, with "%u" for the artwork id, and the frame
/// that stands in for it.
struct AvatarCategory {
    const char* file;
    const char* fallbackFrame;
};

/// The pictures of one kind except heroes: one frame for each artwork id and category.
class AvatarCache {
public:
    /// The cache keeps the frame; a caller that stores it takes a reference of its own.
    engine::SpriteFrame* avatarForId(std::uint32_t id, unsigned category);
    engine::SpriteFrame* spriteFrameForFaultTolerant(unsigned category) const;
    void clear() { frames_.clear(); }

protected:
    explicit AvatarCache(std::span<const AvatarCategory> categories) : categories_(categories) {}
    std::span<const AvatarCategory> categories_;

private:
    std::unordered_map<std::uint64_t, engine::Ref<engine::SpriteFrame>> frames_;  // by id and category
};

struct ActivityAvatarManager : AvatarCache {
    ActivityAvatarManager();
};
struct AdAvatarManager : AvatarCache {
    AdAvatarManager();
    /// Whether the device holds the file, which need not be loaded.
    bool available(std::uint32_t id, unsigned category) const;
};
struct EquipmentAvatarManager : AvatarCache {
    EquipmentAvatarManager();
};
struct InstructionAvatarManager : AvatarCache {
    InstructionAvatarManager();
};
struct ItemAvatarManager : AvatarCache {
    ItemAvatarManager();
    engine::SpriteFrame* avatarForItemClassId(std::uint32_t itemClassId, unsigned category);
};
struct SceneAvatarManager : AvatarCache {
    SceneAvatarManager();
};
struct SkillAvatarManager : AvatarCache {
    SkillAvatarManager();
};

/// A picture, and the scale at which it is to be shown.
using AvatarWithScaling = std::pair<engine::Ref<engine::SpriteFrame>, float>;

/// One hero's pictures: three textures, the largest of which is cut into five framings by the hero's own template.
class HeroAvatar {
public:
    enum Category : unsigned { kTiny, kList, kAward, kMiddle, kBattle, kInformation, kWhole };

    explicit HeroAvatar(std::uint32_t id) : id_(id) {}
    /// Loads what the category needs; empty when a file of it is missing or broken.
    std::optional<AvatarWithScaling> avatar(unsigned category);
    /// Drops the textures and keeps the template.
    void clear() { textures_ = {}; }

private:
    struct RectWithScaling {
        engine::Rect rect;
        float scale = 1;
    };
    bool loadClippingTemplate();
    static std::optional<RectWithScaling> rectWithScalingFromValue(const Json::Value& value);

    std::uint32_t id_;
    std::array<engine::Ref<engine::SpriteFrame>, 3> textures_;
    std::optional<std::array<RectWithScaling, 5>> clippings_;
};

class HeroAvatarManager {
public:
    AvatarWithScaling avatarForId(std::uint32_t id, unsigned category);
    AvatarWithScaling avatarForHeroClassId(std::uint32_t heroClassId, unsigned category);
    engine::SpriteFrame* spriteFrameForFaultTolerant(unsigned category) const;
    /// Drops the textures of all heroes that are not in the player's formation.
    void clearUnusedAvatars();
    void clear() { heroes_.clear(); }

private:
    std::unordered_map<std::uint32_t, HeroAvatar> heroes_;
};

struct AvatarUtilities {
    /// The picture of one received thing in a list; no frame and scale 0 for a kind without pictures.
    static AvatarWithScaling avatarWithTypeForList(int lootedType, std::uint32_t id);
};

/// Between scenes: drops what the next one will hardly show, and keeps the formation's heroes.
void releaseAllUselessAvatars();
void releaseAllAvatars();

}  // namespace qorv::asset_mgr
