#include "scene/loading/LoadingScene.h"

#include "asset_mgr/Avatars.h"
#include "asset_mgr/MiscConfig.h"

namespace qorv::scene::loading {

LAYOUT_CLASS(MainUi);

void MainUi::onLayoutLoaded() { hintLabel_->setText(asset_mgr::MiscConfig::instance()->randomHint()); }

void MainUi::showAdImage(bool isAdVisible) {
    constexpr std::uint32_t kNoAd = 0;
    const std::uint32_t adId = isAdVisible ? asset_mgr::MiscConfig::instance()->randomAdAvatarId() : kNoAd;
    const bool hasAd = adId != kNoAd;
    if (isAdVisible && !hasAd) LOG_INFO("No valid ad avatar id!");
    constexpr unsigned kPictureCategory = 0;  // adverts only come in one size
    if (hasAd)
        adImage_->setFrame(
            utility::Singleton<asset_mgr::AdAvatarManager>::instance().avatarForId(adId, kPictureCategory));
    adImage_->setVisible(hasAd);
    hintLabel_->setVisible(!hasAd);
    logoImage_->setVisible(!hasAd);
}

bool Scene::init(SceneCreator createNextScene) {
    if (!GameScene::init()) return false;
    createNextScene_ = std::move(createNextScene);
    mainUi_ = uniqued_from_object(MainUi::load());
    if (!mainUi_) return false;
    mainUi_->showAdImage(isAdVisible_);
    addChild(mainUi_.get());
    return true;
}

void Scene::showAdImage(bool isAdVisible) {
    mainUi_->showAdImage(isAdVisible);
    isAdVisible_ = isAdVisible;
}

void Scene::onEnterTransitionFinished() {
    GameScene::onEnterTransitionFinished();
    if (!createNextScene_) return LOG_FAILED_ASSERTION();
    constexpr float kSecondsWithAd = 3;
    constexpr float kSecondsWithoutAd = 0.01f;  // until the next frame, so that the previous scene is deleted first
    const float delay = isAdVisible_ ? kSecondsWithAd : kSecondsWithoutAd;
    scheduleOnce(&Scene::scheduledCreateTargetSceneCallback, delay);
}

void Scene::scheduledCreateTargetSceneCallback(float) {
    LOG_INFO("before scheduledCreateTargetSceneCallback");
    utility::SceneSwitcher::replace(createNextScene_());
    LOG_INFO("after scheduledCreateTargetSceneCallback");
}

}  // namespace qorv::scene::loading
