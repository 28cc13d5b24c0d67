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
struct Inner : LayoutWidget<Inner> {
    static constexpr auto kClass = "test::Inner";
    static void bind(Binding<Inner>& b) { b.members({BOUND(label_)}).embeds<control::Buttons<kSwallowerPriority>>(); }
    Owned<engine::TextLabel> label_;
};

struct Plain : LayoutWidget<Plain> {
    static constexpr auto kClass = "test::Plain";
    static void bind(Binding<Plain>& b) {
        b.members({BOUND(label_), BOUND(icon_), BOUND(inner_)});
        b.handlers({{"onPress", &Plain::press}, {"onAny", &Plain::any}});
        b.codes(&Plain::callback, {{"onFirst", 1}, {"onSecond", 2}});
        b.embeds<Inner, control::Buttons<kPopupControls>>();
    }
    void press() { ++presses; }
    void any(engine::ButtonEvent event) { events.push_back(event); }

    int presses = 0;
    std::vector<engine::ButtonEvent> events;
    std::function<void(int code)> callback;
    Owned<engine::TextLabel> label_;
    Owned<engine::Sprite> icon_;
    Owned<Inner> inner_;
};

/// Derived widget with one more member and its own handler for `onPress`.
struct Extended : LayoutWidget<Extended, Plain> {
    static constexpr auto kClass = "test::Extended";
    static void bind(Binding<Extended>& b) { b.members({BOUND(more_)}).handlers({{"onPress", &Extended::pressMore}}); }
    void pressMore() { presses += 10; }
    Owned<engine::Node> more_;
};

class ClassBinding : public Stage {
protected:
    template <class T>
    engine::Ref<T> read(const std::string& text) {
        const std::string folder = support::makeFolder("binding");
        engine::Files::instance().setPackageRoot(folder);
        std::ofstream(folder + "/screen.layout") << text;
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
    const auto plain = read<Plain>(R"(test::Plain
  Text member=label_ tag=1
  Text member=label_ tag=2
  Text member=icon_
  test::Inner member=inner_
    Text member=label_ tag=3
)");
    ASSERT_TRUE(plain && plain->inner_);
    EXPECT_EQ(plain->label_->tag(), 2) << "if two nodes have the same member name, the last one must be bound";
    EXPECT_EQ(plain->children()[0]->referenceCount(), 2)
        << "only the frame pool and the parent may still own the replaced label";
    EXPECT_EQ(plain->inner_->label_->tag(), 3);
    EXPECT_FALSE(plain->icon_);
    EXPECT_THAT(engine::systemLogLines(),
                testing::Contains(testing::AllOf(HasSubstr("Plain"), HasSubstr("]:Can't cast variable named:icon_"))));
    EXPECT_FALSE(plain->onBindLayoutMember(plain->inner_.get(), "label_", nullptr))
        << "the target is a different widget";
    EXPECT_FALSE(plain->onBindLayoutMember(plain.get(), "nobody_", nullptr));
}

TEST_F(ClassBinding, CallsHandlersOfTappedButtons) {
    const auto plain = read<Plain>(std::string("test::Plain\n  ") + kButton + "on=onPress at=10,10\n  " + kButton +
                                   "on=onAny events=down,up_inside at=50,10\n  " + kButton + "on=onSecond at=90,10\n");
    onStage(plain.get());
    tap({10, 10});
    tap({50, 10});
    EXPECT_EQ(plain->presses, 1);
    EXPECT_THAT(plain->events, ElementsAre(engine::ButtonEvent::kDown, engine::ButtonEvent::kUpInside));
    tap({90, 10});  // ignored: no callback is set yet
    int told = 0;
    plain->callback = [&, name = std::string("what a callback holds, it holds to its end")](int code) {
        plain->callback = nullptr;
        told = code + int(name.size());
    };
    tap({90, 10});
    EXPECT_EQ(told, 2 + 42);
}

TEST_F(ClassBinding, OwnButtonPriorityOverridesEmbeddedWidget) {
    const auto plain = read<Plain>(std::string("test::Plain\n  ") + kButton);
    EXPECT_EQ(plain->children()[0]->touchPriority(), kPopupControls);
}

TEST_F(ClassBinding, DerivedClassAddsAndOverridesBindings) {
    const auto extended = read<Extended>(std::string("test::Extended\n  Text member=label_\n  Node member=more_\n  ") +
                                         kButton + "on=onPress at=10,10\n  test::Inner member=inner_\n");
    ASSERT_TRUE(extended);
    EXPECT_TRUE(extended->label_ && extended->more_ && extended->inner_);
    onStage(extended.get());
    tap({10, 10});
    EXPECT_EQ(extended->presses, 10);
}

TEST_F(ClassBinding, FormatsNumbersInLabels) {
    auto* const label = engine::TextLabel::create();
    const auto shown = [&](const auto& write) {
        write();
        return label->text();
    };
    EXPECT_EQ(shown([&] { setLabel(label, 3, "x"); }), "x3");
    EXPECT_EQ(shown([&] { setLabel(label, 2.5f); }), "2.5");
    EXPECT_EQ(shown([&] { setLabel(label, 123.4f, "", "%"); }), "1.2e+02%");
    EXPECT_EQ(shown([&] { setLabel(label, 1234567u); }), "1234567");
    EXPECT_EQ(shown([&] { setLabelForNumber(label, 0u); }), "0");
    EXPECT_EQ(shown([&] { setLabelForNumber(label, 1000u); }), "1,000");
    EXPECT_EQ(shown([&] { setLabelForNumber(label, 4294967295u, "<", ">"); }), "<4,294,967,295>");
    EXPECT_EQ(shown([&] { setLabelForNumber(label, 1234.5f); }), "1,234.50");
    EXPECT_EQ(shown([&] { setLabelForFraction(label, 1200, 30); }), "1200/30");
}

}  // namespace
