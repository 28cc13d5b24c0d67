#pragma once
#include "control/TouchPriority.h"
#include "engine/Timeline.h"
#include "utility/Logger.h"

namespace qorv::panel::message_box {

/// Base class for message boxes: a modal layer with an enter and an exit animation. A box stays open until the player
/// taps one of its buttons or `remove` is called. Closed boxes return to a pool and are reused.
class MessageBox : public control::LayerWithTouchPriority<TouchPriority::kMessageBoxes>,
                   protected engine::TimelineDelegate {
public:
    static constexpr int kOpenTag = 100001;
    static constexpr int kCallTag = 100002;      // loading indicator of a server call; `removeMessageBox` ignores it
    static constexpr int kClosingTag = -100001;  // the exit animation is playing; the box no longer counts as open
    static constexpr int kZ = 128;               // z-order of message boxes in their parent

    MessageBox() { setTag(kOpenTag); }

    void show(engine::Node* parent, int tag = kOpenTag);
    /// Plays the exit animation, then removes the box. If the box isn't on screen, removes it immediately.
    virtual void remove();
    /// Resets the state of the box before it returns to the pool.
    virtual void reset() {}
    bool isClosing() const { return tag() == kClosingTag; }

    void onEnter() override;
    /// Returns the box to the pool when it leaves the screen. If another scene only covers the current one, the loading
    /// indicator of a server call stays, so that the player sees it again after returning.
    void onExit() override;

protected:
    /// Adds `layer`, the content loaded from the layout file. If it is null, logs an error and returns false.
    bool addLayer(engine::Node* layer);
    /// Called when the box has left the screen. The subclass can then return it to its pool.
    virtual void onReclaim() = 0;
    virtual void onEnterAnimationFinished() {}
    void onAnimationSequenceCompleted(const std::string& name) override;

private:
    friend class MessageBoxHandle;
    engine::Ref<engine::Node> layer_;
    unsigned generation_ = 0;  // changes each time the box is shown or removed
};

/// Handle to an open message box. It becomes invalid when the box closes. A pointer would stay valid and could later
/// refer to a different message, because closed boxes are reused.
class MessageBoxHandle {
public:
    MessageBoxHandle() = default;
    MessageBoxHandle(MessageBox* box) : box_(box), generation_(box ? box->generation_ : 0) {}
    /// Returns false after the player has closed the box or `remove` was called.
    bool isOpen() const { return findOpenBox() != nullptr; }
    void remove() const {
        if (const auto openBox = findOpenBox()) openBox->remove();
    }

private:
    engine::Ref<MessageBox> findOpenBox() const;
    engine::Weak<MessageBox> box_;
    unsigned generation_ = 0;
};

}  // namespace qorv::panel::message_box
