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

/// Shows `text`, in a smaller font if it would otherwise overlap the buttons.
void MessageBoxWithButtonLayer::setMessage(const std::string& text) {
    constexpr float kTallest = 84;
    if (!messageLabel_) return;
    if (!messageFont_) messageFont_ = messageLabel_->font();
    setTextWithin(kTallest, messageLabel_.get(), messageFont_.get(), text);
}

void MessageBoxWithButtonLayer::setButton(int button, bool visible, const std::string& title) {
    if (button < kOk || button > kCancel) return ASSERTION_LINE();
    engine::Button* const target = (button == kOk ? okButton_ : cancelButton_).get();
    if (!target) return;
    target->setVisible(visible);
    if (visible) target->setTitle(title);

    // If there is no Cancel button, the OK button is centred.
    if (!okButton_ || !cancelButton_) return;
    if (!okPlace_) okPlace_ = okButton_->position();
    const engine::Point middle = (*okPlace_ + cancelButton_->position()) * 0.5f;
    okButton_->setPosition(cancelButton_->isVisible() ? *okPlace_ : middle);
}

void MessageBoxWithButtonLayer::answer(int button) {
    if (!answers) return;
    const Callback answered = callback;  // a copy, because closing the box may clear `callback`
    safeCallFunction(closeBox);
    safeCallFunction(answered, Buttons(button));
}

// --- ChargeRewardMessageBoxLayer

void ChargeRewardMessageBoxLayer::onLayoutLoaded() {
    Base::onLayoutLoaded();
    pb::entity::game::shop_data::ChargeOptionsOutputData_FirstChargeInfomation information;
    if (!IoKit::loadProtobuf(IoKit::makeLocalizedFileName("%s/information/item/first_time_charge.bin"), information))
        return;
    for (int slot = 0; slot < std::min(information.first_time_charge_gifts_size(), 4); ++slot)
        setIcon(slot, information.first_time_charge_gifts(slot));
}

void ChargeRewardMessageBoxLayer::onEnter() {
    Base::onEnter();
    if (particleSystem_) particleSystem_->reset();
}

void ChargeRewardMessageBoxLayer::setIcon(int slot, const common::Looted& gift) {
    const Owned<engine::Sprite>* const icons[] = {&icon1_, &icon2_, &icon3_, &icon4_};
    const Owned<engine::TextLabel>* const labels[] = {&nameLabel1_, &nameLabel2_, &nameLabel3_, &nameLabel4_};
    constexpr common::LootedType kKnown[] = {common::HERO, common::EQUIPMENT, common::ITEM, common::SKILL};
    if (std::find(std::begin(kKnown), std::end(kKnown), gift.looted_type()) == std::end(kKnown))
        return LOG_WARNING("Unknown reward type:%d", gift.looted_type());
    const auto look = control::findDisplayData(gift);
    if (!look) return;
    control::showPicture(icons[slot]->get(), look->picture);
    if (*labels[slot]) (*labels[slot])->setText(look->name);
}

// --- PurchaseConfirmMessageBoxLayer

void PurchaseConfirmMessageBoxLayer::onLayoutLoaded() {
    Base::onLayoutLoaded();
    initWidget(currencyIcon_);
    initWidget(fragmentIcon_);
}

void PurchaseConfirmMessageBoxLayer::setDisplayParam(const DisplayParam& shown) {
    nameLabel_->setText(shown.name);
    stockLabel_->setVisible(shown.stock != 0);
    if (shown.stock != 0) stockLabel_->setText(utility::formatText("STOCK_COUNT", shown.stock));
    purchaseCountLabel_->setText(utility::formatText("PURCHASE_COUNT", shown.purchaseCount));
    currencyIcon_->setCurrencyType(shown.currencyType);

    bool fragment = false, picture = false, soul = false;
    switch (shown.lootType) {
        case common::SKILL_FRAGMENT:
        case common::EQUIPMENT_FRAGMENT:
            fragment = true;
            break;
        case common::SOUL:
            soul = picture = true;
            break;
        case common::HERO:
        case common::EQUIPMENT:
        case common::ITEM:
        case common::SKILL:
            picture = true;
            break;
        default:
            break;
    }
    icon_->setVisible(picture);
    soulIcon_->setVisible(soul);
    fragmentIcon_->setVisible(fragment);
    if (picture) icon_->setFrame(shown.icon);
    if (fragment) fragmentIcon_->setIconAndQuality(shown.icon, shown.quality);
    setLabelForNumber(priceLabel_.get(), shown.price);
}

}  // namespace qorv::panel::message_box
