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
    bar_->setChangeRate({0, 1});
}

void CrystalIcon::setStatusType(int type) {
    constexpr const char* kTimelines[] = {nullptr, "health", "mana", "attack", "defense", "speed", "intelligence"};
    if (type >= 1 && type <= 6) return playTimeline(kTimelines[type]);
    LOG_INFO("invalid type %d", type);
    ASSERTION_LINE();
}

void CrystalIcon::setPercent(float percent, bool animated) {
    target_ = percent < 100 ? std::max(percent, 0.0f) : 100;
    const bool rises = animated && target_ > shown_;
    if (!rises) show(target_);
    if (rises == isRising_) return;  // the animation is already running, or isn't needed
    isRising_ = rises;
    rises ? schedule(&CrystalIcon::rise) : unschedule(&CrystalIcon::rise);
}

void CrystalIcon::rise(float seconds) {
    constexpr float kPercentPerSecond = 100;
    const float percent = shown_ + seconds * kPercentPerSecond;
    percent < target_ ? show(percent) : setPercent(target_, false);
}

void CrystalIcon::show(float percent) {
    shown_ = percent;
    bar_->setPercentage(percent);
}

// --- View

void MainUi::onLayoutLoaded() {
    initWidget(heroListView_);
    initWidget(soulListView_);
    initWidget(crystalIcon_);
    initWidget(levelLabel_, control::LevelLabel::kLargest, user_data::kMaxSoulStarLevel);
    schedule(&MainUi::advance);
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
    control::showPicture(icon_.get(), {star->avatar(), 1});
    crystalIcon_->setStatusType(type);
    nameLabel_->setText(star->name());
    statusTypeLabel_->setText(title);
    nextStatusTypeLabel_->setText(title);
    valueLabel_->setText(star->modifierText(star->message().level()));
    preview_.show(*star);
    showPreview(*star, false);
    heroListView_->refresh();
    soulListView_->refresh();
}

bool MainUi::isOutdated() const {
    const auto star = star_.lock();
    return star && preview_.isOutdated(*star);
}

void MainUi::advance(float seconds) {
    const auto star = star_.lock();
    if (star && preview_.advance(seconds, *star)) showPreview(*star, true);
}

void MainUi::showPreview(const SoulStarData& star, bool animated) {
    levelLabel_->setLevel(preview_.level());
    nextValueLabel_->setText(star.modifierText(preview_.level() + 1));
    setLabel(currentQuantityLabel_.get(), preview_.count());
    setLabel(quantityRequiredLabel_.get(), preview_.required());
    crystalIcon_->setPercent(preview_.percent(), animated);
}

std::vector<engine::Node*> MainUi::controls() const {
    engine::Node *first = heroListView_.get(), *second = soulListView_.get();
    if (heroListView_->rowCount() == 0) std::swap(first, second);
    return {first, second, confirmButton_.get()};
}

// --- Scene

bool Scene::init(Ident, const std::shared_ptr<SoulStarData>& star) {
    if (!star || !ViewScene::init()) return false;
    star_ = star;
    mainUi_->setSoulStar(star);
    mainUi_->heroes().itemClickedCallback = [this](unsigned index, int) { onHeroItemClicked(index); };
    mainUi_->souls().itemClickedCallback = [this](unsigned index, int) { onSoulItemClicked(index); };
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    return true;
}

/// If the response to an upgrade was lost, a background sync may already have delivered the new star. The heroes and
/// souls that were selected for this upgrade no longer exist. In this case, discards the selection, selects only the
/// tapped record, and returns true.
template <class List, class Record>
bool Scene::discardUsedSelection(List& list, const Record& tapped) {
    if (!mainUi_->isOutdated()) return false;
    abort();
    list.select(*tapped);
    return true;
}

void Scene::onHeroItemClicked(unsigned index) {
    const auto hero = mainUi_->heroes().offer(index);
    if (discardUsedSelection(mainUi_->heroes(), hero)) return;
    heroes_[hero->key()] = 1;
    mainUi_->addPoint(SoulStarConsumptionInfoManager::instance()->pointForHero(hero->information().quality()));
}

void Scene::onSoulItemClicked(unsigned index) {
    const auto soul = mainUi_->souls().offer(index);
    if (discardUsedSelection(mainUi_->souls(), soul)) return;
    ++souls_[soul->key()];
    mainUi_->addPoint(SoulStarConsumptionInfoManager::instance()->pointForHeroSoul(soul->information().quality()));
}

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) routes::toSoulStars();
    if (button == MainUi::kAbort) abort();
    if (button == MainUi::kConfirm) confirm();
}

void Scene::abort() {
    heroes_.clear();
    souls_.clear();
    mainUi_->refresh();
}

void Scene::confirm() {
    if (!heroes_.empty() || !souls_.empty()) return invokeSoulStarUpgrade();
    showNotification(utility::localizedString("CHOOSE_HERO_OR_SOUL"));
}

void Scene::invokeSoulStarUpgrade() {
    using net::remote_api::contract::game::user_data::SoulStarUpgrade;
    panel::callServer<SoulStarUpgrade>(
        this, "UPGRADING_SOULSTAR", [this](const auto&) { abort(); }, {}, star_->message().type(), heroes_, souls_);
}

// --- Tutorial

bool SceneWithTutorial::init(Ident returnTo, const std::shared_ptr<SoulStarData>& star) {
    if (!Scene::init(returnTo, star)) return false;
    if (mainUi_->heroes().rowCount() + mainUi_->souls().rowCount() == 0) return true;
    Guide::of(this).show<panel::tutorial::TutorialUi_step49>([this] { return mainUi_->controls(); });
    return true;
}

void SceneWithTutorial::onButtonClicked(int button) {
    Guide::of(this).end();
    Scene::onButtonClicked(button);
}

}  // namespace qorv::scene::soulstar_upgrade
