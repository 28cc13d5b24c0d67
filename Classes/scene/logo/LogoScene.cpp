#include "scene/logo/LogoScene.h"

#include "engine/Sprite.h"
#include "scene/SceneSwitcher.h"
#include "scene/main_menu/MainMenuScene.h"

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

void Scene::gotoNextScene(float) { utility::SceneSwitcher::replace(createNode<main_menu::Scene>()); }

}  // namespace qorv::scene::logo
