#include "panel/level_up/LevelUpPanel.h"

#include "Entity/Game/UserData/PlayerUpgrade.pb.h"
#include "user_data/ItemData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::panel::level_up {

LAYOUT_CLASS(LevelUpUi);

using utility::SoundManager;

void LevelUpUi::setUpgradeData(const pb::entity::game::user_data::PlayerUpgradeEventData& data) {
    const std::uint32_t level = user_data::PlayerData::instance().status().level();
    titleLabel_->setText(utility::formatText("PATTERN_LEVEL_UP_TITLE", level));
    setLabel(formationCapacityLabel_.get(), data.formation_length());
    setLabel(maxEnergyLabel_.get(), data.stamina());

    std::uint32_t coins = 0, diamonds = 0;  // shown even if they are 0, to overwrite the previous amounts
    for (const auto& reward : data.items()) {
        if (reward.looted_type() != pb::entity::common::ITEM)
            LOG_WARNING("Unknown level-up reward:%d", reward.looted_type());
        else if (reward.item_class_id() == kCoin)
            coins = reward.quantity();
        else if (reward.item_class_id() == kDiamond)
            diamonds = reward.quantity();
    }
    setLabelForNumber(rewardCoinLabel_.get(), coins, "+");
    setLabelForNumber(rewardDiamondLabel_.get(), diamonds, "+");
}

void LevelUpUi::onEnter() {
    PopupView::onEnter();
    particleSystem_->reset();
}

void LevelUpUi::onEnterTransitionFinished() {
    PopupView::onEnterTransitionFinished();
    SoundManager::instance().playUiEffect(SoundManager::kUpgrade);
}

void LevelUpUi::close() {
    if (!isPopupOpen()) return;
    SoundManager::instance().playUiEffect(SoundManager::kButton);
    closeWithReason(kClosedByPlayer);
}

}  // namespace qorv::panel::level_up
