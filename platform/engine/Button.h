// What is pressed: buttons, and menus with their items.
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

/// The values are bits of a handler's mask.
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

/// A button with a title and a picture for each state. A state without one shows the normal one. Touch priority 1.
/// However small it is drawn, it takes a finger that comes within the 30 points that a finger needs; so do menu items.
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
    /// Calls the handlers whose mask has the event, as a finger would.
    void send(ButtonEvent event);

    void setContentSize(Size size) override;
    bool setLayoutProperty(std::string_view name, const LayoutValue& value) override;
    bool setLayoutFrame(SpriteFrame* frame) override { return setPicture(frame, ButtonState::kNormal), true; }
    bool onTouchBegan(const Touch& touch) override;
    void onTouchMoved(const Touch& touch) override;
    void onTouchEnded(const Touch& touch) override;
    void onTouchCancelled(const Touch& touch) override;
    void onExit() override;

protected:
    Button();

private:
    bool isInside(const Touch& touch) const;
    void setHighlighted(bool highlighted);
    void refresh();
    struct Handler {
        ButtonHandler call;
        unsigned mask;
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

/// One entry of a menu, shown by a picture for each state.
class MenuItem : public Node {
public:
    static MenuItem* create();
    ~MenuItem() override;
    bool init() override;

    void setHandler(MenuHandler handler) { handler_ = std::move(handler); }
    /// Calls the handler.
    void activate();
    bool isEnabled() const { return enabled_; }
    void setEnabled(bool enabled);
    bool isSelected() const { return selected_; }
    void setSelected(bool selected);
    void setPicture(SpriteFrame* frame, ButtonState state);

    bool setLayoutProperty(std::string_view name, const LayoutValue& value) override;
    bool setLayoutFrame(SpriteFrame* frame) override { return setPicture(frame, ButtonState::kNormal), true; }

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

/// Gives one finger to its items: the item under it is shown selected, and activated where it is released.
/// Touch priority 1.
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
    /// The enabled, visible item there; null when there is none.
    MenuItem* itemAt(const Touch& touch) const;

private:
    void track(MenuItem* item);
    Ref<MenuItem> tracked_;  // under the finger
};

}  // namespace engine
