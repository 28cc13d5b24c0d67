// Binds layout files to classes. Each class has a binding table that lists the members set by the layout, the functions
// called by the layout's buttons, and the classes of other widgets in the layout. The layout loader uses these tables
// to create and connect the nodes.
#pragma once
#include <cstring>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/Button.h"
#include "engine/Layout.h"
#include "engine/Node.h"
#include "engine/Timeline.h"
#include "utility/LayoutClass.h"
#include "utility/Nodes.h"

namespace qorv {

/// Type-erased pointer to a member variable or member function. The function pointers stored next to it in the binding
/// table convert it back to its actual type.
class ErasedPointer {
public:
    template <class Pointer>
    explicit ErasedPointer(Pointer pointer) {
        static_assert(sizeof pointer <= sizeof bytes_ && std::is_trivially_copyable_v<Pointer>);
        std::memcpy(bytes_, &pointer, sizeof pointer);
    }
    template <class Pointer>
    Pointer as() const {
        Pointer pointer;
        std::memcpy(&pointer, bytes_, sizeof pointer);
        return pointer;
    }

private:
    unsigned char bytes_[2 * sizeof(void*)] = {};
};

/// Maps the names in a layout file to the members and functions of a class. Also lists the classes of the other widgets
/// in the layout. Type-erased and filled with plain values, to keep the template code small and fast to compile.
struct BindingTable {
    struct Member {
        const char* name;
        ErasedPointer pointer;
        /// Sets the member to `node`. Returns false if the node has the wrong type.
        bool (*assign)(const Member& row, engine::Node* owner, engine::Node* node);
        /// If the member is null, creates a node for it and returns true. This function pointer is null for optional
        /// members.
        bool (*createIfMissing)(const Member& row, engine::Node* owner);
    };
    struct Handler {
        const char* name;
        ErasedPointer pointer;
        void (*call)(const Handler& row, engine::Node* owner, engine::ButtonEvent event);
        int code = 0;
        bool playsClickSound = true;  // whether to play the click sound before the call
    };
    /// Class of another widget in the layout.
    struct WidgetClass {
        void (*registerClass)(engine::LoaderLibrary& library);
        /// Like `registerClass`, but also registers the widget classes that the widget's own layout uses. Null for
        /// classes without a binding table.
        void (*registerWithWidgets)(engine::LoaderLibrary& library);
    };
    std::vector<Member> members;
    std::vector<Handler> handlers;
    std::vector<WidgetClass> widgetClasses;

    void add(const Member& row);
    void add(const Handler& row);
    void add(const WidgetClass& row);
    /// Registers the widget classes of this table first, and then those that the widgets themselves use. The library
    /// uses the first registration of a name, so a view can override the classes that its widgets register.
    void registerWidgetClasses(engine::LoaderLibrary& library) const;

    /// Sets the member `name` to `node`. Returns false if the table doesn't contain the name. If the node has the wrong
    /// type, logs the error and returns true.
    bool bindMember(engine::Node* owner, const std::string& name, engine::Node* node,
                    const char* callingFunction) const;
    /// For each required member that the layout doesn't contain, logs an error and creates an empty node. The new nodes
    /// are not added to the scene.
    void createMissingMembers(engine::Node* owner, const char* callingFunction) const;
    engine::ButtonHandler buttonHandler(engine::Node* owner, const std::string& name) const;
    engine::MenuHandler menuHandler(engine::Node* owner, const std::string& name) const;
};

class WidgetWithBindingTable {
public:
    virtual void createMissingMembers() = 0;

protected:
    ~WidgetWithBindingTable() = default;
};

/// Creates empty nodes for all required members that a newly loaded layout doesn't contain, so that the client works
/// even if the layout is incomplete.
void createMissingMembers(engine::Node* root);

/// Fills the binding table of class `Self`.
template <class Self>
class Binding {
public:
    struct Member {
        template <class T, class Owner>  // `Owner` is Self or one of its base classes
        Member(const char* name, Owned<T> Owner::*member)
            : row{name, ErasedPointer(member), &assign<T, Owner>, &createIfMissing<T, Owner>} {}
        BindingTable::Member row;
    };
    struct Handler {
        template <class Owner>
        Handler(const char* name, void (Owner::*method)()) : row{name, ErasedPointer(method), &call<Owner>} {}
        template <class Owner>
        Handler(const char* name, void (Owner::*method)(engine::ButtonEvent))
            : row{name, ErasedPointer(method), &callWithEvent<Owner>} {}
        BindingTable::Handler row;
    };

    explicit Binding(BindingTable& table) : table_(table) {}

    Binding& members(std::initializer_list<Member> members) {
        for (const Member& member : members) table_.add(member.row);
        return *this;
    }
    /// Adds members that the layout may omit. Omitted members are null.
    Binding& optionalMembers(std::initializer_list<Member> members) {
        for (Member member : members) {
            member.row.createIfMissing = nullptr;
            table_.add(member.row);
        }
        return *this;
    }
    /// Adds functions that are called by buttons and menu items. Each call plays the click sound first, unless the
    /// function was added with `handlersWithoutSound`.
    Binding& handlers(std::initializer_list<Handler> handlers) { return addHandlers(handlers, true); }
    Binding& handlersWithoutSound(std::initializer_list<Handler> handlers) { return addHandlers(handlers, false); }
    /// Adds handlers for several buttons. They all call `target`, a method or a callback member of the class, with the
    /// code of the tapped button.
    template <class Target>
    Binding& buttonHandlers(Target target, std::initializer_list<std::pair<const char*, int>> codes) {
        return addButtonHandlers(target, codes, true);
    }
    template <class Target>
    Binding& buttonHandlersWithoutSound(Target target, std::initializer_list<std::pair<const char*, int>> codes) {
        return addButtonHandlers(target, codes, false);
    }
    /// Adds the classes of other widgets in the layout.
    template <class... Classes>
    Binding& widgetClasses() {
        (addWidgetClass<Classes>(), ...);
        return *this;
    }

private:
    template <class T, class Owner>
    static Owned<T>& memberOf(engine::Node* owner, const BindingTable::Member& row) {
        return static_cast<Self*>(owner)->*row.pointer.template as<Owned<T> Owner::*>();
    }
    template <class T, class Owner>
    static bool assign(const BindingTable::Member& row, engine::Node* owner, engine::Node* node) {
        Owned<T>& member = memberOf<T, Owner>(owner, row);
        member = uniqued_from_object(dynamic_cast<T*>(node));
        return member != nullptr;
    }
    template <class T, class Owner>
    static bool createIfMissing(const BindingTable::Member& row, engine::Node* owner) {
        Owned<T>& member = memberOf<T, Owner>(owner, row);
        if (member) return false;
        member = uniqued_from_object(T::create());
        if (member) createMissingMembers(member.get());
        return true;
    }
    template <class Owner>
    static void call(const BindingTable::Handler& row, engine::Node* owner, engine::ButtonEvent) {
        (static_cast<Self*>(owner)->*row.pointer.template as<void (Owner::*)()>())();
    }
    template <class Owner>
    static void callWithEvent(const BindingTable::Handler& row, engine::Node* owner, engine::ButtonEvent event) {
        (static_cast<Self*>(owner)->*row.pointer.template as<void (Owner::*)(engine::ButtonEvent)>())(event);
    }
    template <class Target>
    static void callWithCode(const BindingTable::Handler& row, engine::Node* owner, engine::ButtonEvent) {
        Self& self = *static_cast<Self*>(owner);
        const auto target = row.pointer.template as<Target>();
        if constexpr (std::is_member_function_pointer_v<Target>)
            (self.*target)(row.code);
        else
            safeCallFunction(self.*target, row.code);
    }
    template <class Class>
    void addWidgetClass() {
        if constexpr (requires { &Class::registerClassOnly; })
            table_.add(BindingTable::WidgetClass{&Class::registerClassOnly, &Class::registerToNodeLoader});
        else
            table_.add(BindingTable::WidgetClass{&Class::registerToNodeLoader, nullptr});
    }
    Binding& addHandlers(std::initializer_list<Handler> handlers, bool playsClickSound) {
        for (Handler handler : handlers) {
            handler.row.playsClickSound = playsClickSound;
            table_.add(handler.row);
        }
        return *this;
    }
    template <class Target>
    Binding& addButtonHandlers(Target target, std::initializer_list<std::pair<const char*, int>> codes,
                               bool playsClickSound) {
        for (const auto& [name, code] : codes)
            table_.add(
                BindingTable::Handler{name, ErasedPointer(target), &callWithCode<Target>, code, playsClickSound});
        return *this;
    }
    BindingTable& table_;
};

/// Table row for a member whose name in the layout is the same as in the code:
///     binding.members({LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(icon_)});
/// The class must define `Self`.
#define LAYOUT_MEMBER(member) \
    { #member, &Self::member }

/// Loads the layout at the path `pathFormat`, in which "%s" is replaced with the language. Calls `registerClasses` with
/// the loader library first. Returns null and logs the path if the layout can't be loaded.
engine::Node* loadLayoutRoot(const char* pathFormat,
                             const std::function<void(engine::LoaderLibrary&)>& registerClasses);

/// Returns the timeline player of the node's layout, or null if the layout has no timelines.
engine::TimelinePlayer* timelinePlayerOf(const engine::Node* root);
/// Plays a timeline (animation) of the node's layout. Does nothing if the layout has no timelines. `onEnd` is called at
/// the end of the timeline, unless another timeline replaces it or the node is removed first.
void playTimelineOf(engine::Node* root, std::string_view name, std::function<void()> onEnd = {});
/// Sets the delegate that is called when a timeline ends. Null removes the delegate. Does nothing if the layout has no
/// timelines.
void setTimelineDelegate(engine::Node* root, engine::TimelineDelegate* delegate);

namespace layout_details {
template <class Base, class Interface>
struct EmptyClass {};
/// `Interface`, or an empty class if `Base` already inherits the interface.
template <class Base, class Interface>
using AddInterface = std::conditional_t<std::is_base_of_v<Interface, Base>, EmptyClass<Base, Interface>, Interface>;
}  // namespace layout_details

/// Base class for all widgets that layouts create. `SelfClass` is the derived class. It defines its name in layouts as
/// `kClass`, fills its binding table in `static void bind(Binding<Self>&)`, and, if it has its own layout, defines the
/// layout's path as `kLayout`. To extend another widget, pass that widget as `Base`.
template <class SelfClass, class Base = engine::Node>
class LayoutWidget : public Base,
                     public layout_details::AddInterface<Base, engine::MemberBinder>,
                     public layout_details::AddInterface<Base, engine::HandlerResolver>,
                     public layout_details::AddInterface<Base, WidgetWithBindingTable> {
public:
    using Self = SelfClass;
    using BaseClass = Base;

    static Self* create() { return createNode<Self>(); }

    static void registerToNodeLoader(engine::LoaderLibrary& library) {
        registerClassOnly(library);
        table().registerWidgetClasses(library);
        if constexpr (kBaseIsWidget) Base::table().registerWidgetClasses(library);
    }
    /// Registers only this class, without the classes of the widgets in its layout.
    static void registerClassOnly(engine::LoaderLibrary& library) {
        library.registerClass(
            Self::kClass, +[]() -> engine::Node* { return Self::create(); });
    }

    /// Loads the widget from its layout, then calls `onLayoutLoaded`. Returns null and logs the path if the layout
    /// can't be loaded.
    static Self* load(const char* pathFormat = Self::kLayout) {
        auto* const self = dynamic_cast<Self*>(loadLayoutRoot(pathFormat, &Self::registerToNodeLoader));
        if (self) self->onLayoutLoaded();
        return self;
    }

    /// Called when the layout has been loaded and all members are set. Widgets redefine it if they need further
    /// initialization.
    void onLayoutLoaded() {}
    static void bind(Binding<Self>&) {}

    bool onBindLayoutMember(engine::Node* target, const std::string& name, engine::Node* node) override {
        if (target != this) return false;
        if (table().bindMember(this, name, node, __PRETTY_FUNCTION__)) return true;
        if constexpr (kBaseIsWidget) return Base::onBindLayoutMember(target, name, node);
        return false;
    }
    void createMissingMembers() override {
        table().createMissingMembers(this, __PRETTY_FUNCTION__);
        if constexpr (kBaseIsWidget) Base::createMissingMembers();
    }
    engine::ButtonHandler onResolveButtonAction(engine::Node* target, const std::string& name) override {
        if (target != this) return {};
        if (auto handler = table().buttonHandler(this, name)) return handler;
        if constexpr (kBaseIsWidget) return Base::onResolveButtonAction(target, name);
        return {};
    }
    engine::MenuHandler onResolveMenuAction(engine::Node* target, const std::string& name) override {
        if (target != this) return {};
        if (auto handler = table().menuHandler(this, name)) return handler;
        if constexpr (kBaseIsWidget) return Base::onResolveMenuAction(target, name);
        return {};
    }

    void onExit() override {
        Base::onExit();
        setTimelineDelegate(nullptr);
    }

    static const BindingTable& table() {
        static const BindingTable bindingTable = [] {
            BindingTable newTable;
            Binding<Self> binding(newTable);
            Self::bind(binding);
            return newTable;
        }();
        return bindingTable;
    }

protected:
    /// Plays a timeline. `onEnd` is called at its end, unless another timeline replaces it or this widget is removed
    /// first.
    void playTimeline(std::string_view timeline, std::function<void()> onEnd = {}) {
        playTimelineOf(this, timeline, onEnd ? engine::bindWeak(this, std::move(onEnd)) : std::move(onEnd));
    }
    /// Sets the delegate that is called when a timeline ends. Must be called in `onEnter` or later, because `onExit`
    /// removes the delegate.
    void setTimelineDelegate(engine::TimelineDelegate* delegate) { qorv::setTimelineDelegate(this, delegate); }

private:
    static constexpr bool kBaseIsWidget = std::is_base_of_v<engine::MemberBinder, Base>;
};

/// Logs that a widget couldn't be initialized because it is null.
void logMissingWidget(const char* callingFunction);

/// Calls `onLayoutLoaded` on a widget inside another widget's layout. Needed because `load` only calls it on the
/// outermost widget. Logs an error if `widget` is null.
template <class Widget, class... Args>
void initWidget(const Owned<Widget>& widget, Args&&... args) {
    if (widget)
        widget->onLayoutLoaded(std::forward<Args>(args)...);
    else
        logMissingWidget(__PRETTY_FUNCTION__);
}

/// The value that a widget currently displays, used to skip redundant updates. The initial value should be one that is
/// never displayed, so that the first call to `setIfDifferent` always returns true.
template <class T>
class DisplayedValue {
public:
    explicit DisplayedValue(T initialValue) : value_(initialValue) {}
    /// Sets the value. Returns whether it has changed.
    bool setIfDifferent(T newValue) {
        const T oldValue = std::exchange(value_, newValue);
        return oldValue != newValue;
    }
    T get() const { return value_; }

private:
    T value_;
};

}  // namespace qorv
