// List of all classes that layouts create. Tests use it to check that the layouts contain the members, handlers and
// timelines that the classes need. Release builds don't contain the list. Each class is registered next to its code:
//   LAYOUT_CLASS(ListItemLayer, "requested", "friend");     a class and its timelines, which may also be an array
//   LAYOUT_CLASS(QuantityInputUi);                          the view of a popup, by default with "enter" and "exit"
//   LAYOUT_CLASS_OF("enemy_popup_ui", EnemyPopupUi);        one of several classes with the same name. The first
//                                                           argument is the end of the layout's path.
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
    std::string name;    // name in layouts; empty for a plain control without members
    std::string layout;  // end of the layout's path if other classes have the same name; otherwise empty
    std::vector<std::string> timelines;
    void (*registerClassOnly)(engine::LoaderLibrary& library) = nullptr;
    std::vector<const BindingTable*> (*tables)() = nullptr;  // binding tables of the class and its base classes
    engine::Node* (*load)() = nullptr;                       // loads the class with its own layout; null if it has none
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

/// Whether layouts can set members of the class. False for engine controls that only get a touch priority, because they
/// have no binding table of their own.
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
