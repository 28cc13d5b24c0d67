// The table that binds a layout to a class: which members the layout fills, which handlers its buttons call, and which
// further classes it holds. Creation, loader, registration and binding come from it.
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/Button.h"
#include "engine/Layout.h"
#include "engine/Node.h"
#include "engine/Timeline.h"
#include "utility/Nodes.h"

namespace qorv {

/// The table without its class, shared by all.
struct LayoutTable {
    struct Member {
        std::string name;
        std::function<bool(engine::Node* owner, engine::Node* node)> take;  // false: of another kind
    };
    struct Handler {
        std::string name;
        std::function<void(engine::Node* owner, engine::ButtonEvent event)> call;
        bool clicks;  // plays the click sound first
    };
    std::vector<Member> members;
    std::vector<Handler> handlers;
    std::vector<std::function<void(engine::LoaderLibrary&)>> embedded;

    /// True when the name is the table's, also when the node was of another kind: that is logged.
    bool bindMember(engine::Node* owner, const std::string& name, engine::Node* node, const char* function) const;
    engine::ButtonHandler buttonHandler(engine::Node* owner, const std::string& name) const;
    engine::MenuHandler menuHandler(engine::Node* owner, const std::string& name) const;
};

/// How a class `Self` fills its table.
template <class Self>
class Binding {
public:
    struct Member {
        template <class T, class Owner>  // Self, or a base of it
        Member(const char* memberName, Owned<T> Owner::*member)
            : name(memberName), take([member](engine::Node* owner, engine::Node* node) {
                  Owned<T>& holder = static_cast<Self*>(owner)->*member;
                  holder = uniqued_from_object(dynamic_cast<T*>(node));
                  return holder != nullptr;
              }) {}
        std::string name;
        std::function<bool(engine::Node*, engine::Node*)> take;
    };
    struct Handler {
        template <class Base>
        Handler(const char* handlerName, void (Base::*method)())
            : name(handlerName),
              call([method](engine::Node* owner, engine::ButtonEvent) { (static_cast<Self*>(owner)->*method)(); }) {}
        template <class Base>
        Handler(const char* handlerName, void (Base::*method)(engine::ButtonEvent))
            : name(handlerName), call([method](engine::Node* owner, engine::ButtonEvent event) {
                  (static_cast<Self*>(owner)->*method)(event);
              }) {}
        std::string name;
        std::function<void(engine::Node*, engine::ButtonEvent)> call;
    };

    explicit Binding(LayoutTable& table) : table_(table) {}

    Binding& members(std::vector<Member> members) {
        for (Member& member : members) table_.members.push_back({std::move(member.name), std::move(member.take)});
        return *this;
    }
    /// Buttons and menu items; each plays the click sound first.
    Binding& handlers(std::vector<Handler> handlers) { return add(std::move(handlers), true); }
    Binding& silentHandlers(std::vector<Handler> handlers) { return add(std::move(handlers), false); }
    /// Handlers that only hand a code to a method or to a callback of the class.
    template <class Target>
    Binding& codes(Target target, std::vector<std::pair<const char*, int>> codes, bool clicks = true) {
        for (const auto& [name, code] : codes)
            table_.handlers.push_back({name,
                                       [target, code = code](engine::Node* owner, engine::ButtonEvent) {
                                           Self& self = *static_cast<Self*>(owner);
                                           if constexpr (std::is_member_function_pointer_v<Target>)
                                               (self.*target)(code);
                                           else
                                               safeCallFunction(std::decay_t<decltype(self.*target)>(self.*target),
                                                                code);
                                       },
                                       clicks});
        return *this;
    }
    /// Classes that the layout holds. Their names are registered after this class's own.
    template <class... Classes>
    Binding& embeds() {
        (table_.embedded.push_back([](engine::LoaderLibrary& library) { Classes::registerToNodeLoader(library); }),
         ...);
        return *this;
    }

private:
    Binding& add(std::vector<Handler> handlers, bool clicks) {
        for (Handler& handler : handlers)
            table_.handlers.push_back({std::move(handler.name), std::move(handler.call), clicks});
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
void runTimeline(engine::Node* root, std::string_view name);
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
                     public layout_details::Unless<Base, engine::HandlerResolver> {
public:
    using Self = SelfClass;
    using Extended = Base;

    static Self* create() { return createNode<Self>(); }

    static void registerToNodeLoader(engine::LoaderLibrary& library) {
        library.add(Self::kClass, [] { return Self::create(); });
        for (const auto& registration : table().embedded) registration(library);
        if constexpr (kExtends)
            for (const auto& registration : Base::table().embedded) registration(library);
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
    void run(std::string_view timeline) { runTimeline(this, timeline); }
    /// While it is on the stage: from `onEnter` on, and no longer than `onExit`.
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
