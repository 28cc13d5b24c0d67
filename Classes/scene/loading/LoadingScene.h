// Loading screen between two scenes. Creates the next scene only after the previous one has left the screen.
#pragma once
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "scene/GameScene.h"
#include "scene/SceneSwitcher.h"
#include "utility/Binding.h"

namespace qorv::scene::loading {

/// Function that creates the next scene. Returns null on failure.
using SceneCreator = std::function<GameScene*()>;

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    static constexpr auto kClass = "scene::loading::MainUi";
    static constexpr auto kLayout = "interface/%s/loading_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(hintLabel_), LAYOUT_MEMBER(adImage_), LAYOUT_MEMBER(logoImage_)});
    }
    void onLayoutLoaded();
    /// Shows or hides an advertisement, which replaces the hint and the logo. If no advertisement is available, the
    /// hint and the logo stay visible.
    void showAdImage(bool isAdVisible);

private:
    Owned<engine::TextLabel> hintLabel_;
    Owned<engine::Sprite> adImage_;
    Owned<engine::Sprite> logoImage_;
};

class Scene : public GameScene {
public:
    Scene() : GameScene(Ident::kLoading, false) {}

    /// Creates a loading scene that then opens a `Target` scene, which is constructed from copies of the arguments.
    template <class Target, class... Args>
    static Scene* create(Args... args) {
        return createNode<Scene>(SceneCreator([args...] { return createNode<Target>(args...); }));
    }
    using GameScene::init;
    bool init(SceneCreator createNextScene);
    /// If `isAdVisible` is true, shows an advertisement for three seconds before the next scene opens. Used before
    /// battles.
    void showAdImage(bool isAdVisible);

    void onEnterTransitionFinished() override;

private:
    void scheduledCreateTargetSceneCallback(float);
    Owned<MainUi> mainUi_;
    SceneCreator createNextScene_;
    bool isAdVisible_ = false;
};

/// Replaces the current scene with a loading scene, which then opens a `Target` scene. The `Target` is constructed from
/// copies of the arguments.
template <class Target, class... Args>
void goTo(Args... args) {
    utility::SceneSwitcher::replace(Scene::create<Target>(args...));
}

}  // namespace qorv::scene::loading
