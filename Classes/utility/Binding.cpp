#include "utility/Binding.h"

#include <cxxabi.h>

#include <cstdlib>

#include "engine/Timeline.h"
#include "utility/IoKit.h"
#include "utility/Logger.h"
#include "utility/SoundManager.h"

namespace qorv {
namespace {

template <class Entries>
const typename Entries::value_type* named(const Entries& entries, const std::string& name) {
    for (const auto& entry : entries)
        if (entry.name == name) return &entry;
    return nullptr;
}

/// Returns the demangled class name of a node.
std::string className(const engine::Node& node) {
    const char* const mangled = typeid(node).name();
    const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(mangled, nullptr, nullptr, nullptr),
                                                      std::free);
    return name ? name.get() : mangled;
}

void playClick() { utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton); }

}  // namespace

void LayoutTable::add(const Member& row) { members.push_back(row); }
void LayoutTable::add(const Handler& row) { handlers.push_back(row); }
void LayoutTable::add(const Embedded& row) { embedded.push_back(row); }

void LayoutTable::registerEmbedded(engine::LoaderLibrary& library) const {
    for (const Embedded& row : embedded) row.addName(library);
    for (const Embedded& row : embedded)
        if (row.addAll) row.addAll(library);
}

bool LayoutTable::bindMember(engine::Node* owner, const std::string& name, engine::Node* node,
                             const char* function) const {
    const Member* const member = named(members, name);
    if (!member) return false;
    if (member->take(*member, owner, node)) return true;
    utility::writeLog(engine::LogLevel::kInfo, "[%s]:Can't cast variable named:%s", function, name.c_str());
    ASSERTION_LINE();
    return true;
}

void LayoutTable::replaceMissingMembers(engine::Node* owner, const char* function) const {
    for (const Member& member : members) {
        if (!member.replaceMissing || !member.replaceMissing(member, owner)) continue;
        utility::writeLog(engine::LogLevel::kInfo, "[%s]:the layout lacks %s", function, member.name);
        ASSERTION_LINE();
    }
}

void replaceMissingMembers(engine::Node* root) {
    if (auto* const bound = dynamic_cast<LayoutBound*>(root)) bound->replaceMissingMembers();
    for (engine::Node* const child : root->children()) replaceMissingMembers(child);
}

engine::ButtonHandler LayoutTable::buttonHandler(engine::Node* owner, const std::string& name) const {
    const Handler* const handler = named(handlers, name);
    if (!handler) return {};
    noteLayoutHandler(owner, name);
    // Binding tables are never destroyed, so the pointer `handler` stays valid. The owner may be destroyed while one of
    // its buttons is still handling a touch, so only hold a weak reference to it.
    return [handler, owner = engine::Weak(owner)](engine::Node*, engine::ButtonEvent event) {
        const auto alive = owner.lock();
        if (!alive) return;
        if (event == engine::ButtonEvent::kUpInside)
            utility::writeLog(engine::LogLevel::kInfo, "[%s]:%s", className(*alive).c_str(), handler->name);
        if (handler->clicks) playClick();
        handler->call(*handler, alive.get(), event);
    };
}

engine::MenuHandler LayoutTable::menuHandler(engine::Node* owner, const std::string& name) const {
    auto handler = buttonHandler(owner, name);
    if (!handler) return {};
    return [handler](engine::Node* sender) { handler(sender, engine::ButtonEvent::kUpInside); };
}

engine::Node* loadLayoutRoot(const char* format, const std::function<void(engine::LoaderLibrary&)>& registration) {
    engine::Node* const root = utility::IoKit::loadLocalizedNode(format, registration, nullptr);
    if (!root) {
        LOG_INFO("IoKit::loadNodeFromLayout(%s) failed.", format);
        ASSERTION_LINE();
        return nullptr;
    }
    replaceMissingMembers(root);
    return root;
}

engine::TimelinePlayer* timelinesOf(const engine::Node* root) {
    return root ? dynamic_cast<engine::TimelinePlayer*>(root->userObject()) : nullptr;
}

void playTimelineOf(engine::Node* root, std::string_view name, std::function<void()> ended) {
    if (auto* const player = timelinesOf(root)) player->run(name, std::move(ended));
}

void setTimelineDelegate(engine::Node* root, engine::TimelineDelegate* delegate) {
    if (auto* const player = timelinesOf(root)) player->setDelegate(delegate);
}

void logMissingWidget(const char* function) {
    utility::writeLog(engine::LogLevel::kInfo, "[%s]:WHERE parameter is NULL!", function);
    ASSERTION_LINE();
}

}  // namespace qorv
