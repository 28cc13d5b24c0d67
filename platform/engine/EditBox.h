// A field that the player types into.
#pragma once
#include <string>

#include "engine/Node.h"

namespace engine {

class EditBox;
class NineSlice;
class TextLabel;

/// Told only of what the player does.
class EditBoxDelegate {
public:
    virtual void onTextChanged(EditBox* box, const std::string& text) { (void)box, (void)text; }
    virtual void onEditingEnded(EditBox* box) { (void)box; }
    virtual void onReturn(EditBox* box) { (void)box; }

protected:
    ~EditBoxDelegate() = default;
};

/// A tap gives it the keyboard, which the host then types into; a tap elsewhere, or return, ends it. A box that is high
/// enough wraps its lines; what does not fit is cut at the front, so that the player sees what he types.
class EditBox : public Node {
public:
    static EditBox* create(Size size, NineSlice* background = nullptr);
    ~EditBox() override;

    const std::string& text() const { return text_; }
    void setText(const std::string& text);
    void setPlaceholder(const std::string& text);
    /// Characters, not bytes. What is longer is cut. 0: no limit.
    void setMaxLength(unsigned characters);
    /// Not owned. Set it to null before the delegate dies.
    void setDelegate(EditBoxDelegate* delegate) { delegate_ = delegate; }

    // The device's keyboard, which writes to the box that has the focus.
    static EditBox* focused();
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
    void edit(const std::string& text);
    void leaveKeyboard();
    void refresh();
    std::string text_;
    std::string placeholder_;
    unsigned maxLength_ = 0;
    int restingPriority_ = 0;  // of its touches, while it has the keyboard
    EditBoxDelegate* delegate_ = nullptr;
    Ref<TextLabel> label_;
};

}  // namespace engine
