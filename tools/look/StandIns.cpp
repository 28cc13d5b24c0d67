#include "StandIns.h"

#include <map>
#include <set>

#include "BuildSettings.h"
#include "engine/Button.h"
#include "engine/Files.h"
#include "engine/LayoutParser.h"
#include "engine/ScrollView.h"
#include "engine/Sprite.h"
#include "engine/Texture.h"

namespace look {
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

/// Guesses what a class is from its name and from what layouts say about it.
LoaderLibrary::Create standInFor(const std::string& name, const std::set<std::string>& said) {
    const auto names = [&](const char* part) { return name.find(part) != std::string::npos; };
    if (names("ScrollView")) return &StandIn<ScrollView>::create;
    if (names("Menu")) return &StandIn<Menu>::create;
    if (name.ends_with("Layer")) return &StandIn<Layer>::create;
    if (names("Button") || said.contains("title")) return &StandIn<Button>::create;
    if (said.contains("insets")) return &StandIn<NineSlice>::create;
    if (said.contains("frame")) return &StandIn<Sprite>::create;
    return &StandIn<Node>::create;
}

}  // namespace

void openPackage(const std::string& folder) {
    Files::instance().setPackageRoot(folder);
    TextureCache::instance().setKey(qorv::build_settings::kTextureKeyParts);
}

void addStandIns(LoaderLibrary& library, const std::string& layout) {
    Uses uses;
    collectUsesOf(layout, uses);
    for (const auto& [name, said] : uses)
        if (!library.knows(name)) library.add(name, standInFor(name, said));
}

}  // namespace look
