// Tests that a timeline (animation in a layout file) animates the node of its own widget, even if a nested widget
// contains a node with the same ID.
#include <gtest/gtest.h>

#include <fstream>

#include "engine/Files.h"
#include "engine/Layout.h"
#include "engine/Node.h"
#include "engine/Timeline.h"
#include "support/Folder.h"

TEST(LayoutNames, TimelineFindsOwnNodeBeforeNestedOnes) {
    const std::string folder = support::createTemporaryFolder("names");
    std::ofstream(folder + "/screen.layout") << R"(Node
  Node tag=1
    Node id=mark tag=2
    timeline blink
      mark visible 0=yes
  Node id=mark tag=3
  timeline hide
    mark visible 0=no
)";
    engine::Files::instance().setPackageRoot(folder);
    engine::Node* const screen = engine::loadLayout("screen", engine::LoaderLibrary());
    std::filesystem::remove_all(folder);
    ASSERT_NE(screen, nullptr);
    static_cast<engine::TimelinePlayer*>(screen->userObject())->playTimeline("hide");
    EXPECT_FALSE(screen->childWithTag(3)->isVisible());
    EXPECT_TRUE(screen->childWithTag(1)->childWithTag(2)->isVisible());
}
