// The player's heroes and hero souls. With enough souls of a hero, the player can summon or ascend this hero.
#pragma once
#include <array>
#include <optional>

#include "Entity/Game/UserData/Hero.pb.h"
#include "Entity/Game/UserData/HeroSoul.pb.h"
#include "asset_mgr/Avatars.h"
#include "user_data/Record.h"

namespace qorv::pb::entity::common {
class HeroStatus;
}
namespace qorv::pb::entity::game::common {
class Diff_HeroUpdateDiff;
}

namespace qorv {

/// A hero's four skill slots. The talent slot and the suit slot contain hidden skills: the hero's talent, and the bonus
/// skill of a complete equipment set. The other slots contain skills that the player has acquired.
enum SkillSlot : int { kTalentSlot = 1, kSecondSlot = 2, kThirdSlot = 3, kSuitSlot = 4 };

namespace user_data {

class EquipmentData;
class SkillData;
namespace schema = pb::entity::game::user_data;

class HeroData : public Record<schema::Hero, schema::Hero_Information> {
public:
    explicit HeroData(const schema::Hero& hero);
    std::uint32_t key() const { return message().hero_id(); }

    // Experience and levels.
    std::uint64_t experienceForNextLevel() const;
    std::uint64_t totalExperience() const;
    /// Returns the level that the hero would reach by gaining this experience, capped at the player's level.
    std::uint32_t levelForExperienceGained(std::uint64_t experience) const;
    bool maxLevelReached() const;
    bool maxSurmountLevelReached() const;
    std::uint32_t soulRequiredForSurmount() const;

    // Skills and equipment.
    bool isAffectionActivated(std::uint32_t affectionId) const;
    std::uint32_t talentSkillClassId() const;
    std::shared_ptr<SkillData> hiddenSkillForId(std::uint32_t skillId) const;
    std::shared_ptr<SkillData> acquiredSkillForId(std::uint32_t skillId) const;
    std::shared_ptr<SkillData> skillForSlot(SkillSlot slot) const;
    /// Returns whether the hero can equip the skill in this slot. Returns false if the hero has already equipped the
    /// skill, or if the talent or the skill in the other slot has the same class. Skills that other heroes have
    /// equipped are allowed.
    bool canSkillEquipForSlot(const std::shared_ptr<SkillData>& skill, SkillSlot slot) const;
    RecordList<SkillData> availableSkillsForSlot(SkillSlot slot) const;
    std::shared_ptr<EquipmentData> equipmentForId(std::uint32_t equipmentId) const;
    std::shared_ptr<EquipmentData> equipmentWithCategory(int category) const;
    /// Returns whether the equipment is made for the hero's class (`vocation`) or for all classes.
    bool canEquip(const EquipmentData& equipment) const;

    asset_mgr::AvatarWithScaling avatar(unsigned category) const;

    /// Applies a complete update from the server, except for the hero's ID and class.
    void updateWithHero(const schema::Hero& newValues);
    /// Applies a partial update from the server: deltas for the attributes, the affections to add and remove, and new
    /// values for everything else.
    void updateWithUpdateDiff(const pb::entity::game::common::Diff_HeroUpdateDiff& diff);

private:
    /// Returns the class IDs of the hero's talent and of the acquired skill in the other slot. A hero can't have two
    /// skills of the same class.
    std::vector<std::uint32_t> skillClassIdsInOtherSlots(SkillSlot slot) const;
    /// Returns whether the hero can equip the skill: the hero hasn't equipped it yet, and the skill's class isn't in
    /// `classIdsInOtherSlots`.
    bool canEquip(const SkillData& skill, const std::vector<std::uint32_t>& classIdsInOtherSlots) const;
    void addToAttributes(const pb::entity::common::HeroStatus& changes);

    /// The part of each attribute that was cut off by clamping, to be added to the next delta. Attributes are unsigned,
    /// so they are clamped to 0 if the server's deltas add up to a negative value.
    std::array<std::int64_t, 8> attributeRemainders_{};
};

class HeroSoulData : public Record<schema::HeroSoul, schema::Hero_Information> {
public:
    explicit HeroSoulData(const schema::HeroSoul& soul);
    std::uint32_t key() const { return message().hero_class_id(); }

    /// Returns the hero that these souls belong to. If the player doesn't own this hero yet, returns null without
    /// logging a warning.
    std::shared_ptr<HeroData> hero() const;
    std::uint32_t soulRequiredForSurmount() const;
    bool summonable() const;
    bool surmountable() const;
    asset_mgr::AvatarWithScaling avatar(unsigned category) const;
    void updateWithHeroSoul(const schema::HeroSoul& soul) { message() = soul; }
};

/// Returns the number of souls needed to ascend (`surmount`) a hero of this quality, or 0 if the quality is unknown.
std::uint32_t soulsForSurmount(int quality);

}  // namespace user_data
}  // namespace qorv
