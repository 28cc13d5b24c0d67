#pragma once
#include <memory>

#include "control/DisplayData.h"
#include "control/Icons.h"
#include "control/NumberLabels.h"

namespace qorv::user_data {
class EquipmentData;
class EquipmentFragmentData;
class HeroData;
class HeroSoulData;
class ItemData;
class SkillData;
class SkillFragmentData;
}  // namespace qorv::user_data

namespace qorv::control {

/// Large card for anything that the player can own or win: a hero, soul, item, piece of equipment, skill or fragment.
class ItemCard : public LayoutWidget<ItemCard> {
public:
    enum Mode {
        kArmor,
        kEquipment,
        kSkill,
        kHero,
        kSoul,
        kItem,
        kEmpty,
        kArmorFragment,
        kEquipmentFragment,
        kSkillFragment,
    };
    static constexpr auto kClass = "control::ItemCard";
    static void bind(Binding<ItemCard>& binding);
    void onLayoutLoaded(bool mirrorsHeroes = false);

    void setMode(int mode);
    void setQuality(int quality);
    /// Shows or hides the "new" badge, which marks something that the player received for the first time.
    void setFirstMet(bool isNew);
    void setEmpty();

    // These functions show a row of the game's tables, identified by its class ID. If the tables don't contain the ID,
    // the card becomes empty.
    void setHero(std::uint32_t classId, unsigned surmountStars, unsigned level, bool isNew);
    void setHeroSoul(std::uint32_t heroClassId, unsigned count, bool isNew);
    void setItem(std::uint32_t classId, unsigned count, bool isNew);
    void setEquipment(std::uint32_t classId, unsigned level, unsigned refineStars, bool isNew);
    void setEquipmentFragment(std::uint32_t classId, unsigned count, bool isNew);
    void setSkill(std::uint32_t classId, unsigned level, bool isNew);
    void setSkillFragment(std::uint32_t classId, unsigned count, bool isNew);
    void setLooted(const pb::entity::common::Looted& looted);

    // These functions show one of the player's own heroes or items. If the pointer is null, they write a log message
    // and clear the card.
    void setHero(const std::shared_ptr<user_data::HeroData>& hero);
    void setHeroSoul(const std::shared_ptr<user_data::HeroSoulData>& soul, unsigned count);
    void setItem(const std::shared_ptr<user_data::ItemData>& item, unsigned count);
    void setEquipment(const std::shared_ptr<user_data::EquipmentData>& equipment);
    void setEquipmentFragment(const std::shared_ptr<user_data::EquipmentFragmentData>& fragment, unsigned count);
    void setSkill(const std::shared_ptr<user_data::SkillData>& skill);
    void setSkillFragment(const std::shared_ptr<user_data::SkillFragmentData>& fragment, unsigned count);

private:
    // If `information` is null, these functions clear the card and return false.
    bool setEquipmentInformation(
        const std::shared_ptr<const pb::entity::game::user_data::Equipment_Information>& information, bool isFragment);
    bool setSkillInformation(const std::shared_ptr<const pb::entity::game::user_data::Skill_Information>& information,
                             bool isFragment);
    /// Fills the widgets that several modes share. Each mode has a timeline that hides the widgets it doesn't need.
    void showDisplayData(Mode mode, const DisplayData& displayData);
    /// Returns the sprite that shows the picture in the given mode.
    engine::Sprite* pictureSpriteOf(Mode mode) const;
    void setCount(unsigned count);
    void setLevel(unsigned level, unsigned maximum);
    /// Returns true if `record` isn't null. Otherwise logs the error, clears the card and returns false.
    bool checkRecord(const void* record, const char* kind, const char* function);

    Owned<engine::Node> frame1_, frame2_, frame3_;
    Owned<engine::Sprite> equipmentIcon_, itemIcon_, armorIcon_, heroIcon_, soulIcon_, skillIcon_;
    Owned<engine::Node> newIcon_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<NameLabel> complexNameLabel_;
    Owned<engine::TextLabel> quantityLabel_;
    Owned<QualityIcon> qualityIcon_;
    Owned<SuitIcon> suitIcon_;
    Owned<LevelLabel> levelLabel_;
    Owned<StarRating> rating_;
    Owned<StarNumberRating> surmountRating_;
    int mode_ = 10;  // invalid, so that the first `setMode` call always takes effect
    int quality_ = 1;
};

}  // namespace qorv::control
