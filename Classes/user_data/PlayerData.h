// Everything that the player owns, as the server last told it.
#pragma once
#include <functional>
#include <map>

#include "Entity/Game/UserData/Player.pb.h"
#include "user_data/AutoRecoverValue.h"
#include "user_data/FormationData.h"
#include "user_data/ItemData.h"
#include "user_data/Record.h"
#include "utility/GlobalScheduler.h"
#include "utility/Singleton.h"

namespace qorv::pb::entity::game::common {
class Diff_EquipFragmentDiff;
class Diff_EquipmentDiff;
class Diff_HeroDiff;
class Diff_HeroSoulDiff;
class Diff_HeroUpdateDiff;
class Diff_MiscDiff;
class Diff_SkillDiff;
class Diff_SkillFragmentDiff;
class Diff_SoulStarDiff;
}  // namespace qorv::pb::entity::game::common

namespace qorv {

/// A hero's people, as the tables number them; 0 stands for any.
using HeroForce = std::uint32_t;
enum SkillSlot : int;

namespace user_data {

namespace diff = pb::entity::game::common;
class EquipmentData;
class EquipmentFragmentData;
class HeroData;
class HeroSoulData;
class SkillData;
class SkillFragmentData;

/// The client's copy of the player. The server decides every value; only energy and morale recover by themselves
/// between its answers. Records are shared: a screen that keeps one sees its changes, and keeps a removed one alive.
class PlayerData : public utility::Singleton<PlayerData> {
public:
    using HeroDataPtr = std::shared_ptr<HeroData>;
    using HeroSoulDataPtr = std::shared_ptr<HeroSoulData>;
    using EquipmentDataPtr = std::shared_ptr<EquipmentData>;
    using EquipmentFragmentDataPtr = std::shared_ptr<EquipmentFragmentData>;
    using SkillDataPtr = std::shared_ptr<SkillData>;
    using SkillFragmentDataPtr = std::shared_ptr<SkillFragmentData>;
    using SoulStarDataPtr = std::shared_ptr<SoulStarData>;
    using ItemDataPtr = std::shared_ptr<ItemData>;

    PlayerData();
    virtual ~PlayerData();

    // --- The whole player

    void setPlayer(const schema::Player& player);
    void updateWithStatus(const schema::Player_Status& partial);
    void reset();
    bool isLoaded() const { return loaded_; }
    const schema::Player_Status& status() const { return status_; }
    const std::string& pushId() const { return pushId_; }
    FormationData& formation() { return formation_; }
    const FormationData& formation() const { return formation_; }

    // --- Energy and morale, which recover with time

    const utility::AutoRecoverValue<std::uint32_t>& energy() const { return energy_; }
    const utility::AutoRecoverValue<std::uint32_t>& morale() const { return morale_; }
    /// The server's word of now, with the seconds that the next point has waited already.
    void setEnergy(std::uint32_t value, float elapsed);
    void setMorale(std::uint32_t value, float elapsed);
    void updateWithInfo(const schema::DataSyncPlayerInfo& info);
    void updateData(float seconds);

    // --- Heroes

    const RecordList<HeroData>& heroes() const { return heroes_; }
    const RecordList<HeroSoulData>& heroSouls() const { return heroSouls_; }
    HeroDataPtr heroForId(std::uint32_t heroId) const;
    HeroDataPtr heroForClassId(std::uint32_t classId) const;
    HeroSoulDataPtr heroSoulForClassId(std::uint32_t classId) const;
    RecordList<HeroData> heroesInIdle(HeroForce force) const;
    RecordList<HeroData> heroesWithPredicater(const std::function<bool(const HeroDataPtr&)>& predicate) const;
    /// Those that can give their experience to the target.
    RecordList<HeroData> heroesForInherit(const HeroDataPtr& target) const;
    bool haveHeroForInherit(const HeroDataPtr& target) const;
    /// The formation first.
    RecordList<HeroData> allHeroes() const;
    bool haveIdleHero() const;
    bool havaHeroForEmptySlot() const;
    bool heroAvatarUsed(std::uint32_t avatarClassId) const;
    bool haveSkillForHeroWithSlot(const HeroDataPtr& hero, SkillSlot slot) const;

    // --- Equipment. Category 0 stands for all.

    EquipmentDataPtr equipmentForId(std::uint32_t equipmentId) const;
    EquipmentFragmentDataPtr equipmentFragmentForClassId(std::uint32_t classId) const;
    const RecordList<EquipmentFragmentData>& equipmentFragments() const { return equipmentFragments_; }
    std::uint32_t numberOfEquipments() const;
    std::uint32_t numberOfEquipmentsForClassId(std::uint32_t classId) const;
    bool haveEquipmentForCategory(int category) const;
    RecordList<EquipmentData> equipmentsForCategory(int category) const;
    /// Those that nobody in the formation wears.
    RecordList<EquipmentData> idleEquipmentsForCategory(int category) const;

    // --- Skills

    const RecordList<SkillData>& acquiredSkills() const { return acquiredSkills_; }
    const RecordList<SkillData>& hiddenSkills() const { return hiddenSkills_; }
    SkillDataPtr skillForSkillId(const RecordList<SkillData>& list, std::uint32_t skillId) const;
    SkillFragmentDataPtr skillFragmentForClassId(std::uint32_t classId) const;
    const RecordList<SkillFragmentData>& skillFragments() const { return skillFragments_; }

    // --- Items and soul stars

    /// An empty stack, which is not the player's, when he has none.
    ItemDataPtr itemForClassId(std::uint32_t classId) const;
    std::uint32_t itemQuantityForClassId(std::uint32_t classId) const;
    void setItemQuantityForClassId(std::uint32_t classId, std::uint32_t quantity);
    bool itemExists(std::uint32_t classId) const;
    /// What the backpack shows.
    RecordList<ItemData> items() const;
    std::uint32_t amountForCurrencyType(int currency) const;
    std::uint32_t quantityWithTypeForClassId(int lootedType, std::uint32_t classId) const;
    SoulStarDataPtr soulStarForStatusType(pb::entity::common::StatusType type) const;
    /// All of them, the closed ones too.
    const RecordList<SoulStarData>& enabledSoulStars() const { return soulStars_; }

    // --- What the server tells of changes

    void updateHeroWithDiff(const diff::Diff_HeroDiff& diff);
    void updateHeroWithUpdateDiff(const diff::Diff_HeroUpdateDiff& diff);
    void updateHeroSoulWithDiff(const diff::Diff_HeroSoulDiff& diff);
    void updateEquipmentWithDiff(const diff::Diff_EquipmentDiff& diff);
    void updateEquipmentFragmentWithDiff(const diff::Diff_EquipFragmentDiff& diff);
    void updateAcquiredSkillWithDiff(const diff::Diff_SkillDiff& diff);
    void updateHiddenSkillWithDiff(const diff::Diff_SkillDiff& diff);
    void updateSkillFragmentWithDiff(const diff::Diff_SkillFragmentDiff& diff);
    void updateItemWithDiff(const diff::Diff_MiscDiff& diff);
    void updateSoulStarWithDiff(const diff::Diff_SoulStarDiff& diff);

private:
    void insertEquipment(EquipmentDataPtr equipment);
    void updateSkillWithDiff(RecordList<SkillData>& list, const diff::Diff_SkillDiff& diff);
    void setStorage(const schema::Storage& storage);

    bool loaded_ = false;
    schema::Player_Status status_;
    FormationData formation_;
    RecordList<HeroData> heroes_;                           // by hero id
    RecordList<HeroSoulData> heroSouls_;                    // by hero class
    std::map<int, RecordList<EquipmentData>> equipments_;   // by category, then by equipment id
    RecordList<EquipmentFragmentData> equipmentFragments_;  // by equipment class
    RecordList<SkillData> acquiredSkills_;                  // by skill id
    RecordList<SkillData> hiddenSkills_;
    RecordList<SkillFragmentData> skillFragments_;  // by skill class
    RecordList<ItemData> items_;                    // by item class
    RecordList<SoulStarData> soulStars_;            // by the level that opens them
    utility::TickConnection tickConnection_;
    utility::AutoRecoverValue<std::uint32_t> energy_;
    utility::AutoRecoverValue<std::uint32_t> morale_;
    std::string pushId_;
};

}  // namespace user_data
}  // namespace qorv
