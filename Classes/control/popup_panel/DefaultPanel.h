// Base classes for popups. A popup is a modal panel with one view. When the view has closed, it reports the close
// reason, for example which button the player tapped.
#pragma once
#include <climits>
#include <functional>

#include "control/TouchPriority.h"
#include "engine/Timeline.h"
#include "utility/Binding.h"
#include "utility/Logger.h"

namespace qorv::control::popup_panel {

/// Interface between a panel and its view. The panel sets `closeCallback`, which the view calls after it has closed.
/// `reason` identifies, for example, the button that the player tapped.
class ViewController {
public:
    virtual ~ViewController() = default;
    std::function<void(int reason)> closeCallback;
};

/// Value of the template parameter `tapOutsideReason` for popups that can only be closed with their buttons.
inline constexpr int kNoReason = INT_MIN;

/// Base class for popup views. A view plays its enter timeline (animation in the layout), stays open until
/// `closeWithReason` is called, plays its exit timeline, and then calls `closeCallback` with the reason. Its controls
/// only respond while it is open. `Self` defines `kLayout`, `kClass` and `bind`. In `bind`, a button that only closes
/// the popup is bound to `closeWithReason` with `Binding::buttonHandlers`. If `tapOutsideReason` is set, a tap outside
/// the popup's controls also closes it, with this reason.
template <class Self, int tapOutsideReason = kNoReason>
class PopupView : public LayoutWidget<Self, engine::Layer>, public ViewController {
public:
    /// Close reason for popups whose callers ignore the reason.
    static constexpr int kAnyReason = 0;

    /// Closes the view. If the enter timeline is still playing, the view closes right after it. If the view is already
    /// closing, the call is ignored.
    void closeWithReason(int reason) {
        if (phase_ == Phase::kOpening) {
            closesAfterOpening_ = true;
            closeReason_ = reason;
        }
        if (phase_ == Phase::kOpen) startClosing(reason);
    }
    bool isPopupOpen() const { return phase_ == Phase::kOpen; }
    /// Called by the panel when the player taps outside the popup's controls.
    void onTapOutside() {
        if (tapOutsideReason != kNoReason && isPopupOpen()) closeWithReason(tapOutsideReason);
    }

    void onEnter() override {
        LayoutWidget<Self, engine::Layer>::onEnter();
        if (phase_ == Phase::kClosing)
            return startClosing(closeReason_);  // play the exit timeline again, because a scene change interrupted it
        playEnterTimeline(enterTimeline());
    }
    void onExit() override {
        LayoutWidget<Self, engine::Layer>::onExit();
        // If another scene covers the popup while it is closing, finish closing when the popup is visible again.
        const bool isSceneCovered = this->isSceneLeaving();
        const bool continuesClosing = phase_ == Phase::kClosing && isSceneCovered;
        if (!continuesClosing) phase_ = Phase::kClosed;
        if (!isSceneCovered) closesAfterOpening_ = false;
    }

protected:
    // Names of the timelines that open and close the view. Overridden by views that have several such timelines.
    virtual const char* enterTimeline() const { return "enter"; }
    virtual const char* exitTimeline() const { return "exit"; }
    /// Plays an enter timeline. A view that is already open can also call this function to present new content with an
    /// animation.
    void playEnterTimeline(const char* timeline) {
        setPhase(Phase::kOpening);
        startTimeline(timeline, [this] {
            setPhase(Phase::kOpen);
            onEnterAnimationFinished();
            if (closesAfterOpening_ && phase_ == Phase::kOpen) startClosing(closeReason_);
        });
    }
    /// Called when the enter timeline has ended.
    virtual void onEnterAnimationFinished() {}

    /// Plays a timeline other than the enter and exit timelines. Only one timeline can play at a time, so while the
    /// enter or exit timeline is playing, this function immediately applies the final state of `timeline` instead.
    void playTimeline(std::string_view timeline, std::function<void()> onEnded = {}) {
        auto* const timelinePlayer = timelinePlayerOf(this);
        const bool canPlay = phase_ == Phase::kOpen || !timelinePlayer;
        if (canPlay) return startTimeline(timeline, std::move(onEnded));
        timelinePlayer->jumpToEnd(timeline);
        if (onEnded) onEnded();
    }

private:
    enum class Phase { kClosed, kOpening, kOpen, kClosing };

    void setPhase(Phase phase) {
        phase_ = phase;
        this->setInteractive(phase == Phase::kOpen);
    }
    void startClosing(int reason) {
        closeReason_ = reason;
        closesAfterOpening_ = false;
        setPhase(Phase::kClosing);
        startTimeline(exitTimeline(), [this] {
            phase_ = Phase::kClosed;
            safeCallFunction(closeCallback, closeReason_);  // must come last, because the panel may destroy this view
        });
    }
    void startTimeline(std::string_view timeline, std::function<void()> onEnded) {
        LayoutWidget<Self, engine::Layer>::playTimeline(timeline, std::move(onEnded));
    }

    Phase phase_ = Phase::kClosed;
    int closeReason_ = 0;
    bool closesAfterOpening_ = false;
};

/// Modal popup with one view. When the view has closed, the panel removes itself from its parent, then calls
/// `closedCallback`.
template <class View, int TP>
class DefaultPanel : public LayerWithTouchPriority<TP> {
public:
    using Ui = std::remove_pointer_t<decltype(View::load())>;

    /// Called with the view's close reason. Not called if the panel is removed before its view has closed.
    std::function<void(int reason)> closedCallback;

    DefaultPanel() { TRACE_CONSTRUCTION(); }
    ~DefaultPanel() override {
        if (view_) {
            view_->closeCallback = nullptr;  // the view may outlive this panel
            view_->removeFromParent();
        }
        TRACE_DESTRUCTION();
    }

    bool init() override {
        if (!LayerWithTouchPriority<TP>::init()) return false;
        view_ = uniqued_from_object(View::load());
        if (!view_) {
            LOG_INFO("Can't create view controller");
            LOG_FAILED_ASSERTION();
            return false;
        }
        view_->closeCallback = [this](int reason) { onClosed(reason); };
        this->addChild(view_.get());
        return true;
    }
    Ui* view() const { return view_.get(); }

    bool onTouchBegan(const engine::Touch&) override {
        if constexpr (requires(Ui & ui) { ui.onTapOutside(); }) view_->onTapOutside();
        return true;
    }

protected:
    virtual void onClosed(int reason) {
        const engine::Ref<DefaultPanel> keepAlive(this);
        this->removeFromParent();
        safeCallFunction(closedCallback, reason);
    }

private:
    Owned<Ui> view_;
};

}  // namespace qorv::control::popup_panel
