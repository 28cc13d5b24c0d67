// The golden apple activity (limited-time event): the player chooses one of three goddesses and wins her friendship
// with offerings.
#pragma once
#include "scene/activity/HubPanel.h"
#include "scene/activity/golden_apple/RankingPanel.h"
#include "scene/activity/golden_apple/SacrificePanel.h"

namespace qorv::scene::activity::golden_apple {

// Has no `kLayout`, unlike the popups here: the cards are widgets inside the layout of
// `SelectGodnessUi`, which registers this class through `widgetClasses`.
class GodnessCard : public LayoutWidget<GodnessCard>, public GoddessParticles {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::GodnessCard";
    static void bind(Binding<GodnessCard>& binding) {
        binding.members({LAYOUT_MEMBER(friendshipGauge_), LAYOUT_MEMBER(giftIcon_)});
        binding.handlers({{"onClicked", &GodnessCard::onClicked}});
        binding.widgetClasses<FriendshipGaugeControl, control::Buttons<TouchPriority::kActivityButtons>>();
        bindParticles(binding);
    }
    // Receives the card's goddess, not a button code. `SelectGodnessUi::setGodnessClickedCallback`
    // sets it, and a later call replaces the earlier callback.
    std::function<void(Godness godness)> clickCallback;

    // Takes an argument, so the parent view has to call it for each card. Until then the card
    // counts as Hera's and its gauge isn't initialized.
    void onLayoutLoaded(Godness godness);
    void onEnter() override;
    // Reads the progress of `godness_`, so it is useful only after `onLayoutLoaded` has assigned
    // the goddess.
    void refresh();

private:
    void onClicked() { safeCallFunction(clickCallback, godness_); }

    Godness godness_ = Godness::kHera;
    Owned<FriendshipGaugeControl> friendshipGauge_;
    Owned<engine::Node> giftIcon_;
};

// View with the three cards. Clicks leave it by two routes: cards report a goddess, while the
// instruction and ranking buttons report a `Button` value through `buttonCallback`.
class SelectGodnessUi : public control::popup_panel::PopupView<SelectGodnessUi> {
public:
    enum Button { kInstruction, kRanking };
    static constexpr auto kClass = "scene::activity::golden_apple::SelectGodnessUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/golden_apple/godness_select_ui";
    static void bind(Binding<SelectGodnessUi>& binding) {
        binding.members({LAYOUT_MEMBER(godnessCard1_), LAYOUT_MEMBER(godnessCard2_), LAYOUT_MEMBER(godnessCard3_),
                         LAYOUT_MEMBER(heartLabel_)});
        // Exit is the only button here that closes the view; the others go to `buttonCallback`
        // below.
        binding.buttonHandlers(&SelectGodnessUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.buttonHandlers(&SelectGodnessUi::buttonCallback, {{"onInstructionButtonClicked", kInstruction},
                                                                  {"onShowRankingButtonClicked", kRanking}});
        binding.widgetClasses<GodnessCard, control::Buttons<TouchPriority::kActivityButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void refresh();
    void setGodnessClickedCallback(const std::function<void(Godness godness)>& callback);

private:
    // Lets `refresh` and the callback setup treat the cards alike. The pointers are borrowed from
    // the `Owned` members, so use the array at once and don't store it. A fourth card would need a
    // new member, a binding and a larger array.
    std::array<GodnessCard*, 3> cards() const {
        return {godnessCard1_.get(), godnessCard2_.get(), godnessCard3_.get()};
    }

    Owned<GodnessCard> godnessCard1_, godnessCard2_, godnessCard3_;
    Owned<engine::TextLabel> heartLabel_;
};

/// Popup with the rules of the golden apple activity. The text is part of the layout.
class InstructionUi : public control::popup_panel::PopupView<InstructionUi> {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::InstructionUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/golden_apple/help_ui";
    static void bind(Binding<InstructionUi>& binding) {
        binding.buttonHandlers(&InstructionUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<control::Buttons<TouchPriority::kPopupControls>>();
    }
};
using InstructionPanel = control::popup_panel::DefaultPanel<InstructionUi, TouchPriority::kPopups>;

// Hub of the activity. It connects the view's callbacks to the subpanels.
class SelectGodnessPanel : public HubPanel<SelectGodnessUi> {
public:
    bool init() override;
    // Also runs each time the sacrifice popup closes, so it must be fit for repeated calls.
    void refresh() override { view()->refresh(); }

private:
    // Created once in `init` and added again for each visit, so these panels keep their state
    // between visits. `SacrificePanel` therefore needs `setGodness` before each display.
    Owned<SacrificePanel> sacrificePanel_;
    Owned<RankingPanel> rankingPanel_;
    Owned<InstructionPanel> instructionPanel_;
};

}  // namespace qorv::scene::activity::golden_apple
