/*
 * Turns a class ID into a `Fighter` by reading either the monster table or the hero table. The ID
 * range alone decides which table is used, and an ID that is missing there isn't looked up in the
 * other one.
 */
#include "scene/battle/Fighter.h"

#include "Entity/Game/CampaignData/Monster.pb.h"
#include "Entity/Game/UserData/Hero.pb.h"
#include "asset_mgr/CampaignInfoManager.h"
#include "asset_mgr/HeroTables.h"

namespace qorv::scene::battle {

std::optional<Fighter> fighterForClassId(std::uint32_t classId) {
    // IDs from this value upwards belong to monsters: 60000 is looked up as a hero, 60001 as a
    // monster.
    constexpr std::uint32_t kFirstMonsterClassId = 60001;
    if (classId >= kFirstMonsterClassId) {
        const auto* const monster = asset_mgr::MonsterInfoManager::instance()->informationForClassId(classId);
        if (!monster) return std::nullopt;
        Fighter fighter;
        fighter.isMonster = true;
        fighter.name = monster->name();
        fighter.rank = monster->quality();  // the monster table's quality column contains the rank
        fighter.vocation = monster->vocation();
        fighter.avatarClassId = monster->avatar_class_id();
        return fighter;
    }
    const auto hero = asset_mgr::HeroInfoManager::instance()->informationForClassId(classId);
    if (!hero) return std::nullopt;
    // `isMonster` and `rank` keep their defaults for heroes, just as `title` and `quality` do for
    // monsters above.
    Fighter fighter;
    fighter.title = hero->title();
    fighter.name = hero->name();
    fighter.quality = hero->quality();
    fighter.vocation = hero->vocation();
    fighter.avatarClassId = hero->avatar_class_id();
    return fighter;
}

}  // namespace qorv::scene::battle
