#include "scene/battle_result/ResultScene.h"

#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "Routes.h"
#include "global_data/ActivityId.h"
#include "panel/OpenFeature.h"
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
    releaseUnused();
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
    mainUi_->enableButtons(false);

    formationComparePanel_ = uniqued_from_object(createNode<panel::formation_compare::FormationComparePanel>(battle));
    damageComparePanel_ = uniqued_from_object(createNode<panel::damage_compare::DamageComparePanel>(battle));
    if (!formationComparePanel_ || !damageComparePanel_) return false;
    if (!makePopup(conversationPanel_, "conversation panel") || !makePopup(itemReceivedPanel_, "item received panel") ||
        !makePopup(upgradeGuidePanel_, &Scene::onUpgradePanelClosed, "upgrade guide"))
        return false;
    conversationPanel_->closedCallback = [this](int) { showNextRareItem(); };
    itemReceivedPanel_->closedCallback = [this](int) { mainUi_->displayNextItem(); };
    return true;
}

void Scene::onEnterTransitionFinished() {
    ViewScene::onEnterTransitionFinished();
    if (std::exchange(hasEntered_, true)) return;  // don't repeat the sound after a visit to the top-up scene
    SoundManager::instance().playUiEffect(battle_->win() ? SoundManager::kWin : SoundManager::kLose);
}

// --- Presentation of the result

void Scene::showConversationPanel() {
    if (battle_->resultsShown) return finish();
    const auto& dialogues = battle_->dialogueIds;
    if (dialogues.empty() || !battle_->firstChallenge || !battle_->win()) return showNextRareItem();
    conversationPanel_->setDialogues({dialogues.begin(), dialogues.end()});
    addChild(conversationPanel_.get());
}

void Scene::showNextRareItem() {
    const auto& loots = battle_->replay->result().items();
    if (nextLoot_ >= loots.size()) return showRewardSelectionPanel();
    itemReceivedPanel_->view()->showLootWithMode(loots[nextLoot_++], panel::item_received::kOneItem);
    addChild(itemReceivedPanel_.get());
}

void Scene::showRewardSelectionPanel() {
    if (!battle_->lotteryItems || battle_->lotteryItems->empty()) return finish();
    if (!makePopup(rewardSelectionPanel_, "reward selection panel")) return finish();
    rewardSelectionPanel_->closedCallback = [this](int) { finish(); };
    rewardSelectionPanel_->setReplayData(battle_);
    addChild(rewardSelectionPanel_.get());
}

void Scene::finish() {
    if (std::exchange(operable_, true)) return;
    battle_->resultsShown = true;
    mainUi_->enableButtons(true);
    if (context_.tutorial == TutorialBattle::kFirstBattle)
        Guide::of(this).show<TutorialUi_step4>(mainUi_->exitButton());
    if (context_.tutorial == TutorialBattle::kSecondBattle)
        Guide::of(this).show<TutorialUi_step6>(mainUi_->exitButton());
    startMissions();
}

// --- Buttons

void Scene::onButtonClicked(int button) {
    if (!operable_) return;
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
    const std::uint32_t campaign = battle_->campaignClassId;
    if (context_.tutorial == TutorialBattle::kFirstBattle)
        return battle_->win() ? routes::toSecondBattleGuided(campaign) : routes::toFirstBattleGuided(campaign);
    if (context_.tutorial == TutorialBattle::kSecondBattle) townOption_ = ViewOption::kEquipHero;
    if (context_.tutorial == TutorialBattle::kChallenge) return routes::toArenaToRedeem();
    const bool isOfCampaign = context_.returnTo == Ident::kCampaign;
    if (townOption_ != ViewOption::kPlain)
        return isOfCampaign ? routes::toCampaignThenTown(campaign, townOption_) : routes::toTown(townOption_);
    switch (context_.returnTo) {
        case Ident::kCampaign:
            return routes::toCampaign(campaign);
        case Ident::kArena:
            return routes::toArena();
        case Ident::kFriendship:
            return routes::toEnemies();  // revenge battles start from the list of enemies
        case Ident::kMessage:
            return routes::toMailbox();
        default:
            break;
    }
    const int battle = int(context_.returnTo) - int(Ident::kActivityBattleFirst);
    constexpr std::uint32_t kActivities[] = {kStyxFerry, kRaceCampaign, kVocationCampaign, kExpeditionCampaign};
    if (battle >= 0 && battle < int(std::size(kActivities))) return routes::toActivityPanel(kActivities[battle]);
    routes::toTown();
}

void Scene::onUpgradePanelClosed(int reason) {
    struct Suggestion {
        int feature;  // `Feature` that must be unlocked to open the scene; 0 if none
        void (*go)();
    };
    static constexpr Suggestion kSuggestions[] = {{FORMATION, routes::toFormation},
                                                  {EQUIPMENT, routes::toEquipment},
                                                  {0, [] { routes::toHeroes(kHeroes); }},
                                                  {0, [] { routes::toShop(Ident::kTown); }}};
    if (reason < 0 || std::size_t(reason) >= std::size(kSuggestions)) return;
    const auto& [feature, go] = kSuggestions[reason];
    if (feature == 0 || panel::isFeatureOpen(*this, feature)) go();
}

// --- Tutorials and notices from the server

bool Scene::showEntry(const Entry& entry) {
    // After a tutorial battle, the tutorial continues first. Newly unlocked features are announced afterwards, in the
    // town.
    if (entry.kind == Entry::kEnableFeature && context_.tutorial != TutorialBattle::kNone) return false;
    if (entry.kind == Entry::kEnterTutorial && enterTutorial(static_cast<const mission::EnterTutorial&>(entry).payload))
        return true;
    if (entry.kind == Entry::kEnableFeature && static_cast<const mission::EnableFeature&>(entry).payload == SKILL) {
        leadToTown<TutorialUi_step33>(ViewOption::kEquipSkill);
        return true;
    }
    return showGain(entry);
}

bool Scene::enterTutorial(std::uint32_t event) {
    switch (event) {
        case EventList_Event_FIRST_TIME_SET_FORMATION:
        case EventList_Event_FIRST_TIME_EQUIP_HERO:
        case EventList_Event_FIRST_TIME_CHALLENGE_SECOND_LEVEL:
            startMissions();  // the current tutorial already covers this event; check for the next entry
            return true;
        case EventList_Event_FIRST_TIME_OPEN_STORAGE:
            leadToTown<TutorialUi_step26>(ViewOption::kOpenStorage);
            return true;
        default:
            return false;
    }
}

template <class Step>
void Scene::leadToTown(ViewOption option) {
    townOption_ = option;
    Guide::of(this).show<Step>(mainUi_->exitButton());
}

}  // namespace qorv::scene::battle_result

void qorv::routes::toBattleResult(scene::battle::BattleContext context,
                                  const std::shared_ptr<user_data::ReplayData>& battle) {
    scene::loading::goTo<scene::battle_result::Scene>(context, battle);
}
