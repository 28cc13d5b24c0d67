#include "Samples.h"

#include <algorithm>
#include <cctype>

#include "StandIns.h"
#include "engine/Files.h"
#include "engine/LayoutParser.h"
#include "engine/Sprite.h"
#include "engine/Text.h"

namespace look {
namespace {

using namespace engine;

/// Sample text for labels whose member name contains `nameContains` (case-insensitive). The first matching row is used.
struct SampleText {
    const char* nameContains;
    const char* chinese;
    const char* english;
};
constexpr SampleText kSampleTexts[] = {
    // Empty, because the preview would draw the prefix on top of the name.
    {"prefix", "", ""},
    {"title", "攻击", "Attack"},
    {"name", "阿喀琉斯", "Achilles"},
    {"description", "众神之力凝聚其中，使攻击大幅提升。", "It holds the power of the gods, and raises the attack."},
    {"message", "明天的竞技场，我们一起出战吧！", "Shall we fight in the arena together tomorrow?"},
    {"hint", "集齐碎片，即可合成新的装备。", "Enough pieces make a new weapon."},
    {"time", "01:02:05", "01:02:05"},
    {"", "128", "128"},
};

struct Artwork {
    const char* nameContains;
    const char* file;
};
constexpr Artwork kArtwork[] = {
    {"skill", "avatar/skill/4001/m.pvr.ccz"},      {"equip", "avatar/equipment/2001/l.pvr.ccz"},
    {"weapon", "avatar/equipment/2001/l.pvr.ccz"}, {"armor", "avatar/equipment/2004/l.pvr.ccz"},
    {"itemicon", "avatar/item/17014/l.pvr.ccz"},   {"", "avatar/hero/1001/s.pvr.ccz"},
};
/// Placeholder pictures, which the client replaces with artwork at run time. The preview replaces them with sample
/// artwork, and also fills empty sprites. All other pictures are final.
constexpr const char* kPlaceholderPictures[] = {"battle_team_img.png", "list_img.png", "award_img.png",
                                                "battle_img.png", "info_img.png"};
constexpr Size kMinPictureSize{48, 48};

template <class Table>
const auto& findByName(const Table& table, std::string name) {
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return *std::find_if(std::begin(table), std::end(table),
                         [&](const auto& row) { return name.find(row.nameContains) != std::string::npos; });
}

/// Fills a layout's empty labels, pictures and lists with sample text, artwork and rows.
class Samples {
public:
    explicit Samples(const std::string& layout)
        : language_(layout.starts_with("interface/en/") ? "en" : "zh"), folder_("interface/" + language_ + "/") {}

    void fill(Node* node) {
        const std::vector<Node*> children(node->children());  // a copy, because filling a node can add children
        for (Node* const child : children) fill(child);
        auto* const standIn = dynamic_cast<StandIn*>(node);  // null if the node is a plain engine node
        if (!standIn) return;
        for (const auto& [name, member] : standIn->members) {
            const Ref<Node> memberNode = member.lock();
            if (auto* const label = dynamic_cast<TextLabel*>(memberNode.get())) fillLabel(*label, name);
            if (auto* const icon = dynamic_cast<Sprite*>(memberNode.get())) fillIcon(*icon, name);
            const bool isIconPlaceholder = name == "iconNode_" && memberNode->children().empty();
            if (isIconPlaceholder) {
                Sprite* const icon = Sprite::create();
                memberNode->addChild(icon);
                fillIcon(*icon, name);
            }
        }
        if (!isEmptyList(*node)) return;
        const std::string rowLayout = findRowLayout(standIn->className);
        if (!rowLayout.empty()) fillList(*node, rowLayout);
    }

private:
    void fillLabel(TextLabel& label, const std::string& name) const {
        const SampleText& sample = findByName(kSampleTexts, name);
        if (label.text().empty()) label.setText(language_ == "en" ? sample.english : sample.chinese);
    }

    void fillIcon(Sprite& icon, const std::string& name) const {
        auto& cache = TextureCache::instance();
        const auto isPlaceholder = [&](const char* picture) { return cache.frame(picture) == icon.frame(); };
        const bool hasFinalPicture = icon.frame() && std::none_of(std::begin(kPlaceholderPictures),
                                                                  std::end(kPlaceholderPictures), isPlaceholder);
        if (hasFinalPicture) return;
        Texture* const texture = cache.texture(language_ + "/" + findByName(kArtwork, name).file);
        if (!texture) return;
        const Size availableSize = icon.frame() ? icon.contentSize() : kMinPictureSize;
        icon.setTexture(texture);
        const Size pictureSize = icon.contentSize();
        icon.setScale(std::min(availableSize.width / pictureSize.width, availableSize.height / pictureSize.height));
    }

    static bool isEmptyList(const Node& list) {
        return std::all_of(list.children().begin(), list.children().end(), [](const Node* child) {
            const auto* const standIn = dynamic_cast<const StandIn*>(child);
            return standIn && standIn->className == "control::ScrollBar";
        });
    }

    /// Returns the name of the layout for a list's rows. Relies on a naming convention: the rows of a "FooListView"
    /// have the class "FooListItemLayer", "FooListItem" or "FooIcon". Returns an empty string if `className` isn't a
    /// list, or if the package has no layout for its rows.
    std::string findRowLayout(const std::string& className) const {
        const std::size_t listPosition = className.rfind("List");
        if (listPosition == std::string::npos) return {};
        const std::string suffix = className.substr(listPosition + 4);
        const bool isList = suffix == "View" || suffix == "Panel" || suffix == "ScrollView" || suffix == "Content";
        if (!isList) return {};
        const std::string itemName = className.substr(0, listPosition);
        for (const std::string& rowClass : {itemName + "ListItemLayer", itemName + "ListItem", itemName + "Icon"})
            for (const std::string& file : Files::instance().packagedFiles(""))
                if (file.starts_with(folder_) && file.ends_with(".layout") && isRootOf(file, rowClass))
                    return file.substr(0, file.rfind('.'));
        return {};
    }

    static bool isRootOf(const std::string& file, const std::string& className) {
        std::vector<std::string> ignoredProblems;
        const std::vector<LayoutLine> lines = parseLayout(Files::instance().read(file).value_or(""), ignoredProblems);
        return !lines.empty() && lines.front().words.front() == className;
    }

    /// Adds as many rows as fit into the list, starting at the upper left.
    void fillList(Node& list, const std::string& layout) {
        LoaderLibrary library;
        addStandIns(library, layout);
        const Size listSize = list.contentSize();
        Point position{0, listSize.height};  // upper left corner of the next row
        while (const Ref<Node> row = loadLayout(layout, library)) {
            const Size size = row->contentSize();
            if (size.width <= 0 || size.height <= 0) return;
            const bool needsNewLine = position.x > 0 && position.x + size.width > listSize.width;
            if (needsNewLine) position = {0, position.y - size.height};
            const bool isListFull = position.y < size.height;
            if (isListFull) return;
            row->setAnchor({0, 0});
            row->setPosition({position.x, position.y - size.height});
            fill(row.get());
            list.addChild(row.get());
            position.x += size.width;
        }
    }

    std::string language_;
    std::string folder_;
};

}  // namespace

void showSamples(Node* root, const std::string& layout) { Samples(layout).fill(root); }

}  // namespace look
