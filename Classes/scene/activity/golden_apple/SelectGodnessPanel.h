// The golden apple activity: the player chooses one of three goddesses and wins her friendship with offerings.
#pragma once
#include "scene/activity/HubPanel.h"
#include "scene/activity/golden_apple/RankingPanel.h"
#include "scene/activity/golden_apple/SacrificePanel.h"

namespace qorv::scene::activity::golden_apple {

class GodnessCard : public LayoutWidget<GodnessCard>, public Sparks {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::GodnessCard";
    static void bind(Binding<GodnessCard>& b) {
        b.members({BOUND(friendshipGauge_), BOUND(giftIcon_)});
        b.handlers({{"onClicked", &GodnessCard::onClicked}});
        b.embeds<FriendshipGaugeControl, control::Buttons<kActivityButtons>>();
        bindSparks(b);
    }
    std::function<void(Godness godness)> clickCallback;

    void onLayoutLoaded(Godness godness);
    void onEnter() override;
    void refresh();

private:
    void onClicked() { safeCallFunction(clickCallback, godness_); }

    Godness godness_ = Godness::kHera;
    Owned<FriendshipGaugeControl> friendshipGauge_;
    Owned<engine::Node> giftIcon_;
};

class SelectGodnessUi : public control::popup_panel::PopupView<SelectGodnessUi> {
public:
    enum Button { kInstruction, kRanking };
    static constexpr auto kClass = "scene::activity::golden_apple::SelectGodnessUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/golden_apple/godness_select_ui";
    static void bind(Binding<SelectGodnessUi>& b) {
        b.members({BOUND(godnessCard1_), BOUND(godnessCard2_), BOUND(godnessCard3_), BOUND(heartLabel_)});
        b.codes(&SelectGodnessUi::closeWithReason, {{"onExitButtonClicked", 0}});
        b.codes(&SelectGodnessUi::buttonCallback,
                {{"onInstructionButtonClicked", kInstruction}, {"onShowRankingButtonClicked", kRanking}});
        b.embeds<GodnessCard, control::Buttons<kActivityButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void refresh();
    void setGodnessClickedCallback(const std::function<void(Godness godness)>& callback);

private:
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
    static void bind(Binding<InstructionUi>& b) {
        b.codes(&InstructionUi::closeWithReason, {{"onExitButtonClicked", 0}});
        b.embeds<control::Buttons<kPopupControls>>();
    }
};
using InstructionPanel = control::popup_panel::DefaultPanel<InstructionUi, kPopups>;

class SelectGodnessPanel : public HubPanel<SelectGodnessUi> {
public:
    bool init() override;
    void refresh() override { view()->refresh(); }

private:
    Owned<SacrificePanel> sacrificePanel_;
    Owned<RankingPanel> rankingPanel_;
    Owned<InstructionPanel> instructionPanel_;
};

}  // namespace qorv::scene::activity::golden_apple
