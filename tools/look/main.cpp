// Draws a layout of the package as the engine does, without the client: its classes are stood in for by engine classes
// that look like them.
//   look PACKAGE LAYOUT PICTURE.png [TIMELINE...]
// LAYOUT is a name as in "interface/zh/common/world_news". Each root runs the first of the timelines that it has, else
// "enter", else its first one; the picture is taken two seconds later.
#include <algorithm>
#include <cstdio>
#include <map>
#include <set>

#include "BuildSettings.h"
#include "engine/Button.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Graphics.h"
#include "engine/Layout.h"
#include "engine/LayoutParser.h"
#include "engine/ScrollView.h"
#include "engine/Sprite.h"
#include "engine/Timeline.h"

namespace {

using namespace engine;

/// Takes every member and answers every handler, as the client's class would.
template <class Base>
class StandIn : public Base, public MemberBinder, public HandlerResolver {
public:
    static Node* create() {
        auto* const node = new StandIn;
        node->init();
        node->autorelease();
        return node;
    }
    bool onBindLayoutMember(Node*, const std::string&, Node*) override { return true; }
    ButtonHandler onResolveButtonAction(Node*, const std::string&) override {
        return [](Node*, ButtonEvent) {};
    }
    MenuHandler onResolveMenuAction(Node*, const std::string&) override {
        return [](Node*) {};
    }
};

/// What the layouts say about each class that the engine does not know.
using Uses = std::map<std::string, std::set<std::string>>;

void collectUses(const std::vector<LayoutLine>& lines, Uses& uses);

void collectUsesOf(const std::string& layout, Uses& uses) {
    static std::set<std::string> seen;
    std::vector<std::string> problems;
    if (seen.insert(layout).second)
        collectUses(parseLayout(Files::instance().read(layout + ".layout").value_or(""), problems), uses);
}

void collectUses(const std::vector<LayoutLine>& lines, Uses& uses) {
    for (const LayoutLine& line : lines) {
        const std::string& name = line.words.front();
        if (name.starts_with("file:")) collectUsesOf(name.substr(5), uses);
        std::set<std::string>& said = uses[name];
        for (const auto& [property, value] : line.properties) said.insert(property);
        for (const LayoutLine& child : line.children)
            if (child.words.front() == "timeline")
                for (const LayoutLine& track : child.children)
                    if (track.words.front() == "self" && track.words.size() > 1) said.insert(track.words[1]);
        collectUses(line.children, uses);
    }
}

LoaderLibrary::Create standInFor(const std::string& name, const std::set<std::string>& said) {
    const auto names = [&](const char* part) { return name.find(part) != std::string::npos; };
    if (names("ScrollView")) return &StandIn<ScrollView>::create;
    if (names("Menu")) return &StandIn<Menu>::create;
    if (names("Button") || said.contains("title")) return &StandIn<Button>::create;
    if (said.contains("insets")) return &StandIn<NineSlice>::create;
    if (said.contains("frame")) return &StandIn<Sprite>::create;
    return &StandIn<Node>::create;
}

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

int look(const std::string& package, const std::string& layout, const std::string& picture,
         const std::vector<std::string>& timelines) {
    Files::instance().setPackageRoot(package);
    const auto& key = qorv::build_settings::kTextureKeyParts;
    for (int i = 0; i < int(key.size()); ++i) TextureCache::instance().setKeyPart(i, key[std::size_t(i)]);
    if (!Graphics::start()) return std::fprintf(stderr, "no graphics\n"), 1;

    Uses uses;
    collectUsesOf(layout, uses);
    LoaderLibrary library;
    for (const auto& [name, said] : uses)
        if (!library.knows(name)) library.add(name, standInFor(name, said));

    Scene* const scene = Scene::create();
    Director::instance().run(scene);
    // What is no screen of its own stands in the middle, under one that takes its members.
    Node* const owner = StandIn<Node>::create();
    scene->addChild(owner);
    Node* const root = loadLayout(layout, library);
    if (!root) return std::fprintf(stderr, "no layout %s\n", layout.c_str()), 1;
    owner->addChild(root);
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
    if (words.size() < 3) return std::fprintf(stderr, "look PACKAGE LAYOUT PICTURE.png [TIMELINE...]\n"), 2;
    return look(words[0], words[1], words[2], {words.begin() + 3, words.end()});
}
