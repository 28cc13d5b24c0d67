#include "net/contract/Items.h"

#include "Contract/Game/UserData/EquipmentRefineInput.pb.h"
#include "Contract/Game/UserData/EquipmentRefineOutput.pb.h"
#include "Contract/Game/UserData/EquipmentSellInput.pb.h"
#include "Contract/Game/UserData/EquipmentSellOutput.pb.h"
#include "Contract/Game/UserData/EquipmentSynthesisInput.pb.h"
#include "Contract/Game/UserData/EquipmentSynthesisOutput.pb.h"
#include "Contract/Game/UserData/EquipmentUpgradeInput.pb.h"
#include "Contract/Game/UserData/EquipmentUpgradeOutput.pb.h"
#include "Contract/Game/UserData/ForgeCooldownInput.pb.h"
#include "Contract/Game/UserData/ForgeCooldownOutput.pb.h"
#include "Contract/Game/UserData/ForgeStatusGetInput.pb.h"
#include "Contract/Game/UserData/ForgeStatusGetOutput.pb.h"
#include "Contract/Game/UserData/GoldExchangeInput.pb.h"
#include "Contract/Game/UserData/GoldExchangeOutput.pb.h"
#include "Contract/Game/UserData/ItemSellInput.pb.h"
#include "Contract/Game/UserData/ItemSellOutput.pb.h"
#include "Contract/Game/UserData/ItemUseInput.pb.h"
#include "Contract/Game/UserData/ItemUseOutput.pb.h"
#include "Contract/Game/UserData/PackageOpenInput.pb.h"
#include "Contract/Game/UserData/PackageOpenOutput.pb.h"
#include "Entity/Game/MessageData/Message.pb.h"
#include "Entity/Game/UserData/EquipmentRefineData.pb.h"
#include "Entity/Game/UserData/EquipmentSellData.pb.h"
#include "Entity/Game/UserData/EquipmentSynthesisData.pb.h"
#include "Entity/Game/UserData/EquipmentUpgradeData.pb.h"
#include "Entity/Game/UserData/ForgeData.pb.h"
#include "Entity/Game/UserData/GoldExchangeData.pb.h"
#include "Entity/Game/UserData/ItemSellData.pb.h"
#include "Entity/Game/UserData/ItemUseData.pb.h"
#include "Entity/Game/UserData/PackageOpenData.pb.h"
#include "net/contract/Messages.h"
#include "user_data/PlayerData.h"

namespace qorv::net::remote_api::contract::game::user_data {

using namespace pb::contract::game::user_data;

namespace {

std::uint32_t attachedPackageIdOf(const pb::entity::game::message_data::Message& mail) {
    // A "dynamic" package is identified by the ID of its mail. Any other package is identified by its class ID, which
    // the mail stores in `unknown_id`.
    const bool isDynamicPackage = mail.type() == pb::entity::game::message_data::DELIVER_ITEM_DYNAMIC;
    return isDynamicPackage ? mail.message_id() : mail.unknown_id();
}

}  // namespace

EquipmentRefine::EquipmentRefine(Callback callback, std::uint32_t equipmentId, std::uint32_t appliedPoints)
    : GameContract(kEquipmentRefine, kMessageTypes<EquipmentRefineInput, EquipmentRefineOutput>, std::move(callback)) {
    auto& data = *input<EquipmentRefineInput>().mutable_data();
    data.set_equipment_id(equipmentId);
    data.set_applied_points(appliedPoints);
}
const entity::EquipmentRefineOutputData& EquipmentRefine::result() const {
    return output<EquipmentRefineOutput>().result();
}

EquipmentSell::EquipmentSell(Callback callback, const std::vector<std::uint32_t>& equipmentIds)
    : GameContract(kEquipmentSell, kMessageTypes<EquipmentSellInput, EquipmentSellOutput>, std::move(callback)) {
    input<EquipmentSellInput>().mutable_data()->mutable_equipment_ids()->Add(equipmentIds.begin(), equipmentIds.end());
}
const entity::EquipmentSellOutputData& EquipmentSell::result() const { return output<EquipmentSellOutput>().result(); }

EquipmentUpgrade::EquipmentUpgrade(Callback callback, std::uint32_t equipmentId)
    : GameContract(kEquipmentUpgrade, kMessageTypes<EquipmentUpgradeInput, EquipmentUpgradeOutput>,
                   std::move(callback)) {
    input<EquipmentUpgradeInput>().mutable_equipment_info()->set_equipment_id(equipmentId);
}
const entity::EquipmentUpgradeOutputData& EquipmentUpgrade::result() const {
    return output<EquipmentUpgradeOutput>().result();
}
const entity::ForgeData& EquipmentUpgrade::cooldownData() const { return output<EquipmentUpgradeOutput>().forge(); }

EquipmentUpgradeCooldown::EquipmentUpgradeCooldown(Callback callback)
    : GameContract(kEquipmentUpgradeCooldown, kMessageTypes<ForgeCooldownInput, ForgeCooldownOutput>,
                   std::move(callback)) {}
const entity::ForgeData& EquipmentUpgradeCooldown::cooldownData() const { return output<ForgeCooldownOutput>().data(); }

EquipmentUpgradeStatusGet::EquipmentUpgradeStatusGet(Callback callback)
    : GameQuery(kEquipmentUpgradeStatusGet, kMessageTypes<ForgeStatusGetInput, ForgeStatusGetOutput>,
                std::move(callback)) {}
const entity::ForgeData& EquipmentUpgradeStatusGet::cooldownData() const {
    return output<ForgeStatusGetOutput>().data();
}

EquipmentSynthesis::EquipmentSynthesis(Callback callback, std::uint32_t equipmentClassId)
    : GameContract(kEquipmentSynthesis, kMessageTypes<EquipmentSynthesisInput, EquipmentSynthesisOutput>,
                   std::move(callback)) {
    input<EquipmentSynthesisInput>().mutable_equipment_info()->set_equipment_class_id(equipmentClassId);
}
const entity::EquipmentSynthesisOutputData& EquipmentSynthesis::result() const {
    return output<EquipmentSynthesisOutput>().data();
}

PackageOpen::PackageOpen(Callback callback, std::uint32_t packageId)
    : GameContract(kPackageOpen, kMessageTypes<PackageOpenInput, PackageOpenOutput>, std::move(callback)) {
    input<PackageOpenInput>().mutable_data()->set_misc_class_id(packageId);
}
const entity::PackageOpenOutputData& PackageOpen::result() const { return output<PackageOpenOutput>().data(); }

PackageOpen::PackageOpen(Callback callback, const pb::entity::game::message_data::Message& mail)
    : PackageOpen(std::move(callback), attachedPackageIdOf(mail)) {}

ItemUse::ItemUse(Callback callback, std::uint32_t itemClassId, std::uint32_t count)
    : GameContract(kItemUse, kMessageTypes<ItemUseInput, ItemUseOutput>, std::move(callback)) {
    auto& data = *input<ItemUseInput>().mutable_data();
    data.set_item_class_no(itemClassId);
    data.set_count(count);
}
const entity::ItemUseOutputData& ItemUse::result() const { return output<ItemUseOutput>().data(); }

ItemSell::ItemSell(Callback callback, std::uint32_t itemClassId, std::uint32_t itemCount)
    : GameContract(kItemSell, kMessageTypes<ItemSellInput, ItemSellOutput>, std::move(callback)) {
    auto& data = *input<ItemSellInput>().mutable_data();
    data.set_item_class_id(itemClassId);
    data.set_item_count(itemCount);
}
const entity::ItemSellOutputData& ItemSell::result() const { return output<ItemSellOutput>().result(); }

GoldExchange::GoldExchange(Callback callback)
    : GameContract(kGoldExchange, kMessageTypes<GoldExchangeInput, GoldExchangeOutput>, std::move(callback)) {}
const entity::ItemUseOutputData& GoldExchange::result() const { return output<GoldExchangeOutput>().data(); }
void GoldExchange::updateInput() {
    const std::uint32_t exchangesToday = ::qorv::user_data::PlayerData::instance().status().gold_exchange_times();
    const std::uint32_t numberOfThisExchange = exchangesToday + 1;
    input<GoldExchangeInput>().mutable_data()->set_times(numberOfThisExchange);
}

}  // namespace qorv::net::remote_api::contract::game::user_data
