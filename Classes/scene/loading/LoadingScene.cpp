#include "scene/loading/LoadingScene.h"

#include "asset_mgr/Avatars.h"
#include "asset_mgr/MiscConfig.h"

namespace qorv::scene::loading {

LAYOUT_CLASS(MainUi);

void MainUi::onLayoutLoaded() { hintLabel_->setText(asset_mgr::MiscConfig::instance()->randomHint()); }

void MainUi::showAdImage(bool shown) {
    const std::uint32_t id = shown ? asset_mgr::MiscConfig::instance()->randomAdAvatarId() : 0;
    if (shown && id == 0) LOG_INFO("No valid ad avatar id!");
    if (id != 0) adImage_->setFrame(utility::Singleton<asset_mgr::AdAvatarManager>::instance().avatarForId(id, 0));
    adImage_->setVisible(id != 0);
    hintLabel_->setVisible(id == 0);
    logoImage_->setVisible(id == 0);
}

bool Scene::init(SceneCreator creator) {
    if (!GameScene::init()) return false;
    creator_ = std::move(creator);
    mainUi_ = uniqued_from_object(MainUi::load());
    if (!mainUi_) return false;
    mainUi_->showAdImage(adShown_);
    addChild(mainUi_.get());
    return true;
}

void Scene::showAdImage(bool shown) {
    mainUi_->showAdImage(shown);
    adShown_ = shown;
}

void Scene::onEnterTransitionFinished() {
    GameScene::onEnterTransitionFinished();
    if (!creator_) return ASSERTION_LINE();
    constexpr float kAdSeconds = 3;
    constexpr float kNoTime = 0.01f;
    scheduleOnce(&Scene::scheduledCreateTargetSceneCallback, adShown_ ? kAdSeconds : kNoTime);
}

void Scene::scheduledCreateTargetSceneCallback(float) {
    LOG_INFO("before scheduledCreateTargetSceneCallback");
    utility::SceneSwitcher::replace(creator_());
    LOG_INFO("after scheduledCreateTargetSceneCallback");
}

}  // namespace qorv::scene::loading
