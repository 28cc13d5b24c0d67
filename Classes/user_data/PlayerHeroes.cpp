// Implements the `PlayerData` functions for heroes and hero souls.
#include "asset_mgr/HeroTables.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/SkillData.h"
#include "utility/Logger.h"

namespace qorv::user_data {
namespace {
constexpr HeroForce kAnyRace = 0;
}

PlayerData::HeroDataPtr PlayerData::heroForId(std::uint32_t heroId) const {
    if (heroId == 0) return nullptr;
    auto hero = records::find(heroes_, heroId);
    if (!hero) LOG_WARNING("can't find hero data for id:%u", heroId);
    return hero;
}

PlayerData::HeroDataPtr PlayerData::heroForClassId(std::uint32_t classId) const {
    for (const auto& hero : heroes_)
        if (hero->message().hero_class_id() == classId) return hero;
    LOG_WARNING("can't find hero data for class id:%u", classId);
    return nullptr;
}

PlayerData::HeroSoulDataPtr PlayerData::heroSoulForClassId(std::uint32_t classId) const {
    if (classId == 0) return nullptr;
    auto soul = records::find(heroSouls_, classId);
    if (!soul) LOG_WARNING("can't find hero soul data for id:%u", classId);
    return soul;
}

RecordList<HeroData> PlayerData::heroesWithPredicater(const std::function<bool(const HeroDataPtr&)>& predicate) const {
    RecordList<HeroData> matchingHeroes;
    std::copy_if(heroes_.begin(), heroes_.end(), std::back_inserter(matchingHeroes), predicate);
    return matchingHeroes;
}

RecordList<HeroData> PlayerData::heroesInIdle(HeroForce race) const {
    return heroesWithPredicater([&](const HeroDataPtr& hero) {
        return !formation_.exist(hero) && (race == kAnyRace || hero->information().race() == race);
    });
}

RecordList<HeroData> PlayerData::heroesForInherit(const HeroDataPtr& target) const {
    if (!target) {
        LOG_INFO("null target for inherit!");
        LOG_FAILED_ASSERTION();
        return {};
    }
    return heroesWithPredicater([&](const HeroDataPtr& hero) {
        return hero->key() != target->key() && !formation_.exist(hero) && hero->totalExperience() != 0;
    });
}

bool PlayerData::haveHeroForInherit(const HeroDataPtr& target) const { return !heroesForInherit(target).empty(); }

RecordList<HeroData> PlayerData::allHeroes() const {
    RecordList<HeroData> heroes = formation_.heroes();
    const RecordList<HeroData> idleHeroes = heroesInIdle(kAnyRace);
    heroes.insert(heroes.end(), idleHeroes.begin(), idleHeroes.end());
    return heroes;
}

bool PlayerData::haveIdleHero() const { return formation_.numberOfHeroes() < heroes_.size(); }
bool PlayerData::havaHeroForEmptySlot() const { return haveIdleHero() && formation_.haveEmptySlot(); }
bool PlayerData::heroAvatarUsed(std::uint32_t avatarClassId) const { return formation_.heroAvatarUsed(avatarClassId); }

bool PlayerData::haveSkillForHeroWithSlot(const HeroDataPtr& hero, SkillSlot slot) const {
    return hero && !hero->availableSkillsForSlot(slot).empty();
}

}  // namespace qorv::user_data
