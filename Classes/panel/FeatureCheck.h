#pragma once
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::panel {

/// Returns whether the player has unlocked `feature`, which is a value of the enum `Feature`. If not, shows a
/// notification that explains how to unlock it.
bool checkFeatureUnlocked(message_box::MessageBoxContainer& messageBoxes, int feature);

}  // namespace qorv::panel
