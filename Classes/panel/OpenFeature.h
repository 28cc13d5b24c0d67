#pragma once
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::panel {

/// Whether the feature is open. If not, the player is told what opens it.
bool isFeatureOpen(message_box::MessageBoxContainer& boxes, int feature);

}  // namespace qorv::panel
