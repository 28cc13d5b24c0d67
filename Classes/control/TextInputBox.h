#pragma once
#include "control/TouchPriority.h"
#include "engine/EditBox.h"
#include "engine/Sprite.h"
#include "utility/Binding.h"

namespace qorv::control {

/// Text field with a button that clears it.
class TextInputBox : public LayoutWidget<TextInputBox>, private engine::EditBoxDelegate {
public:
    static constexpr auto kClass = "control::TextInputBox";
    static void bind(Binding<TextInputBox>& binding) {
        binding.members({LAYOUT_MEMBER(background_)})
            .handlers({{"onClearButtonClicked", &TextInputBox::clear}})
            .widgetClasses<Buttons<TouchPriority::kSwallower>>();
    }

    /// Called when the player edits the text, but not when the clear button is tapped.
    std::function<void(const std::string& text)> textChangedCallback;
    engine::EditBox* editBox() const { return editBox_.get(); }

    void onLayoutLoaded();
    void onEnter() override;
    void onExit() override;

private:
    void clear();
    void onTextChanged(engine::EditBox*, const std::string& text) override {
        safeCallFunction(textChangedCallback, text);
    }
    Owned<engine::Sprite> background_;
    Owned<engine::EditBox> editBox_;
};

}  // namespace qorv::control
