// The six attributes of a hero, by their kind.
#pragma once
#include <string>

namespace qorv::pb::entity::common {
class Status;
enum StatusType : int;
}  // namespace qorv::pb::entity::common

namespace qorv::utility {

/// The first attribute that is present; intelligence when it is none of the others.
pb::entity::common::StatusType getValidStatusType(const pb::entity::common::Status& status);
bool isStatusTypeValid(const pb::entity::common::Status& status, pb::entity::common::StatusType type);
/// 0 for an absent attribute.
int getStatusValue(const pb::entity::common::Status& status, pb::entity::common::StatusType type);
/// In the player's language; empty for what is no attribute.
std::string getStatusTitle(pb::entity::common::StatusType type);

}  // namespace qorv::utility
