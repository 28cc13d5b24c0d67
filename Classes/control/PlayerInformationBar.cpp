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

    setLabel(currentEnergyLabel_.get(), player.energy().value_);
    setLabel(maxEnergyLabel_.get(), status.max_energy());
    setLabel(currentMoraleLabel_.get(), player.morale().value_);
    setLabel(maxMoraleLabel_.get(), status.max_morale());
    setLabelForNumber(coinLabel_.get(), player.itemQuantityForClassId(qorv::kCoin));
    setLabelForNumber(diamondLabel_.get(), player.itemQuantityForClassId(qorv::kDiamond));

    experienceDisplay_.show(status.experience(), status.experience_to_levelup());
    level_->setLevel(status.level());
    vipLabel_->setLevel(status.vip_level());
}

}  // namespace qorv::control
