// Game-data table of equipment and suits. A suit consists of a weapon, a piece of armour and an accessory.
#pragma once
#include "asset_mgr/Table.h"

namespace qorv::pb::entity::common {
enum StatusType : int;
}
namespace qorv::pb::entity::game::user_data {
class Equipment_Information;
class Equipment_Suit;
}  // namespace qorv::pb::entity::game::user_data

namespace qorv::asset_mgr {

class EquipmentInfoManager : public Table<EquipmentInfoManager> {
public:
    using Information = pb::entity::game::user_data::Equipment_Information;
    using Suit = pb::entity::game::user_data::Equipment_Suit;
    using InformationPointer = std::shared_ptr<const Information>;
    static constexpr auto kPath = "%s/information/equipment/all_equipments.bin";

    InformationPointer informationForClassId(std::uint32_t classId) const;
    std::vector<InformationPointer> allInformation() const { return equipments_.all(); }
    std::shared_ptr<const Suit> suitForClassId(std::uint32_t classId) const;

    /// Returns the equipment's main attribute: the one that it always increases, such as attack.
    static pb::entity::common::StatusType baseModifierForInformation(const Information& information);
    /// Returns the other two pieces of the equipment's suit, or null pointers if it doesn't belong to a suit.
    static std::pair<InformationPointer, InformationPointer> suitPartsForInformation(const Information& information);
    bool load(const std::string& path);

private:
    SortedRecords<Information> equipments_;
    SortedRecords<Suit> suits_;
};

}  // namespace qorv::asset_mgr
