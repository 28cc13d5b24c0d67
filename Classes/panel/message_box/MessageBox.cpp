#include "panel/message_box/MessageBox.h"

namespace qorv::panel::message_box {

bool MessageBox::addLayer(engine::Node* layer) {
    layer_ = layer;
    if (layer)
        addChild(layer);
    else
        LOG_INFO("IoKit::loadNodeFromLayout failed");
    return layer != nullptr;
}

void MessageBox::show(engine::Node* parent, int tag) {
    setTag(tag);
    ++generation_;  // invalidates handles to earlier messages in this box
    parent->addChild(this, kZ);
}

void MessageBox::onEnter() {
    LayerWithTouchPriority::onEnter();
    setTimelineDelegate(layer_.get(), this);
    playTimelineOf(layer_.get(), "enter");
}

void MessageBox::remove() {
    if (isClosing()) return;
    setTag(kClosingTag);
    if (isOnScreen() && timelinePlayerOf(layer_.get()))
        playTimelineOf(layer_.get(), "exit");
    else
        removeFromParent();
}

void MessageBox::onAnimationSequenceCompleted(const std::string& name) {
    if (name == "enter" && !isClosing()) onEnterAnimationFinished();
    if (name == "exit" && isClosing()) {
        const engine::Ref<MessageBox> keepAlive(this);
        removeFromParent();
    }
}

void MessageBox::onExit() {
    LayerWithTouchPriority::onExit();
    setTimelineDelegate(layer_.get(), nullptr);
    // A server call continues while another scene covers this one. Keep its loading indicator, so that the player sees
    // it again after returning to this scene.
    const bool isCallContinuing = tag() == kCallTag && isSceneLeaving();
    if (isCallContinuing) return;
    removeFromParent();
    ++generation_;  // invalidates handles to this message
    onReclaim();
}

engine::Ref<MessageBox> MessageBoxHandle::findOpenBox() const {
    engine::Ref<MessageBox> box = box_.lock();
    const bool isOpen = box && box->generation_ == generation_ && !box->isClosing();
    return isOpen ? box : nullptr;
}

}  // namespace qorv::panel::message_box
