// The hero attributes that training can change.
#pragma once
#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/UserData/Hero.pb.h"

namespace qorv::scene::train {

using HeroStatus = pb::entity::game::user_data::Hero_Status;

struct Attribute {
    pb::entity::common::StatusType type;
    std::uint32_t (HeroStatus::*getValue)() const;
    void (HeroStatus::*setValue)(std::uint32_t);
};
/// The attributes in the order of their types, which start at 1.
inline constexpr Attribute kAttributes[] = {
    {pb::entity::common::HEALTH, &HeroStatus::health, &HeroStatus::set_health},
    {pb::entity::common::MANA, &HeroStatus::mana, &HeroStatus::set_mana},
    {pb::entity::common::ATTACK, &HeroStatus::attack, &HeroStatus::set_attack},
    {pb::entity::common::DEFENSE, &HeroStatus::defense, &HeroStatus::set_defense},
    {pb::entity::common::SPEED, &HeroStatus::speed, &HeroStatus::set_speed},
    {pb::entity::common::INTELLIGENCE, &HeroStatus::intelligence, &HeroStatus::set_intelligence},
};
/// Returns the index of an attribute in `kAttributes`.
constexpr int attributeIndexOf(pb::entity::common::StatusType type) { return type - pb::entity::common::HEALTH; }

}  // namespace qorv::scene::train
