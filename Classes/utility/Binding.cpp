#include "utility/Binding.h"

#include <cxxabi.h>

#include <cstdlib>

#include "engine/Timeline.h"
#include "utility/IoKit.h"
#include "utility/Logger.h"
#include "utility/SoundManager.h"

namespace qorv {
namespace {

template <class Rows>
const typename Rows::value_type* findByName(const Rows& rows, const std::string& name) {
    for (const auto& row : rows)
        if (row.name == name) return &row;
    return nullptr;
}

/// Returns the demangled class name of a node.
std::string className(const engine::Node& node) {
    const char* const mangled = typeid(node).name();
    const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(mangled, nullptr, nullptr, nullptr),
                                                      std::free);
    return name ? name.get() : mangled;
}

void playClickSound() { utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton); }

}  // namespace

void BindingTable::add(const Member& row) { members.push_back(row); }
void BindingTable::add(const Handler& row) { handlers.push_back(row); }
void BindingTable::add(const WidgetClass& row) { widgetClasses.push_back(row); }

void BindingTable::registerWidgetClasses(engine::LoaderLibrary& library) const {
    for (const WidgetClass& row : widgetClasses) row.registerClass(library);
    for (const WidgetClass& row : widgetClasses)
        if (row.registerWithWidgets) row.registerWithWidgets(library);
}

bool BindingTable::bindMember(engine::Node* owner, const std::string& name, engine::Node* node,
                              const char* callingFunction) const {
    const Member* const member = findByName(members, name);
    if (!member) return false;
    const bool isAssigned = member->assign(*member, owner, node);
    if (isAssigned) return true;
    utility::writeLog(engine::LogLevel::kInfo, "[%s]:Can't cast variable named:%s", callingFunction, name.c_str());
    LOG_FAILED_ASSERTION();
    return true;  // the member belongs to this class, so the base class shouldn't search for it
}

void BindingTable::createMissingMembers(engine::Node* owner, const char* callingFunction) const {
    for (const Member& member : members) {
        const bool isRequired = member.createIfMissing != nullptr;
        const bool wasMissing = isRequired && member.createIfMissing(member, owner);
        if (!wasMissing) continue;
        utility::writeLog(engine::LogLevel::kInfo, "[%s]:the layout lacks %s", callingFunction, member.name);
        LOG_FAILED_ASSERTION();
    }
}

void createMissingMembers(engine::Node* root) {
    if (auto* const widget = dynamic_cast<WidgetWithBindingTable*>(root)) widget->createMissingMembers();
    for (engine::Node* const child : root->children()) createMissingMembers(child);
}

engine::ButtonHandler BindingTable::buttonHandler(engine::Node* owner, const std::string& name) const {
    const Handler* const handler = findByName(handlers, name);
    if (!handler) return {};
    reportLayoutHandler(owner, name);  // only has an effect in tests
    // Binding tables are never destroyed, so the pointer `handler` stays valid. The owner may be destroyed while one of
    // its buttons is still handling a touch, so only hold a weak reference to it.
    return [handler, owner = engine::Weak(owner)](engine::Node*, engine::ButtonEvent event) {
        const auto existingOwner = owner.lock();
        if (!existingOwner) return;
        if (event == engine::ButtonEvent::kUpInside)
            utility::writeLog(engine::LogLevel::kInfo, "[%s]:%s", className(*existingOwner).c_str(), handler->name);
        if (handler->playsClickSound) playClickSound();
        handler->call(*handler, existingOwner.get(), event);
    };
}

engine::MenuHandler BindingTable::menuHandler(engine::Node* owner, const std::string& name) const {
    auto handler = buttonHandler(owner, name);
    if (!handler) return {};
    return [handler](engine::Node* sender) { handler(sender, engine::ButtonEvent::kUpInside); };
}

engine::Node* loadLayoutRoot(const char* pathFormat,
                             const std::function<void(engine::LoaderLibrary&)>& registerClasses) {
    const utility::IoKit::PostLoadCallback noPostLoadCallback;
    engine::Node* const root = utility::IoKit::loadLocalizedNode(pathFormat, registerClasses, noPostLoadCallback);
    if (!root) {
        LOG_INFO("IoKit::loadNodeFromLayout(%s) failed.", pathFormat);
        LOG_FAILED_ASSERTION();
        return nullptr;
    }
    createMissingMembers(root);
    return root;
}

engine::TimelinePlayer* timelinePlayerOf(const engine::Node* root) {
    return root ? dynamic_cast<engine::TimelinePlayer*>(root->userObject()) : nullptr;
}

void playTimelineOf(engine::Node* root, std::string_view name, std::function<void()> onEnd) {
    if (auto* const player = timelinePlayerOf(root)) player->playTimeline(name, std::move(onEnd));
}

void setTimelineDelegate(engine::Node* root, engine::TimelineDelegate* delegate) {
    if (auto* const player = timelinePlayerOf(root)) player->setDelegate(delegate);
}

void logMissingWidget(const char* callingFunction) {
    utility::writeLog(engine::LogLevel::kInfo, "[%s]:WHERE parameter is NULL!", callingFunction);
    LOG_FAILED_ASSERTION();
}

}  // namespace qorv
