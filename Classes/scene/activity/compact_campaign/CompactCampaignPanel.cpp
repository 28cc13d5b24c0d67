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

// The server uses the same ID for all campaigns in the activity hub. It refers to the campaign that the client
// requested last.
constexpr std::uint32_t kCampaignClassId = 20002;

struct Kind {
    std::uint32_t activityId;
    const ActivityDataManager::Campaign& (ActivityDataManager::*get)() const;
    void (ActivityDataManager::*put)(const ActivityDataManager::Campaign&);
};
const Kind kKinds[] = {
    {kRaceCampaign, &ActivityDataManager::raceCampaignActivity, &ActivityDataManager::setRaceCampaignActivity},
    {kVocationCampaign, &ActivityDataManager::vocationCampaignActivity,
     &ActivityDataManager::setVocationCampaignActivity},
    {kExpeditionCampaign, &ActivityDataManager::expeditionCampaignActivity,
     &ActivityDataManager::setExpeditionCampaignActivity},
};

/// Limits each campaign's badge number to the player's remaining attempts. Needed after a sweep, because the response
/// to a sweep doesn't contain the new badge numbers.
void limitBadges() {
    auto& data = ActivityDataManager::instance();
    const std::uint32_t tries = user_data::PlayerData::instance().status().conditional_campaign_challenge_times_left();
    for (const Kind& kind : kKinds) {
        auto activity = (data.*kind.get)();
        activity.set_todo_count(std::min(activity.todo_count(), tries));
        (data.*kind.put)(activity);
    }
}

/// Returns the `Ident` to pass to a battle in this campaign, so that the player returns to the campaign afterwards. The
/// first of these values, `kActivityBattleFirst`, belongs to the Styx ferry. The campaigns follow in the order of
/// `CompactCampaignType`.
Ident returnFor(CompactCampaignType type) { return Ident(int(Ident::kActivityBattleFirst) + 1 + int(type)); }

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
    levelEntry_->challengeCallback = [this](const LevelRef& level, const auto& battle, bool) {
        invokeCampaignChallenge(level, battle);
    };
    levelEntry_->sweepCallback = [this](const LevelRef& level, unsigned) { invokeCampaignClear(level); };
    levelEntry_->boughtCallback = [this] { refresh(); };
    addChild(levelEntry_.get());

    controller_ = uniqued_from_object(createNode<market::MarketController>());
    controller_->currencyCallback = [this] { refresh(); };
    controller_->changedCallback = [this](const auto&) { view()->refreshMarket(controller_->market()); };
    view()->goods().itemClickedCallback = [this](unsigned index, int code) { controller_->onItemClicked(index, code); };
    addChild(controller_.get());

    rulePanel_ = uniqued_from_object(createNode<RulePanel>());
    sweepResultPanel_ = uniqued_from_object(createNode<battle_result::ClearResultPanel>());
    return rulePanel_ && sweepResultPanel_;
}

void CompactCampaignPanel::onEnter() {
    HubPanel::onEnter();
    invokeCampaignInfo();
}

/// Clears the market. Several campaigns use the same market type, and the server sells the products of the campaign
/// that the player visited last. An old product list could therefore lead to a purchase in the wrong market.
void CompactCampaignPanel::onClosed(int reason) {
    controller_->close(view()->goods());
    HubPanel::onClosed(reason);
}

void CompactCampaignPanel::onButtonClicked(int button) {
    if (button == CompactCampaignUi::kRule) addChild(rulePanel_.get());
    if (button == CompactCampaignUi::kResetMarket) controller_->askForReset();
}

/// Enters the stage (`level`), or reloads the campaign if the stage no longer exists. All campaigns in the activity hub
/// are stored under the same ID, so another campaign's stages may have replaced this one.
void CompactCampaignPanel::onBattleButtonClicked(const LevelRef& level, bool isSweep) {
    level.exists() ? levelEntry_->enter(level, isSweep) : invokeCampaignInfo();
}

// --- Server calls

void CompactCampaignPanel::invokeCampaignInfo() {
    const auto show = [this](const contract::CampaignInfo& answer) {
        asset_mgr::CampaignInfoManager::instance()->putCampaign(answer.information());
        campaign_data::CampaignData::put(answer.campaign());
        view()->showLevels(kCampaignClassId);
        controller_->setMarket(answer.market());
        view()->refreshMarket(controller_->market());
        view()->refreshRanking(answer.playerRanking(), answer.heroRanking());
        rulePanel_->view()->setRule(answer.rule());
        const auto put = kKinds[type_].put;
        if (answer.result().has_activity()) (ActivityDataManager::instance().*put)(answer.result().activity());
    };
    callServer<contract::CampaignInfo>(this, "REFRESHING", show, {}, kKinds[type_].activityId);
}

void CompactCampaignPanel::invokeCampaignChallenge(const LevelRef& level, const campaign::ReplayDataPtr& battle) {
    auto options = levelEntry_->callOptions(level);
    options.eventsFirst = false;
    const auto fight = [this, level, battle](const contract::CampaignChallenge& answer) {
        battle->replay = std::make_shared<pb::entity::game::battle_data::Replay>(answer.replay());
        mission::MissionFlow::instance().putMissionsWithEventList(answer.events(), false);
        TalkingDataSdk::instance().campaignFinished(std::to_string(level.levelClassId).c_str(), battle->win(),
                                                    "normal");
        routes::toBattle(returnFor(type_), battle);
    };
    callServer<contract::CampaignChallenge>(this, "CHALLENGING_LEVEL", fight, std::move(options), level.levelClassId);
}

void CompactCampaignPanel::invokeCampaignClear(const LevelRef& level) {
    const auto show = [this, level](const contract::CampaignClear& answer) {
        refresh();
        limitBadges();
        sweepResultPanel_->view()->setResult(level.campaignClassId, level.levelClassId, answer.result());
        addChild(sweepResultPanel_.get());
    };
    callServer<contract::CampaignClear>(this, "CHALLENGING_LEVEL", show, levelEntry_->callOptions(level),
                                        level.levelClassId);
}

// --- RuleUi

LAYOUT_CLASS(RuleUi, "enter", "exit");

void RuleUi::setRule(const std::string& text) {
    ruleLabel_->setText(text);
    scrollView_->scrollToTop();
}

}  // namespace qorv::scene::activity::compact_campaign
