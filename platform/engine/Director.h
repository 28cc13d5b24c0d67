// The frame loop and the scene stack.
#pragma once
#include "engine/Geometry.h"
#include "engine/Node.h"

namespace engine {

/// Root node of everything on screen. It is as large as the screen: 480 x 320 points.
class Scene : public Node {
public:
    static Scene* create();
    bool init() override;
};

/// Runs the frame loop and owns the scene stack.
///
/// Scene changes take effect after the current callback has returned. If there are several requests in one frame, the
/// scene requested last is on top. `replace` only affects the top of the stack. With a fade, the new scene's `onEnter`
/// is called first, then the old scene's `onExit` and the new scene's `onEnterTransitionFinished`. Without a fade, the
/// old scene's `onExit` is called first.
class Director {
public:
    static Director& instance();

    /// Logical size of the screen in points. Frames are stretched to the size of the window.
    static constexpr Size kStageSize{480, 320};
    static constexpr float kPixelsPerPoint = 2;
    static constexpr float kPointsPerInch = 160;

    /// Starts the game with its first scene. Can be called again to restart the game in the same process.
    void run(Scene* scene);
    void replace(Scene* scene, float fadeSeconds = 0);
    void push(Scene* scene, float fadeSeconds = 0);
    void pop();
    void popToRoot();
    /// Ends the game by removing all scenes. The code that calls `step` checks `hasEnded`, and then stops its loop.
    void end();
    bool hasEnded() const;

    /// Returns the scene on screen. During a fade, this is the new scene. Returns null before the first scene.
    Scene* runningScene() const;
    /// Whether the node is part of the scene that will be on top after all pending scene changes.
    bool isInTopScene(const Node* node) const;
    /// Whether a scene change is pending or a fade is in progress.
    bool isChangingScene() const;

    /// Runs one frame: timers, actions and timelines, a pending scene change, drawing, and the release of autoreleased
    /// objects. In a slow frame, animations and fades advance by at most 0.2 seconds, so that the player doesn't miss
    /// short animations.
    void step(double seconds);

    /// Sets the speed at which the timers, actions and timelines of nodes run. Timers of other objects use real time.
    void setTimeScale(float scale);
    float timeScale() const;

    /// Pauses the game while the application is in the background: `step` then only advances the clock. After `resume`,
    /// timers that use real time advance by the whole length of the pause, and timers that use scaled time by only a
    /// single frame.
    void pause();
    void resume();

private:
    Director();
    ~Director() = delete;
    void requestSceneChange(float fadeSeconds);
    void performSceneChange();
    void showScene(const Ref<Scene>& newScene);
    void finishFade();
    void drawScenes() const;
    struct State;
    State* state_;
};

}  // namespace engine
