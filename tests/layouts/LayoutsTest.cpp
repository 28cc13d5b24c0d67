// Tests that every layout in the game contains the members, functions and timelines that its classes need, and no
// unknown names.
#include <gmock/gmock.h>

#include <cstdlib>
#include <list>
#include <set>

#include "engine/Files.h"
#include "engine/SystemLog.h"
#include "look/StandIns.h"
#include "utility/Binding.h"

#ifndef NDEBUG  // release builds have no list of the layout classes
namespace {

using namespace qorv;

/// A node created from a layout, and the names of the handlers that its class provides.
struct Watched {
    const LayoutClass* layoutClass;
    engine::Ref<engine::Node> node;
    std::set<std::string> handlers;
};
std::list<Watched> watched;

void recordHandler(const engine::Node* owner, const std::string& name) {
    for (Watched& one : watched)
        if (one.node == owner) one.handlers.insert(name);
}

engine::Node* makeWatched(const LayoutClass& layoutClass) {
    engine::LoaderLibrary library;
    layoutClass.registerName(library);
    engine::Node* const node = library.make(layoutClass.name);
    watched.push_back({&layoutClass, node, {}});
    return node;
}

void addClasses(engine::LoaderLibrary& library, const std::string& layout) {
    for (const bool ofThisLayout : {true, false})  // this layout's own classes first: they take precedence
        for (const LayoutClass& layoutClass : layoutClasses())
            if (layoutClass.name.empty())
                layoutClass.registerName(library);
            else if (ofThisLayout ? !layoutClass.layout.empty() && layout.ends_with("/" + layoutClass.layout)
                                  : layoutClass.layout.empty())
                library.add(layoutClass.name, [&layoutClass] { return makeWatched(layoutClass); });
}

void expectAll(const Watched& one) {
    for (const LayoutTable* const table : one.layoutClass->tables()) {
        for (const auto& member : table->members)
            EXPECT_FALSE(member.replaceMissing && member.replaceMissing(member, one.node.get()))
                << one.layoutClass->name << " lacks member " << member.name;
        for (const auto& handler : table->handlers)
            EXPECT_TRUE(one.handlers.contains(handler.name))
                << one.layoutClass->name << " has no control for handler " << handler.name;
    }
    const auto* const player = timelinesOf(one.node.get());
    for (const std::string& timeline : one.layoutClass->timelines)
        EXPECT_TRUE(player && player->has(timeline)) << one.layoutClass->name << " lacks timeline " << timeline;
}

TEST(Layouts, HaveAllMembersHandlersAndTimelines) {
    layoutHandlerListener = &recordHandler;
    const char* const package = std::getenv("PACKAGE");  // optional: the package to test instead of this build's own
    look::openPackage(package ? package : "../package/DLC");
    for (const std::string& name : engine::Files::instance().packagedFiles("")) {
        constexpr std::string_view kEnding = ".layout";
        if (!name.ends_with(kEnding)) continue;
        const std::string layout = name.substr(0, name.size() - kEnding.size());
        SCOPED_TRACE(layout);
        engine::LoaderLibrary library;
        addClasses(library, layout);
        for (const std::string& unknown : look::addStandIns(library, layout))
            EXPECT_TRUE(unknown.starts_with("gallery::")) << "missing LAYOUT_CLASS for " << unknown;
        engine::clearSystemLog();
        EXPECT_NE(engine::loadLayout(layout, library), nullptr);
        EXPECT_THAT(engine::systemLogLines(), testing::Not(testing::Contains(testing::HasSubstr(".layout:"))));
        EXPECT_THAT(engine::systemLogLines(), testing::Not(testing::Contains(testing::HasSubstr("Can't cast"))));
        for (const Watched& one : watched) expectAll(one);
        watched.clear();
    }
}

}  // namespace
#endif
