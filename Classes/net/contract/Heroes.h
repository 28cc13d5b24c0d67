// Server calls for heroes, skills and soul stars.
#pragma once
#include <cstdint>
#include <map>
#include <vector>

#include "net/Contract.h"

namespace qorv {
enum SkillSlot : int;
}
namespace qorv::pb::entity::common {
enum StatusType : int;
}  // namespace qorv::pb::entity::common
namespace qorv::pb::entity::game::server {
class BarPolicyOutputData;
}  // namespace qorv::pb::entity::game::server
namespace qorv::pb::entity::game::user_data {
class Hero;
class HeroDevelopOutputData;
class HeroDrawNewOutputData;
class HeroExpItemUseRecord;
class HeroInheritOutputData;
class HeroSurmountOutputData;
class SkillSynthesisOutputData;
class SkillUpgradeOutputData;
}  // namespace qorv::pb::entity::game::user_data

namespace qorv::net::remote_api::contract::game::user_data {

namespace entity = pb::entity::game::user_data;

/// Places a hero in a formation slot.
struct HeroSwitch : GameContract {
    HeroSwitch(Callback callback, std::uint32_t selectedHeroId, std::uint32_t slot);
};

/// Equips a piece of equipment, or removes it if `shouldUnequip` is true.
struct HeroEquip : GameContract {
    HeroEquip(Callback callback, std::uint32_t heroId, std::uint32_t equipmentId, bool shouldUnequip);
};

struct HeroInherit : GameContract {
    HeroInherit(Callback callback, std::uint32_t sourceHeroId, std::uint32_t destHeroId, std::uint32_t itemClassId);
    const entity::HeroInheritOutputData& result() const;
};

struct HeroSummon : GameContract {
    HeroSummon(Callback callback, std::uint32_t heroClassId);
    std::uint32_t summonedHeroId() const;
};

struct HeroSurmount : GameContract {
    HeroSurmount(Callback callback, std::uint32_t heroId);
    const entity::HeroSurmountOutputData& result() const;
};

/// Draws random heroes. `drawType` is a value of the enum `HeroDrawType`.
struct HeroDraw : GameContract {
    HeroDraw(Callback callback, int drawType);
    const entity::HeroDrawNewOutputData& result() const;
    const pb::entity::game::server::BarPolicyOutputData& barPolicyData() const;
};

struct DrawCardUse : GameContract {
    DrawCardUse(Callback callback, std::uint32_t cardClassId);
    const entity::HeroDrawNewOutputData& data() const;
};

/// Trains a hero. The response proposes new attribute values, which the player can accept with `HeroDevelopConfirm`.
/// `developType` is a value of the enum `DevelopType`.
struct HeroDevelop : GameContract {
    HeroDevelop(Callback callback, std::uint32_t heroId, int developType);
    const entity::HeroDevelopOutputData& result() const;
    bool requiresResponse() const override { return true; }  // without the response, the training result is lost
};

struct HeroDevelopConfirm : GameContract {
    HeroDevelopConfirm(Callback callback, std::uint32_t heroId,
                       const std::shared_ptr<const entity::HeroDevelopOutputData>& proposal);
    // The player can't accept the training result after logging in again, so keep retrying.
    bool requiresResponse() const override { return true; }
};

struct HeroExpItemUse : GameContract {
    HeroExpItemUse(Callback callback, const std::vector<entity::HeroExpItemUseRecord>& records);
};

struct HeroGet : GameQuery {
    HeroGet(Callback callback, std::uint32_t heroId);
    const entity::Hero& hero() const;
};

/// Equips a skill, or removes it if `shouldUnequip` is true. Only the second and third skill slots can be changed.
struct SkillEquip : GameContract {
    SkillEquip(Callback callback, std::uint32_t heroId, std::uint32_t skillId, SkillSlot slot, bool shouldUnequip);
};

struct SkillUpgrade : GameContract {
    SkillUpgrade(Callback callback, std::uint32_t skillId, const std::vector<std::uint32_t>& consumedSkillIds);
    const entity::SkillUpgradeOutputData& result() const;
};

struct SkillSynthesis : GameContract {
    SkillSynthesis(Callback callback, std::uint32_t skillClassId);
    const entity::SkillSynthesisOutputData& result() const;
};

/// Upgrades a soul star (an attribute bonus for all heroes in the formation) by sacrificing heroes and hero souls.
/// `heroes` maps hero IDs to hero class IDs, and `souls` maps hero class IDs to soul counts.
struct SoulStarUpgrade : GameContract {
    SoulStarUpgrade(Callback callback, pb::entity::common::StatusType soulType,
                    const std::map<std::uint32_t, std::uint32_t>& heroes,
                    const std::map<std::uint32_t, std::uint32_t>& souls);
};

}  // namespace qorv::net::remote_api::contract::game::user_data
