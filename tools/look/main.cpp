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

void runTimelines(Node* node, const std::vector<std::string>& wanted) {
    if (auto* const player = dynamic_cast<TimelinePlayer*>(node->userObject())) {
        const std::vector<std::string> names = player->names();
        const auto chosen =
            std::find_if(wanted.begin(), wanted.end(), [&](const std::string& name) { return player->has(name); });
        if (chosen != wanted.end())
            player->run(*chosen);
        else if (!names.empty())
            player->run(player->has("enter") ? "enter" : names.front());
    }
    for (Node* const child : node->children()) runTimelines(child, wanted);
}

int draw(const std::string& package, const std::string& layout, const std::string& picture,
         const std::vector<std::string>& timelines) {
    setSystemLogEcho(true);
    look::openPackage(package);
    if (!Graphics::start()) return std::fprintf(stderr, "Graphics are not available.\n"), 1;

    LoaderLibrary library;
    look::addStandIns(library, layout);

    Scene* const scene = Scene::create();
    Director::instance().run(scene);
    Node* const root = loadLayout(layout, library);
    if (!root) return std::fprintf(stderr, "Layout not found: %s\n", layout.c_str()), 1;
    look::showSamples(root, layout);
    scene->addChild(root);
    // Centre layouts that are narrower than the screen.
    const Size size = root->contentSize();
    if (size.width > 0 && size.width < Director::kStage.width)
        root->setPosition({(Director::kStage.width - size.width) / 2 + size.width * root->anchor().x,
                           (Director::kStage.height - size.height) / 2 + size.height * root->anchor().y});
    runTimelines(root, timelines);
    for (int frame = 0; frame < 120; ++frame) Director::instance().step(1.0 / 60);
    std::printf("%s: %d draw calls\n", layout.c_str(), Graphics::drawCalls());
    return Graphics::savePng(picture) ? 0 : 1;
}

}  // namespace

int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    if (words.size() < 3) return std::fprintf(stderr, "Usage: look PACKAGE LAYOUT PICTURE.png [TIMELINE...]\n"), 2;
    return draw(words[0], words[1], words[2], {words.begin() + 3, words.end()});
}
