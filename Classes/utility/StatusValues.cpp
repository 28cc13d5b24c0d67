#include "utility/StatusValues.h"

#include "Entity/Common/CommonTypes.pb.h"
#include "utility/Localization.h"

namespace qorv::utility {

using namespace pb::entity::common;

namespace {

/// An attribute of a hero or item. The protocol calls it a status.
struct Attribute {
    StatusType type;
    bool (Status::*isSet)() const;
    std::int32_t (Status::*value)() const;
    const char* title;
};
// In the order of `StatusType`, because `findAttribute` uses the type as an index.
constexpr Attribute kAttributes[] = {
    {HEALTH, &Status::has_health, &Status::health, "HEALTH"},
    {MANA, &Status::has_mana, &Status::mana, "MANA"},
    {ATTACK, &Status::has_attack, &Status::attack, "ATTACK"},
    {DEFENSE, &Status::has_defense, &Status::defense, "DEFENSE"},
    {SPEED, &Status::has_speed, &Status::speed, "SPEED"},
    {INTELLIGENCE, &Status::has_intelligence, &Status::intelligence, "INTELLIGENCE"},
};

const Attribute* findAttribute(int type) {
    return type >= HEALTH && type <= INTELLIGENCE ? &kAttributes[type - HEALTH] : nullptr;
}

}  // namespace

StatusType getValidStatusType(const Status& status) {
    for (const Attribute& attribute : kAttributes)
        if ((status.*attribute.isSet)()) return attribute.type;
    return INTELLIGENCE;
}

bool isStatusTypeValid(const Status& status, StatusType type) {
    const Attribute* const attribute = findAttribute(type);
    return attribute && (status.*attribute->isSet)();
}

int getStatusValue(const Status& status, StatusType type) {
    const Attribute* const attribute = findAttribute(type);
    return attribute ? (status.*attribute->value)() : 0;
}

std::string getStatusTitle(StatusType type) {
    const Attribute* const attribute = findAttribute(type);
    return attribute ? localizedString(attribute->title) : "";
}

}  // namespace qorv::utility
