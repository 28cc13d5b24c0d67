// Game-data tables of heroes and affections. An affection is an attribute bonus that a hero receives when combined with
// specific other heroes, equipment or skills.
#pragma once
#include "asset_mgr/Table.h"

namespace qorv::pb::entity::game::user_data {
class HeroAffection_Affection;
class HeroAffection_Information;
class Hero_Information;
}  // namespace qorv::pb::entity::game::user_data

namespace qorv::asset_mgr {

class HeroInfoManager : public Table<HeroInfoManager> {
public:
    using Information = pb::entity::game::user_data::Hero_Information;
    static constexpr auto kPath = "%s/information/hero/all_heroes.bin";

    /// Returns null and logs a warning if there is no hero with this class ID.
    std::shared_ptr<const Information> informationForClassId(std::uint32_t classId) const;
    std::vector<std::shared_ptr<const Information>> allInformation() const { return heroes_.all(); }
    bool load(const std::string& path);

private:
    SortedRecords<Information> heroes_;
};

class HeroAffections : public Table<HeroAffections> {
public:
    using Information = pb::entity::game::user_data::HeroAffection_Information;
    using Affection = pb::entity::game::user_data::HeroAffection_Affection;
    static constexpr auto kPath = "%s/information/hero/all_affections.bin";

    std::shared_ptr<const Information> informationForClassId(std::uint32_t classId) const;
    /// Returns the bonus that an affection (a bond with other heroes, equipment or skills) grants to a hero class, or
    /// null if it grants none.
    const Affection* affectionForHeroClassId(const std::shared_ptr<const Information>& information,
                                             std::uint32_t heroClassId) const;
    bool load(const std::string& path);

private:
    SortedRecords<Information> affections_;
};

}  // namespace qorv::asset_mgr
