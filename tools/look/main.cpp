// Renders a layout from a package to a PNG file, without the client. Similar engine classes replace the client's
// classes, and samples fill the nodes that the client fills at run time.
//   look PACKAGE LAYOUT PICTURE.png [TIMELINE...]
// LAYOUT is a name such as "interface/zh/common/world_news". Each loaded layout plays the first of the given timelines
// that it has. If it has none of them, it plays "enter", or else its own first timeline. The picture is taken after two
// seconds.
#include <algorithm>
#include <cstdio>

#include "Samples.h"
#include "StandIns.h"
#include "engine/Director.h"
#include "engine/Graphics.h"
#include "engine/Layout.h"
#include "engine/SystemLog.h"
#include "engine/Timeline.h"

namespace {

using namespace engine;

void playTimelines(Node* node, const std::vector<std::string>& preferredNames) {
    if (auto* const player = dynamic_cast<TimelinePlayer*>(node->userObject())) {
        const std::vector<std::string> existingNames = player->timelineNames();
        const auto preferredName = std::find_if(preferredNames.begin(), preferredNames.end(),
                                                [&](const std::string& name) { return player->hasTimeline(name); });
        if (preferredName != preferredNames.end())
            player->playTimeline(*preferredName);
        else if (!existingNames.empty())
            player->playTimeline(player->hasTimeline("enter") ? "enter" : existingNames.front());
    }
    for (Node* const child : node->children()) playTimelines(child, preferredNames);
}

int renderLayout(const std::string& package, const std::string& layout, const std::string& picture,
                 const std::vector<std::string>& timelines) {
    setSystemLogEcho(true);
    look::openPackage(package);
    if (!Graphics::start()) {
        std::fprintf(stderr, "Graphics are not available.\n");
        return 1;
    }

    LoaderLibrary library;
    look::addStandIns(library, layout);

    Scene* const scene = Scene::create();
    Director::instance().run(scene);
    Node* const root = loadLayout(layout, library);
    if (!root) {
        std::fprintf(stderr, "Layout not found: %s\n", layout.c_str());
        return 1;
    }
    look::showSamples(root, layout);
    scene->addChild(root);
    // Centre layouts that are narrower than the screen.
    const Size size = root->contentSize();
    if (size.width > 0 && size.width < Director::kStageSize.width)
        root->setPosition({(Director::kStageSize.width - size.width) / 2 + size.width * root->anchor().x,
                           (Director::kStageSize.height - size.height) / 2 + size.height * root->anchor().y});
    playTimelines(root, timelines);
    constexpr int kFrameCount = 120;  // two seconds
    for (int frame = 0; frame < kFrameCount; ++frame) Director::instance().step(1.0 / 60);
    std::printf("%s: %d draw calls\n", layout.c_str(), Graphics::drawCalls());
    return Graphics::savePng(picture) ? 0 : 1;
}

}  // namespace

int main(int argumentCount, char** argumentValues) {
    const std::vector<std::string> arguments(argumentValues + 1, argumentValues + argumentCount);
    if (arguments.size() < 3) {
        std::fprintf(stderr, "Usage: look PACKAGE LAYOUT PICTURE.png [TIMELINE...]\n");
        return 2;
    }
    return renderLayout(arguments[0], arguments[1], arguments[2], {arguments.begin() + 3, arguments.end()});
}
