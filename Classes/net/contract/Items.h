// Server calls for equipment and items.
#pragma once
#include <cstdint>
#include <vector>

#include "net/Contract.h"

namespace qorv::pb::entity::game::message_data {
class Message;
}  // namespace qorv::pb::entity::game::message_data
namespace qorv::pb::entity::game::user_data {
class EquipmentRefineOutputData;
class EquipmentSellOutputData;
class EquipmentSynthesisOutputData;
class EquipmentUpgradeOutputData;
class ForgeData;
class ItemSellOutputData;
class ItemUseOutputData;
class PackageOpenOutputData;
}  // namespace qorv::pb::entity::game::user_data

namespace qorv::net::remote_api::contract::game::user_data {

namespace entity = pb::entity::game::user_data;

struct EquipmentRefine : GameContract {
    EquipmentRefine(Callback callback, std::uint32_t equipmentId, std::uint32_t appliedPoints);
    const entity::EquipmentRefineOutputData& result() const;
};

struct EquipmentSell : GameContract {
    EquipmentSell(Callback callback, const std::vector<std::uint32_t>& equipmentIds);
    const entity::EquipmentSellOutputData& result() const;
};

struct EquipmentUpgrade : GameContract {
    EquipmentUpgrade(Callback callback, std::uint32_t equipmentId);
    const entity::EquipmentUpgradeOutputData& result() const;
    const entity::ForgeData& cooldownData() const;
};

/// Ends the forge's cooldown, so that the player can upgrade equipment again.
struct EquipmentUpgradeCooldown : GameContract {
    explicit EquipmentUpgradeCooldown(Callback callback);
    const entity::ForgeData& cooldownData() const;
};

struct EquipmentUpgradeStatusGet : GameQuery {
    explicit EquipmentUpgradeStatusGet(Callback callback);
    const entity::ForgeData& cooldownData() const;
};

struct EquipmentSynthesis : GameContract {
    EquipmentSynthesis(Callback callback, std::uint32_t equipmentClassId);
    const entity::EquipmentSynthesisOutputData& result() const;
};

struct PackageOpen : GameContract {
    PackageOpen(Callback callback, std::uint32_t packageId);
    /// Opens a package that is attached to a mail message.
    PackageOpen(Callback callback, const pb::entity::game::message_data::Message& mail);
    const entity::PackageOpenOutputData& result() const;
};

struct ItemUse : GameContract {
    ItemUse(Callback callback, std::uint32_t itemClassId, std::uint32_t count);
    const entity::ItemUseOutputData& result() const;
};

struct ItemSell : GameContract {
    ItemSell(Callback callback, std::uint32_t itemClassId, std::uint32_t itemCount);
    const entity::ItemSellOutputData& result() const;
};

/// Exchanges diamonds for coins. The request contains the number of today's exchanges, including this one.
struct GoldExchange : GameContract {
    explicit GoldExchange(Callback callback);
    const entity::ItemUseOutputData& result() const;

private:
    void updateInput() override;
};

}  // namespace qorv::net::remote_api::contract::game::user_data
