#include "scene/surmount/SurmountScene.h"

#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/UserData/HeroSurmount.pb.h"
#include "Entity/Game/UserData/HeroSurmountData.pb.h"
#include "Routes.h"
#include "asset_mgr/CostTables.h"
#include "asset_mgr/MiscConfig.h"
#include "net/contract/Heroes.h"
#include "panel/ServerCall.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::surmount {

using net::remote_api::contract::game::user_data::HeroSurmount;
using user_data::PlayerData;
using utility::localizedString;

LAYOUT_CLASS(MainUi, "enter");
LAYOUT_CLASS(ResultUi);

// --- View

void MainUi::onLayoutLoaded() {
    initWidget(itemCard_);
    initWidget(surmountLevelIncrementRating_);
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

void MainUi::refresh(const HeroDataPtr& hero, std::uint32_t ownedSouls) {
    itemCard_->setHero(hero);
    // Despite their names, these two labels show soul counts.
    setLabel(potentialQuantityLabel_.get(), ownedSouls);
    setLabel(potentialRequiredLabel_.get(), hero->soulRequiredForSurmount());
    const std::uint32_t surmountLevel = hero->message().surmount_level();
    const std::uint32_t potential = hero->message().status().potential();
    if (hero->maxSurmountLevelReached()) {
        potentialIncrementLabel_->setValue(localizedString("POTENTIAL"), potential);
        potentialIncrementLabel_->setState(control::IncrementLabel::kMax);
        return surmountLevelIncrementRating_->setMaximum(localizedString("SURMOUNT_LEVEL"));
    }
    const auto* const upgradeTable =
        asset_mgr::SurmountInfoManager::instance()->informationForQuality(hero->information().quality());
    const bool hasUpgrade = upgradeTable && surmountLevel < std::uint32_t(upgradeTable->upgrade_size());
    const std::uint32_t potentialIncrease = hasUpgrade ? upgradeTable->upgrade(int(surmountLevel)).potential() : 0;
    potentialIncrementLabel_->setValues(localizedString("POTENTIAL"), potential, potential + potentialIncrease);
    surmountLevelIncrementRating_->setValues(localizedString("SURMOUNT_LEVEL"), surmountLevel, surmountLevel + 1);
}

// --- Result popup

void ResultUi::setResult(const pb::entity::game::user_data::HeroSurmountOutputData& result) {
    surmountRating_->setRating(result.surmount_level().to());
    const auto showChange = [](const Owned<control::IncrementLabel>& label, const char* titleKey, const auto& change) {
        label->setValues(localizedString(titleKey), change.from(), change.to());
    };
    showChange(potentialIncrement_, "POTENTIAL", result.potential());
    showChange(healthIncrement_, "HEALTH", result.health());
    showChange(attackIncrement_, "ATTACK", result.attack());
    showChange(defenseIncrement_, "DEFENSE", result.defense());
    showChange(speedIncrement_, "SPEED", result.speed());
    showChange(intelligenceIncrement_, "INTELLIGENCE", result.intelligence());
}

// --- Scene

bool Scene::init(Ident returnTo, const HeroSoulDataPtr& soul) {
    if (!soul || !ViewScene::init()) return false;
    returnIdent_ = returnTo;
    heroClassId_ = soul->key();
    hero_ = soul->hero();
    if (!hero_) {
        LOG_INFO("Can't find hero by class Id:%u", heroClassId_);
        return false;
    }
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    refresh();
    return createResultPanel();
}

std::uint32_t Scene::ownedSouls() const {
    return PlayerData::instance().quantityWithTypeForClassId(pb::entity::common::SOUL, heroClassId_);
}

void Scene::refresh() { mainUi_->refresh(hero_, ownedSouls()); }

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) goBack();
    if (button == MainUi::kConfirm) surmountHero();
}

void Scene::surmountHero() {
    if (hero_->maxSurmountLevelReached())
        showNotification(localizedString("MAX_LEVEL_REACHED"));
    else if (ownedSouls() < hero_->soulRequiredForSurmount())
        showNotification(localizedString("NO_ENOUGH_SOULS"));
    else
        invokeHeroSurmount();
}

void Scene::invokeHeroSurmount() {
    const auto showImprovedHero = [this](const HeroSurmount& response) {
        refresh();
        showResult(response.result());
    };
    panel::callServer<HeroSurmount>(this, "SURMOUNTING_HERO", showImprovedHero, {}, hero_->key());
}

bool Scene::maxLevelReached() const { return hero_->maxSurmountLevelReached(); }

void Scene::goBack() {
    // Only the hero scene opens this scene, so no other return target needs handling.
    if (returnIdent_ == Ident::kHeroManage) routes::toHeroes(kHeroSouls);
}

}  // namespace qorv::scene::surmount

void qorv::routes::toSurmounting(scene::Ident returnTo, const std::shared_ptr<user_data::HeroSoulData>& soul) {
    scene::loading::goTo<scene::surmount::Scene>(returnTo, soul);
}
