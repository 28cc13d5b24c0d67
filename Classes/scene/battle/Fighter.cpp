#include "scene/battle/Fighter.h"

#include "Entity/Game/CampaignData/Monster.pb.h"
#include "Entity/Game/UserData/Hero.pb.h"
#include "asset_mgr/CampaignInfoManager.h"
#include "asset_mgr/HeroTables.h"

namespace qorv::scene::battle {

std::optional<Fighter> fighterForClassId(std::uint32_t classId) {
    constexpr std::uint32_t kFirstMonster = 60001;
    if (classId >= kFirstMonster) {
        const auto* const monster = asset_mgr::MonsterInfoManager::instance()->informationForClassId(classId);
        if (!monster) return std::nullopt;
        return Fighter{
            true, "", monster->name(), 0, monster->quality(), monster->vocation(), monster->avatar_class_id()};
    }
    const auto hero = asset_mgr::HeroInfoManager::instance()->informationForClassId(classId);
    if (!hero) return std::nullopt;
    return Fighter{false, hero->title(), hero->name(), hero->quality(), 0, hero->vocation(), hero->avatar_class_id()};
}

}  // namespace qorv::scene::battle
