#include "engine/Layout.h"

#include <algorithm>
#include <array>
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
    const auto numbers = parseNumbers(text_, 1);
    return numbers.empty() ? std::nullopt : std::optional(numbers[0]);
}

std::optional<int> LayoutValue::integer() const {
    // Layouts can specify touch priorities relative to the highest one, INT_MIN, as in "INT_MIN+15".
    constexpr std::string_view kPrefix = "INT_MIN+";
    if (text_ == "INT_MIN") return INT_MIN;
    if (!text_.starts_with(kPrefix)) return parseNumber<int>(text_);
    const auto addend = parseNumber<int>(std::string_view(text_).substr(kPrefix.size()));
    return addend && *addend >= 0 ? std::optional(INT_MIN + *addend) : std::nullopt;
}

std::optional<bool> LayoutValue::flag() const {
    if (text_ == "yes") return true;
    if (text_ == "no") return false;
    return std::nullopt;
}

std::optional<Point> LayoutValue::point() const {
    const auto numbers = parseNumbers(text_, 2);
    return numbers.empty() ? std::nullopt : std::optional(Point{numbers[0], numbers[1]});
}

std::optional<Size> LayoutValue::size() const {
    const auto numbers = parseNumbers(text_, 2, 'x');
    return numbers.empty() ? std::nullopt : std::optional(Size{numbers[0], numbers[1]});
}

std::optional<Rect> LayoutValue::rect() const {
    const std::size_t secondComma = text_.find(',', text_.find(',') + 1);
    if (secondComma == std::string::npos) return std::nullopt;
    const auto origin = LayoutValue(text_.substr(0, secondComma)).point();
    const auto size = LayoutValue(text_.substr(secondComma + 1)).size();
    return origin && size ? std::optional(Rect{*origin, *size}) : std::nullopt;
}

std::optional<Color> LayoutValue::color() const {
    if (text_.size() != 7 || text_[0] != '#') return std::nullopt;
    unsigned rgb = 0;
    const char* const textEnd = text_.data() + text_.size();
    const auto [parsedEnd, error] = std::from_chars(text_.data() + 1, textEnd, rgb, 16);
    if (error != std::errc() || parsedEnd != textEnd) return std::nullopt;
    return Color{std::uint8_t(rgb >> 16), std::uint8_t(rgb >> 8), std::uint8_t(rgb)};
}

// --- Node classes

struct LoaderLibrary::State {
    std::unordered_map<std::string, Create> clientClasses;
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

void LoaderLibrary::registerClass(std::string_view className, Create create) {
    state_->clientClasses.try_emplace(std::string(className), std::move(create));
}

bool LoaderLibrary::isClientClass(std::string_view className) const {
    return state_->clientClasses.contains(std::string(className));
}
bool LoaderLibrary::hasClass(std::string_view className) const {
    return isClientClass(className) || engineClasses().contains(className);
}

Node* LoaderLibrary::instantiate(std::string_view className) const {
    const auto clientClass = state_->clientClasses.find(std::string(className));
    if (clientClass != state_->clientClasses.end()) return clientClass->second();
    const auto engineClass = engineClasses().find(className);
    return engineClass == engineClasses().end() ? nullptr : engineClass->second();
}

// --- Loading

namespace {

constexpr std::string_view kFilePrefix = "file:";  // followed by the path of a nested layout
constexpr std::size_t kMaxNestedFiles = 16;
/// Maximum size of a layout in bytes, including nested files. Without a limit, a few files that each include another
/// file many times could create a huge number of nodes.
constexpr std::size_t kMaxLayoutBytes = 1 << 20;

constexpr std::pair<std::string_view, ButtonEvent> kButtonEvents[] = {
    {"down", ButtonEvent::kDown},          {"drag_in", ButtonEvent::kDragIn},       {"drag_out", ButtonEvent::kDragOut},
    {"up_inside", ButtonEvent::kUpInside}, {"up_outside", ButtonEvent::kUpOutside}, {"cancel", ButtonEvent::kCancel},
};
constexpr std::pair<std::string_view, TrackProperty> kTrackProperties[] = {
    {"visible", TrackProperty::kVisible},   {"position", TrackProperty::kPosition},   {"scale", TrackProperty::kScale},
    {"rotation", TrackProperty::kRotation}, {"opacity", TrackProperty::kOpacity},     {"color", TrackProperty::kColor},
    {"frame", TrackProperty::kFrame},       {"particles", TrackProperty::kParticles},
};
constexpr std::pair<std::string_view, ParticleCommand> kParticleCommands[] = {
    {"start", ParticleCommand::kStart}, {"stop", ParticleCommand::kStop}, {"burst", ParticleCommand::kBurst}};
constexpr std::pair<std::string_view, Easing> kEasings[] = {
    {"in", Easing::kIn}, {"out", Easing::kOut}, {"in_out", Easing::kInOut}, {"hold", Easing::kHold}};

template <class Table>
auto findByName(const Table& table, std::string_view name) -> std::optional<decltype(std::begin(table)->second)> {
    for (const auto& [key, value] : table)
        if (key == name) return value;
    return std::nullopt;
}

std::vector<std::string_view> split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (std::size_t begin = 0; begin <= text.size();) {
        const std::size_t end = std::min(text.find(separator, begin), text.size());
        parts.push_back(text.substr(begin, end - begin));
        begin = end + 1;
    }
    return parts;
}

/// State that the `Reader` of a layout file shares with the readers of all nested files.
struct LoadState {
    const LoaderLibrary& library;
    std::vector<std::string> enclosingFiles = {};  // the current file and those that contain it; the innermost is last
    /// Roots that contain the current node; the innermost is last. A root is a node that can have members, handlers and
    /// timelines (see LAYOUTS.md).
    std::vector<Node*> roots = {};
    std::size_t bytes = 0;  // total size of all files that have been read
};

/// Creates the nodes of one file. Each nested file has its own reader.
class Reader {
public:
    Reader(LoadState& state, std::string path)
        : state_(state), library_(state.library), roots_(state.roots), path_(std::move(path)) {}

    Node* read() {
        const auto text = Files::instance().read(path_ + ".layout");
        if (!text) return nullptr;
        state_.bytes += text->size();
        if (state_.bytes > kMaxLayoutBytes) {
            logError(/*lineNumber=*/1, "the layout is too large");
            return nullptr;
        }
        std::vector<std::string> problems;
        const std::vector<LayoutLine> lines = parseLayout(*text, problems);
        for (const std::string& problem : problems) logNumberedError(problem);
        if (lines.empty()) {
            logError(/*lineNumber=*/1, "the file contains no node");
            return nullptr;
        }
        for (std::size_t i = 1; i < lines.size(); ++i) logError(lines[i], "only one node may be at the left edge");
        state_.enclosingFiles.push_back(path_);
        Node* const node = createNode(lines.front(), /*isFileRoot=*/true);
        state_.enclosingFiles.pop_back();
        return node;
    }

private:
    /// Entry in a root's list of named nodes. A root is a node whose timelines can animate the named nodes inside it.
    struct NamedNode {
        Node* node;
        std::size_t distance;  // 1 if there is no other root between the root and `node`, 2 if there is one, ...
    };
    using NodesByName = std::unordered_map<std::string, NamedNode>;

    /// Creates a node with its children. Some nodes are roots, which can have members, handlers and timelines: the
    /// first node of a file, nodes of client classes, and nodes with timelines.
    Node* createNode(const LayoutLine& line, bool isFileRoot) {
        const std::string& className = line.words.front();
        const bool isNestedFile = className.starts_with(kFilePrefix);
        Node* const node = isNestedFile ? readNestedFile(line) : instantiate(line);
        if (!node) return nullptr;
        const bool hasTimelines = std::any_of(line.children.begin(), line.children.end(), isTimeline);
        const bool isRoot = !isNestedFile && (isFileRoot || hasTimelines || library_.isClientClass(className));

        for (const auto& [name, value] : line.properties)
            if (!isBindingProperty(name) && !node->setLayoutProperty(name, LayoutValue(value)))
                logError(line, "\"" + name + "=" + value + "\" is invalid for " + className);

        // If this file adds child nodes to the first node of a nested file, that node can store them in its members, so
        // it is a root here, too. Its timeline player has already been created by the reader of the nested file.
        if (isRoot || isNestedFile) roots_.push_back(node);
        if (isRoot) scopes_.emplace_back();
        addChildren(node, line, isNestedFile);
        if (isRoot) {
            createTimelinePlayer(node, line);  // after the children, because the timelines refer to them
            scopes_.pop_back();
        }
        if (isRoot || isNestedFile) roots_.pop_back();
        // Call this after removing `node` from `roots_`: a root's own `member` and `on` properties refer to an outer
        // root.
        bindToRoots(node, line);
        return node;
    }

    void addChildren(Node* node, const LayoutLine& line, bool isNestedFile) {
        for (const LayoutLine& child : line.children) {
            if (!isTimeline(child)) {
                if (Node* const childNode = createNode(child, /*isFileRoot=*/false)) node->addLayoutChild(childNode);
            } else if (isNestedFile) {
                logError(child, "define this timeline in " + nestedPath(line));
            }
        }
    }

    Node* instantiate(const LayoutLine& line) {
        const std::string& className = line.words.front();
        Node* const node = library_.instantiate(className);
        if (!node) logError(line, (library_.hasClass(className) ? "failed to create " : "unknown class ") + className);
        return node;
    }

    static std::string nestedPath(const LayoutLine& line) { return line.words.front().substr(kFilePrefix.size()); }

    Node* readNestedFile(const LayoutLine& line) {
        const std::string path = nestedPath(line);
        if (state_.bytes > kMaxLayoutBytes) return nullptr;  // the error has already been logged
        const std::vector<std::string>& enclosingFiles = state_.enclosingFiles;
        const bool containsItself =
            std::find(enclosingFiles.begin(), enclosingFiles.end(), path) != enclosingFiles.end();
        if (containsItself || enclosingFiles.size() >= kMaxNestedFiles) {
            logError(line, containsItself ? path + " contains itself" : "too many nested layouts");
            return nullptr;
        }
        Node* const node = Reader(state_, path).read();
        if (!node) logError(line, "layout not found: " + path);
        return node;
    }

    static bool isTimeline(const LayoutLine& line) { return line.words.front() == "timeline"; }
    /// Whether the property is applied by `bindToRoots`, not by `Node::setLayoutProperty`.
    static bool isBindingProperty(const std::string& name) {
        return name == "id" || name == "member" || name == "on" || name == "events";
    }
    static const std::string* findProperty(const LayoutLine& line, std::string_view name) {
        for (const auto& [propertyName, value] : line.properties)
            if (propertyName == name) return &value;
        return nullptr;
    }

    /// Connects the node to the roots that contain it (see `createNode`). The properties `id` and `member` name the
    /// node, so that timelines can animate it. `member` also stores it in a member variable of a root, and `on` makes a
    /// button call a function of a root.
    void bindToRoots(Node* node, const LayoutLine& line) {
        if (const std::string* const id = findProperty(line, "id")) addName(*id, node);
        if (const std::string* const member = findProperty(line, "member")) {
            addName(*member, node);
            bindMember(node, line, *member);
        }
        if (const std::string* const handler = findProperty(line, "on")) bindHandler(node, line, *handler);
    }

    void bindMember(Node* node, const LayoutLine& line, const std::string& name) {
        for (auto root = roots_.rbegin(); root != roots_.rend(); ++root) {
            auto* const binder = dynamic_cast<MemberBinder*>(*root);
            const bool isBound = binder && binder->onBindLayoutMember(*root, name, node);
            if (isBound) return;
        }
        logError(line, "no class declares the member " + name);
    }

    /// Registers the node's name for the timelines of all roots that contain the node. If a root contains several nodes
    /// with the same name, its timelines animate the one that is nested in the fewest other roots.
    void addName(const std::string& name, Node* node) {
        for (std::size_t i = 0; i < scopes_.size(); ++i) {
            const NamedNode namedNode{node, scopes_.size() - i};
            const auto [it, isNew] = scopes_[i].try_emplace(name, namedNode);
            if (!isNew && namedNode.distance < it->second.distance) it->second = namedNode;
        }
    }

    void bindHandler(Node* node, const LayoutLine& line, const std::string& name) {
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
        logError(line, "no class declares the handler " + name);
    }

    unsigned eventMask(const LayoutLine& line) {
        const std::string* const events = findProperty(line, "events");
        if (!events) return unsigned(ButtonEvent::kUpInside);
        unsigned mask = 0;
        for (const std::string_view name : split(*events, ','))
            if (const auto event = findByName(kButtonEvents, name))
                mask = mask | *event;
            else
                logError(line, "unknown event: " + std::string(name));
        return mask;
    }

    void createTimelinePlayer(Node* root, const LayoutLine& line) {
        std::vector<Timeline> timelines;
        for (const LayoutLine& child : line.children) {
            if (!isTimeline(child)) continue;
            Timeline newTimeline = parseTimeline(root, child);
            const bool isDuplicate = std::any_of(timelines.begin(), timelines.end(), [&](const Timeline& timeline) {
                return timeline.name == newTimeline.name;
            });
            if (newTimeline.name.empty()) logError(child, "the timeline has no name");
            if (isDuplicate) logError(child, "duplicate timeline: " + newTimeline.name);
            timelines.push_back(std::move(newTimeline));
        }
        const auto player = Ref<TimelinePlayer>::adopt(new TimelinePlayer(root, std::move(timelines)));
        root->setUserObject(player.get());
    }

    Timeline parseTimeline(Node* root, const LayoutLine& line) {
        Timeline timeline;
        if (line.words.size() > 1) timeline.name = line.words[1];
        for (const LayoutLine& child : line.children)
            if (auto track = parseTrack(root, child)) timeline.tracks.push_back(std::move(*track));
        for (const Track& track : timeline.tracks)
            timeline.length = std::max(timeline.length, track.keyFrames.back().time);
        for (const auto& [name, value] : line.properties) {
            const auto length = name == "length" ? LayoutValue(value).number() : std::nullopt;
            if (name == "next")
                timeline.nextTimeline = value;
            else if (length)
                timeline.length = *length;
            else
                logError(line, "\"" + name + "=" + value + "\" is invalid for a timeline");
        }
        return timeline;
    }

    /// Returns the node that a timeline of `root` refers to by this name, or null if there is none.
    Node* findNamedNode(Node* root, const std::string& name) const {
        if (name == "self") return root;
        const auto it = scopes_.back().find(name);
        return it == scopes_.back().end() ? nullptr : it->second.node;
    }

    std::optional<Track> parseTrack(Node* root, const LayoutLine& line) {
        Node* const node = findNamedNode(root, line.words.front());
        const auto property = line.words.size() > 1 ? findByName(kTrackProperties, line.words[1]) : std::nullopt;
        const bool hasProperty = property != TrackProperty::kParticles || dynamic_cast<Particles*>(node);
        if (!node || !property || !hasProperty || line.properties.empty()) {
            logError(line, "expected: NODE PROPERTY seconds=value ...");
            return std::nullopt;
        }
        Track track{node, *property, {}};
        for (const auto& [time, value] : line.properties) {
            auto keyFrame = parseKeyFrame(*property, value);
            const auto seconds = LayoutValue(time).number();
            if (!keyFrame || !seconds || *seconds < 0) {
                logError(line, "invalid key frame: " + time + "=" + value);
                continue;
            }
            keyFrame->time = *seconds;
            track.keyFrames.push_back(std::move(*keyFrame));
        }
        std::stable_sort(track.keyFrames.begin(), track.keyFrames.end(),
                         [](const KeyFrame& a, const KeyFrame& b) { return a.time < b.time; });
        return track.keyFrames.empty() ? std::nullopt : std::optional(std::move(track));
    }

    /// Parses the value of a key frame, such as "1.1,out". The caller sets the time of the key frame.
    static std::optional<KeyFrame> parseKeyFrame(TrackProperty property, std::string value) {
        KeyFrame keyFrame;
        if (property == TrackProperty::kFrame) {
            keyFrame.spriteFrame = TextureCache::instance().frame(value);
            return keyFrame.spriteFrame ? std::optional(std::move(keyFrame)) : std::nullopt;
        }
        if (property == TrackProperty::kParticles) {
            const auto command = findByName(kParticleCommands, value);
            if (!command) return std::nullopt;
            keyFrame.particleCommand = *command;
            return keyFrame;
        }
        if (const std::size_t comma = value.rfind(','); comma != std::string::npos)
            if (const auto easing = findByName(kEasings, std::string_view(value).substr(comma + 1))) {
                keyFrame.easing = *easing;
                value.resize(comma);
            }
        const auto numbers = parseTrackValue(property, LayoutValue(value));
        if (!numbers) return std::nullopt;
        std::copy(numbers->begin(), numbers->end(), keyFrame.values);
        return keyFrame;
    }

    /// Converts a value to the numbers that a key frame stores for this property.
    static std::optional<std::array<float, 3>> parseTrackValue(TrackProperty property, const LayoutValue& value) {
        using Numbers = std::array<float, 3>;
        if (property == TrackProperty::kVisible) {
            const auto isVisible = value.flag();
            return isVisible ? std::optional(Numbers{*isVisible ? 1.0f : 0.0f}) : std::nullopt;
        }
        if (property == TrackProperty::kColor) {
            const auto color = value.color();
            return color ? std::optional(Numbers{float(color->r), float(color->g), float(color->b)}) : std::nullopt;
        }
        const bool canBePoint = property == TrackProperty::kPosition || property == TrackProperty::kScale;
        const bool canBeNumber = property != TrackProperty::kPosition;
        const auto number = value.number();
        if (canBeNumber && number) return Numbers{*number, *number};  // a single scale applies to both axes
        const auto point = value.point();
        if (canBePoint && point) return Numbers{point->x, point->y};
        return std::nullopt;
    }

    void logError(const LayoutLine& line, const std::string& problem) { logError(line.number, problem); }
    void logError(int lineNumber, const std::string& problem) {
        logNumberedError(std::to_string(lineNumber) + ": " + problem);
    }
    /// `problem` begins with the line number.
    void logNumberedError(const std::string& problem) {
        writeSystemLog(LogLevel::kError, "layout", path_ + ".layout:" + problem);
    }

    LoadState& state_;
    const LoaderLibrary& library_;
    std::vector<Node*>& roots_;
    std::string path_;
    /// Lists of named nodes: one for each root in this file that contains the current node. The innermost root is last.
    std::vector<NodesByName> scopes_;
};

}  // namespace

Node* loadLayout(const std::string& path, const LoaderLibrary& library) {
    LoadState state{library};
    return Reader(state, path).read();
}

}  // namespace engine
