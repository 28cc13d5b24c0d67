#include "panel/tutorial/TutorialUi.h"

#include <json/json.h>

#include <algorithm>
#include <cmath>

#include "engine/Notifications.h"
#include "engine/Renderer.h"
#include "utility/IoKit.h"

namespace qorv::panel::tutorial {

LAYOUT_CLASS(TutorialUi, "enter", "exit");
LAYOUT_CLASS(TutorialDialog);
LAYOUT_CLASS(TransparentSprite);
LAYOUT_CLASS(TransparentSprite9);
namespace {

constexpr float kOverlayOpacity = 0.5f;
constexpr const char* kForegroundNotification = "my_come_to_foreground_event";

/// Returns the area of the speech bubble at its full size, even while the enter animation is still enlarging it.
engine::Rect areaOf(const TutorialDialog& dialog) {
    const engine::Size size = dialog.contentSize();
    return {dialog.position() - engine::Point{size.width / 2, size.height / 2}, size};
}

}  // namespace

void TutorialDialog::setMessage(const std::string& text) {
    if (messageLabel_) messageLabel_->setText(text);
}

void TransparentEffectNode::setCuttingBlendMode(engine::Node& picture) {
    picture.mutableRenderState().blend = {engine::BlendFactor::kZero, engine::BlendFactor::kOneMinusSourceAlpha};
    picture.mutableRenderState().writesColor = false;
}

void TransparentEffectNode::cutHole(const std::function<void(engine::Renderer&)>& drawPicture) {
    const engine::Ref<engine::RenderTexture> darkness = darkness_.lock();
    if (!darkness) return;
    darkness->clear({0, 0, 0}, kOverlayOpacity);
    darkness->paint(drawPicture);
}

TutorialUi* TutorialUi::uiWithKey(const std::string& key) {
    const std::string path = "interface/%s/tutorial_panel/step_" + key;
    auto* const ui = dynamic_cast<TutorialUi*>(loadLayoutRoot(path.c_str(), &TutorialUi::registerToNodeLoader));
    if (ui) ui->onLayoutLoaded(key);
    return ui;
}

TutorialUi::TutorialUi() {
    TRACE_CONSTRUCTION();
    engine::Notifications::instance().add(this, kForegroundNotification,
                                          [this](engine::Object* sender) { listenToForeground(sender); });
}

TutorialUi::~TutorialUi() {
    engine::Notifications::instance().remove(this, kForegroundNotification);
    TRACE_DESTRUCTION();
}

void TutorialUi::onLayoutLoaded(const std::string& key) {
    createDarknessTexture();
    if (dialog_ && loadMessagesWithKey(key)) putMessage();
}

// --- Dark overlay

void TutorialUi::createDarknessTexture() {
    if (darkness_) darkness_->removeFromParent();
    darkness_ = engine::RenderTexture::create(int(contentSize().width), int(contentSize().height));
    if (!darkness_) return LOG_INFO("can't create the darkness");
    darkness_->setPosition({contentSize().width / 2, contentSize().height / 2});
    darkness_->clear({0, 0, 0}, kOverlayOpacity);
    constexpr int kOverlayZ = -1;  // below all other visible nodes of this view
    addChild(darkness_.get(), kOverlayZ);
    if (auto* const holePicture = dynamic_cast<TransparentEffectNode*>(transparentSprite_.get())) {
        holePicture->setDarkness(darkness_.get());
        // Draw this picture before the overlay: it doesn't appear on screen, but cuts a hole in the overlay's texture.
        transparentSprite_->setZ(kOverlayZ - 1);
    }
}

/// Recreates the overlay, because its texture may have been lost while the game was in the background.
void TutorialUi::listenToForeground(engine::Object*) {
    constexpr float kDelay = 0.25f;
    scheduleOnce(&TutorialUi::scheduledCreateDarknessTexture, kDelay);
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

// --- Enter and exit animations

void TutorialUi::onEnter() {
    LayoutWidget::onEnter();
    runAnimation("enter");
    playTimelineOf(arrow_.get(), "enter");
    entered_ = true;
}

void TutorialUi::runAnimation(const char* name) {
    entered_ = false;
    setTimelineDelegate(this);
    playTimeline(name);
}

void TutorialUi::close() {
    if (!entered_) return;
    closeReason_ = kFinished;
    runAnimation("exit");
}

void TutorialUi::onAnimationSequenceCompleted(const std::string& name) {
    if (name != "exit") return;
    const auto callback = closeCallback;  // a copy, because the call removes the panel, which may destroy this view
    safeCallFunction(callback, closeReason_);
}

void TutorialUi::pointAt(const std::vector<engine::Rect>& controlAreas) {
    constexpr float kMinSize = 30;  // minimum width and height of a touchable area, in points
    controlAreas_.emplace();
    for (const engine::Rect& area : controlAreas) {
        const engine::Point lowerLeft = toNodeSpace(area.origin);
        const engine::Point upperRight = toNodeSpace(engine::Point{area.right(), area.top()});
        const engine::Size size{std::max(upperRight.x - lowerLeft.x, kMinSize),
                                std::max(upperRight.y - lowerLeft.y, kMinSize)};
        const engine::Point center = (lowerLeft + upperRight) * 0.5f;
        controlAreas_->push_back({{center.x - size.width / 2, center.y - size.height / 2}, size});
    }
    const bool hasControls = !controlAreas.empty();
    if (transparentSprite_) transparentSprite_->setVisible(hasControls);
    if (arrow_) arrow_->setVisible(hasControls);
    if (!hasControls) return;

    if (dialog_) moveDialog();
    if (transparentSprite_) moveHolesToControls();
    // Move the hand last, because its position depends on the speech bubble.
    if (arrow_) moveHandTo(controlAreas_->front().middle());
}

/// Moves the hand icon above and to the left of the control, because the control's name is usually below it. If there
/// isn't enough space or the speech bubble would cover the hand, moves it to the opposite side.
void TutorialUi::moveHandTo(engine::Point controlCenter) {
    constexpr float kHandHeight = 60, kHandWidth = 36;
    const engine::Point handTop{controlCenter.x, controlCenter.y + kHandHeight};
    const bool isOffScreen =
        handTop.y >= contentSize().height || (controlCenter.x < kHandWidth && controlCenter.y > kHandHeight);
    const bool isCovered = dialog_ && areaOf(*dialog_).contains(handTop);
    constexpr float kHandBelow = 0, kHandAbove = 180;  // rotations in degrees
    arrow_->setPosition(controlCenter);
    arrow_->setRotation(isOffScreen || isCovered ? kHandBelow : kHandAbove);
}

/// Moves the speech bubble to the fixed position in the layout. If there is none, chooses a position where the bubble
/// covers the controls as little as possible.
void TutorialUi::moveDialog() {
    if (dialogPlaceholder_) return dialog_->setPosition(dialogPlaceholder_->position());
    constexpr float kPreferredY[] = {60, 160, 250};
    constexpr float kTopY = 272;  // just below the news ticker at the top of the screen
    const auto distanceToControls = [this](float y) {
        float minDistance = INFINITY;
        for (const engine::Rect& area : *controlAreas_)
            minDistance = std::min(minDistance, std::abs(area.middle().y - y) - area.size.height / 2);
        return minDistance;
    };
    const float bestY = *std::max_element(std::begin(kPreferredY), std::end(kPreferredY), [&](float a, float b) {
        return distanceToControls(a) < distanceToControls(b);
    });
    const bool coversControl = distanceToControls(bestY) < dialog_->contentSize().height / 2;
    dialog_->setPosition({contentSize().width / 2, coversControl ? kTopY : bestY});
}

/// Cuts a hole in the dark overlay around each control. The picture `transparentSprite_` from the layout cuts the first
/// hole. Copies of this picture, which are added as its children, cut the other holes.
void TutorialUi::moveHolesToControls() {
    transparentSprite_->removeAllChildren();
    const auto holeAround = [](const engine::Rect& controlArea) {
        constexpr float kMargin = 4;
        return engine::Rect{controlArea.origin - engine::Point{kMargin, kMargin},
                            {controlArea.size.width + 2 * kMargin, controlArea.size.height + 2 * kMargin}};
    };
    const engine::Rect firstHole = holeAround(controlAreas_->front());
    transparentSprite_->setContentSize(firstHole.size);
    transparentSprite_->setPosition(firstHole.middle());

    auto* const picture = dynamic_cast<engine::NineSlice*>(transparentSprite_.get());
    if (!picture) return;  // only nine-slice pictures can be copied at a different size
    for (std::size_t i = 1; i < controlAreas_->size(); ++i) {
        const engine::Rect hole = holeAround((*controlAreas_)[i]);
        engine::NineSlice* const copy = engine::NineSlice::create(picture->frame());
        copy->setAnchor({0, 0});
        copy->setContentSize(hole.size);
        copy->setPosition(hole.origin - firstHole.origin);
        TransparentEffectNode::setCuttingBlendMode(*copy);
        transparentSprite_->addChild(copy);
    }
}

bool TutorialUi::insideTouchableArea(const engine::Touch& touch) const {
    if (controlAreas_)
        return std::any_of(controlAreas_->begin(), controlAreas_->end(),
                           [&](const engine::Rect& area) { return area.contains(toNodeSpace(touch)); });
    if (!touchableArea_) return true;
    const engine::Rect layoutArea{{0, 0}, touchableArea_->contentSize()};
    return layoutArea.contains(touchableArea_->toNodeSpace(touch));
}

}  // namespace qorv::panel::tutorial
