#include "scene/daily_quest/InstructionPanel.h"

#include <algorithm>

#include "asset_mgr/Table.h"
#include "control/DisplayData.h"
#include "scene/daily_quest/Tiers.h"
#include "utility/Labels.h"

namespace qorv::scene::daily_quest {

LAYOUT_CLASS(PointValueIcon, "normal", "highlight");
LAYOUT_CLASS(PointValueListScrollView);
LAYOUT_CLASS(RewardListItemLayer, "normal");
LAYOUT_CLASS(RewardListView);
LAYOUT_CLASS(InstructionUi);

// --- Reward row

void RewardListItemLayer::onLayoutLoaded() {
    playTimeline("normal");
    playTimelineOf(background_.get(), "normal");
}

void RewardListItemLayer::setLooted(const Looted& reward) {
    constexpr control::PictureCategories kLargePictures{.equipment = 1, .skill = 1};
    const control::DisplayData emptyData{.count = 0};
    const auto displayData = control::findDisplayData(reward, kLargePictures).value_or(emptyData);
    control::showPicture(icon_.get(), displayData.picture);
    nameLabel_->setText(displayData.name);
    const bool hasDescription = !displayData.description.empty();
    descriptionLabel_->setText(hasDescription ? displayData.description : displayData.name);
    if (displayData.count != 0)
        setLabel(quantityLabel_.get(), displayData.count, "x");
    else
        quantityLabel_->setText("");
}

// --- Popup

bool InstructionUi::init() {
    bonuses_ = std::make_shared<pb::entity::game::user_data::DailyTaskBonus::All>();
    return PopupView::init() && asset_mgr::loadTable("%s/information/item/daily_task_bonus_list.bin", *bonuses_);
}

void InstructionUi::onLayoutLoaded() {
    initWidget(rewardListView_);
    for (const Tier& tier : kTiers) {
        PointValueIcon* const icon = PointValueIcon::load(tier.iconLayout);
        // If an icon's layout is missing, add an empty icon, so that the icon indices still match `kTiers`.
        pointValueListScrollView_->addIcon(icon ? icon : PointValueIcon::create());
        LOG_INFO("add point value:%u", tier.points);
    }
    pointValueListScrollView_->iconSelectedCallback = [this](unsigned tierIndex) { showRewardsOfTier(tierIndex); };
    pointValueListScrollView_->select(0);
}

void InstructionUi::onEnter() {
    PopupView::onEnter();
    // Update the list, which may still show the rewards of the previously selected chest: the selection is reported
    // after a delay, and not at all if the popup closes during this delay.
    showRewardsOfTier(pointValueListScrollView_->selectedIndex());
}

void InstructionUi::showRewardsOfTier(unsigned tierIndex) {
    const std::uint32_t requiredPoints = kTiers[tierIndex].points;
    const auto& bonuses = bonuses_->bonus_list();
    const auto it = std::find_if(bonuses.begin(), bonuses.end(),
                                 [&](const auto& bonus) { return bonus.active_point() == requiredPoints; });
    if (it == bonuses.end()) return rewardListView_->setRows(nullptr);
    // Aliasing pointer: points to the rewards, but keeps the whole table alive.
    rewardListView_->setRows(std::shared_ptr<const Loots>(bonuses_, &it->bonus_items()));
}

}  // namespace qorv::scene::daily_quest
