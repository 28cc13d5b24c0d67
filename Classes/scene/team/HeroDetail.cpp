#include "scene/team/HeroDetail.h"

#include "Entity/Game/UserData/HeroAffection.pb.h"
#include "asset_mgr/HeroTables.h"
#include "user_data/HeroData.h"
#include "user_data/protobuf_helper.h"

namespace qorv::scene::team {

using namespace user_data::protobuf_helper;

LAYOUT_CLASS(EquipmentIcon, "equipment", "empty_weapon", "empty_armor", "empty_accessory");
LAYOUT_CLASS(SkillIcon, "skill", "empty_skill", "empty_suit");
LAYOUT_CLASS(HeroDetailPanel);

// --- Equipment and skills

void EquipmentIcon::onLayoutLoaded(int category) {
    place_ = category;
    initWidget(itemIcon_);
    setEquipment(nullptr);
}

void EquipmentIcon::setEquipment(const schema::Equipment* piece) {
    constexpr const char* kEmpty[] = {"empty_weapon", "empty_armor", "empty_accessory"};
    const auto row = piece ? equipmentInfoForEquipmentProtobuf(*piece) : nullptr;
    if (!row) return playTimeline(kEmpty[place_ - 1]);
    playTimeline("equipment");
    itemIcon_->setIcon(equipmentAvatarForAvatarId(row->avatar_class_id(), 0));
    itemIcon_->setName(row->name());
    itemIcon_->setQuality(row->quality());
    itemIcon_->setRating(piece->refine_level());
    itemIcon_->showSuitIcon(row->suit_class_id() != 0);
    itemIcon_->setSuitIcon(piece->is_suit_active() ? control::SuitIcon::kComplete : control::SuitIcon::kNormal);
}

void SkillIcon::onLayoutLoaded(int slot) {
    place_ = slot;
    initWidget(itemIcon_);
    itemIcon_->setRating(0);
    itemIcon_->showSuitIcon(false);
    setSkill(nullptr);
}

void SkillIcon::setSkill(const schema::Skill* skill) {
    const auto row = skill ? skillInfoForSkillProtobuf(*skill) : nullptr;
    if (!row) return playTimeline(place_ == kSuitSlot ? "empty_suit" : "empty_skill");
    playTimeline("skill");
    itemIcon_->setIcon(skillAvatarForAvatarId(row->avatar_class_id(), 0));
    itemIcon_->setName(row->name());
    itemIcon_->setQuality(row->quality());
}

// --- Hero

std::array<EquipmentIcon*, 3> HeroDetailPanel::equipmentIcons() const {
    return {weaponIcon_.get(), armorIcon_.get(), accessoryIcon_.get()};
}

std::array<SkillIcon*, 4> HeroDetailPanel::skillIcons() const {
    return {talentSkillIcon_.get(), secondSkillIcon_.get(), thirdSkillIcon_.get(), suitSkillIcon_.get()};
}

void HeroDetailPanel::onLayoutLoaded() {
    initHeading();
    for (int category = 1; EquipmentIcon* const icon : equipmentIcons()) icon->onLayoutLoaded(category++);
    for (int slot = kTalentSlot; SkillIcon* const icon : skillIcons()) icon->onLayoutLoaded(slot++);
}

void HeroDetailPanel::showHero(const ShownHero& shown) {
    const schema::Hero& hero = *shown.hero;
    const auto known = heroInfoForHeroProtobuf(hero);
    // If the game's tables don't contain the hero, use an empty row, to clear the picture and the name of the previous
    // hero.
    const schema::Hero_Information& row = known ? *known : schema::Hero_Information::default_instance();
    showHeading(row, asset_mgr::HeroAvatar::kInformation);
    showLevelAndStars(hero.level(), hero.surmount_level());
    showAttributes(hero.status());
    for (std::size_t at = 0; EquipmentIcon* const icon : equipmentIcons()) icon->setEquipment(shown.equipment[at++]);
    for (std::size_t at = 0; SkillIcon* const icon : skillIcons()) icon->setSkill(shown.skills[at++]);
    showTalents(hero, row);
}

void HeroDetailPanel::showTalents(const schema::Hero& hero, const schema::Hero_Information& row) {
    int at = 0;
    for (const auto* label :
         {&talentLabel1_, &talentLabel2_, &talentLabel3_, &talentLabel4_, &talentLabel5_, &talentLabel6_}) {
        const std::uint32_t id = at < row.affection_id_size() ? row.affection_id(at) : 0;
        const auto affection = id != 0 ? asset_mgr::HeroAffections::instance()->informationForClassId(id) : nullptr;
        (*label)->setText(affection ? affection->name() : "");
        (*label)->setActivated(affection && isAffectionActivated(hero, id));
        ++at;
    }
}

}  // namespace qorv::scene::team
