// What the analytics SDK was told, for tests.
#pragma once
#include <string>
#include <vector>

namespace analytics {

/// The last calls, oldest first, a line each: the call's name, then its arguments, separated by blanks; an event's
/// parameters as "key=value". For example "onPurchase 药水 3 20".
const std::vector<std::string>& calls();
void forgetCalls();

}  // namespace analytics
