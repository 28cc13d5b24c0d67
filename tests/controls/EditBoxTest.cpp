#include "engine/EditBox.h"

#include "engine/Button.h"
#include "engine/Text.h"
#include "support/Stage.h"

using namespace engine;
using testing::ElementsAre;

/// Fixture with an edit box that covers the area from (0, 0) to (200, 30).
class EditBoxTest : public Stage, protected EditBoxDelegate {
protected:
    EditBoxTest() { box_->setDelegate(this); }
    EditBox* makeBox(Point at) const { return onStage(EditBox::create({200, 30}), at); }
    void onTextChanged(EditBox*, const std::string& text) override { told_.push_back("text " + text); }
    void onEditingEnded(EditBox*) override { told_.push_back("ended"); }
    void onReturn(EditBox*) override { told_.push_back("return"); }

    const Ref<EditBox> box_ = makeBox({100, 15});
    std::vector<std::string> told_;
};

TEST_F(EditBoxTest, ReportsOnlyPlayerInput) {
    EditBox::type("lost");  // ignored: no edit box has the focus
    box_->setText("set");
    EXPECT_TRUE(told_.empty());
    tap({100, 15});
    ASSERT_EQ(EditBox::focused(), box_.get());
    EditBox::type("战");
    EditBox::type("\n");  // ignored: control characters are removed
    EditBox::typeBackspace();
    EditBox::typeBackspace();
    EditBox::typeReturn();
    EditBox::type("lost");
    EXPECT_THAT(told_, ElementsAre("text set战", "text set", "text se", "return", "ended"));
    EXPECT_EQ(EditBox::focused(), nullptr);
}

TEST_F(EditBoxTest, LimitsTextToMaximumCharacters) {
    box_->setMaxLength(3);
    box_->focus();
    EditBox::type("战士😀王");
    EXPECT_EQ(box_->text(), "战士😀");
    EditBox::type("x");  // ignored: the text already has its maximum length
    EXPECT_THAT(told_, ElementsAre("text 战士😀"));
    box_->setText("abcdef");
    EXPECT_EQ(box_->text(), "abc");
    box_->setMaxLength(1);
    EXPECT_EQ(box_->text(), "a");
    // Invalid UTF-8: an incomplete character, '/' in three bytes instead of one, a surrogate, and a code point above
    // U+10FFFF.
    for (const char* const invalid : {"\xE6\x88", "\xE0\x80\xAF", "\xED\xA0\x80", "\xF4\x90\x80\x80"}) {
        box_->setText(invalid);
        EXPECT_EQ(box_->text(), "\uFFFD");
    }
}

TEST_F(EditBoxTest, LongTextShowsOnlyItsEnd) {
    std::string text;
    for (int i = 0; i < 255; ++i) text += "战";
    for (const Size size : {Size{200, 30}, Size{200, 80}}) {
        EditBox* const box = onStage(EditBox::create(size), {200, 200});
        box->setText(text + "王");
        const auto* const label = dynamic_cast<TextLabel*>(box->children().back());
        EXPECT_LE(label->contentSize().width, size.width);
        EXPECT_LE(label->contentSize().height, size.height);
        EXPECT_TRUE(label->text().ends_with("战王"));
    }
}

TEST_F(EditBoxTest, TapMovesOrClearsFocus) {
    EditBox* const other = makeBox({100, 115});
    tap({100, 15});
    tap({100, 115});
    EXPECT_EQ(EditBox::focused(), other);
    EXPECT_THAT(told_, ElementsAre("ended"));
    other->focus();
    tap({400, 300});
    EXPECT_EQ(EditBox::focused(), nullptr);

    box_->focus();
    box_->removeFromParent();
    EXPECT_EQ(EditBox::focused(), nullptr);
    EXPECT_THAT(told_, ElementsAre("ended")) << "removing the edit box must not report the end of editing";
}

TEST_F(EditBoxTest, EditingEndsBeforeButtonHandlesTap) {
    auto* const send = onStage(engine::Button::create(), {300, 15});
    send->setContentSize({60, 30});
    send->addHandler([&](Node*, ButtonEvent) { told_.push_back("sent"); }, unsigned(ButtonEvent::kDown));
    tap({100, 15});
    tap({300, 15});
    EXPECT_THAT(told_, ElementsAre("ended", "sent"));
    EXPECT_EQ(box_->touchPriority(), 1);
}

TEST_F(EditBoxTest, DelegateMayChangeOrRemoveEditBox) {
    struct : EditBoxDelegate {
        void onTextChanged(EditBox* box, const std::string& text) override {
            box->setText(std::string(100, 'x'));
            EXPECT_EQ(text, "typed by the player, long enough for the heap");
            box->removeFromParent();
        }
    } ends;
    EditBox* const box = makeBox({100, 215});
    box->setDelegate(&ends);
    box->focus();
    frames(1);
    EditBox::type("typed by the player, long enough for the heap");
    EXPECT_EQ(EditBox::focused(), nullptr);
}
