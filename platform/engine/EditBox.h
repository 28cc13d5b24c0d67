#pragma once
#include <string>

#include "engine/Node.h"

namespace engine {

class EditBox;
class NineSlice;
class TextLabel;

/// Delegate for a text field. `onTextChanged` is only called when the player changes the text, not by `setText`.
class EditBoxDelegate {
public:
    virtual void onTextChanged(EditBox* box, const std::string& text) { (void)box, (void)text; }
    virtual void onEditingEnded(EditBox* box) { (void)box; }
    virtual void onReturn(EditBox* box) { (void)box; }

protected:
    ~EditBoxDelegate() = default;
};

/// Text field. It gets the keyboard focus when the player taps it, and loses it when the player presses Return or taps
/// elsewhere. A tall field wraps its text. If the text doesn't fit, its beginning is cut off, so that the player sees
/// the end while typing.
class EditBox : public Node {
public:
    static EditBox* create(Size size, NineSlice* background = nullptr);
    ~EditBox() override;

    const std::string& text() const { return text_; }
    void setText(const std::string& text);
    void setPlaceholder(const std::string& text);
    /// Sets the maximum length in characters, not bytes. Longer text is truncated. 0 means no limit.
    void setMaxLength(unsigned characters);
    /// Doesn't take ownership of the delegate. Set it to null before the delegate is destroyed.
    void setDelegate(EditBoxDelegate* delegate) { delegate_ = delegate; }

    // Keyboard input, which goes to the focused text field.
    static EditBox* findFocused();
    void focus();
    void endEditing();
    static void type(const std::string& text);  // UTF-8
    static void typeBackspace();
    static void typeReturn();

    bool onTouchBegan(const Touch& touch) override;
    void onTouchEnded(const Touch& touch) override;
    void onExit() override;

protected:
    EditBox();
    bool initWithSize(Size size, NineSlice* background);

private:
    /// Sets the text after player input, and notifies the delegate if it has changed.
    void updateText(const std::string& text);
    void removeFocus();
    void refresh();
    std::string text_;
    std::string placeholder_;
    unsigned maxLength_ = 0;
    int unfocusedPriority_ = 0;  // touch priority to restore when the field loses focus
    EditBoxDelegate* delegate_ = nullptr;
    Ref<TextLabel> label_;
};

}  // namespace engine
