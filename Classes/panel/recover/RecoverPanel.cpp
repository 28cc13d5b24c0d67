#include "panel/recover/RecoverPanel.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "Entity/Game/UserData/VIP.pb.h"
#include "asset_mgr/Avatars.h"
#include "asset_mgr/MiscConfig.h"
#include "asset_mgr/VipInfoManager.h"
#include "control/DisplayData.h"
#include "panel/FeatureCheck.h"
#include "user_data/ItemData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::panel::recover {
namespace {

using asset_mgr::MiscConfig;
using user_data::PlayerData;
using utility::formatText;
using utility::localizedString;
using Status = user_data::schema::Player_Status;
using Vip = pb::entity::game::user_data::VIP_Information;

/// Text keys, timelines and data fields that differ between energy recovery and morale recovery.
struct Recovery {
    std::uint32_t itemClassId;  // item that restores energy or morale
    const char *enterTimeline, *exitTimeline;
    const char* goElsewhereKey;
    const char* titleKey;
    const char* statusKey;
    const char* vipStatusKey;
    const char *useItemKey, *payDiamondsKey;
    const char* priceKey;
    const char* limitReachedKey;
    std::uint32_t (MiscConfig::*restoredPoints)() const;
    std::uint32_t (MiscConfig::*diamondPrice)() const;
    std::uint32_t (Status::*usedTimes)() const;
    std::uint32_t (Status::*maxTimes)() const;
    std::uint32_t (Vip::*maxTimesOfVip)() const;
};
/// Energy recovery (with Holy Wine) and morale recovery (with a War Drum). Two columns of the VIP table have names that
/// don't match these items: `eatdumplings_limited` limits the Holy Wine, and `alterwine_limited` the War Drum.
constexpr Recovery kRecoveries[] = {
    {kEnergyRecovery, "enter_energy", "exit_energy", "GOTO_ARENA", "PATTERN_RECOVER_ENERGY_TITLE_%u",
     "PATTERN_HOLYWINE_STATUS_%u_%u", "PATTERN_HOLYWINE_VIP_STATUS_%u_%u", "RECOVER_ENERGY_BY_HOLYWINE",
     "RECOVER_ENERGY_BY_DIAMOND", "HOLYWINE_PRICE", "RECOVER_ENERGY_MAX_TIMES_REACHED",
     &MiscConfig::valueForEnergyRecovery, &MiscConfig::diamondForEnergyRecovery, &Status::holy_water_consumed_times,
     &Status::holy_water_max_times, &Vip::eatdumplings_limited},
    {kMoraleRecovery, "enter_morale", "exit_morale", "GOTO_CAMPAIGN", "PATTERN_RECOVER_MORALE_TITLE_%u",
     "PATTERN_GODDRUM_STATUS_%u_%u", "PATTERN_GODDRUM_VIP_STATUS_%u_%u", "RECOVER_MORALE_BY_GODDRUM",
     "RECOVER_MORALE_BY_DIAMOND", "GODDRUM_PRICE", "RECOVER_MORALE_MAX_TIMES_REACHED",
     &MiscConfig::valueForMoraleRecovery, &MiscConfig::diamondForMoraleRecovery, &Status::drum_consumed_times,
     &Status::drum_max_times, &Vip::alterwine_limited},
};

}  // namespace

LAYOUT_CLASS(RecoverUi, "enter_energy", "exit_energy", "enter_morale", "exit_morale");

const char* RecoverUi::enterTimeline() const { return kRecoveries[type_].enterTimeline; }
const char* RecoverUi::exitTimeline() const { return kRecoveries[type_].exitTimeline; }

void RecoverUi::onEnter() {
    PopupWithMessageBoxes::onEnter();
    refresh();
    schedule(&RecoverUi::refresh, 1);  // a new day may begin while the popup is open
}

void RecoverUi::refresh(float) {
    const Recovery& recovery = kRecoveries[type_];
    const Status& status = PlayerData::instance().status();
    actionButton_->setTitle(localizedString(recovery.goElsewhereKey));

    constexpr unsigned kSmallPicture = 0;
    auto& avatars = utility::Singleton<asset_mgr::ItemAvatarManager>::instance();
    constexpr float kUnscaled = 1;
    control::showPicture(icon_.get(), {avatars.avatarForItemClassId(recovery.itemClassId, kSmallPicture), kUnscaled});

    const std::uint32_t restoredPoints = (MiscConfig::instance()->*recovery.restoredPoints)();
    titleLabel_->setText(formatText(recovery.titleKey, restoredPoints));

    const std::uint32_t usedTimes = (status.*recovery.usedTimes)();
    const std::uint32_t maxTimes = (status.*recovery.maxTimes)();
    statusLabel_->setText(formatText(recovery.statusKey, usedTimes, maxTimes));

    const auto* const vip = asset_mgr::VipInfoManager::instance()->informationForLevel(status.vip_level());
    const std::uint32_t maxTimesOfVip = vip ? (vip->*recovery.maxTimesOfVip)() : 0;
    vipStatusLabel_->setText(formatText(recovery.vipStatusKey, status.vip_level(), maxTimesOfVip));
    showPrice();
}

/// Shows the price of a recovery. The player can only pay with diamonds if they don't have the item that restores
/// energy or morale.
void RecoverUi::showPrice() {
    const Recovery& recovery = kRecoveries[type_];
    itemQuantity_ = PlayerData::instance().itemQuantityForClassId(recovery.itemClassId);
    const bool hasItem = itemQuantity_ > 0;
    const std::uint32_t diamondPrice = hasItem ? 0 : (MiscConfig::instance()->*recovery.diamondPrice)();
    const bool isPossible = hasItem || diamondPrice > 0;
    recoverButton_->setVisible(isPossible);
    priceLabel_->setVisible(isPossible);
    if (!isPossible) return LOG_WARNING("Can't find item in shop!");
    if (hasItem) {
        recoverButton_->setTitle(localizedString(recovery.useItemKey));
        setLabelForNumber(priceLabel_.get(), itemQuantity_, localizedString("REMAINING_ITEM_QUANTITY"));
    } else {
        recoverButton_->setTitle(localizedString(recovery.payDiamondsKey));
        setLabelForNumber(priceLabel_.get(), diamondPrice, localizedString(recovery.priceKey));
    }
}

/// Closes the popup with `kGoElsewhere`, so that the calling code opens a game mode that the player can still play. A
/// player without energy can go to the arena, which costs morale. A player without morale can go to the campaign, which
/// costs energy.
void RecoverUi::goElsewhere() {
    const bool goesToArena = type_ == kEnergy;
    if (goesToArena && !checkFeatureUnlocked(*this, pb::entity::game::event_data::ARENA)) return;
    closeWithReason(kGoElsewhere);
}

void RecoverUi::recover() {
    const Recovery& recovery = kRecoveries[type_];
    const Status& status = PlayerData::instance().status();
    const bool isLimitReached = (status.*recovery.usedTimes)() >= (status.*recovery.maxTimes)();
    if (isLimitReached)
        showNotification(localizedString(recovery.limitReachedKey));
    else
        closeWithReason(itemQuantity_ > 0 ? kUseItem : kPayDiamonds);
}

bool RecoverPanel::init(RecoverType type) {
    if (!DefaultPanel::init()) return false;
    view()->setType(type);
    return true;
}

}  // namespace qorv::panel::recover
