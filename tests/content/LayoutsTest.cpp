// Every layout that ships can be read: no property, picture, key frame or nested layout in it is wrong. What the
// client's classes want of their layouts is checked where those are known.
#include <gmock/gmock.h>

#include "engine/Files.h"
#include "engine/Layout.h"
#include "engine/Node.h"
#include "engine/SystemLog.h"
#include "look/StandIns.h"

namespace {

TEST(Layouts, AllCanBeRead) {
    look::openPackage("../package/DLC");
    for (const std::string& name : engine::Files::instance().packagedFiles("")) {
        constexpr std::string_view kEnding = ".layout";
        if (!name.ends_with(kEnding)) continue;
        const std::string layout = name.substr(0, name.size() - kEnding.size());
        engine::LoaderLibrary library;
        look::addStandIns(library, layout);
        engine::clearSystemLog();
        EXPECT_NE(engine::loadLayout(layout, library), nullptr) << layout;
        EXPECT_THAT(engine::systemLogLines(), testing::IsEmpty()) << layout;
    }
}

}  // namespace
