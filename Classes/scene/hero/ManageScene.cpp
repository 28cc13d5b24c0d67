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
    releaseUnused();
    TRACE_CONSTRUCTION();
}

bool ManageScene::init(HeroContentType content) {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->heroes().itemClickedCallback = [this](unsigned index, int code) { onHeroItemClicked(index, code); };
    mainUi_->souls().itemClickedCallback = [this](unsigned index, int code) { onSoulItemClicked(index, code); };
    mainUi_->tabShownCallback = [this](HeroContentType) { checkEmptyList(); };
    mainUi_->setTab(content);
    mainUi_->heroes().setListOption(HeroListView::kAllHeroes);
    mainUi_->refresh();
    if (!makePopup(heroDetailPanel_, &ManageScene::onHeroDetailPanelClosed, "hero detail panel") ||
        !makePopup(soulDetailPanel_, &ManageScene::onSoulDetailPanelClosed, "soul detail panel") ||
        !makePopup(receivedPanel_, &ManageScene::onReceivedPanelClosed, "item received panel") ||
        !makePopup(summoningPanel_, &ManageScene::onSummoningPanelClosed, "summoning panel"))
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
    ManageUi::clearState();
    if (button == ManageUi::kFormation) routes::toFormation();
    if (button == ManageUi::kExit) routes::toTown();
}

void ManageScene::onHeroItemClicked(unsigned index, int code) {
    const HeroDataPtr hero = mainUi_->heroes().heroForIndex(index);
    if (!hero) return;
    if (code == kShowHero) showDetailForHero(hero);
    if (code == kInheritHero) gotoInheritScene(hero);
    if (code == kTrainHero) gotoTrainScene(hero);
}

void ManageScene::onSoulItemClicked(unsigned index, int code) {
    const HeroSoulDataPtr soul = mainUi_->souls().heroSoulForIndex(index);
    if (!soul) return;
    if (code == kShowSoul) showDetailForSoul(soul);
    if (code == kSummonHero) summonForHeroClassId(soul->key());
    if (code == kSurmountHero) showSurmountSceneForSoul(soul);
}

void ManageScene::checkEmptyList() {
    emptyListNote_.remove();
    if (!mainUi_->isEmptyList()) return;
    emptyListNote_ =
        showNotification(utility::localizedString(mainUi_->tab() == kHeroes ? "EMPTY_HERO_LIST" : "EMPTY_SOUL_LIST"));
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
    reason == kTrain ? gotoTrainScene(hero) : gotoInheritScene(hero);
}

void ManageScene::showDetailForSoul(const HeroSoulDataPtr& soul) {
    soulDetailPanel_->view()->setHeroSoul(soul);
    addChild(soulDetailPanel_.get());
}

void ManageScene::onSoulDetailPanelClosed(int reason) {
    if (reason != kSummon && reason != kSurmount) return;
    const HeroSoulDataPtr soul = soulDetailPanel_->view()->heroSoul();
    if (!soul) return;
    reason == kSummon ? summonForHeroClassId(soul->key()) : showSurmountSceneForSoul(soul);
}

void ManageScene::summonForHeroClassId(std::uint32_t heroClassId) {
    summoningPanel_->summonForHeroClassId(heroClassId);
    addChild(summoningPanel_.get());
}

void ManageScene::onSummoningPanelClosed(int reason) {
    if (reason != SummoningPanel::kSummoned) return;
    mainUi_->refreshWithClassId(summoningPanel_->heroClassId());
    receivedPanel_->view()->showHeroSummoned(summoningPanel_->summonedHeroId());
    addChild(receivedPanel_.get());
}

void ManageScene::onReceivedPanelClosed(int reason) {
    if (reason != panel::item_received::kShowHero) return;
    const std::uint32_t heroId = summoningPanel_->summonedHeroId();
    if (const HeroDataPtr hero = PlayerData::instance().heroForId(heroId)) return showDetailForHero(hero);
    LOG_WARNING("Can't find hero by id:%u", heroId);
}

// --- Navigation to other scenes

void ManageScene::gotoTrainScene(const HeroDataPtr& hero) {
    if (!mayTrain(*this)) return;
    mainUi_->saveState();
    routes::toTraining(ident_, hero);
}

void ManageScene::gotoInheritScene(const HeroDataPtr& hero) {
    if (!mayInherit(*this, *hero)) return;
    mainUi_->saveState();
    routes::toInheritance(ident_, hero);
}

void ManageScene::showSurmountSceneForSoul(const HeroSoulDataPtr& soul) {
    mainUi_->saveState();
    routes::toSurmounting(ident_, soul);
}

// --- Tutorial

bool ManageSceneWithTutorial::init(HeroContentType content) {
    ManageUi::clearState();
    if (!ManageScene::init(content)) return false;
    panel::tutorial::Guide::of(this).show<panel::tutorial::TutorialUi_step58>([this]() -> std::vector<engine::Node*> {
        engine::Node* const button = mainUi_->heroes().trainButtonOfFirstRow();
        return button ? std::vector{button} : std::vector<engine::Node*>();
    });
    return true;
}

void ManageSceneWithTutorial::gotoTrainScene(const HeroDataPtr& hero) { routes::toTrainingGuided(ident_, hero); }

}  // namespace qorv::scene::hero

void qorv::routes::toHeroes(HeroContentType content) { scene::loading::goTo<scene::hero::ManageScene>(content); }
void qorv::routes::toHeroesGuided() { scene::loading::goTo<scene::hero::ManageSceneWithTutorial>(kHeroes); }
