// Layout files: a tree of nodes with class names, members, handlers and timelines. LAYOUTS.md tells the format.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/Geometry.h"
#include "engine/Object.h"

namespace engine {

class Node;
enum class ButtonEvent : unsigned;

using ButtonHandler = std::function<void(Node* sender, ButtonEvent event)>;
using MenuHandler = std::function<void(Node* sender)>;

/// Implemented by a layout root that wants its members. True: taken, and no root further out is asked.
class MemberBinder {
public:
    virtual bool onBindLayoutMember(Node* target, const std::string& name, Node* node) = 0;

protected:
    ~MemberBinder() = default;
};

/// Implemented by a layout root that has handlers. An empty function: not its own; the next root further out is asked.
class HandlerResolver {
public:
    virtual ButtonHandler onResolveButtonAction(Node* target, const std::string& name) = 0;
    virtual MenuHandler onResolveMenuAction(Node* target, const std::string& name) = 0;

protected:
    ~HandlerResolver() = default;
};

/// One value of a layout file, with the readings that a property may want. Each is empty when the text is no such
/// thing.
class LayoutValue {
public:
    explicit LayoutValue(std::string text) : text_(std::move(text)) {}
    const std::string& text() const { return text_; }
    std::optional<float> number() const;
    std::optional<int> integer() const;  // also INT_MIN+15
    std::optional<bool> flag() const;    // yes, no
    std::optional<Point> point() const;  // 12,34
    std::optional<Size> size() const;    // 480x320
    std::optional<Rect> rect() const;    // 12,34,480x320
    std::optional<Color> color() const;  // #ffcc00

private:
    std::string text_;
};

/// Class names and what makes their nodes. New for each load, it knows the engine's own classes.
class LoaderLibrary {
public:
    using Create = std::function<Node*()>;

    LoaderLibrary();
    ~LoaderLibrary();
    /// The first loader under a name wins: the client reads one file with different priorities or root classes.
    void add(std::string_view className, Create create);
    /// Null for an unknown name, and when the class's own creation failed.
    Node* make(std::string_view className) const;
    bool knows(std::string_view className) const;
    /// Registered by the client, not the engine's own.
    bool isClient(std::string_view className) const;

private:
    struct State;
    std::unique_ptr<State> state_;
};

/// Reads the layout of that name (a path without extension) through the search paths. Null for a missing file, quietly,
/// and for a broken one, with its place reported. The root comes autoreleased, its members bound.
Node* loadLayout(const std::string& path, const LoaderLibrary& library);

}  // namespace engine
