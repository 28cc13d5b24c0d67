// Tests that every shipped layout can be loaded without errors, and that button titles fit into their buttons in every
// language. The tests in tests/layouts check whether the layouts match the client's classes.
#include <gmock/gmock.h>

#include "engine/Button.h"
#include "engine/Files.h"
#include "engine/Layout.h"
#include "engine/Node.h"
#include "engine/SystemLog.h"
#include "engine/Text.h"
#include "look/StandIns.h"

namespace {

/// Checks that each button in this subtree is wide enough for its title.
void expectTitlesToFit(const engine::Node& node) {
    constexpr float kHorizontalMargins = 6;
    if (const auto* const button = dynamic_cast<const engine::Button*>(&node);
        button && button->contentSize().width > 0) {
        EXPECT_LE(button->titleLabel()->contentSize().width, button->contentSize().width - kHorizontalMargins)
            << button->title();
    }
    for (const engine::Node* const child : node.children()) expectTitlesToFit(*child);
}

TEST(Layouts, AllShippedLayoutsLoadWithoutErrors) {
    look::openPackage("../package/DLC");
    for (const std::string& name : engine::Files::instance().packagedFiles("")) {
        constexpr std::string_view kExtension = ".layout";
        if (!name.ends_with(kExtension)) continue;
        const std::string layout = name.substr(0, name.size() - kExtension.size());
        SCOPED_TRACE(layout);
        engine::LoaderLibrary library;
        look::addStandIns(library, layout);
        engine::clearSystemLog();
        const engine::Node* const root = engine::loadLayout(layout, library);
        ASSERT_TRUE(root);
        EXPECT_THAT(engine::systemLogLines(), testing::IsEmpty());
        expectTitlesToFit(*root);
    }
}

}  // namespace
