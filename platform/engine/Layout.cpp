#include "engine/Layout.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <map>
#include <unordered_map>

#include "engine/Button.h"
#include "engine/Files.h"
#include "engine/LayoutParser.h"
#include "engine/Numbers.h"
#include "engine/Particles.h"
#include "engine/ScrollView.h"
#include "engine/Sprite.h"
#include "engine/SystemLog.h"
#include "engine/Text.h"
#include "engine/Timeline.h"

namespace engine {

// --- Property values

std::optional<float> LayoutValue::number() const {
    const auto n = numbersFrom(text_, 1);
    return n.empty() ? std::nullopt : std::optional(n[0]);
}

std::optional<int> LayoutValue::integer() const {
    std::string_view rest = text_;
    if (rest == "INT_MIN") return INT_MIN;
    const bool fromLowest = rest.starts_with("INT_MIN+");
    if (fromLowest) rest.remove_prefix(8);
    const auto number = numberFrom<int>(rest);
    if (!fromLowest || !number) return number;
    return *number < 0 ? std::nullopt : std::optional(INT_MIN + *number);
}

std::optional<bool> LayoutValue::flag() const {
    if (text_ == "yes") return true;
    if (text_ == "no") return false;
    return std::nullopt;
}

std::optional<Point> LayoutValue::point() const {
    const auto n = numbersFrom(text_, 2);
    return n.empty() ? std::nullopt : std::optional(Point{n[0], n[1]});
}

std::optional<Size> LayoutValue::size() const {
    const auto n = numbersFrom(text_, 2, 'x');
    return n.empty() ? std::nullopt : std::optional(Size{n[0], n[1]});
}

std::optional<Rect> LayoutValue::rect() const {
    const std::size_t second = text_.find(',', text_.find(',') + 1);
    if (second == std::string::npos) return std::nullopt;
    const auto origin = LayoutValue(text_.substr(0, second)).point();
    const auto extent = LayoutValue(text_.substr(second + 1)).size();
    return origin && extent ? std::optional(Rect{*origin, *extent}) : std::nullopt;
}

std::optional<Color> LayoutValue::color() const {
    unsigned value = 0;
    if (text_.size() != 7 || text_[0] != '#') return std::nullopt;
    const auto [end, error] = std::from_chars(text_.data() + 1, text_.data() + 7, value, 16);
    if (error != std::errc() || end != text_.data() + 7) return std::nullopt;
    return Color{std::uint8_t(value >> 16), std::uint8_t(value >> 8), std::uint8_t(value)};
}

// --- Node classes

struct LoaderLibrary::State {
    std::unordered_map<std::string, Create> client;
};

namespace {

const std::map<std::string_view, Node* (*)()>& engineClasses() {
    static const std::map<std::string_view, Node* (*)()> classes = {
        {"Node", [] { return Node::create(); }},
        {"Layer", []() -> Node* { return Layer::create(); }},
        {"Sprite", []() -> Node* { return Sprite::create(); }},
        {"NineSlice", []() -> Node* { return NineSlice::create(); }},
        {"Text", []() -> Node* { return TextLabel::create(); }},
        {"Button", []() -> Node* { return Button::create(); }},
        {"Menu", []() -> Node* { return Menu::create(); }},
        {"MenuItem", []() -> Node* { return MenuItem::create(); }},
        {"ScrollView", []() -> Node* { return ScrollView::create(); }},
        {"Particles", []() -> Node* { return Particles::create(); }},
    };
    return classes;
}

}  // namespace

LoaderLibrary::LoaderLibrary() : state_(std::make_unique<State>()) {}
LoaderLibrary::~LoaderLibrary() = default;

void LoaderLibrary::add(std::string_view className, Create create) {
    state_->client.try_emplace(std::string(className), std::move(create));
}

bool LoaderLibrary::isClient(std::string_view className) const {
    return state_->client.contains(std::string(className));
}
bool LoaderLibrary::knows(std::string_view className) const {
    return isClient(className) || engineClasses().contains(className);
}

Node* LoaderLibrary::make(std::string_view className) const {
    const auto client = state_->client.find(std::string(className));
    if (client != state_->client.end()) return client->second();
    const auto own = engineClasses().find(className);
    return own == engineClasses().end() ? nullptr : own->second();
}

// --- Loading

namespace {

constexpr std::size_t kDeepestNesting = 16;
/// Maximum size of a layout in bytes, including nested files. Without a limit, a few files that include each other many
/// times could create a huge number of nodes.
constexpr std::size_t kLargest = 1 << 20;

constexpr std::pair<std::string_view, ButtonEvent> kEvents[] = {
    {"down", ButtonEvent::kDown},          {"drag_in", ButtonEvent::kDragIn},       {"drag_out", ButtonEvent::kDragOut},
    {"up_inside", ButtonEvent::kUpInside}, {"up_outside", ButtonEvent::kUpOutside}, {"cancel", ButtonEvent::kCancel},
};
constexpr std::pair<std::string_view, TrackProperty> kTracks[] = {
    {"visible", TrackProperty::kVisible},   {"position", TrackProperty::kPosition},   {"scale", TrackProperty::kScale},
    {"rotation", TrackProperty::kRotation}, {"opacity", TrackProperty::kOpacity},     {"color", TrackProperty::kColor},
    {"frame", TrackProperty::kFrame},       {"particles", TrackProperty::kParticles},
};
constexpr std::pair<std::string_view, ParticleOrder> kOrders[] = {
    {"start", ParticleOrder::kStart}, {"stop", ParticleOrder::kStop}, {"burst", ParticleOrder::kBurst}};
constexpr std::pair<std::string_view, Easing> kEasings[] = {
    {"in", Easing::kIn}, {"out", Easing::kOut}, {"in_out", Easing::kInOut}, {"hold", Easing::kHold}};

template <class Table>
auto lookUp(const Table& table, std::string_view name) -> std::optional<decltype(std::begin(table)->second)> {
    for (const auto& [key, value] : table)
        if (key == name) return value;
    return std::nullopt;
}

std::vector<std::string_view> split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (std::size_t at = 0; at <= text.size();) {
        const std::size_t end = std::min(text.find(separator, at), text.size());
        parts.push_back(text.substr(at, end - at));
        at = end + 1;
    }
    return parts;
}

/// State that the `Reader` of a layout file shares with the readers of all nested files.
struct Load {
    const LoaderLibrary& library;
    std::vector<std::string> files = {};  // files that are being read; the innermost is last
    std::vector<Node*> roots = {};        // root nodes that enclose the current node; the nearest is last
    std::size_t bytes = 0;
};

/// Creates the nodes of one file. Each nested file has its own reader.
class Reader {
public:
    Reader(Load& load, std::string path)
        : load_(load), library_(load.library), roots_(load.roots), path_(std::move(path)) {}

    Node* read() {
        const auto text = Files::instance().read(path_ + ".layout");
        if (!text) return nullptr;
        load_.bytes += text->size();
        if (load_.bytes > kLargest) {
            report("1: the layout is too large");
            return nullptr;
        }
        std::vector<std::string> problems;
        const std::vector<LayoutLine> lines = parseLayout(*text, problems);
        for (const std::string& problem : problems) report(problem);
        if (lines.empty()) {
            report("1: the file contains no node");
            return nullptr;
        }
        for (std::size_t i = 1; i < lines.size(); ++i) report(lines[i], "only one node may be at the left edge");
        load_.files.push_back(path_);
        Node* const node = build(lines.front(), true);
        load_.files.pop_back();
        return node;
    }

private:
    /// Node that the timelines of an enclosing root can refer to by name.
    struct Named {
        Node* node;
        std::size_t distance;  // 1, plus the number of other roots between the node and that root
    };
    using Names = std::unordered_map<std::string, Named>;

    Node* build(const LayoutLine& line, bool isFileRoot) {
        const std::string& className = line.words.front();
        const bool nested = className.starts_with("file:");
        Node* const node = nested ? readNested(line, className.substr(5)) : library_.make(className);
        if (!node) {
            if (!nested) report(line, (library_.knows(className) ? "failed to create " : "unknown class ") + className);
            return nullptr;
        }
        const bool hasTimelines = std::any_of(line.children.begin(), line.children.end(), isTimeline);
        const bool isRoot = !nested && (isFileRoot || hasTimelines || library_.isClient(className));

        for (const auto& [name, value] : line.properties)
            if (!isNaming(name) && !node->setLayoutProperty(name, LayoutValue(value)))
                report(line, "\"" + name + "=" + value + "\" is invalid for " + className);

        if (isRoot || nested) roots_.push_back(node);
        if (isRoot) scopes_.emplace_back();
        for (const LayoutLine& child : line.children) {
            if (!isTimeline(child)) {
                if (Node* const built = build(child, false)) node->addLayoutChild(built);
            } else if (nested) {
                report(child, "define this timeline in " + className.substr(5));
            }
        }
        if (isRoot) {
            giveTimelines(node, line);
            scopes_.pop_back();
        }
        if (isRoot || nested) roots_.pop_back();
        giveName(node, line);
        return node;
    }

    Node* readNested(const LayoutLine& line, const std::string& path) {
        if (load_.bytes > kLargest) return nullptr;  // the error has already been logged
        const auto& files = load_.files;
        const bool holdsItself = std::find(files.begin(), files.end(), path) != files.end();
        if (holdsItself || files.size() >= kDeepestNesting) {
            report(line, holdsItself ? path + " contains itself" : "too many nested layouts");
            return nullptr;
        }
        Node* const node = Reader(load_, path).read();
        if (!node) report(line, "layout not found: " + path);
        return node;
    }

    static bool isTimeline(const LayoutLine& line) { return line.words.front() == "timeline"; }
    static bool isNaming(const std::string& name) {
        return name == "id" || name == "member" || name == "on" || name == "events" || name == "style";
    }
    static const std::string* property(const LayoutLine& line, std::string_view name) {
        for (const auto& [key, value] : line.properties)
            if (key == name) return &value;
        return nullptr;
    }

    /// If the line names a member, passes the node to the enclosing root that has this member. If the line names a
    /// handler, gets the handler from an enclosing root and connects it to the node.
    void giveName(Node* node, const LayoutLine& line) {
        const std::string* const member = property(line, "member");
        if (const std::string* const id = property(line, "id")) remember(*id, node);
        if (member) {
            remember(*member, node);
            const bool taken = std::any_of(roots_.rbegin(), roots_.rend(), [&](Node* root) {
                auto* const binder = dynamic_cast<MemberBinder*>(root);
                return binder && binder->onBindLayoutMember(root, *member, node);
            });
            if (!taken) report(line, "no class declares the member " + *member);
        }
        if (const std::string* const handler = property(line, "on")) giveHandler(node, line, *handler);
    }

    /// Makes the node's name available to the timelines of all enclosing roots. If a root contains several nodes with
    /// the same name, the node that is nested in the fewest other roots is used.
    void remember(const std::string& name, Node* node) {
        for (std::size_t i = 0; i < scopes_.size(); ++i) {
            const Named named{node, scopes_.size() - i};
            const auto [known, isNew] = scopes_[i].try_emplace(name, named);
            if (!isNew && named.distance < known->second.distance) known->second = named;
        }
    }

    void giveHandler(Node* node, const LayoutLine& line, const std::string& name) {
        for (auto root = roots_.rbegin(); root != roots_.rend(); ++root) {
            auto* const resolver = dynamic_cast<HandlerResolver*>(*root);
            if (!resolver) continue;
            if (auto* const button = dynamic_cast<Button*>(node)) {
                if (ButtonHandler handler = resolver->onResolveButtonAction(*root, name))
                    return button->addHandler(std::move(handler), eventMask(line));
            } else if (auto* const item = dynamic_cast<MenuItem*>(node)) {
                if (MenuHandler handler = resolver->onResolveMenuAction(*root, name))
                    return item->setHandler(std::move(handler));
            }
        }
        report(line, "no class declares the handler " + name);
    }

    unsigned eventMask(const LayoutLine& line) {
        const std::string* const events = property(line, "events");
        if (!events) return unsigned(ButtonEvent::kUpInside);
        unsigned mask = 0;
        for (const std::string_view name : split(*events, ','))
            if (const auto event = lookUp(kEvents, name))
                mask = mask | *event;
            else
                report(line, "unknown event: " + std::string(name));
        return mask;
    }

    void giveTimelines(Node* root, const LayoutLine& line) {
        std::vector<Timeline> timelines;
        for (const LayoutLine& child : line.children)
            if (isTimeline(child)) {
                timelines.push_back(timeline(root, child));
                const std::string& name = timelines.back().name;
                if (name.empty()) report(child, "the timeline has no name");
                if (std::any_of(timelines.begin(), timelines.end() - 1, [&](const auto& t) { return t.name == name; }))
                    report(child, "duplicate timeline: " + name);
            }
        const auto player = Ref<TimelinePlayer>::adopt(new TimelinePlayer(root, std::move(timelines)));
        root->setUserObject(player.get());
    }

    Timeline timeline(Node* root, const LayoutLine& line) {
        Timeline result;
        if (line.words.size() > 1) result.name = line.words[1];
        for (const LayoutLine& row : line.children)
            if (auto built = track(root, row)) result.tracks.push_back(std::move(*built));
        for (const Track& built : result.tracks) result.length = std::max(result.length, built.keys.back().time);
        for (const auto& [name, value] : line.properties) {
            const auto length = name == "length" ? LayoutValue(value).number() : std::nullopt;
            if (name == "next")
                result.next = value;
            else if (length)
                result.length = *length;
            else
                report(line, "\"" + name + "=" + value + "\" is invalid for a timeline");
        }
        return result;
    }

    std::optional<Track> track(Node* root, const LayoutLine& line) {
        const std::string& name = line.words.front();
        const auto known = scopes_.back().find(name);
        Node* const node = name == "self" ? root : known == scopes_.back().end() ? nullptr : known->second.node;
        const auto property = line.words.size() > 1 ? lookUp(kTracks, line.words[1]) : std::nullopt;
        const bool fits = property != TrackProperty::kParticles || dynamic_cast<Particles*>(node);
        if (!node || !property || !fits || line.properties.empty()) {
            report(line, "expected: NODE PROPERTY seconds=value ...");
            return std::nullopt;
        }
        Track result{node, *property, {}};
        for (const auto& [time, value] : line.properties) {
            auto key = keyFrame(*property, value);
            const auto seconds = LayoutValue(time).number();
            if (!key || !seconds || *seconds < 0) {
                report(line, "invalid key frame: " + time + "=" + value);
                continue;
            }
            key->time = *seconds;
            result.keys.push_back(std::move(*key));
        }
        std::stable_sort(result.keys.begin(), result.keys.end(),
                         [](const KeyFrame& a, const KeyFrame& b) { return a.time < b.time; });
        return result.keys.empty() ? std::nullopt : std::optional(std::move(result));
    }

    static std::optional<KeyFrame> keyFrame(TrackProperty property, std::string value) {
        KeyFrame key;
        if (property == TrackProperty::kFrame) {
            key.picture = TextureCache::instance().frame(value);
            return key.picture ? std::optional(std::move(key)) : std::nullopt;
        }
        if (property == TrackProperty::kParticles) {
            const auto order = lookUp(kOrders, value);
            key.order = order.value_or(ParticleOrder::kStart);
            return order ? std::optional(std::move(key)) : std::nullopt;
        }
        if (const std::size_t comma = value.rfind(','); comma != std::string::npos)
            if (const auto easing = lookUp(kEasings, std::string_view(value).substr(comma + 1))) {
                key.easing = *easing;
                value.resize(comma);
            }
        const LayoutValue read(value);
        const auto take = [&](std::initializer_list<float> values) {
            std::copy(values.begin(), values.end(), key.values);
        };
        if (property == TrackProperty::kVisible) {
            if (!read.flag()) return std::nullopt;
            take({*read.flag() ? 1.0f : 0.0f});
        } else if (property == TrackProperty::kColor) {
            const auto color = read.color();
            if (!color) return std::nullopt;
            take({float(color->r), float(color->g), float(color->b)});
        } else if (const auto number = read.number(); number && property != TrackProperty::kPosition) {
            take({*number, *number});
        } else if (const auto point = read.point();
                   point && (property == TrackProperty::kPosition || property == TrackProperty::kScale)) {
            take({point->x, point->y});
        } else {
            return std::nullopt;
        }
        return key;
    }

    void report(const LayoutLine& line, const std::string& problem) {
        report(std::to_string(line.number) + ": " + problem);
    }
    void report(const std::string& problem) {
        writeSystemLog(LogLevel::kError, "layout", path_ + ".layout:" + problem);
    }

    Load& load_;
    const LoaderLibrary& library_;
    std::vector<Node*>& roots_;
    std::string path_;
    std::vector<Names> scopes_;  // for each enclosing root in this file, its named nodes
};

}  // namespace

Node* loadLayout(const std::string& path, const LoaderLibrary& library) {
    Load load{library};
    return Reader(load, path).read();
}

}  // namespace engine
