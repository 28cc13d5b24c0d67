// Tests how a class binds its members and functions to the nodes of its layout file, and how labels display numbers.
#include <filesystem>
#include <fstream>

#include "control/TouchPriority.h"
#include "engine/Files.h"
#include "engine/Sprite.h"
#include "engine/SystemLog.h"
#include "support/Folder.h"
#include "support/Stage.h"
#include "utility/Labels.h"

using namespace qorv;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

/// Widget whose buttons have the highest touch priority.
struct InnerWidget : LayoutWidget<InnerWidget> {
    static constexpr auto kClass = "test::InnerWidget";
    static void bind(Binding<InnerWidget>& binding) {
        binding.members({LAYOUT_MEMBER(label_)}).widgetClasses<control::Buttons<TouchPriority::kSwallower>>();
    }
    Owned<engine::TextLabel> label_;
};

/// Widget with members and handlers. Its buttons have a different touch priority than those of `InnerWidget`.
struct TestWidget : LayoutWidget<TestWidget> {
    static constexpr auto kClass = "test::TestWidget";
    static void bind(Binding<TestWidget>& binding) {
        binding.members({LAYOUT_MEMBER(label_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(inner_)});
        binding.handlers({{"onPress", &TestWidget::countPress}, {"onAny", &TestWidget::recordEvent}});
        binding.buttonHandlers(&TestWidget::codeCallback, {{"onFirst", 1}, {"onSecond", 2}});
        binding.widgetClasses<InnerWidget, control::Buttons<TouchPriority::kPopupControls>>();
    }
    void countPress() { ++pressCount; }
    void recordEvent(engine::ButtonEvent event) { events.push_back(event); }

    int pressCount = 0;
    std::vector<engine::ButtonEvent> events;
    std::function<void(int code)> codeCallback;
    Owned<engine::TextLabel> label_;
    Owned<engine::Sprite> icon_;
    Owned<InnerWidget> inner_;
};

/// Derived widget with one more member and its own handler for `onPress`.
struct DerivedWidget : LayoutWidget<DerivedWidget, TestWidget> {
    static constexpr auto kClass = "test::DerivedWidget";
    static void bind(Binding<DerivedWidget>& binding) {
        binding.members({LAYOUT_MEMBER(additionalNode_)}).handlers({{"onPress", &DerivedWidget::countPressAsTen}});
    }
    void countPressAsTen() { pressCount += 10; }
    Owned<engine::Node> additionalNode_;
};

class ClassBinding : public Stage {
protected:
    template <class T>
    engine::Ref<T> loadWidget(const std::string& layout) {
        const std::string folder = support::createTemporaryFolder("binding");
        engine::Files::instance().setPackageRoot(folder);
        std::ofstream(folder + "/screen.layout") << layout;
        engine::LoaderLibrary library;
        T::registerToNodeLoader(library);
        engine::clearSystemLog();
        engine::Ref<T> node = dynamic_cast<T*>(engine::loadLayout("screen", library));
        std::filesystem::remove_all(folder);
        return node;
    }
};

constexpr auto kButton = "control::ControlButtonWithTouchPriority size=20x20 ";

TEST_F(ClassBinding, BindsMembersAndLogsWrongTypes) {
    const auto widget = loadWidget<TestWidget>(R"(test::TestWidget
  Text member=label_ tag=1
  Text member=label_ tag=2
  Text member=icon_
  test::InnerWidget member=inner_
    Text member=label_ tag=3
)");
    ASSERT_TRUE(widget && widget->inner_);
    EXPECT_EQ(widget->label_->tag(), 2) << "if two nodes have the same member name, the last one must be bound";
    EXPECT_EQ(widget->children()[0]->referenceCount(), 2)
        << "only the frame pool and the parent may still own the replaced label";
    EXPECT_EQ(widget->inner_->label_->tag(), 3);
    EXPECT_FALSE(widget->icon_);
    EXPECT_THAT(
        engine::systemLogLines(),
        testing::Contains(testing::AllOf(HasSubstr("TestWidget"), HasSubstr("]:Can't cast variable named:icon_"))));
    EXPECT_FALSE(widget->onBindLayoutMember(widget->inner_.get(), "label_", nullptr))
        << "the target is a different widget";
    EXPECT_FALSE(widget->onBindLayoutMember(widget.get(), "unknown_", nullptr));
}

TEST_F(ClassBinding, CallsHandlersOfTappedButtons) {
    const auto widget =
        loadWidget<TestWidget>(std::string("test::TestWidget\n  ") + kButton + "on=onPress at=10,10\n  " + kButton +
                               "on=onAny events=down,up_inside at=50,10\n  " + kButton + "on=onSecond at=90,10\n");
    addToScene(widget.get());
    tap({10, 10});
    tap({50, 10});
    EXPECT_EQ(widget->pressCount, 1);
    EXPECT_THAT(widget->events, ElementsAre(engine::ButtonEvent::kDown, engine::ButtonEvent::kUpInside));
    tap({90, 10});  // ignored: no callback is set yet
    std::string receivedText;
    widget->codeCallback = [&, prefix = std::string("a text that needs memory of its own: ")](int code) {
        widget->codeCallback = nullptr;
        receivedText = prefix + std::to_string(code);  // reads freed memory if the callback was destroyed too early
    };
    tap({90, 10});
    EXPECT_EQ(receivedText, "a text that needs memory of its own: 2");
}

TEST_F(ClassBinding, OwnButtonPriorityOverridesEmbeddedWidget) {
    const auto widget = loadWidget<TestWidget>(std::string("test::TestWidget\n  ") + kButton);
    EXPECT_EQ(widget->children()[0]->touchPriority(), TouchPriority::kPopupControls);
}

TEST_F(ClassBinding, DerivedClassAddsAndOverridesBindings) {
    const auto widget = loadWidget<DerivedWidget>(
        std::string("test::DerivedWidget\n  Text member=label_\n  Node member=additionalNode_\n  ") + kButton +
        "on=onPress at=10,10\n  test::InnerWidget member=inner_\n");
    ASSERT_TRUE(widget);
    EXPECT_TRUE(widget->label_ && widget->additionalNode_ && widget->inner_);
    addToScene(widget.get());
    tap({10, 10});
    EXPECT_EQ(widget->pressCount, 10);
}

TEST_F(ClassBinding, FormatsNumbersInLabels) {
    auto* const label = engine::TextLabel::create();
    const auto textAfter = [&](const auto& setText) {
        setText();
        return label->text();
    };
    EXPECT_EQ(textAfter([&] { setLabel(label, 3, "x"); }), "x3");
    EXPECT_EQ(textAfter([&] { setLabel(label, 2.5f); }), "2.5");
    EXPECT_EQ(textAfter([&] { setLabel(label, 123.4f, "", "%"); }), "1.2e+02%");
    EXPECT_EQ(textAfter([&] { setLabel(label, 1234567u); }), "1234567");
    EXPECT_EQ(textAfter([&] { setLabelForNumber(label, 0u); }), "0");
    EXPECT_EQ(textAfter([&] { setLabelForNumber(label, 1000u); }), "1,000");
    EXPECT_EQ(textAfter([&] { setLabelForNumber(label, 4294967295u, "<", ">"); }), "<4,294,967,295>");
    EXPECT_EQ(textAfter([&] { setLabelForNumber(label, 1234.5f); }), "1,234.50");
    EXPECT_EQ(textAfter([&] { setLabelForFraction(label, 1200, 30); }), "1200/30");
}

}  // namespace
