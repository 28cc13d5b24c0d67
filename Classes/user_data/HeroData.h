// The player's heroes and hero souls.
#pragma once
#include <array>
#include <optional>

#include "Entity/Game/UserData/Hero.pb.h"
#include "Entity/Game/UserData/HeroSoul.pb.h"
#include "asset_mgr/Avatars.h"
#include "user_data/Record.h"

namespace qorv::pb::entity::game::common {
class Diff_HeroUpdateDiff;
}

namespace qorv {

/// The four skill slots of a hero. The talent slot and the suit slot contain hidden skills, the other slots contain
/// skills that the player has acquired.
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
    /// Returns the hero's level after gaining this experience. It can't exceed the player's level.
    std::uint32_t levelForExperienceGained(std::uint64_t gain) const;
    bool maxLevelReached() const;
    bool maxSurmountLevelReached() const;
    std::uint32_t soulRequiredForSurmount() const;

    // Skills and equipment.
    bool isAffectionActivated(std::uint32_t affectionId) const;
    std::uint32_t talentSkillClassId() const;
    std::shared_ptr<SkillData> hiddenSkillForId(std::uint32_t skillId) const;
    std::shared_ptr<SkillData> acquiredSkillForId(std::uint32_t skillId) const;
    std::shared_ptr<SkillData> skillForSlot(SkillSlot slot) const;
    /// Returns whether the hero can equip the skill in this slot. Skills that other heroes have equipped are allowed.
    /// Skills of a class that this hero already has in another slot are not.
    bool canSkillEquipForSlot(const std::shared_ptr<SkillData>& skill, SkillSlot slot) const;
    RecordList<SkillData> availableSkillsForSlot(SkillSlot slot) const;
    std::shared_ptr<EquipmentData> equipmentForId(std::uint32_t equipmentId) const;
    std::shared_ptr<EquipmentData> equipmentWithCategory(int category) const;

    asset_mgr::AvatarWithScaling avatar(unsigned category) const;

    /// Updates the hero with a complete message from the server. The hero's id and class don't change.
    void updateWithHero(const schema::Hero& hero);
    /// Updates some of the hero's values. The message contains differences for the attributes, and new values for
    /// everything else.
    void updateWithUpdateDiff(const pb::entity::game::common::Diff_HeroUpdateDiff& diff);

private:
    /// Returns the classes of the skills in the hero's other slots: a hero can't have two skills of the same class.
    std::vector<std::uint32_t> skillClassesBeside(SkillSlot slot) const;
    bool isNewTo(const SkillData& skill, const std::vector<std::uint32_t>& known) const;
    /// Attributes are stored as unsigned values, but the server's changes can add up to a negative value. For each
    /// attribute, this is the difference between their sum and the stored value. It is needed to apply the next change
    /// correctly.
    std::array<std::int64_t, 8> excess_{};
};

class HeroSoulData : public Record<schema::HeroSoul, schema::Hero_Information> {
public:
    explicit HeroSoulData(const schema::HeroSoul& soul);
    std::uint32_t key() const { return message().hero_class_id(); }

    /// Returns the player's hero of this class, or null. Doesn't log a warning if there is none, because the player
    /// often has souls of heroes that aren't summoned yet.
    std::shared_ptr<HeroData> hero() const;
    std::uint32_t soulRequiredForSurmount() const;
    bool summonable() const;
    bool surmountable() const;
    asset_mgr::AvatarWithScaling avatar(unsigned category) const;
    void updateWithHeroSoul(const schema::HeroSoul& soul) { message() = soul; }
};

/// Returns the number of souls needed to surmount (upgrade) a hero of this quality, or 0 if the game's tables don't
/// contain it.
std::uint32_t soulsForSurmount(int quality);

}  // namespace user_data
}  // namespace qorv
