// The box itself: a modal layer over one layout, which enters, stands open, leaves, and goes back to its pool.
#pragma once
#include "control/TouchPriority.h"
#include "engine/Timeline.h"
#include "utility/Logger.h"

namespace qorv::panel::message_box {

/// It belongs to whoever showed it. Its answer, or its owner, closes it alone.
class MessageBox : public control::LayerWithTouchPriority<kMessageBoxes>, protected engine::TimelineDelegate {
public:
    static constexpr int kOpenTag = 100001;
    static constexpr int kCallTag = 100002;      // open, found by its server call alone
    static constexpr int kClosingTag = -100001;  // no longer found as open
    static constexpr int kZ = 128;

    MessageBox() { setTag(kOpenTag); }

    void show(engine::Node* parent, int tag = kOpenTag);
    /// Plays its leaving; one that is on no stage leaves at once.
    virtual void remove();
    /// Makes it ready for its next user.
    virtual void reset() {}
    bool isClosing() const { return tag() == kClosingTag; }

    void onEnter() override;
    /// It goes with its parent's stay on the stage, except for that of a server call.
    void onExit() override;

protected:
    /// Takes the layer that the layout has filled. False, with a line in the log, for none.
    bool takeLayer(engine::Node* layer);
    /// It has left the stage.
    virtual void onReclaim() = 0;
    virtual void onEnterAnimationFinished() {}
    void onAnimationSequenceCompleted(const std::string& name) override;

private:
    friend class ShownBox;
    engine::Ref<engine::Node> layer_;
    unsigned showing_ = 0;  // another number once it has been shown anew, or has gone
};

/// One showing of a box, for whoever has to find it again: the box itself goes back to its pool, and then to others.
class ShownBox {
public:
    ShownBox() = default;
    ShownBox(MessageBox* box) : box_(box), showing_(box ? box->showing_ : 0) {}
    /// Neither answered nor gone.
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
