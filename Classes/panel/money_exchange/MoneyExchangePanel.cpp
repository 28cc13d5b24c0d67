#include "panel/money_exchange/MoneyExchangePanel.h"

#include "Entity/Game/UserData/ItemUseData.pb.h"
#include "asset_mgr/MiscConfig.h"
#include "net/contract/Items.h"
#include "panel/ServerCall.h"
#include "panel/item_received/ItemReceivedPanel.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::panel::money_exchange {
namespace {

using net::remote_api::contract::game::user_data::GoldExchange;
using user_data::PlayerData;
using utility::localizedString;

bool isLimitReached() {
    const auto& status = PlayerData::instance().status();
    return status.gold_exchange_times() >= status.gold_exchange_max_times();
}

}  // namespace

LAYOUT_CLASS(MoneyExchangeUi);

void MoneyExchangeUi::onEnter() {
    PopupView::onEnter();
    refresh();
    // Update the rate every second, because a top-up may be credited or a new day begin while the popup is open.
    schedule(&MoneyExchangeUi::showRate, 1);
}

void MoneyExchangeUi::refresh() {
    showRate();
    setButtonsEnabled(true);
}

void MoneyExchangeUi::showRate(float) {
    const PlayerData& player = PlayerData::instance();
    const auto [diamondPrice, receivedCoins] = asset_mgr::MiscConfig::instance()->goldExchangeRate();
    hasEnoughDiamonds_ = player.itemQuantityForClassId(kDiamond) >= diamondPrice;
    setLabelForNumber(diamondLabel_.get(), diamondPrice);
    setLabelForNumber(coinLabel_.get(), receivedCoins);
    setLabelForNumber(currentCoinLabel_.get(), player.itemQuantityForClassId(kCoin), localizedString("CURRENT_VALUE"));
    setLabelForFraction(timesLabel_.get(), player.status().gold_exchange_times(),
                        player.status().gold_exchange_max_times());
    const bool needsTopUp = !hasEnoughDiamonds_ && !isLimitReached();
    okButton_->setTitle(localizedString(needsTopUp ? "GOTO_CHARGE_SCENE" : "EXCHANGE_MONEY"));
}

void MoneyExchangeUi::onOkButtonClicked() {
    setButtonsEnabled(false);
    safeCallFunction(okCallback, hasEnoughDiamonds_ ? kExchange : kCharge);
}

void MoneyExchangeUi::setButtonsEnabled(bool enabled) {
    okButton_->setEnabled(enabled);
    cancelButton_->setEnabled(enabled);
}

// --- MoneyExchangePanel

MoneyExchangePanel::MoneyExchangePanel() : MessageBoxContainer(this) {}
MoneyExchangePanel::~MoneyExchangePanel() = default;

bool MoneyExchangePanel::init() {
    if (!DefaultPanel::init()) return false;
    view()->okCallback = [this](int choice) { onOkChoice(choice); };
    itemReceivedPanel_ = uniqued_from_object(createNode<item_received::ItemReceivedPanel>());
    if (!itemReceivedPanel_) {
        LOG_INFO("ItemReceivedPanel::create failed!");
        return false;
    }
    itemReceivedPanel_->closedCallback = [this](int) { onItemReceivedPanelClosed(); };
    return true;
}

void MoneyExchangePanel::onOkChoice(int choice) {
    if (choice == kCharge) return view()->closeWithReason(kCharge);
    if (!isLimitReached()) return invokeGoldExchange();
    showNotification(localizedString("MAX_EXCHANGE_MONEY_TIMES_REACHED"));
    view()->refresh();
}

void MoneyExchangePanel::invokeGoldExchange() {
    const auto showResult = [this](const GoldExchange& response) {
        view()->refresh();
        showLoots(response.result().items());
    };
    callServer<GoldExchange>(this, "EXCHANGING_MONEY", showResult, {.onCancelled = [this] { view()->refresh(); }});
}

void MoneyExchangePanel::showLoots(const item_received::Loots& loots) {
    itemReceivedPanel_->setLoots(std::make_shared<const item_received::Loots>(loots));
    addChild(itemReceivedPanel_.get());
}

void MoneyExchangePanel::onItemReceivedPanelClosed() {
    view()->refresh();
    safeCallFunction(exchangedCallback);
}

}  // namespace qorv::panel::money_exchange
