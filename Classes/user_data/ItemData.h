// The player's items and soul stars.
#pragma once
#include "Entity/Game/UserData/Item.pb.h"
#include "Entity/Game/UserData/SoulStar.pb.h"
#include "engine/Texture.h"
#include "user_data/Record.h"

namespace qorv {

/// Class IDs of the items that need special handling in the code. Currencies are items too.
enum ItemClassId : std::uint32_t {
    kCoin = 17001,
    kDiamond = 17002,
    kInheritPotion = 17003,       // transfers 80% of a hero's XP to another hero
    kGreatInheritPotion = 17004,  // transfers all of a hero's XP to another hero
    kTrainPotion = 17005,
    kRefineTear = 17006,
    kEnergyRecovery = 17007,
    kMoraleRecovery = 17008,
    kExtraChallenge = 17009,
    kSweepToken = 17042,
    kArenaScore = 17071,
    kJasper = 17128,
    kJade = 17129,
};

namespace user_data {

namespace schema = pb::entity::game::user_data;

/// Stack of identical items.
class ItemData : public Record<schema::Item, schema::Item_Information> {
public:
    explicit ItemData(const schema::Item& item);
    /// Creates an empty stack.
    static std::shared_ptr<ItemData> itemDataWithClassId(std::uint32_t classId);
    std::uint32_t key() const { return message().item_class_id(); }

    bool openable() const { return information().item_type() == schema::Item_ItemType_Pack; }
    bool useable() const;
    bool visibleForBackpack() const { return message().quantity() != 0 && !information().is_hidden(); }
    std::uint32_t sellingPrice() const { return information().sell_price(); }
    engine::SpriteFrame* avatar(unsigned category) const;
};

inline constexpr std::uint32_t kMaxSoulStarLevel = 150;

/// Soul star: an attribute bonus for all heroes in the formation. The player upgrades it by sacrificing heroes and
/// souls.
class SoulStarData {
public:
    explicit SoulStarData(const schema::SoulStar& star) : message_(star) {}
    virtual ~SoulStarData() = default;

    const schema::SoulStar& message() const { return message_; }
    schema::SoulStar& message() { return message_; }
    /// Returns null if the game's tables don't contain this star.
    const schema::SoulStar::Information* information() const;
    engine::SpriteFrame* avatar() const;
    std::string name() const;
    /// Returns the attribute bonus at a level, or "---" if the level is above the maximum.
    std::string modifierText(std::uint32_t level, const char* prefix = "") const;
    /// Returns the player level that unlocks this star. The player's list of stars is sorted by this level.
    std::uint32_t enabledLevel() const;
    std::uint32_t key() const { return enabledLevel(); }
    bool enabled() const;
    /// Returns the number of points needed to upgrade the star from the previous level to `level`. The player earns
    /// points by sacrificing heroes and souls. For levels above the maximum, returns the value for the maximum level.
    std::uint32_t quantityRequiredForLevel(std::uint32_t level) const;

private:
    schema::SoulStar message_;
};

}  // namespace user_data
}  // namespace qorv
