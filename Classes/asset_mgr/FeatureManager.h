// Game-data table of the player levels at which the game's features are unlocked.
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

    /// Returns 0 if the table doesn't contain the feature.
    std::uint32_t levelForEnableFeature(int feature) const;
    /// Returns whether the player has reached the level that unlocks the feature.
    bool isEnabled(int feature) const;
    /// Returns the message that is shown when the player taps a locked feature.
    std::string warningForFeature(int feature) const;
};

}  // namespace qorv::asset_mgr
