#include "scene/activity/compact_campaign/CompactCampaignPanel.h"

#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/ConditionalCampaignData/ConditionalCampaignInfoData.pb.h"
#include "Routes.h"
#include "TalkingDataSdk.h"
#include "asset_mgr/CampaignInfoManager.h"
#include "campaign_data/CampaignData.h"
#include "global_data/ActivityId.h"
#include "mission/MissionFlow.h"
#include "net/contract/Battle.h"
#include "panel/gallery/DetailPanels.h"
#include "scene/activity/ActivityDataManager.h"
#include "user_data/PlayerData.h"
#include "user_data/ReplayData.h"
#include "utility/Localization.h"

namespace qorv::scene::activity::compact_campaign {

namespace contract = net::remote_api::contract::game::conditional_campaign;
using panel::callServer;

namespace {

// The server uses this ID for all campaigns in the activity hub. It refers to the campaign that the client requested
// last.
constexpr std::uint32_t kCampaignClassId = 20002;

struct CampaignActivity {
    std::uint32_t activityId;
    const ActivityDataManager::Campaign& (ActivityDataManager::*getData)() const;
    void (ActivityDataManager::*setData)(const ActivityDataManager::Campaign&);
};
// Indexed by `CompactCampaignType`.
const CampaignActivity kCampaignActivities[] = {
    {kRaceCampaign, &ActivityDataManager::raceCampaignActivity, &ActivityDataManager::setRaceCampaignActivity},
    {kVocationCampaign, &ActivityDataManager::vocationCampaignActivity,
     &ActivityDataManager::setVocationCampaignActivity},
    {kExpeditionCampaign, &ActivityDataManager::expeditionCampaignActivity,
     &ActivityDataManager::setExpeditionCampaignActivity},
};

/// Limits each campaign's badge number to the player's remaining attempts. Needed after a sweep (auto-completed stage),
/// because its response doesn't contain the new badge numbers.
void limitBadgeNumbers() {
    auto& data = ActivityDataManager::instance();
    const std::uint32_t remainingAttempts =
        user_data::PlayerData::instance().status().conditional_campaign_challenge_times_left();
    for (const CampaignActivity& campaign : kCampaignActivities) {
        ActivityDataManager::Campaign campaignData = (data.*campaign.getData)();
        campaignData.set_todo_count(std::min(campaignData.todo_count(), remainingAttempts));
        (data.*campaign.setData)(campaignData);
    }
}

/// Returns the `Ident` to pass to a battle, so that the player returns to this campaign afterwards.
/// `kActivityBattleFirst` is the Styx ferry's value; the campaigns follow in the order of `CompactCampaignType`.
Ident returnIdentOf(CompactCampaignType type) {
    constexpr int kFirstCampaignIdent = int(Ident::kActivityBattleFirst) + 1;
    return Ident(kFirstCampaignIdent + int(type));
}

}  // namespace

bool CompactCampaignPanel::init(CompactCampaignType type) {
    if (!HubPanel::init()) return false;
    type_ = type;
    view()->setType(type);
    view()->buttonClickedCallback = [this](int button) { onButtonClicked(button); };
    view()->levels().battleCallback = [this](const LevelRef& level, bool isSweep) {
        onBattleButtonClicked(level, isSweep);
    };
    view()->levels().rewardItemClickedCallback = [this](const pb::entity::common::Looted& reward) {
        panel::gallery::showDetail(this, reward);
    };

    levelEntry_ = uniqued_from_object(createNode<campaign::LevelEntryFlow>());
    // Ignore `useDiamond` and `count`: these campaigns don't sell extra attempts, and each request sweeps
    // (auto-completes) a stage only once.
    levelEntry_->challengeCallback = [this](const LevelRef& level, bool /*useDiamond*/) {
        invokeCampaignChallenge(level);
    };
    levelEntry_->sweepCallback = [this](const LevelRef& level, unsigned /*count*/) { invokeCampaignClear(level); };
    levelEntry_->purchasedCallback = [this] { refresh(); };
    addChild(levelEntry_.get());

    marketController_ = uniqued_from_object(createNode<market::MarketController>());
    marketController_->currenciesChangedCallback = [this] { refresh(); };
    marketController_->marketChangedCallback = [this](const auto&) {
        view()->refreshMarket(marketController_->market());
    };
    view()->marketList().itemClickedCallback = [this](unsigned index, int rowAction) {
        marketController_->onItemClicked(index, rowAction);
    };
    addChild(marketController_.get());

    rulePanel_ = uniqued_from_object(createNode<RulePanel>());
    sweepResultPanel_ = uniqued_from_object(createNode<battle_result::ClearResultPanel>());
    return rulePanel_ && sweepResultPanel_;
}

void CompactCampaignPanel::onEnter() {
    HubPanel::onEnter();
    invokeCampaignInfo();
}

/// Clears the market, so that the next visit doesn't start with a stale product list. Several campaigns share a market
/// type, and the server sells the products of the campaign that was opened last. With a stale list, the player could
/// buy the wrong product.
void CompactCampaignPanel::onClosed(int reason) {
    marketController_->close(view()->marketList());
    HubPanel::onClosed(reason);
}

void CompactCampaignPanel::onButtonClicked(int button) {
    if (button == CompactCampaignUi::kRule) addChild(rulePanel_.get());
    if (button == CompactCampaignUi::kResetMarket) marketController_->offerMarketReset();
}

/// Enters the stage (`level`), or reloads the campaign if the stage no longer exists. All campaigns in the activity hub
/// are stored under one ID, so loading another campaign may have removed the stage.
void CompactCampaignPanel::onBattleButtonClicked(const LevelRef& level, bool isSweep) {
    if (level.exists())
        levelEntry_->enter(level, isSweep);
    else
        invokeCampaignInfo();
}

// --- Server calls

void CompactCampaignPanel::invokeCampaignInfo() {
    const auto handleResponse = [this](const contract::CampaignInfo& response) {
        asset_mgr::CampaignInfoManager::instance()->putCampaign(response.information());
        campaign_data::CampaignData::put(response.campaign());
        view()->showLevels(kCampaignClassId);
        marketController_->setMarket(response.market());
        view()->refreshMarket(marketController_->market());
        view()->refreshRanking(response.playerRanking(), response.heroRanking());
        rulePanel_->view()->setRule(response.rule());
        const auto storeActivity = kCampaignActivities[type_].setData;
        if (response.result().has_activity())
            (ActivityDataManager::instance().*storeActivity)(response.result().activity());
    };
    callServer<contract::CampaignInfo>(this, "REFRESHING", handleResponse, {}, kCampaignActivities[type_].activityId);
}

void CompactCampaignPanel::invokeCampaignChallenge(const LevelRef& level) {
    auto options = campaign::callOptionsOf(level);
    // `showBattle` processes the response's events itself, so that their popups wait until after the battle.
    options.processEventsFirst = false;
    const auto showBattle = [this, level,
                             battle = campaign::createReplayData(level)](const contract::CampaignChallenge& response) {
        battle->replay = std::make_shared<pb::entity::game::battle_data::Replay>(response.replay());
        constexpr bool kShowsPopupsNow = false;  // the popups appear after the battle
        mission::MissionFlow::instance().putMissionsWithEventList(response.events(), kShowsPopupsNow);
        TalkingDataSdk::instance().campaignFinished(std::to_string(level.levelClassId).c_str(), battle->win(),
                                                    "normal");
        routes::toBattle(returnIdentOf(type_), battle);
    };
    callServer<contract::CampaignChallenge>(this, "CHALLENGING_LEVEL", showBattle, std::move(options),
                                            level.levelClassId);
}

void CompactCampaignPanel::invokeCampaignClear(const LevelRef& level) {
    const auto showResult = [this, level](const contract::CampaignClear& response) {
        refresh();
        limitBadgeNumbers();
        sweepResultPanel_->view()->setResult(level.campaignClassId, level.levelClassId, response.result());
        addChild(sweepResultPanel_.get());
    };
    callServer<contract::CampaignClear>(this, "CHALLENGING_LEVEL", showResult, campaign::callOptionsOf(level),
                                        level.levelClassId);
}

// --- RuleUi

LAYOUT_CLASS(RuleUi, "enter", "exit");

void RuleUi::setRule(const std::string& text) {
    ruleLabel_->setText(text);
    scrollView_->scrollToTop();
}

}  // namespace qorv::scene::activity::compact_campaign
