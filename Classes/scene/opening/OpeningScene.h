// Opening scene, which introduces new players to the story. They can skip it.
#pragma once
#include "control/TouchPriority.h"
#include "engine/Timeline.h"
#include "scene/ViewScene.h"

namespace qorv::scene::opening {

class MainUi : public LayoutWidget<MainUi, control::LayerWithTouchPriority<TouchPriority::kSceneScrollViews>>,
               private engine::TimelineDelegate {
public:
    static constexpr auto kClass = "scene::opening::MainUi";
    static constexpr auto kLayout = "interface/%s/opening_scene/main_ui";

    /// Sets the function to call when the story ends, or when the player taps the screen to skip it. After a tap,
    /// `isSkipRequested` is true, and the callback must ask the player for confirmation.
    void setFinishedCallback(std::function<void(bool isSkipRequested)> callback) {
        finishedCallback_ = std::move(callback);
    }
    void pause();
    void resume();

    void onEnter() override;
    void onTouchEnded(const engine::Touch&) override {
        constexpr bool kIsSkipRequested = true;
        safeCallFunction(finishedCallback_, kIsSkipRequested);
    }

private:
    void onAnimationSequenceCompleted(const std::string& timelineName) override;
    void scheduledFinish(float) {
        constexpr bool kIsSkipRequested = false;
        safeCallFunction(finishedCallback_, kIsSkipRequested);
    }
    std::function<void(bool isSkipRequested)> finishedCallback_;
};

class Scene : public ViewScene<MainUi> {
public:
    Scene();
    using ViewScene::init;
    bool init(std::uint32_t serverId);
    void onEnter() override;

private:
    void gotoNextScene(bool isSkipRequested);
    void createPlayer();
    std::uint32_t serverId_ = 0;
};

}  // namespace qorv::scene::opening
