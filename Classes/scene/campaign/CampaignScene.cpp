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
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init(const SceneOptions& options) {
    if (!ViewScene::init()) return false;
    sceneOptions_ = options;
    mainUi_->setCampaign(options.campaignClassId);
    mainUi_->buttonCallback = [this](int) { goBack(); };
    mainUi_->statusBarButtonCallback = [this](int button) { onStatusBarButtonClicked(button); };
    mainUi_->chapterShownCallback = [this](std::uint32_t chapter) { onChapterShown(chapter); };
    mainUi_->levels()->battleCallback = [this](const auto& level, bool isSweep) {
        onBattleButtonClicked(level, isSweep);
    };
    mainUi_->levels()->rewardItemClickedCallback = [this](const auto& reward) { showReward(reward); };

    const bool isPopupCreated = createPopup(moneyExchangePanel_, &Scene::onMoneyExchangeClosed, "money exchange panel");
    if (!isPopupCreated) return false;
    moneyExchangePanel_->exchangedCallback = [this] { mainUi_->refresh(); };
    levelEntryFlow_ = uniqued_from_object(createNode<LevelEntryFlow>());
    levelEntryFlow_->challengeCallback = [this](const auto& level, bool useDiamond) {
        invokeLevelChallenge(level, useDiamond);
    };
    levelEntryFlow_->sweepCallback = [this](const auto& level, unsigned sweepCount) {
        invokeLevelClear(level, sweepCount);
    };
    levelEntryFlow_->purchasedCallback = [this] { mainUi_->refresh(); };
    addChild(levelEntryFlow_.get());
    SoundManager::instance().preloadMusic(kMusic);

    const bool hasProgress = CampaignData::get(options.campaignClassId).campaignClassId() != 0;
    if (hasProgress)
        campaignQueried();
    else
        invokeQueryCampaign();
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    constexpr bool kLoops = true;
    SoundManager::instance().playMusic(kMusic, kLoops);
}

void Scene::onExit() {
    ViewScene::onExit();
    SoundManager::instance().stopMusic();
}

// --- The player's progress

void Scene::invokeQueryCampaign() {
    const auto handleResponse = [this](const contract::campaign_data::CampaignGet& response) {
        CampaignData::put(response.campaign());
        campaignQueried();
    };
    callServer<contract::campaign_data::CampaignGet>(
        this, "QUERY_CAMPAIGN", handleResponse, {.onCancelled = [this] { goBack(); }}, sceneOptions_.campaignClassId);
}

void Scene::campaignQueried() {
    mainUi_->chapters()->refresh();
    if (mainUi_->chapters()->count() > 0) mainUi_->chapters()->select(initialChapterIndex());
    if (sceneOptions_.isTutorial()) return showTutorial();
    startMissions();
}

bool Scene::isChapterEnabled(std::uint32_t chapterIndex) const {
    const auto chapter = CampaignData::get(sceneOptions_.campaignClassId).chapterForIndex(chapterIndex);
    return chapter && chapter->state() == campaign_data::kUnlockedState;
}

std::uint32_t Scene::initialChapterIndex() const {
    const auto campaign =
        asset_mgr::CampaignInfoManager::instance()->informationForClassId(sceneOptions_.campaignClassId);
    const int requestedIndex = campaign ? campaign->indexForChapterClassId(sceneOptions_.chapterClassId) : -1;
    const std::uint32_t lastPlayedIndex =
        PlayerStorage::instance().localStorage_.campaign_progress().last_challenged_chpater();
    const std::uint32_t index = requestedIndex >= 0 ? std::uint32_t(requestedIndex) : lastPlayedIndex;
    constexpr std::uint32_t kFirstChapter = 0;
    return isChapterEnabled(index) ? index : kFirstChapter;
}

/// Scrolls to the stage (level) that `sceneOptions_` requests, and clears this request. Without a request, scrolls to
/// the stage that was played last or, if it is in another chapter, to the last available stage.
void Scene::onChapterShown(std::uint32_t chapterIndex) {
    const auto& progress = PlayerStorage::instance().localStorage_.campaign_progress();
    std::uint32_t levelClassId = std::exchange(sceneOptions_.levelClassId, 0);
    const bool wasPlayedLast = progress.last_challenged_chpater() == chapterIndex;
    if (levelClassId == 0 && wasPlayedLast) levelClassId = progress.last_challenged_level();
    constexpr float kImmediately = 0;
    LevelListScrollView& levels = *mainUi_->levels();
    const bool isLevelFound = levels.scrollToLevelClassId(levelClassId, kImmediately);
    if (!isLevelFound) levels.scrollToLastAvailableLevel(kImmediately);
}

/// Shows the current tutorial step. A step that points at a stage's battle button waits until that button is enabled.
void Scene::showTutorial() {
    using namespace panel::tutorial;
    // Returns a function that finds a stage's battle button. The guide calls this function in each frame until the
    // button is enabled.
    const auto battleButtonFinder = [this](unsigned levelIndex) -> Guide::Controls {
        return [this, levelIndex]() -> std::vector<engine::Node*> {
            const auto* const icon = mainUi_->levels()->levelIcon(levelIndex);
            engine::Node* const battleButton = icon ? icon->enabledBattleButton() : nullptr;
            if (!battleButton) return {};
            return {battleButton};
        };
    };
    Guide& guide = Guide::of(this);
    if (sceneOptions_.tutorial == TutorialBattle::kFirstBattle)
        return guide.show<TutorialUi_step3>(battleButtonFinder(0));
    if (sceneOptions_.tutorial == TutorialBattle::kSecondBattle)
        return guide.show<TutorialUi_step5>(battleButtonFinder(1));
    // The other tutorials continue in the town, so point at the exit button.
    engine::Node* const exitButton = mainUi_->exitButton();
    if (sceneOptions_.townOption == ViewOption::kEquipHero) guide.show<TutorialUi_step7>(exitButton);
    if (sceneOptions_.townOption == ViewOption::kOpenStorage) guide.show<TutorialUi_step27>(exitButton);
    if (sceneOptions_.townOption == ViewOption::kEquipSkill) guide.show<TutorialUi_step34>(exitButton);
}

// --- Buttons

void Scene::goBack() { routes::toTown(sceneOptions_.townOption); }

void Scene::onStatusBarButtonClicked(int button) {
    using control::PlayerInformationBar;
    if (button == PlayerInformationBar::kDiamond) routes::pushChargeScene();
    if (button == PlayerInformationBar::kVip) routes::showVipPopup();
    if (button == PlayerInformationBar::kCoin) addChild(moneyExchangePanel_.get());
}

void Scene::onMoneyExchangeClosed(int reason) {
    if (reason == panel::money_exchange::kCharge) routes::pushChargeScene();
}

/// Starts a battle or a sweep (auto-complete). Tutorial battles have no dialogues, and skip the checks in
/// `levelEntryFlow_`, because a new player always has enough energy and attempts.
void Scene::onBattleButtonClicked(const LevelRef& level, bool isSweep) {
    const bool isTutorialBattle = sceneOptions_.tutorial != TutorialBattle::kNone && !isSweep;
    if (!isTutorialBattle) return levelEntryFlow_->enter(level, isSweep);
    constexpr bool kUseDiamond = false;
    invokeLevelChallenge(level, kUseDiamond);
}

void Scene::invokeLevelChallenge(const LevelRef& level, bool useDiamond) {
    auto options = callOptionsOf(level);
    // `gotoBattleScene` processes the response's events itself, so that their popups wait until after the battle.
    options.processEventsFirst = false;
    const bool showsDialogues = sceneOptions_.tutorial == TutorialBattle::kNone;
    const ReplayDataPtr battle = createReplayData(level, showsDialogues);
    const auto handleResponse = [this, level, battle](const contract::battle_data::LevelChallenge& response) {
        gotoBattleScene(level, battle, response);
    };
    callServer<contract::battle_data::LevelChallenge>(this, "CHALLENGING_LEVEL", handleResponse, std::move(options),
                                                      level.levelClassId, useDiamond);
}

void Scene::gotoBattleScene(const LevelRef& level, const ReplayDataPtr& battle,
                            const contract::battle_data::LevelChallenge& response) {
    battle->replay = std::make_shared<pb::entity::game::battle_data::Replay>(response.replay());
    battle->lotteryItems =
        std::make_shared<google::protobuf::RepeatedPtrField<pb::entity::common::Looted>>(response.lotteryItems());
    battle->lotteryBatchNo = response.lotteryBatchNo();

    const bool checkNow = false;  // the result scene shows the queued popups
    mission::MissionFlow::instance().putMissionsWithEventList(response.events(), checkNow);
    PlayerStorage::instance().setCampaignProgress(level.chapterIndex, level.levelClassId);
    TalkingDataSdk::instance().campaignFinished(std::to_string(level.levelClassId).c_str(), battle->win(), "normal");
    const bool showsAdvert = sceneOptions_.tutorial != TutorialBattle::kSecondBattle;
    routes::toBattle({Ident::kCampaign, sceneOptions_.tutorial, showsAdvert}, battle);
}

/// Sweeps (auto-completes) the stage `count` times.
void Scene::invokeLevelClear(const LevelRef& level, unsigned count) {
    constexpr bool kUseDiamond = false;
    const auto handleResponse = [this, level](const contract::battle_data::LevelClear& response) {
        PlayerStorage::instance().setCampaignProgress(level.chapterIndex, level.levelClassId);
        mainUi_->refresh();
        showSweepResult(level, response);
    };
    callServer<contract::battle_data::LevelClear>(this, "CLEAR_LEVEL", handleResponse, callOptionsOf(level),
                                                  level.levelClassId, count, kUseDiamond);
}

void Scene::showSweepResult(const LevelRef& level, const contract::battle_data::LevelClear& response) {
    const bool hasPanel = sweepResultPanel_ || createPopup(sweepResultPanel_, "sweep result panel");
    if (!hasPanel) return;
    sweepResultPanel_->view()->setResult(level.campaignClassId, level.levelClassId, response.result());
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
            return showPostBattleEntry(entry);
    }
}

void Scene::processEnableChapter(std::uint32_t chapterClassId) {
    showNotification(localizedString("NEW_CHAPTER_AVAILABLE"));
    mainUi_->chapters()->refresh();
    const std::uint32_t index = CampaignData::get(sceneOptions_.campaignClassId).indexForClassId(chapterClassId);
    if (!isChapterEnabled(index)) return;
    SoundManager::instance().playUiEffect(SoundManager::kUpgrade);
    mainUi_->chapters()->select(index);
}

void Scene::processMissionForMarketAvailable(const mission::MarketAvailable& market) {
    auto* const box = showQuestionMessageBox(market.description);
    if (!box) return;
    box->setButtons("GOTO", "CANCEL", [activityId = market.activityId](Buttons button) {
        if (button == kOk) routes::toActivity(activityId);
    });
}

}  // namespace qorv::scene::campaign

namespace qorv::routes {

using scene::campaign::Scene;
using scene::campaign::SceneOptions;
using scene::loading::goTo;

void toCampaign(std::uint32_t campaignClassId) { goTo<Scene>(SceneOptions{.campaignClassId = campaignClassId}); }
void toCampaignLevel(std::uint32_t campaignClassId, std::uint32_t chapterClassId, std::uint32_t levelClassId) {
    goTo<Scene>(SceneOptions{campaignClassId, chapterClassId, levelClassId});
}
void toCampaignTutorial(std::uint32_t campaignClassId, scene::town::ViewOption townOption) {
    goTo<Scene>(SceneOptions{.campaignClassId = campaignClassId, .townOption = townOption});
}
void toFirstBattleTutorial(std::uint32_t campaignClassId) {
    goTo<Scene>(
        SceneOptions{.campaignClassId = campaignClassId, .tutorial = scene::battle::TutorialBattle::kFirstBattle});
}
void toSecondBattleTutorial(std::uint32_t campaignClassId) {
    goTo<Scene>(
        SceneOptions{.campaignClassId = campaignClassId, .tutorial = scene::battle::TutorialBattle::kSecondBattle});
}

}  // namespace qorv::routes
