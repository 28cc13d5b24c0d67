#include "scene/soulstar/SoulStarScene.h"

#include "Routes.h"
#include "panel/tutorial/Guide.h"
#include "scene/SceneSwitcher.h"
#include "scene/loading/LoadingScene.h"
#include "scene/soulstar_upgrade/UpgradeScene.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/StatusValues.h"

namespace qorv::scene::soulstar {

using utility::SceneSwitcher;

LAYOUT_CLASS(ListItemLayer, "normal", "disabled");
LAYOUT_CLASS(ListView);
LAYOUT_CLASS(MainUi, "enter");

// --- List

void ListItemLayer::onLayoutLoaded() {
    playTimelineOf(background_.get(), "normal");
    initWidget(levelLabel_, control::LevelLabel::kNormal, user_data::kMaxSoulStarLevel);
}

void ListItemLayer::setSoulStar(const user_data::SoulStarData& star) {
    control::showPicture(icon_.get(), {star.avatar(), /*scale=*/1});
    playTimeline(star.enabled() ? "normal" : "disabled");
    // A locked star only shows the player level that unlocks it.
    if (!star.enabled()) return setLabel(enabledLevelLabel_.get(), star.enabledLevel());
    const auto& message = star.message();
    const std::uint32_t requiredPoints = star.quantityRequiredForLevel(message.level() + 1);
    nameLabel_->setText(star.name());
    levelLabel_->setLevel(message.level());
    statusTypeLabel_->setText(utility::getStatusTitle(message.type()));
    valueLabel_->setText(star.modifierText(message.level(), "+"));
    setLabelForFraction(quantityLabel_.get(), message.count(), requiredPoints);
}

unsigned ListView::rowCount() const { return unsigned(user_data::PlayerData::instance().enabledSoulStars().size()); }

SoulStarDataPtr ListView::soulStarForIndex(unsigned index) const {
    return user_data::PlayerData::instance().enabledSoulStars().at(index);
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

// --- Scene

bool Scene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [](int) { routes::toTown(); };
    mainUi_->list().itemClickedCallback = [this](unsigned index, int action) { onItemClicked(index, action); };
    return true;
}

void Scene::onItemClicked(unsigned index, int action) {
    if (action == kUpgradeStar) gotoUpgradeScene(mainUi_->list().soulStarForIndex(index));
}

void Scene::gotoUpgradeScene(const SoulStarDataPtr& star) {
    SceneSwitcher::replace(createNode<soulstar_upgrade::Scene>(ident_, star));
}

// --- Tutorial

bool SceneWithTutorial::init() {
    if (!Scene::init()) return false;
    panel::tutorial::Guide::of(this).showMessages<panel::tutorial::TutorialUi_step48>();
    return true;
}

void SceneWithTutorial::gotoUpgradeScene(const SoulStarDataPtr& star) {
    SceneSwitcher::replace(createNode<soulstar_upgrade::SceneWithTutorial>(ident_, star));
}

}  // namespace qorv::scene::soulstar

void qorv::routes::toSoulStars() { scene::loading::goTo<scene::soulstar::Scene>(); }
void qorv::routes::toSoulStarsTutorial() { scene::loading::goTo<scene::soulstar::SceneWithTutorial>(); }
