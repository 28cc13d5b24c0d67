// Game-data table of skills.
#pragma once
#include "asset_mgr/Table.h"

namespace qorv::pb::entity::game::user_data {
class Skill_Information;
}

namespace qorv::asset_mgr {

class SkillInfoManager : public Table<SkillInfoManager> {
public:
    using Information = pb::entity::game::user_data::Skill_Information;
    static constexpr auto kPath = "%s/information/skill/all_skills.bin";

    // Returns null and logs a warning if no skill has this class ID.
    std::shared_ptr<const Information> informationForClassId(std::uint32_t classId) const;
    std::vector<std::shared_ptr<const Information>> allInformation() const { return skills_.all(); }
    bool load(const std::string& path);

private:
    // Filled by `load` from the parsed file and keyed by `skill_class_id`. Single lookups and
    // `allInformation` both read from it.
    SortedRecords<Information> skills_;
};

}  // namespace qorv::asset_mgr
