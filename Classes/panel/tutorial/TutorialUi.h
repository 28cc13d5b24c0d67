// One step of the tutorial: darkness over the scene with a hole above what the player is to touch, an arrow, and a
// speech box whose messages advance with each tap.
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

/// A picture that is not shown itself: where it is opaque, it cuts the darkness away.
class TransparentEffectNode {
public:
    /// The darkness belongs to the view. The hole lies where the picture lies there.
    void setDarkness(engine::RenderTexture* darkness) { darkness_ = darkness; }
    /// For the picture itself, and for those that stand on it.
    static void makeCutting(engine::Node& picture);

protected:
    ~TransparentEffectNode() = default;
    /// `draw` is the way in which the node is drawn without the effect.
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
    /// The view of the step with that key: "1" to "59", and "55_1".
    static TutorialUi* uiWithKey(const std::string& key);

    TutorialUi();
    ~TutorialUi() override;
    void onLayoutLoaded(const std::string& key);
    void onEnter() override;

    /// Whether a tap has still a message to bring.
    bool hasMessages() const { return !messages_.empty(); }
    void putMessage();
    /// Hole, hand and speech box find their places about the controls, given on the stage. Without any, the step only
    /// tells something. Until then the layout's own places count.
    void pointAt(const std::vector<engine::Rect>& places);
    bool hasTouchableArea() const { return places_ ? !places_->empty() : touchableArea_ != nullptr; }
    /// True without such an area.
    bool insideTouchableArea(const engine::Touch& touch) const;
    void close();
    /// A touch has gone through to a control.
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
    Owned<engine::Node> dialogPlace_;  // where the layout wants it, whatever the step points at
    engine::Ref<engine::RenderTexture> darkness_;
    std::optional<std::vector<engine::Rect>> places_;  // in the view
    std::deque<std::string> messages_;
    int closeReason_ = 0;
    bool entered_ = false;
};

/// A step's key, as a type of its own, so that a scene holds its steps as distinct members.
template <char... Key>
struct TutorialStep : TutorialUi {
    static TutorialUi* load() { return uiWithKey({Key...}); }
};

/// The popup of one step. Taps bring the messages; then they reach what lies under the hole, or close a step that has
/// no such place. A step with one stays until its owner removes it.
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
