// Tests that every layout file contains the members, functions and timelines (animations) that its classes need, and no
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

/// A node that was created from a layout.
struct LoadedNode {
    const LayoutClass* layoutClass;
    engine::Ref<engine::Node> node;
    std::set<std::string> handlers;  // names of the class's handlers that the layout has connected to controls
};
std::list<LoadedNode> loadedNodes;

void recordHandler(const engine::Node* owner, const std::string& name) {
    for (LoadedNode& loadedNode : loadedNodes)
        if (loadedNode.node == owner) loadedNode.handlers.insert(name);
}

/// Creates a node of this class and adds it to `loadedNodes`.
engine::Node* instantiateAndRecord(const LayoutClass& layoutClass) {
    engine::LoaderLibrary library;
    layoutClass.registerClassOnly(library);
    engine::Node* const node = library.instantiate(layoutClass.name);
    loadedNodes.push_back({&layoutClass, node, {}});
    return node;
}

void addClasses(engine::LoaderLibrary& library, const std::string& layout) {
    // Register this layout's own classes first: if two classes have the same name, the first one is used.
    for (const bool registersOwnClasses : {true, false})
        for (const LayoutClass& layoutClass : layoutClasses()) {
            if (layoutClass.name.empty()) {
                layoutClass.registerClassOnly(library);
                continue;
            }
            const bool isSharedClass = layoutClass.layout.empty();
            const bool isOwnClass = !isSharedClass && layout.ends_with("/" + layoutClass.layout);
            if (registersOwnClasses ? isOwnClass : isSharedClass)
                library.registerClass(layoutClass.name, [&layoutClass] { return instantiateAndRecord(layoutClass); });
        }
}

/// Checks that the layout of this node has everything that the node's class needs.
void expectComplete(const LoadedNode& loadedNode) {
    for (const BindingTable* const table : loadedNode.layoutClass->tables()) {
        for (const auto& member : table->members) {
            const bool isMissing = member.createIfMissing && member.createIfMissing(member, loadedNode.node.get());
            EXPECT_FALSE(isMissing) << loadedNode.layoutClass->name << " lacks member " << member.name;
        }
        for (const auto& handler : table->handlers)
            EXPECT_TRUE(loadedNode.handlers.contains(handler.name))
                << loadedNode.layoutClass->name << " has no control for handler " << handler.name;
    }
    const auto* const timelinePlayer = timelinePlayerOf(loadedNode.node.get());
    for (const std::string& timeline : loadedNode.layoutClass->timelines)
        EXPECT_TRUE(timelinePlayer && timelinePlayer->hasTimeline(timeline))
            << loadedNode.layoutClass->name << " lacks timeline " << timeline;
}

TEST(Layouts, HaveAllMembersHandlersAndTimelines) {
    layoutHandlerListener = &recordHandler;
    const char* const packageFolder =
        std::getenv("PACKAGE");  // optional: the package to test instead of this build's own
    look::openPackage(packageFolder ? packageFolder : "../package/DLC");
    for (const std::string& name : engine::Files::instance().packagedFiles("")) {
        constexpr std::string_view kExtension = ".layout";
        if (!name.ends_with(kExtension)) continue;
        const std::string layout = name.substr(0, name.size() - kExtension.size());
        SCOPED_TRACE(layout);
        engine::LoaderLibrary library;
        addClasses(library, layout);
        for (const std::string& unknownClass : look::addStandIns(library, layout))
            EXPECT_TRUE(unknownClass.starts_with("gallery::")) << "missing LAYOUT_CLASS for " << unknownClass;
        engine::clearSystemLog();
        EXPECT_NE(engine::loadLayout(layout, library), nullptr);
        EXPECT_THAT(engine::systemLogLines(), testing::Not(testing::Contains(testing::HasSubstr(".layout:"))));
        EXPECT_THAT(engine::systemLogLines(), testing::Not(testing::Contains(testing::HasSubstr("Can't cast"))));
        for (const LoadedNode& loadedNode : loadedNodes) expectComplete(loadedNode);
        loadedNodes.clear();
    }
}

}  // namespace
#endif
