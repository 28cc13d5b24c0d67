// Game-data table of items, including the currencies.
#pragma once
#include "asset_mgr/Table.h"

namespace qorv::pb::entity::game::user_data {
class Item_Information;
}

namespace qorv::asset_mgr {

class ItemInfoManager : public Table<ItemInfoManager> {
public:
    using Information = pb::entity::game::user_data::Item_Information;
    static constexpr auto kPath = "%s/information/item/all_items.bin";

    // Returns null and logs a warning if no item has this class ID.
    std::shared_ptr<const Information> informationForClassId(std::uint32_t classId) const;
    bool load(const std::string& path);

private:
    // Filled by `load`, which takes the records from the parsed file and keys them by
    // `item_class_id`.
    SortedRecords<Information> items_;
};

}  // namespace qorv::asset_mgr
