#include "panel/FeatureCheck.h"

#include "asset_mgr/FeatureManager.h"

bool qorv::panel::checkFeatureUnlocked(message_box::MessageBoxContainer& messageBoxes, int feature) {
    const auto* const features = asset_mgr::FeatureManager::instance();
    if (features->isEnabled(feature)) return true;
    messageBoxes.showNotification(features->warningForFeature(feature));
    return false;
}
