// Panel of the small campaigns in the activity hub. Each campaign has its own levels, market and rankings. The player's
// remaining attempts are shared by all of them.
#pragma once
#include "scene/activity/HubPanel.h"
#include "scene/activity/compact_campaign/CompactCampaignUi.h"
#include "scene/activity/compact_campaign/RulePanel.h"
#include "scene/activity/market/MarketCounter.h"
#include "scene/battle_result/ClearResultPanel.h"
#include "scene/campaign/LevelGate.h"

namespace qorv::scene::activity::compact_campaign {

class CompactCampaignPanel : public HubPanel<CompactCampaignUi> {
public:
    using HubPanel::init;
    bool init(CompactCampaignType type);
    void onEnter() override;
    void refresh() override { view()->refresh(); }

private:
    using LevelPlace = campaign_data::LevelPlace;

    void onClosed(int reason) override;
    void onBattleButtonClicked(const LevelPlace& level, bool isSweep);
    void onButtonClicked(int button);
    void invokeCampaignInfo();
    void invokeCampaignChallenge(const LevelPlace& level);
    void invokeCampaignClear(const LevelPlace& level);

    CompactCampaignType type_ = kRace;
    Owned<campaign::LevelGate> gate_;
    Owned<market::MarketCounter> counter_;
    Owned<RulePanel> rulePanel_;
    Owned<battle_result::ClearResultPanel> sweepResultPanel_;
};

}  // namespace qorv::scene::activity::compact_campaign
