#include "panel/tutorial/TutorialUi.h"

#include <json/json.h>

#include "engine/Notifications.h"
#include "engine/Renderer.h"
#include "utility/IoKit.h"

namespace qorv::panel::tutorial {
namespace {

constexpr float kDarkness = 0.5f;
constexpr const char* kForeground = "my_come_to_foreground_event";

}  // namespace

void TutorialDialog::setMessage(const std::string& text) {
    if (messageLabel_) messageLabel_->setText(text);
}

void TransparentEffectNode::cut(engine::Node& node, const std::function<void(engine::Renderer&)>& draw) {
    const engine::Ref<engine::RenderTexture> darkness = darkness_.lock();
    if (!darkness) return;
    engine::DrawEffects& effects = node.effects();
    effects.blend = {engine::BlendFactor::kZero, engine::BlendFactor::kOneMinusSourceAlpha};
    effects.writesColor = false;
    darkness->clear({0, 0, 0}, kDarkness);
    darkness->paint(draw);
}

TutorialUi* TutorialUi::uiWithKey(const std::string& key) {
    const std::string path = "interface/%s/tutorial_panel/step_" + key;
    auto* const ui = dynamic_cast<TutorialUi*>(loadLayoutRoot(path.c_str(), &TutorialUi::registerToNodeLoader));
    if (ui) ui->onLayoutLoaded(key);
    return ui;
}

TutorialUi::TutorialUi() {
    TRACE_CONSTRUCTION();
    engine::Notifications::instance().add(this, kForeground,
                                          [this](engine::Object* sender) { listenToForeground(sender); });
}

TutorialUi::~TutorialUi() {
    engine::Notifications::instance().remove(this, kForeground);
    TRACE_DESTRUCTION();
}

void TutorialUi::onLayoutLoaded(const std::string& key) {
    createDarknessTexture();
    if (dialog_ && loadMessagesWithKey(key)) putMessage();
}

// --- Darkness

void TutorialUi::createDarknessTexture() {
    if (darkness_) darkness_->removeFromParent();
    darkness_ = engine::RenderTexture::create(int(contentSize().width), int(contentSize().height));
    if (!darkness_) return LOG_INFO("can't create the darkness");
    darkness_->setPosition({contentSize().width / 2, contentSize().height / 2});
    darkness_->clear({0, 0, 0}, kDarkness);
    addChild(darkness_.get(), -1);
    if (auto* const hole = dynamic_cast<TransparentEffectNode*>(transparentSprite_.get())) {
        hole->setDarkness(darkness_.get());
        transparentSprite_->setZ(-2);  // drawn first
    }
}

void TutorialUi::listenToForeground(engine::Object*) {
    scheduleOnce(&TutorialUi::scheduledCreateDarknessTexture, 0.25f);
}

// --- Messages

bool TutorialUi::loadMessagesWithKey(const std::string& key) {
    Json::Value texts;
    if (!utility::IoKit::loadLocalizedJsonValue("interface/%s/tutorial_panel/text.json", texts)) return false;
    if (!texts.isObject() || !texts.isMember(key)) {
        LOG_INFO("Can't find key %s", key.c_str());
        return false;
    }
    if (texts[key].isArray())
        for (const Json::Value& message : texts[key])
            if (message.isString()) messages_.push_back(message.asString());
    return true;
}

void TutorialUi::putMessage() {
    if (messages_.empty()) return;
    if (dialog_) dialog_->setMessage(messages_.front());
    messages_.pop_front();
}

// --- Entering and leaving

void TutorialUi::onEnter() {
    LayoutWidget::onEnter();
    runAnimation("enter");
    runTimeline(arrow_.get(), "enter");
    entered_ = true;
}

void TutorialUi::runAnimation(const char* name) {
    entered_ = false;
    hearTimelines(this);
    run(name);
}

void TutorialUi::close() {
    if (!entered_) return;
    closeReason_ = kFinished;
    runAnimation("exit");
}

void TutorialUi::onAnimationSequenceCompleted(const std::string& name) {
    if (name != "exit") return;
    const auto callback = closeCallback;  // it removes the panel, and with it this view
    safeCallFunction(callback, closeReason_);
}

bool TutorialUi::insideTouchableArea(const engine::Touch& touch) const {
    return !touchableArea_ ||
           engine::Rect{{0, 0}, touchableArea_->contentSize()}.contains(touchableArea_->toNodeSpace(touch));
}

}  // namespace qorv::panel::tutorial
