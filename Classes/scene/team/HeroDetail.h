// Views that show a hero in a formation, with the hero's equipment and skills. The formation preview uses them for
// other players. The formation scene extends them with buttons for the player's own heroes.
#pragma once
#include "control/HeroAttributes.h"
#include "control/HeroHeading.h"
#include "scene/team/HeroLoadout.h"

namespace qorv::scene::team {

/// Base class for the icons of equipment and skill slots. Shows the item or skill in the slot, or a placeholder if the
/// slot is empty.
template <class Self>
class SlotIcon : public LayoutWidget<Self> {
public:
    /// Called with the slot number when the player taps the icon. Only used for the player's own heroes.
    std::function<void(int slot)> clickCallback;

protected:
    static void bindItemIcon(Binding<Self>& binding) {
        binding.members({LAYOUT_MEMBER(itemIcon_)});
        binding.template widgetClasses<control::ItemIcon>();
    }
    Owned<control::ItemIcon> itemIcon_;
    int slot_ = 0;
};

/// Icon for an equipment slot. Slot 1 is for the weapon, 2 for the armour, and 3 for the accessory.
class EquipmentIcon : public SlotIcon<EquipmentIcon> {
public:
    static constexpr auto kClass = "scene::formation_preview::EquipmentIcon";
    static void bind(Binding<EquipmentIcon>& binding) { bindItemIcon(binding); }
    void onLayoutLoaded(int category);
    /// Shows the slot as empty if `equipment` is null.
    void setEquipment(const pb::entity::game::user_data::Equipment* equipment);
};

/// Icon for a skill slot. Slots are identified by their `SkillSlot` values.
class SkillIcon : public SlotIcon<SkillIcon> {
public:
    static constexpr auto kClass = "scene::formation_preview::SkillIcon";
    static void bind(Binding<SkillIcon>& binding) { bindItemIcon(binding); }
    void onLayoutLoaded(int slot);
    /// Shows the slot as empty if `skill` is null.
    void setSkill(const pb::entity::game::user_data::Skill* skill);
};

class HeroDetailPanel : public LayoutWidget<HeroDetailPanel>,
                        public control::HeroHeading,
                        public control::HeroAttributes {
public:
    static constexpr auto kClass = "scene::formation_preview::HeroDetailPanel";
    static void bind(Binding<HeroDetailPanel>& binding) {
        binding.members({LAYOUT_MEMBER(weaponIcon_), LAYOUT_MEMBER(armorIcon_), LAYOUT_MEMBER(accessoryIcon_),
                         LAYOUT_MEMBER(talentSkillIcon_), LAYOUT_MEMBER(secondSkillIcon_),
                         LAYOUT_MEMBER(thirdSkillIcon_), LAYOUT_MEMBER(suitSkillIcon_), LAYOUT_MEMBER(talentLabel1_),
                         LAYOUT_MEMBER(talentLabel2_), LAYOUT_MEMBER(talentLabel3_), LAYOUT_MEMBER(talentLabel4_),
                         LAYOUT_MEMBER(talentLabel5_), LAYOUT_MEMBER(talentLabel6_)});
        binding.widgetClasses<EquipmentIcon, SkillIcon, control::TalentLabel>();
        bindHeading(binding);
        bindAttributes(binding);
    }
    void onLayoutLoaded();
    void showHero(const HeroLoadout& loadout);

protected:
    std::array<EquipmentIcon*, 3> equipmentIcons() const;
    std::array<SkillIcon*, 4> skillIcons() const;

private:
    void showTalents(const pb::entity::game::user_data::Hero& hero,
                     const pb::entity::game::user_data::Hero_Information& row);

    Owned<EquipmentIcon> weaponIcon_, armorIcon_, accessoryIcon_;
    Owned<SkillIcon> talentSkillIcon_, secondSkillIcon_, thirdSkillIcon_, suitSkillIcon_;
    Owned<control::TalentLabel> talentLabel1_, talentLabel2_, talentLabel3_, talentLabel4_, talentLabel5_,
        talentLabel6_;
};

}  // namespace qorv::scene::team
