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

class LayoutSafety : public Stage {
protected:
    LayoutSafety() {
        folder = support::makeFolder("layouts");
        Files::instance().setPackageRoot(folder);
        clearSystemLog();
    }
    ~LayoutSafety() override { std::filesystem::remove_all(folder); }
    void write(const std::string& name, const std::string& text) const {
        std::ofstream(folder / (name + ".layout")) << text;
    }
    Node* load(const std::string& text) {
        write("screen", text);
        return loadLayout("screen", library);
    }
    static TimelinePlayer& player(const Node* root) { return dynamic_cast<TimelinePlayer&>(*root->userObject()); }
    std::filesystem::path folder;
    LoaderLibrary library;
};

struct Broken {
    const char* text;
    const char* report;
};
const Broken kBroken[] = {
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
    write("part", "Node\n");
    for (const Broken& broken : kBroken) {
        clearSystemLog();
        EXPECT_TRUE(load(std::string("Node\n  Node tag=7\n") + broken.text)->childWithTag(7)) << broken.text;
        EXPECT_THAT(systemLogLines(), ElementsAre(HasSubstr(std::string("screen.layout") + broken.report)))
            << broken.text;
    }
}

TEST_F(LayoutSafety, SkipsChildrenOfInvalidLines) {
    Node* const root = load("Node\n  Node\n   Node\n    Node\n  Node\n");
    ASSERT_EQ(root->children().size(), 2u);
    EXPECT_TRUE(root->children()[0]->children().empty());
}

TEST_F(LayoutSafety, LimitsRecursiveAndNestedIncludes) {
    const Ref<Node> alone = load("Node\n  file:screen\n  Node\n");
    EXPECT_EQ(alone->children().size(), 1u);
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
    EXPECT_LT(systemLogLines().size(), 1000u);
}

// --- Timelines

/// Node that removes itself when its timeline has ended. Like most of the client's classes, it inherits privately from
/// `TimelineDelegate`.
struct Leaver : Node, private TimelineDelegate {
    void observeTimelines(Node* timelines) { player(timelines).setDelegate(this); }
    static TimelinePlayer& player(Node* node) { return static_cast<TimelinePlayer&>(*node->userObject()); }
    std::string heard = "something long enough to need memory of its own: ";

private:
    void onAnimationSequenceCompleted(const std::string& name) override {
        removeFromParent();
        heard += name;
    }
};

TEST_F(LayoutSafety, PrivateTimelineDelegateMayDestroyItself) {
    auto* const leaver = new Leaver;
    leaver->addChild(load("Node\n  timeline exit\n"));
    scene()->addChild(leaver);
    leaver->observeTimelines(leaver->children()[0]);
    player(leaver->children()[0]).run("exit");
    const Weak<Leaver> watched = leaver;
    leaver->release();
    frames(2);
    EXPECT_FALSE(watched);
}

/// Node that calls `changed` once, the next time its scale changes. The tests use this to start a timeline while
/// another one is being applied.
struct Sensitive : Node {
    void setScaleX(float scale) override {
        Node::setScaleX(scale);
        if (const auto now = std::exchange(changed, nullptr)) now();
    }
    std::function<void()> changed;
};

TEST_F(LayoutSafety, ReplacedTimelineStopsChangingNodes) {
    library.add("test::Sensitive", [] {
        auto* const node = new Sensitive;
        node->autorelease();
        return node;
    });
    auto* const root = dynamic_cast<Sensitive*>(load(R"(test::Sensitive
  timeline grow
    self scale 0=1 0.1=2
    self opacity 0=0 0.1=9
  timeline rest
    self opacity 0=77 1=77
)"));
    onStage(root);
    const auto rest = [&] { player(root).run("rest"); };
    root->changed = rest;
    player(root).run("grow");
    EXPECT_EQ(root->opacity(), 77);
    EXPECT_EQ(player(root).runningTimeline(), "rest");

    player(root).run("grow");
    root->changed = rest;
    frames(1);
    EXPECT_EQ(root->opacity(), 77);
    EXPECT_EQ(player(root).runningTimeline(), "rest");
}

TEST_F(LayoutSafety, StopInEndCallbackCancelsNextTimeline) {
    struct Stopper : TimelineDelegate {
        void onAnimationSequenceCompleted(const std::string& name) override {
            names.push_back(name);
            if (names.size() == 3) player->stop();
        }
        std::vector<std::string> names;
        TimelinePlayer* player = nullptr;
    } stopper;
    Node* const root = onStage(load("Node\n  timeline a next=b\n  timeline b next=a\n"));
    stopper.player = &player(root);
    stopper.player->setDelegate(&stopper);
    stopper.player->run("a");
    frames(1);
    EXPECT_THAT(stopper.names, ElementsAre("a")) << "only one timeline may end per frame, even if its length is zero";
    frames(9);
    EXPECT_THAT(stopper.names, ElementsAre("a", "b", "a"));
    stopper.player->setDelegate(nullptr);
}

TEST_F(LayoutSafety, ReportsMissingTimelinePictureOnce) {
    Node* const root = onStage(load("Node\n  Sprite id=icon\n  timeline a\n    icon frame 0=missing 1=missing\n"));
    clearSystemLog();
    player(root).run("a");
    frames(30);
    EXPECT_LE(systemLogLines().size(), 1u);
}

}  // namespace
