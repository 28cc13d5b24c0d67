#include "panel/item_received/ItemReceivedPanel.h"

#include "Entity/Common/CommonTypes.pb.h"
#include "panel/tutorial/Guide.h"
#include "user_data/EquipmentData.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/SkillData.h"
#include "utility/SoundManager.h"

namespace qorv::panel::item_received {
namespace {

using user_data::PlayerData;
using utility::SoundManager;

// Enter timelines (animations in the layout), indexed by `ItemReceiveMode`
constexpr const char* kTimelines[] = {"one_hero", "one_item", "summon_recruit", "serial"};
constexpr const char* kHighQualityTimelines[] = {"one_super_hero", "one_super_item", "summon_recruit_super",
                                                 "serial_super"};

/// Returns the quality of a hero or item that the player owns, or 0 if `record` is null.
template <class Record>
int qualityOf(const std::shared_ptr<Record>& record) {
    return record ? record->information().quality() : 0;
}

}  // namespace

LAYOUT_CLASS(ItemReceivedUi, kTimelines, kHighQualityTimelines, "wait_for_tap", "nothing", "exit");

// --- Single rewards

void ItemReceivedUi::startPresentation(ItemReceiveMode mode, int quality) {
    mode_ = mode;
    isHighQuality_ = quality > pb::entity::common::B;
    if (mode != kSerial) loots_ = nullptr;                 // a single reward replaces a list
    if (isOnScreen()) playEnterTimeline(enterTimeline());  // if not on screen yet, `onEnter` plays it
}

void ItemReceivedUi::showHeroSummoned(std::uint32_t heroId) {
    const auto hero = PlayerData::instance().heroForId(heroId);
    if (!hero) LOG_WARNING("Can't get hero from player data with id:%u", heroId);
    startPresentation(kSummonRecruit, qualityOf(hero));
    itemCard_->setHero(hero);  // if `hero` is null, the card is empty
}

void ItemReceivedUi::showHeroForClassIdWithMode(std::uint32_t classId, ItemReceiveMode mode) {
    const auto hero = PlayerData::instance().heroForClassId(classId);
    if (!hero) LOG_WARNING("Can't get hero from player data with class id:%u", classId);
    startPresentation(mode, qualityOf(hero));
    itemCard_->setHero(hero);  // if `hero` is null, the card is empty
}

void ItemReceivedUi::showHeroSoulForClassIdWithMode(std::uint32_t classId, std::uint32_t quantity,
                                                    ItemReceiveMode mode) {
    const auto soul = PlayerData::instance().heroSoulForClassId(classId);
    if (!soul) LOG_WARNING("Can't get hero-soul from player data with class id:%u", classId);
    startPresentation(mode);
    itemCard_->setHeroSoul(soul, quantity);  // if `soul` is null, the card is empty
}

void ItemReceivedUi::showEquipmentForIdWithMode(std::uint32_t equipmentId, ItemReceiveMode mode) {
    const auto equipment = PlayerData::instance().equipmentForId(equipmentId);
    if (!equipment) LOG_WARNING("Can't get equipment from player data with id:%u", equipmentId);
    startPresentation(mode, qualityOf(equipment));
    itemCard_->setEquipment(equipment);  // if `equipment` is null, the card is empty
}

void ItemReceivedUi::showSkillForIdWithMode(std::uint32_t skillId, ItemReceiveMode mode) {
    const auto& player = PlayerData::instance();
    const auto skill = player.skillForSkillId(player.acquiredSkills(), skillId);
    if (!skill) LOG_WARNING("Can't get skill from player data with id:%u", skillId);
    startPresentation(mode, qualityOf(skill));
    itemCard_->setSkill(skill);  // if `skill` is null, the card is empty
}

void ItemReceivedUi::showEquipmentFragmentForClassIdWithMode(std::uint32_t classId, std::uint32_t quantity,
                                                             ItemReceiveMode mode) {
    const auto fragment = PlayerData::instance().equipmentFragmentForClassId(classId);
    if (!fragment) LOG_WARNING("Can't get equipment fragment from player data with id:%u", classId);
    startPresentation(mode);
    itemCard_->setEquipmentFragment(fragment, quantity);  // if `fragment` is null, the card is empty
}

void ItemReceivedUi::showSkillFragmentForClassIdWithMode(std::uint32_t classId, std::uint32_t quantity,
                                                         ItemReceiveMode mode) {
    const auto fragment = PlayerData::instance().skillFragmentForClassId(classId);
    if (!fragment) LOG_WARNING("Can't get skill fragment from player data with id:%u", classId);
    startPresentation(mode);
    itemCard_->setSkillFragment(fragment, quantity);  // if `fragment` is null, the card is empty
}

void ItemReceivedUi::showItemForClassIdWithMode(std::uint32_t classId, std::uint32_t quantity, ItemReceiveMode mode) {
    const auto item = PlayerData::instance().itemForClassId(classId);
    if (!item) LOG_WARNING("Can't get item from player data with class id:%u", classId);
    startPresentation(mode);
    itemCard_->setItem(item, quantity);  // if `item` is null, the card is empty
}

void ItemReceivedUi::showLootWithMode(const pb::entity::common::Looted& loot, ItemReceiveMode mode) {
    using namespace pb::entity::common;
    switch (loot.looted_type()) {
        case HERO:
            return showHeroForClassIdWithMode(loot.item_class_id(), mode);
        case SOUL:
            return showHeroSoulForClassIdWithMode(loot.item_class_id(), loot.quantity(), mode);
        case EQUIPMENT:
            return showEquipmentForIdWithMode(loot.item_id(), mode);
        case ITEM:
            return showItemForClassIdWithMode(loot.item_class_id(), loot.quantity(), mode);
        case SKILL:
            return showSkillForIdWithMode(loot.item_id(), mode);
        case SKILL_FRAGMENT:
            return showSkillFragmentForClassIdWithMode(loot.item_class_id(), loot.quantity(), mode);
        case EQUIPMENT_FRAGMENT:
            return showEquipmentFragmentForClassIdWithMode(loot.item_class_id(), loot.quantity(), mode);
        case SKILL_PUZZLE:
        case FORMATION:
            return startPresentation(kNothingToShow);
    }
}

// --- Lists of rewards

void ItemReceivedUi::showLootList(std::shared_ptr<const Loots> loots) {
    loots_ = displayableRewards(std::move(loots));
    nextLootIndex_ = 0;
    if (loots_ && !loots_->empty()) return showNextForLoot();
    LOG_WARNING("Empty loots!!!");
    startPresentation(kNothingToShow);
}

void ItemReceivedUi::showNextForLoot() {
    const auto& loot = loots_->Get(nextLootIndex_);
    ++nextLootIndex_;
    showLootWithMode(loot, kSerial);
}

void ItemReceivedUi::close() {
    const bool hasButtons = mode_ != kSerial;  // a reward with buttons stays until the player taps one of them
    if (hasButtons || !isPopupOpen()) return;
    SoundManager::instance().playUiEffect(SoundManager::kButton);
    closeWithReason(kListClosed);
}

// --- Enter and exit timelines

const char* ItemReceivedUi::enterTimeline() const {
    if (!showsReward()) return "nothing";
    return isHighQuality_ ? kHighQualityTimelines[mode_] : kTimelines[mode_];
}
const char* ItemReceivedUi::exitTimeline() const { return showsReward() ? "exit" : "nothing"; }

void ItemReceivedUi::onEnter() {
    if (mode_ == kNoMode) {
        LOG_ERROR("Unknown receive mode %d", mode_);
        LOG_FAILED_ASSERTION();
    }
    PopupView::onEnter();
    if (!showsReward()) return;
    SoundManager::instance().playUiEffect(SoundManager::kGain);
    particleSystem_->reset();
}

/// Called when a reward's enter animation has ended. In the mode `kSerial`, shows the next reward in the list. In the
/// other modes, the reward has buttons and stays until the player taps one.
void ItemReceivedUi::onEnterAnimationFinished() {
    // Close the empty popup: some kinds of rewards, such as formations, have no card.
    if (!showsReward()) return closeWithReason(kListClosed);
    if (mode_ != kSerial) return safeCallFunction(shownCallback);
    const bool hasMoreLoots = loots_ && nextLootIndex_ < loots_->size();
    if (hasMoreLoots) {
        SoundManager::instance().playUiEffect(SoundManager::kGain);
        return showNextForLoot();
    }
    const bool isSingleReward = !loots_ || loots_->size() == 1;
    if (isSingleReward)
        playTimeline("wait_for_tap");
    else
        close();
}

// --- Tutorial

bool ItemReceivedPanelWithTutorial_drawHero::init() {
    if (!ItemReceivedPanel::init()) return false;
    view()->shownCallback = [this] {
        tutorial::Guide::of(this).show<tutorial::TutorialUi_step19>(view()->receiveButton());
    };
    return true;
}

}  // namespace qorv::panel::item_received
