// View of one tutorial step and the widgets that it contains.
#pragma once
#include <deque>
#include <optional>

#include "control/TouchPriority.h"
#include "control/popup_panel/DefaultPanel.h"
#include "engine/Sprite.h"
#include "engine/Text.h"

namespace qorv::panel::tutorial {

/// Speech bubble with a message.
class TutorialDialog : public LayoutWidget<TutorialDialog> {
public:
    static constexpr auto kClass = "panel::tutorial::TutorialDialog";
    static void bind(Binding<TutorialDialog>& binding) { binding.members({LAYOUT_MEMBER(messageLabel_)}); }
    void setMessage(const std::string& text);

private:
    Owned<engine::TextLabel> messageLabel_;
};

/// Mixin for pictures that cut a hole in the tutorial's dark overlay. The picture itself isn't visible: its opaque
/// parts determine the shape of the hole.
class TransparentEffectNode {
public:
    /// Sets the dark overlay in which the picture cuts the hole. The overlay isn't owned.
    void setDarkness(engine::RenderTexture* darkness) { darkness_ = darkness; }
    /// Sets the blend mode that cuts the hole. Must be called for the picture and for each of its children.
    static void setCuttingBlendMode(engine::Node& picture);

protected:
    ~TransparentEffectNode() = default;
    /// Redraws the dark overlay with the hole. `drawPicture` must draw the picture as if it were visible.
    void cutHole(const std::function<void(engine::Renderer&)>& drawPicture);

private:
    engine::Weak<engine::RenderTexture> darkness_;
};

/// Picture that cuts a hole in the dark overlay instead of being drawn on screen.
template <class SelfClass, class Picture>
class TransparentPicture : public LayoutWidget<SelfClass, Picture>, public TransparentEffectNode {
public:
    TransparentPicture() { setCuttingBlendMode(*this); }
    void visit(engine::Renderer&) override {
        cutHole([this](engine::Renderer& renderer) { LayoutWidget<SelfClass, Picture>::visit(renderer); });
    }
};
class TransparentSprite : public TransparentPicture<TransparentSprite, engine::Sprite> {
public:
    static constexpr auto kClass = "panel::tutorial::TransparentSprite";
};
class TransparentSprite9 : public TransparentPicture<TransparentSprite9, engine::NineSlice> {
public:
    static constexpr auto kClass = "panel::tutorial::TransparentSprite9";
};

/// View of one tutorial step. Darkens the screen except for the controls that the player should touch, points a hand
/// icon at the first of them, and shows messages in a speech bubble. Each tap shows the next message.
class TutorialUi : public LayoutWidget<TutorialUi, engine::Layer>,
                   public control::popup_panel::ViewController,
                   private engine::TimelineDelegate {
public:
    enum CloseReason { kFinished = 10 };

    static constexpr auto kClass = "panel::tutorial::TutorialUi";
    static void bind(Binding<TutorialUi>& binding) {
        binding.members({LAYOUT_MEMBER(dialog_)});
        binding.optionalMembers({LAYOUT_MEMBER(touchableArea_), LAYOUT_MEMBER(transparentSprite_),
                                 LAYOUT_MEMBER(arrow_), LAYOUT_MEMBER(dialogPlaceholder_)});
        binding.widgetClasses<TransparentSprite, TransparentSprite9, TutorialDialog,
                              control::Buttons<TouchPriority::kTutorialButtons>>();
    }
    /// Loads the view of a step. `key` is the number of the step, from "1" to "59", or "55_1".
    static TutorialUi* uiWithKey(const std::string& key);

    TutorialUi();
    ~TutorialUi() override;
    void onLayoutLoaded(const std::string& key);
    void onEnter() override;

    /// Returns whether there are messages that haven't been shown yet.
    bool hasMessages() const { return !messages_.empty(); }
    /// Shows the next message.
    void putMessage();
    /// Highlights the given controls: cuts holes for them in the dark overlay, and moves the hand icon and the speech
    /// bubble next to them. `controlAreas` is in screen coordinates; if it is empty, the step only shows messages.
    /// Until this function is called, the positions from the layout apply.
    void pointAt(const std::vector<engine::Rect>& controlAreas);
    /// Returns whether the step points at a control that the player should touch.
    bool hasTouchableArea() const { return controlAreas_ ? !controlAreas_->empty() : touchableArea_ != nullptr; }
    /// Returns whether the touch hits one of the controls that the step points to. Only call this function if
    /// `hasTouchableArea()` returns true.
    bool insideTouchableArea(const engine::Touch& touch) const;
    void close();
    /// Called when the player touches the control that the step points to.
    std::function<void()> passedCallback;

private:
    void runAnimation(const char* name);
    void onAnimationSequenceCompleted(const std::string& name) override;
    bool loadMessagesWithKey(const std::string& key);
    void moveHolesToControls();
    void moveDialog();
    void moveHandTo(engine::Point controlCenter);
    void createDarknessTexture();
    void listenToForeground(engine::Object*);
    void scheduledCreateDarknessTexture(float) { createDarknessTexture(); }

    Owned<engine::Node> touchableArea_;
    Owned<engine::Node> transparentSprite_;
    Owned<engine::Node> arrow_;
    Owned<TutorialDialog> dialog_;
    Owned<engine::Node> dialogPlaceholder_;  // fixed position of the speech bubble; optional
    engine::Ref<engine::RenderTexture> darkness_;
    std::optional<std::vector<engine::Rect>> controlAreas_;  // in coordinates of this view; set by `pointAt`
    std::deque<std::string> messages_;
    int closeReason_ = 0;
    bool entered_ = false;  // whether the view is on screen and not closing
};

/// Type of the tutorial step with the key `Key`. Each step needs its own type, because steps are passed as template
/// arguments: `Guide::show<TutorialUi_step19>(...)`.
template <char... Key>
struct TutorialStep : TutorialUi {
    static TutorialUi* load() { return uiWithKey({Key...}); }
};

/// Panel of a tutorial step. Each tap shows the next message. After the last message, a step that points at a control
/// only lets touches through to this control, and stays until `Guide` removes it. Any other step closes at the next
/// tap.
template <class Ui>
class TutorialPanel : public control::popup_panel::DefaultPanel<Ui, TouchPriority::kTutorials> {
public:
    bool onTouchBegan(const engine::Touch& touch) override {
        TutorialUi& ui = *this->view();
        if (ui.hasMessages()) {
            ui.putMessage();
            return true;
        }
        if (ui.hasTouchableArea()) {
            if (!ui.insideTouchableArea(touch)) return true;
            safeCallFunction(ui.passedCallback);
            return false;
        }
        ui.close();
        return true;
    }
};

}  // namespace qorv::panel::tutorial
