// Base class of the message boxes: a modal layer with one layout, which plays an enter and an exit animation. Closed
// boxes return to a pool and are reused.
#pragma once
#include "control/TouchPriority.h"
#include "engine/Timeline.h"
#include "utility/Logger.h"

namespace qorv::panel::message_box {

/// Stays open until the player answers it or `remove` is called.
class MessageBox : public control::LayerWithTouchPriority<kMessageBoxes>, protected engine::TimelineDelegate {
public:
    static constexpr int kOpenTag = 100001;
    static constexpr int kCallTag = 100002;      // open for a server call; ignored by `removeMessageBox`
    static constexpr int kClosingTag = -100001;  // no longer counts as open
    static constexpr int kZ = 128;

    MessageBox() { setTag(kOpenTag); }

    void show(engine::Node* parent, int tag = kOpenTag);
    /// Plays the exit animation, then removes the box. Removes it immediately if it isn't on the stage.
    virtual void remove();
    /// Clears the box before it returns to its pool.
    virtual void reset() {}
    bool isClosing() const { return tag() == kClosingTag; }

    void onEnter() override;
    /// Removes the box when its parent leaves the stage. Keeps the box of a server call if the whole scene leaves and
    /// will return.
    void onExit() override;

protected:
    /// Adds the layer that was loaded from the layout. If it is null, logs that and returns false.
    bool takeLayer(engine::Node* layer);
    /// Called when the box has left the stage, so that the subclass can return it to its pool.
    virtual void onReclaim() = 0;
    virtual void onEnterAnimationFinished() {}
    void onAnimationSequenceCompleted(const std::string& name) override;

private:
    friend class ShownBox;
    engine::Ref<engine::Node> layer_;
    unsigned showing_ = 0;  // changes when the box is shown again or has been removed
};

/// Refers to a box only for as long as it stays open. A pointer isn't enough for that, because closed boxes are reused.
class ShownBox {
public:
    ShownBox() = default;
    ShownBox(MessageBox* box) : box_(box), showing_(box ? box->showing_ : 0) {}
    /// False once the box has been answered or removed.
    bool isOpen() const { return box() != nullptr; }
    void remove() const {
        if (const auto open = box()) open->remove();
    }

private:
    engine::Ref<MessageBox> box() const;
    engine::Weak<MessageBox> box_;
    unsigned showing_ = 0;
};

}  // namespace qorv::panel::message_box
