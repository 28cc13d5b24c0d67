// Timelines: named animations of a layout, and the player that runs them.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Node.h"
#include "engine/Texture.h"

namespace engine {

class TimelineDelegate {
public:
    virtual void onAnimationSequenceCompleted(const std::string& name) = 0;

protected:
    ~TimelineDelegate() = default;
};

enum class TrackProperty { kVisible, kPosition, kScale, kRotation, kOpacity, kColor, kFrame, kParticles };
enum class ParticleCommand { kStart, kStop, kBurst };
enum class Easing { kLinear, kIn, kOut, kInOut, kHold };

struct KeyFrame {
    float time = 0;        // in seconds
    float values[3] = {};  // the property determines how many are used
    Easing easing = Easing::kLinear;
    Ref<SpriteFrame> spriteFrame = {};     // only for kFrame
    ParticleCommand particleCommand = {};  // only for kParticles
};
struct Track {
    Weak<Node> node;
    TrackProperty property;
    std::vector<KeyFrame> keyFrames;  // sorted by time, never empty
};
struct Timeline {
    std::string name;
    std::string nextTimeline;  // timeline that starts when this one ends, if any
    float length = 0;          // in seconds
    std::vector<Track> tracks;
};

/// Plays the timelines of a layout's root node, one at a time.
///
/// `playTimeline` applies the first key frames before it returns, even if the root is off screen. When a timeline ends,
/// the delegate is called in a later frame, never inside `playTimeline`. The end of a replaced timeline is not
/// reported. An unknown name is logged and treated like an empty timeline, which ends in the next frame, so that code
/// that waits for the end can continue. Timelines pause while the root is off screen.
class TimelinePlayer : public Object {
public:
    /// The root owns the player, and the player only keeps a weak reference to the root.
    TimelinePlayer(Node* root, std::vector<Timeline> timelines);
    ~TimelinePlayer() override;

    /// Starts a timeline. When it ends, `onEnded` is called before the delegate. If another timeline replaces it,
    /// neither is called.
    void playTimeline(std::string_view name, std::function<void()> onEnded = {});
    /// Applies the final state of a timeline immediately. The running timeline continues.
    void jumpToEnd(std::string_view name);
    /// Stops the running timeline in its current state. Its end is not reported.
    void stop();
    void pause();
    void resume();
    bool hasTimeline(std::string_view name) const;
    /// Returns the name of the running timeline, or an empty string if there is none.
    const std::string& runningTimeline() const;
    std::vector<std::string> timelineNames() const;

    /// Makes the timelines animate `newNode` instead of `oldNode`.
    void replaceAnimatedNode(const Node& oldNode, Node& newNode);

    /// Doesn't take ownership of the delegate. Set it to null before the delegate is destroyed.
    void setDelegate(TimelineDelegate* delegate);
    TimelineDelegate* delegate() const;

private:
    void advance(float seconds);
    /// Reports the end of the running timeline and starts its successor, if any. `remainingSeconds` is the part of the
    /// current frame after the end of the timeline.
    void finishTimeline(float remainingSeconds);
    void continueWith(const std::string& nextTimeline, float remainingSeconds);
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace engine
