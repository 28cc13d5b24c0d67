// Buttons, menus and menu items.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "engine/Layout.h"
#include "engine/Node.h"

namespace engine {

class NineSlice;
class Sprite;
class SpriteFrame;
class TextLabel;

/// Button events. The values are bit flags that can be combined into a handler's event mask.
enum class ButtonEvent : unsigned {
    kDown = 1,
    kDragIn = 2,
    kDragOut = 4,
    kUpInside = 8,
    kUpOutside = 16,
    kCancel = 32,
};
constexpr unsigned operator|(ButtonEvent a, ButtonEvent b) { return unsigned(a) | unsigned(b); }
constexpr unsigned operator|(unsigned a, ButtonEvent b) { return a | unsigned(b); }
inline constexpr unsigned kAllButtonEvents = 63;

enum class ButtonState { kNormal, kHighlighted, kDisabled, kSelected };

/// Button with a title and an image for each state. States without a title or image use those of the normal state.
/// Buttons have touch priority 1 and a touch area of at least 30 x 30 points, even if they are smaller.
class Button : public Node {
public:
    static Button* create();
    ~Button() override;
    bool init() override;

    void addHandler(ButtonHandler handler, unsigned eventMask = unsigned(ButtonEvent::kUpInside));
    void setTitle(const std::string& title, ButtonState state = ButtonState::kNormal);
    const std::string& title(ButtonState state = ButtonState::kNormal) const;
    TextLabel* titleLabel() const { return titleLabel_.get(); }
    void setPicture(SpriteFrame* frame, ButtonState state = ButtonState::kNormal);

    bool isEnabled() const { return enabled_; }
    void setEnabled(bool enabled);
    bool isSelected() const { return selected_; }
    void setSelected(bool selected);
    bool isHighlighted() const { return highlighted_; }
    ButtonState state() const;
    /// Calls all handlers whose mask contains the event, as if the player had touched the button.
    void sendEvent(ButtonEvent event);

    void setContentSize(Size size) override;
    bool setLayoutProperty(std::string_view name, const LayoutValue& value) override;
    bool setLayoutFrame(SpriteFrame* frame) override {
        setPicture(frame, ButtonState::kNormal);
        return true;
    }
    bool onTouchBegan(const Touch& touch) override;
    void onTouchMoved(const Touch& touch) override;
    void onTouchEnded(const Touch& touch) override;
    void onTouchCancelled(const Touch& touch) override;
    void onExit() override;

protected:
    Button();

private:
    bool isTouchInside(const Touch& touch) const;
    void setHighlighted(bool highlighted);
    void refresh();
    struct Handler {
        ButtonHandler callback;
        unsigned eventMask;
    };
    std::vector<Handler> handlers_;
    std::array<std::string, 4> titles_;
    std::array<Ref<SpriteFrame>, 4> pictures_;
    Ref<NineSlice> background_;
    Ref<TextLabel> titleLabel_;
    bool enabled_ = true;
    bool selected_ = false;
    bool highlighted_ = false;
    bool pressed_ = false;
};

/// Menu item with an image for each state. Its touch area is at least 30 x 30 points.
class MenuItem : public Node {
public:
    static MenuItem* create();
    ~MenuItem() override;
    bool init() override;

    void setHandler(MenuHandler handler) { handler_ = std::move(handler); }
    /// Calls the handler if the item is enabled.
    void activate();
    bool isEnabled() const { return enabled_; }
    void setEnabled(bool enabled);
    bool isSelected() const { return selected_; }
    void setSelected(bool selected);
    void setPicture(SpriteFrame* frame, ButtonState state);

    bool setLayoutProperty(std::string_view name, const LayoutValue& value) override;
    bool setLayoutFrame(SpriteFrame* frame) override {
        setPicture(frame, ButtonState::kNormal);
        return true;
    }

protected:
    MenuItem();

private:
    void refresh();
    MenuHandler handler_;
    std::array<Ref<SpriteFrame>, 4> pictures_;
    Ref<Sprite> sprite_;
    bool enabled_ = true;
    bool selected_ = false;
};

/// Layer that handles touches for its menu items. Selects the item under the finger, and activates it when the finger
/// is lifted. Menus have touch priority 1.
class Menu : public Layer {
public:
    static Menu* create();
    ~Menu() override;
    bool init() override;

    bool onTouchBegan(const Touch& touch) override;
    void onTouchMoved(const Touch& touch) override;
    void onTouchEnded(const Touch& touch) override;
    void onTouchCancelled(const Touch& touch) override;
    void onExit() override;

protected:
    Menu();
    /// Returns the enabled and visible item under the finger, or null if there is none.
    MenuItem* itemAt(const Touch& touch) const;

private:
    /// Selects an item and deselects the previous one. If `item` is null, no item is selected.
    void selectItem(MenuItem* item);
    void unselectItem() { selectItem(nullptr); }
    Ref<MenuItem> selectedItem_;  // item under the finger
};

}  // namespace engine
