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

void MainUi::refresh(const HeroDataPtr& hero, std::uint32_t souls) {
    itemCard_->setHero(hero);
    setLabel(potentialQuantityLabel_.get(), souls);
    setLabel(potentialRequiredLabel_.get(), hero->soulRequiredForSurmount());
    const std::uint32_t level = hero->message().surmount_level();
    const std::uint32_t potential = hero->message().status().potential();
    if (hero->maxSurmountLevelReached()) {
        potentialIncrementLabel_->setValue(localizedString("POTENTIAL"), potential);
        potentialIncrementLabel_->setState(control::IncrementLabel::kMax);
        return surmountLevelIncrementRating_->setMaximum(localizedString("SURMOUNT_LEVEL"));
    }
    const auto* const row =
        asset_mgr::SurmountInfoManager::instance()->informationForQuality(hero->information().quality());
    const std::uint32_t gain =
        row && level < std::uint32_t(row->upgrade_size()) ? row->upgrade(int(level)).potential() : 0;
    potentialIncrementLabel_->setValues(localizedString("POTENTIAL"), potential, potential + gain);
    surmountLevelIncrementRating_->setValues(localizedString("SURMOUNT_LEVEL"), level, level + 1);
}

// --- Result popup

void ResultUi::setResult(const pb::entity::game::user_data::HeroSurmountOutputData& result) {
    surmountRating_->setRating(result.surmount_level().to());
    const auto show = [](const Owned<control::IncrementLabel>& label, const char* title, const auto& change) {
        label->setValues(localizedString(title), change.from(), change.to());
    };
    show(potentialIncrement_, "POTENTIAL", result.potential());
    show(healthIncrement_, "HEALTH", result.health());
    show(attackIncrement_, "ATTACK", result.attack());
    show(defenseIncrement_, "DEFENSE", result.defense());
    show(speedIncrement_, "SPEED", result.speed());
    show(intelligenceIncrement_, "INTELLIGENCE", result.intelligence());
}

// --- Scene

bool Scene::init(Ident returnTo, const HeroSoulDataPtr& soul) {
    if (!soul || !ViewScene::init()) return false;
    returnTo_ = returnTo;
    heroClassId_ = soul->key();
    hero_ = soul->hero();
    if (!hero_) {
        LOG_INFO("Can't find hero by class Id:%u", heroClassId_);
        return false;
    }
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    refresh();
    return makeResultPanel();
}

std::uint32_t Scene::souls() const {
    return PlayerData::instance().quantityWithTypeForClassId(pb::entity::common::SOUL, heroClassId_);
}

void Scene::refresh() { mainUi_->refresh(hero_, souls()); }

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) goBack();
    if (button != MainUi::kConfirm) return;
    if (panel::wasResponseLost<HeroSurmount>(this, hero_->key())) return invokeHeroSurmount();
    if (hero_->maxSurmountLevelReached()) return void(showNotification(localizedString("MAX_LEVEL_REACHED")));
    if (souls() < hero_->soulRequiredForSurmount()) return void(showNotification(localizedString("NO_ENOUGH_SOULS")));
    invokeHeroSurmount();
}

void Scene::invokeHeroSurmount() {
    const auto show = [this](const HeroSurmount& answer) {
        refresh();
        showResult(answer.result());
    };
    panel::callServer<HeroSurmount>(this, "SURMOUNTING_HERO", show, {}, hero_->key());
}

bool Scene::maxLevelReached() const { return hero_->maxSurmountLevelReached(); }

void Scene::goBack() {
    if (returnTo_ == Ident::kHeroManage) routes::toHeroes(kHeroSouls);
}

}  // namespace qorv::scene::surmount

void qorv::routes::toSurmounting(scene::Ident returnTo, const std::shared_ptr<user_data::HeroSoulData>& soul) {
    scene::loading::goTo<scene::surmount::Scene>(returnTo, soul);
}
