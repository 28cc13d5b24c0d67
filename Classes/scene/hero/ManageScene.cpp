#include "scene/hero/ManageScene.h"

#include "Routes.h"
#include "panel/tutorial/Guide.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"

namespace qorv::scene::hero {

using user_data::PlayerData;

ManageScene::ManageScene() : ViewScene(Ident::kHeroManage) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool ManageScene::init(HeroContentType tab) {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->heroList().itemClickedCallback = [this](unsigned index, int action) { onHeroItemClicked(index, action); };
    mainUi_->soulList().itemClickedCallback = [this](unsigned index, int action) { onSoulItemClicked(index, action); };
    mainUi_->tabShownCallback = [this](HeroContentType) { checkEmptyList(); };
    mainUi_->setTab(tab);
    mainUi_->heroList().setListOption(HeroListView::kAllHeroes);
    mainUi_->refresh();
    if (!createPopup(heroDetailPanel_, &ManageScene::onHeroDetailPanelClosed, "hero detail panel") ||
        !createPopup(soulDetailPanel_, &ManageScene::onSoulDetailPanelClosed, "soul detail panel") ||
        !createPopup(heroReceivedPanel_, &ManageScene::onReceivedPanelClosed, "item received panel") ||
        !createPopup(summoningPanel_, &ManageScene::onSummoningPanelClosed, "summoning panel"))
        return false;
    heroDetailPanel_->view()->hideReplaceButton();
    return true;
}

void ManageScene::onEnter() {
    ViewScene::onEnter();
    checkEmptyList();
}

// --- Player input

void ManageScene::onButtonClicked(int button) {
    // Reset the tab and the scroll position. They are only kept while the player visits an upgrade scene, which
    // returns to this scene.
    ManageUi::clearState();
    if (button == ManageUi::kFormation) routes::toFormation();
    if (button == ManageUi::kExit) routes::toTown();
}

void ManageScene::onHeroItemClicked(unsigned index, int action) {
    const HeroDataPtr hero = mainUi_->heroList().heroForIndex(index);
    if (!hero) return;
    if (action == kShowHero) showDetailForHero(hero);
    if (action == kInheritHero) gotoInheritScene(hero);
    if (action == kTrainHero) gotoTrainScene(hero);
}

void ManageScene::onSoulItemClicked(unsigned index, int action) {
    const HeroSoulDataPtr soul = mainUi_->soulList().heroSoulForIndex(index);
    if (!soul) return;
    if (action == kShowSoul) showDetailForSoul(soul);
    if (action == kSummonHero) summonForHeroClassId(soul->key());
    if (action == kSurmountHero) showSurmountSceneForSoul(soul);
}

void ManageScene::checkEmptyList() {
    emptyListNotification_.remove();
    if (!mainUi_->isEmptyList()) return;
    const char* const textKey = mainUi_->tab() == kHeroes ? "EMPTY_HERO_LIST" : "EMPTY_SOUL_LIST";
    emptyListNotification_ = showNotification(utility::localizedString(textKey));
}

// --- Popups

void ManageScene::showDetailForHero(const HeroDataPtr& hero) {
    heroDetailPanel_->view()->setHero(hero);
    addChild(heroDetailPanel_.get());
}

void ManageScene::onHeroDetailPanelClosed(int reason) {
    if (reason != kTrain && reason != kInherit) return;
    const HeroDataPtr hero = heroDetailPanel_->view()->hero();
    if (!hero) return;
    if (reason == kTrain)
        gotoTrainScene(hero);
    else
        gotoInheritScene(hero);
}

void ManageScene::showDetailForSoul(const HeroSoulDataPtr& soul) {
    soulDetailPanel_->view()->setHeroSoul(soul);
    addChild(soulDetailPanel_.get());
}

void ManageScene::onSoulDetailPanelClosed(int reason) {
    if (reason != kSummon && reason != kSurmount) return;
    const HeroSoulDataPtr soul = soulDetailPanel_->view()->heroSoul();
    if (!soul) return;
    if (reason == kSummon)
        summonForHeroClassId(soul->key());
    else
        showSurmountSceneForSoul(soul);
}

void ManageScene::summonForHeroClassId(std::uint32_t heroClassId) {
    summoningPanel_->summonForHeroClassId(heroClassId);
    addChild(summoningPanel_.get());
}

void ManageScene::onSummoningPanelClosed(int reason) {
    if (reason != SummoningPanel::kSummoned) return;
    mainUi_->refreshWithClassId(summoningPanel_->heroClassId());
    heroReceivedPanel_->view()->showHeroSummoned(summoningPanel_->summonedHeroId());
    addChild(heroReceivedPanel_.get());
}

void ManageScene::onReceivedPanelClosed(int reason) {
    if (reason != panel::item_received::kShowHero) return;
    const std::uint32_t heroId = summoningPanel_->summonedHeroId();
    const HeroDataPtr hero = PlayerData::instance().heroForId(heroId);
    if (hero)
        showDetailForHero(hero);
    else
        LOG_WARNING("Can't find hero by id:%u", heroId);
}

// --- Navigation to other scenes

void ManageScene::gotoTrainScene(const HeroDataPtr& hero) {
    if (!checkTrainingUnlocked(*this)) return;
    mainUi_->saveState();
    routes::toTraining(ident_, hero);
}

void ManageScene::gotoInheritScene(const HeroDataPtr& hero) {
    if (!checkCanInherit(*this, *hero)) return;
    mainUi_->saveState();
    routes::toInheritance(ident_, hero);
}

void ManageScene::showSurmountSceneForSoul(const HeroSoulDataPtr& soul) {
    mainUi_->saveState();
    routes::toSurmounting(ident_, soul);
}

// --- Tutorial

bool ManageSceneWithTutorial::init(HeroContentType tab) {
    ManageUi::clearState();  // don't restore the scroll position: the tutorial points at the first row
    if (!ManageScene::init(tab)) return false;
    panel::tutorial::Guide::of(this).show<panel::tutorial::TutorialUi_step58>([this]() -> std::vector<engine::Node*> {
        engine::Node* const trainButton = mainUi_->heroList().trainButtonOfFirstRow();
        return trainButton ? std::vector{trainButton} : std::vector<engine::Node*>();
    });
    return true;
}

void ManageSceneWithTutorial::gotoTrainScene(const HeroDataPtr& hero) { routes::toTrainingTutorial(ident_, hero); }

}  // namespace qorv::scene::hero

void qorv::routes::toHeroes(HeroContentType content) { scene::loading::goTo<scene::hero::ManageScene>(content); }
void qorv::routes::toHeroesTutorial() { scene::loading::goTo<scene::hero::ManageSceneWithTutorial>(kHeroes); }
