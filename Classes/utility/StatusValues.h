// Functions that read an attribute of a hero or item, such as health or attack, by its type.
#pragma once
#include <string>

namespace qorv::pb::entity::common {
class Status;
enum StatusType : int;
}  // namespace qorv::pb::entity::common

namespace qorv::utility {

/// Returns the type of the first attribute that is set. Returns INTELLIGENCE if none is set.
pb::entity::common::StatusType getValidStatusType(const pb::entity::common::Status& status);
bool isStatusTypeValid(const pb::entity::common::Status& status, pb::entity::common::StatusType type);
/// Returns 0 if the attribute isn't set.
int getStatusValue(const pb::entity::common::Status& status, pb::entity::common::StatusType type);
/// Returns the attribute's name in the player's language. Returns an empty string for an invalid type.
std::string getStatusTitle(pb::entity::common::StatusType type);

}  // namespace qorv::utility
