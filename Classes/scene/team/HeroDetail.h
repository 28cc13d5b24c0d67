// Views that show a hero in a formation, with the hero's equipment and skills. The formation preview uses them for
// other players. The formation scene extends them with buttons for the player's own heroes.
#pragma once
#include "control/HeroAttributes.h"
#include "control/HeroHeading.h"
#include "scene/team/ShownHero.h"

namespace qorv::scene::team {

/// Base class of the icons for equipment and skill slots. An icon shows the content of its slot, or that the slot is
/// empty.
template <class Self>
class SlotIcon : public LayoutWidget<Self> {
public:
    /// Called with the slot number when the player taps the icon. Only used for the player's own heroes.
    std::function<void(int place)> clickCallback;

protected:
    static void bindItem(Binding<Self>& b) {
        b.members({{"itemIcon_", &SlotIcon::itemIcon_}});
        b.template embeds<control::ItemIcon>();
    }
    Owned<control::ItemIcon> itemIcon_;
    int place_ = 0;
};

/// Icon for an equipment slot: 1 is the weapon, 2 the armour, and 3 the accessory.
class EquipmentIcon : public SlotIcon<EquipmentIcon> {
public:
    static constexpr auto kClass = "scene::formation_preview::EquipmentIcon";
    static void bind(Binding<EquipmentIcon>& b) { bindItem(b); }
    void onLayoutLoaded(int category);
    void setEquipment(const pb::entity::game::user_data::Equipment* piece);
};

/// Icon for a skill slot. Slots are identified by their `SkillSlot` values.
class SkillIcon : public SlotIcon<SkillIcon> {
public:
    static constexpr auto kClass = "scene::formation_preview::SkillIcon";
    static void bind(Binding<SkillIcon>& b) { bindItem(b); }
    void onLayoutLoaded(int slot);
    void setSkill(const pb::entity::game::user_data::Skill* skill);
};

class HeroDetailPanel : public LayoutWidget<HeroDetailPanel>,
                        public control::HeroHeading,
                        public control::HeroAttributes {
public:
    static constexpr auto kClass = "scene::formation_preview::HeroDetailPanel";
    static void bind(Binding<HeroDetailPanel>& b) {
        b.members({BOUND(weaponIcon_), BOUND(armorIcon_), BOUND(accessoryIcon_), BOUND(talentSkillIcon_),
                   BOUND(secondSkillIcon_), BOUND(thirdSkillIcon_), BOUND(suitSkillIcon_), BOUND(talentLabel1_),
                   BOUND(talentLabel2_), BOUND(talentLabel3_), BOUND(talentLabel4_), BOUND(talentLabel5_),
                   BOUND(talentLabel6_)});
        b.embeds<EquipmentIcon, SkillIcon, control::TalentLabel>();
        bindHeading(b);
        bindAttributes(b);
    }
    void onLayoutLoaded();
    void showHero(const ShownHero& shown);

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
