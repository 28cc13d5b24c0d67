// Panel for the campaigns in the activity hub: Trial of Races, Trial of Classes and Expedition. Each campaign has its
// own stages, market and rankings, but all of them share the player's remaining attempts.
#pragma once
#include "scene/activity/HubPanel.h"
#include "scene/activity/compact_campaign/CompactCampaignUi.h"
#include "scene/activity/compact_campaign/RulePanel.h"
#include "scene/activity/market/MarketController.h"
#include "scene/battle_result/ClearResultPanel.h"
#include "scene/campaign/LevelEntryFlow.h"

namespace qorv::scene::activity::compact_campaign {

class CompactCampaignPanel : public HubPanel<CompactCampaignUi> {
public:
    using HubPanel::init;
    bool init(CompactCampaignType type);
    void onEnter() override;
    void refresh() override { view()->refresh(); }

private:
    using LevelRef = campaign_data::LevelRef;

    void onClosed(int reason) override;
    void onBattleButtonClicked(const LevelRef& level, bool isSweep);
    void onButtonClicked(int button);
    void invokeCampaignInfo();
    void invokeCampaignChallenge(const LevelRef& level);
    void invokeCampaignClear(const LevelRef& level);

    CompactCampaignType type_ = kRace;
    Owned<campaign::LevelEntryFlow> levelEntry_;
    Owned<market::MarketController> marketController_;
    Owned<RulePanel> rulePanel_;
    Owned<battle_result::ClearResultPanel> sweepResultPanel_;
};

}  // namespace qorv::scene::activity::compact_campaign
