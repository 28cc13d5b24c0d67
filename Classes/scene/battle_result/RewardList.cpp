#include "scene/battle_result/RewardList.h"

#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/BattleData/Replay.pb.h"
#include "asset_mgr/ItemInfoManager.h"
#include "user_data/ItemData.h"
#include "utility/Labels.h"
#include "utility/Logger.h"

namespace qorv::scene::battle_result {

LAYOUT_CLASS(RewardItem, "enter", "enter_no_ani");
LAYOUT_CLASS(RewardListPanel);

// --- RewardItem

void RewardItem::onLayoutLoaded() {
    nameFont_ = nameLabel_->font();
    initWidget(qualityIcon_);
    initWidget(fragmentIcon_);
}

void RewardItem::setLooted(const pb::entity::common::Looted& looted) {
    auto displayData = control::findDisplayData(looted);
    if (!displayData) {
        LOG_WARNING("Unhandled loot item type:%d", int(looted.looted_type()));
        displayData.emplace();
        displayData->count = looted.quantity();
    }
    if (!looted.name().empty()) displayData->name = looted.name();
    const bool isSoul = looted.looted_type() == pb::entity::common::SOUL;
    show(*displayData, isSoul);
}

void RewardItem::setItemClassId(std::uint32_t classId, std::uint32_t quantity) {
    control::DisplayData displayData;
    constexpr unsigned kSmallPicture = 0;
    if (const auto row = asset_mgr::ItemInfoManager::instance()->informationForClassId(classId))
        displayData = control::displayDataOf(*row, kSmallPicture);
    displayData.count = quantity;
    const bool isSoul = false;
    show(displayData, isSoul);
}

void RewardItem::show(const control::DisplayData& displayData, bool isSoul) {
    constexpr float kMaxNameHeight = 22;
    const bool hasQuality = displayData.quality != 0;
    setVisible(true);
    icon_->setVisible(displayData.picture.first && !displayData.isFragment);
    fragmentIcon_->setVisible(displayData.isFragment);
    soulIcon_->setVisible(isSoul);
    qualityParent_->setVisible(hasQuality);
    if (displayData.isFragment)
        fragmentIcon_->setIconAndQuality(displayData.picture.first.get(), displayData.quality);
    else
        control::showPicture(icon_.get(), displayData.picture);
    if (hasQuality) qualityIcon_->setQuality(displayData.quality);
    setTextWithinHeight(kMaxNameHeight, nameLabel_.get(), nameFont_.get(), displayData.name);
    setLabel(quantityLabel_.get(), displayData.count);
}

void RewardItem::playEnterAnimation(std::function<void()> finishedCallback) {
    setVisible(true);
    playTimeline("enter", std::move(finishedCallback));
}

// --- RewardListPanel

void RewardListPanel::onLayoutLoaded() {
    for (RewardItem* const slot : itemSlots()) slot->onLayoutLoaded();
}

void RewardListPanel::setBattleResult(const pb::entity::game::battle_data::Result& result, bool isAnimated) {
    const auto slots = itemSlots();
    for (RewardItem* const slot : slots) slot->setVisible(false);
    nextSlotIndex_ = 0;
    if (result.coin() != 0) slots[nextSlotIndex_++]->setItemClassId(kCoin, result.coin());
    if (result.diamond() != 0) slots[nextSlotIndex_++]->setItemClassId(kDiamond, result.diamond());

    // If `isAnimated` is true, the other rewards stay hidden until `displayNextItem` shows them.
    unsigned slotIndex = nextSlotIndex_;
    for (const auto& looted : result.items()) {
        if (slotIndex == slots.size()) break;
        RewardItem& slot = *slots[slotIndex++];
        slot.setLooted(looted);
        slot.setVisible(!isAnimated);
        if (!isAnimated) slot.showWithoutAnimation();
    }
}

void RewardListPanel::displayNextItem() {
    const auto slots = itemSlots();
    const bool isSlotFree = nextSlotIndex_ < slots.size();
    if (!isSlotFree) return safeCallFunction(displayItemCallback);
    RewardItem& nextSlot = *slots[nextSlotIndex_++];
    nextSlot.playEnterAnimation([this] { safeCallFunction(displayItemCallback); });
}

}  // namespace qorv::scene::battle_result
