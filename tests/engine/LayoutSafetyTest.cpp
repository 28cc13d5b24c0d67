// Tests for invalid layout files. Layouts can be downloaded, so an invalid one must not crash the game. Also tests
// callbacks that replace, stop or destroy timelines.
#include <filesystem>
#include <fstream>

#include "engine/Files.h"
#include "engine/Layout.h"
#include "engine/SystemLog.h"
#include "engine/Timeline.h"
#include "support/Folder.h"
#include "support/Stage.h"

using namespace engine;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Feeds the layout loader and the timeline player difficult input and checks what survives. The
// fixture points the package root at a temporary folder. `load` writes a text there as
// "screen.layout" and hands it to the loader together with the fixture's `library`, so a test must
// register its classes before it calls `load`. Errors are observed through the system log, which
// is cleared shortly before the step under test. Timelines are reached through the root's user
// object and advance only as the tests run frames.
class LayoutSafety : public Stage {
protected:
    LayoutSafety() {
        folder = support::createTemporaryFolder("layouts");
        Files::instance().setPackageRoot(folder);
        clearSystemLog();
    }
    ~LayoutSafety() override { std::filesystem::remove_all(folder); }
    // The temporary stream is destroyed at the end of the statement, which flushes and closes the
    // file before a loader reads it. An existing file of that name is overwritten.
    void write(const std::string& name, const std::string& text) const {
        std::ofstream(folder / (name + ".layout")) << text;
    }
    Node* load(const std::string& text) {
        write("screen", text);
        return loadLayout("screen", library);
    }
    // A user object of another type makes the reference cast throw `std::bad_cast`, which fails
    // the test instead of continuing with a wrong pointer.
    static TimelinePlayer& timelinePlayer(const Node* root) {
        return dynamic_cast<TimelinePlayer&>(*root->userObject());
    }
    std::filesystem::path folder;
    LoaderLibrary library;
};

struct InvalidLayout {
    const char* lines;  // appended to a valid two-line layout
    const char* expectedLocation;
};
const InvalidLayout kInvalidLayouts[] = {
    {"  Node at=nan,0\n", ":3: "},
    {"  Node size=infx10\n", ":3: "},
    {"  Node priority=INT_MIN+-5\n", ":3: "},
    {"  Node width=5\n", ":3: "},
    {"  Text text=\"open\n", ":3: "},
    {"\tNode\n", ":3: "},
    {"Node\n  Node\n", ":3: "},
    {"  timeline a length=long\n", ":3: "},
    {"  timeline a loops=yes\n", ":3: "},
    {"  timeline\n", ":3: "},
    {"  timeline a\n  timeline a\n", ":4: "},
    {"  timeline a\n    self opacity 0=1,2 1=5\n", ":4: "},
    {"  timeline a\n    self opacity nan=1 1=5\n", ":4: "},
    {"  timeline a\n    self particles 0=start\n", ":4: "},
    {"  Particles id=x\n  timeline a\n    x particles 0=begin 1=stop\n", ":5: "},
    {"  Particles life=0\n", ":3: "},
    {"  Sprite blend=multiply\n", ":3: "},
    {"  Node id=x\n  Node\n    timeline a\n      x visible 0=no\n", ":6: "},
    {"  file:part\n    timeline a\n", ":4: "},
};

TEST_F(LayoutSafety, ReportsInvalidLinesAndLoadsTheRest) {
    // The last case includes this file. It must exist so that the reported error concerns the
    // timeline below the include.
    write("part", "Node\n");
    for (const InvalidLayout& layout : kInvalidLayouts) {
        clearSystemLog();
        EXPECT_TRUE(load(std::string("Node\n  Node tag=7\n") + layout.lines)->childWithTag(7)) << layout.lines;
        // `ElementsAre` with a single matcher demands exactly one message, so an invalid line must
        // not cause further errors in the lines that depend on it.
        EXPECT_THAT(systemLogLines(), ElementsAre(HasSubstr(std::string("screen.layout") + layout.expectedLocation)))
            << layout.lines;
    }
}

TEST_F(LayoutSafety, SkipsChildrenOfInvalidLines) {
    Node* const root = load("Node\n  Node\n   Node\n    Node\n  Node\n");
    ASSERT_EQ(root->children().size(), 2u);
    EXPECT_TRUE(root->children()[0]->children().empty());
}

TEST_F(LayoutSafety, LimitsRecursiveAndNestedIncludes) {
    const Ref<Node> root = load("Node\n  file:screen\n  Node\n");
    EXPECT_EQ(root->children().size(), 1u);
    EXPECT_THAT(systemLogLines(), ElementsAre(HasSubstr("screen.layout:2: ")));

    // No file includes itself, but each one includes the next one ten times. Without a limit, this would create 10^14
    // nodes.
    for (int i = 0; i < 14; ++i) {
        std::string text = "Node\n";
        for (int j = 0; j < 10; ++j) text += "  file:level" + std::to_string(i + 1) + "\n";
        write("level" + std::to_string(i), text);
    }
    write("level14", "Node\n");
    clearSystemLog();
    loadLayout("level0", library);
    EXPECT_THAT(systemLogLines(), Contains(HasSubstr("too large")));
    // The limit must also end the reporting: one message for each refused include could flood the
    // log.
    EXPECT_LT(systemLogLines().size(), 1000u);
}

// --- Timelines

/// Node that removes itself when its timeline has ended. Like most of the client's classes, it inherits privately from
/// `TimelineDelegate`, so the engine can't cast the delegate to an `Object` to keep it alive.
struct SelfRemovingNode : Node, private TimelineDelegate {
    // Has to be a member function, because the conversion to the private base class is accessible
    // only inside this class.
    void observeTimelinesOf(Node* layoutRoot) {
        static_cast<TimelinePlayer&>(*layoutRoot->userObject()).setDelegate(this);
    }
    std::string log = "something long enough to need memory of its own: ";

private:
    void onAnimationSequenceCompleted(const std::string& name) override {
        // The test has released its own reference by now, so this call gives up the scene's. The
        // node lives until the end of the callback only if something else still holds it.
        removeFromParent();
        log += name;  // writes to freed memory if the node has already been destroyed
    }
};

TEST_F(LayoutSafety, PrivateTimelineDelegateMayDestroyItself) {
    auto* const node = new SelfRemovingNode;
    Node* const layoutRoot = load("Node\n  timeline exit\n");
    node->addChild(layoutRoot);
    scene()->addChild(node);
    node->observeTimelinesOf(layoutRoot);
    timelinePlayer(layoutRoot).playTimeline("exit");
    // Observes the destruction without keeping the node alive. After the `release` below, the
    // scene's reference is the one that remains from this test.
    const Weak<SelfRemovingNode> weakNode = node;
    node->release();
    runFrames(2);
    EXPECT_FALSE(weakNode);
}

/// Node that calls `onNextScaleChange` once, when its scale changes. The tests use this to start a timeline while
/// another one is being applied.
struct ScaleObserver : Node {
    void setScaleX(float scale) override {
        Node::setScaleX(scale);
        // The callback is taken out of the member before it is called, so a scale change made by
        // the callback itself can't call it again.
        if (const auto callback = std::exchange(onNextScaleChange, nullptr)) callback();
    }
    std::function<void()> onNextScaleChange;
};

TEST_F(LayoutSafety, ReplacedTimelineStopsChangingNodes) {
    library.registerClass("test::ScaleObserver", [] {
        auto* const node = new ScaleObserver;
        node->autorelease();
        return node;
    });
    // The scale change of "grow" starts "rest", which sets the opacity to 77. If "grow" continued
    // with its opacity line afterwards, it would overwrite that with a value from 0 to 9.
    auto* const root = dynamic_cast<ScaleObserver*>(load(R"(test::ScaleObserver
  timeline grow
    self scale 0=1 0.1=2
    self opacity 0=0 0.1=9
  timeline rest
    self opacity 0=77 1=77
)"));
    addToScene(root);
    const auto playRest = [&] { timelinePlayer(root).playTimeline("rest"); };
    root->onNextScaleChange = playRest;
    timelinePlayer(root).playTimeline("grow");
    EXPECT_EQ(root->opacity(), 77);
    EXPECT_EQ(timelinePlayer(root).runningTimeline(), "rest");

    // The first round replaces the timeline while `playTimeline` applies the first keyframe. This
    // round sets the callback only after that call, so the replacement happens during a frame
    // update.
    timelinePlayer(root).playTimeline("grow");
    root->onNextScaleChange = playRest;
    runFrames(1);
    EXPECT_EQ(root->opacity(), 77);
    EXPECT_EQ(timelinePlayer(root).runningTimeline(), "rest");
}

TEST_F(LayoutSafety, StopInEndCallbackCancelsNextTimeline) {
    struct StoppingDelegate : TimelineDelegate {
        void onAnimationSequenceCompleted(const std::string& name) override {
            endedTimelines.push_back(name);
            // The third end is that of "a", whose successor is "b". Stopping here must cancel this
            // successor, so the list stays at three entries although more frames follow.
            if (endedTimelines.size() == 3) timelinePlayer->stop();
        }
        std::vector<std::string> endedTimelines;
        TimelinePlayer* timelinePlayer = nullptr;
    } delegate;
    Node* const root = addToScene(load("Node\n  timeline a next=b\n  timeline b next=a\n"));
    delegate.timelinePlayer = &timelinePlayer(root);
    delegate.timelinePlayer->setDelegate(&delegate);
    delegate.timelinePlayer->playTimeline("a");
    runFrames(1);
    EXPECT_THAT(delegate.endedTimelines, ElementsAre("a"))
        << "only one timeline may end per frame, even if its length is zero";
    runFrames(9);
    EXPECT_THAT(delegate.endedTimelines, ElementsAre("a", "b", "a"));
    // The delegate is a local variable, while the scene still holds the root and its player. The
    // player must forget it before it goes out of scope.
    delegate.timelinePlayer->setDelegate(nullptr);
}

TEST_F(LayoutSafety, ReportsMissingTimelinePictureOnce) {
    Node* const root = addToScene(load("Node\n  Sprite id=icon\n  timeline a\n    icon frame 0=missing 1=missing\n"));
    // Discards what loading has reported about the picture, so that only messages from playback
    // are counted. One message per frame would give about 30.
    clearSystemLog();
    timelinePlayer(root).playTimeline("a");
    runFrames(30);
    EXPECT_LE(systemLogLines().size(), 1u);
}

}  // namespace
