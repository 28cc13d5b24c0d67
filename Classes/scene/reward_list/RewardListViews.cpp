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

using asset_mgr::MiscConfig;
using user_data::PlayerData;

LAYOUT_CLASS(ListItemLayer, "hero", "soul", "equipment", "item", "skill", "skill_fragment", "equipment_fragment");
LAYOUT_CLASS(ListView);
// Register `RewardListUi` before `MainUi`. Layouts refer to both classes by the same name, and tests only check a
// layout against the first class registered under that name. That must be `RewardListUi`, because it needs more
// timelines.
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

void ListItemLayer::setLoot(const Looted& reward) {
    using namespace pb::entity::common;
    switch (reward.looted_type()) {
        case HERO:
            return setHero(reward);
        case SOUL:
            return setSoul(reward);
        case EQUIPMENT:
            return setEquipment(reward);
        case ITEM:
            return setItem(reward);
        case SKILL:
            return setSkill(reward);
        case SKILL_FRAGMENT:
            return setSkillFragment(reward);
        case EQUIPMENT_FRAGMENT:
            return setEquipmentFragment(reward);
        case SKILL_PUZZLE:
        case FORMATION:
            return;  // never reached, because `displayableRewards` removes these types
    }
}

void ListItemLayer::showPictureAndName(const char* timeline, const Looted& reward) {
    playTimeline(timeline);
    const control::DisplayData displayData = control::findDisplayData(reward).value_or(control::DisplayData());
    if (displayData.isFragment)
        fragmentIcon_->setIconAndQuality(displayData.picture.first.get(), displayData.quality);
    else
        control::showPicture(icon_.get(), displayData.picture);
    // The server can override the names of fragments.
    const bool isNameInReward = displayData.isFragment && !reward.name().empty();
    nameLabel_->setText(isNameInReward ? reward.name() : displayData.name);
    const bool hasQuality = displayData.quality != 0;  // the timeline hides the icon of rewards without a quality
    if (hasQuality) qualityIcon_->setQuality(displayData.quality);
    setLabel(quantityLabel_.get(), reward.quantity(), "x");

    // Reset the fields that only some rewards use, because the row may have shown another reward before.
    suitIcon_->setVisible(false);
    surmountRating_->setRating(0);
    setLevel(1, MiscConfig::instance()->maxHeroLevel());
    descriptionLabel_->setText("");
    modifierTitleLabel_->setText("");
    modifierValueLabel_->setText("");
}

void ListItemLayer::setLevel(unsigned level, unsigned maxLevel) {
    levelLabel_->setMaximum(maxLevel);
    levelLabel_->setLevel(level);
}

void ListItemLayer::setHero(const Looted& reward) {
    showPictureAndName(/*timeline=*/"hero", reward);
    const auto hero = PlayerData::instance().heroForClassId(reward.item_class_id());
    if (!hero) return LOG_WARNING("Can't find hero by id:%u", reward.item_class_id());
    setLevel(hero->message().level(), MiscConfig::instance()->maxHeroLevel());
    surmountRating_->setRating(hero->message().surmount_level());
}

void ListItemLayer::setSoul(const Looted& reward) {
    showPictureAndName(/*timeline=*/"soul", reward);
    if (!PlayerData::instance().heroSoulForClassId(reward.item_class_id()))
        LOG_WARNING("Can't find soul by id:%u", reward.item_class_id());
}

void ListItemLayer::setEquipment(const Looted& reward) {
    showPictureAndName(/*timeline=*/"equipment", reward);
    const auto equipment = PlayerData::instance().equipmentForId(reward.item_id());
    if (!equipment) return LOG_WARNING("Can't find equipment by id:%u", reward.item_id());
    setLevel(equipment->message().level(), MiscConfig::instance()->maxEquipmentLevel());
    suitIcon_->setVisible(equipment->information().suit_class_id() != 0);
    const auto [attribute, value] = equipment->baseModifier();
    modifierTitleLabel_->setText(utility::getStatusTitle(attribute));
    setLabel(modifierValueLabel_.get(), value, value < 0 ? "" : "+");
}

void ListItemLayer::setItem(const Looted& reward) {
    showPictureAndName(/*timeline=*/"item", reward);
    const auto item = PlayerData::instance().itemForClassId(reward.item_class_id());
    if (!item) return LOG_WARNING("Can't find item by class id:%u", reward.item_class_id());
    descriptionLabel_->setText(item->information().description());
}

void ListItemLayer::setSkill(const Looted& reward) {
    showPictureAndName(/*timeline=*/"skill", reward);
    const auto& player = PlayerData::instance();
    const auto skill = player.skillForSkillId(player.acquiredSkills(), reward.item_id());
    if (!skill) return LOG_WARNING("Can't find skill by id:%u", reward.item_id());
    setLevel(skill->message().level(), user_data::kMaxSkillLevel);
}

void ListItemLayer::setSkillFragment(const Looted& reward) {
    showPictureAndName(/*timeline=*/"skill_fragment", reward);
    const auto fragment = PlayerData::instance().skillFragmentForClassId(reward.item_class_id());
    if (!fragment) return LOG_WARNING("Can't find skill fragment by id:%u", reward.item_class_id());
    suitIcon_->setVisible(fragment->information().is_suit());
}

void ListItemLayer::setEquipmentFragment(const Looted& reward) {
    showPictureAndName(/*timeline=*/"equipment_fragment", reward);
    const auto fragment = PlayerData::instance().equipmentFragmentForClassId(reward.item_class_id());
    if (!fragment) return LOG_WARNING("Can't find equipment fragment by id:%u", reward.item_class_id());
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
    background_->setVisible(false);  // the popup shares its layout with the scene, but must not cover the screen
}

}  // namespace qorv::scene::reward_list
