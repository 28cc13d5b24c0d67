// Every layout that ships gives the client's classes all that they want, and nothing that they do not know.
#include <gmock/gmock.h>

#include <cstdlib>

#include "ClientClasses.h"
#include "engine/Files.h"
#include "engine/SystemLog.h"
#include "look/StandIns.h"

namespace {

TEST(Layouts, GiveTheClassesWhatTheyWant) {
    const char* const package = std::getenv("PACKAGE");  // another one than that of this build
    look::openPackage(package ? package : "../package/DLC");
    for (const std::string& name : engine::Files::instance().packagedFiles("")) {
        constexpr std::string_view kEnding = ".layout";
        if (!name.ends_with(kEnding)) continue;
        const std::string layout = name.substr(0, name.size() - kEnding.size());
        SCOPED_TRACE(layout);
        engine::LoaderLibrary library;
        addClientClasses(library, layout);
        look::addStandIns(library, layout);  // for classes that the list lacks
        engine::clearSystemLog();
        EXPECT_NE(engine::loadLayout(layout, library), nullptr);
        EXPECT_THAT(engine::systemLogLines(), testing::Not(testing::Contains(testing::HasSubstr(".layout:"))));
        EXPECT_THAT(engine::systemLogLines(), testing::Not(testing::Contains(testing::HasSubstr("Can't cast"))));

        for (const Watch& watch : watches()) {
            EXPECT_EQ(watch.given, watch.wanted) << watch.className;
            const auto* const player = dynamic_cast<engine::TimelinePlayer*>(watch.node->userObject());
            for (const std::string& timeline : watch.timelines)
                EXPECT_TRUE(player && player->has(timeline)) << watch.className << " runs " << timeline;
        }
        watches().clear();
    }
}

}  // namespace
