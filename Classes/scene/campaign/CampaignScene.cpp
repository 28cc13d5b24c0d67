#include "scene/campaign/CampaignScene.h"

#include "Entity/Game/BattleData/LevelClearData.pb.h"
#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/CampaignData/Campaign.pb.h"
#include "Routes.h"
#include "TalkingDataSdk.h"
#include "asset_mgr/CampaignInfoManager.h"
#include "campaign_data/CampaignData.h"
#include "global_data/PlayerStorage.h"
#include "net/contract/Battle.h"
#include "panel/ServerCall.h"
#include "panel/gallery/DetailPanels.h"
#include "panel/tutorial/Guide.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/ReplayData.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::scene::campaign {

namespace contract = net::remote_api::contract::game;
using battle::TutorialBattle;
using campaign_data::CampaignData;
using global_data::PlayerStorage;
using mission::Entry;
using panel::callServer;
using panel::tutorial::Guide;
using town::ViewOption;
using utility::localizedString;
using utility::SoundManager;

namespace {
constexpr const char* kMusic = "media/music/town.mp3";
}  // namespace

Scene::Scene() : ViewScene(Ident::kCampaign) {
    releaseUnused();
    TRACE_CONSTRUCTION();
}

bool Scene::init(const Visit& visit) {
    if (!ViewScene::init()) return false;
    visit_ = visit;
    mainUi_->setCampaign(visit.campaignClassId);
    mainUi_->buttonCallback = [this](int) { goBack(); };
    mainUi_->statusBarButtonCallback = [this](int button) { onStatusBarButtonClicked(button); };
    mainUi_->chapterShownCallback = [this](std::uint32_t chapter) { onChapterShown(chapter); };
    mainUi_->levels()->battleCallback = [this](const auto& level, bool isSweep) {
        onBattleButtonClicked(level, isSweep);
    };
    mainUi_->levels()->rewardItemClickedCallback = [this](const auto& reward) { showReward(reward); };

    if (!makePopup(moneyExchangePanel_, &Scene::onMoneyExchangeClosed, "money exchange panel")) return false;
    moneyExchangePanel_->exchangedCallback = [this] { mainUi_->refresh(); };
    levelEntry_ = uniqued_from_object(createNode<LevelEntryFlow>());
    levelEntry_->challengeCallback = [this](const auto& level, const auto& battle, bool useDiamond) {
        invokeLevelChallenge(level, battle, useDiamond);
    };
    levelEntry_->sweepCallback = [this](const auto& level, unsigned count) { invokeLevelClear(level, count); };
    levelEntry_->boughtCallback = [this] {
        mainUi_->chapters()->refresh();
        mainUi_->refresh();
    };
    addChild(levelEntry_.get());
    SoundManager::instance().preloadMusic(kMusic);

    if (CampaignData::get(visit.campaignClassId).campaignClassId() != 0)
        campaignQueried();
    else
        invokeQueryCampaign();
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    SoundManager::instance().playMusic(kMusic, true);
}

void Scene::onExit() {
    ViewScene::onExit();
    SoundManager::instance().stopMusic();
}

// --- The player's progress

void Scene::invokeQueryCampaign() {
    const auto show = [this](const contract::campaign_data::CampaignGet& answer) {
        CampaignData::put(answer.campaign());
        campaignQueried();
    };
    callServer<contract::campaign_data::CampaignGet>(this, "QUERY_CAMPAIGN", show, {.cancelled = [this] { goBack(); }},
                                                     visit_.campaignClassId);
}

void Scene::campaignQueried() {
    mainUi_->chapters()->refresh();
    if (mainUi_->chapters()->count() > 0) mainUi_->chapters()->choose(chapterToShow());
    if (visit_.isGuided()) return showTutorial();
    startMissions();
}

bool Scene::isChapterEnabled(std::uint32_t chapterIndex) const {
    const auto chapter = CampaignData::get(visit_.campaignClassId).chapterForIndex(chapterIndex);
    return chapter && chapter->state() == campaign_data::kNormalState;
}

std::uint32_t Scene::chapterToShow() const {
    const auto campaign = asset_mgr::CampaignInfoManager::instance()->informationForClassId(visit_.campaignClassId);
    const int wanted = campaign ? campaign->indexForChapterClassId(visit_.chapterClassId) : -1;
    const std::uint32_t index =
        wanted >= 0 ? std::uint32_t(wanted)
                    : PlayerStorage::instance().localStorage_.campaign_progress().last_challenged_chpater();
    return isChapterEnabled(index) ? index : 0;
}

/// Scrolls to the stage (level) that `visit_` specifies, but only the first time. Otherwise, scrolls to the stage that
/// was played last. If that stage is in another chapter, scrolls to the last available stage.
void Scene::onChapterShown(std::uint32_t chapterIndex) {
    const auto& last = PlayerStorage::instance().localStorage_.campaign_progress();
    std::uint32_t level = std::exchange(visit_.levelClassId, 0);
    if (level == 0 && last.last_challenged_chpater() == chapterIndex) level = last.last_challenged_level();
    LevelListScrollView& levels = *mainUi_->levels();
    if (!levels.scrollToLevelClassId(level, 0)) levels.scrollToLastAvailableLevel(0);
}

/// Shows the current tutorial step. A step that points at a stage's battle button waits until that button is enabled.
void Scene::showTutorial() {
    using namespace panel::tutorial;
    const auto buttonOfLevel = [this](unsigned index) -> Guide::Controls {
        return [this, index]() -> std::vector<engine::Node*> {
            const auto* const icon = mainUi_->levels()->levelIcon(index);
            engine::Node* const button = icon ? icon->battleButton() : nullptr;
            return button ? std::vector{button} : std::vector<engine::Node*>();
        };
    };
    Guide& guide = Guide::of(this);
    if (visit_.tutorial == TutorialBattle::kFirstBattle) return guide.show<TutorialUi_step3>(buttonOfLevel(0));
    if (visit_.tutorial == TutorialBattle::kSecondBattle) return guide.show<TutorialUi_step5>(buttonOfLevel(1));
    engine::Node* const exit = mainUi_->exitButton();
    if (visit_.leadsTo == ViewOption::kEquipHero) guide.show<TutorialUi_step7>(exit);
    if (visit_.leadsTo == ViewOption::kOpenStorage) guide.show<TutorialUi_step27>(exit);
    if (visit_.leadsTo == ViewOption::kEquipSkill) guide.show<TutorialUi_step34>(exit);
}

// --- Buttons

void Scene::goBack() { routes::toTown(visit_.leadsTo); }

void Scene::onStatusBarButtonClicked(int button) {
    using control::PlayerInformationBar;
    if (button == PlayerInformationBar::kDiamond) routes::pushCharge();
    if (button == PlayerInformationBar::kVip) routes::showVip();
    if (button == PlayerInformationBar::kCoin) addChild(moneyExchangePanel_.get());
}

void Scene::onMoneyExchangeClosed(int reason) {
    if (reason == panel::money_exchange::kCharge) routes::pushCharge();
}

/// Starts a battle or a sweep. Tutorial battles skip the checks in `levelEntry_`, because a new player always has
/// enough energy and attempts for them.
void Scene::onBattleButtonClicked(const LevelRef& level, bool isSweep) {
    if (visit_.tutorial != TutorialBattle::kNone && !isSweep)
        return invokeLevelChallenge(level, battleAt(level, false), false);
    levelEntry_->enter(level, isSweep);
}

void Scene::invokeLevelChallenge(const LevelRef& level, const ReplayDataPtr& battle, bool useDiamond) {
    auto options = levelEntry_->callOptions(level);
    options.eventsFirst = false;
    const auto fight = [this, level, battle](const contract::battle_data::LevelChallenge& answer) {
        gotoBattleScene(level, battle, answer);
    };
    callServer<contract::battle_data::LevelChallenge>(this, "CHALLENGING_LEVEL", fight, std::move(options),
                                                      level.levelClassId, useDiamond);
}

void Scene::gotoBattleScene(const LevelRef& level, const ReplayDataPtr& battle,
                            const contract::battle_data::LevelChallenge& answer) {
    battle->replay = std::make_shared<pb::entity::game::battle_data::Replay>(answer.replay());
    battle->lotteryItems =
        std::make_shared<google::protobuf::RepeatedPtrField<pb::entity::common::Looted>>(answer.lotteryItems());
    battle->lotteryBatchNo = answer.lotteryBatchNo();

    mission::MissionFlow::instance().putMissionsWithEventList(answer.events(), false);
    PlayerStorage::instance().setCampaignProgress(level.chapterIndex, level.levelClassId);
    TalkingDataSdk::instance().campaignFinished(std::to_string(level.levelClassId).c_str(), battle->win(), "normal");
    routes::toBattle({Ident::kCampaign, visit_.tutorial, visit_.tutorial != TutorialBattle::kSecondBattle}, battle);
}

void Scene::invokeLevelClear(const LevelRef& level, unsigned count) {
    const auto show = [this, level](const contract::battle_data::LevelClear& answer) {
        PlayerStorage::instance().setCampaignProgress(level.chapterIndex, level.levelClassId);
        mainUi_->refresh();
        showSweepResult(level, answer);
    };
    callServer<contract::battle_data::LevelClear>(this, "CLEAR_LEVEL", show, levelEntry_->callOptions(level),
                                                  level.levelClassId, count, false);
}

void Scene::showSweepResult(const LevelRef& level, const contract::battle_data::LevelClear& answer) {
    if (!sweepResultPanel_ && !makePopup(sweepResultPanel_, "sweep result panel")) return;
    sweepResultPanel_->view()->setResult(level.campaignClassId, level.levelClassId, answer.result());
    addChild(sweepResultPanel_.get());
}

void Scene::showReward(const pb::entity::common::Looted& reward) {
    panel::gallery::showDetail(this, reward, panel::gallery::kSourceButton | panel::gallery::kGalleryButton);
}

// --- Notices from the server

bool Scene::showEntry(const Entry& entry) {
    switch (entry.kind) {
        case Entry::kEnableChapter:
            processEnableChapter(static_cast<const mission::EnableChapter&>(entry).payload);
            return true;
        case Entry::kMarketAvailable:
            processMissionForMarketAvailable(static_cast<const mission::MarketAvailable&>(entry));
            return true;
        default:
            return showGain(entry);
    }
}

void Scene::processEnableChapter(std::uint32_t chapterClassId) {
    showNotification(localizedString("NEW_CHAPTER_AVAILABLE"));
    mainUi_->chapters()->refresh();
    const std::uint32_t index = CampaignData::get(visit_.campaignClassId).indexForClassId(chapterClassId);
    if (!isChapterEnabled(index)) return;
    SoundManager::instance().playUiEffect(SoundManager::kUpgrade);
    mainUi_->chapters()->choose(index);
}

void Scene::processMissionForMarketAvailable(const mission::MarketAvailable& market) {
    auto* const box = showQuestionMessageBox(market.description);
    if (!box) return;
    box->setAnswers("GOTO", "CANCEL", [activity = market.activityId](Buttons button) {
        if (button == kOk) routes::toActivity(activity);
    });
}

}  // namespace qorv::scene::campaign

namespace qorv::routes {

using scene::campaign::Scene;
using scene::campaign::Visit;
using scene::loading::goTo;

void toCampaign(std::uint32_t campaignClassId) { goTo<Scene>(Visit{.campaignClassId = campaignClassId}); }
void toCampaignLevel(std::uint32_t campaignClassId, std::uint32_t chapterClassId, std::uint32_t levelClassId) {
    goTo<Scene>(Visit{campaignClassId, chapterClassId, levelClassId});
}
void toCampaignThenTown(std::uint32_t campaignClassId, scene::town::ViewOption tutorial) {
    goTo<Scene>(Visit{.campaignClassId = campaignClassId, .leadsTo = tutorial});
}
void toFirstBattleGuided(std::uint32_t campaignClassId) {
    goTo<Scene>(Visit{.campaignClassId = campaignClassId, .tutorial = scene::battle::TutorialBattle::kFirstBattle});
}
void toSecondBattleGuided(std::uint32_t campaignClassId) {
    goTo<Scene>(Visit{.campaignClassId = campaignClassId, .tutorial = scene::battle::TutorialBattle::kSecondBattle});
}

}  // namespace qorv::routes
