// Popup that appears after a victory. The player can draw up to three reward cards; the first draw is free. The server
// determines the rewards.
#pragma once
#include <array>
#include <memory>

#include "control/Decorations.h"
#include "control/ItemCard.h"
#include "control/popup_panel/DefaultPanel.h"
#include "engine/Particles.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::net::remote_api::contract::game::battle_data {
struct LevelBonusDraw;
}
namespace qorv::user_data {
struct ReplayData;
}

namespace qorv::scene::battle_result {

using pb::entity::common::Looted;

class RewardCard : public LayoutWidget<RewardCard> {
public:
    /// `kResult`: face up, before the cards are shuffled. `kFree`, `kPaid`: face down; the next draw is free or costs
    /// diamonds. `kDrawnFree`, `kDrawnPaid`: just drawn and enlarged. `kDrawn`: drawn and back to normal size.
    enum Mode { kResult, kFree, kPaid, kDrawnFree, kDrawnPaid, kDrawn };

    static constexpr auto kClass = "scene::battle_result::RewardCard";
    static void bind(Binding<RewardCard>& binding) {
        binding.members({LAYOUT_MEMBER(itemCard_), LAYOUT_MEMBER(diamondLabel_)});
        binding.handlers({{"onClicked", &RewardCard::onClicked}});
        binding.widgetClasses<control::ItemCard>();
    }
    /// Called when the player taps a card that hasn't been drawn yet.
    std::function<void()> clickCallback;

    void onLayoutLoaded();
    void onEnter() override;
    /// Shows one of the possible rewards.
    void setLooted(const Looted& looted);
    void setMode(Mode mode);
    /// Turns the card over and shows the reward that the player has drawn.
    void setTakenLooted(const Looted& looted, bool isFree);
    /// Prepares the card for the next draw. If it was drawn, it returns to its normal size. Otherwise, it shows the
    /// price of the next draw.
    void prepareForDraw(unsigned previousDraws);

private:
    bool isDrawn() const { return mode_ == kDrawnFree || mode_ == kDrawnPaid || mode_ == kDrawn; }
    void onClicked();

    Mode mode_ = kResult;
    bool hasEntered_ = false;
    Owned<control::ItemCard> itemCard_;
    Owned<engine::TextLabel> diamondLabel_;
};

/// View in which the player draws reward cards after a battle. Its controls are disabled while an animation is playing.
class RewardSelectionUi : public control::popup_panel::PopupView<RewardSelectionUi> {
public:
    enum CloseReason { kExitClicked = 10, kNoMoreDraws = 11 };

    static constexpr auto kClass = "scene::battle_result::RewardSelectionUi";
    static constexpr auto kLayout = "interface/%s/battle_result_scene/reward_selection_panel";
    static void bind(Binding<RewardSelectionUi>& binding) {
        binding.members({LAYOUT_MEMBER(card1_), LAYOUT_MEMBER(card2_), LAYOUT_MEMBER(card3_), LAYOUT_MEMBER(card4_),
                         LAYOUT_MEMBER(card5_), LAYOUT_MEMBER(card6_), LAYOUT_MEMBER(card7_), LAYOUT_MEMBER(card8_),
                         LAYOUT_MEMBER(exitButton_)});
        binding.buttonHandlers(&RewardSelectionUi::closeWithReason, {{"onExitButtonClicked", kExitClicked}});
        binding.widgetClasses<RewardCard, control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded();
    void setReplayData(const user_data::ReplayData& battle);
    void setRewardCardClickedCallback(std::function<void(int index)> callback) {
        cardClickedCallback_ = std::move(callback);
    }

    /// Turns over the card at `index` and moves it to the front, then calls `finishedCallback`.
    void setLootedForCard(const Looted& looted, bool isFree, int index, std::function<void()> finishedCallback);
    /// Moves the drawn card back to its place and prepares all cards for the next draw.
    void prepareForDraw(int index, unsigned previousDraws);
    void showExitButton() { exitButton_->setVisible(true); }

private:
    const char* enterTimeline() const override { return areShuffled_ ? "wait" : "normal"; }
    void onEnterAnimationFinished() override { safeCallFunction(std::exchange(timelineFinishedCallback_, {})); }
    /// Plays a timeline during which the controls are disabled, then calls `finishedCallback`.
    void playSelectionTimeline(const char* timeline, std::function<void()> finishedCallback = {});
    void shuffleCards();
    std::array<RewardCard*, 8> cards() const;

    bool areShuffled_ = false;
    std::function<void()> timelineFinishedCallback_;  // called once, when the current timeline ends
    std::function<void(int index)> cardClickedCallback_;
    Owned<RewardCard> card1_, card2_, card3_, card4_, card5_, card6_, card7_, card8_;
    Owned<engine::Button> exitButton_;
};

enum RewardReceivedPanelCloseReason { kContinue, kExit };

/// Popup that shows the drawn reward. The player can draw another card or leave.
class RewardReceivedUi : public control::popup_panel::PopupView<RewardReceivedUi> {
public:
    static constexpr auto kClass = "scene::battle_result::RewardReceivedUi";
    static constexpr auto kLayout = "interface/%s/battle_result_scene/reward_received_panel";
    static void bind(Binding<RewardReceivedUi>& binding) {
        binding.members({LAYOUT_MEMBER(itemCard_), LAYOUT_MEMBER(particleSystem_)});
        binding.buttonHandlers(&RewardReceivedUi::closeWithReason,
                               {{"onContinueButtonClicked", kContinue}, {"onExitButtonClicked", kExit}});
        binding.widgetClasses<control::ItemCard, control::AutoAnimateNode,
                              control::Buttons<TouchPriority::kSecondPopupControls>>();
    }
    void onLayoutLoaded() { initWidget(itemCard_); }
    void onEnter() override;
    void setLooted(const Looted& looted, bool canContinue);

private:
    const char* enterTimeline() const override;

    bool isRare_ = false;
    bool canContinue_ = true;
    Owned<control::ItemCard> itemCard_;
    Owned<engine::Particles> particleSystem_;
};

using RewardReceivedPanel = control::popup_panel::DefaultPanel<RewardReceivedUi, TouchPriority::kSecondPopups>;

class RewardSelectionPanel : public control::popup_panel::DefaultPanel<RewardSelectionUi, TouchPriority::kPopups>,
                             public panel::message_box::MessageBoxContainer {
public:
    RewardSelectionPanel() : MessageBoxContainer(this) {}
    bool init() override;
    void setReplayData(const std::shared_ptr<user_data::ReplayData>& battle);

private:
    using LevelBonusDraw = net::remote_api::contract::game::battle_data::LevelBonusDraw;

    void onRewardCardClicked(int index);
    bool haveEnoughDiamond() const;
    void invokeLevelBonusDraw(int index);
    void handleLevelBonusDraw(const LevelBonusDraw& response, int index);
    void onReceivedPanelClosed(int reason);

    std::shared_ptr<user_data::ReplayData> battle_;
    int drawnCardIndex_ = 0;  // index of the most recently drawn card
    Owned<RewardReceivedPanel> receivedPanel_;
};

}  // namespace qorv::scene::battle_result
