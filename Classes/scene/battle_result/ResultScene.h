// The result of a battle, told step by step; then the player may look back at it, or go where he came from.
#pragma once
#include "panel/conversation/ConversationPanel.h"
#include "panel/damage_compare/DamageComparePanel.h"
#include "panel/formation_compare/FormationComparePanel.h"
#include "panel/item_received/ItemReceivedPanel.h"
#include "scene/MissionScene.h"
#include "scene/ViewScene.h"
#include "scene/battle/Way.h"
#include "scene/battle_result/ResultViews.h"
#include "scene/battle_result/RewardSelection.h"
#include "scene/town/ViewOption.h"

namespace qorv::scene::battle_result {

class Scene : public ViewScene<MainUi, MissionScene> {
public:
    Scene();
    using ViewScene::init;
    bool init(battle::Way way, const std::shared_ptr<user_data::ReplayData>& battle);
    void onEnterTransitionFinished() override;

private:
    // --- The result: each step leads to the next one. What the player has seen already begins with the last.
    void showConversationPanel();
    void showNextRareItem();
    void showRewardSelectionPanel();
    void finish();

    // --- What the player asks for then
    void onButtonClicked(int button);
    void replay();
    void goBack();
    void onUpgradePanelClosed(int reason);

    // --- What the server wants shown
    bool showEntry(const mission::Entry& entry) override;
    bool enterTutorial(std::uint32_t event);
    /// A lesson that begins with leaving.
    template <class Step>
    void leadToTown(town::ViewOption option);

    battle::Way way_{Ident::kTown};
    /// The town goes on with it.
    town::ViewOption townOption_ = town::ViewOption::kPlain;
    std::shared_ptr<user_data::ReplayData> battle_;
    int nextLoot_ = 0;
    bool hasEntered_ = false;
    bool operable_ = false;

    Owned<panel::formation_compare::FormationComparePanel> formationComparePanel_;
    Owned<panel::damage_compare::DamageComparePanel> damageComparePanel_;
    Owned<panel::conversation::ConversationPanel> conversationPanel_;
    Owned<panel::item_received::ItemReceivedPanel> itemReceivedPanel_;
    Owned<UpgradeGuidePanel> upgradeGuidePanel_;
    Owned<RewardSelectionPanel> rewardSelectionPanel_;  // made when it is needed
};

}  // namespace qorv::scene::battle_result
