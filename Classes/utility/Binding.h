// The table that binds a layout to a class: which members the layout fills, which handlers its buttons call, and which
// further classes it holds. Creation, loader, registration and binding come from it.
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

/// A pointer to a member or to a method, whose type only the row's own function knows.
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

/// The table without its class, shared by all. Its rows are plain values: what each class adds must compile fast.
struct LayoutTable {
    struct Member {
        const char* name;
        ErasedPointer pointer;
        bool (*take)(const Member& row, engine::Node* owner, engine::Node* node);  // false: of another kind
        bool (*replaceMissing)(const Member& row, engine::Node* owner);            // true: it was; null: may be missing
    };
    struct Handler {
        const char* name;
        ErasedPointer pointer;
        void (*call)(const Handler& row, engine::Node* owner, engine::ButtonEvent event);
        int code = 0;
        bool clicks = true;  // plays the click sound first
    };
    struct Embedded {
        void (*addName)(engine::LoaderLibrary& library);
        void (*addAll)(engine::LoaderLibrary& library);  // with what it embeds itself
    };
    std::vector<Member> members;
    std::vector<Handler> handlers;
    std::vector<Embedded> embedded;

    void add(const Member& row);
    void add(const Handler& row);
    void add(const Embedded& row);
    /// All names of the embedded classes come before those that they embed in turn: the first one counts, and a view
    /// chooses for its widgets.
    void registerEmbedded(engine::LoaderLibrary& library) const;

    /// True when the name is the table's, also when the node was of another kind: that is logged.
    bool bindMember(engine::Node* owner, const std::string& name, engine::Node* node, const char* function) const;
    /// Gives every member that the layout lacks a blank node off the stage, and logs it.
    void replaceMissingMembers(engine::Node* owner, const char* function) const;
    engine::ButtonHandler buttonHandler(engine::Node* owner, const std::string& name) const;
    engine::MenuHandler menuHandler(engine::Node* owner, const std::string& name) const;
};

/// A class with such a table.
class LayoutBound {
public:
    virtual void replaceMissingMembers() = 0;

protected:
    ~LayoutBound() = default;
};

/// Completes the classes of a layout that has been read, so that each goes on with the members that it has.
void replaceMissingMembers(engine::Node* root);

/// How a class `Self` fills its table.
template <class Self>
class Binding {
public:
    struct Member {
        template <class T, class Owner>  // Self, or a base of it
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
    /// Empty where the layout lacks them.
    Binding& optionalMembers(std::initializer_list<Member> members) {
        for (Member member : members) {
            member.row.replaceMissing = nullptr;
            table_.add(member.row);
        }
        return *this;
    }
    /// Buttons and menu items; each plays the click sound first.
    Binding& handlers(std::initializer_list<Handler> handlers) { return add(handlers, true); }
    Binding& silentHandlers(std::initializer_list<Handler> handlers) { return add(handlers, false); }
    /// Handlers that only hand a code to a method or to a callback of the class.
    template <class Target>
    Binding& codes(Target target, std::initializer_list<std::pair<const char*, int>> codes, bool clicks = true) {
        for (const auto& [name, code] : codes)
            table_.add(LayoutTable::Handler{name, ErasedPointer(target), &callWithCode<Target>, code, clicks});
        return *this;
    }
    /// Classes that the layout holds.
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

/// A member under its own name: `b.members({BOUND(nameLabel_), BOUND(icon_)})`, in a class with a `Self`.
#define BOUND(member) \
    { #member, &Self::member }

/// The layout root of that format, with `registration` called on the loader library first. Null, with the path logged,
/// when it cannot be loaded.
engine::Node* loadLayoutRoot(const char* format, const std::function<void(engine::LoaderLibrary&)>& registration);

/// The player of the node's own layout; null when it has none.
engine::TimelinePlayer* timelinesOf(const engine::Node* root);
// Nothing happens without one.
/// `ended` is told once, unless another timeline takes the place of this one.
void runTimeline(engine::Node* root, std::string_view name, std::function<void()> ended = {});
/// Tells the delegate when a timeline has ended; null: nobody.
void hearTimelines(engine::Node* root, engine::TimelineDelegate* delegate);

namespace layout_details {
template <class Base, class Interface>
struct Nothing {};
template <class Base, class Interface>
using Unless = std::conditional_t<std::is_base_of_v<Interface, Base>, Nothing<Base, Interface>, Interface>;
}  // namespace layout_details

/// Base of every class that a layout makes. `Self` names itself by `kClass`, may say `kLayout`, and fills its table in
/// `static void bind(Binding<Self>&)`. A widget can extend another one by taking it as its `Base`.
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
    /// The class alone.
    static void registerName(engine::LoaderLibrary& library) {
        library.add(
            Self::kClass, +[]() -> engine::Node* { return Self::create(); });
    }

    /// The class with its layout, finished. Null, with the path logged, when the layout cannot be loaded.
    static Self* load(const char* format = Self::kLayout) {
        auto* const self = dynamic_cast<Self*>(loadLayoutRoot(format, &Self::registerToNodeLoader));
        if (self) self->onLayoutLoaded();
        return self;
    }

    /// By default a class has nothing to finish once its layout has been read.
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
        hearTimelines(nullptr);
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
    /// `ended` is the next step; it does not come when another timeline takes the place of this one.
    void run(std::string_view timeline, std::function<void()> ended = {}) {
        runTimeline(this, timeline, ended ? engine::bindAlive(this, std::move(ended)) : std::move(ended));
    }
    /// While it is on the stage: from `onEnter` on. Whoever hears them is let go when it leaves.
    void hearTimelines(engine::TimelineDelegate* delegate) { qorv::hearTimelines(this, delegate); }

private:
    static constexpr bool kExtends = std::is_base_of_v<engine::MemberBinder, Base>;
};

/// Tells the owner's finishing of a member that its layout lacks.
void logMissingWidget(const char* function);

/// Finishes a widget after its owner's layout has been read; one that the layout lacks is logged and skipped.
template <class Widget, class... Args>
void finishLayout(const Owned<Widget>& widget, Args&&... args) {
    if (widget)
        widget->onLayoutLoaded(std::forward<Args>(args)...);
    else
        logMissingWidget(__PRETTY_FUNCTION__);
}

/// A value that a timeline shows. It starts outside its range, so that the first change always runs.
template <class T>
class ShownValue {
public:
    explicit ShownValue(T start) : value_(start) {}
    /// True when the value is another one than before.
    bool change(T value) { return std::exchange(value_, value) != value; }
    T get() const { return value_; }

private:
    T value_;
};

}  // namespace qorv
