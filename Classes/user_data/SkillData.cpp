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

std::shared_ptr<const schema::Skill_Information> informationFor(std::uint32_t classId) {
    return asset_mgr::SkillInfoManager::instance()->informationForClassId(classId);
}

std::uint32_t animationOf(const schema::Skill_Information& information) {
    return information.animation_class_id() != 0 ? information.animation_class_id() : information.skill_class_id();
}

/// Returns the weight of a skill quality, which is used to calculate the upgrade probability. Returns 0 if the quality
/// is unknown.
float weight(int quality) {
    constexpr float kWeights[] = {0, 1, 3, 4, 5, 6};
    return quality >= 0 && quality < int(std::size(kWeights)) ? kWeights[quality] : 0;
}

}  // namespace

SkillData::SkillData(const schema::Skill& skill)
    : Record(skill, informationFor(skill.skill_class_id()), "skill data", skill.skill_class_id(), __PRETTY_FUNCTION__) {
}

std::uint32_t SkillData::animationId() const { return animationOf(information()); }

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
    for (const auto& [mark, value] : values) text = utility::replacePlaceholder(std::move(text), mark, value);
    return text;
}

std::string effectOfNewSkill(const schema::Skill_Information& row) {
    schema::Skill skill;
    skill.set_skill_class_id(row.skill_class_id());
    skill.set_expansion(row.expansion());
    *skill.mutable_modifier() = row.initial_modifier();
    return SkillData(skill).effectDescription();
}

std::uint32_t SkillData::coinRequirementForUpgrade() const {
    return std::uint32_t(float(message().level() + 1) * float(information().quality()) * 500.0f);
}

bool SkillData::haveEnoughCoinForUpgrade() const {
    return PlayerData::instance().itemQuantityForClassId(kCoin) >= coinRequirementForUpgrade();
}

float SkillData::upgradeProbability(const RecordList<SkillData>& materials) const {
    constexpr float kLowest = 3, kHighest = 60;
    constexpr float kFactors[] = {0, 0.6f, 0.7f, 0.8f, 0.9f, 1.0f, 1.1f};  // indexed by the number of materials

    const int quality = information().quality();
    const std::uint32_t level = message().level();
    if (weight(quality) == 0) {
        LOG_INFO("Invalid quality %d", quality);
        ASSERTION_LINE();
        return kLowest;
    }
    if (level < 1 || level > 10) {
        LOG_INFO("Invalid level %u", level);
        ASSERTION_LINE();
    }
    float sum = 0;
    for (const auto& material : materials)
        sum += float(material->message().level()) * weight(material->information().quality());
    const float needed = weight(quality) * std::ldexp(1.0f, int(std::clamp(level, 1u, 10u)) - 1);
    const float chance = sum / needed * 100 * kFactors[std::min(materials.size(), std::size(kFactors) - 1)];
    return std::clamp(chance, kLowest, kHighest);
}

bool SkillData::canSkillUseForUpgradeMaterial(const std::shared_ptr<SkillData>& candidate,
                                              const RecordList<SkillData>& selected) const {
    if (!candidate || candidate->key() == key()) return false;
    if (asset_mgr::MiscConfig::instance()->isLimitSkillUpgradeMaterialType() &&
        candidate->message().skill_class_id() != message().skill_class_id())
        return false;
    if (candidate->heroEquipped()) return false;
    return std::find(selected.begin(), selected.end(), candidate) == selected.end();
}

RecordList<SkillData> SkillData::availableSkillsForUpgradeMaterial(const RecordList<SkillData>& selected) const {
    RecordList<SkillData> result;
    for (const auto& skill : PlayerData::instance().acquiredSkills())
        if (canSkillUseForUpgradeMaterial(skill, selected)) result.push_back(skill);
    return result;
}

std::shared_ptr<HeroData> SkillData::heroEquipped() const {
    return PlayerData::instance().formation().heroForSkillId(key());
}

engine::SpriteFrame* SkillData::avatar(unsigned category) const {
    return protobuf_helper::skillAvatarForAvatarId(information().avatar_class_id(), category);
}

SkillFragmentData::SkillFragmentData(const schema::SkillFragment& fragment)
    : Record(fragment, informationFor(fragment.skill_class_id()), "skill fragment", fragment.skill_class_id(),
             __PRETTY_FUNCTION__) {}

SkillFragmentData::SkillFragmentData(std::uint32_t skillClassId, std::uint32_t quantity, std::uint32_t section)
    : SkillFragmentData([&] {
          schema::SkillFragment fragment;
          fragment.set_skill_class_id(skillClassId);
          fragment.set_quantity(quantity);
          fragment.set_section(section);
          return fragment;
      }()) {}

std::uint32_t SkillFragmentData::animationId() const { return animationOf(information()); }

engine::SpriteFrame* SkillFragmentData::avatar(unsigned category) const {
    return protobuf_helper::skillAvatarForAvatarId(information().avatar_class_id(), category);
}

}  // namespace qorv::user_data
