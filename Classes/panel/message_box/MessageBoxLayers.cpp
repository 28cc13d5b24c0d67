#include "panel/message_box/MessageBoxLayers.h"

#include <algorithm>

#include "Entity/Game/ShopData/ChargeOptionsData.pb.h"
#include "Entity/Game/UserData/Equipment.pb.h"
#include "Entity/Game/UserData/Hero.pb.h"
#include "Entity/Game/UserData/Item.pb.h"
#include "Entity/Game/UserData/Skill.pb.h"
#include "asset_mgr/Avatars.h"
#include "asset_mgr/EquipmentInfoManager.h"
#include "asset_mgr/HeroTables.h"
#include "asset_mgr/ItemInfoManager.h"
#include "asset_mgr/SkillInfoManager.h"
#include "utility/IoKit.h"
#include "utility/Labels.h"
#include "utility/Localization.h"
#include "utility/Logger.h"

namespace qorv::panel::message_box {

namespace common = pb::entity::common;
using utility::IoKit;

void StaticMessageBoxLayer::setMessage(const std::string& text) {
    if (messageLabel_) messageLabel_->setText(text);
}

// --- OK and Cancel

/// What a server writes may be long. Small letters keep it clear of the buttons.
void MessageBoxWithButtonLayer::setMessage(const std::string& text) {
    constexpr float kTallest = 84;
    constexpr float kSmallerSizes[] = {11, 9, 7};
    if (!messageLabel_) return;
    if (!messageFont_) messageFont_ = messageLabel_->font();
    messageLabel_->setFont(messageFont_.get());
    messageLabel_->setText(text);
    for (const float size : kSmallerSizes)
        if (messageLabel_->contentSize().height > kTallest) messageLabel_->setFont(engine::Font::load("", size));
}

void MessageBoxWithButtonLayer::setButton(int button, bool visible, const std::string& title) {
    if (button < kOk || button > kCancel) return ASSERTION_LINE();
    engine::Button* const target = (button == kOk ? okButton_ : cancelButton_).get();
    if (!target) return;
    target->setVisible(visible);
    if (visible) target->setTitle(title);

    // An OK alone stands in the middle.
    if (!okButton_ || !cancelButton_) return;
    if (!okPlace_) okPlace_ = okButton_->position();
    const engine::Point middle = (*okPlace_ + cancelButton_->position()) * 0.5f;
    okButton_->setPosition(cancelButton_->isVisible() ? *okPlace_ : middle);
}

void MessageBoxWithButtonLayer::answer(int button) {
    if (!answers) return;
    const Callback answered = callback;  // the box may be another one's by then
    safeCallFunction(closeBox);
    safeCallFunction(answered, Buttons(button));
}

// --- The first top-up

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
    const auto show = [&](const auto* table) {
        const auto row = table->informationForClassId(gift.item_class_id());
        if (!row) return;
        const auto [picture, scale] =
            asset_mgr::AvatarUtilities::avatarWithTypeForList(gift.looted_type(), row->avatar_class_id());
        if (engine::Sprite* const icon = icons[slot]->get(); icon && picture) {
            icon->setFrame(picture.get());
            icon->setScale(scale);
        }
        if (*labels[slot]) (*labels[slot])->setText(row->name());
    };
    switch (gift.looted_type()) {
        case common::HERO:
            return show(asset_mgr::HeroInfoManager::instance());
        case common::EQUIPMENT:
            return show(asset_mgr::EquipmentInfoManager::instance());
        case common::ITEM:
            return show(asset_mgr::ItemInfoManager::instance());
        case common::SKILL:
            return show(asset_mgr::SkillInfoManager::instance());
        default:
            LOG_WARNING("Unknown reward type:%d", gift.looted_type());
    }
}

// --- A purchase

void PurchaseConfirmMessageBoxLayer::onLayoutLoaded() {
    Base::onLayoutLoaded();
    finishLayout(currencyIcon_);
    finishLayout(fragmentIcon_);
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
