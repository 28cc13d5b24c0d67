// One step of the tutorial. Darkens the scene except for the controls that the player should touch, points a hand at
// the first of them, and shows messages in a speech box. Each tap shows the next message.
#pragma once
#include <deque>
#include <optional>

#include "control/TouchPriority.h"
#include "control/popup_panel/DefaultPanel.h"
#include "engine/Sprite.h"
#include "engine/Text.h"

namespace qorv::panel::tutorial {

class TutorialDialog : public LayoutWidget<TutorialDialog> {
public:
    static constexpr auto kClass = "panel::tutorial::TutorialDialog";
    static void bind(Binding<TutorialDialog>& b) { b.members({BOUND(messageLabel_)}); }
    void setMessage(const std::string& text);

private:
    Owned<engine::TextLabel> messageLabel_;
};

/// Mixin for a picture that isn't visible itself, but cuts a hole into the dark overlay where the picture is opaque.
class TransparentEffectNode {
public:
    /// Sets the dark overlay, which isn't owned. The hole appears where the picture overlaps it.
    void setDarkness(engine::RenderTexture* darkness) { darkness_ = darkness; }
    /// Sets the blend mode that cuts the hole. Must be called for the picture and for each of its child pictures.
    static void makeCutting(engine::Node& picture);

protected:
    ~TransparentEffectNode() = default;
    /// Redraws the overlay with the hole. `draw` draws the node without this effect.
    void cut(const std::function<void(engine::Renderer&)>& draw);

private:
    engine::Weak<engine::RenderTexture> darkness_;
};

template <class SelfClass, class Picture>
class TransparentPicture : public LayoutWidget<SelfClass, Picture>, public TransparentEffectNode {
public:
    TransparentPicture() { makeCutting(*this); }
    void visit(engine::Renderer&) override {
        cut([this](engine::Renderer& target) { LayoutWidget<SelfClass, Picture>::visit(target); });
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

class TutorialUi : public LayoutWidget<TutorialUi, engine::Layer>,
                   public control::popup_panel::ViewController,
                   private engine::TimelineDelegate {
public:
    enum CloseReason { kFinished = 10 };

    static constexpr auto kClass = "panel::tutorial::TutorialUi";
    static void bind(Binding<TutorialUi>& b) {
        b.members({BOUND(dialog_)});
        b.optionalMembers({BOUND(touchableArea_), BOUND(transparentSprite_), BOUND(arrow_), BOUND(dialogPlace_)});
        b.embeds<TransparentSprite, TransparentSprite9, TutorialDialog, control::Buttons<kTutorialButtons>>();
    }
    /// Loads the view of a step. The keys are "1" to "59", and "55_1".
    static TutorialUi* uiWithKey(const std::string& key);

    TutorialUi();
    ~TutorialUi() override;
    void onLayoutLoaded(const std::string& key);
    void onEnter() override;

    /// Whether there are messages that haven't been shown yet.
    bool hasMessages() const { return !messages_.empty(); }
    void putMessage();
    /// Moves the hole, the hand and the speech box to the controls. `places` are the areas of the controls in stage
    /// coordinates. If it is empty, the step only shows messages. Before the first call, the positions from the layout
    /// apply.
    void pointAt(const std::vector<engine::Rect>& places);
    bool hasTouchableArea() const { return places_ ? !places_->empty() : touchableArea_ != nullptr; }
    /// Returns whether the touch is inside the touchable area. Only meaningful if `hasTouchableArea()` returns true.
    bool insideTouchableArea(const engine::Touch& touch) const;
    void close();
    /// Called when a touch was passed through to a control.
    std::function<void()> passedCallback;

private:
    void runAnimation(const char* name);
    void onAnimationSequenceCompleted(const std::string& name) override;
    bool loadMessagesWithKey(const std::string& key);
    void cutHoles(float rim);
    void placeDialog();
    void placeHand(engine::Point at);
    void createDarknessTexture();
    void listenToForeground(engine::Object*);
    void scheduledCreateDarknessTexture(float) { createDarknessTexture(); }

    Owned<engine::Node> touchableArea_;
    Owned<engine::Node> transparentSprite_;
    Owned<engine::Node> arrow_;
    Owned<TutorialDialog> dialog_;
    Owned<engine::Node> dialogPlace_;  // fixed position of the speech box; optional
    engine::Ref<engine::RenderTexture> darkness_;
    std::optional<std::vector<engine::Rect>> places_;  // areas of the controls in view coordinates
    std::deque<std::string> messages_;
    int closeReason_ = 0;
    bool entered_ = false;
};

/// Type of the step with a key. It can be used as a template argument: `Guide::show<TutorialUi_step19>(...)`.
template <char... Key>
struct TutorialStep : TutorialUi {
    static TutorialUi* load() { return uiWithKey({Key...}); }
};

/// Panel of one step. Each tap shows the next message. After the last message, taps inside the touchable area are
/// passed through to the control, and the step stays until its owner removes it. A step without a touchable area closes
/// at the next tap.
template <class Ui>
class TutorialPanel : public control::popup_panel::DefaultPanel<Ui, kTutorials> {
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
