// Checks the requirements before the player fights in a campaign stage (level) or sweeps it. A sweep repeats a
// completed stage without showing the battles.
#pragma once
#include "campaign_data/LevelRef.h"
#include "panel/ServerCall.h"
#include "panel/conversation/ConversationPanel.h"
#include "panel/message_box/MessageBoxContainer.h"
#include "panel/recover/RecoverPanel.h"

namespace qorv::user_data {
struct ReplayData;
}

namespace qorv::scene::campaign {

using campaign_data::LevelRef;
using ReplayDataPtr = std::shared_ptr<user_data::ReplayData>;

/// Creates the data for displaying a battle. The caller adds the replay from the server's response. Call this before
/// requesting the battle: the data depends on the player's progress in the stage, which a background sync may update
/// before the response arrives.
ReplayDataPtr createReplayData(const LevelRef& level, bool showsDialogues = true);

/// Returns options for the server call that starts a battle or a sweep (auto-complete). They report the start and any
/// failure of the call to the analytics SDK.
panel::ServerCallOptions callOptionsOf(const LevelRef& level);

/// Controller that starts a battle or a sweep (repeated battles that aren't shown) if the requirements are met. If the
/// player doesn't have enough energy, attempts or sweep tokens, offers them for sale and continues after the purchase.
/// Add this node to the view that shows the stages, so that its popups appear there.
class LevelEntryFlow : public engine::Node, public panel::message_box::MessageBoxContainer {
public:
    /// Called to start the battle. If `useDiamond` is true, the player pays diamonds for a battle beyond the daily
    /// limit.
    std::function<void(const LevelRef& level, bool useDiamond)> challengeCallback;
    std::function<void(const LevelRef& level, unsigned sweepCount)> sweepCallback;
    /// Called after a purchase, so that the view can refresh the displayed balances and stages.
    std::function<void()> purchasedCallback;

    LevelEntryFlow() : MessageBoxContainer(this) {}

    /// Call this when the player taps a stage's battle button or its sweep (auto-complete) button.
    void enter(const LevelRef& level, bool isSweep);

private:
    /// Starts the battle or the sweep if its requirements are met. Otherwise, lets the player buy the missing energy,
    /// attempts or tokens.
    void checkAndEnterBattle();
    void checkChallengeLevelRequirements();
    void checkLevelClearRequirements();
    void challengeLevel(bool useDiamond);
    void startBattle(bool useDiamond);
    bool areRequirementsMet() const;

    // --- Missing energy, attempts, tokens or diamonds
    void showRecoverEnergyPanel();
    void onRecoverPanelClosed(int reason);
    void showMaxTimesReachedMessageBox();
    void showAskPurchaseTokenMessageBox(unsigned tokenCount);
    /// Returns whether the player has enough diamonds. If not, offers a top-up. Calls `onCancelled` if the player
    /// declines it.
    bool requireDiamonds(unsigned price, std::function<void()> onCancelled = {});

    // --- Purchases
    /// Buys attempts beyond the stage's daily limit, then starts the battle or the sweep (auto-complete). For a battle,
    /// a single request does both.
    void purchaseAttempts(unsigned price);
    /// Purchases the item if the player has enough diamonds. If not, offers a top-up.
    void purchase(std::uint32_t itemClassId, unsigned count, bool instantConsume, unsigned price);
    void invokeItemUse();
    void invokeLevelReset();
    /// Called when the server has carried out a purchase. Continues with the battle or the sweep (auto-complete),
    /// unless the player had tried to cancel the purchase.
    void onPurchased(const net::remote_api::Contract& response);
    void onPurchaseCancelled();

    LevelRef level_;
    bool isSweep_ = false;
    // Created on first use.
    Owned<panel::recover::RecoverPanel> recoverPanel_;
    Owned<panel::conversation::ConversationPanel> conversationPanel_;
};

}  // namespace qorv::scene::campaign
