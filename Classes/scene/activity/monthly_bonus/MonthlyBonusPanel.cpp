#include "scene/activity/monthly_bonus/MonthlyBonusPanel.h"

#include "engine/Numbers.h"
#include "net/contract/Activity.h"
#include "panel/Payment.h"
#include "panel/ServerCall.h"
#include "panel/item_received/Rewards.h"
#include "scene/activity/ActivityDataManager.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::activity::monthly_bonus {

using utility::formatText;
using utility::localizedString;

namespace {

constexpr unsigned kCardDays = 31;
// The player can renew the card when it has at most this many days left.
constexpr unsigned kMaxDaysBeforeRenewal = 7;

engine::Ref<control::LabelAtlasWithKerning> addNumberLabel(engine::Node& placeholder) {
    auto* const label = createNode<control::LabelAtlasWithKerning>("font/num_14.plist");
    if (!label) return {};
    label->indent_ = 0;
    label->setAnchor({0.5f, 0.5f});
    placeholder.addChild(label);
    return label;
}

/// Formats a price with at most two decimals and without trailing zeros.
std::string formatPrice(float price) {
    std::string text = engine::formatDecimal(double(price), 2);
    text.erase(text.find_last_not_of('0') + 1);
    if (text.back() == '.') text.pop_back();
    return text;
}

}  // namespace

LAYOUT_CLASS(MonthlyBonusUi);

void MonthlyBonusUi::onLayoutLoaded() {
    priceLabel_ = addNumberLabel(*priceNode_);
    totalDiamondsLabel_ = addNumberLabel(*extraNode_);
    const auto onClicked = [this](unsigned button) { safeCallFunction(buttonCallback, button); };
    initWidget(takeButton_, kTake, onClicked);
    initWidget(rechargeButton_, kRecharge, onClicked);
}

void MonthlyBonusUi::onEnter() {
    PopupView::onEnter();
    particleSystem_->reset();
}

void MonthlyBonusUi::refresh() {
    if (!ActivityDataManager::instance().valid()) return;
    const auto& status = ActivityDataManager::instance().monthlyCardStatus();
    const auto& chargeOption = status.charge_option();
    const bool hasCard = status.left_days() > 0;
    takeButton_->setVisible(hasCard);
    takeButton_->setAvailable(hasCard && status.is_avaliable_today());
    rechargeButton_->setAvailable(status.left_days() <= kMaxDaysBeforeRenewal);
    setLabel(priceLabel_.get(), formatPrice(chargeOption.price()));
    setLabel(totalDiamondsLabel_.get(), chargeOption.daily_diamond() * kCardDays);
    setLabel(bonusLabel_.get(), chargeOption.daily_diamond(), "x");
    statusLabel_->setText(hasCard ? formatText("REMINING_DAYS_%u", status.left_days())
                                  : localizedString("DID_NOT_PURCHASE"));
}

// --- MonthlyBonusPanel

bool MonthlyBonusPanel::init() {
    if (!HubPanel::init()) return false;
    view()->buttonCallback = [this](unsigned button) { onButtonClicked(button); };
    return ActivityDataManager::instance().valid();  // the panel needs the price from the server
}

void MonthlyBonusPanel::onButtonClicked(unsigned button) {
    if (button == kTake) panel::callServer(this, "TAKE_REWARD", &MonthlyBonusPanel::handleMonthlyCardUse, {});
    if (button == kRecharge) charge();
}

void MonthlyBonusPanel::handleMonthlyCardUse(const MonthlyCardUse& response) {
    ActivityDataManager::instance().setMonthlyCardStatus(response.result().monthly_card_status());
    refresh();
    if (response.result().has_diamond()) panel::item_received::showRewardWithButton(this, response.result().diamond());
}

/// Starts the payment. The card's remaining days are only updated after the server credits the payment: the activity
/// hub then reloads its data and refreshes this panel.
void MonthlyBonusPanel::charge() {
    if (!ActivityDataManager::instance().valid()) return;
    const auto& status = ActivityDataManager::instance().monthlyCardStatus();
    if (!status.has_charge_option()) return LOG_INFO("No charge option!");
    panel::payForOption(this, status.charge_option(), {.onAccepted = [this] { refresh(); }, .showsFailure = false});
}

}  // namespace qorv::scene::activity::monthly_bonus
