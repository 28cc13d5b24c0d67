/*
 * Fills the panel that presents one hero of a formation. `onLayoutLoaded` must run first, because
 * it gives the icons the slot numbers from which they choose their placeholders. `showHero` then
 * takes a `HeroLoadout` and passes its entries to the icons by position, so the arrays here and in
 * the loadout must keep the same order. Names, pictures and quality come from the game's tables,
 * while levels and activation come from the hero's and items' own records.
 */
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
    // Must precede `setEquipment`, which uses the number to find the placeholder. The initial 0
    // would give index -1.
    slot_ = category;
    initWidget(itemIcon_);
    setEquipment(nullptr);
}

void EquipmentIcon::setEquipment(const schema::Equipment* equipment) {
    constexpr const char* kEmptySlotTimelines[] = {"empty_weapon", "empty_armor", "empty_accessory"};
    // An item that the tables don't contain is treated like an empty slot. A non-null row also
    // implies that `equipment` is non-null, so the code below can dereference it.
    const auto row = equipment ? equipmentInfoForEquipmentProtobuf(*equipment) : nullptr;
    // Category 2 gives index 1, "empty_armor".
    if (!row) return playTimeline(kEmptySlotTimelines[slot_ - 1]);  // slot numbers start at 1
    playTimeline("equipment");
    constexpr unsigned kSmallPicture = 0;
    itemIcon_->setIcon(equipmentAvatarForAvatarId(row->avatar_class_id(), kSmallPicture));
    itemIcon_->setName(row->name());
    itemIcon_->setQuality(row->quality());
    itemIcon_->setRating(equipment->refine_level());
    // A suit ID of 0 means that the item belongs to no suit, so its icon is hidden.
    itemIcon_->showSuitIcon(row->suit_class_id() != 0);
    itemIcon_->setSuitIcon(equipment->is_suit_active() ? control::SuitIcon::kComplete : control::SuitIcon::kNormal);
}

void SkillIcon::onLayoutLoaded(int slot) {
    // Must be set before `setSkill(nullptr)`, which compares it with `kSuitSlot`.
    slot_ = slot;
    initWidget(itemIcon_);
    // Hide the item icon's stars and suit icon, which only equipment uses in this view.
    itemIcon_->setRating(0);
    itemIcon_->showSuitIcon(false);
    setSkill(nullptr);
}

void SkillIcon::setSkill(const schema::Skill* skill) {
    // As with equipment, a skill without a table row leaves the slot looking empty.
    const auto row = skill ? skillInfoForSkillProtobuf(*skill) : nullptr;
    if (!row) return playTimeline(slot_ == kSuitSlot ? "empty_suit" : "empty_skill");  // a suit is an equipment set
    playTimeline("skill");
    constexpr unsigned kSmallPicture = 0;
    itemIcon_->setIcon(skillAvatarForAvatarId(row->avatar_class_id(), kSmallPicture));
    itemIcon_->setName(row->name());
    itemIcon_->setQuality(row->quality());
}

// --- Hero

std::array<EquipmentIcon*, 3> HeroDetailPanel::equipmentIcons() const {
    return {weaponIcon_.get(), armorIcon_.get(), accessoryIcon_.get()};
}

std::array<SkillIcon*, 4> HeroDetailPanel::skillIcons() const {
    // Must follow the order of `SkillSlot`, because `onLayoutLoaded` numbers the icons by counting
    // up from `kTalentSlot`, and `showHero` reads the loadout's skills by the same positions.
    return {talentSkillIcon_.get(), secondSkillIcon_.get(), thirdSkillIcon_.get(), suitSkillIcon_.get()};
}

void HeroDetailPanel::onLayoutLoaded() {
    initHeading();
    constexpr int kWeaponCategory = 1;  // followed by 2 (armour) and 3 (accessory)
    // The icons get their numbers from the panel, because an icon can't tell by itself which slot
    // it represents.
    for (int category = kWeaponCategory; EquipmentIcon* const icon : equipmentIcons()) icon->onLayoutLoaded(category++);
    for (int slot = kTalentSlot; SkillIcon* const icon : skillIcons()) icon->onLayoutLoaded(slot++);
}

void HeroDetailPanel::showHero(const HeroLoadout& loadout) {
    // `loadout.hero` must not be null. The equipment and skill entries can be.
    const schema::Hero& hero = *loadout.hero;
    const auto existingRow = heroInfoForHeroProtobuf(hero);
    // If the game's tables don't contain the hero, use an empty row, which clears the previous hero's picture and name.
    const schema::Hero_Information& row = existingRow ? *existingRow : schema::Hero_Information::default_instance();
    showHeading(row, asset_mgr::HeroAvatar::kInformation);
    showLevelAndStars(hero.level(), hero.surmount_level());
    showAttributes(hero.status());
    // Null entries are passed on too, so that slots which were filled for the previous hero become
    // empty again.
    for (std::size_t i = 0; EquipmentIcon* const icon : equipmentIcons()) icon->setEquipment(loadout.equipment[i++]);
    for (std::size_t i = 0; SkillIcon* const icon : skillIcons()) icon->setSkill(loadout.skills[i++]);
    showTalents(hero, row);
}

void HeroDetailPanel::showTalents(const schema::Hero& hero, const schema::Hero_Information& row) {
    int index = 0;  // index in the hero's list of talents, which the tables call affections
    for (control::TalentLabel* const label : {talentLabel1_.get(), talentLabel2_.get(), talentLabel3_.get(),
                                              talentLabel4_.get(), talentLabel5_.get(), talentLabel6_.get()}) {
        // 0 stands for "no talent". If the row lists 4 talents, labels 5 and 6 get 0 and are
        // cleared instead of keeping the previous hero's text. Talents after the sixth aren't
        // shown.
        const std::uint32_t talentId = index < row.affection_id_size() ? row.affection_id(index) : 0;
        const auto talentRow =
            talentId != 0 ? asset_mgr::HeroAffections::instance()->informationForClassId(talentId) : nullptr;
        label->setText(talentRow ? talentRow->name() : "");
        // A talent without a table row is never marked as activated, since its label has no text.
        label->setActivated(talentRow && isAffectionActivated(hero, talentId));
        ++index;
    }
}

}  // namespace qorv::scene::team
