#include "panel/player_status/PlayerStatusPanel.h"

#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "asset_mgr/Avatars.h"
#include "control/DisplayData.h"
#include "user_data/HeroData.h"
#include "user_data/ItemData.h"
#include "user_data/PlayerData.h"
#include "utility/Duration.h"
#include "utility/Labels.h"

namespace qorv::panel::player_status {

LAYOUT_CLASS(PlayerStatusUi);

using user_data::PlayerData;

namespace {

using RecoveringValue = utility::AutoRecoverValue<std::uint32_t>;

/// Shows a value that recovers over time, such as energy: the current value, the time until the next point, and the
/// time until full recovery.
void showRecovery(const RecoveringValue& value, std::uint32_t maximum, engine::TextLabel* valueLabel,
                  engine::TextLabel* nextPointLabel, engine::TextLabel* fullRecoveryLabel) {
    const std::uint32_t missingPoints = value.value_ < value.max_ ? value.max_ - value.value_ : 0;
    const auto secondsFor = [&](std::uint32_t points) {
        return points > 0 ? std::int64_t(float(points) * value.interval_ - value.elapsed_) : 0;
    };
    setLabelForFraction(valueLabel, value.value_, maximum);
    nextPointLabel->setText(utility::formatDuration(secondsFor(std::min(missingPoints, 1u))));
    fullRecoveryLabel->setText(utility::formatDuration(secondsFor(missingPoints)));
}

}  // namespace

void PlayerStatusUi::onLayoutLoaded() {
    experienceDisplay_.onLayoutLoaded(experienceBar_.get(), currentExperience_.get(), nextLevelExperience_.get());
    initWidget(level_);
}

void PlayerStatusUi::onEnter() {
    PopupView::onEnter();
    refresh();
    constexpr float kUpdateSeconds = 0.5f;
    schedule(&PlayerStatusUi::updateData, kUpdateSeconds);
}

void PlayerStatusUi::refresh() {
    const PlayerData& player = PlayerData::instance();
    const auto& status = player.status();
    nameLabel_->setText(status.name());
    if (const auto firstHero = player.formation().heroForIndex(0)) {
        constexpr auto kLargePicture = asset_mgr::HeroAvatar::kInformation;
        const auto displayData = control::displayDataOf(firstHero->information(), kLargePicture);
        control::showPicture(icon_.get(), displayData.picture);
    }
    experienceDisplay_.show(status.experience(), status.experience_to_levelup());
    level_->setLevel(status.level());
    vipLabel_->setLevel(status.vip_level());
    setLabelForFraction(formationCapacityLabel_.get(), unsigned(player.formation().numberOfHeroes()),
                        unsigned(player.formation().queue().size()));
    setLabel(furyLevelLabel_.get(), status.fury_level());
    setLabelForNumber(coinLabel_.get(), player.itemQuantityForClassId(kCoin));
    setLabelForNumber(diamondLabel_.get(), player.itemQuantityForClassId(kDiamond));
    updateData(0);  // shows energy and morale
}

/// Refreshes the labels for energy and morale. Called twice per second, because these values recover over time.
void PlayerStatusUi::updateData(float) {
    const PlayerData& player = PlayerData::instance();
    showRecovery(player.energy(), player.status().max_energy(), energyLabel_.get(), recoverEnergyLabel_.get(),
                 fullRecoverEnergyLabel_.get());
    showRecovery(player.morale(), player.status().max_morale(), moraleLabel_.get(), recoverMoraleLabel_.get(),
                 fullRecoverMoraleLabel_.get());
}

void PlayerStatusPanel::onEnter() {
    DefaultPanel::onEnter();
    using pb::entity::game::user_data::DataSyncInputData;
    constexpr std::uint32_t kPlayerAndDiamonds = DataSyncInputData::PLAYERINFO | DataSyncInputData::DIAMOND;
    net::BackgroundSyncClient::instance()->addDelegateForBitmask(this, kPlayerAndDiamonds);
}

void PlayerStatusPanel::onExit() {
    DefaultPanel::onExit();
    net::BackgroundSyncClient::instance()->removeDelegate(this);
}

}  // namespace qorv::panel::player_status
