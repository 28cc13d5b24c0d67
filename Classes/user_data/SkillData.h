// The player's skills, and fragments that can be assembled into new skills.
#pragma once
#include "Entity/Game/UserData/Skill.pb.h"
#include "Entity/Game/UserData/SkillFragment.pb.h"
#include "engine/Texture.h"
#include "user_data/Record.h"

namespace qorv::user_data {

class HeroData;
namespace schema = pb::entity::game::user_data;

inline constexpr unsigned kMaxSkillLevel = 10;

class SkillData : public Record<schema::Skill, schema::Skill_Information> {
public:
    explicit SkillData(const schema::Skill& skill);
    std::uint32_t key() const { return message().skill_id(); }

    std::uint32_t animationId() const;
    int modifierValueForStatusType(pb::entity::common::StatusType type) const;
    /// Returns the description from the game's tables, with this skill's values filled in.
    std::string effectDescription() const;

    // Upgrades, which consume other skills as materials.
    bool canUpgrade() const { return message().level() < kMaxSkillLevel; }
    std::uint32_t coinRequirementForUpgrade() const;
    bool haveEnoughCoinForUpgrade() const;
    /// Returns the chance of success in percent, from 3 to 60. `materials` are the skills to consume.
    float upgradeProbability(const RecordList<SkillData>& materials) const;
    bool canSkillUseForUpgradeMaterial(const std::shared_ptr<SkillData>& candidate,
                                       const RecordList<SkillData>& selectedSkills) const;
    RecordList<SkillData> availableSkillsForUpgradeMaterial(const RecordList<SkillData>& selectedSkills) const;

    /// Returns the hero in the formation who has equipped this skill, or null.
    std::shared_ptr<HeroData> heroEquipped() const;
    engine::SpriteFrame* avatar(unsigned category) const;
    void updateWithSkill(const schema::Skill& skill) { message() = skill; }
};

/// Returns the description of a newly acquired skill, with its initial values.
std::string descriptionOfNewSkill(const schema::Skill_Information& row);

class SkillFragmentData : public Record<schema::SkillFragment, schema::Skill_Information> {
public:
    explicit SkillFragmentData(const schema::SkillFragment& fragment);
    SkillFragmentData(std::uint32_t skillClassId, std::uint32_t quantity, std::uint32_t section);
    std::uint32_t key() const { return message().skill_class_id(); }

    bool canAssemble() const { return message().quantity() >= information().fragment_count(); }
    std::uint32_t sellingPrice() const { return information().fragment_sell_price(); }
    std::uint32_t animationId() const;
    engine::SpriteFrame* avatar(unsigned category) const;
};

}  // namespace qorv::user_data
