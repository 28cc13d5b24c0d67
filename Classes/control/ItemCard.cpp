#include "control/ItemCard.h"

#include <algorithm>

#include "Entity/Common/CommonTypes.pb.h"
#include "asset_mgr/EquipmentInfoManager.h"
#include "asset_mgr/HeroTables.h"
#include "asset_mgr/ItemInfoManager.h"
#include "asset_mgr/MiscConfig.h"
#include "asset_mgr/SkillInfoManager.h"
#include "user_data/EquipmentData.h"
#include "user_data/HeroData.h"
#include "user_data/ItemData.h"
#include "user_data/SkillData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"
#include "utility/Logger.h"

namespace qorv::control {
namespace {

using namespace asset_mgr;

constexpr const char* kModes[] = {
    "armor",          "equipment",          "skill",         "hero", "soul", "item", "empty",
    "armor_fragment", "equipment_fragment", "skill_fragment"};
constexpr unsigned kLargeHeroPicture = HeroAvatar::kInformation;
constexpr unsigned kItemPicture = 0;   // picture variant for items
constexpr unsigned kLargePicture = 1;  // picture variant for equipment and skills
constexpr float kNameMargins = 18;     // total width of the margins on both sides of the name, in points
constexpr int kLowestQuality = 1;
constexpr unsigned kFirstLevel = 1;
constexpr unsigned kNoStars = 0;

// Arguments for `isNew` and `isFragment`
constexpr bool kNotNew = false;
constexpr bool kWholeItem = false;
constexpr bool kFragment = true;

}  // namespace

LAYOUT_CLASS(ItemCard, kModes);

void ItemCard::bind(Binding<ItemCard>& binding) {
    binding
        .members({LAYOUT_MEMBER(armorIcon_), LAYOUT_MEMBER(equipmentIcon_), LAYOUT_MEMBER(itemIcon_),
                  LAYOUT_MEMBER(heroIcon_), LAYOUT_MEMBER(soulIcon_), LAYOUT_MEMBER(skillIcon_),
                  LAYOUT_MEMBER(newIcon_), LAYOUT_MEMBER(qualityIcon_), LAYOUT_MEMBER(suitIcon_),
                  LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(complexNameLabel_), LAYOUT_MEMBER(quantityLabel_),
                  LAYOUT_MEMBER(rating_), LAYOUT_MEMBER(levelLabel_), LAYOUT_MEMBER(surmountRating_),
                  LAYOUT_MEMBER(frame1_), LAYOUT_MEMBER(frame2_), LAYOUT_MEMBER(frame3_)})
        .widgetClasses<QualityIcon, SuitIcon, StarRating, NameLabel, StarNumberRating, LevelLabel>();
}

void ItemCard::onLayoutLoaded(bool mirrorsHeroes) {
    for (const auto* frame : {&frame1_, &frame2_, &frame3_})
        if (!*frame) logMissingWidget(__PRETTY_FUNCTION__);
    setEmpty();
    initWidget(complexNameLabel_);
    initWidget(rating_);
    initWidget(qualityIcon_);
    initWidget(surmountRating_);
    initWidget(levelLabel_, LevelLabel::kNormal, MiscConfig::instance()->maxHeroLevel());
    if (mirrorsHeroes && heroIcon_) heroIcon_->setFlippedX(true);
}

void ItemCard::setMode(int mode) {
    if (mode == mode_ || mode < 0 || std::size_t(mode) >= std::size(kModes)) return;
    mode_ = mode;
    playTimeline(kModes[mode]);
}

void ItemCard::setQuality(int quality) {
    quality_ = quality;
    for (const auto* frame : {&frame1_, &frame2_, &frame3_}) playTimelineOf(frame->get(), timelineForQuality(quality));
}

void ItemCard::setFirstMet(bool isNew) {
    if (newIcon_) newIcon_->setVisible(isNew);
}

void ItemCard::setEmpty() {
    setMode(kEmpty);
    if (quality_ != kLowestQuality) setQuality(kLowestQuality);
    setFirstMet(false);
    if (suitIcon_) suitIcon_->setVisible(false);
}

engine::Sprite* ItemCard::pictureSpriteOf(Mode mode) const {
    switch (mode) {
        case kArmor:
        case kArmorFragment:
            return armorIcon_.get();
        case kEquipment:
        case kEquipmentFragment:
            return equipmentIcon_.get();
        case kSkill:
        case kSkillFragment:
            return skillIcon_.get();
        case kHero:
            return heroIcon_.get();
        case kSoul:
            return soulIcon_.get();
        case kItem:
            return itemIcon_.get();
        case kEmpty:
            break;
    }
    return nullptr;
}

void ItemCard::showDisplayData(Mode mode, const DisplayData& displayData) {
    setMode(mode);
    setQuality(std::max(displayData.quality, kLowestQuality));
    showPicture(pictureSpriteOf(mode), displayData.picture);
    nameLabel_->setText(displayData.name);
    // Scale the name down if it is wider than the card.
    shrinkToWidth(contentSize().width - kNameMargins, nameLabel_.get());
    complexNameLabel_->setName(displayData.title, displayData.name, displayData.quality);
    if (displayData.quality != 0) qualityIcon_->setQuality(displayData.quality);
    suitIcon_->setVisible(false);
}

void ItemCard::setCount(unsigned count) { setLabel(quantityLabel_.get(), count, "x"); }

void ItemCard::setLevel(unsigned level, unsigned maximum) {
    levelLabel_->setMaximum(maximum);
    levelLabel_->setLevel(level);
}

// --- Cards for entries in the game's tables

void ItemCard::setHero(std::uint32_t classId, unsigned surmountStars, unsigned level, bool isNew) {
    const auto hero = HeroInfoManager::instance()->informationForClassId(classId);
    if (!hero) return setEmpty();
    showDisplayData(kHero, displayDataOf(*hero, kLargeHeroPicture));
    setFirstMet(isNew);
    setLevel(level, MiscConfig::instance()->maxHeroLevel());
    surmountRating_->setRating(surmountStars);
}

void ItemCard::setHeroSoul(std::uint32_t heroClassId, unsigned count, bool isNew) {
    const auto hero = HeroInfoManager::instance()->informationForClassId(heroClassId);
    if (!hero) return setEmpty();
    showDisplayData(kSoul, displayDataOf(*hero, HeroAvatar::kMiddle));
    setFirstMet(isNew);
    setCount(count);
}

void ItemCard::setItem(std::uint32_t classId, unsigned count, bool isNew) {
    const auto item = ItemInfoManager::instance()->informationForClassId(classId);
    if (!item) return setEmpty();
    showDisplayData(kItem, displayDataOf(*item, kItemPicture));
    setFirstMet(isNew);
    setCount(count);
}

bool ItemCard::setEquipmentInformation(
    const std::shared_ptr<const pb::entity::game::user_data::Equipment_Information>& row, bool isFragment) {
    if (!row) {
        setEmpty();
        return false;
    }
    const bool isArmor = row->category() == pb::entity::game::user_data::Equipment_Category_ARMOR;
    const DisplayData displayData = displayDataOf(*row, kLargePicture);
    if (isFragment)
        showDisplayData(isArmor ? kArmorFragment : kEquipmentFragment, fragmentDisplayData(displayData));
    else
        showDisplayData(isArmor ? kArmor : kEquipment, displayData);
    suitIcon_->setVisible(row->suit_class_id() != 0);
    return true;
}

void ItemCard::setEquipment(std::uint32_t classId, unsigned level, unsigned refineStars, bool isNew) {
    const auto row = EquipmentInfoManager::instance()->informationForClassId(classId);
    if (!setEquipmentInformation(row, kWholeItem)) return;
    setFirstMet(isNew);
    setLevel(level, MiscConfig::instance()->maxEquipmentLevel());
    rating_->setRating(refineStars);
}

void ItemCard::setEquipmentFragment(std::uint32_t classId, unsigned count, bool isNew) {
    const auto row = EquipmentInfoManager::instance()->informationForClassId(classId);
    if (!setEquipmentInformation(row, kFragment)) return;
    setFirstMet(isNew);
    setCount(count);
}

bool ItemCard::setSkillInformation(const std::shared_ptr<const pb::entity::game::user_data::Skill_Information>& row,
                                   bool isFragment) {
    if (!row) {
        setEmpty();
        return false;
    }
    const DisplayData displayData = displayDataOf(*row, kLargePicture);
    if (isFragment)
        showDisplayData(kSkillFragment, fragmentDisplayData(displayData));
    else
        showDisplayData(kSkill, displayData);
    return true;
}

void ItemCard::setSkill(std::uint32_t classId, unsigned level, bool isNew) {
    if (!setSkillInformation(SkillInfoManager::instance()->informationForClassId(classId), kWholeItem)) return;
    setFirstMet(isNew);
    setLevel(level, user_data::kMaxSkillLevel);
}

void ItemCard::setSkillFragment(std::uint32_t classId, unsigned count, bool isNew) {
    if (!setSkillInformation(SkillInfoManager::instance()->informationForClassId(classId), kFragment)) return;
    setFirstMet(isNew);
    setCount(count);
}

void ItemCard::setLooted(const pb::entity::common::Looted& looted) {
    using namespace pb::entity::common;
    const std::uint32_t classId = looted.item_class_id();
    const bool isNew = looted.is_new();
    switch (looted.looted_type()) {
        case HERO:
            return setHero(classId, kNoStars, kFirstLevel, isNew);
        case SOUL:
            return setHeroSoul(classId, looted.quantity(), isNew);
        case EQUIPMENT:
            return setEquipment(classId, kFirstLevel, kNoStars, isNew);
        case ITEM:
            return setItem(classId, looted.quantity(), isNew);
        case SKILL:
            return setSkill(classId, kFirstLevel, isNew);
        case SKILL_FRAGMENT:
            return setSkillFragment(classId, looted.quantity(), isNew);
        case EQUIPMENT_FRAGMENT:
            return setEquipmentFragment(classId, looted.quantity(), isNew);
        default:
            return setEmpty();
    }
}

// --- Cards for the player's own heroes and items

bool ItemCard::checkRecord(const void* record, const char* kind, const char* function) {
    if (record) return true;
    utility::writeLog(engine::LogLevel::kInfo, "[%s]:NULL %s pointer!", function, kind);
    setEmpty();
    return false;
}

void ItemCard::setHero(const std::shared_ptr<user_data::HeroData>& hero) {
    if (checkRecord(hero.get(), "hero", __PRETTY_FUNCTION__))
        setHero(hero->message().hero_class_id(), hero->message().surmount_level(), hero->message().level(), kNotNew);
}

void ItemCard::setHeroSoul(const std::shared_ptr<user_data::HeroSoulData>& soul, unsigned count) {
    if (checkRecord(soul.get(), "hero", __PRETTY_FUNCTION__)) setHeroSoul(soul->key(), count, kNotNew);
}

void ItemCard::setItem(const std::shared_ptr<user_data::ItemData>& item, unsigned count) {
    if (checkRecord(item.get(), "item", __PRETTY_FUNCTION__)) setItem(item->key(), count, kNotNew);
}

void ItemCard::setEquipment(const std::shared_ptr<user_data::EquipmentData>& equipment) {
    if (checkRecord(equipment.get(), "equipment", __PRETTY_FUNCTION__))
        setEquipment(equipment->message().equipment_class_id(), equipment->message().level(),
                     equipment->message().refine_level(), kNotNew);
}

void ItemCard::setEquipmentFragment(const std::shared_ptr<user_data::EquipmentFragmentData>& fragment, unsigned count) {
    if (checkRecord(fragment.get(), "equipment fragment", __PRETTY_FUNCTION__))
        setEquipmentFragment(fragment->key(), count, kNotNew);
}

void ItemCard::setSkill(const std::shared_ptr<user_data::SkillData>& skill) {
    if (checkRecord(skill.get(), "skill", __PRETTY_FUNCTION__))
        setSkill(skill->message().skill_class_id(), skill->message().level(), kNotNew);
}

void ItemCard::setSkillFragment(const std::shared_ptr<user_data::SkillFragmentData>& fragment, unsigned count) {
    if (checkRecord(fragment.get(), "skill fragment", __PRETTY_FUNCTION__))
        setSkillFragment(fragment->key(), count, kNotNew);
}

}  // namespace qorv::control
