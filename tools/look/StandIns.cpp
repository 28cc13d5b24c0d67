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

/// Engine node that stands in for a client class. Stores all members that the layout binds, and resolves all handler
/// names to no-op functions.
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

/// Maps class names to the properties that layouts set on objects of the class. The key "file:LAYOUT" marks a layout as
/// already searched.
using ClassProperties = std::map<std::string, std::set<std::string>>;

void collectProperties(const std::vector<LayoutLine>& lines, ClassProperties& classProperties);

void collectPropertiesOfLayout(const std::string& layout, ClassProperties& classProperties) {
    const bool isNewLayout = classProperties.try_emplace("file:" + layout).second;  // marks it as searched
    if (!isNewLayout) return;
    std::vector<std::string> ignoredProblems;
    const std::string text = Files::instance().read(layout + ".layout").value_or("");
    collectProperties(parseLayout(text, ignoredProblems), classProperties);
}

void collectProperties(const std::vector<LayoutLine>& lines, ClassProperties& classProperties) {
    for (const LayoutLine& line : lines) {
        const std::string& className = line.words.front();
        if (className == "timeline") continue;
        if (className.starts_with("file:")) collectPropertiesOfLayout(className.substr(5), classProperties);
        std::set<std::string>& usedProperties = classProperties[className];
        for (const auto& [property, value] : line.properties) usedProperties.insert(property);
        // Timelines (animations) can also set properties of their node, with lines such as "self opacity 0=0 1=255".
        for (const LayoutLine& child : line.children) {
            if (child.words.front() != "timeline") continue;
            for (const LayoutLine& track : child.children) {
                const bool changesThisNode = track.words.front() == "self" && track.words.size() > 1;
                if (changesThisNode) usedProperties.insert(track.words[1]);
            }
        }
        collectProperties(line.children, classProperties);
    }
}

/// Creates a node that stands in for a client class. Guesses a suitable engine class from the class name and from the
/// properties that layouts set on it.
Node* createStandIn(const std::string& className, const std::set<std::string>& usedProperties) {
    const auto nameContains = [&](const char* text) { return className.find(text) != std::string::npos; };
    if (nameContains("ScrollView")) return StandInOf<ScrollView>::create(className);
    if (nameContains("Menu")) return StandInOf<Menu>::create(className);
    if (className.ends_with("Layer")) return StandInOf<Layer>::create(className);
    if (nameContains("Button") || usedProperties.contains("title")) return StandInOf<Button>::create(className);
    if (usedProperties.contains("insets")) return StandInOf<NineSlice>::create(className);
    if (usedProperties.contains("frame")) return StandInOf<Sprite>::create(className);
    return StandInOf<Node>::create(className);
}

}  // namespace

void openPackage(const std::string& folder) {
    Files::instance().setPackageRoot(folder);
    TextureCache::instance().setKey(qorv::build_settings::kTextureKeyParts);
}

std::vector<std::string> addStandIns(LoaderLibrary& library, const std::string& layout) {
    ClassProperties classProperties;
    collectPropertiesOfLayout(layout, classProperties);
    std::vector<std::string> addedClasses;
    for (const auto& [className, usedProperties] : classProperties) {
        const bool isLayout = className.starts_with("file:");
        if (isLayout || library.hasClass(className)) continue;
        library.registerClass(className, [className = className, usedProperties = usedProperties] {
            return createStandIn(className, usedProperties);
        });
        addedClasses.push_back(className);
    }
    return addedClasses;
}

}  // namespace look
