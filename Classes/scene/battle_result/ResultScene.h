// Scene that shows the result of a battle step by step. Afterwards, the player can replay the battle, compare the teams
// or leave.
#pragma once
#include "panel/conversation/ConversationPanel.h"
#include "panel/damage_compare/DamageComparePanel.h"
#include "panel/formation_compare/FormationComparePanel.h"
#include "panel/item_received/ItemReceivedPanel.h"
#include "scene/MissionScene.h"
#include "scene/ViewScene.h"
#include "scene/battle/BattleContext.h"
#include "scene/battle_result/ResultViews.h"
#include "scene/battle_result/RewardSelection.h"
#include "scene/town/ViewOption.h"

namespace qorv::scene::battle_result {

class Scene : public ViewScene<MainUi, MissionScene> {
public:
    Scene();
    using ViewScene::init;
    bool init(battle::BattleContext context, const std::shared_ptr<user_data::ReplayData>& battle);
    void onEnterTransitionFinished() override;

private:
    // --- Presentation of the result. Each step starts the next one. If the player has already seen the result, all
    // steps before `finish` are skipped.
    void showConversationPanel();
    void showNextRareItem();
    void showRewardSelectionPanel();
    void finish();

    // --- Buttons
    void onButtonClicked(int button);
    void replay();
    void goBack();
    void onUpgradePanelClosed(int reason);

    // --- Tutorials and notices from the server
    bool showEntry(const mission::Entry& entry) override;
    /// Starts the tutorial for an event from a server response, unless the current tutorial already covers it. Returns
    /// false if this scene can't handle the event.
    bool startTutorial(std::uint32_t event);
    /// Starts a tutorial that points at the exit button, then continues in the town. `option` selects the step shown
    /// there.
    template <class Step>
    void continueTutorialInTown(town::ViewOption option);

    battle::BattleContext context_{Ident::kTown};
    /// Tutorial that continues in the town when the player leaves this scene, or `kPlain` for none.
    town::ViewOption townOption_ = town::ViewOption::kPlain;
    std::shared_ptr<user_data::ReplayData> battle_;
    int nextRareItemIndex_ = 0;
    bool hasEntered_ = false;
    bool isPresentationFinished_ = false;  // whether `finish` has been called; the buttons respond from then on

    Owned<panel::formation_compare::FormationComparePanel> formationComparePanel_;
    Owned<panel::damage_compare::DamageComparePanel> damageComparePanel_;
    Owned<panel::conversation::ConversationPanel> conversationPanel_;
    Owned<panel::item_received::ItemReceivedPanel> itemReceivedPanel_;
    Owned<UpgradeGuidePanel> upgradeGuidePanel_;
    Owned<RewardSelectionPanel> rewardSelectionPanel_;  // created on first use
};

}  // namespace qorv::scene::battle_result
