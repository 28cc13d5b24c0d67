#include "user_data/FormationData.h"

#include "Entity/Game/Common/Diff.pb.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"

namespace qorv::user_data {
namespace {

constexpr std::uint32_t kEmptySlot = 0;  // stored in place of a hero ID

/// Returns the hero in the formation who has equipped this equipment or skill, or null if there is none. `getSlotId`
/// contains a getter for each slot to search, such as `Hero::equipped_weapon_id`. The ID 0 marks an empty slot, so the
/// function returns null for it.
template <class... Getters>
std::shared_ptr<HeroData> findWearer(const FormationData& formation, std::uint32_t equipmentOrSkillId,
                                     Getters... getSlotId) {
    if (equipmentOrSkillId == 0) return nullptr;
    for (const auto& hero : formation.heroes()) {
        const bool hasEquipped = (((hero->message().*getSlotId)() == equipmentOrSkillId) || ...);
        if (hasEquipped) return hero;
    }
    return nullptr;
}

}  // namespace

void FormationData::setHeroes(const google::protobuf::RepeatedPtrField<schema::Hero>& heroes) {
    for (const auto& newValues : heroes)
        if (const auto hero = PlayerData::instance().heroForId(newValues.hero_id())) hero->updateWithHero(newValues);
}

void FormationData::setFormation(const schema::Player_Formation& formation) {
    setQueue(formation.queue());
    setHeroes(formation.heroes());
}

void FormationData::updateWithDiff(const pb::entity::game::common::Diff_FormationDiff& diff) {
    setQueue(diff.player_formation().queue());
    if (diff.method() == pb::entity::game::common::Diff_FormationUpdateMethod_QUEUE_AND_HERO)
        setHeroes(diff.player_formation().heroes());
}

std::uint32_t FormationData::numberOfHeroes() const {
    const auto firstEmptySlot = std::find(queue_.begin(), queue_.end(), kEmptySlot);
    return std::uint32_t(firstEmptySlot - queue_.begin());  // heroes after the first empty slot don't fight
}

bool FormationData::haveEmptySlot() const {
    return std::find(queue_.begin(), queue_.end(), kEmptySlot) != queue_.end();
}

bool FormationData::exist(const std::shared_ptr<HeroData>& hero) const {
    return hero && hero->key() != kEmptySlot && std::find(queue_.begin(), queue_.end(), hero->key()) != queue_.end();
}

RecordList<HeroData> FormationData::heroes() const {
    RecordList<HeroData> heroes;
    for (std::uint32_t i = 0; i < numberOfHeroes(); ++i)
        if (auto hero = PlayerData::instance().heroForId(queue_[i])) heroes.push_back(std::move(hero));
    return heroes;
}

std::shared_ptr<HeroData> FormationData::heroForIndex(std::uint32_t index) const {
    return index < queue_.size() ? PlayerData::instance().heroForId(queue_[index]) : nullptr;
}

bool FormationData::heroAvatarUsed(std::uint32_t avatarClassId) const {
    const auto formationHeroes = heroes();
    return std::any_of(formationHeroes.begin(), formationHeroes.end(),
                       [&](const auto& hero) { return hero->information().avatar_class_id() == avatarClassId; });
}

std::shared_ptr<HeroData> FormationData::heroForEquipmentId(std::uint32_t equipmentId) const {
    return findWearer(*this, equipmentId, &schema::Hero::equipped_weapon_id, &schema::Hero::equipped_armor_id,
                      &schema::Hero::equipped_accessory_id);
}

std::shared_ptr<HeroData> FormationData::heroForSkillId(std::uint32_t skillId) const {
    return findWearer(*this, skillId, &schema::Hero::second_skill_id, &schema::Hero::third_skill_id);
}

}  // namespace qorv::user_data
