// The player's heroes and the souls of heroes.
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

/// The four skill places of a hero. The first and the last hold hidden skills.
enum SkillSlot : int { kTalentSlot = 1, kSecondSlot = 2, kThirdSlot = 3, kSuitSlot = 4 };

namespace user_data {

class EquipmentData;
class SkillData;
namespace schema = pb::entity::game::user_data;

class HeroData : public Record<schema::Hero, schema::Hero_Information> {
public:
    explicit HeroData(const schema::Hero& hero);
    std::uint32_t key() const { return message().hero_id(); }

    // Growing.
    std::uint64_t experienceForNextLevel() const;
    std::uint64_t totalExperience() const;
    /// The level that the hero has after gaining it, within the cap of the player's level.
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
    /// A skill that another hero wears may be chosen; one that this hero has already may not.
    bool canSkillEquipForSlot(const std::shared_ptr<SkillData>& skill, SkillSlot slot) const;
    RecordList<SkillData> availableSkillsForSlot(SkillSlot slot) const;
    std::shared_ptr<EquipmentData> equipmentForId(std::uint32_t equipmentId) const;
    std::shared_ptr<EquipmentData> equipmentWithCategory(int category) const;

    asset_mgr::AvatarWithScaling avatar(unsigned category) const;

    /// The server's word on the whole hero; his id and class stay.
    void updateWithHero(const schema::Hero& hero);
    /// The server's word on parts of him; attributes come as changes.
    void updateWithUpdateDiff(const pb::entity::game::common::Diff_HeroUpdateDiff& diff);

private:
    /// What he knows beside this slot's skill: he learns nothing twice.
    std::vector<std::uint32_t> skillClassesBeside(SkillSlot slot) const;
    bool isNewTo(const SkillData& skill, const std::vector<std::uint32_t>& known) const;
    /// How far the sum of an attribute's changes lies below 0: it shows 0, and the next change counts from there.
    std::array<std::int64_t, 8> excess_{};
};

class HeroSoulData : public Record<schema::HeroSoul, schema::Hero_Information> {
public:
    explicit HeroSoulData(const schema::HeroSoul& soul);
    std::uint32_t key() const { return message().hero_class_id(); }

    /// The player's hero of that class. Mostly there is none: no line in the log.
    std::shared_ptr<HeroData> hero() const;
    std::uint32_t soulRequiredForSurmount() const;
    bool summonable() const;
    bool surmountable() const;
    asset_mgr::AvatarWithScaling avatar(unsigned category) const;
    void updateWithHeroSoul(const schema::HeroSoul& soul) { message() = soul; }
};

/// Souls that a hero of this quality needs for his next surmounting; 0 when the tables do not tell.
std::uint32_t soulsForSurmount(int quality);

}  // namespace user_data
}  // namespace qorv
