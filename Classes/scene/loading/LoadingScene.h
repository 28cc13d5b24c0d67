// Stands between two scenes: it makes the next one only when the last one has left.
#pragma once
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "scene/GameScene.h"
#include "utility/Binding.h"
#include "utility/SceneSwitcher.h"

namespace qorv::scene::loading {

/// Makes the next scene; null when that fails.
using SceneCreator = std::function<GameScene*()>;

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    static constexpr auto kClass = "scene::loading::MainUi";
    static constexpr auto kLayout = "interface/%s/loading_scene/main_ui";
    static void bind(Binding<MainUi>& b) { b.members({BOUND(hintLabel_), BOUND(adImage_), BOUND(logoImage_)}); }
    void onLayoutLoaded();
    /// An advertisement in the place of hint and logo, if there is one.
    void showAdImage(bool shown);

private:
    Owned<engine::TextLabel> hintLabel_;
    Owned<engine::Sprite> adImage_;
    Owned<engine::Sprite> logoImage_;
};

class Scene : public GameScene {
public:
    Scene() : GameScene(Ident::kLoading, false) {}

    /// On the way to a scene that is made with copies of the arguments.
    template <class Target, class... Args>
    static Scene* create(Args... args) {
        return createNode<Scene>(SceneCreator([args...] { return createNode<Target>(args...); }));
    }
    using GameScene::init;
    bool init(SceneCreator creator);
    /// Before a battle: the advertisement stands for three seconds.
    void showAdImage(bool shown);

    void onEnterTransitionFinished() override;

private:
    void scheduledCreateTargetSceneCallback(float);
    Owned<MainUi> mainUi_;
    SceneCreator creator_;
    bool adShown_ = false;
};

/// To a scene that is made with copies of the arguments, by way of this one.
template <class Target, class... Args>
void goTo(Args... args) {
    utility::SceneSwitcher::replace(Scene::create<Target>(args...));
}

}  // namespace qorv::scene::loading
