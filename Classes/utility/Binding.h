// Binds layouts to classes. Each class has a binding table that lists the members set by the layout, the functions
// called by the layout's buttons, and the classes of other widgets in the layout. The layout loader uses this table to
// create the nodes.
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

/// Type-erased pointer to a member variable or member function. The function pointers in the same table row convert it
/// back to its actual type.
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

/// Binding table of a class. It doesn't depend on the type of the class, and its rows are plain values. This keeps the
/// template code small and fast to compile.
struct LayoutTable {
    struct Member {
        const char* name;
        ErasedPointer pointer;
        /// Sets the member to `node`. Returns false if the node has the wrong type.
        bool (*take)(const Member& row, engine::Node* owner, engine::Node* node);
        /// If the member is still null, creates a node for it and returns true. This pointer is null for optional
        /// members.
        bool (*replaceMissing)(const Member& row, engine::Node* owner);
    };
    struct Handler {
        const char* name;
        ErasedPointer pointer;
        void (*call)(const Handler& row, engine::Node* owner, engine::ButtonEvent event);
        int code = 0;
        bool clicks = true;  // whether to play the click sound before the call
    };
    struct Embedded {
        void (*addName)(engine::LoaderLibrary& library);
        void (*addAll)(engine::LoaderLibrary& library);  // also registers the classes that this class embeds
    };
    std::vector<Member> members;
    std::vector<Handler> handlers;
    std::vector<Embedded> embedded;

    void add(const Member& row);
    void add(const Handler& row);
    void add(const Embedded& row);
    /// Registers the names of all embedded classes first, and then the classes that these embed. The library uses the
    /// first registration of a name, so a view can override the classes that its widgets register.
    void registerEmbedded(engine::LoaderLibrary& library) const;

    /// Sets the member `name` to `node`. Returns false if the table doesn't contain the name. If the node has the wrong
    /// type, logs the error and returns true.
    bool bindMember(engine::Node* owner, const std::string& name, engine::Node* node, const char* function) const;
    /// For each required member that the layout doesn't contain, logs an error and creates an empty node. The new nodes
    /// are not added to the scene.
    void replaceMissingMembers(engine::Node* owner, const char* function) const;
    engine::ButtonHandler buttonHandler(engine::Node* owner, const std::string& name) const;
    engine::MenuHandler menuHandler(engine::Node* owner, const std::string& name) const;
};

/// Interface for classes with a binding table.
class LayoutBound {
public:
    virtual void replaceMissingMembers() = 0;

protected:
    ~LayoutBound() = default;
};

/// Replaces the missing members of all nodes in a newly loaded layout, so that the client works even if the layout is
/// incomplete.
void replaceMissingMembers(engine::Node* root);

/// Fills the binding table of class `Self`.
template <class Self>
class Binding {
public:
    struct Member {
        template <class T, class Owner>  // `Owner` is Self or one of its base classes
        Member(const char* name, Owned<T> Owner::*member)
            : row{name, ErasedPointer(member), &take<T, Owner>, &replaceMissing<T, Owner>} {}
        LayoutTable::Member row;
    };
    struct Handler {
        template <class Owner>
        Handler(const char* name, void (Owner::*method)()) : row{name, ErasedPointer(method), &call<Owner>} {}
        template <class Owner>
        Handler(const char* name, void (Owner::*method)(engine::ButtonEvent))
            : row{name, ErasedPointer(method), &callWithEvent<Owner>} {}
        LayoutTable::Handler row;
    };

    explicit Binding(LayoutTable& table) : table_(table) {}

    Binding& members(std::initializer_list<Member> members) {
        for (const Member& member : members) table_.add(member.row);
        return *this;
    }
    /// Adds members that the layout may omit. Omitted members are null.
    Binding& optionalMembers(std::initializer_list<Member> members) {
        for (Member member : members) {
            member.row.replaceMissing = nullptr;
            table_.add(member.row);
        }
        return *this;
    }
    /// Adds functions that buttons and menu items call, after playing the click sound.
    Binding& handlers(std::initializer_list<Handler> handlers) { return add(handlers, true); }
    Binding& silentHandlers(std::initializer_list<Handler> handlers) { return add(handlers, false); }
    /// Adds handlers that call the same method or callback of the class with different codes.
    template <class Target>
    Binding& codes(Target target, std::initializer_list<std::pair<const char*, int>> codes, bool clicks = true) {
        for (const auto& [name, code] : codes)
            table_.add(LayoutTable::Handler{name, ErasedPointer(target), &callWithCode<Target>, code, clicks});
        return *this;
    }
    /// Adds the classes of other widgets in the layout.
    template <class... Classes>
    Binding& embeds() {
        (embed<Classes>(), ...);
        return *this;
    }

private:
    template <class T, class Owner>
    static bool take(const LayoutTable::Member& row, engine::Node* owner, engine::Node* node) {
        Owned<T>& holder = static_cast<Self*>(owner)->*row.pointer.template as<Owned<T> Owner::*>();
        holder = uniqued_from_object(dynamic_cast<T*>(node));
        return holder != nullptr;
    }
    template <class T, class Owner>
    static bool replaceMissing(const LayoutTable::Member& row, engine::Node* owner) {
        Owned<T>& holder = static_cast<Self*>(owner)->*row.pointer.template as<Owned<T> Owner::*>();
        if (holder) return false;
        holder = uniqued_from_object(T::create());
        if (holder) replaceMissingMembers(holder.get());
        return true;
    }
    template <class Owner>
    static void call(const LayoutTable::Handler& row, engine::Node* owner, engine::ButtonEvent) {
        (static_cast<Self*>(owner)->*row.pointer.template as<void (Owner::*)()>())();
    }
    template <class Owner>
    static void callWithEvent(const LayoutTable::Handler& row, engine::Node* owner, engine::ButtonEvent event) {
        (static_cast<Self*>(owner)->*row.pointer.template as<void (Owner::*)(engine::ButtonEvent)>())(event);
    }
    template <class Target>
    static void callWithCode(const LayoutTable::Handler& row, engine::Node* owner, engine::ButtonEvent) {
        Self& self = *static_cast<Self*>(owner);
        const auto target = row.pointer.template as<Target>();
        if constexpr (std::is_member_function_pointer_v<Target>)
            (self.*target)(row.code);
        else
            safeCallFunction(self.*target, row.code);
    }
    template <class Class>
    void embed() {
        if constexpr (requires { &Class::registerName; })
            table_.add(LayoutTable::Embedded{&Class::registerName, &Class::registerToNodeLoader});
        else
            table_.add(LayoutTable::Embedded{&Class::registerToNodeLoader, nullptr});
    }
    Binding& add(std::initializer_list<Handler> handlers, bool clicks) {
        for (Handler handler : handlers) {
            handler.row.clicks = clicks;
            table_.add(handler.row);
        }
        return *this;
    }
    LayoutTable& table_;
};

/// Table row for a member whose name in the layout is the same as in the code: `b.members({BOUND(nameLabel_),
/// BOUND(icon_)})`. The class must define `Self`.
#define BOUND(member) \
    { #member, &Self::member }

/// Loads the layout at the path `format`, in which "%s" is replaced with the language. Calls `registration` with the
/// loader library first. Returns null and logs the path if the layout can't be loaded.
engine::Node* loadLayoutRoot(const char* format, const std::function<void(engine::LoaderLibrary&)>& registration);

/// Returns the timeline player of the node's layout, or null if the layout has no timelines.
engine::TimelinePlayer* timelinesOf(const engine::Node* root);
/// Runs a timeline of the node's layout. Does nothing if the layout has no timelines. `ended` is called at the end of
/// the timeline, unless another timeline has replaced it.
void playTimelineOf(engine::Node* root, std::string_view name, std::function<void()> ended = {});
/// Sets the delegate that is called when a timeline ends. Null removes the delegate. Does nothing if the layout has no
/// timelines.
void setTimelineDelegate(engine::Node* root, engine::TimelineDelegate* delegate);

namespace layout_details {
template <class Base, class Interface>
struct Nothing {};
template <class Base, class Interface>
using Unless = std::conditional_t<std::is_base_of_v<Interface, Base>, Nothing<Base, Interface>, Interface>;
}  // namespace layout_details

/// Base class for all widgets that layouts create. `Self` defines its class name as `kClass` and, if it has a layout of
/// its own, the layout's path as `kLayout`. It fills its binding table in `static void bind(Binding<Self>&)`. To extend
/// another widget, pass that widget as `Base`.
template <class SelfClass, class Base = engine::Node>
class LayoutWidget : public Base,
                     public layout_details::Unless<Base, engine::MemberBinder>,
                     public layout_details::Unless<Base, engine::HandlerResolver>,
                     public layout_details::Unless<Base, LayoutBound> {
public:
    using Self = SelfClass;
    using Extended = Base;

    static Self* create() { return createNode<Self>(); }

    static void registerToNodeLoader(engine::LoaderLibrary& library) {
        registerName(library);
        table().registerEmbedded(library);
        if constexpr (kExtends) Base::table().registerEmbedded(library);
    }
    /// Registers only this class, without the classes that it embeds.
    static void registerName(engine::LoaderLibrary& library) {
        library.add(
            Self::kClass, +[]() -> engine::Node* { return Self::create(); });
    }

    /// Loads the widget from its layout, then calls `onLayoutLoaded`. Returns null and logs the path if the layout
    /// can't be loaded.
    static Self* load(const char* format = Self::kLayout) {
        auto* const self = dynamic_cast<Self*>(loadLayoutRoot(format, &Self::registerToNodeLoader));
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
        if constexpr (kExtends) return Base::onBindLayoutMember(target, name, node);
        return false;
    }
    void replaceMissingMembers() override {
        table().replaceMissingMembers(this, __PRETTY_FUNCTION__);
        if constexpr (kExtends) Base::replaceMissingMembers();
    }
    engine::ButtonHandler onResolveButtonAction(engine::Node* target, const std::string& name) override {
        if (target != this) return {};
        if (auto handler = table().buttonHandler(this, name)) return handler;
        if constexpr (kExtends) return Base::onResolveButtonAction(target, name);
        return {};
    }
    engine::MenuHandler onResolveMenuAction(engine::Node* target, const std::string& name) override {
        if (target != this) return {};
        if (auto handler = table().menuHandler(this, name)) return handler;
        if constexpr (kExtends) return Base::onResolveMenuAction(target, name);
        return {};
    }

    void onExit() override {
        Base::onExit();
        setTimelineDelegate(nullptr);
    }

    static const LayoutTable& table() {
        static const LayoutTable filled = [] {
            LayoutTable table;
            Binding<Self> binding(table);
            Self::bind(binding);
            return table;
        }();
        return filled;
    }

protected:
    /// Runs a timeline. `ended` is called at its end, unless another timeline has replaced it or this widget has been
    /// destroyed.
    void playTimeline(std::string_view timeline, std::function<void()> ended = {}) {
        playTimelineOf(this, timeline, ended ? engine::bindWeak(this, std::move(ended)) : std::move(ended));
    }
    /// Sets the delegate that is called when a timeline ends. Must be called in `onEnter` or later, because `onExit`
    /// removes the delegate.
    void setTimelineDelegate(engine::TimelineDelegate* delegate) { qorv::setTimelineDelegate(this, delegate); }

private:
    static constexpr bool kExtends = std::is_base_of_v<engine::MemberBinder, Base>;
};

/// Logs that a widget couldn't be initialized because its owner's layout doesn't contain it.
void logMissingWidget(const char* function);

/// Calls a widget's `onLayoutLoaded`. Use this function after the layout of the widget's owner has been loaded. If that
/// layout doesn't contain the widget, logs the error instead.
template <class Widget, class... Args>
void initWidget(const Owned<Widget>& widget, Args&&... args) {
    if (widget)
        widget->onLayoutLoaded(std::forward<Args>(args)...);
    else
        logMissingWidget(__PRETTY_FUNCTION__);
}

/// Value that determines which timeline is shown. Its initial value should be invalid, so that the first call to
/// `change` always returns true.
template <class T>
class ShownValue {
public:
    explicit ShownValue(T start) : value_(start) {}
    /// Sets the value and returns whether it changed.
    bool changeTo(T value) { return std::exchange(value_, value) != value; }
    T get() const { return value_; }

private:
    T value_;
};

}  // namespace qorv
