// Tests for layout files: binding of members and handlers, errors, timelines, and text.
#include <filesystem>
#include <fstream>

#include "engine/Button.h"
#include "engine/Files.h"
#include "engine/Image.h"
#include "engine/Layout.h"
#include "engine/Particles.h"
#include "engine/Renderer.h"
#include "engine/Sprite.h"
#include "engine/SystemLog.h"
#include "engine/Text.h"
#include "engine/Timeline.h"
#include "support/Folder.h"
#include "support/Stage.h"

using namespace engine;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

/// Root node of a layout. Only binds members and handlers whose names begin with `prefix`.
struct Root : Node, MemberBinder, HandlerResolver {
    explicit Root(char prefix) : prefix(prefix) {}
    // Returning false lets the loader offer the member to a root further out. An empty name is
    // refused too, since its first character reads as the terminating zero.
    bool onBindLayoutMember(Node* target, const std::string& memberName, Node* node) override {
        if (target != this || memberName[0] != prefix) return false;
        members.emplace_back(memberName, node);
        return true;
    }
    // An empty handler means "not mine", so the search can go on as it does for members. The
    // returned handler captures `this` and must not be called after the root has been destroyed.
    ButtonHandler onResolveButtonAction(Node* target, const std::string& handlerName) override {
        if (target != this || handlerName[0] != prefix) return {};
        return [this](Node*, ButtonEvent) { ++clickCount; };
    }
    MenuHandler onResolveMenuAction(Node*, const std::string&) override { return {}; }
    std::vector<std::string> boundNames() const {
        std::vector<std::string> names;
        for (const auto& [memberName, node] : members) names.push_back(memberName);
        return names;
    }
    char prefix;
    // Names and nodes in the order of binding. The pointers don't own the nodes and are valid only
    // as long as the layout exists.
    std::vector<std::pair<std::string, Node*>> members;
    int clickCount = 0;
};

class Layouts : public Stage {
protected:
    Layouts() {
        folder = support::createTemporaryFolder("layouts");
        Files::instance().setPackageRoot(folder);
        // Registers "test::a" and "test::b", whose roots accept names beginning with "a" or "b".
        // The prefix is captured by value because the loaders run long after the loop variable is
        // gone.
        for (const char prefix : {'a', 'b'})
            library.registerClass(std::string("test::") + prefix, [prefix] {
                auto* const root = new Root(prefix);
                // Gives up the reference from `new`, so the caller doesn't own the node. Tests
                // that run frames before adding a root to the scene therefore hold it in a `Ref`.
                root->autorelease();
                return root;
            });
    }
    ~Layouts() override { std::filesystem::remove_all(folder); }
    // Returns null if the loader returns null or if the root isn't a `T`.
    template <class T = Node>
    T* load(const std::string& text, const std::string& name = "screen") {
        std::ofstream(folder / (name + ".layout")) << text;
        return dynamic_cast<T*>(loadLayout(name, library));
    }
    std::filesystem::path folder;
    LoaderLibrary library;
};

TEST_F(Layouts, BindsMembersToNearestMatchingRoot) {
    // Written first, because the layout below includes it. Its root accepts "b_inside" but refuses
    // "a_of_file", which must then reach the root of the including file.
    load(R"(test::b size=10x10
  Node member=a_of_file
  Node member=b_inside
)",
         "part");
    Root* const root = load<Root>(R"(test::a size=480x320 tag=7
  Text member=a_label text="two words" at=10,20 # a comment
  test::b member=a_inner
    Node member=a_deep
    Node member=b_deep
    Button on=a_press size=20x20 at=100,100
  file:part member=a_part at=5,6 size=30x30
)");
    ASSERT_TRUE(root);
    // "a_deep" lies inside a `test::b`, which refuses it because of its prefix, so it is bound
    // here. "b_deep" and "b_inside" are missing because the nearer roots took them.
    EXPECT_THAT(root->boundNames(),
                testing::UnorderedElementsAre("a_label", "a_inner", "a_deep", "a_of_file", "a_part"));
    EXPECT_EQ(root->tag(), 7);
    const auto findMember = [&](const std::string& name) {
        for (const auto& [memberName, node] : root->members)
            if (memberName == name) return node;
        // The cast gives both return statements the same type, which the deduction of the lambda's
        // return type requires.
        return static_cast<Node*>(nullptr);
    };
    EXPECT_EQ(dynamic_cast<TextLabel&>(*findMember("a_label")).text(), "two words");
    EXPECT_THAT(dynamic_cast<Root&>(*findMember("a_inner")).boundNames(), ElementsAre("b_deep"));
    // The included root is 10 wide, and the line that includes it says 30.
    EXPECT_EQ(findMember("a_part")->contentSize().width, 30)
        << "properties of the including line must override those of the included file";
    addToScene(root);
    tap({100, 100});
    // The button lies inside the `test::b`, which refuses "a_press", so the click must arrive at
    // the outer root.
    EXPECT_EQ(root->clickCount, 1);
}

TEST_F(Layouts, UsesFirstLoaderRegisteredForName) {
    // This second loader returns null. If it replaced the one from the fixture, the load below
    // would fail.
    library.registerClass("test::a", [] { return static_cast<Node*>(nullptr); });
    EXPECT_TRUE(load<Root>("test::a\n"));
}

TEST_F(Layouts, ReportsErrorsWithFileAndLine) {
    clearSystemLog();
    // A missing file yields null without a message, so callers have to check the result.
    EXPECT_EQ(loadLayout("missing", library), nullptr);
    EXPECT_TRUE(systemLogLines().empty());
    EXPECT_TRUE(load("Node size=wide\n  Unknown\n  Node at=1,2\n"));
    EXPECT_THAT(systemLogLines(), Contains(HasSubstr("screen.layout:1")));
    EXPECT_THAT(systemLogLines(), Contains(HasSubstr("screen.layout:2")));
    // A file without any node has no root to return.
    EXPECT_EQ(load("\n"), nullptr);
    load("Node\n  file:screen\n");  // the file includes itself, which must not cause infinite recursion
}

// --- Timelines

struct EndRecorder : TimelineDelegate {
    void onAnimationSequenceCompleted(const std::string& name) override {
        // The name is recorded before the callback runs, because the callback may destroy the
        // layout that is reporting.
        endedTimelines.push_back(name);
        if (endCallback) endCallback(name);
    }
    std::vector<std::string> endedTimelines;
    std::function<void(const std::string&)> endCallback;
};

TEST_F(Layouts, TimelineStartsImmediatelyAndReportsEndLater) {
    // "enter" lasts one second, until its last keyframe, "loop" lasts 0.5 seconds because of its
    // explicit length, and "instant" has no length at all. The `Ref` is needed because the root
    // spends 60 frames outside the scene.
    const Ref<Node> root = load(R"(Node
  Node id=box
  timeline enter
    box position 0=10,0 1=20,0
    box visible 0=no 0.5=yes
  timeline loop next=enter length=0.5
  timeline instant
)");
    ASSERT_TRUE(root);
    Node& box = *root->children().front();
    auto& timelinePlayer = dynamic_cast<TimelinePlayer&>(*root->userObject());
    EndRecorder delegate;
    timelinePlayer.setDelegate(&delegate);

    timelinePlayer.playTimeline("enter");
    EXPECT_EQ(box.position().x, 10) << "the first keyframe must also apply off screen";
    EXPECT_FALSE(box.isVisible());
    runFrames(60);
    EXPECT_EQ(box.position().x, 10) << "timelines must pause off screen";
    addToScene(root.get());
    // 30 frames are half a second, so x is halfway between 10 and 20, and the second visibility
    // keyframe at 0.5 has just been reached.
    runFrames(30);
    EXPECT_NEAR(box.position().x, 15, 0.01);
    EXPECT_TRUE(box.isVisible());

    timelinePlayer.playTimeline("instant");  // replaces the "enter" timeline, which therefore doesn't report its end
    // The end of a timeline without length is reported in a later frame, not from within
    // `playTimeline`.
    EXPECT_TRUE(delegate.endedTimelines.empty());
    runFrames(2);
    // An unknown name behaves like an empty timeline and still reports its end, so code that waits
    // for the end doesn't hang.
    timelinePlayer.playTimeline("nothing of that name");
    runFrames(2);
    timelinePlayer.playTimeline("loop");
    // The 20 steps make two seconds, enough for "loop" (0.5) and the "enter" that follows it (1),
    // each of which ends once.
    for (int i = 0; i < 20; ++i) Director::instance().step(0.1);
    EXPECT_THAT(delegate.endedTimelines, ElementsAre("instant", "nothing of that name", "loop", "enter"));
    // The root remains in the scene after this function has returned, but the delegate doesn't.
    timelinePlayer.setDelegate(nullptr);
}

TEST_F(Layouts, LoopingTimelineDoesNotDrift) {
    const Ref<Node> root = load("Node\n  timeline turn next=turn\n    self rotation 0=0 0.1=360\n");
    addToScene(root.get());
    dynamic_cast<TimelinePlayer&>(*root->userObject()).playTimeline("turn");
    runFrames(57);  // 9.5 turns of 0.1 seconds each
    // A turn takes six frames, so a single frame is worth 60 degrees. Losing even a small part of
    // the excess time at each restart would exceed the tolerance of one degree.
    EXPECT_NEAR(root->rotation(), 180, 1);
}

TEST_F(Layouts, TimelineTriggersEachParticleCommandOnce) {
    // The life of 9 seconds is longer than the whole test sequence, so no particle expires and the
    // counts show exactly what was emitted. At this rate, a burst adds ten particles.
    const Ref<Node> root = load(R"(Node
  Particles id=sparks rate=10 life=9
  timeline hit
    sparks particles 0=stop 0.1=burst 0.11=burst 0.3=start 0.4=stop
  timeline begins
    sparks particles 0=burst
)");
    addToScene(root.get());
    auto& sparks = dynamic_cast<Particles&>(*root->children().front());
    auto& timelinePlayer = dynamic_cast<TimelinePlayer&>(*root->userObject());
    timelinePlayer.playTimeline("hit");
    // Five frames end at about 0.083 seconds, after the stop at 0 and before the first burst at
    // 0.1.
    runFrames(5);
    EXPECT_EQ(sparks.count(), 0u);
    Director::instance().step(0.1);  // a single frame, long enough to trigger both bursts
    EXPECT_EQ(sparks.count(), 20u);
    // Moves the time from about 0.18 to 0.32 seconds, just past the start command at 0.3.
    runFrames(8);
    EXPECT_TRUE(sparks.isActive());
    runFrames(30);
    EXPECT_FALSE(sparks.isActive());
    // Between the start at 0.3 and the stop at 0.4, a rate of 10 per second adds about one
    // particle to the 20 from the bursts.
    EXPECT_THAT(sparks.count(), testing::AllOf(testing::Ge(20u), testing::Le(22u)));

    sparks.reset();
    timelinePlayer.jumpToEnd("hit");
    // The last command of "hit" is a stop, and this state must apply even though the bursts are
    // skipped.
    EXPECT_FALSE(sparks.isActive());
    EXPECT_EQ(sparks.count(), 0u) << "jumping to the end must not trigger earlier bursts";
    timelinePlayer.playTimeline("begins");
    // A command at time 0 takes effect within `playTimeline`, without waiting for a frame.
    EXPECT_EQ(sparks.count(), 10u);
}

TEST_F(Layouts, KeepsTimelinePicturesLoaded) {
    // The 16 bytes are 2 x 2 pixels of four bytes each.
    for (const char* const name : {"first.png", "second.png"})
        std::ofstream(folder / name) << encodePng({2, 2, std::vector<std::uint8_t>(16, 255)});
    clearSystemLog();
    const Ref<Node> root = load(R"(Node
  Sprite id=flame blend=add
  timeline burn next=burn
    flame frame 0=first.png 0.1=second.png 0.2=missing.png 0.3=first.png
)");
    EXPECT_THAT(systemLogLines(), Contains(HasSubstr("screen.layout:4: invalid key frame: 0.2=missing.png")));
    auto& flame = dynamic_cast<Sprite&>(*root->children().front());
    EXPECT_EQ(flame.mutableRenderState().blend, kAdditive);
    // The sprite can show only one picture at a time, so the second texture survives this only if
    // the timeline itself holds it.
    TextureCache::instance().dropUnused();
    EXPECT_EQ(TextureCache::instance().count(), 2u);

    clearSystemLog();
    std::filesystem::remove(folder / "second.png");  // the timeline must keep the picture in memory
    addToScene(root.get());
    dynamic_cast<TimelinePlayer&>(*root->userObject()).playTimeline("burn");
    // 15 frames are 0.25 seconds. The keyframe at 0.2 was dropped as invalid, so "second.png" from
    // 0.1 stays until 0.3.
    runFrames(15);
    EXPECT_EQ(flame.frame(), TextureCache::instance().frame("second.png"));
    runFrames(30);
    // The timeline has started over twice by now. Neither the deleted file nor the missing one may
    // cause a message during playback.
    EXPECT_THAT(systemLogLines(), testing::IsEmpty());
}

TEST_F(Layouts, TimelinesAnimateReplacementNodes) {
    const Ref<Node> root = load(R"(Node
  Node tag=1
  test::a
    Sprite id=bar tag=2 z=3 at=5,6 scale=2 rotation=9 opacity=99 blend=add
    Node tag=3 z=3
    timeline hide
      bar visible 0=no
  timeline fly
    bar position 0=70,80
)");
    Node& widget = *root->children()[1];
    // Keeps the old node alive after it has been replaced, so that its parent can still be
    // checked.
    const Ref<Node> placeholder = widget.childWithTag(2);
    const Ref<Node> replacement = Node::create();
    placeholder->replaceWith(replacement.get());
    EXPECT_FALSE(placeholder->parent());
    EXPECT_EQ(widget.childWithTag(2), replacement.get());
    // Both children have z 3, so the order depends on insertion. The replacement must take over
    // the place of the old node instead of being appended behind the other child.
    EXPECT_EQ(widget.children().front(), replacement.get());
    EXPECT_EQ(replacement->z(), 3);
    EXPECT_EQ(replacement->position(), (Point{5, 6}));
    // Checks three properties at once: a scale, rotation or opacity left at its default would
    // change the product.
    EXPECT_EQ(replacement->scaleX() * replacement->rotation() * float(replacement->opacity()), 2 * 9 * 99);
    EXPECT_EQ(replacement->mutableRenderState().blend, kAdditive);
    dynamic_cast<TimelinePlayer&>(*widget.userObject()).playTimeline("hide");
    // The outer layout has no "bar" of its own, so "fly" refers to the one inside the widget. Both
    // players must now address the replacement instead of the node they were loaded with.
    dynamic_cast<TimelinePlayer&>(*root->userObject()).playTimeline("fly");
    EXPECT_FALSE(replacement->isVisible());
    EXPECT_EQ(replacement->position(), (Point{70, 80}));
}

TEST_F(Layouts, TimelineDelegateMayDestroyRoot) {
    Node* const root = load("Node\n  Node id=box\n  timeline exit\n    box opacity 0=255 0.1=0\n");
    addToScene(root);
    EndRecorder delegate;
    // Removes the root, and with it the player, while that player is still reporting the end.
    delegate.endCallback = [&](const std::string&) { root->removeFromParent(); };
    auto& timelinePlayer = dynamic_cast<TimelinePlayer&>(*root->userObject());
    timelinePlayer.setDelegate(&delegate);
    timelinePlayer.playTimeline("exit");
    runFrames(10);
    // Runs more frames after the removal to show that nothing still updates the destroyed
    // timeline. `timelinePlayer` may dangle by now, so the test must not use it again, not even to
    // reset the delegate.
    runFrames(10);
    EXPECT_THAT(delegate.endedTimelines, ElementsAre("exit"));
}

// --- Text

TEST_F(Layouts, MeasuresAndWrapsChineseText) {
    auto* const label = TextLabel::create();
    label->setText("一");
    const Size characterSize = label->contentSize();
    label->setText("一二三四五六七八九十");
    EXPECT_NEAR(label->contentSize().width, characterSize.width * 10, 1);
    // Five characters fit into a width of 5.5, so the ten need two lines.
    label->setWrapWidth(characterSize.width * 5.5f);
    EXPECT_NEAR(label->contentSize().height, characterSize.height * 2, 1);
    label->setText("一二三四五。六");
    label->setWrapWidth(characterSize.width * 5.2f);
    EXPECT_NEAR(label->contentSize().height, characterSize.height * 2, 1) << "a line must not start with a full stop";
    // The bytes FF and FE never occur in UTF-8, and E4 begins a sequence of three bytes that is
    // cut off here. The label must still show something.
    label->setText("\xff\xfe broken \xe4");
    EXPECT_GT(label->contentSize().width, 0);
}

}  // namespace
