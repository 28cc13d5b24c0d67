// The popup: a modal layer with one view, which reports why it has closed.
#pragma once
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

enum class EarlyClose { kDropped, kKept };

/// Base of popup views: they enter, are asked to close, leave, and then report the reason. While they leave, their
/// controls answer nothing. A view says its layout (`kLayout`), its class (`kClass`) and its table, in which buttons
/// that only close it are `codes` for `closeWithReason`.
template <class Self, EarlyClose kEarlyClose = EarlyClose::kDropped>
class PopupView : public LayoutWidget<Self, engine::Layer>, public ViewController, protected engine::TimelineDelegate {
public:
    /// Ignored until the view has entered, and while it leaves.
    void closeWithReason(int reason) {
        if (phase_ == Phase::kOpen) return leave(reason);
        if (phase_ == Phase::kEntering && kEarlyClose == EarlyClose::kKept) reason_ = reason, closesAtOnce_ = true;
    }
    bool hasEntered() const { return phase_ == Phase::kOpen; }

    void onEnter() override {
        LayoutWidget<Self, engine::Layer>::onEnter();
        phase_ = Phase::kEntering;
        closesAtOnce_ = false;
        play("enter");
    }
    void onExit() override {
        LayoutWidget<Self, engine::Layer>::onExit();
        phase_ = Phase::kGone;
    }
    engine::ButtonHandler onResolveButtonAction(engine::Node* target, const std::string& name) override {
        return untilLeaving(LayoutWidget<Self, engine::Layer>::onResolveButtonAction(target, name));
    }
    engine::MenuHandler onResolveMenuAction(engine::Node* target, const std::string& name) override {
        return untilLeaving(LayoutWidget<Self, engine::Layer>::onResolveMenuAction(target, name));
    }

protected:
    void onAnimationSequenceCompleted(const std::string& name) override {
        if (name == "enter" && phase_ == Phase::kEntering) {
            phase_ = Phase::kOpen;
            if (closesAtOnce_) leave(reason_);
        } else if (name == "exit" && phase_ == Phase::kLeaving) {
            phase_ = Phase::kGone;
            safeCallFunction(closeCallback, reason_);  // it removes the panel, and with it this view
        }
    }

private:
    enum class Phase { kGone, kEntering, kOpen, kLeaving };

    template <class Handler>
    Handler untilLeaving(Handler handler) {
        if (!handler) return handler;
        return engine::bindAlive(this, [this, handler](auto... sent) {
            if (phase_ != Phase::kLeaving) handler(sent...);
        });
    }
    void leave(int reason) {
        reason_ = reason;
        phase_ = Phase::kLeaving;
        play("exit");
    }
    void play(const char* timeline) {
        this->hearTimelines(this);
        this->run(timeline);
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
