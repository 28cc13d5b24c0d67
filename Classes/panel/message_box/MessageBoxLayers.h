// Content of the message boxes, with one class for each kind of layout.
#pragma once
#include <optional>

#include "Entity/Common/CommonTypes.pb.h"
#include "control/Decorations.h"
#include "control/Icons.h"
#include "control/TouchPriority.h"
#include "engine/Particles.h"

namespace qorv::panel::message_box {

struct MessageBoxWithButton {
    enum Buttons { kOk, kCancel };
};

/// Content of a message box without buttons.
class StaticMessageBoxLayer : public LayoutWidget<StaticMessageBoxLayer, engine::Layer> {
public:
    static constexpr auto kClass = "panel::message_box::StaticMessageBoxLayer";
    static void bind(Binding<StaticMessageBoxLayer>& binding) {
        binding.members({LAYOUT_MEMBER(messageLabel_), LAYOUT_MEMBER(connectingLabel_), LAYOUT_MEMBER(lineIcon1_),
                         LAYOUT_MEMBER(lineIcon2_), LAYOUT_MEMBER(lineIcon3_)});
        binding.widgetClasses<control::ConnectingLabel, control::AutoAnimateNode>();
    }
    void setMessage(const std::string& text);

private:
    Owned<engine::TextLabel> messageLabel_;
    Owned<control::ConnectingLabel> connectingLabel_;
    Owned<control::AutoAnimateNode> lineIcon1_;
    Owned<control::AutoAnimateNode> lineIcon2_;
    Owned<control::AutoAnimateNode> lineIcon3_;
};

/// Content of a message box with an OK and a Cancel button.
class MessageBoxWithButtonLayer : public LayoutWidget<MessageBoxWithButtonLayer, engine::Layer>,
                                  public MessageBoxWithButton {
public:
    using Callback = std::function<void(Buttons button)>;

    static constexpr auto kClass = "panel::message_box::MessageBoxWithButtonLayer";
    static void bind(Binding<MessageBoxWithButtonLayer>& binding) {
        binding.members({LAYOUT_MEMBER(messageLabel_), LAYOUT_MEMBER(okButton_), LAYOUT_MEMBER(cancelButton_),
                         LAYOUT_MEMBER(lineIcon1_), LAYOUT_MEMBER(lineIcon2_), LAYOUT_MEMBER(lineIcon3_)});
        binding.buttonHandlers(&MessageBoxWithButtonLayer::onButtonClicked,
                               {{"onOkButtonClicked", kOk}, {"onCancelButtonClicked", kCancel}});
        binding.widgetClasses<control::Buttons<TouchPriority::kMessageBoxButtons>, control::AutoAnimateNode>();
    }
    void setMessage(const std::string& text);
    void setButton(int button, bool visible, const std::string& title);
    engine::Node* okButton() const { return okButton_.get(); }
    /// Called when the player taps a button. Closes the box, then calls `callback`. Does nothing if the box is already
    /// closing.
    void onButtonClicked(int button);
    void reset() { callback = nullptr; }

    Callback callback;
    /// Closes the message box. Set by the message box.
    std::function<void()> closeBox;
    /// Whether the buttons respond. False while the box is closing.
    bool buttonsRespond = true;

private:
    Owned<engine::TextLabel> messageLabel_;
    engine::Ref<engine::Font> messageFont_;  // font from the layout; long messages use a smaller one
    Owned<engine::Button> okButton_;
    Owned<engine::Button> cancelButton_;
    std::optional<engine::Point> okButtonPosition_;  // position of the OK button if there is also a Cancel button
    Owned<control::AutoAnimateNode> lineIcon1_;
    Owned<control::AutoAnimateNode> lineIcon2_;
    Owned<control::AutoAnimateNode> lineIcon3_;
};

/// Content of the message box that offers the first top-up. Shows up to four gifts that the player gets for it.
class ChargeRewardMessageBoxLayer : public LayoutWidget<ChargeRewardMessageBoxLayer, MessageBoxWithButtonLayer> {
public:
    using Base = MessageBoxWithButtonLayer;
    static constexpr auto kClass = Base::kClass;
    static void bind(Binding<ChargeRewardMessageBoxLayer>& binding) {
        binding.members({LAYOUT_MEMBER(icon1_), LAYOUT_MEMBER(icon2_), LAYOUT_MEMBER(icon3_), LAYOUT_MEMBER(icon4_),
                         LAYOUT_MEMBER(nameLabel1_), LAYOUT_MEMBER(nameLabel2_), LAYOUT_MEMBER(nameLabel3_),
                         LAYOUT_MEMBER(nameLabel4_), LAYOUT_MEMBER(particleSystem_)});
    }
    void onLayoutLoaded();
    void onEnter() override;
    void setIcon(int slot, const pb::entity::common::Looted& gift);

private:
    Owned<engine::Sprite> icon1_, icon2_, icon3_, icon4_;
    Owned<engine::TextLabel> nameLabel1_, nameLabel2_, nameLabel3_, nameLabel4_;
    Owned<engine::Particles> particleSystem_;
};

/// Content of the message box that asks the player to confirm a purchase. Shows the item and its price.
class PurchaseConfirmMessageBoxLayer : public LayoutWidget<PurchaseConfirmMessageBoxLayer, MessageBoxWithButtonLayer> {
public:
    using Base = MessageBoxWithButtonLayer;
    struct DisplayParam {
        pb::entity::common::LootedType lootType{};
        std::string name;
        std::uint32_t stock = 0;  // number of these items that the player already has
        engine::SpriteFrame* icon = nullptr;
        std::uint32_t purchaseCount = 0;
        std::uint32_t price = 0;
        pb::entity::common::Quality quality{};
        pb::entity::common::CurrencyType currencyType{};
    };

    static constexpr auto kClass = Base::kClass;
    static void bind(Binding<PurchaseConfirmMessageBoxLayer>& binding) {
        binding.members({LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(stockLabel_), LAYOUT_MEMBER(icon_),
                         LAYOUT_MEMBER(soulIcon_), LAYOUT_MEMBER(purchaseCountLabel_), LAYOUT_MEMBER(priceLabel_),
                         LAYOUT_MEMBER(fragmentIcon_), LAYOUT_MEMBER(currencyIcon_)});
        binding.widgetClasses<control::Buttons<TouchPriority::kSecondPopupControls>, control::FragmentIcon,
                              control::CurrencyIcon>();
    }
    void onLayoutLoaded();
    void setDisplayParam(const DisplayParam& displayParam);

private:
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> stockLabel_;
    Owned<engine::Sprite> icon_;
    Owned<engine::Sprite> soulIcon_;
    Owned<engine::TextLabel> purchaseCountLabel_;
    Owned<engine::TextLabel> priceLabel_;
    Owned<control::FragmentIcon> fragmentIcon_;
    Owned<control::CurrencyIcon> currencyIcon_;
};

}  // namespace qorv::panel::message_box
