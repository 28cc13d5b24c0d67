/*
 * Tests text input, focus and the reports to the delegate of edit boxes. The fixture is itself the
 * delegate of `editBox_` and logs each report, so that tests can check the order of text changes,
 * the return key and the end of editing. The static functions of `EditBox` simulate the keyboard
 * and act on the box that has the focus, so a test must tap or focus a box before typing.
 */
#include "engine/EditBox.h"

#include "engine/Button.h"
#include "engine/Text.h"
#include "support/Stage.h"

using namespace engine;
using testing::ElementsAre;

/// Fixture with an edit box that covers the area from (0, 0) to (200, 30).
class EditBoxTest : public Stage, protected EditBoxDelegate {
protected:
    EditBoxTest() { editBox_->setDelegate(this); }
    // The new box has no delegate, so further boxes created by a test add nothing to `events_`.
    EditBox* addEditBox(Point position) const { return addToScene(EditBox::create({200, 30}), position); }
    void onTextChanged(EditBox*, const std::string& text) override { events_.push_back("text " + text); }
    void onEditingEnded(EditBox*) override { events_.push_back("ended"); }
    void onReturn(EditBox*) override { events_.push_back("return"); }

    const Ref<EditBox> editBox_ = addEditBox({100, 15});
    std::vector<std::string> events_;
};

TEST_F(EditBoxTest, ReportsOnlyPlayerInput) {
    EditBox::type("lost");  // ignored: no edit box has the focus
    // Changing the text from code isn't reported, but the text stays, so what is typed later is
    // appended to "set".
    editBox_->setText("set");
    EXPECT_TRUE(events_.empty());
    tap({100, 15});
    ASSERT_EQ(EditBox::findFocused(), editBox_.get());
    EditBox::type("战");
    EditBox::type("\n");  // ignored: control characters are removed
    // The first backspace removes "战" as a whole, although it takes three bytes in UTF-8, and the
    // second removes the "t".
    EditBox::typeBackspace();
    EditBox::typeBackspace();
    // The return key is reported before the end of editing and also clears the focus, so the text
    // typed next is lost.
    EditBox::typeReturn();
    EditBox::type("lost");
    EXPECT_THAT(events_, ElementsAre("text set战", "text set", "text se", "return", "ended"));
    EXPECT_EQ(EditBox::findFocused(), nullptr);
}

TEST_F(EditBoxTest, LimitsTextToMaximumCharacters) {
    editBox_->setMaxLength(3);
    editBox_->focus();
    // The limit counts characters, not bytes: the three that fit take 3 + 3 + 4 = 10 bytes, and
    // only "王" is dropped.
    EditBox::type("战士😀王");
    EXPECT_EQ(editBox_->text(), "战士😀");
    EditBox::type("x");  // ignored: the text already has its maximum length
    EXPECT_THAT(events_, ElementsAre("text 战士😀"));
    editBox_->setText("abcdef");
    EXPECT_EQ(editBox_->text(), "abc");
    // Lowering the limit also shortens the text that the box already holds.
    editBox_->setMaxLength(1);
    EXPECT_EQ(editBox_->text(), "a");
    // Invalid UTF-8: a truncated character, an overlong encoding of '/', a surrogate, and a code point above U+10FFFF.
    for (const char* const invalid : {"\xE6\x88", "\xE0\x80\xAF", "\xED\xA0\x80", "\xF4\x90\x80\x80"}) {
        // The limit of 1 still applies, so the comparison sees the first replacement character at
        // most.
        editBox_->setText(invalid);
        EXPECT_EQ(editBox_->text(), "\uFFFD");
    }
}

TEST_F(EditBoxTest, LongTextShowsOnlyItsEnd) {
    std::string text;
    for (int i = 0; i < 255; ++i) text += "战";
    for (const Size size : {Size{200, 30}, Size{200, 80}}) {
        EditBox* const editBox = addToScene(EditBox::create(size), {200, 200});
        editBox->setText(text + "王");
        // The label is the last child of the box. It holds only the part of the text that fits, so
        // its own text is checked instead of that of the box.
        const auto* const label = dynamic_cast<TextLabel*>(editBox->children().back());
        EXPECT_LE(label->contentSize().width, size.width);
        EXPECT_LE(label->contentSize().height, size.height);
        EXPECT_TRUE(label->text().ends_with("战王"));
    }
}

TEST_F(EditBoxTest, TapMovesOrClearsFocus) {
    EditBox* const otherEditBox = addEditBox({100, 115});
    tap({100, 15});
    tap({100, 115});
    EXPECT_EQ(EditBox::findFocused(), otherEditBox);
    // Only `editBox_` reports to the fixture, so this is the end of its editing when the focus
    // moved to the other box.
    EXPECT_THAT(events_, ElementsAre("ended"));
    otherEditBox->focus();
    tap({400, 300});
    EXPECT_EQ(EditBox::findFocused(), nullptr);

    editBox_->focus();
    editBox_->removeFromParent();
    EXPECT_EQ(EditBox::findFocused(), nullptr);
    EXPECT_THAT(events_, ElementsAre("ended")) << "removing the edit box must not report the end of editing";
}

TEST_F(EditBoxTest, EditingEndsBeforeButtonHandlesTap) {
    auto* const sendButton = addToScene(engine::Button::create(), {300, 15});
    sendButton->setContentSize({60, 30});
    // `kDown` is the earliest event of a tap, so the edit box has to finish editing before the
    // button even sees the press.
    sendButton->addHandler([&](Node*, ButtonEvent) { events_.push_back("sent"); }, unsigned(ButtonEvent::kDown));
    tap({100, 15});
    tap({300, 15});
    EXPECT_THAT(events_, ElementsAre("ended", "sent"));
    EXPECT_EQ(editBox_->touchPriority(), 1);
}

TEST_F(EditBoxTest, DelegateMayChangeOrRemoveEditBox) {
    struct : EditBoxDelegate {
        void onTextChanged(EditBox* editBox, const std::string& text) override {
            // If `text` referred to the string inside the edit box, this call would overwrite it.
            // The call must not be reported either, or it would call this method again without
            // end.
            editBox->setText(std::string(100, 'x'));
            EXPECT_EQ(text, "typed by the player, long enough for the heap");
            editBox->removeFromParent();
        }
    } delegate;
    EditBox* const editBox = addEditBox({100, 215});
    editBox->setDelegate(&delegate);
    editBox->focus();
    // Leaves the scene as the only owner, so that the removal in the delegate would destroy the
    // box while it is still handling the input.
    runFrames(1);
    EditBox::type("typed by the player, long enough for the heap");
    EXPECT_EQ(EditBox::findFocused(), nullptr);
}
