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

constexpr float kDarkness = 0.5f;
constexpr const char* kForeground = "my_come_to_foreground_event";

/// Returns the area of the speech box at its full size, even while the enter animation is still enlarging it.
engine::Rect areaOf(const TutorialDialog& dialog) {
    const engine::Size size = dialog.contentSize();
    return {dialog.position() - engine::Point{size.width / 2, size.height / 2}, size};
}

}  // namespace

void TutorialDialog::setMessage(const std::string& text) {
    if (messageLabel_) messageLabel_->setText(text);
}

void TransparentEffectNode::makeCutting(engine::Node& picture) {
    picture.effects().blend = {engine::BlendFactor::kZero, engine::BlendFactor::kOneMinusSourceAlpha};
    picture.effects().writesColor = false;
}

void TransparentEffectNode::cut(const std::function<void(engine::Renderer&)>& draw) {
    const engine::Ref<engine::RenderTexture> darkness = darkness_.lock();
    if (!darkness) return;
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

// --- Dark overlay

void TutorialUi::createDarknessTexture() {
    if (darkness_) darkness_->removeFromParent();
    darkness_ = engine::RenderTexture::create(int(contentSize().width), int(contentSize().height));
    if (!darkness_) return LOG_INFO("can't create the darkness");
    darkness_->setPosition({contentSize().width / 2, contentSize().height / 2});
    darkness_->clear({0, 0, 0}, kDarkness);
    addChild(darkness_.get(), -1);
    if (auto* const hole = dynamic_cast<TransparentEffectNode*>(transparentSprite_.get())) {
        hole->setDarkness(darkness_.get());
        transparentSprite_->setZ(-2);  // drawn before the overlay, because it cuts a hole in the overlay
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

void TutorialUi::pointAt(const std::vector<engine::Rect>& places) {
    constexpr float kSmallest = 30;  // minimum size of a touchable area, in points
    constexpr float kRim = 4;
    places_.emplace();
    for (const engine::Rect& place : places) {
        const engine::Point low = toNodeSpace(place.origin),
                            high = toNodeSpace(engine::Point{place.right(), place.top()});
        const engine::Size size{std::max(high.x - low.x, kSmallest), std::max(high.y - low.y, kSmallest)};
        const engine::Point middle = (low + high) * 0.5f;
        places_->push_back({{middle.x - size.width / 2, middle.y - size.height / 2}, size});
    }
    for (const Owned<engine::Node>* part : {&transparentSprite_, &arrow_})
        if (*part) (*part)->setVisible(!places.empty());
    if (places.empty()) return;

    if (dialog_) placeDialog();
    if (transparentSprite_) cutHoles(kRim);
    if (arrow_) placeHand(places_->front().middle());
}

/// Places the hand icon above and to the left of the control, because the control's name is usually below it. If there
/// isn't enough space or the speech box would cover the hand, places it on the opposite side.
void TutorialUi::placeHand(engine::Point at) {
    constexpr float kRoomForHand = 60, kRoomBeside = 36;
    const engine::Point back{at.x, at.y + kRoomForHand};
    const bool isCut = back.y >= contentSize().height || (at.x < kRoomBeside && at.y > kRoomForHand);
    const bool isCovered = dialog_ && areaOf(*dialog_).contains(back);
    arrow_->setPosition(at);
    arrow_->setRotation(isCut || isCovered ? 0 : 180);
}

/// Places the speech box at the fixed position from the layout, if there is one. Otherwise places it where it covers
/// the controls as little as possible.
void TutorialUi::placeDialog() {
    if (dialogPlace_) return dialog_->setPosition(dialogPlace_->position());
    constexpr float kHeights[] = {60, 160, 250};
    constexpr float kOverTitle = 272;  // just below the news ticker at the top of the screen
    const float halfBox = dialog_->contentSize().height / 2;
    const auto room = [this](float y) {
        float least = INFINITY;
        for (const engine::Rect& place : *places_)
            least = std::min(least, std::abs(place.middle().y - y) - place.size.height / 2);
        return least;
    };
    const float* const best =
        std::max_element(std::begin(kHeights), std::end(kHeights), [&](float a, float b) { return room(a) < room(b); });
    dialog_->setPosition({contentSize().width / 2, room(*best) < halfBox ? kOverTitle : *best});
}

/// Cuts a hole in the dark overlay for each control. The picture `transparentSprite_` from the layout cuts the first
/// hole. Copies of this picture, which are added as its children, cut the other holes.
void TutorialUi::cutHoles(float rim) {
    transparentSprite_->removeAllChildren();
    auto* const picture = dynamic_cast<engine::NineSlice*>(transparentSprite_.get());
    const auto holeAt = [rim](const engine::Rect& place) {
        return engine::Rect{place.origin - engine::Point{rim, rim},
                            {place.size.width + 2 * rim, place.size.height + 2 * rim}};
    };
    const engine::Rect first = holeAt(places_->front());
    transparentSprite_->setContentSize(first.size);
    transparentSprite_->setPosition(first.middle());
    for (std::size_t i = 1; picture && i < places_->size(); ++i) {
        const engine::Rect hole = holeAt((*places_)[i]);
        engine::NineSlice* const copy = engine::NineSlice::create(picture->frame());
        copy->setAnchor({0, 0});
        copy->setContentSize(hole.size);
        copy->setPosition(hole.origin - first.origin);
        TransparentEffectNode::makeCutting(*copy);
        transparentSprite_->addChild(copy);
    }
}

bool TutorialUi::insideTouchableArea(const engine::Touch& touch) const {
    if (places_)
        return std::any_of(places_->begin(), places_->end(),
                           [&](const engine::Rect& place) { return place.contains(toNodeSpace(touch)); });
    return !touchableArea_ ||
           engine::Rect{{0, 0}, touchableArea_->contentSize()}.contains(touchableArea_->toNodeSpace(touch));
}

}  // namespace qorv::panel::tutorial
