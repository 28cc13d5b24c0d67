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
    /// `kResult`: face up, before the cards are shuffled. `kFree`, `kPaid`: face down. `kDrawnFree`, `kDrawnPaid`: just
    /// drawn and enlarged. `kDrawn`: drawn and back to normal size.
    enum Mode { kResult, kFree, kPaid, kDrawnFree, kDrawnPaid, kDrawn };

    static constexpr auto kClass = "scene::battle_result::RewardCard";
    static void bind(Binding<RewardCard>& b) {
        b.members({BOUND(itemCard_), BOUND(diamondLabel_)});
        b.handlers({{"onClicked", &RewardCard::onClicked}});
        b.embeds<control::ItemCard>();
    }
    /// Called when the player taps a card that hasn't been drawn yet.
    std::function<void()> clickCallback;

    void onLayoutLoaded();
    void onEnter() override;
    /// Shows one of the possible rewards.
    void setLooted(const Looted& looted);
    void setMode(Mode mode);
    void setTakenLooted(const Looted& looted, bool free);
    /// Prepares the card for the next draw. If it was drawn, it returns to its normal size. Otherwise, it shows the
    /// price of the next draw. `draws` is the number of previous draws.
    void prepareForDraw(unsigned draws);

private:
    bool isTaken() const { return mode_ >= kDrawnFree; }
    void onClicked();

    Mode mode_ = kResult;
    bool hasEntered_ = false;
    Owned<control::ItemCard> itemCard_;
    Owned<engine::TextLabel> diamondLabel_;
};

/// View for drawing reward cards. Its controls are disabled while an animation is playing.
class RewardSelectionUi : public control::popup_panel::PopupView<RewardSelectionUi> {
public:
    enum CloseReason { kLeft = 10, kNoMoreDraws = 11 };

    static constexpr auto kClass = "scene::battle_result::RewardSelectionUi";
    static constexpr auto kLayout = "interface/%s/battle_result_scene/reward_selection_panel";
    static void bind(Binding<RewardSelectionUi>& b) {
        b.members({BOUND(card1_), BOUND(card2_), BOUND(card3_), BOUND(card4_), BOUND(card5_), BOUND(card6_),
                   BOUND(card7_), BOUND(card8_), BOUND(exitButton_)});
        b.codes(&RewardSelectionUi::closeWithReason, {{"onExitButtonClicked", kLeft}});
        b.embeds<RewardCard, control::Buttons<kPopupControls>>();
    }
    void onLayoutLoaded();
    void setReplayData(const user_data::ReplayData& battle);
    void setRewardCardClickedCallback(std::function<void(int index)> clicked) { clicked_ = std::move(clicked); }

    /// Turns over the card at `index` and moves it to the front, then calls `shown`.
    void setLootedForCard(const Looted& looted, bool free, int index, std::function<void()> shown);
    /// Moves the drawn card back to its place and prepares all cards for the next draw.
    void prepareForDraw(int index, unsigned draws);
    void showExit() { exitButton_->setVisible(true); }

private:
    const char* enterTimeline() const override { return areDealt_ ? "wait" : "normal"; }
    void onEnterAnimationFinished() override { safeCallFunction(std::exchange(next_, {})); }
    void play(const char* timeline, std::function<void()> next = {});
    void shuffle();
    std::array<RewardCard*, 8> cards() const;

    bool areDealt_ = false;
    std::function<void()> next_;  // called when the current timeline ends
    std::function<void(int index)> clicked_;
    Owned<RewardCard> card1_, card2_, card3_, card4_, card5_, card6_, card7_, card8_;
    Owned<engine::Button> exitButton_;
};

enum RewardReceivedPanelCloseReason { kContinue, kExit };

/// Popup that shows the drawn reward. The player can draw another card or leave.
class RewardReceivedUi : public control::popup_panel::PopupView<RewardReceivedUi> {
public:
    static constexpr auto kClass = "scene::battle_result::RewardReceivedUi";
    static constexpr auto kLayout = "interface/%s/battle_result_scene/reward_received_panel";
    static void bind(Binding<RewardReceivedUi>& b) {
        b.members({BOUND(itemCard_), BOUND(particleSystem_)});
        b.codes(&RewardReceivedUi::closeWithReason,
                {{"onContinueButtonClicked", kContinue}, {"onExitButtonClicked", kExit}});
        b.embeds<control::ItemCard, control::AutoAnimateNode, control::Buttons<kSecondPopupControls>>();
    }
    void onLayoutLoaded() { initWidget(itemCard_, false); }
    void onEnter() override;
    void setLooted(const Looted& looted, bool canContinue);

private:
    const char* enterTimeline() const override;

    bool isRare_ = false;
    bool canContinue_ = true;
    Owned<control::ItemCard> itemCard_;
    Owned<engine::Particles> particleSystem_;
};

using RewardReceivedPanel = control::popup_panel::DefaultPanel<RewardReceivedUi, kSecondPopups>;

class RewardSelectionPanel : public control::popup_panel::DefaultPanel<RewardSelectionUi, kPopups>,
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
    void handleLevelBonusDraw(const LevelBonusDraw& answer, int index);
    void onReceivedPanelClosed(int reason);

    std::shared_ptr<user_data::ReplayData> battle_;
    int drawn_ = 0;  // index of the most recently drawn card
    Owned<RewardReceivedPanel> receivedPanel_;
};

}  // namespace qorv::scene::battle_result
