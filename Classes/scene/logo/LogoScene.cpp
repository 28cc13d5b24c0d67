#include "scene/logo/LogoScene.h"

#include "engine/Sprite.h"
#include "scene/SceneSwitcher.h"
#include "scene/main_menu/MainMenuScene.h"

namespace qorv::scene::logo {

bool Scene::init() {
    engine::Texture* const logoTexture = engine::TextureCache::instance().texture("dist_logo.png");
    if (!logoTexture || !GameScene::init()) return false;
    auto* const logoSprite = engine::Sprite::create(logoTexture);
    logoSprite->setPosition({contentSize().width / 2, contentSize().height / 2});
    addChild(logoSprite);
    return true;
}

void Scene::onEnterTransitionFinished() {
    constexpr float kLogoSeconds = 2;
    GameScene::onEnterTransitionFinished();
    scheduleOnce(&Scene::gotoNextScene, kLogoSeconds);
}

void Scene::gotoNextScene(float) { utility::SceneSwitcher::replace(createNode<main_menu::Scene>()); }

}  // namespace qorv::scene::logo
