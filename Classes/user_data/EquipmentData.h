// The player's equipment, and fragments that can be assembled into new equipment.
#pragma once
#include "Entity/Game/UserData/EquipFragment.pb.h"
#include "Entity/Game/UserData/Equipment.pb.h"
#include "asset_mgr/EquipmentInfoManager.h"
#include "engine/Texture.h"
#include "user_data/Record.h"

namespace qorv::user_data {

class HeroData;
namespace schema = pb::entity::game::user_data;

class EquipmentData : public Record<schema::Equipment, schema::Equipment_Information> {
public:
    using Modifier = std::pair<pb::entity::common::StatusType, int>;
    using SuitParts = std::pair<asset_mgr::EquipmentInfoManager::InformationPointer,
                                asset_mgr::EquipmentInfoManager::InformationPointer>;

    explicit EquipmentData(const schema::Equipment& equipment);
    std::uint32_t key() const { return message().equipment_id(); }

    const pb::entity::common::Status& modifier() const { return message().modifier(); }
    Modifier baseModifier() const;
    std::vector<Modifier> suitModifiers() const;
    SuitParts suitParts() const;
    std::uint32_t suitSkillClassId() const;

    // Enhancement, which increases the equipment's level.
    bool maxLevelReached() const;
    std::uint32_t coinRequiredForEnhance() const;
    bool haveEnoughCoinForEnhance() const;
    /// Returns the time in seconds that enhancing this equipment adds to the forge's cooldown.
    std::uint32_t durationForEnhance() const;

    // Refinement, which adds an attribute bonus.

    /// Returns whether the equipment has one of the two best qualities and has been refined fewer than three times.
    bool canBeRefined() const;
    bool maxRefineLevelReached() const { return message().refine_level() >= 3; }
    std::uint32_t levelRequiredForRefine() const;
    std::uint32_t tearsRequiredForRefine() const;
    bool haveEnoughTearsForRefine() const;
    pb::entity::common::Status modifierFromRefiningForLevel(int refineLevel) const;
    pb::entity::common::Status modifierFromRefining() const;
    int modifierValueFromRefiningForLevel(int refineLevel) const;
    int modifierValueFromRefining() const;

    std::uint32_t priceForSell() const;
    /// Returns the hero in the formation who wears this equipment, or null.
    std::shared_ptr<HeroData> heroEquipped() const;
    engine::SpriteFrame* avatar(unsigned category) const;
    void updateWithEquipment(const schema::Equipment& equipment) { message() = equipment; }
};

class EquipmentFragmentData : public Record<schema::EquipFragment, schema::Equipment_Information> {
public:
    explicit EquipmentFragmentData(const schema::EquipFragment& fragment);
    EquipmentFragmentData(std::uint32_t equipmentClassId, std::uint32_t quantity);
    std::uint32_t key() const { return message().equipment_class_id(); }

    bool canAssemble() const { return message().quantity() >= information().fragment_count(); }
    std::uint32_t sellingPrice() const { return information().fragment_sell_price(); }
    EquipmentData::SuitParts suitParts() const;
    std::uint32_t suitSkillClassId() const;
    engine::SpriteFrame* avatar(unsigned category) const;
};

}  // namespace qorv::user_data
