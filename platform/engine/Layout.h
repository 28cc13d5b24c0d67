// Loader for layout files, which describe trees of nodes with class names, members, handlers and timelines. LAYOUTS.md
// explains the format.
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

/// Interface for layout roots that store nodes of the layout in their members. `onBindLayoutMember` returns true if the
/// root has stored the node. Otherwise, the next enclosing root is tried.
class MemberBinder {
public:
    virtual bool onBindLayoutMember(Node* target, const std::string& name, Node* node) = 0;

protected:
    ~MemberBinder() = default;
};

/// Interface for layout roots that provide handlers for buttons and menu items. If a root returns an empty function,
/// the next enclosing root is tried.
class HandlerResolver {
public:
    virtual ButtonHandler onResolveButtonAction(Node* target, const std::string& name) = 0;
    virtual MenuHandler onResolveMenuAction(Node* target, const std::string& name) = 0;

protected:
    ~HandlerResolver() = default;
};

/// Value of a property in a layout file. Each conversion returns `nullopt` if the text doesn't have the required
/// format.
class LayoutValue {
public:
    explicit LayoutValue(std::string text) : text_(std::move(text)) {}
    const std::string& text() const { return text_; }
    std::optional<float> number() const;
    std::optional<int> integer() const;  // format: 15 or INT_MIN+15
    std::optional<bool> flag() const;    // format: yes or no
    std::optional<Point> point() const;  // format: 12,34
    std::optional<Size> size() const;    // format: 480x320
    std::optional<Rect> rect() const;    // format: 12,34,480x320
    std::optional<Color> color() const;  // format: #ffcc00

private:
    std::string text_;
};

/// Maps the class names used in layout files to functions that create the nodes. The engine's own classes are always
/// included. The client creates a new library for each layout that it loads.
class LoaderLibrary {
public:
    using Create = std::function<Node*()>;

    LoaderLibrary();
    ~LoaderLibrary();
    /// Registers a client class. If the name is already registered, the existing function is kept. A caller can
    /// therefore override a class, for example with other touch priorities, by registering its own function first.
    void registerClass(std::string_view className, Create create);
    /// Creates a node. Returns null if the class is unknown or the node can't be created.
    Node* instantiate(std::string_view className) const;
    bool hasClass(std::string_view className) const;
    /// Whether the client has registered this class. False for the engine's own classes.
    bool isClientClass(std::string_view className) const;

private:
    struct State;
    std::unique_ptr<State> state_;
};

/// Loads the layout `path` (without extension) from the search paths. Returns an autoreleased root node whose members
/// are bound. Returns null if the file is missing or invalid; only an invalid file is logged.
Node* loadLayout(const std::string& path, const LoaderLibrary& library);

}  // namespace engine
