// From which player level on each feature of the game is open.
#pragma once
#include "asset_mgr/Table.h"

namespace qorv::pb::entity::game::event_data {
class Features;
}

namespace qorv::asset_mgr {

class FeatureManager : public Table<FeatureManager>,
                       public SimpleProtobufHolder<pb::entity::game::event_data::Features> {
public:
    static constexpr auto kPath = "%s/information/item/all_features.bin";

    /// 0 for a feature that the table does not list.
    std::uint32_t levelForEnableFeature(int feature) const;
    /// Whether the player has reached that level.
    bool isEnabled(int feature) const;
    /// What a player reads who touches a locked feature.
    std::string warningForFeature(int feature) const;
};

}  // namespace qorv::asset_mgr
