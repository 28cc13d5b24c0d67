// The frame loop and the stack of scenes.
#pragma once
#include "engine/Geometry.h"
#include "engine/Node.h"

namespace engine {

/// The root of what is shown. As large as the stage.
class Scene : public Node {
public:
    static Scene* create();
    bool init() override;
};

/// Moves the game and owns the stack of scenes.
///
/// Changes of scene take effect after the current callback has returned; of several in one frame, what was asked last
/// ends on top. Replace touches only the top of the stack. With a fade the new scene enters, the old one exits, then
/// the new one's transition has finished; without: old exits, new enters, finished.
class Director {
public:
    static Director& instance();

    static constexpr Size kStage{480, 320};
    static constexpr float kPixelsPerPoint = 2;
    static constexpr float kPointsPerInch = 160;

    /// The first scene of a game, also of a further one in the same process.
    void run(Scene* scene);
    void replace(Scene* scene, float fadeSeconds = 0);
    void push(Scene* scene, float fadeSeconds = 0);
    void pop();
    void popToRoot();
    /// Ends the game loop: no scene runs afterwards, and `hasEnded` tells the host.
    void end();
    bool hasEnded() const;

    /// The incoming scene itself while a fade runs; null before the first one.
    Scene* runningScene() const;
    /// Whether the node's scene is the one that is shown once the due changes have been made.
    bool isOnTop(const Node* node) const;
    /// A change of scene is due or fading.
    bool isChangingScene() const;

    /// One frame: timers, actions and timelines, a due scene change, drawing, then the frame's autoreleased objects.
    /// After a slow frame scaled time and fades advance by 0.2 s alone, so that what has begun in it is seen.
    void step(double seconds);

    /// Speeds up the timers, updates, actions and timelines of nodes. Other objects' timers get real seconds.
    void setTimeScale(float scale);
    float timeScale() const;

    /// While the application is in the background, `step` does nothing. Afterwards unscaled timers are told the whole
    /// time away, scaled ones a single frame.
    void pause();
    void resume();

private:
    Director();
    ~Director() = delete;
    void requestChange(float fadeSeconds);
    void changeScene();
    void finishFade();
    void draw() const;
    struct State;
    State* state_;
};

}  // namespace engine
