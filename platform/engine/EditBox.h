// Text field for keyboard input.
#pragma once
#include <string>

#include "engine/Node.h"

namespace engine {

class EditBox;
class NineSlice;
class TextLabel;

/// Delegate for a text field. It is notified of the player's input, but not of changes that the program makes to the
/// text.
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
    /// Sets the maximum length in characters, not bytes. Longer text is cut off. 0 means no limit.
    void setMaxLength(unsigned characters);
    /// Doesn't take ownership of the delegate. Set it to null before the delegate is destroyed.
    void setDelegate(EditBoxDelegate* delegate) { delegate_ = delegate; }

    // Keyboard input. The text field that has the focus receives it.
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
    /// Changes the text for the player, and notifies the delegate.
    void updateText(const std::string& text);
    void removeFocus();
    void refresh();
    std::string text_;
    std::string placeholder_;
    unsigned maxLength_ = 0;
    int unfocusedPriority_ = 0;  // touch priority that is restored when the field loses the focus
    EditBoxDelegate* delegate_ = nullptr;
    Ref<TextLabel> label_;
};

}  // namespace engine
