#include "control/PlayerInformationBar.h"

#include "user_data/ItemData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Logger.h"

namespace qorv::control {

LAYOUT_CLASS(PlayerInformationBar);

void PlayerInformationBar::onLayoutLoaded() {
    experienceDisplay_.onLayoutLoaded(experienceBar_.get(), currentExperience_.get(), nextLevelExperience_.get());
    initWidget(level_);
}

void PlayerInformationBar::onEnter() {
    LayoutWidget::onEnter();
    refresh();
    schedule(&PlayerInformationBar::updateData, 1);
}

void PlayerInformationBar::refresh() {
    const auto& player = user_data::PlayerData::instance();
    const auto& status = player.status();
    nameLabel_->setText(status.name());

    displayedEnergy_ = player.energy().value_;
    displayedMorale_ = player.morale().value_;
    LOG_INFO("%u/%u", displayedEnergy_, displayedMorale_);
    setLabel(currentEnergyLabel_.get(), displayedEnergy_);
    setLabel(maxEnergyLabel_.get(), status.max_energy());
    setLabel(currentMoraleLabel_.get(), displayedMorale_);
    setLabel(maxMoraleLabel_.get(), status.max_morale());
    setLabelForNumber(coinLabel_.get(), player.itemQuantityForClassId(qorv::kCoin));
    setLabelForNumber(diamondLabel_.get(), player.itemQuantityForClassId(qorv::kDiamond));

    experienceDisplay_.show(status.experience(), status.experience_to_levelup());
    level_->setLevel(status.level());
    vipLabel_->setLevel(status.vip_level());
}

/// Refreshes the labels for energy and morale. Called every second, because these values recover over time.
void PlayerInformationBar::updateData(float) {
    const auto& player = user_data::PlayerData::instance();
    const std::uint32_t energy = player.energy().value_;
    if (energy != displayedEnergy_) {
        displayedEnergy_ = energy;
        setLabel(currentEnergyLabel_.get(), energy);
    }
    const std::uint32_t morale = player.morale().value_;
    if (morale != displayedMorale_) {
        displayedMorale_ = morale;
        setLabel(currentMoraleLabel_.get(), morale);
    }
}

}  // namespace qorv::control
