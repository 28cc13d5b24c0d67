// A secret as the device keeps it.
#pragma once
#include <string>

namespace qorv::global_data {

/// Encrypted under the device's own secret, with a marker. Empty when the device has none, so that nothing is kept in
/// clear.
std::string protectText(const std::string& text);

/// What was protected; empty when it cannot be read. A text without the marker is an earlier version's, and is
/// returned.
std::string revealText(const std::string& stored);

}  // namespace qorv::global_data
