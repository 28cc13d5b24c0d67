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

constexpr unsigned kDaysOfCard = 31;
// The player can renew the card when it has at most this many days left.
constexpr unsigned kDaysToRenew = 7;

engine::Ref<control::LabelAtlasWithKerning> addDigits(engine::Node& holder) {
    auto* const label = createNode<control::LabelAtlasWithKerning>("font/num_14.plist");
    if (!label) return {};
    label->indent_ = 0;
    label->setAnchor({0.5f, 0.5f});
    holder.addChild(label);
    return label;
}

/// Formats a price with at most two decimals and without trailing zeros.
std::string priceText(float price) {
    std::string shown = engine::withDecimals(double(price), 2);
    shown.erase(shown.find_last_not_of('0') + 1);
    if (shown.back() == '.') shown.pop_back();
    return shown;
}

}  // namespace

LAYOUT_CLASS(MonthlyBonusUi);

void MonthlyBonusUi::onLayoutLoaded() {
    priceLabel_ = addDigits(*priceNode_);
    extraLabel_ = addDigits(*extraNode_);
    const auto clicked = [this](unsigned button) { safeCallFunction(buttonCallback, button); };
    initWidget(takeButton_, kTake, clicked);
    initWidget(rechargeButton_, kRecharge, clicked);
}

void MonthlyBonusUi::onEnter() {
    PopupView::onEnter();
    particleSystem_->reset();
}

void MonthlyBonusUi::refresh() {
    if (!ActivityDataManager::instance().valid()) return;
    const auto& status = ActivityDataManager::instance().monthlyCardStatus();
    const auto& offer = status.charge_option();
    takeButton_->setVisible(status.left_days() > 0);
    takeButton_->setAvailable(status.left_days() > 0 && status.is_avaliable_today());
    rechargeButton_->setAvailable(status.left_days() <= kDaysToRenew);
    setLabel(priceLabel_.get(), priceText(offer.price()));
    setLabel(extraLabel_.get(), offer.daily_diamond() * kDaysOfCard);
    setLabel(bonusLabel_.get(), offer.daily_diamond(), "x");
    statusLabel_->setText(status.left_days() > 0 ? formatText("REMINING_DAYS_%u", status.left_days())
                                                 : localizedString("DID_NOT_PURCHASE"));
}

// --- MonthlyBonusPanel

bool MonthlyBonusPanel::init() {
    if (!HubPanel::init()) return false;
    view()->buttonCallback = [this](unsigned button) { onButtonClicked(button); };
    return ActivityDataManager::instance().valid();
}

void MonthlyBonusPanel::onButtonClicked(unsigned button) {
    if (button == kTake) panel::callServer(this, "TAKE_REWARD", &MonthlyBonusPanel::handleMonthlyCardUse, {});
    if (button == kRecharge) charge();
}

void MonthlyBonusPanel::handleMonthlyCardUse(const MonthlyCardUse& answer) {
    ActivityDataManager::instance().setMonthlyCardStatus(answer.result().monthly_card_status());
    refresh();
    if (answer.result().has_diamond()) panel::item_received::showRewardToTake(this, answer.result().diamond());
}

/// Starts the payment. The card's remaining days are only updated after the server credits the payment: the activity
/// hub then reloads its data and refreshes this panel.
void MonthlyBonusPanel::charge() {
    if (!ActivityDataManager::instance().valid()) return;
    const auto& status = ActivityDataManager::instance().monthlyCardStatus();
    if (!status.has_charge_option()) return LOG_INFO("No charge option!");
    panel::payForOption(this, status.charge_option(), {.requested = [this] { refresh(); }, .tellsFailure = false});
}

}  // namespace qorv::scene::activity::monthly_bonus
