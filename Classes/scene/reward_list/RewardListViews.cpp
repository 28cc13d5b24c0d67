#include "scene/reward_list/RewardListViews.h"

#include "asset_mgr/MiscConfig.h"
#include "control/DisplayData.h"
#include "user_data/EquipmentData.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/SkillData.h"
#include "utility/Labels.h"
#include "utility/StatusValues.h"

namespace qorv::scene::reward_list {
namespace {

using asset_mgr::MiscConfig;
using user_data::PlayerData;

constexpr unsigned kMaxSkillLevel = 10;

}  // namespace

LAYOUT_CLASS(ListItemLayer, "hero", "soul", "equipment", "item", "skill", "skill_fragment", "equipment_fragment");
LAYOUT_CLASS(ListView);
// `RewardListUi` must come before `MainUi`. Both have the same class name in layouts, and tests check a layout against
// the first class with this name. `RewardListUi` needs more timelines.
LAYOUT_CLASS(RewardListUi);
LAYOUT_CLASS(MainUi, "enter");

// --- Row

void ListItemLayer::onLayoutLoaded() {
    playTimelineOf(background_.get(), "normal");
    initWidget(levelLabel_, control::LevelLabel::kNormal, MiscConfig::instance()->maxHeroLevel());
    initWidget(suitIcon_);
    initWidget(surmountRating_);
    initWidget(fragmentIcon_);
}

void ListItemLayer::setLoot(const Looted& loot) {
    using namespace pb::entity::common;
    switch (loot.looted_type()) {
        case HERO:
            return setHero(loot);
        case SOUL:
            return setSoul(loot);
        case EQUIPMENT:
            return setEquipment(loot);
        case ITEM:
            return setItem(loot);
        case SKILL:
            return setSkill(loot);
        case SKILL_FRAGMENT:
            return setSkillFragment(loot);
        case EQUIPMENT_FRAGMENT:
            return setEquipmentFragment(loot);
        case SKILL_PUZZLE:
        case FORMATION:
            return;  // never reached, because `rewardsToShow` removes these types
    }
}

void ListItemLayer::showClass(const char* kind, const Looted& loot) {
    playTimeline(kind);
    const control::DisplayData look = control::findDisplayData(loot).value_or(control::DisplayData());
    if (look.isFragment)
        fragmentIcon_->setIconAndQuality(look.picture.first.get(), look.quality);
    else
        control::showPicture(icon_.get(), look.picture);
    nameLabel_->setText(look.isFragment && !loot.name().empty() ? loot.name() : look.name);
    if (look.quality != 0) qualityIcon_->setQuality(look.quality);
    setLabel(quantityLabel_.get(), loot.quantity(), "x");
    suitIcon_->setVisible(false);
    surmountRating_->setRating(0);
    setLevel(1, MiscConfig::instance()->maxHeroLevel());
    for (const auto* label : {&descriptionLabel_, &modifierTitleLabel_, &modifierValueLabel_}) (*label)->setText("");
}

void ListItemLayer::setLevel(unsigned level, unsigned maximum) {
    levelLabel_->setMaximum(maximum);
    levelLabel_->setLevel(level);
}

void ListItemLayer::setHero(const Looted& loot) {
    showClass("hero", loot);
    const auto hero = PlayerData::instance().heroForClassId(loot.item_class_id());
    if (!hero) return LOG_WARNING("Can't find hero by id:%u", loot.item_class_id());
    setLevel(hero->message().level(), MiscConfig::instance()->maxHeroLevel());
    surmountRating_->setRating(hero->message().surmount_level());
}

void ListItemLayer::setSoul(const Looted& loot) {
    showClass("soul", loot);
    if (!PlayerData::instance().heroSoulForClassId(loot.item_class_id()))
        LOG_WARNING("Can't find soul by id:%u", loot.item_class_id());
}

void ListItemLayer::setEquipment(const Looted& loot) {
    showClass("equipment", loot);
    const auto equipment = PlayerData::instance().equipmentForId(loot.item_id());
    if (!equipment) return LOG_WARNING("Can't find equipment by id:%u", loot.item_id());
    setLevel(equipment->message().level(), MiscConfig::instance()->maxEquipmentLevel());
    suitIcon_->setVisible(equipment->information().suit_class_id() != 0);
    const auto [type, value] = equipment->baseModifier();
    modifierTitleLabel_->setText(utility::getStatusTitle(type));
    setLabel(modifierValueLabel_.get(), value, value < 0 ? "" : "+");
}

void ListItemLayer::setItem(const Looted& loot) {
    showClass("item", loot);
    const auto item = PlayerData::instance().itemForClassId(loot.item_class_id());
    if (!item) return LOG_WARNING("Can't find item by class id:%u", loot.item_class_id());
    descriptionLabel_->setText(item->information().description());
}

void ListItemLayer::setSkill(const Looted& loot) {
    showClass("skill", loot);
    const auto& player = PlayerData::instance();
    const auto skill = player.skillForSkillId(player.acquiredSkills(), loot.item_id());
    if (!skill) return LOG_WARNING("Can't find skill by id:%u", loot.item_id());
    setLevel(skill->message().level(), kMaxSkillLevel);
}

void ListItemLayer::setSkillFragment(const Looted& loot) {
    showClass("skill_fragment", loot);
    const auto fragment = PlayerData::instance().skillFragmentForClassId(loot.item_class_id());
    if (!fragment) return LOG_WARNING("Can't find skill fragment by id:%u", loot.item_class_id());
    suitIcon_->setVisible(fragment->information().is_suit());
}

void ListItemLayer::setEquipmentFragment(const Looted& loot) {
    showClass("equipment_fragment", loot);
    const auto fragment = PlayerData::instance().equipmentFragmentForClassId(loot.item_class_id());
    if (!fragment) return LOG_WARNING("Can't find equipment fragment by id:%u", loot.item_class_id());
    suitIcon_->setVisible(fragment->information().suit_class_id() != 0);
}

// --- Views of the scene and the popup

void MainUi::onLayoutLoaded() {
    initWidget(listView_);
    listView_->setOperationMode(control::tableview::kList);
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

void RewardListUi::onLayoutLoaded() {
    initWidget(listView_);
    listView_->setOperationMode(control::tableview::kList);
    background_->setVisible(false);
}

}  // namespace qorv::scene::reward_list
