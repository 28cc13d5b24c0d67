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
    constexpr control::PictureCategories kArtwork{.equipment = 1, .skill = 1};
    const auto look = control::findDisplayData(reward, kArtwork).value_or(control::DisplayData{.count = 0});
    control::showPicture(icon_.get(), look.picture);
    nameLabel_->setText(look.name);
    descriptionLabel_->setText(look.description.empty() ? look.name : look.description);
    if (look.count != 0)
        setLabel(quantityLabel_.get(), look.count, "x");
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
        PointValueIcon* const icon = PointValueIcon::load(tier.label);
        // If an icon's layout is missing, add an empty icon, so that the icon indices still match `kTiers`.
        pointValueListScrollView_->addIcon(icon ? icon : PointValueIcon::create());
        LOG_INFO("add point value:%u", tier.points);
    }
    pointValueListScrollView_->choiceCallback = [this](unsigned tier) { showRewards(tier); };
    pointValueListScrollView_->choose(0);
}

void InstructionUi::onEnter() {
    PopupView::onEnter();
    // `choiceCallback` is called with a delay. If the popup was closed before that, the list still shows the rewards
    // for the tier chosen earlier, so update it now.
    showRewards(pointValueListScrollView_->chosen());
}

void InstructionUi::showRewards(unsigned tier) {
    const auto& bonuses = bonuses_->bonus_list();
    const auto bonus = std::find_if(bonuses.begin(), bonuses.end(),
                                    [&](const auto& one) { return one.active_point() == kTiers[tier].points; });
    if (bonus == bonuses.end()) return rewardListView_->setRows(nullptr);
    rewardListView_->setRows({bonuses_, &bonus->bonus_items()});
}

}  // namespace qorv::scene::daily_quest
