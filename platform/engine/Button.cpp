#include "engine/Button.h"

#include <algorithm>
#include <cmath>

#include "engine/Sprite.h"
#include "engine/Text.h"

namespace engine {
namespace {

constexpr int kControlPriority = 1;
constexpr float kFinger = 30;          // minimum size of a touch area, in points
constexpr std::uint8_t kDimmed = 128;  // opacity of a disabled control without a separate image for this state

constexpr std::pair<std::string_view, ButtonState> kFrames[] = {{"frame", ButtonState::kNormal},
                                                                {"frame_highlighted", ButtonState::kHighlighted},
                                                                {"frame_disabled", ButtonState::kDisabled},
                                                                {"frame_selected", ButtonState::kSelected}};
constexpr std::pair<std::string_view, ButtonState> kTitles[] = {{"title", ButtonState::kNormal},
                                                                {"title_highlighted", ButtonState::kHighlighted},
                                                                {"title_disabled", ButtonState::kDisabled},
                                                                {"title_selected", ButtonState::kSelected}};

template <class Table>
const ButtonState* stateFor(const Table& table, std::string_view name) {
    for (const auto& [key, state] : table)
        if (key == name) return &state;
    return nullptr;
}

// --- Hit test. The touch areas of small controls are larger than the controls themselves. Where they overlap, the
// nearest control receives the touch.

/// Returns the distance from a point on the screen to the node's rectangle, in points.
float distance(const Node& node, Point place) {
    const Point local = node.toNodeSpace(place);
    const Size size = node.contentSize();
    const Point nearest{std::clamp(local.x, 0.0f, size.width), std::clamp(local.y, 0.0f, size.height)};
    if (nearest == local) return 0;  // avoids rounding errors in the conversion below
    const Point way = node.toWorldSpace(nearest) - place;
    return std::hypot(way.x, way.y);
}

/// Returns how far the node's touch area extends beyond its edges on the screen, in points.
float reach(const Node& node) {
    const Point corner = node.toWorldSpace({0, 0});
    const auto length = [&](Point end) {
        const Point side = node.toWorldSpace(end) - corner;
        return std::hypot(side.x, side.y);
    };
    const float smaller = std::min(length({node.contentSize().width, 0}), length({0, node.contentSize().height}));
    return std::max(0.0f, (kFinger - smaller) / 2);
}

bool isWithinReach(const Node& node, const Touch& touch) {
    return node.canBeTouchedAt(touch.location) && distance(node, touch.location) <= reach(node);
}

/// Whether another button in the subtree of `node` is nearer to `place` than the button `than`.
bool hasNearerButton(const Node& node, const Button& than, Point place) {
    return std::any_of(node.children().begin(), node.children().end(), [&](const Node* child) {
        const auto* const other = dynamic_cast<const Button*>(child);
        if (other && other != &than && other->canBeTouchedAt(place) && distance(*other, place) < distance(than, place))
            return true;
        return child->isVisible() && hasNearerButton(*child, than, place);
    });
}

/// Returns the button's nearest ancestor that accepts touches, such as a popup. If there is none, returns the scene.
const Node& groundOf(const Node& button) {
    const Node* ground = button.parent();
    while (ground->parent() && !ground->isTouchEnabled()) ground = ground->parent();
    return *ground;
}

}  // namespace

// --- Button

Button::Button() = default;
Button::~Button() = default;
Button* Button::create() { return initialized(new Button); }

bool Button::init() {
    if (!Node::init()) return false;
    setAnchor({0.5f, 0.5f});
    setTouchPriority(kControlPriority);
    setTouchEnabled(true);
    background_ = NineSlice::create();
    background_->setAnchor({0, 0});
    titleLabel_ = TextLabel::create();
    addChild(background_.get());
    addChild(titleLabel_.get());
    return true;
}

void Button::addHandler(ButtonHandler handler, unsigned eventMask) {
    handlers_.push_back({std::move(handler), eventMask});
}

void Button::setTitle(const std::string& title, ButtonState state) {
    titles_[std::size_t(state)] = title;
    refresh();
}

const std::string& Button::title(ButtonState state) const {
    const std::string& own = titles_[std::size_t(state)];
    return own.empty() ? titles_[0] : own;
}

void Button::setPicture(SpriteFrame* frame, ButtonState state) {
    pictures_[std::size_t(state)] = frame;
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

ButtonState Button::state() const {
    if (!enabled_) return ButtonState::kDisabled;
    if (highlighted_) return ButtonState::kHighlighted;
    return selected_ ? ButtonState::kSelected : ButtonState::kNormal;
}

void Button::refresh() {
    const auto& own = pictures_[std::size_t(state())];
    const auto& picture = own ? own : pictures_[0];
    background_->setFrame(picture.get());
    background_->setVisible(picture.get() != nullptr);
    background_->setContentSize(contentSize());
    titleLabel_->setText(title(state()));
    titleLabel_->setPosition({contentSize().width / 2, contentSize().height / 2});
    const bool dims = !enabled_ && !pictures_[std::size_t(ButtonState::kDisabled)];
    const std::uint8_t opacity = dims ? kDimmed : 255;
    background_->setOpacity(opacity);
    titleLabel_->setOpacity(!enabled_ ? kDimmed : 255);
}

void Button::send(ButtonEvent event) {
    const Ref<Button> alive(this);
    const std::vector<Handler> told = handlers_;  // a copy: a handler may add others or destroy the button
    for (const Handler& handler : told)
        if (handler.mask & unsigned(event)) handler.call(this, event);
}

void Button::setContentSize(Size size) {
    Node::setContentSize(size);
    if (background_) refresh();
}

bool Button::setLayoutProperty(std::string_view name, const LayoutValue& value) {
    if (const ButtonState* const state = stateFor(kTitles, name)) return setTitle(value.text(), *state), true;
    if (const ButtonState* const state = stateFor(kFrames, name)) {
        SpriteFrame* const frame = TextureCache::instance().frame(value.text());
        setPicture(frame, *state);
        return frame != nullptr;
    }
    if (name == "insets") return background_->setLayoutProperty(name, value);
    if (name == "font" || name == "font_size" || name == "outline") return titleLabel_->setLayoutProperty(name, value);
    if (name == "title_color") return titleLabel_->setLayoutProperty("color", value);
    if (name == "enabled" && value.flag()) return setEnabled(*value.flag()), true;
    return Node::setLayoutProperty(name, value);
}

/// Whether the finger is on the button. If the button is disabled or hidden during a touch, this returns false, as if
/// the finger had left the button.
bool Button::isInside(const Touch& touch) const { return enabled_ && isWithinReach(*this, touch); }

bool Button::onTouchBegan(const Touch& touch) {
    if (!isInside(touch) || (!hitTest(touch) && hasNearerButton(groundOf(*this), *this, touch.location))) return false;
    pressed_ = true;
    setHighlighted(true);
    send(ButtonEvent::kDown);
    return true;
}

void Button::onTouchMoved(const Touch& touch) {
    if (!pressed_) return;
    const bool inside = isInside(touch);
    if (inside == highlighted_) return;
    setHighlighted(inside);
    send(inside ? ButtonEvent::kDragIn : ButtonEvent::kDragOut);
}

void Button::onTouchEnded(const Touch& touch) {
    if (!std::exchange(pressed_, false)) return;
    const bool inside = isInside(touch);
    setHighlighted(false);
    send(inside ? ButtonEvent::kUpInside : ButtonEvent::kUpOutside);
}

void Button::onTouchCancelled(const Touch&) {
    if (!std::exchange(pressed_, false)) return;
    setHighlighted(false);
    send(ButtonEvent::kCancel);
}

void Button::onExit() {
    Node::onExit();
    pressed_ = false;
    setHighlighted(false);
}

// --- MenuItem

MenuItem::MenuItem() = default;
MenuItem::~MenuItem() = default;
MenuItem* MenuItem::create() { return initialized(new MenuItem); }

bool MenuItem::init() {
    setAnchor({0.5f, 0.5f});
    sprite_ = Sprite::create();
    sprite_->setAnchor({0, 0});
    addChild(sprite_.get(), -1);
    return Node::init();
}

void MenuItem::activate() {
    const Ref<MenuItem> alive(this);
    const MenuHandler handler = handler_;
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
    const auto& own = pictures_[std::size_t(state)];
    const auto& picture = own ? own : pictures_[0];
    if (contentSize() == Size() && picture) setContentSize(picture->rect().size);
    sprite_->setFrame(picture.get());
    if (picture) sprite_->setContentSize(contentSize());
    sprite_->setOpacity(!enabled_ && !own ? kDimmed : 255);
}

bool MenuItem::setLayoutProperty(std::string_view name, const LayoutValue& value) {
    if (const ButtonState* const state = stateFor(kFrames, name)) {
        SpriteFrame* const frame = TextureCache::instance().frame(value.text());
        setPicture(frame, *state);
        return frame != nullptr;
    }
    if (name == "enabled" && value.flag()) return setEnabled(*value.flag()), true;
    const bool taken = Node::setLayoutProperty(name, value);
    if (name == "size") refresh();
    return taken;
}

// --- Menu

Menu::Menu() = default;
Menu::~Menu() = default;
Menu* Menu::create() { return initialized(new Menu); }

bool Menu::init() {
    setTouchPriority(kControlPriority);
    setTouchEnabled(true);
    return Layer::init();
}

MenuItem* Menu::itemAt(const Touch& touch) const {
    MenuItem* nearest = nullptr;
    for (auto child = children().rbegin(); child != children().rend(); ++child) {
        auto* const item = dynamic_cast<MenuItem*>(*child);
        if (!item || !item->isEnabled() || !isWithinReach(*item, touch)) continue;
        if (!nearest || distance(*item, touch.location) < distance(*nearest, touch.location)) nearest = item;
    }
    return nearest;
}

void Menu::track(MenuItem* item) {
    if (tracked_ == item) return;
    if (tracked_) tracked_->setSelected(false);
    tracked_ = item;
    if (tracked_) tracked_->setSelected(true);
}

bool Menu::onTouchBegan(const Touch& touch) {
    track(itemAt(touch));
    return tracked_.get() != nullptr;
}

void Menu::onTouchMoved(const Touch& touch) { track(itemAt(touch)); }

void Menu::onTouchEnded(const Touch& touch) {
    const Ref<MenuItem> chosen = itemAt(touch);
    track(nullptr);
    if (chosen) chosen->activate();
}

void Menu::onTouchCancelled(const Touch&) { track(nullptr); }

void Menu::onExit() {
    Layer::onExit();
    track(nullptr);
}

}  // namespace engine
