#include "panel/message_box/MessageBox.h"

namespace qorv::panel::message_box {

bool MessageBox::takeLayer(engine::Node* layer) {
    layer_ = layer;
    if (layer)
        addChild(layer);
    else
        LOG_INFO("IoKit::loadNodeFromLayout failed");
    return layer != nullptr;
}

engine::TimelinePlayer* MessageBox::player() const {
    return dynamic_cast<engine::TimelinePlayer*>(layer_->userObject());
}

void MessageBox::show(engine::Node* parent, int z) {
    setTag(kOpenTag);
    ++useCount_;
    parent->addChild(this, z);
}

void MessageBox::onEnter() {
    LayerWithTouchPriority::onEnter();
    if (engine::TimelinePlayer* const timelines = player()) {
        timelines->setDelegate(this);
        timelines->run(isClosing() ? "exit" : "enter");
    }
}

void MessageBox::remove() {
    if (isClosing()) return;
    setTag(kClosingTag);
    if (isRunning() && player())
        player()->run("exit");
    else
        removeFromParent();
}

void MessageBox::onAnimationSequenceCompleted(const std::string& name) {
    if (name == "enter" && !isClosing()) onEnterAnimationFinished();
    if (name == "exit" && isClosing()) {
        const engine::Ref<MessageBox> alive(this);
        removeFromParent();
    }
}

void MessageBox::onExit() {
    LayerWithTouchPriority::onExit();
    if (player()) player()->setDelegate(nullptr);
    onReclaim();
}

}  // namespace qorv::panel::message_box
