#include "engine/Timeline.h"

#include <algorithm>
#include <cmath>

#include "engine/Particles.h"
#include "engine/Scheduler.h"
#include "engine/SystemLog.h"

namespace engine {
namespace {

float eased(Easing easing, float t) {
    switch (easing) {
        case Easing::kLinear:
            return t;
        case Easing::kIn:
            return t * t;
        case Easing::kOut:
            return t * (2 - t);
        case Easing::kInOut:
            return t * t * (3 - 2 * t);
        case Easing::kHold:
            return 0;
    }
    return t;
}

std::uint8_t byte(float value) { return std::uint8_t(std::lround(std::clamp(value, 0.0f, 255.0f))); }

void apply(Node& node, TrackProperty property, const float (&v)[3]) {
    switch (property) {
        case TrackProperty::kVisible:
            return node.setVisible(v[0] != 0);
        case TrackProperty::kPosition:
            return node.setPosition({v[0], v[1]});
        case TrackProperty::kScale:
            node.setScaleX(v[0]);
            node.setScaleY(v[1]);
            return;
        case TrackProperty::kRotation:
            return node.setRotation(v[0]);
        case TrackProperty::kOpacity:
            return node.setOpacity(byte(v[0]));
        case TrackProperty::kColor:
            return node.setColor({byte(v[0]), byte(v[1]), byte(v[2])});
        case TrackProperty::kFrame:
        case TrackProperty::kParticles:
            return;  // not interpolated; `show` sets them
    }
}

/// Returns the last key frame at or before `time`. If there is none, returns the first key frame.
const KeyFrame& reached(const Track& track, float time) {
    const auto next =
        std::find_if(track.keys.begin(), track.keys.end(), [&](const auto& key) { return key.time > time; });
    return next == track.keys.begin() ? *next : *std::prev(next);
}

/// Carries out the particle commands of all key frames after `last` and up to `time`. If `last` is negative, the
/// timeline has only just been started or moved to its end, and bursts before `time` are skipped.
void order(Particles& particles, const Track& track, float time, float last) {
    for (const KeyFrame& key : track.keys) {
        if (key.time <= last || key.time > time) continue;
        if (key.order == ParticleOrder::kStart) particles.start();
        if (key.order == ParticleOrder::kStop) particles.stop();
        if (key.order == ParticleOrder::kBurst && (last >= 0 || key.time == time)) particles.burst();
    }
}

/// Applies the state of a track at `time`. `last` is the time that was applied previously, or negative if there was
/// none.
void show(const Track& track, float time, float last) {
    const Ref<Node> node = track.node.lock();
    if (!node) return;
    if (track.property == TrackProperty::kParticles) {
        if (auto* const particles = dynamic_cast<Particles*>(node.get())) order(*particles, track, time, last);
        return;
    }
    const KeyFrame& from = reached(track, time);
    if (track.property == TrackProperty::kFrame) {
        if (last < 0 || &reached(track, last) != &from) node->setLayoutFrame(from.picture.get());
        return;
    }
    const KeyFrame& to = time < from.time || &from == &track.keys.back() ? from : *(&from + 1);
    const float span = to.time - from.time;
    const float progress =
        span > 0 && track.property != TrackProperty::kVisible ? eased(from.easing, (time - from.time) / span) : 0;
    float values[3];
    for (int i = 0; i < 3; ++i) values[i] = from.values[i] + (to.values[i] - from.values[i]) * progress;
    apply(*node, track.property, values);
}

}  // namespace

struct TimelinePlayer::State {
    Weak<Node> root;
    std::vector<Timeline> timelines;
    TimelineDelegate* delegate = nullptr;
    std::string running;
    const Timeline* timeline = nullptr;  // null if the name is unknown; the timeline then ends in the next frame
    std::function<void()> ended;
    float time = 0;
    unsigned changes = 0;  // increases when a timeline is started or stopped

    /// Applies the state of the running timeline. Returns early if another timeline is started, which can happen in a
    /// setter that the client has overridden.
    void show(float last) {
        const unsigned before = changes;
        if (!timeline) return;
        for (const Track& track : timeline->tracks) {
            engine::show(track, time, last);
            if (changes != before) return;
        }
    }

    const Timeline* find(std::string_view name) const {
        for (const Timeline& timeline : timelines)
            if (timeline.name == name) return &timeline;
        return nullptr;
    }
};

TimelinePlayer::TimelinePlayer(Node* root, std::vector<Timeline> timelines) : state_(std::make_unique<State>()) {
    state_->root = root;
    state_->timelines = std::move(timelines);
    Scheduler::instance().followNode(this, root);
}

TimelinePlayer::~TimelinePlayer() = default;

void TimelinePlayer::run(std::string_view name, std::function<void()> ended) {
    const Ref<TimelinePlayer> alive(this);
    state_->ended = std::move(ended);
    ++state_->changes;
    state_->running = name;
    state_->timeline = state_->find(name);
    state_->time = 0;
    if (!state_->timeline)
        writeSystemLog(LogLevel::kWarning, "timeline", "No timeline named \"" + state_->running + '"');
    // Remove the old timer first. Otherwise, if another timer calls `run`, the first call to `advance` could still be
    // made in the current frame.
    Scheduler::instance().unschedule(this, &TimelinePlayer::advance);
    Scheduler::instance().schedule(this, &TimelinePlayer::advance);
    state_->show(-1);
}

void TimelinePlayer::advance(float seconds) {
    const float length = state_->timeline ? state_->timeline->length : 0;
    const float last = state_->time;
    const float beyond = last + seconds - length;
    state_->time = std::min(last + seconds, length);
    const unsigned change = state_->changes;
    state_->show(last);
    if (beyond < 0 || state_->changes != change) return;

    const std::string name = state_->running;
    const std::string next = state_->timeline ? state_->timeline->next : std::string();
    const std::function<void()> ended = std::exchange(state_->ended, {});
    const Ref<Node> root = state_->root.lock();
    stop();
    const unsigned stopped = state_->changes;
    if (ended) ended();
    if (root) tell(root.get(), state_->delegate, &TimelineDelegate::onAnimationSequenceCompleted, name);
    if (next.empty() || state_->changes != stopped) return;
    run(next);
    // Use the remaining time of this frame for the next timeline. Otherwise each repetition of a loop would be slightly
    // too long.
    if (!state_->timeline || state_->changes != stopped + 1) return;
    state_->time = std::min(beyond, state_->timeline->length);
    state_->show(0);
}

void TimelinePlayer::stop() {
    Scheduler::instance().unschedule(this, &TimelinePlayer::advance);
    ++state_->changes;
    state_->running.clear();
    state_->timeline = nullptr;
    state_->ended = nullptr;
}

void TimelinePlayer::jumpToEnd(std::string_view name) {
    const Timeline* const timeline = state_->find(name);
    if (!timeline)
        return writeSystemLog(LogLevel::kWarning, "timeline", "No timeline named \"" + std::string(name) + '"');
    const Ref<TimelinePlayer> alive(this);
    for (const Track& track : timeline->tracks) engine::show(track, timeline->length, -1);
}

void TimelinePlayer::pause() { Scheduler::instance().pause(this); }
void TimelinePlayer::resume() { Scheduler::instance().resume(this); }
bool TimelinePlayer::has(std::string_view name) const { return state_->find(name) != nullptr; }
const std::string& TimelinePlayer::runningTimeline() const { return state_->running; }

std::vector<std::string> TimelinePlayer::names() const {
    std::vector<std::string> result;
    for (const Timeline& timeline : state_->timelines) result.push_back(timeline.name);
    return result;
}

void TimelinePlayer::moveInstead(const Node& old, Node& other) {
    for (Timeline& timeline : state_->timelines)
        for (Track& track : timeline.tracks)
            if (track.node.lock() == &old) track.node = &other;
}

void TimelinePlayer::setDelegate(TimelineDelegate* delegate) { state_->delegate = delegate; }
TimelineDelegate* TimelinePlayer::delegate() const { return state_->delegate; }

}  // namespace engine
