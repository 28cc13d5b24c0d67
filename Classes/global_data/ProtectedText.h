// A secret as the device keeps it.
#pragma once
#include <string>

namespace qorv::global_data {

/// Encrypted under the device's own secret, behind a marker. Nothing follows the marker when the device has none: that
/// keeps nothing in clear, and tells that something is lost.
std::string protectText(const std::string& text);

/// What was protected; empty when it cannot be read. A text without the marker is an earlier version's, and is
/// returned.
std::string revealText(const std::string& stored);

}  // namespace qorv::global_data
