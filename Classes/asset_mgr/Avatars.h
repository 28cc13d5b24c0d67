// Caches for the artwork of heroes, equipment, items, skills and scenes. Each picture has an artwork ID and is loaded
// on first use. If a file is missing, the cache returns a placeholder, and the next request tries to load the file
// again.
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

/// Picture variant (for example the small or the large icon) of one type of artwork. `pathFormat` is the path of its
/// files, in which "%u" is replaced with the artwork ID. `fallbackFrame` is shown if a file can't be loaded.
struct AvatarCategory {
    const char* pathFormat;
    const char* fallbackFrame;
};

/// Cache for one type of artwork, keyed by artwork ID and category (the picture variant, such as the small or the large
/// icon). Hero pictures have a separate cache, `HeroAvatarManager`.
class AvatarCache {
public:
    /// The cache owns the returned frame: callers that store the frame must retain it.
    engine::SpriteFrame* avatarForId(std::uint32_t id, unsigned category);
    /// Returns the placeholder frame for pictures that can't be loaded.
    engine::SpriteFrame* spriteFrameForFaultTolerant(unsigned category) const;
    void clear() { frames_.clear(); }

protected:
    explicit AvatarCache(std::span<const AvatarCategory> categories) : categories_(categories) {}
    std::span<const AvatarCategory> categories_;

private:
    std::unordered_map<std::uint64_t, engine::Ref<engine::SpriteFrame>> frames_;  // keyed by artwork ID and category
};

struct ActivityAvatarManager : AvatarCache {
    ActivityAvatarManager();
};
struct AdAvatarManager : AvatarCache {
    AdAvatarManager();
    /// Returns whether the picture's file exists on the device, without loading it.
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

/// A picture and the scale at which it should be shown.
using AvatarWithScaling = std::pair<engine::Ref<engine::SpriteFrame>, float>;

/// Pictures of one hero, loaded from three textures. Five of the pictures are cropped from the largest texture. Each
/// hero has a file that defines the crop rectangles.
class HeroAvatar {
public:
    /// Picture variants. `kList`, `kAward`, `kBattle` and `kInformation` are named after the screens that use them.
    enum Category : unsigned { kTiny, kList, kAward, kMiddle, kBattle, kInformation, kFullPicture };

    explicit HeroAvatar(std::uint32_t id) : id_(id) {}
    /// Returns a picture, loading its files if necessary. Returns `std::nullopt` if one of the files is missing or
    /// invalid.
    std::optional<AvatarWithScaling> avatar(unsigned category);
    /// Releases the textures, but keeps the crop rectangles.
    void clear() { textures_ = {}; }

private:
    /// Crop rectangle in the largest texture, and the scale at which the picture should be shown.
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
    /// Releases the textures of all heroes that are not in the player's formation.
    void clearUnusedAvatars();
    void clear() { heroes_.clear(); }

private:
    std::unordered_map<std::uint32_t, HeroAvatar> heroes_;
};

struct AvatarUtilities {
    /// Returns the picture that represents a reward in lists. For reward types without pictures, returns a null frame
    /// and a scale of 0.
    static AvatarWithScaling avatarWithTypeForList(int rewardType, std::uint32_t id);
};

/// Releases the artwork that the next scene probably doesn't need. Keeps the heroes in the player's formation. Called
/// when scenes change.
void releaseAllUselessAvatars();
void releaseAllAvatars();

}  // namespace qorv::asset_mgr
