// Named timelines of a layout, and the player that runs one of them at a time.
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
enum class ParticleOrder { kStart, kStop, kBurst };
enum class Easing { kLinear, kIn, kOut, kInOut, kHold };

struct KeyFrame {
    float time = 0;
    float values[3] = {};  // as many as the property has
    Easing easing = Easing::kLinear;
    Ref<SpriteFrame> picture = {};  // kFrame only
    ParticleOrder order = {};       // kParticles only
};
struct Track {
    Weak<Node> node;
    TrackProperty property;
    std::vector<KeyFrame> keys;  // by time, at least one
};
struct Timeline {
    std::string name;
    std::string next;  // started when this one ends
    float length = 0;
    std::vector<Track> tracks;
};

/// Plays the timelines of one layout root.
///
/// `run` puts the first key frames in place before it returns, on or off the stage. The end is reported to the
/// delegate in a later frame, never from inside `run`; a replaced timeline reports nothing. An unknown name is logged
/// and reports its end in the next frame, so that what waits for it goes on. Off the stage, time stands still.
class TimelinePlayer : public Object {
public:
    /// The root holds the player, not the other way round.
    TimelinePlayer(Node* root, std::vector<Timeline> timelines);
    ~TimelinePlayer() override;

    /// `ended` is told before the delegate; nobody is when another timeline takes its place.
    void run(std::string_view name, std::function<void()> ended = {});
    /// Puts in place at once what a timeline ends with. The one that runs goes on.
    void settle(std::string_view name);
    /// Stops in place, without a report.
    void stop();
    void pause();
    void resume();
    bool has(std::string_view name) const;
    /// What runs now; empty when nothing does.
    const std::string& runningTimeline() const;
    std::vector<std::string> names() const;

    /// From now on the timelines move another node in place of this one.
    void moveInstead(const Node& old, Node& other);

    /// Not owned. Set it to null before the delegate dies.
    void setDelegate(TimelineDelegate* delegate);
    TimelineDelegate* delegate() const;

private:
    void advance(float seconds);
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace engine
