#include "engine/Timeline.h"

#include <algorithm>
#include <cmath>

#include "engine/Layout.h"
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

void apply(Node& node, TrackProperty property, const float (&v)[3], const std::string& frame) {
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
            node.setLayoutProperty("frame", LayoutValue(frame));
            return;
    }
}

/// What the track shows at a time: the first key frame before it, the last one after it.
void show(const Track& track, float time) {
    const Ref<Node> node = track.node.lock();
    if (!node) return;
    const auto next =
        std::find_if(track.keys.begin(), track.keys.end(), [&](const KeyFrame& key) { return key.time > time; });
    const KeyFrame& to = next == track.keys.end() ? track.keys.back() : *next;
    const KeyFrame& from = next == track.keys.begin() ? to : *std::prev(next);
    const bool steps = track.property == TrackProperty::kVisible || track.property == TrackProperty::kFrame;
    const float span = to.time - from.time;
    const float progress = span > 0 && !steps ? eased(from.easing, (time - from.time) / span) : 0;
    float values[3];
    for (int i = 0; i < 3; ++i) values[i] = from.values[i] + (to.values[i] - from.values[i]) * progress;
    apply(*node, track.property, values, from.frame);
}

}  // namespace

struct TimelinePlayer::State {
    std::vector<Timeline> timelines;
    TimelineDelegate* delegate = nullptr;
    std::string running;
    const Timeline* timeline = nullptr;  // null for an unknown name, which ends at once
    float time = 0;
    unsigned runs = 0;  // tells whether another one was started meanwhile

    const Timeline* find(std::string_view name) const {
        for (const Timeline& timeline : timelines)
            if (timeline.name == name) return &timeline;
        return nullptr;
    }
};

TimelinePlayer::TimelinePlayer(Node* root, std::vector<Timeline> timelines) : state_(std::make_unique<State>()) {
    state_->timelines = std::move(timelines);
    Scheduler::instance().followNode(this, root);
}

TimelinePlayer::~TimelinePlayer() = default;

void TimelinePlayer::run(std::string_view name) {
    ++state_->runs;
    state_->running = name;
    state_->timeline = state_->find(name);
    state_->time = 0;
    if (state_->timeline)
        for (const Track& track : state_->timeline->tracks) show(track, 0);
    else
        writeSystemLog(LogLevel::kWarning, "timeline", "No timeline named \"" + std::string(name) + '"');
    // Anew, so that the first step comes in a later frame also when this one is inside a step.
    Scheduler::instance().unschedule(this, &TimelinePlayer::advance);
    Scheduler::instance().schedule(this, &TimelinePlayer::advance);
}

void TimelinePlayer::advance(float seconds) {
    state_->time += seconds;
    const float length = state_->timeline ? state_->timeline->length : 0;
    if (state_->timeline)
        for (const Track& track : state_->timeline->tracks) show(track, std::min(state_->time, length));
    if (state_->time < length) return;

    const std::string ended = state_->running;
    const std::string next = state_->timeline ? state_->timeline->next : std::string();
    const unsigned run = state_->runs;
    stop();
    tell(state_->delegate, &TimelineDelegate::onAnimationSequenceCompleted, ended);
    if (!next.empty() && state_->runs == run) this->run(next);
}

void TimelinePlayer::stop() {
    Scheduler::instance().unschedule(this, &TimelinePlayer::advance);
    state_->running.clear();
    state_->timeline = nullptr;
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

void TimelinePlayer::setDelegate(TimelineDelegate* delegate) { state_->delegate = delegate; }
TimelineDelegate* TimelinePlayer::delegate() const { return state_->delegate; }

}  // namespace engine
