#include "scene/battle_result/ResultScene.h"

#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "Routes.h"
#include "global_data/ActivityId.h"
#include "panel/FeatureCheck.h"
#include "panel/tutorial/Guide.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/ReplayData.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::scene::battle_result {

using namespace pb::entity::game::event_data;
using namespace panel::tutorial;
using battle::TutorialBattle;
using mission::Entry;
using town::ViewOption;
using utility::SoundManager;

Scene::Scene() : ViewScene(Ident::kBattleResult) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init(battle::BattleContext context, const std::shared_ptr<user_data::ReplayData>& battle) {
    if (!battle || !ViewScene::init()) return false;
    context_ = context;
    battle_ = battle;
    showAnnouncementBar(false);

    mainUi_->setViewMode(battle->type == user_data::ReplayData::kAgainstPlayer ? kDamage : kHeroGrowth);
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->finishedCallback = [this] { showConversationPanel(); };
    mainUi_->setDisplayItemCallback([this] { showNextRareItem(); });
    mainUi_->setBattleResult(*battle);
    mainUi_->enableButtons(false);  // until `finish` is called

    formationComparePanel_ = uniqued_from_object(createNode<panel::formation_compare::FormationComparePanel>(battle));
    damageComparePanel_ = uniqued_from_object(createNode<panel::damage_compare::DamageComparePanel>(battle));
    if (!formationComparePanel_ || !damageComparePanel_) return false;
    const bool hasPopups = createPopup(conversationPanel_, "conversation panel") &&
                           createPopup(itemReceivedPanel_, "item received panel") &&
                           createPopup(upgradeGuidePanel_, &Scene::onUpgradePanelClosed, "upgrade guide");
    if (!hasPopups) return false;
    conversationPanel_->closedCallback = [this](int) { showNextRareItem(); };
    itemReceivedPanel_->closedCallback = [this](int) { mainUi_->displayNextItem(); };
    return true;
}

void Scene::onEnterTransitionFinished() {
    ViewScene::onEnterTransitionFinished();
    const bool isReturning = std::exchange(hasEntered_, true);
    if (isReturning) return;  // don't repeat the sound after a visit to the top-up scene
    SoundManager::instance().playUiEffect(battle_->win() ? SoundManager::kWin : SoundManager::kLose);
}

// --- Presentation of the result

void Scene::showConversationPanel() {
    if (battle_->resultsShown) return finish();
    const auto& dialogues = battle_->dialogueIds;
    const bool hasConversation = !dialogues.empty() && battle_->firstChallenge && battle_->win();
    if (!hasConversation) return showNextRareItem();
    conversationPanel_->setDialogues({dialogues.begin(), dialogues.end()});
    addChild(conversationPanel_.get());
}

void Scene::showNextRareItem() {
    const auto& rareItems = battle_->replay->result().items();
    if (nextRareItemIndex_ >= rareItems.size()) return showRewardSelectionPanel();
    itemReceivedPanel_->view()->showLootWithMode(rareItems[nextRareItemIndex_++], panel::item_received::kOneItem);
    addChild(itemReceivedPanel_.get());
}

void Scene::showRewardSelectionPanel() {
    const bool canDrawRewards = battle_->lotteryItems && !battle_->lotteryItems->empty();
    if (!canDrawRewards) return finish();
    const bool isPopupCreated = createPopup(rewardSelectionPanel_, "reward selection panel");
    if (!isPopupCreated) return finish();
    rewardSelectionPanel_->closedCallback = [this](int) { finish(); };
    rewardSelectionPanel_->setReplayData(battle_);
    addChild(rewardSelectionPanel_.get());
}

void Scene::finish() {
    const bool wasFinished = std::exchange(isPresentationFinished_, true);
    if (wasFinished) return;
    battle_->resultsShown = true;  // so that the result appears without animations after a replay
    mainUi_->enableButtons(true);
    if (context_.tutorial == TutorialBattle::kFirstBattle)
        Guide::of(this).show<TutorialUi_step4>(mainUi_->exitButton());
    if (context_.tutorial == TutorialBattle::kSecondBattle)
        Guide::of(this).show<TutorialUi_step6>(mainUi_->exitButton());
    startMissions();
}

// --- Buttons

void Scene::onButtonClicked(int button) {
    if (!isPresentationFinished_) return;
    if (button == MainUi::kReplay) replay();
    if (button == MainUi::kFormationCompare) addChild(formationComparePanel_.get());
    if (button == MainUi::kDamageCompare) addChild(damageComparePanel_.get());
    if (button == MainUi::kUpgrade) addChild(upgradeGuidePanel_.get());
    if (button == MainUi::kExit) goBack();
}

void Scene::replay() {
    battle_->skippable = true;
    routes::toBattle(context_, battle_);
}

/// Returns to the scene from which the battle was started, unless a tutorial continues elsewhere.
void Scene::goBack() {
    const std::uint32_t campaignClassId = battle_->campaignClassId;
    if (context_.tutorial == TutorialBattle::kFirstBattle) {
        if (battle_->win()) return routes::toSecondBattleTutorial(campaignClassId);
        return routes::toFirstBattleTutorial(campaignClassId);
    }
    if (context_.tutorial == TutorialBattle::kSecondBattle) townOption_ = ViewOption::kEquipHero;
    if (context_.tutorial == TutorialBattle::kChallenge) return routes::toArenaRedeemTutorial();
    const bool hasTownTutorial = townOption_ != ViewOption::kPlain;
    if (hasTownTutorial) {
        // After a campaign battle, the tutorial first leads through the campaign scene.
        if (context_.returnTo == Ident::kCampaign) return routes::toCampaignTutorial(campaignClassId, townOption_);
        return routes::toTown(townOption_);
    }
    switch (context_.returnTo) {
        case Ident::kCampaign:
            return routes::toCampaign(campaignClassId);
        case Ident::kArena:
            return routes::toArena();
        case Ident::kFriendship:
            return routes::toEnemies();  // revenge battles start from the list of enemies
        case Ident::kMessage:
            return routes::toMailbox();
        default:
            break;
    }
    // Activities with battles, in the order of their scene IDs from `kActivityBattleFirst` to `kActivityBattleLast`.
    constexpr std::uint32_t kActivities[] = {kStyxFerry, kRaceCampaign, kVocationCampaign, kExpeditionCampaign};
    const int activityIndex = int(context_.returnTo) - int(Ident::kActivityBattleFirst);
    const bool isActivityBattle = activityIndex >= 0 && activityIndex < int(std::size(kActivities));
    if (isActivityBattle) return routes::toActivityPanel(kActivities[activityIndex]);
    routes::toTown();
}

void Scene::onUpgradePanelClosed(int reason) {
    constexpr int kNoFeature = 0;
    struct Suggestion {
        int feature;  // `Feature` that must be unlocked to open the scene, or `kNoFeature`
        void (*openScene)();
    };
    // Indexed by `UpgradeGuideUi::CloseReason`.
    static constexpr Suggestion kSuggestions[] = {{FORMATION, routes::toFormation},
                                                  {EQUIPMENT, routes::toEquipment},
                                                  {kNoFeature, [] { routes::toHeroes(kHeroes); }},
                                                  {kNoFeature, [] { routes::toShop(Ident::kTown); }}};
    const bool isSuggestionSelected = reason >= 0 && std::size_t(reason) < std::size(kSuggestions);
    if (!isSuggestionSelected) return;
    const auto& [feature, openScene] = kSuggestions[reason];
    const bool canOpenScene = feature == kNoFeature || panel::checkFeatureUnlocked(*this, feature);
    if (canOpenScene) openScene();
}

// --- Tutorials and notices from the server

bool Scene::showEntry(const Entry& entry) {
    // After a tutorial battle, the tutorial continues first. Newly unlocked features are announced afterwards, in the
    // town.
    if (entry.kind == Entry::kEnableFeature && context_.tutorial != TutorialBattle::kNone) return false;
    if (entry.kind == Entry::kEnterTutorial) {
        const std::uint32_t tutorialEvent = static_cast<const mission::EnterTutorial&>(entry).payload;
        const bool hasStarted = startTutorial(tutorialEvent);
        if (hasStarted) return true;
    }
    if (entry.kind == Entry::kEnableFeature) {
        const std::uint32_t feature = static_cast<const mission::EnableFeature&>(entry).payload;
        if (feature == SKILL) {
            continueTutorialInTown<TutorialUi_step33>(ViewOption::kEquipSkill);
            return true;
        }
    }
    return showPostBattleEntry(entry);
}

bool Scene::startTutorial(std::uint32_t event) {
    switch (event) {
        case EventList_Event_FIRST_TIME_SET_FORMATION:
        case EventList_Event_FIRST_TIME_EQUIP_HERO:
        case EventList_Event_FIRST_TIME_CHALLENGE_SECOND_LEVEL:
            startMissions();  // the current tutorial already covers this event, so show the next queued popup
            return true;
        case EventList_Event_FIRST_TIME_OPEN_STORAGE:
            continueTutorialInTown<TutorialUi_step26>(ViewOption::kOpenStorage);
            return true;
        default:
            return false;
    }
}

template <class Step>
void Scene::continueTutorialInTown(ViewOption option) {
    townOption_ = option;
    Guide::of(this).show<Step>(mainUi_->exitButton());
}

}  // namespace qorv::scene::battle_result

void qorv::routes::toBattleResult(scene::battle::BattleContext context,
                                  const std::shared_ptr<user_data::ReplayData>& battle) {
    scene::loading::goTo<scene::battle_result::Scene>(context, battle);
}
