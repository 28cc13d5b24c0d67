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

/// Engine node that replaces a client class in a layout. Accepts all members that the layout binds, and resolves all
/// handler names to functions that do nothing.
template <class Base>
class StandInOf : public Base, public StandIn, public MemberBinder, public HandlerResolver {
public:
    static Node* create(const std::string& className) {
        auto* const node = new StandInOf;
        node->className = className;
        node->init();
        node->autorelease();
        return node;
    }
    bool onBindLayoutMember(Node*, const std::string& name, Node* node) override {
        members.emplace_back(name, node);
        return true;
    }
    ButtonHandler onResolveButtonAction(Node*, const std::string&) override {
        return [](Node*, ButtonEvent) {};
    }
    MenuHandler onResolveMenuAction(Node*, const std::string&) override {
        return [](Node*) {};
    }
};

/// Maps the name of each class to the properties that layouts set on it. Also contains a key "file:LAYOUT" for each
/// layout that was already searched.
using Uses = std::map<std::string, std::set<std::string>>;

void collectUses(const std::vector<LayoutLine>& lines, Uses& uses);

void collectUsesOf(const std::string& layout, Uses& uses) {
    std::vector<std::string> problems;
    if (uses.try_emplace("file:" + layout).second)
        collectUses(parseLayout(Files::instance().read(layout + ".layout").value_or(""), problems), uses);
}

void collectUses(const std::vector<LayoutLine>& lines, Uses& uses) {
    for (const LayoutLine& line : lines) {
        const std::string& name = line.words.front();
        if (name == "timeline") continue;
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

/// Creates a node that replaces a client class. Guesses a suitable engine class from the class name and from `said`,
/// the properties that layouts set on it.
Node* makeStandIn(const std::string& name, const std::set<std::string>& said) {
    const auto names = [&](const char* part) { return name.find(part) != std::string::npos; };
    if (names("ScrollView")) return StandInOf<ScrollView>::create(name);
    if (names("Menu")) return StandInOf<Menu>::create(name);
    if (name.ends_with("Layer")) return StandInOf<Layer>::create(name);
    if (names("Button") || said.contains("title")) return StandInOf<Button>::create(name);
    if (said.contains("insets")) return StandInOf<NineSlice>::create(name);
    if (said.contains("frame")) return StandInOf<Sprite>::create(name);
    return StandInOf<Node>::create(name);
}

}  // namespace

void openPackage(const std::string& folder) {
    Files::instance().setPackageRoot(folder);
    TextureCache::instance().setKey(qorv::build_settings::kTextureKeyParts);
}

std::vector<std::string> addStandIns(LoaderLibrary& library, const std::string& layout) {
    Uses uses;
    collectUsesOf(layout, uses);
    std::vector<std::string> added;
    for (const auto& [name, said] : uses) {
        if (library.knows(name) || name.starts_with("file:")) continue;
        library.add(name, [name = name, said = said] { return makeStandIn(name, said); });
        added.push_back(name);
    }
    return added;
}

}  // namespace look
