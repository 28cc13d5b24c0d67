// Recorded calls to the analytics SDK, for tests to check.
#pragma once
#include <string>
#include <vector>

namespace analytics {

/// Returns the most recent calls to the analytics SDK, oldest first. Each string consists of the function name and its
/// arguments, separated by spaces, for example "onPurchase 药水 3 20". Event parameters are written as "key=value".
const std::vector<std::string>& calls();
void clearCalls();

}  // namespace analytics
