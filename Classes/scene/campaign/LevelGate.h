// Stands between the buttons of a level list and what they ask for.
#pragma once
#include "panel/ServerCall.h"
#include "panel/conversation/ConversationPanel.h"
#include "panel/message_box/MessageBoxContainer.h"
#include "panel/recover/RecoverPanel.h"
#include "scene/campaign/LevelPlace.h"

namespace qorv::pb::entity::game::battle_data {
class Replay;
}
namespace qorv::user_data {
struct ReplayData;
}

namespace qorv::scene::campaign {

/// For the calls that fight or sweep there.
panel::ServerCallOptions toldToAnalytics(const LevelPlace& level);
/// A battle there, with how the level stood before: the answer's events change that, so they come afterwards.
std::shared_ptr<user_data::ReplayData> battleAt(const LevelPlace& level,
                                                const pb::entity::game::battle_data::Replay& replay,
                                                bool hasStory = true);

/// One press is enough: what the player lacks for the level, be it energy, tries or sweep tokens, is offered and
/// bought, and then the level goes on by itself. A child of whatever shows the list.
class LevelGate : public engine::Node, public panel::message_box::MessageBoxContainer {
public:
    /// With diamonds he pays for a battle beyond the tries of the day.
    std::function<void(const LevelPlace& level, bool useDiamond)> challengeCallback;
    std::function<void(const LevelPlace& level, unsigned count)> sweepCallback;
    /// The player has paid for something: purse and levels are to be shown anew.
    std::function<void()> boughtCallback;

    LevelGate() : MessageBoxContainer(this) {}

    /// The player has pressed a button of the level.
    void enter(const LevelPlace& level, bool isSweep);

private:
    /// Looks again at what is lacking now.
    void checkAndEnterBattle();
    void checkChallengeLevelRequirements();
    void checkLevelClearRequirements();
    void challengeLevel(bool useDiamond);

    // --- What is offered
    void showRecoverEnergyPanel();
    void onRecoverPanelClosed(int reason);
    void showMaxTimesReachedMessageBox();
    void showAskPurchaseTokenMessageBox(unsigned count);
    /// Else he is told, and can get more. `cancelled`: he does not.
    bool hasDiamonds(unsigned price, std::function<void()> cancelled = {});

    // --- What is bought
    void invokePurchase(std::uint32_t itemClassId, unsigned count, bool instantConsume);
    void invokeItemUse();
    void invokeLevelReset();
    void onBought();

    LevelPlace level_;
    bool isSweep_ = false;
    // Made when they are first needed.
    Owned<panel::recover::RecoverPanel> recoverPanel_;
    Owned<panel::conversation::ConversationPanel> conversationPanel_;
};

}  // namespace qorv::scene::campaign
