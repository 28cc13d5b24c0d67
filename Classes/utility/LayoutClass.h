// Registry of all classes that layout files can create. Tests use it to check that the layouts contain the members,
// handlers and timelines (animations) that the classes need. Release builds don't contain the registry. Each class is
// registered next to its code:
//   LAYOUT_CLASS(ListItemLayer, "requested", "friend");     a class and its timelines, as strings or arrays of strings
//   LAYOUT_CLASS(QuantityInputUi);                          a popup's view; default timelines: "enter" and "exit"
//   LAYOUT_CLASS_OF("enemy_popup_ui", EnemyPopupUi);        one of several classes with the same name. The first
//                                                           argument is the layout file that uses this class.
#pragma once
#include <string>
#include <type_traits>
#include <vector>

namespace engine {
class LoaderLibrary;
class Node;
}  // namespace engine

namespace qorv {

struct BindingTable;

struct LayoutClass {
    std::string name;  // class name in layout files; empty for classes without a binding table
    /// Name of the layout file that uses this class. Only set if several classes have the same `name`.
    std::string layout;
    std::vector<std::string> timelines;
    void (*registerClassOnly)(engine::LoaderLibrary& library) = nullptr;
    std::vector<const BindingTable*> (*tables)() = nullptr;  // binding tables of the class and its base classes
    /// Creates a widget of this class from its layout file. Null if the class has no layout file of its own.
    engine::Node* (*load)() = nullptr;
};

#ifdef NDEBUG

#define LAYOUT_CLASS_OF(...) static_assert(true)
#define LAYOUT_CLASS(...) static_assert(true)
inline void reportLayoutHandler(const engine::Node*, const std::string&) {}

#else

std::vector<LayoutClass>& layoutClasses();

/// Function that is called for each handler that a class provides to a layout. Only set by tests.
extern void (*layoutHandlerListener)(const engine::Node* owner, const std::string& name);
inline void reportLayoutHandler(const engine::Node* owner, const std::string& name) {
    if (layoutHandlerListener) layoutHandlerListener(owner, name);
}

/// Adds the binding tables of the class and of its base classes to `tables`.
template <class Class>
void appendTables(std::vector<const BindingTable*>& tables) {
    if constexpr (requires { Class::table(); }) {
        tables.push_back(&Class::table());
        appendTables<typename Class::BaseClass>(tables);
    }
}

/// Whether the class has its own binding table, so that layouts can set its members. False for classes that only give
/// an engine control a fixed touch priority.
template <class Class>
concept HasBindingTable = std::is_same_v<typename Class::Self, Class>;

inline void appendTimelines(std::vector<std::string>& timelines, const char* name) { timelines.emplace_back(name); }
template <std::size_t kCount>
void appendTimelines(std::vector<std::string>& timelines, const char* const (&names)[kCount]) {
    timelines.insert(timelines.end(), names, names + kCount);
}

template <class Class, class... Timelines>
bool addLayoutClass(const char* layout, const Timelines&... timelines) {
    LayoutClass layoutClass;
    layoutClass.layout = layout;
    (appendTimelines(layoutClass.timelines, timelines), ...);
    if constexpr (HasBindingTable<Class>) {
        layoutClass.name = Class::kClass;
        layoutClass.registerClassOnly = &Class::registerClassOnly;
        layoutClass.tables = [] {
            std::vector<const BindingTable*> tables;
            appendTables<Class>(tables);
            return tables;
        };
        if constexpr (requires { &Class::isPopupOpen; })
            if (layoutClass.timelines.empty()) layoutClass.timelines = {"enter", "exit"};
        if constexpr (requires { Class::kLayout; }) layoutClass.load = []() -> engine::Node* { return Class::load(); };
    } else {
        layoutClass.registerClassOnly = &Class::registerToNodeLoader;
    }
    layoutClasses().push_back(std::move(layoutClass));
    return true;
}

#define LAYOUT_CLASS_JOINED(a, b) a##b
#define LAYOUT_CLASS_NUMBERED(number, layout, Class, ...)                                     \
    [[maybe_unused]] static const bool LAYOUT_CLASS_JOINED(isLayoutClassRegistered, number) = \
        ::qorv::addLayoutClass<Class>(layout __VA_OPT__(, ) __VA_ARGS__)
#define LAYOUT_CLASS_OF(layout, ...) LAYOUT_CLASS_NUMBERED(__COUNTER__, layout, __VA_ARGS__)
#define LAYOUT_CLASS(...) LAYOUT_CLASS_OF("", __VA_ARGS__)

#endif

}  // namespace qorv
