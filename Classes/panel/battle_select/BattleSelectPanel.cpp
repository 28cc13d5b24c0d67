#include "panel/battle_select/BattleSelectPanel.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "asset_mgr/FeatureManager.h"
#include "utility/Labels.h"

namespace qorv::panel::battle_select {

LAYOUT_CLASS(BattleSelectUi);
LAYOUT_CLASS(BattleButton, control::kNavigateButtonTimelines);

using pb::entity::game::event_data::BLOOD_BATTLE;

void BattleButton::onLayoutLoaded() {
    const auto& features = *asset_mgr::FeatureManager::instance();
    setLabel(availableLevelLabel_.get(), features.levelForEnableFeature(BLOOD_BATTLE));
    NavigateButton::onLayoutLoaded();
    setMode(features.isEnabled(BLOOD_BATTLE) ? kNormal : kLocked);
}

void BattleSelectUi::onLayoutLoaded() {
    initWidget(bloodBattleButton_);
    bloodBattleButton_->clickCallback = [this](int reason) { closeWithReason(reason); };
}

engine::Node* BattleSelectUi::buttonForReason(int reason) const {
    if (reason == kCampaign) return campaignButton_.get();
    if (reason == kBloodBattle) return bloodBattleButton_.get();
    return exitButton_.get();
}

}  // namespace qorv::panel::battle_select
