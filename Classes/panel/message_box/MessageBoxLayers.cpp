#include "panel/message_box/MessageBoxLayers.h"

#include <algorithm>

#include "Entity/Game/ShopData/ChargeOptionsData.pb.h"
#include "control/DisplayData.h"
#include "utility/IoKit.h"
#include "utility/Labels.h"
#include "utility/Localization.h"
#include "utility/Logger.h"

namespace qorv::panel::message_box {

LAYOUT_CLASS(StaticMessageBoxLayer, "enter", "exit");
LAYOUT_CLASS(MessageBoxWithButtonLayer, "enter", "exit");
LAYOUT_CLASS_OF("charge_reward_message_box", ChargeRewardMessageBoxLayer, "enter", "exit");
LAYOUT_CLASS_OF("purchase_confirm_message_box", PurchaseConfirmMessageBoxLayer, "enter", "exit");

namespace common = pb::entity::common;
using utility::IoKit;

void StaticMessageBoxLayer::setMessage(const std::string& text) {
    if (messageLabel_) messageLabel_->setText(text);
}

// --- MessageBoxWithButtonLayer

/// Shows `text`, in a smaller font if it is too tall to fit above the buttons.
void MessageBoxWithButtonLayer::setMessage(const std::string& text) {
    constexpr float kMaxMessageHeight = 84;
    if (!messageLabel_) return;
    if (!messageFont_) messageFont_ = messageLabel_->font();
    setTextWithinHeight(kMaxMessageHeight, messageLabel_.get(), messageFont_.get(), text);
}

void MessageBoxWithButtonLayer::setButton(int button, bool visible, const std::string& title) {
    if (button < kOk || button > kCancel) {
        LOG_FAILED_ASSERTION();
        return;
    }
    engine::Button* const buttonNode = button == kOk ? okButton_.get() : cancelButton_.get();
    if (!buttonNode) return;
    buttonNode->setVisible(visible);
    if (visible) buttonNode->setTitle(title);

    // Centre the OK button if there is no Cancel button.
    if (!okButton_ || !cancelButton_) return;
    if (!okButtonPosition_) okButtonPosition_ = okButton_->position();
    const engine::Point center = (*okButtonPosition_ + cancelButton_->position()) * 0.5f;
    okButton_->setPosition(cancelButton_->isVisible() ? *okButtonPosition_ : center);
}

void MessageBoxWithButtonLayer::onButtonClicked(int button) {
    if (!buttonsRespond) return;
    // Move the callback out of the box, so that it is destroyed when this function returns. It may own a failed server
    // call. If the server may have carried out this call, destroying the call forces a new login, which must happen
    // before the player can start another call.
    const Callback clickCallback = std::exchange(callback, nullptr);
    safeCallFunction(closeBox);
    safeCallFunction(clickCallback, Buttons(button));
}

// --- ChargeRewardMessageBoxLayer

void ChargeRewardMessageBoxLayer::onLayoutLoaded() {
    Base::onLayoutLoaded();
    pb::entity::game::shop_data::ChargeOptionsOutputData_FirstChargeInfomation information;
    if (!IoKit::loadProtobuf(IoKit::makeLocalizedFileName("%s/information/item/first_time_charge.bin"), information))
        return;
    constexpr int kMaxGifts = 4;
    const int giftCount = std::min(information.first_time_charge_gifts_size(), kMaxGifts);
    for (int slot = 0; slot < giftCount; ++slot) setIcon(slot, information.first_time_charge_gifts(slot));
}

void ChargeRewardMessageBoxLayer::onEnter() {
    Base::onEnter();
    if (particleSystem_) particleSystem_->reset();
}

void ChargeRewardMessageBoxLayer::setIcon(int slot, const common::Looted& gift) {
    const Owned<engine::Sprite>* const icons[] = {&icon1_, &icon2_, &icon3_, &icon4_};
    const Owned<engine::TextLabel>* const labels[] = {&nameLabel1_, &nameLabel2_, &nameLabel3_, &nameLabel4_};
    constexpr common::LootedType kSupportedTypes[] = {common::HERO, common::EQUIPMENT, common::ITEM, common::SKILL};
    const bool isSupported = std::find(std::begin(kSupportedTypes), std::end(kSupportedTypes), gift.looted_type()) !=
                             std::end(kSupportedTypes);
    if (!isSupported) return LOG_WARNING("Unknown reward type:%d", gift.looted_type());
    const auto displayData = control::findDisplayData(gift);
    if (!displayData) return;
    control::showPicture(icons[slot]->get(), displayData->picture);
    if (*labels[slot]) (*labels[slot])->setText(displayData->name);
}

// --- PurchaseConfirmMessageBoxLayer

void PurchaseConfirmMessageBoxLayer::onLayoutLoaded() {
    Base::onLayoutLoaded();
    initWidget(currencyIcon_);
    initWidget(fragmentIcon_);
}

void PurchaseConfirmMessageBoxLayer::setDisplayParam(const DisplayParam& displayParam) {
    nameLabel_->setText(displayParam.name);
    stockLabel_->setVisible(displayParam.stock != 0);
    if (displayParam.stock != 0) stockLabel_->setText(utility::formatText("STOCK_COUNT", displayParam.stock));
    purchaseCountLabel_->setText(utility::formatText("PURCHASE_COUNT", displayParam.purchaseCount));
    currencyIcon_->setCurrencyType(displayParam.currencyType);

    setLabelForNumber(priceLabel_.get(), displayParam.price);

    bool hasFragmentIcon = false, hasIcon = false, hasSoulIcon = false;
    switch (displayParam.lootType) {
        case common::SKILL_FRAGMENT:
        case common::EQUIPMENT_FRAGMENT:
            hasFragmentIcon = true;
            break;
        case common::SOUL:  // the hero's picture with a soul icon
            hasIcon = true;
            hasSoulIcon = true;
            break;
        case common::HERO:
        case common::EQUIPMENT:
        case common::ITEM:
        case common::SKILL:
            hasIcon = true;
            break;
        default:
            break;
    }
    icon_->setVisible(hasIcon);
    soulIcon_->setVisible(hasSoulIcon);
    fragmentIcon_->setVisible(hasFragmentIcon);
    if (hasIcon) icon_->setFrame(displayParam.icon);
    if (hasFragmentIcon) fragmentIcon_->setIconAndQuality(displayParam.icon, displayParam.quality);
}

}  // namespace qorv::panel::message_box
