#include "control/ItemCard.h"

#include "Entity/Common/CommonTypes.pb.h"
#include "asset_mgr/Avatars.h"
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
using utility::Singleton;

constexpr const char* kModes[] = {
    "armor",          "equipment",          "skill",         "hero", "soul", "item", "empty",
    "armor_fragment", "equipment_fragment", "skill_fragment"};
constexpr unsigned kMaxSkillLevel = 10;

void showPicture(const Owned<engine::Sprite>& icon, const AvatarWithScaling& avatar) {
    if (!icon) return;
    icon->setFrame(avatar.first.get());
    icon->setScale(avatar.second);
}

void showPicture(const Owned<engine::Sprite>& icon, engine::SpriteFrame* frame) { showPicture(icon, {frame, 1.0f}); }

/// Tells of a record that is not there.
bool present(const auto& record, const char* kind, const char* function) {
    if (!record) utility::writeLog(engine::LogLevel::kInfo, "[%s]:NULL %s pointer!", function, kind);
    return record != nullptr;
}

}  // namespace

void ItemCard::bind(Binding<ItemCard>& b) {
    b.members({BOUND(armorIcon_), BOUND(equipmentIcon_), BOUND(itemIcon_), BOUND(heroIcon_), BOUND(soulIcon_),
               BOUND(skillIcon_), BOUND(newIcon_), BOUND(qualityIcon_), BOUND(suitIcon_), BOUND(nameLabel_),
               BOUND(complexNameLabel_), BOUND(quantityLabel_), BOUND(rating_), BOUND(levelLabel_),
               BOUND(surmountRating_), BOUND(frame1_), BOUND(frame2_), BOUND(frame3_)})
        .embeds<QualityIcon, SuitIcon, StarRating, NameLabel, StarNumberRating, LevelLabel>();
}

void ItemCard::onLayoutLoaded(bool flip) {
    for (const auto* frame : {&frame1_, &frame2_, &frame3_})
        if (!*frame) logMissingWidget(__PRETTY_FUNCTION__);
    setEmpty();
    finishLayout(complexNameLabel_);
    finishLayout(rating_);
    finishLayout(qualityIcon_);
    finishLayout(surmountRating_);
    finishLayout(levelLabel_, LevelLabel::kNormal, MiscConfig::instance()->maxHeroLevel());
    if (flip && heroIcon_) heroIcon_->setFlippedX(true);
}

void ItemCard::setMode(int mode) {
    if (mode == mode_ || mode < 0 || std::size_t(mode) >= std::size(kModes)) return;
    mode_ = mode;
    run(kModes[mode]);
}

void ItemCard::changeMode(Mode mode, unsigned maximumLevel) {
    if (mode == mode_) return;
    setMode(mode);
    levelLabel_->setMaximum(maximumLevel);
}

void ItemCard::setQuality(int quality) {
    quality_ = quality;
    const char* const timeline = timelineForQuality(quality);
    if (!timeline) return;
    for (const auto* frame : {&frame1_, &frame2_, &frame3_}) runTimeline(frame->get(), timeline);
}

void ItemCard::setFirstMet(bool firstMet) {
    if (newIcon_) newIcon_->setVisible(firstMet);
}

void ItemCard::setEmpty() {
    setMode(kEmpty);
    if (quality_ != 1) setQuality(1);
    setFirstMet(false);
}

void ItemCard::setCount(unsigned count) { setLabel(quantityLabel_.get(), count, "x"); }

// --- By class id

void ItemCard::setHero(std::uint32_t classId, unsigned surmountStars, unsigned level, bool firstMet) {
    changeMode(kHero, MiscConfig::instance()->maxHeroLevel());
    const auto hero = HeroInfoManager::instance()->informationForClassId(classId);
    if (!hero) return;
    setQuality(hero->quality());
    setFirstMet(firstMet);
    showPicture(heroIcon_, Singleton<HeroAvatarManager>::instance().avatarForId(hero->avatar_class_id(),
                                                                                HeroAvatar::kInformation));
    complexNameLabel_->setName(hero->title(), hero->name(), hero->quality());
    qualityIcon_->setQuality(hero->quality());
    levelLabel_->setLevel(level);
    suitIcon_->setVisible(false);
    surmountRating_->setRating(surmountStars);
}

void ItemCard::setHeroSoul(std::uint32_t heroClassId, unsigned count, bool firstMet) {
    setMode(kSoul);
    levelLabel_->setVisible(false);
    suitIcon_->setVisible(false);
    setCount(count);
    const auto hero = HeroInfoManager::instance()->informationForClassId(heroClassId);
    if (!hero) return;
    setQuality(hero->quality());
    setFirstMet(firstMet);
    showPicture(soulIcon_,
                Singleton<HeroAvatarManager>::instance().avatarForId(hero->avatar_class_id(), HeroAvatar::kMiddle));
    complexNameLabel_->setName(hero->title(), hero->name(), hero->quality());
    qualityIcon_->setQuality(hero->quality());
}

void ItemCard::setItem(std::uint32_t classId, unsigned count, bool firstMet) {
    setMode(kItem);
    const auto item = ItemInfoManager::instance()->informationForClassId(classId);
    if (!item) return;
    setQuality(1);
    setFirstMet(firstMet);
    showPicture(itemIcon_, Singleton<ItemAvatarManager>::instance().avatarForId(item->avatar_class_id(), 0));
    setCount(count);
    nameLabel_->setText(item->name());
}

void ItemCard::setEquipmentInformation(
    const std::shared_ptr<const pb::entity::game::user_data::Equipment_Information>& row, bool isFragment) {
    if (!row) return;
    const bool isArmor = row->category() == pb::entity::game::user_data::Equipment_Category_ARMOR;
    const Mode mode = isFragment ? (isArmor ? kArmorFragment : kEquipmentFragment) : (isArmor ? kArmor : kEquipment);
    changeMode(mode, MiscConfig::instance()->maxEquipmentLevel());
    setQuality(row->quality());
    showPicture(isArmor ? armorIcon_ : equipmentIcon_,
                Singleton<EquipmentAvatarManager>::instance().avatarForId(row->avatar_class_id(), 1));
    nameLabel_->setText(row->name() + (isFragment ? utility::localizedString("FRAGMENT") : ""));
    qualityIcon_->setQuality(row->quality());
    suitIcon_->setVisible(row->suit_class_id() != 0);
}

void ItemCard::setEquipment(std::uint32_t classId, unsigned level, unsigned refineStars, bool firstMet) {
    setEquipmentInformation(EquipmentInfoManager::instance()->informationForClassId(classId), false);
    setFirstMet(firstMet);
    levelLabel_->setLevel(level);
    rating_->setRating(refineStars);
}

void ItemCard::setEquipmentFragment(std::uint32_t classId, unsigned count, bool firstMet) {
    setEquipmentInformation(EquipmentInfoManager::instance()->informationForClassId(classId), true);
    setCount(count);
    setFirstMet(firstMet);
}

void ItemCard::setSkillInformation(const std::shared_ptr<const pb::entity::game::user_data::Skill_Information>& row,
                                   bool isFragment) {
    if (!row) return;
    changeMode(isFragment ? kSkillFragment : kSkill, kMaxSkillLevel);
    suitIcon_->setVisible(false);
    setQuality(row->quality());
    showPicture(skillIcon_, Singleton<SkillAvatarManager>::instance().avatarForId(row->avatar_class_id(), 1));
    nameLabel_->setText(row->name() + (isFragment ? utility::localizedString("FRAGMENT") : ""));
    qualityIcon_->setQuality(row->quality());
}

void ItemCard::setSkill(std::uint32_t classId, unsigned level, bool firstMet) {
    setSkillInformation(SkillInfoManager::instance()->informationForClassId(classId), false);
    setFirstMet(firstMet);
    levelLabel_->setLevel(level);
}

void ItemCard::setSkillFragment(std::uint32_t classId, unsigned count, bool firstMet) {
    setSkillInformation(SkillInfoManager::instance()->informationForClassId(classId), true);
    setFirstMet(firstMet);
    setCount(count);
}

void ItemCard::setLooted(const pb::entity::common::Looted& looted) {
    using namespace pb::entity::common;
    const std::uint32_t id = looted.item_class_id();
    const bool isNew = looted.is_new();
    switch (looted.looted_type()) {
        case HERO:
            return setHero(id, 0, 1, isNew);
        case SOUL:
            return setHeroSoul(id, looted.quantity(), isNew);
        case EQUIPMENT:
            return setEquipment(id, 1, 0, isNew);
        case ITEM:
            return setItem(id, looted.quantity(), isNew);
        case SKILL:
            return setSkill(id, 1, isNew);
        case SKILL_FRAGMENT:
            return setSkillFragment(id, looted.quantity(), isNew);
        case EQUIPMENT_FRAGMENT:
            return setEquipmentFragment(id, looted.quantity(), isNew);
        default:
            return;
    }
}

// --- What the player owns

void ItemCard::setHero(const std::shared_ptr<user_data::HeroData>& hero) {
    if (present(hero, "hero", __PRETTY_FUNCTION__))
        setHero(hero->message().hero_class_id(), hero->message().surmount_level(), hero->message().level(), false);
}

void ItemCard::setHeroSoul(const std::shared_ptr<user_data::HeroSoulData>& soul, unsigned count) {
    if (present(soul, "hero", __PRETTY_FUNCTION__)) setHeroSoul(soul->key(), count, false);
}

void ItemCard::setItem(const std::shared_ptr<user_data::ItemData>& item, unsigned count) {
    if (present(item, "item", __PRETTY_FUNCTION__)) setItem(item->key(), count, false);
}

void ItemCard::setEquipment(const std::shared_ptr<user_data::EquipmentData>& equipment) {
    if (present(equipment, "equipment", __PRETTY_FUNCTION__))
        setEquipment(equipment->message().equipment_class_id(), equipment->message().level(),
                     equipment->message().refine_level(), false);
}

void ItemCard::setEquipmentFragment(const std::shared_ptr<user_data::EquipmentFragmentData>& fragment, unsigned count) {
    if (present(fragment, "equipment fragment", __PRETTY_FUNCTION__))
        setEquipmentFragment(fragment->key(), count, false);
}

void ItemCard::setSkill(const std::shared_ptr<user_data::SkillData>& skill) {
    if (present(skill, "skill", __PRETTY_FUNCTION__))
        setSkill(skill->message().skill_class_id(), skill->message().level(), false);
}

void ItemCard::setSkillFragment(const std::shared_ptr<user_data::SkillFragmentData>& fragment, unsigned count) {
    if (present(fragment, "skill fragment", __PRETTY_FUNCTION__)) setSkillFragment(fragment->key(), count, false);
}

}  // namespace qorv::control
