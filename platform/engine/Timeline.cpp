#include "engine/Timeline.h"

#include <algorithm>
#include <cmath>

#include "engine/Particles.h"
#include "engine/Scheduler.h"
#include "engine/SystemLog.h"

namespace engine {
namespace {

float applyEasing(Easing easing, float progress) {
    switch (easing) {
        case Easing::kLinear:
            return progress;
        case Easing::kIn:
            return progress * progress;
        case Easing::kOut:
            return progress * (2 - progress);
        case Easing::kInOut:
            return progress * progress * (3 - 2 * progress);
        case Easing::kHold:
            return 0;
    }
    return progress;
}

std::uint8_t toByte(float value) { return std::uint8_t(std::lround(std::clamp(value, 0.0f, 255.0f))); }

void setProperty(Node& node, TrackProperty property, const float (&values)[3]) {
    switch (property) {
        case TrackProperty::kVisible:
            return node.setVisible(values[0] != 0);
        case TrackProperty::kPosition:
            return node.setPosition({values[0], values[1]});
        case TrackProperty::kScale:
            node.setScaleX(values[0]);
            node.setScaleY(values[1]);
            return;
        case TrackProperty::kRotation:
            return node.setRotation(values[0]);
        case TrackProperty::kOpacity:
            return node.setOpacity(toByte(values[0]));
        case TrackProperty::kColor:
            return node.setColor({toByte(values[0]), toByte(values[1]), toByte(values[2])});
        case TrackProperty::kFrame:
        case TrackProperty::kParticles:
            return;  // handled by `applyTrack`, because pictures and commands can't be interpolated
    }
}

/// Returns the last key frame at or before `time`. If there is none, returns the first key frame.
const KeyFrame& keyFrameAt(const Track& track, float time) {
    const auto nextKeyFrame = std::find_if(track.keyFrames.begin(), track.keyFrames.end(),
                                           [&](const KeyFrame& keyFrame) { return keyFrame.time > time; });
    return nextKeyFrame == track.keyFrames.begin() ? *nextKeyFrame : *std::prev(nextKeyFrame);
}

/// Value of `previousTime` if the timeline has just been started or jumps to its end.
constexpr float kNoPreviousTime = -1;

/// Runs the particle commands of all key frames after `previousTime` and up to `time`. If there is no previous time,
/// bursts before `time` are skipped, so that jumping to the end of a timeline doesn't emit all bursts at once.
void runParticleCommands(Particles& particles, const Track& track, float time, float previousTime) {
    for (const KeyFrame& keyFrame : track.keyFrames) {
        if (keyFrame.time <= previousTime || keyFrame.time > time) continue;
        const bool canBurst = previousTime != kNoPreviousTime || keyFrame.time == time;
        if (keyFrame.particleCommand == ParticleCommand::kStart) particles.start();
        if (keyFrame.particleCommand == ParticleCommand::kStop) particles.stop();
        if (keyFrame.particleCommand == ParticleCommand::kBurst && canBurst) particles.burst();
    }
}

/// Sets the animated property to an interpolated value between two key frames.
void interpolate(Node& node, const Track& track, const KeyFrame& keyFrame, const KeyFrame& nextKeyFrame, float time) {
    const float seconds = nextKeyFrame.time - keyFrame.time;
    const bool isInterpolated = seconds > 0 && track.property != TrackProperty::kVisible;
    const float progress = isInterpolated ? applyEasing(keyFrame.easing, (time - keyFrame.time) / seconds) : 0;
    float values[3];
    for (int i = 0; i < 3; ++i)
        values[i] = keyFrame.values[i] + (nextKeyFrame.values[i] - keyFrame.values[i]) * progress;
    setProperty(node, track.property, values);
}

/// Sets the animated property of the track's node to its value at `time`. `previousTime` is the time of the last
/// update.
void applyTrack(const Track& track, float time, float previousTime) {
    const Ref<Node> node = track.node.lock();
    if (!node) return;
    if (track.property == TrackProperty::kParticles) {
        auto* const particles = dynamic_cast<Particles*>(node.get());
        if (particles) runParticleCommands(*particles, track, time, previousTime);
        return;
    }
    const KeyFrame& keyFrame = keyFrameAt(track, time);
    if (track.property == TrackProperty::kFrame) {
        const bool hasChanged = previousTime == kNoPreviousTime || &keyFrameAt(track, previousTime) != &keyFrame;
        if (hasChanged) node->setLayoutFrame(keyFrame.spriteFrame.get());
        return;
    }
    const bool isBeforeFirst = time < keyFrame.time, isLast = &keyFrame == &track.keyFrames.back();
    const KeyFrame& nextKeyFrame = isBeforeFirst || isLast ? keyFrame : *(&keyFrame + 1);
    interpolate(*node, track, keyFrame, nextKeyFrame, time);
}

}  // namespace

struct TimelinePlayer::State {
    Weak<Node> root;
    std::vector<Timeline> timelines;
    TimelineDelegate* delegate = nullptr;
    std::string runningName;
    const Timeline* timeline = nullptr;  // null if the name is unknown; the timeline then ends in the next frame
    std::function<void()> onEnded;
    float time = 0;
    /// Increases when a timeline is started or stopped. If a callback or an overridden setter does that while `advance`
    /// is running, `advance` detects it and doesn't change the new timeline.
    unsigned generation = 0;

    /// Applies the state of the running timeline. If an overridden setter starts or stops a timeline, skips the
    /// remaining tracks and returns false.
    bool applyTracks(float previousTime) {
        const unsigned oldGeneration = generation;
        if (!timeline) return true;
        for (const Track& track : timeline->tracks) {
            applyTrack(track, time, previousTime);
            if (generation != oldGeneration) return false;
        }
        return true;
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

void TimelinePlayer::playTimeline(std::string_view name, std::function<void()> onEnded) {
    const Ref<TimelinePlayer> keepAlive(this);
    state_->onEnded = std::move(onEnded);
    ++state_->generation;
    state_->runningName = name;
    state_->timeline = state_->find(name);
    state_->time = 0;
    if (!state_->timeline)
        writeSystemLog(LogLevel::kWarning, "timeline", "No timeline named \"" + state_->runningName + '"');
    // Remove the old timer instead of rescheduling it: if it is already due, it could still fire in the current frame.
    Scheduler::instance().unschedule(this, &TimelinePlayer::advance);
    Scheduler::instance().schedule(this, &TimelinePlayer::advance);
    state_->applyTracks(kNoPreviousTime);
}

void TimelinePlayer::advance(float seconds) {
    const float length = state_->timeline ? state_->timeline->length : 0;
    const float previousTime = state_->time;
    const float remainingSeconds = previousTime + seconds - length;  // time since the end; negative before it
    state_->time = std::min(previousTime + seconds, length);
    const bool isStillRunning = state_->applyTracks(previousTime);
    const bool hasEnded = remainingSeconds >= 0;
    if (isStillRunning && hasEnded) finishTimeline(remainingSeconds);
}

void TimelinePlayer::finishTimeline(float remainingSeconds) {
    const std::string name = state_->runningName;
    const std::string nextTimeline = state_->timeline ? state_->timeline->nextTimeline : std::string();
    const std::function<void()> onEnded = std::exchange(state_->onEnded, {});
    const Ref<Node> root = state_->root.lock();
    stop();  // first, so that the callbacks can start another timeline
    const unsigned stoppedGeneration = state_->generation;
    if (onEnded) onEnded();
    if (root) callDelegate(root.get(), state_->delegate, &TimelineDelegate::onAnimationSequenceCompleted, name);
    const bool hasCallbackChangedTimeline = state_->generation != stoppedGeneration;
    if (!nextTimeline.empty() && !hasCallbackChangedTimeline) continueWith(nextTimeline, remainingSeconds);
}

void TimelinePlayer::continueWith(const std::string& nextTimeline, float remainingSeconds) {
    const unsigned nextGeneration = state_->generation + 1;
    playTimeline(nextTimeline);
    const bool isNextStillPlaying = state_->timeline && state_->generation == nextGeneration;
    if (!isNextStillPlaying) return;
    // Use the remaining time of this frame for the next timeline, so that the repetitions of a loop aren't slightly too
    // long.
    state_->time = std::min(remainingSeconds, state_->timeline->length);
    state_->applyTracks(/*previousTime=*/0);
}

void TimelinePlayer::stop() {
    Scheduler::instance().unschedule(this, &TimelinePlayer::advance);
    ++state_->generation;
    state_->runningName.clear();
    state_->timeline = nullptr;
    state_->onEnded = nullptr;
}

void TimelinePlayer::jumpToEnd(std::string_view name) {
    const Timeline* const timeline = state_->find(name);
    if (!timeline)
        return writeSystemLog(LogLevel::kWarning, "timeline", "No timeline named \"" + std::string(name) + '"');
    const Ref<TimelinePlayer> keepAlive(this);
    for (const Track& track : timeline->tracks) applyTrack(track, timeline->length, kNoPreviousTime);
}

void TimelinePlayer::pause() { Scheduler::instance().pause(this); }
void TimelinePlayer::resume() { Scheduler::instance().resume(this); }
bool TimelinePlayer::hasTimeline(std::string_view name) const { return state_->find(name) != nullptr; }
const std::string& TimelinePlayer::runningTimeline() const { return state_->runningName; }

std::vector<std::string> TimelinePlayer::timelineNames() const {
    std::vector<std::string> result;
    for (const Timeline& timeline : state_->timelines) result.push_back(timeline.name);
    return result;
}

void TimelinePlayer::replaceAnimatedNode(const Node& oldNode, Node& newNode) {
    for (Timeline& timeline : state_->timelines)
        for (Track& track : timeline.tracks)
            if (track.node.lock() == &oldNode) track.node = &newNode;
}

void TimelinePlayer::setDelegate(TimelineDelegate* delegate) { state_->delegate = delegate; }
TimelineDelegate* TimelinePlayer::delegate() const { return state_->delegate; }

}  // namespace engine
