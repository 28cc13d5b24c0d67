// The popup: a modal layer with one view, which reports why it has closed.
#pragma once
#include <climits>
#include <functional>

#include "control/TouchPriority.h"
#include "engine/Timeline.h"
#include "utility/Binding.h"
#include "utility/Logger.h"

namespace qorv::control::popup_panel {

/// What a panel wants of its view.
class ViewController {
public:
    virtual ~ViewController() = default;
    std::function<void(int reason)> closeCallback;
};

/// Of a popup that only its controls close.
inline constexpr int kNoReason = INT_MIN;

/// Base of popup views: they enter, are asked to close, leave, and then report the reason. Their controls answer
/// between entering and leaving alone. A view says its layout (`kLayout`), its class (`kClass`) and its table, in which
/// buttons that only close it are `codes` for `closeWithReason`. With a `reasonOfAnyTouch`, a touch wherever no control
/// is closes it too, once it has entered.
template <class Self, int reasonOfAnyTouch = kNoReason>
class PopupView : public LayoutWidget<Self, engine::Layer>, public ViewController {
public:
    /// One that is still entering closes as soon as it has entered. One that leaves already keeps its reason.
    void closeWithReason(int reason) {
        if (phase_ == Phase::kEntering) closesAtOnce_ = true, reason_ = reason;
        if (phase_ == Phase::kOpen) leave(reason);
    }
    bool hasEntered() const { return phase_ == Phase::kOpen; }
    void touchedAnywhere() {
        if (reasonOfAnyTouch != kNoReason && hasEntered()) closeWithReason(reasonOfAnyTouch);
    }

    void onEnter() override {
        LayoutWidget<Self, engine::Layer>::onEnter();
        if (phase_ == Phase::kLeaving) return leave(reason_);  // its scene was covered meanwhile
        enter(enterTimeline());
    }
    void onExit() override {
        LayoutWidget<Self, engine::Layer>::onExit();
        const bool comesBack = this->leavesWithScene();
        if (phase_ != Phase::kLeaving || !comesBack) phase_ = Phase::kGone;
        closesAtOnce_ = closesAtOnce_ && comesBack;
    }

protected:
    // Of a view with several looks, each with its own.
    virtual const char* enterTimeline() const { return "enter"; }
    virtual const char* exitTimeline() const { return "exit"; }
    /// Enters again with another timeline, for what is shown next.
    void enter(const char* timeline) {
        setPhase(Phase::kEntering);
        play(timeline, [this] {
            setPhase(Phase::kOpen);
            onEntered();
            if (closesAtOnce_ && phase_ == Phase::kOpen) leave(reason_);
        });
    }
    virtual void onEntered() {}

    /// The view's own states. While it enters or leaves, they are put in place beside that.
    void run(std::string_view timeline, std::function<void()> ended = {}) {
        auto* const player = timelinesOf(this);
        if (phase_ == Phase::kOpen || !player) return play(timeline, std::move(ended));
        player->settle(timeline);
        if (ended) ended();
    }

private:
    enum class Phase { kGone, kEntering, kOpen, kLeaving };

    void setPhase(Phase phase) {
        phase_ = phase;
        this->setResponsive(phase == Phase::kOpen);
    }
    void leave(int reason) {
        reason_ = reason;
        closesAtOnce_ = false;
        setPhase(Phase::kLeaving);
        play(exitTimeline(), [this] {
            phase_ = Phase::kGone;
            safeCallFunction(closeCallback, reason_);  // it removes the panel, and with it this view
        });
    }
    void play(std::string_view timeline, std::function<void()> ended) {
        LayoutWidget<Self, engine::Layer>::run(timeline, std::move(ended));
    }

    Phase phase_ = Phase::kGone;
    int reason_ = 0;
    bool closesAtOnce_ = false;
};

/// A modal popup over one view. Once the view has closed, the panel leaves its parent, then tells its owner.
template <class View, int TP>
class DefaultPanel : public LayerWithTouchPriority<TP> {
public:
    using Ui = std::remove_pointer_t<decltype(View::load())>;

    /// Set by the owner. Nobody is told when the panel is removed without its view having closed.
    std::function<void(int reason)> closedCallback;

    DefaultPanel() { TRACE_CONSTRUCTION(); }
    ~DefaultPanel() override {
        if (view_) {
            view_->closeCallback = nullptr;  // somebody may still hold the view
            view_->removeFromParent();
        }
        TRACE_DESTRUCTION();
    }

    bool init() override {
        if (!LayerWithTouchPriority<TP>::init()) return false;
        view_ = uniqued_from_object(View::load());
        if (!view_) {
            LOG_INFO("Can't create view controller");
            ASSERTION_LINE();
            return false;
        }
        view_->closeCallback = [this](int reason) { onClosed(reason); };
        this->addChild(view_.get());
        return true;
    }
    Ui* view() const { return view_.get(); }

    bool onTouchBegan(const engine::Touch&) override {
        if constexpr (requires(Ui & ui) { ui.touchedAnywhere(); }) view_->touchedAnywhere();
        return true;
    }

protected:
    virtual void onClosed(int reason) {
        const engine::Ref<DefaultPanel> alive(this);
        this->removeFromParent();
        safeCallFunction(closedCallback, reason);
    }

private:
    Owned<Ui> view_;
};

}  // namespace qorv::control::popup_panel
