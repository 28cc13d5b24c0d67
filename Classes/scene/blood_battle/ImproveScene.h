// Blood battle scene in which the player buys a boost for the following fights. Boosts cost stars, which are earned in
// fights.
#pragma once
#include <array>

#include "control/AtlasNumber.h"
#include "control/popup_panel/DefaultPanel.h"
#include "scene/blood_battle/ImprovementMode.h"
#include "scene/blood_battle/LadderScene.h"

namespace qorv::scene::blood_battle {

class ImprovementCard : public LayoutWidget<ImprovementCard> {
public:
    static constexpr auto kClass = "scene::blood_battle::ImprovementCard";
    static void bind(Binding<ImprovementCard>& binding) {
        binding.members({LAYOUT_MEMBER(valueNode_), LAYOUT_MEMBER(starLabel_), LAYOUT_MEMBER(improveButton_)});
        binding.handlers({{"onImproveButtonClicked", &ImprovementCard::onClicked}});
    }
    std::function<void(int index)> clickCallback;

    void onLayoutLoaded(int index) { index_ = index; }
    void setStatusAddition(const Status::StatusAddition& addition, std::uint32_t availableStars);
    /// Returns whether the player can buy this boost.
    bool available() const { return isVisible() && improveButton_->isEnabled(); }

private:
    void onClicked() { safeCallFunction(clickCallback, index_); }

    int index_ = 0;
    Owned<engine::Node> valueNode_;
    Owned<control::LabelAtlasWithKerning> valueLabel_;
    Owned<engine::TextLabel> starLabel_;
    Owned<engine::Button> improveButton_;
};

class ImproveUi : public LayoutWidget<ImproveUi, engine::Layer>, public AdditionLabels {
public:
    static constexpr auto kClass = "scene::blood_battle::ImproveUi";
    static constexpr auto kLayout = "interface/%s/blood_battle_scene/improve_ui";
    static void bind(Binding<ImproveUi>& binding) {
        binding.members({LAYOUT_MEMBER(starLabels_), LAYOUT_MEMBER(card1_), LAYOUT_MEMBER(card2_),
                         LAYOUT_MEMBER(card3_), LAYOUT_MEMBER(card4_), LAYOUT_MEMBER(exitButton_)});
        binding.buttonHandlers(&ImproveUi::buttonCallback, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<ImprovementCard, control::Buttons<TouchPriority::kSceneButtons>>();
        bindAdditions(binding);
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void setMode(ImprovementMode mode) { playTimeline(mode == kInherit ? "inherit" : "normal"); }
    bool haveAvailableImprovement() const;
    void setImprovementCardClickedCallback(const std::function<void(int index)>& callback);
    /// Enables the exit button. The button is initially disabled if the player can afford a boost, because the player
    /// must then choose one.
    void enableExitButton() { exitButton_->setEnabled(true); }

private:
    /// Centres the cards if there are fewer than four.
    void centerCards(int count);
    std::array<ImprovementCard*, 4> cards() const { return {card1_.get(), card2_.get(), card3_.get(), card4_.get()}; }

    Owned<engine::TextLabel> starLabels_;
    Owned<ImprovementCard> card1_, card2_, card3_, card4_;
    Owned<engine::Button> exitButton_;
};

/// Popup at the start of a run. It shows how many stars the player gained yesterday, and how large a boost these stars
/// can buy.
class RewardMessageBoxLayer : public control::popup_panel::PopupView<RewardMessageBoxLayer> {
public:
    static constexpr auto kClass = "scene::blood_battle::RewardMessageBoxLayer";
    static constexpr auto kLayout = "interface/%s/blood_battle_scene/clearing_panel";
    static void bind(Binding<RewardMessageBoxLayer>& binding) {
        binding.members({LAYOUT_MEMBER(starLabel_), LAYOUT_MEMBER(multipleLabel_)});
        binding.buttonHandlers(&RewardMessageBoxLayer::closeWithReason, {{"onOkButtonClicked", 0}});
        binding.widgetClasses<control::Buttons<TouchPriority::kMessageBoxButtons>>();
    }
    void onLayoutLoaded();

private:
    Owned<engine::TextLabel> starLabel_, multipleLabel_;
};
using RewardMessageBox = control::popup_panel::DefaultPanel<RewardMessageBoxLayer, TouchPriority::kMessageBoxes>;

class ImproveScene : public LadderScene<ImproveUi> {
public:
    ImproveScene() : LadderScene(Ident::kBloodImprove) {}
    using LadderScene::init;
    bool init(ImprovementMode mode);
    void onEnterTransitionFinished() override;

private:
    void invokeBloodBattleAdditionChoose(int index);

    Owned<RewardMessageBox> rewardBox_;  // null except at the start of a run
};

}  // namespace qorv::scene::blood_battle
