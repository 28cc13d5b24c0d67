// Loader for layout files, which describe screens as trees of nodes with properties and animations. LAYOUTS.md explains
// the format.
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

/// Interface for widgets that keep pointers to nodes of their layout file. `onBindLayoutMember` stores the node in the
/// member with this name. If it returns false, the widget has no such member, and the next outer widget is tried.
class MemberBinder {
public:
    virtual bool onBindLayoutMember(Node* target, const std::string& name, Node* node) = 0;

protected:
    ~MemberBinder() = default;
};

/// Interface for widgets that provide handlers for the buttons and menu items of their layout file. If a widget returns
/// an empty function, the next outer widget is tried.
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

/// Registry of the node classes that a layout file can use. It maps each class name to a function that creates the
/// node. The engine's own classes are always included. The client creates a new library for each layout that it loads.
class LoaderLibrary {
public:
    using Create = std::function<Node*()>;

    LoaderLibrary();
    ~LoaderLibrary();
    /// Registers a client class. Does nothing if the name is already registered. To replace a class, for example with a
    /// variant that has another touch priority, register the variant first.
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

/// Loads the layout file `path` (without extension) from the search paths. Returns the autoreleased root node, with its
/// members and handlers connected. Returns null if the file is missing or invalid; only an invalid file is logged.
Node* loadLayout(const std::string& path, const LoaderLibrary& library);

}  // namespace engine
