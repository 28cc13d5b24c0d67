#include "user_data/SkillData.h"

#include <cmath>

#include "asset_mgr/Avatars.h"
#include "asset_mgr/MiscConfig.h"
#include "asset_mgr/SkillInfoManager.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/protobuf_helper.h"
#include "utility/Localization.h"
#include "utility/Logger.h"

namespace qorv::user_data {
namespace {

using namespace pb::entity::common;

std::shared_ptr<const schema::Skill_Information> findInformation(std::uint32_t classId) {
    return asset_mgr::SkillInfoManager::instance()->informationForClassId(classId);
}

std::uint32_t animationIdOf(const schema::Skill_Information& information) {
    return information.animation_class_id() != 0 ? information.animation_class_id() : information.skill_class_id();
}

/// Returns the weight of a skill quality, which is used to calculate the upgrade probability. Returns 0 if the quality
/// is unknown.
float qualityWeight(int quality) {
    constexpr float kWeights[] = {0, 1, 3, 4, 5, 6};
    return quality >= 0 && quality < int(std::size(kWeights)) ? kWeights[quality] : 0;
}

}  // namespace

SkillData::SkillData(const schema::Skill& skill)
    : Record(skill, findInformation(skill.skill_class_id()), "skill data", skill.skill_class_id(),
             __PRETTY_FUNCTION__) {}

std::uint32_t SkillData::animationId() const { return animationIdOf(information()); }

int SkillData::modifierValueForStatusType(StatusType type) const {
    for (const auto& modifier : message().modifier())
        if (modifier.status_type() == type) return modifier.value_number();
    return 0;
}

std::string SkillData::effectDescription() const {
    const std::pair<const char*, std::string> values[] = {
        {"$1", std::to_string(message().expansion())},
        {"$2", std::to_string(modifierValueForStatusType(ATTACK))},
        {"$3", std::to_string(modifierValueForStatusType(DEFENSE))},
        {"$4", std::to_string(modifierValueForStatusType(SPEED))},
        {"$5", std::to_string(modifierValueForStatusType(MANA))},
        {"$6", std::to_string(modifierValueForStatusType(HEALTH))},
        {"$7", std::to_string(modifierValueForStatusType(INTELLIGENCE))},
    };
    std::string text = information().effect_desc_template();
    for (const auto& [placeholder, value] : values)
        text = utility::replacePlaceholder(std::move(text), placeholder, value);
    return text;
}

std::string descriptionOfNewSkill(const schema::Skill_Information& row) {
    schema::Skill skill;
    skill.set_skill_class_id(row.skill_class_id());
    skill.set_expansion(row.expansion());
    *skill.mutable_modifier() = row.initial_modifier();
    return SkillData(skill).effectDescription();
}

std::uint32_t SkillData::coinRequirementForUpgrade() const {
    constexpr float kBasePrice = 500;
    const std::uint32_t nextLevel = message().level() + 1;
    return std::uint32_t(float(nextLevel) * float(information().quality()) * kBasePrice);
}

bool SkillData::haveEnoughCoinForUpgrade() const {
    return PlayerData::instance().itemQuantityForClassId(kCoin) >= coinRequirementForUpgrade();
}

float SkillData::upgradeProbability(const RecordList<SkillData>& materials) const {
    constexpr float kMinPercent = 3, kMaxPercent = 60;
    constexpr float kCountFactors[] = {0, 0.6f, 0.7f, 0.8f, 0.9f, 1.0f, 1.1f};  // indexed by the number of materials

    const int quality = information().quality();
    const std::uint32_t level = message().level();
    if (qualityWeight(quality) == 0) {
        LOG_INFO("Invalid quality %d", quality);
        LOG_FAILED_ASSERTION();
        return kMinPercent;
    }
    if (level < 1 || level > 10) {
        LOG_INFO("Invalid level %u", level);
        LOG_FAILED_ASSERTION();
    }
    float materialWeight = 0;
    for (const auto& material : materials)
        materialWeight += float(material->message().level()) * qualityWeight(material->information().quality());
    // To keep the same chance of success, the total weight of the materials must double with each level of the skill.
    const int earlierUpgrades = int(std::clamp(level, 1u, 10u)) - 1;
    const float requiredWeight = qualityWeight(quality) * std::ldexp(1.0f, earlierUpgrades);
    const float countFactor = kCountFactors[std::min(materials.size(), std::size(kCountFactors) - 1)];
    const float percent = materialWeight / requiredWeight * 100 * countFactor;
    return std::clamp(percent, kMinPercent, kMaxPercent);
}

bool SkillData::canSkillUseForUpgradeMaterial(const std::shared_ptr<SkillData>& candidate,
                                              const RecordList<SkillData>& selectedSkills) const {
    if (!candidate || candidate->key() == key()) return false;
    const bool mustHaveSameClass = asset_mgr::MiscConfig::instance()->isLimitSkillUpgradeMaterialType();
    const bool hasSameClass = candidate->message().skill_class_id() == message().skill_class_id();
    if (mustHaveSameClass && !hasSameClass) return false;
    if (candidate->heroEquipped()) return false;
    const bool isSelected = std::find(selectedSkills.begin(), selectedSkills.end(), candidate) != selectedSkills.end();
    return !isSelected;
}

RecordList<SkillData> SkillData::availableSkillsForUpgradeMaterial(const RecordList<SkillData>& selectedSkills) const {
    RecordList<SkillData> availableSkills;
    for (const auto& skill : PlayerData::instance().acquiredSkills())
        if (canSkillUseForUpgradeMaterial(skill, selectedSkills)) availableSkills.push_back(skill);
    return availableSkills;
}

std::shared_ptr<HeroData> SkillData::heroEquipped() const {
    return PlayerData::instance().formation().heroForSkillId(key());
}

engine::SpriteFrame* SkillData::avatar(unsigned category) const {
    return protobuf_helper::skillAvatarForAvatarId(information().avatar_class_id(), category);
}

SkillFragmentData::SkillFragmentData(const schema::SkillFragment& fragment)
    : Record(fragment, findInformation(fragment.skill_class_id()), "skill fragment", fragment.skill_class_id(),
             __PRETTY_FUNCTION__) {}

SkillFragmentData::SkillFragmentData(std::uint32_t skillClassId, std::uint32_t quantity, std::uint32_t section)
    : SkillFragmentData([&] {
          schema::SkillFragment fragment;
          fragment.set_skill_class_id(skillClassId);
          fragment.set_quantity(quantity);
          fragment.set_section(section);
          return fragment;
      }()) {}

std::uint32_t SkillFragmentData::animationId() const { return animationIdOf(information()); }

engine::SpriteFrame* SkillFragmentData::avatar(unsigned category) const {
    return protobuf_helper::skillAvatarForAvatarId(information().avatar_class_id(), category);
}

}  // namespace qorv::user_data
