#include "scene/soulstar_upgrade/UpgradeScene.h"

#include "Routes.h"
#include "asset_mgr/CostTables.h"
#include "control/SpriteReplacements.h"
#include "net/contract/Heroes.h"
#include "panel/ServerCall.h"
#include "panel/tutorial/Guide.h"
#include "utility/Labels.h"
#include "utility/Localization.h"
#include "utility/StatusValues.h"

namespace qorv::scene::soulstar_upgrade {

using asset_mgr::SoulStarConsumptionInfoManager;
using panel::tutorial::Guide;
using user_data::SoulStarData;

LAYOUT_CLASS(CrystalIcon, "health", "mana", "attack", "defense", "speed", "intelligence");
LAYOUT_CLASS(MainUi);

// --- Crystal

void CrystalIcon::onLayoutLoaded() {
    bar_ = uniqued_from_object(control::replaceByProgressBar(progressBar_.get()));
    constexpr engine::Point kVertical{0, 1};
    bar_->setGrowthDirection(kVertical);
}

void CrystalIcon::setStatusType(int type) {
    // Indexed by attribute type. The types start at 1.
    constexpr const char* kTimelines[] = {nullptr, "health", "mana", "attack", "defense", "speed", "intelligence"};
    const bool isValidType = type >= 1 && type <= 6;
    if (isValidType) return playTimeline(kTimelines[type]);
    LOG_INFO("invalid type %d", type);
    LOG_FAILED_ASSERTION();
}

void CrystalIcon::setPercent(float percent, bool animated) {
    targetPercent_ = percent < 100 ? std::max(percent, 0.0f) : 100;
    const bool mustAnimate = animated && targetPercent_ > displayedPercent_;
    if (!mustAnimate) showPercent(targetPercent_);
    if (mustAnimate == isAnimating_) return;
    isAnimating_ = mustAnimate;
    if (mustAnimate)
        schedule(&CrystalIcon::fillFurther);
    else
        unschedule(&CrystalIcon::fillFurther);
}

void CrystalIcon::fillFurther(float seconds) {
    constexpr float kPercentPerSecond = 100;
    const float newPercent = displayedPercent_ + seconds * kPercentPerSecond;
    if (newPercent < targetPercent_)
        showPercent(newPercent);
    else
        setPercent(targetPercent_, /*animated=*/false);  // also ends the animation
}

void CrystalIcon::showPercent(float percent) {
    displayedPercent_ = percent;
    bar_->setPercentage(percent);
}

// --- View

void MainUi::onLayoutLoaded() {
    initWidget(heroListView_);
    initWidget(soulListView_);
    initWidget(crystalIcon_);
    initWidget(levelLabel_, control::LevelLabel::kLargest, user_data::kMaxSoulStarLevel);
    schedule(&MainUi::updatePreview);
}

void MainUi::setSoulStar(const std::shared_ptr<SoulStarData>& star) {
    star_ = star;
    refresh();
}

void MainUi::refresh() {
    const auto star = star_.lock();
    if (!star) return;
    const auto type = star->message().type();
    const std::string title = utility::getStatusTitle(type);
    control::showPicture(icon_.get(), {star->avatar(), /*scale=*/1});
    crystalIcon_->setStatusType(type);
    nameLabel_->setText(star->name());
    statusTypeLabel_->setText(title);
    nextStatusTypeLabel_->setText(title);
    valueLabel_->setText(star->modifierText(star->message().level()));
    preview_.reset(*star);
    showPreview(*star, /*animated=*/false);
    heroListView_->refresh();
    soulListView_->refresh();
}

void MainUi::updatePreview(float seconds) {
    const auto star = star_.lock();
    if (!star) return;
    const bool hasPreviewChanged = preview_.animatePoints(seconds, *star);
    if (hasPreviewChanged) showPreview(*star, /*animated=*/true);
}

void MainUi::showPreview(const SoulStarData& star, bool animated) {
    levelLabel_->setLevel(preview_.level());
    nextValueLabel_->setText(star.modifierText(preview_.level() + 1));
    setLabel(currentQuantityLabel_.get(), preview_.points());
    setLabel(quantityRequiredLabel_.get(), preview_.requiredPoints());
    crystalIcon_->setPercent(preview_.percent(), animated);
}

std::vector<engine::Node*> MainUi::tutorialControls() const {
    // Put a non-empty list first, because the tutorial's hand icon points at the first control.
    engine::Node *firstList = heroListView_.get(), *secondList = soulListView_.get();
    if (heroListView_->rowCount() == 0) std::swap(firstList, secondList);
    return {firstList, secondList, confirmButton_.get()};
}

// --- Scene

bool Scene::init(Ident, const std::shared_ptr<SoulStarData>& star) {
    if (!star || !ViewScene::init()) return false;
    star_ = star;
    mainUi_->setSoulStar(star);
    mainUi_->heroList().itemClickedCallback = [this](unsigned index, int) { onHeroItemClicked(index); };
    mainUi_->soulList().itemClickedCallback = [this](unsigned index, int) { onSoulItemClicked(index); };
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    return true;
}

void Scene::onHeroItemClicked(unsigned index) {
    const auto& hero = mainUi_->heroList().recordForIndex(index);
    constexpr std::uint32_t kQuantity = 1;  // unlike souls, each hero is unique
    selectedHeroes_[hero->key()] = kQuantity;
    mainUi_->addPoint(SoulStarConsumptionInfoManager::instance()->pointForHero(hero->information().quality()));
}

void Scene::onSoulItemClicked(unsigned index) {
    const auto& soul = mainUi_->soulList().recordForIndex(index);
    ++selectedSouls_[soul->key()];
    mainUi_->addPoint(SoulStarConsumptionInfoManager::instance()->pointForHeroSoul(soul->information().quality()));
}

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) routes::toSoulStars();
    if (button == MainUi::kAbort) clearSelection();
    if (button == MainUi::kConfirm) confirmSelection();
}

void Scene::clearSelection() {
    selectedHeroes_.clear();
    selectedSouls_.clear();
    mainUi_->refresh();
}

void Scene::confirmSelection() {
    const bool isSelectionEmpty = selectedHeroes_.empty() && selectedSouls_.empty();
    if (isSelectionEmpty)
        showNotification(utility::localizedString("CHOOSE_HERO_OR_SOUL"));
    else
        invokeSoulStarUpgrade();
}

void Scene::invokeSoulStarUpgrade() {
    using net::remote_api::contract::game::user_data::SoulStarUpgrade;
    const auto showUpgradedStar = [this](const auto&) { clearSelection(); };
    panel::callServer<SoulStarUpgrade>(this, "UPGRADING_SOULSTAR", showUpgradedStar, {}, star_->message().type(),
                                       selectedHeroes_, selectedSouls_);
}

// --- Tutorial

bool SceneWithTutorial::init(Ident returnTo, const std::shared_ptr<SoulStarData>& star) {
    if (!Scene::init(returnTo, star)) return false;
    const bool hasNothingToSacrifice = mainUi_->heroList().rowCount() == 0 && mainUi_->soulList().rowCount() == 0;
    if (hasNothingToSacrifice) return true;
    Guide::of(this).show<panel::tutorial::TutorialUi_step49>([this] { return mainUi_->tutorialControls(); });
    return true;
}

void SceneWithTutorial::onButtonClicked(int button) {
    Guide::of(this).endStep();
    Scene::onButtonClicked(button);
}

}  // namespace qorv::scene::soulstar_upgrade
