// The player's items, and his soul stars.
#pragma once
#include "Entity/Game/UserData/Item.pb.h"
#include "Entity/Game/UserData/SoulStar.pb.h"
#include "engine/Texture.h"
#include "user_data/Record.h"

namespace qorv {

/// Items with a meaning of their own. Currencies are items.
enum ItemClassId : std::uint32_t {
    kCoin = 17001,
    kDiamond = 17002,
    kInheritPotion = 17003,       // for 80% of a hero's experience
    kGreatInheritPotion = 17004,  // for all of it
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

/// A stack of one item.
class ItemData : public Record<schema::Item, schema::Item_Information> {
public:
    explicit ItemData(const schema::Item& item);
    /// An empty stack.
    static std::shared_ptr<ItemData> itemDataWithClassId(std::uint32_t classId);
    std::uint32_t key() const { return message().item_class_id(); }

    bool openable() const { return information().item_type() == schema::Item_ItemType_Pack; }
    bool useable() const;
    bool visibleForBackpack() const { return message().quantity() != 0 && !information().is_hidden(); }
    std::uint32_t sellingPrice() const { return information().sell_price(); }
    engine::SpriteFrame* avatar(unsigned category) const;
};

inline constexpr std::uint32_t kMaxSoulStarLevel = 150;

/// One attribute that sacrificed heroes raise for the whole team.
class SoulStarData {
public:
    explicit SoulStarData(const schema::SoulStar& star) : message_(star) {}
    virtual ~SoulStarData() = default;

    const schema::SoulStar& message() const { return message_; }
    schema::SoulStar& message() { return message_; }
    /// Null when the table lacks it.
    const schema::SoulStar::Information* information() const;
    engine::SpriteFrame* avatar() const;
    std::string name() const;
    /// What a level of it gives; "---" beyond the highest.
    std::string modifierText(std::uint32_t level, const char* prefix = "") const;
    /// The player level that opens it; the player's stars are sorted by it.
    std::uint32_t enabledLevel() const;
    std::uint32_t key() const { return enabledLevel(); }
    bool enabled() const;
    /// Points that the level needs; the last entry of the list for levels past its end.
    std::uint32_t quantityRequiredForLevel(std::uint32_t level) const;

private:
    schema::SoulStar message_;
};

}  // namespace user_data
}  // namespace qorv
