/*
 * Finds a feature's unlock level by scanning the loaded rows in order, and builds the
 * locked-feature message from that level, so a feature without a row counts as level 0 in both.
 */
#include "asset_mgr/FeatureManager.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "asset_mgr/SimpleProtobufHolder.inl"
#include "utility/Localization.h"

namespace qorv::asset_mgr {

using pb::entity::game::event_data::Features;

template class SimpleProtobufHolder<Features>;

std::uint32_t FeatureManager::levelForEnableFeature(int feature) const {
    for (const auto& row : message().features())
        if (row.feature() == feature) return row.active_level();
    return 0;
}

std::string FeatureManager::warningForFeature(int feature) const {
    return utility::formatText("PATTERN_FEATURE_NOT_AVAILABLE_%u", levelForEnableFeature(feature));
}

}  // namespace qorv::asset_mgr
