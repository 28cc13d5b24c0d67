/*
 * Implements touch controls in two forms: buttons that handle their own touches, and menus that
 * handle touches for all their items. Both use the same hit test, which enlarges small controls
 * and settles overlaps by distance. Setters store the state and then call `refresh`, which copies
 * the matching image, and for buttons the title, to child nodes. During a touch, a button reports
 * events to its handlers, whereas a menu moves its selection along with the finger and activates
 * an item only on release.
 */
#include "engine/Button.h"

#include <algorithm>
#include <cmath>

#include "engine/Sprite.h"
#include "engine/Text.h"

namespace engine {
namespace {

constexpr int kControlPriority = 1;             // touch priority; nodes with lower values receive touches first
constexpr int kBehindOtherChildren = -1;        // z value; children with lower values are drawn first
constexpr float kMinTouchSize = 30;             // minimum size of a touch area, in points
constexpr std::uint8_t kDisabledOpacity = 128;  // opacity of disabled controls that have no image for this state

constexpr std::pair<std::string_view, ButtonState> kFrameProperties[] = {
    {"frame", ButtonState::kNormal},
    {"frame_highlighted", ButtonState::kHighlighted},
    {"frame_disabled", ButtonState::kDisabled},
    {"frame_selected", ButtonState::kSelected}};
constexpr std::pair<std::string_view, ButtonState> kTitleProperties[] = {
    {"title", ButtonState::kNormal},
    {"title_highlighted", ButtonState::kHighlighted},
    {"title_disabled", ButtonState::kDisabled},
    {"title_selected", ButtonState::kSelected}};

// The result points into the table itself, because the loop binds its elements by reference. It
// stays valid since both tables are constants with static lifetime. Returns null for other names.
template <class Table>
const ButtonState* findState(const Table& table, std::string_view name) {
    for (const auto& [propertyName, state] : table)
        if (propertyName == name) return &state;
    return nullptr;
}

// --- Hit test. The touch areas of small controls are larger than the controls themselves. Where they overlap, the
// nearest control receives the touch.

/// Returns the distance from a point on the screen to the node's rectangle, in points.
float distanceToNode(const Node& node, Point worldPoint) {
    const Point localPoint = node.toNodeSpace(worldPoint);
    const Size size = node.contentSize();
    const Point nearestPoint{std::clamp(localPoint.x, 0.0f, size.width), std::clamp(localPoint.y, 0.0f, size.height)};
    if (nearestPoint == localPoint) return 0;  // exactly 0 inside the node; the conversion below has rounding errors
    // The distance is measured after converting back to the screen, so that the node's scale is
    // taken into account. The clamped point is the nearest one in the node's own coordinates.
    const Point offset = node.toWorldSpace(nearestPoint) - worldPoint;
    return std::hypot(offset.x, offset.y);
}

/// Returns how far the node's touch area extends beyond its edges on the screen, in points.
float touchMargin(const Node& node) {
    // Measures the sides between converted corners, so that the lengths are also right for rotated
    // nodes.
    const Point lowerLeft = node.toWorldSpace({0, 0});
    const auto sideLength = [&](Point otherCorner) {
        const Point side = node.toWorldSpace(otherCorner) - lowerLeft;
        return std::hypot(side.x, side.y);
    };
    const float width = sideLength({node.contentSize().width, 0});
    const float height = sideLength({0, node.contentSize().height});
    // The shorter side decides, and the margin applies to all sides. A 20 x 50 control gets (30 -
    // 20) / 2 = 5 points. At 40 x 40, the result would be -5, so it is raised to 0.
    return std::max(0.0f, (kMinTouchSize - std::min(width, height)) / 2);
}

// For large controls the margin is 0, so this relies on `distanceToNode` returning exactly 0 for
// points inside.
bool isInTouchArea(const Node& node, const Touch& touch) {
    return node.canBeTouchedAt(touch.location) && distanceToNode(node, touch.location) <= touchMargin(node);
}

/// Whether another button in the subtree of `root` is nearer to the point than `button`.
bool hasNearerButton(const Node& root, const Button& button, Point worldPoint) {
    return std::any_of(root.children().begin(), root.children().end(), [&](const Node* child) {
        const auto* const otherButton = dynamic_cast<const Button*>(child);
        const bool canCompare = otherButton && otherButton != &button && otherButton->canBeTouchedAt(worldPoint);
        // Only a strictly smaller distance counts. If two buttons are equally near, neither gives
        // way to the other, and the touch isn't lost between them.
        if (canCompare && distanceToNode(*otherButton, worldPoint) < distanceToNode(button, worldPoint)) return true;
        // Searches at any depth, but skips the children of hidden nodes.
        return child->isVisible() && hasNearerButton(*child, button, worldPoint);
    });
}

/// Returns the button's nearest ancestor that accepts touches, such as a popup. If there is none, returns the scene.
const Node& touchableAncestorOf(const Node& button) {
    // The button must have a parent, because the loop reads it without a null check. Stopping at a
    // node that accepts touches keeps buttons outside a popup from competing with those inside.
    const Node* ancestor = button.parent();
    while (ancestor->parent() && !ancestor->isTouchEnabled()) ancestor = ancestor->parent();
    return *ancestor;
}

}  // namespace

// --- Button

Button::Button() = default;
Button::~Button() = default;
Button* Button::create() { return initAndAutorelease(new Button); }

bool Button::init() {
    if (!Node::init()) return false;
    setAnchor({0.5f, 0.5f});
    setTouchPriority(kControlPriority);
    setTouchEnabled(true);
    background_ = NineSlice::create();
    background_->setAnchor({0, 0});
    titleLabel_ = TextLabel::create();
    // The background is added before the title so that the title is drawn on top of it.
    addChild(background_.get());
    addChild(titleLabel_.get());
    return true;
}

// Handlers are called in the order in which they were added. `eventMask` combines the bits of the
// `ButtonEvent` values that the handler wants to receive.
void Button::addHandler(ButtonHandler handler, unsigned eventMask) {
    handlers_.push_back({std::move(handler), eventMask});
}

void Button::setTitle(const std::string& title, ButtonState state) {
    titles_[std::size_t(state)] = title;
    refresh();
}

// An empty title means that none is set for this state, so a state can't show a blank title while
// the normal one has text.
const std::string& Button::title(ButtonState state) const {
    const std::string& stateTitle = titles_[std::size_t(state)];
    const std::string& normalTitle = titles_[std::size_t(ButtonState::kNormal)];
    return stateTitle.empty() ? normalTitle : stateTitle;
}

void Button::setPicture(SpriteFrame* frame, ButtonState state) {
    pictures_[std::size_t(state)] = frame;
    // The first image determines the size of a button that has none yet. Later images are
    // stretched to the existing size.
    if (frame && contentSize() == Size()) setContentSize(frame->rect().size);
    refresh();
}

void Button::setEnabled(bool enabled) {
    enabled_ = enabled;
    refresh();
}

void Button::setSelected(bool selected) {
    selected_ = selected;
    refresh();
}

void Button::setHighlighted(bool highlighted) {
    if (highlighted_ == highlighted) return;
    highlighted_ = highlighted;
    refresh();
}

// The order sets the precedence: a selected button looks highlighted while it is pressed, and a
// disabled one looks disabled whatever else is set.
ButtonState Button::state() const {
    if (!enabled_) return ButtonState::kDisabled;
    if (highlighted_) return ButtonState::kHighlighted;
    return selected_ ? ButtonState::kSelected : ButtonState::kNormal;
}

void Button::refresh() {
    const Ref<SpriteFrame>& statePicture = pictures_[std::size_t(state())];
    const Ref<SpriteFrame>& normalPicture = pictures_[std::size_t(ButtonState::kNormal)];
    const Ref<SpriteFrame>& picture = statePicture ? statePicture : normalPicture;
    background_->setFrame(picture.get());
    background_->setVisible(picture.get() != nullptr);
    background_->setContentSize(contentSize());
    // A special image for the disabled state is shown at full opacity, since it already looks
    // different. The title is dimmed in either case.
    background_->setOpacity(!enabled_ && !statePicture ? kDisabledOpacity : 255);
    titleLabel_->setText(title(state()));
    titleLabel_->setPosition({contentSize().width / 2, contentSize().height / 2});
    titleLabel_->setOpacity(!enabled_ ? kDisabledOpacity : 255);
}

void Button::sendEvent(ButtonEvent event) {
    // A handler may remove the button and so release the last other reference. This one lasts only
    // until the function returns, so callers must not use the button's members after `sendEvent`.
    const Ref<Button> keepAlive(this);
    const std::vector<Handler> handlers = handlers_;  // a copy: a handler may call `addHandler`
    for (const Handler& handler : handlers)
        if (handler.eventMask & unsigned(event)) handler.callback(this, event);
}

void Button::setContentSize(Size size) {
    Node::setContentSize(size);
    if (background_) refresh();  // null until `init` has been called
}

// Returns false if the property is unknown or its value can't be used. Properties that concern
// only the background or the title are forwarded to those nodes.
bool Button::setLayoutProperty(std::string_view name, const LayoutValue& value) {
    if (const ButtonState* const state = findState(kTitleProperties, name)) {
        setTitle(value.text(), *state);
        return true;
    }
    if (const ButtonState* const state = findState(kFrameProperties, name)) {
        SpriteFrame* const frame = TextureCache::instance().frame(value.text());
        // Also called if the frame wasn't found. In that case it clears the image for this state,
        // and the result reports the failure.
        setPicture(frame, *state);
        return frame != nullptr;
    }
    if (name == "insets") return background_->setLayoutProperty(name, value);
    if (name == "font" || name == "font_size" || name == "outline") return titleLabel_->setLayoutProperty(name, value);
    if (name == "title_color") return titleLabel_->setLayoutProperty("color", value);
    if (name == "enabled" && value.flag()) {
        setEnabled(*value.flag());
        return true;
    }
    return Node::setLayoutProperty(name, value);
}

/// Whether the finger is on the button. If the button is disabled or hidden during a touch, this returns false, as if
/// the finger had left the button.
bool Button::isTouchInside(const Touch& touch) const { return enabled_ && isInTouchArea(*this, touch); }

bool Button::onTouchBegan(const Touch& touch) {
    if (!isTouchInside(touch)) return false;
    // Ignore touches in the margin around the button if another button is nearer.
    const bool isInMargin = !hitTest(touch);
    // Suppose two small buttons both have the finger in their margins, at distances of 2 and 4
    // points. The farther one declines here, whichever of them is asked first. A touch directly on
    // the button skips this search.
    if (isInMargin && hasNearerButton(touchableAncestorOf(*this), *this, touch.location)) return false;
    pressed_ = true;
    setHighlighted(true);
    sendEvent(ButtonEvent::kDown);
    return true;
}

void Button::onTouchMoved(const Touch& touch) {
    if (!pressed_) return;
    const bool isInside = isTouchInside(touch);
    // During a touch, `highlighted_` also records whether the finger was inside at the last check.
    // Events are therefore sent only when the finger crosses the edge of the touch area, not for
    // each movement.
    if (isInside == highlighted_) return;
    setHighlighted(isInside);
    sendEvent(isInside ? ButtonEvent::kDragIn : ButtonEvent::kDragOut);
}

void Button::onTouchEnded(const Touch& touch) {
    if (!pressed_) return;
    // The press is cleared before the handlers run, so they see a released button and may safely
    // disable or remove it.
    pressed_ = false;
    const bool isInside = isTouchInside(touch);
    setHighlighted(false);
    sendEvent(isInside ? ButtonEvent::kUpInside : ButtonEvent::kUpOutside);
}

void Button::onTouchCancelled(const Touch&) {
    if (!pressed_) return;
    pressed_ = false;
    setHighlighted(false);
    sendEvent(ButtonEvent::kCancel);
}

// Leaving the scene abandons the touch without sending an event. If the touch ends later,
// `onTouchEnded` ignores it because `pressed_` is false.
void Button::onExit() {
    Node::onExit();
    pressed_ = false;
    setHighlighted(false);
}

// --- MenuItem

MenuItem::MenuItem() = default;
MenuItem::~MenuItem() = default;
MenuItem* MenuItem::create() { return initAndAutorelease(new MenuItem); }

bool MenuItem::init() {
    setAnchor({0.5f, 0.5f});
    sprite_ = Sprite::create();
    sprite_->setAnchor({0, 0});
    addChild(sprite_.get(), kBehindOtherChildren);
    return Node::init();
}

// Does nothing if the item is disabled or has no handler.
void MenuItem::activate() {
    const Ref<MenuItem> keepAlive(this);
    const MenuHandler handler = handler_;  // a copy: the handler may call `setHandler`
    if (enabled_ && handler) handler(this);
}

void MenuItem::setEnabled(bool enabled) {
    enabled_ = enabled;
    refresh();
}

void MenuItem::setSelected(bool selected) {
    selected_ = selected;
    refresh();
}

void MenuItem::setPicture(SpriteFrame* frame, ButtonState state) {
    pictures_[std::size_t(state)] = frame;
    refresh();
}

void MenuItem::refresh() {
    const ButtonState state = !enabled_   ? ButtonState::kDisabled
                              : selected_ ? ButtonState::kSelected
                                          : ButtonState::kNormal;
    const Ref<SpriteFrame>& statePicture = pictures_[std::size_t(state)];
    const Ref<SpriteFrame>& normalPicture = pictures_[std::size_t(ButtonState::kNormal)];
    const Ref<SpriteFrame>& picture = statePicture ? statePicture : normalPicture;
    // Takes the size of the first available image if no size is set. From then on, images for
    // other states are stretched to that size, so the item doesn't change size with its state.
    if (contentSize() == Size() && picture) setContentSize(picture->rect().size);
    sprite_->setFrame(picture.get());
    if (picture) sprite_->setContentSize(contentSize());
    sprite_->setOpacity(!enabled_ && !statePicture ? kDisabledOpacity : 255);
}

bool MenuItem::setLayoutProperty(std::string_view name, const LayoutValue& value) {
    if (const ButtonState* const state = findState(kFrameProperties, name)) {
        SpriteFrame* const frame = TextureCache::instance().frame(value.text());
        setPicture(frame, *state);
        return frame != nullptr;
    }
    if (name == "enabled" && value.flag()) {
        setEnabled(*value.flag());
        return true;
    }
    const bool isValid = Node::setLayoutProperty(name, value);
    if (name == "size") refresh();  // stretches the image to the new size
    return isValid;
}

// --- Menu

Menu::Menu() = default;
Menu::~Menu() = default;
Menu* Menu::create() { return initAndAutorelease(new Menu); }

bool Menu::init() {
    setTouchPriority(kControlPriority);
    setTouchEnabled(true);
    return Layer::init();
}

// Considers only direct children and returns null if none is hit. Disabled items are skipped, so a
// touch on one can still go to an enabled neighbor whose margin covers that point.
MenuItem* Menu::itemAt(const Touch& touch) const {
    MenuItem* nearestItem = nullptr;
    // Start with the topmost item, so that it is preferred if several items are equally near.
    for (auto child = children().rbegin(); child != children().rend(); ++child) {
        auto* const item = dynamic_cast<MenuItem*>(*child);
        if (!item || !item->isEnabled() || !isInTouchArea(*item, touch)) continue;
        const bool isNearer =
            !nearestItem || distanceToNode(*item, touch.location) < distanceToNode(*nearestItem, touch.location);
        if (isNearer) nearestItem = item;
    }
    return nearestItem;
}

// At most one item is selected through this function: the old one is reset before the new one is
// marked. Passing null just clears the selection.
void Menu::selectItem(MenuItem* item) {
    if (selectedItem_ == item) return;
    if (selectedItem_) selectedItem_->setSelected(false);
    selectedItem_ = item;
    if (selectedItem_) selectedItem_->setSelected(true);
}

bool Menu::onTouchBegan(const Touch& touch) {
    selectItem(itemAt(touch));
    // The menu accepts the touch only if it begins on an item.
    return selectedItem_.get() != nullptr;
}

// The finger can slide from one item to another, or leave all items and come back, because the
// menu keeps the touch rather than the item.
void Menu::onTouchMoved(const Touch& touch) { selectItem(itemAt(touch)); }

void Menu::onTouchEnded(const Touch& touch) {
    // The item under the finger at release counts, not the one where the touch began. The
    // reference keeps it alive after the selection has been cleared.
    const Ref<MenuItem> item = itemAt(touch);
    unselectItem();
    // Comes last, because the handler may remove the whole menu. No member of the menu is used
    // afterwards.
    if (item) item->activate();
}

void Menu::onTouchCancelled(const Touch&) { unselectItem(); }

void Menu::onExit() {
    Layer::onExit();
    // Prevents an item from still looking selected when the menu is shown again after leaving the
    // scene during a touch.
    unselectItem();
}

}  // namespace engine
