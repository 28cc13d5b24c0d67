// Popup in which the player offers golden apples and hero souls to a goddess, and opens the gifts received in return.
#pragma once
#include "control/Decorations.h"
#include "panel/ItemPurchase.h"
#include "panel/item_received/ItemReceivedPanel.h"
#include "scene/activity/golden_apple/SoulSacrificePanel.h"

namespace qorv::scene::activity::golden_apple {

// `SacrificeUi::bind` ties each value to a handler name in the layout, and the click then arrives
// at `buttonCallback` as a plain int. A new button therefore needs a value here, an entry in
// `bind` and a case in the code that receives the int.
enum SacrificePanelButton { kOpenGift, kOfferApple, kOfferSouls, kOfferAllApples };

// View half of the popup. It reports the gift and offering buttons through `buttonCallback` and
// leaves the work to its owner, while the exit and ranking buttons go straight to
// `closeWithReason`.
class SacrificeUi : public control::popup_panel::PopupView<SacrificeUi>, public GoddessParticles {
public:
    // Passed on when the popup closes. `SelectGodnessPanel` compares the reason with
    // `kShowRanking` in its `closedCallback` and then opens the ranking, so the values must stay
    // distinct.
    enum CloseReason { kExit = 0, kShowRanking = 11 };
    static constexpr auto kClass = "scene::activity::golden_apple::SacrificeUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/golden_apple/sacrifice_ui";
    static void bind(Binding<SacrificeUi>& binding) {
        // `giftLabel_` isn't listed, so the layout supplies only `giftLabelNode_` and the label
        // itself has to be created in code.
        binding.members({LAYOUT_MEMBER(poster_), LAYOUT_MEMBER(friendshipGauge_), LAYOUT_MEMBER(giftLabelNode_),
                         LAYOUT_MEMBER(giftIcon_), LAYOUT_MEMBER(openButton_), LAYOUT_MEMBER(heartLabel_),
                         LAYOUT_MEMBER(appleQuantityLabel_)});
        binding.buttonHandlers(&SacrificeUi::buttonCallback, {{"onOpenButtonClicked", kOpenGift},
                                                              {"onSacrificeAppleButtonClicked", kOfferApple},
                                                              {"onSacrificeSoulButtonClicked", kOfferSouls},
                                                              {"onSacrificeAllAppleButtonClicked", kOfferAllApples}});
        binding.buttonHandlers(&SacrificeUi::closeWithReason,
                               {{"onExitButtonClicked", kExit}, {"onShowRankingButtonClicked", kShowRanking}});
        binding.widgetClasses<FriendshipGaugeControl, control::AutoAnimateNode,
                              control::Buttons<TouchPriority::kActivityPopupControls>>();
        bindParticles(binding);
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void setGodness(Godness godness);
    void refresh();

private:
    /// Returns the opening animation for the selected goddess. It shows only the offerings that she accepts.
    const char* enterTimeline() const override;

    // Stays at Hera until `setGodness` is called, so the owner must choose the goddess before it
    // shows the popup.
    Godness godness_ = Godness::kHera;
    Owned<engine::Sprite> poster_, giftIcon_;
    Owned<FriendshipGaugeControl> friendshipGauge_;
    Owned<engine::Node> giftLabelNode_;
    Owned<control::LabelAtlasWithKerning> giftLabel_;
    Owned<engine::Button> openButton_;
    Owned<engine::TextLabel> heartLabel_, appleQuantityLabel_;
};

// Controller half of the popup: it owns the state and the subpanels, while `SacrificeUi` owns the
// widgets.
class SacrificePanel : public control::popup_panel::DefaultPanel<SacrificeUi, TouchPriority::kActivityPopups>,
                       public panel::message_box::MessageBoxContainer {
public:
    SacrificePanel() : MessageBoxContainer(this) {}
    bool init() override;
    void setGodness(Godness godness);

private:
    void onButtonClicked(int button);
    void sacrificeApple(std::uint32_t count);
    void invokeGoldenApple(std::uint32_t count);
    void invokeGoldenAppleLottery();
    void updateActivity(const pb::entity::game::activity::GoldenAppleActivity& activity);

    // The view and `SoulSacrificePanel` each keep a `godness_` of their own, also starting at
    // Hera. A new choice has to reach all three, or an offering could go to a different goddess
    // than the one on display.
    Godness godness_ = Godness::kHera;
    Owned<SoulSacrificePanel> soulPanel_;
    Owned<panel::ItemPurchase> itemPurchase_;
    Owned<panel::item_received::ItemReceivedPanel> rewardPanel_;
};

}  // namespace qorv::scene::activity::golden_apple
