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

/// Race of a hero, as numbered in the game's tables. 0 means all races.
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

/// The client's copy of everything that the player owns. All changes come from the server, except that the client also
/// regenerates energy and morale between responses. Records are shared pointers: a screen that holds a record sees its
/// changes, and can still use the record after `PlayerData` has removed it.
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

    // --- Loading, status and formation

    void setPlayer(const schema::Player& player);
    void updateWithStatus(const schema::Player_Status& changedValues);
    void reset();
    bool isLoaded() const { return loaded_; }
    const schema::Player_Status& status() const { return status_; }
    const std::string& pushId() const { return pushId_; }
    FormationData& formation() { return formation_; }
    const FormationData& formation() const { return formation_; }

    // --- Energy and morale, which regenerate over time

    const utility::AutoRecoverValue<std::uint32_t>& energy() const { return energy_; }
    const utility::AutoRecoverValue<std::uint32_t>& morale() const { return morale_; }
    /// Sets the value received from the server. `elapsedSeconds` is the time since the last point was regenerated.
    void setEnergy(std::uint32_t value, float elapsedSeconds);
    void setMorale(std::uint32_t value, float elapsedSeconds);
    void updateWithInfo(const schema::DataSyncPlayerInfo& info);
    void updateData(float seconds);

    // --- Heroes

    const RecordList<HeroData>& heroes() const { return heroes_; }
    const RecordList<HeroSoulData>& heroSouls() const { return heroSouls_; }
    HeroDataPtr heroForId(std::uint32_t heroId) const;
    HeroDataPtr heroForClassId(std::uint32_t classId) const;
    HeroSoulDataPtr heroSoulForClassId(std::uint32_t classId) const;
    RecordList<HeroData> heroesInIdle(HeroForce race) const;
    RecordList<HeroData> heroesWithPredicater(const std::function<bool(const HeroDataPtr&)>& predicate) const;
    /// Returns the heroes whose XP can be transferred to the target.
    RecordList<HeroData> heroesForInherit(const HeroDataPtr& target) const;
    bool haveHeroForInherit(const HeroDataPtr& target) const;
    /// Returns all heroes, starting with those in the formation.
    RecordList<HeroData> allHeroes() const;
    bool haveIdleHero() const;
    bool havaHeroForEmptySlot() const;
    bool heroAvatarUsed(std::uint32_t avatarClassId) const;
    bool haveSkillForHeroWithSlot(const HeroDataPtr& hero, SkillSlot slot) const;

    // --- Equipment (category 0 means all categories)

    EquipmentDataPtr equipmentForId(std::uint32_t equipmentId) const;
    EquipmentFragmentDataPtr equipmentFragmentForClassId(std::uint32_t classId) const;
    const RecordList<EquipmentFragmentData>& equipmentFragments() const { return equipmentFragments_; }
    std::uint32_t numberOfEquipments() const;
    std::uint32_t numberOfEquipmentsForClassId(std::uint32_t classId) const;
    bool haveEquipmentForCategory(int category) const;
    RecordList<EquipmentData> equipmentsForCategory(int category) const;
    /// Returns the equipment that isn't worn by any hero in the formation.
    RecordList<EquipmentData> idleEquipmentsForCategory(int category) const;

    // --- Skills

    const RecordList<SkillData>& acquiredSkills() const { return acquiredSkills_; }
    const RecordList<SkillData>& hiddenSkills() const { return hiddenSkills_; }
    SkillDataPtr skillForSkillId(const RecordList<SkillData>& list, std::uint32_t skillId) const;
    SkillFragmentDataPtr skillFragmentForClassId(std::uint32_t classId) const;
    const RecordList<SkillFragmentData>& skillFragments() const { return skillFragments_; }

    // --- Items and soul stars

    /// Returns the player's stack of an item. If the player has none, returns a new, empty stack, which isn't added to
    /// the player's items.
    ItemDataPtr itemForClassId(std::uint32_t classId) const;
    std::uint32_t itemQuantityForClassId(std::uint32_t classId) const;
    void setItemQuantityForClassId(std::uint32_t classId, std::uint32_t quantity);
    bool itemExists(std::uint32_t classId) const;
    /// Returns the items to list in the backpack, without empty stacks and hidden items.
    RecordList<ItemData> items() const;
    std::uint32_t amountForCurrencyType(int currency) const;
    std::uint32_t quantityWithTypeForClassId(int rewardType, std::uint32_t classId) const;
    SoulStarDataPtr soulStarForStatusType(pb::entity::common::StatusType type) const;
    /// Despite its name, returns all soul stars, not only the enabled ones.
    const RecordList<SoulStarData>& enabledSoulStars() const { return soulStars_; }

    // --- Changes sent by the server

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
    RecordList<HeroData> heroes_;                           // sorted by hero ID
    RecordList<HeroSoulData> heroSouls_;                    // sorted by hero class ID
    std::map<int, RecordList<EquipmentData>> equipments_;   // by category; each list is sorted by equipment ID
    RecordList<EquipmentFragmentData> equipmentFragments_;  // sorted by equipment class ID
    RecordList<SkillData> acquiredSkills_;                  // sorted by skill ID
    RecordList<SkillData> hiddenSkills_;
    RecordList<SkillFragmentData> skillFragments_;  // sorted by skill class ID
    RecordList<ItemData> items_;                    // sorted by item class ID
    RecordList<SoulStarData> soulStars_;            // sorted by the player level that unlocks them
    utility::TickConnection tickConnection_;
    utility::AutoRecoverValue<std::uint32_t> energy_;
    utility::AutoRecoverValue<std::uint32_t> morale_;
    std::string pushId_;
};

}  // namespace user_data
}  // namespace qorv
