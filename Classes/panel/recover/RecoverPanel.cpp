#include "panel/recover/RecoverPanel.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "Entity/Game/UserData/VIP.pb.h"
#include "asset_mgr/Avatars.h"
#include "asset_mgr/MiscConfig.h"
#include "asset_mgr/VipInfoManager.h"
#include "control/DisplayData.h"
#include "panel/OpenFeature.h"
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
    std::uint32_t item;
    const char *enter, *exit;
    const char* goTo;
    const char* title;
    const char* status;
    const char* vipStatus;
    const char *byItem, *byDiamond;
    const char* price;
    const char* limitReached;
    std::uint32_t (MiscConfig::*value)() const;
    std::uint32_t (MiscConfig::*diamonds)() const;
    std::uint32_t (Status::*times)() const;
    std::uint32_t (Status::*maxTimes)() const;
    std::uint32_t (Vip::*maxTimesOfVip)() const;
};
constexpr Recovery kRecoveries[] = {
    {17007, "enter_energy", "exit_energy", "GOTO_ARENA", "PATTERN_RECOVER_ENERGY_TITLE_%u",
     "PATTERN_HOLYWINE_STATUS_%u_%u", "PATTERN_HOLYWINE_VIP_STATUS_%u_%u", "RECOVER_ENERGY_BY_HOLYWINE",
     "RECOVER_ENERGY_BY_DIAMOND", "HOLYWINE_PRICE", "RECOVER_ENERGY_MAX_TIMES_REACHED",
     &MiscConfig::valueForEnergyRecovery, &MiscConfig::diamondForEnergyRecovery, &Status::holy_water_consumed_times,
     &Status::holy_water_max_times, &Vip::eatdumplings_limited},
    {17008, "enter_morale", "exit_morale", "GOTO_CAMPAIGN", "PATTERN_RECOVER_MORALE_TITLE_%u",
     "PATTERN_GODDRUM_STATUS_%u_%u", "PATTERN_GODDRUM_VIP_STATUS_%u_%u", "RECOVER_MORALE_BY_GODDRUM",
     "RECOVER_MORALE_BY_DIAMOND", "GODDRUM_PRICE", "RECOVER_MORALE_MAX_TIMES_REACHED",
     &MiscConfig::valueForMoraleRecovery, &MiscConfig::diamondForMoraleRecovery, &Status::drum_consumed_times,
     &Status::drum_max_times, &Vip::alterwine_limited},
};

}  // namespace

LAYOUT_CLASS(RecoverUi, "enter_energy", "exit_energy", "enter_morale", "exit_morale");

const char* RecoverUi::enterTimeline() const { return kRecoveries[type_].enter; }
const char* RecoverUi::exitTimeline() const { return kRecoveries[type_].exit; }

void RecoverUi::onEnter() {
    PopupWithMessageBoxes::onEnter();
    refresh();
}

void RecoverUi::refresh() {
    const Recovery& recovery = kRecoveries[type_];
    const Status& status = PlayerData::instance().status();
    const auto* const vip = asset_mgr::VipInfoManager::instance()->informationForLevel(status.vip_level());
    actionButton_->setTitle(localizedString(recovery.goTo));
    control::showPicture(
        icon_.get(),
        {utility::Singleton<asset_mgr::ItemAvatarManager>::instance().avatarForItemClassId(recovery.item, 0), 1.0f});
    titleLabel_->setText(formatText(recovery.title, (MiscConfig::instance()->*recovery.value)()));
    statusLabel_->setText(formatText(recovery.status, (status.*recovery.times)(), (status.*recovery.maxTimes)()));
    vipStatusLabel_->setText(
        formatText(recovery.vipStatus, status.vip_level(), vip ? (vip->*recovery.maxTimesOfVip)() : 0));
    showPrice();
}

/// Shows the price of a recovery. The player can only pay with diamonds if they don't have the item that restores
/// energy or morale.
void RecoverUi::showPrice() {
    const Recovery& recovery = kRecoveries[type_];
    itemQuantity_ = PlayerData::instance().itemQuantityForClassId(recovery.item);
    const std::uint32_t diamonds = itemQuantity_ > 0 ? 0 : (MiscConfig::instance()->*recovery.diamonds)();
    const bool isPossible = itemQuantity_ > 0 || diamonds > 0;
    recoverButton_->setVisible(isPossible);
    priceLabel_->setVisible(isPossible);
    if (!isPossible) return LOG_WARNING("Can't find item in shop!");
    recoverButton_->setTitle(localizedString(itemQuantity_ > 0 ? recovery.byItem : recovery.byDiamond));
    if (itemQuantity_ > 0)
        setLabelForNumber(priceLabel_.get(), itemQuantity_, localizedString("REMAINING_ITEM_QUANTITY"));
    else
        setLabelForNumber(priceLabel_.get(), diamonds, localizedString(recovery.price));
}

/// Closes the popup with `kGo`. The calling code then opens a part of the game that the player can still play: the
/// campaign costs energy, so a player without energy can go to the arena. Battles in the arena cost morale, so a player
/// without morale can go to the campaign.
void RecoverUi::go() {
    if (type_ != kEnergy || isFeatureOpen(*this, pb::entity::game::event_data::ARENA)) closeWithReason(kGo);
}

void RecoverUi::recover() {
    const Recovery& recovery = kRecoveries[type_];
    const Status& status = PlayerData::instance().status();
    if ((status.*recovery.times)() < (status.*recovery.maxTimes)())
        closeWithReason(itemQuantity_ > 0 ? kByItem : kByDiamonds);
    else
        showNotification(localizedString(recovery.limitReached));
}

bool RecoverPanel::init(RecoverType type) {
    if (!DefaultPanel::init()) return false;
    view()->setType(type);
    return true;
}

}  // namespace qorv::panel::recover
