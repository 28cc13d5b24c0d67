#include "scene/logo/LogoScene.h"

#include "engine/Sprite.h"
#include "scene/main_menu/MainMenuScene.h"
#include "updater/UpdateUtils.h"
#include "utility/SceneSwitcher.h"

namespace qorv::scene::logo {

bool Scene::init() {
    engine::Texture* const picture = engine::TextureCache::instance().texture("dist_logo.png");
    if (!picture || !GameScene::init()) return false;
    auto* const logo = engine::Sprite::create(picture);
    logo->setPosition({contentSize().width / 2, contentSize().height / 2});
    addChild(logo);
    return true;
}

void Scene::onEnterTransitionFinished() {
    constexpr float kSecondsShown = 2;
    GameScene::onEnterTransitionFinished();
    scheduleOnce(&Scene::gotoNextScene, kSecondsShown);
}

void Scene::gotoNextScene(float) {
    GameScene* title = createNode<main_menu::Scene>();
    if (!title) {  // for want of better: the content that came with the application
        updater::UpdateUtils::removeContent();
        title = createNode<main_menu::Scene>();
    }
    utility::SceneSwitcher::replace(title);
}

}  // namespace qorv::scene::logo
