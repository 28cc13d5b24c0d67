// Fixture with a player who owns skills at different levels.
#pragma once
#include "heroes/Heroes.h"
#include "user_data/SkillData.h"

class WithSkills : public Heroes {
protected:
    static constexpr unsigned kHeavyBlow = 4006, kHoldTheLine = 4007, kThunderfall = 4008, kDaybreak = 4012;

    WithSkills() {
        changePlayer([this](sandbox::Player& player) {
            player.mutable_storage()->mutable_storage_skill()->clear_acquired_skills();
            for (const auto& [classId, level] : {std::pair{kHoldTheLine, 3u},
                                                 {kThunderfall, 10u},
                                                 {kHeavyBlow, 3u},
                                                 {kHeavyBlow, 1u},
                                                 {kDaybreak, 3u}}) {
                auto& skill = sandbox::giveSkill(player, *tables, classId);
                sandbox::setSkillLevel(skill, *tables, level);
                skillIds.push_back(skill.skill_id());
            }
        });
    }
    std::shared_ptr<qorv::user_data::SkillData> skill(unsigned index) const {
        const auto& player = qorv::user_data::PlayerData::instance();
        return player.skillForSkillId(player.acquiredSkills(), skillIds.at(index));
    }
    std::vector<unsigned> skillIds;
};
