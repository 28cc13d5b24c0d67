// Top-up scene, in which the player buys diamonds and monthly cards with real money.
#pragma once
#include "Entity/Game/ShopData/ChargeOptionsData.pb.h"
#include "control/Decorations.h"
#include "control/tableview/TableList.h"
#include "net/BackgroundSyncClient.h"
#include "panel/Payment.h"
#include "scene/ViewScene.h"

namespace qorv::scene::charge {

// One row of the top-up list. `LabelListView::show` fills it through `refresh`, while
// `setItemState` receives just a state and no option. The row therefore keeps what it needs to
// know about its option in its own flags.
class LabelListItemLayer : public LayoutWidget<LabelListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "scene::charge::LabelListItemLayer";
    static constexpr auto kLayout = "interface/%s/charge_scene/fragment/label_list_item";
    static void bind(Binding<LabelListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(firstRechargeLabel_), LAYOUT_MEMBER(priceLabel_), LAYOUT_MEMBER(diamondLabel_),
                         LAYOUT_MEMBER(gift_), LAYOUT_MEMBER(giftLabel_), LAYOUT_MEMBER(descriptionLabel_),
                         LAYOUT_MEMBER(monthlyCardIcon_), LAYOUT_MEMBER(goldIcon_)});
        // The control classes among the bound members: `monthlyCardIcon_` is an `AnimationNode`
        // and `goldIcon_` an `AnimationSprite`. The other members have plain engine types.
        binding.widgetClasses<control::AnimationNode, control::AnimationSprite>();
    }
    void refresh(const panel::ChargeOption& option);
    void setItemState(control::tableview::Item::State state);

private:
    /// Plays the timeline that matches `isMonthly_` and `isHighlighted_`.
    void playStateTimeline();

    // Together with `isHighlighted_` this selects the timeline, so there are four combinations. A
    // change of either flag needs a call of `playStateTimeline` to become visible.
    bool isMonthly_ = false;
    bool isHighlighted_ = false;
    Owned<engine::TextLabel> firstRechargeLabel_;
    Owned<engine::TextLabel> priceLabel_;
    Owned<engine::TextLabel> diamondLabel_;
    Owned<engine::Node> gift_;  // contains `giftLabel_` and its caption
    Owned<engine::TextLabel> giftLabel_;
    Owned<engine::TextLabel> descriptionLabel_;
    Owned<control::AnimationNode> monthlyCardIcon_;
    Owned<control::AnimationSprite> goldIcon_;  // shows more gold for a higher price
};

// List of the charge options. The element type is const, so the rows can read the options but not
// change them.
class LabelListView
    : public control::tableview::SharedRowList<LabelListView, LabelListItemLayer,
                                               const google::protobuf::RepeatedPtrField<panel::ChargeOption>,
                                               TouchPriority::kSceneLists> {
public:
    static constexpr auto kClass = "scene::charge::LabelListView";
    static void bind(Binding<LabelListView>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    // Static, so it works just on the row and the option that it is given and can't depend on the
    // state of the list.
    static void show(LabelListItemLayer& row, const panel::ChargeOption& option) { row.refresh(option); }
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    // These values reach `buttonCallback` as plain integers: `kBack` is 0 and `kVip` is 1.
    enum Button { kBack, kVip };

    static constexpr auto kClass = "scene::charge::MainUi";
    static constexpr auto kLayout = "interface/%s/charge_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(labelListView_)});
        // `bind` is static and has no instance, so it names the callback by a pointer to member.
        // The scene can therefore assign `buttonCallback` to its own view later.
        binding.buttonHandlers(&MainUi::buttonCallback, {{"onExitButtonClicked", kBack}, {"onVipButtonClicked", kVip}});
        binding.widgetClasses<LabelListView, control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    // The list is a member bound from the layout, so it can't be initialized before the layout has
    // been loaded.
    void onLayoutLoaded() { initWidget(labelListView_); }
    void onEnter() override;
    // Dereferences the bound list, so call it only after the layout has been loaded. The view
    // keeps the ownership.
    LabelListView& options() const { return *labelListView_; }

private:
    Owned<LabelListView> labelListView_;
};

/// Top-up scene. It is pushed on top of a scene in which the player needs more diamonds. The back button returns to
/// that scene.
class Scene : public ViewScene<MainUi>, private net::BackgroundSyncClient::Delegate {
public:
    Scene();
    bool init() override;
    void onEnter() override;
    void onExit() override;

private:
    void onButtonClicked(int button);
    void requestChargeOptions();
    void onItemLabelClicked(unsigned index);
    // The content of the synchronization is ignored. Its arrival is just the signal to show the
    // next message about a credited payment.
    void onDataSynchronized(const net::BackgroundSyncClient::SyncData&) override {
        creditedPaymentMessages_.showNextMessage();
    }

    // Receives `this` while the scene is still under construction: the base classes are complete,
    // but neither the constructor's body nor `init` has run.
    panel::CreditedPaymentMessages creditedPaymentMessages_{this};
};

}  // namespace qorv::scene::charge
