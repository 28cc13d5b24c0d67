#include "engine/Touch.h"

#include <algorithm>
#include <vector>

#include "engine/Director.h"
#include "engine/Node.h"

namespace engine {
namespace {

struct Handler {
    Node* node;  // on the stage, and so alive
    int priority;
    bool swallows;
};

}  // namespace

struct TouchDispatcher::State {
    std::vector<Handler> handlers;  // as they are asked
    std::vector<Node*> backKeys;
    std::vector<Ref<Node>> claimers;
    bool down = false;
    bool delivering = false;
    bool cancelLater = false;
    Touch touch;

    bool has(const Node* node) const {
        return std::any_of(handlers.begin(), handlers.end(),
                           [&](const Handler& handler) { return handler.node == node; });
    }
    /// Tells those who have claimed the touch and are still on the stage.
    void tellClaimers(void (Node::*method)(const Touch&)) {
        const std::vector<Ref<Node>> told = claimers;
        for (const Ref<Node>& node : told)
            if (has(node.get())) (node.get()->*method)(touch);
    }
    void moveTo(Point location) {
        touch.previous = touch.location;
        touch.location = location;
    }
};

TouchDispatcher::TouchDispatcher() : state_(new State) {}

TouchDispatcher& TouchDispatcher::instance() {
    static auto* const dispatcher = new TouchDispatcher;
    return *dispatcher;
}

void TouchDispatcher::add(Node* node, int priority, bool swallows) {
    remove(node);
    // Before its equals: the one registered last is asked first.
    const auto place = std::lower_bound(state_->handlers.begin(), state_->handlers.end(), priority,
                                        [](const Handler& handler, int wanted) { return handler.priority < wanted; });
    state_->handlers.insert(place, {node, priority, swallows});
}

void TouchDispatcher::remove(Node* node) {
    std::erase_if(state_->handlers, [&](const Handler& handler) { return handler.node == node; });
}

void TouchDispatcher::addBackKey(Node* node) { state_->backKeys.push_back(node); }
void TouchDispatcher::removeBackKey(Node* node) { std::erase(state_->backKeys, node); }

void TouchDispatcher::began(Point location) {
    if (state_->down || state_->delivering || Director::instance().isChangingScene()) return;
    state_->down = true;
    state_->touch = {location, location, location};
    state_->claimers.clear();
    state_->delivering = true;
    std::vector<std::pair<Ref<Node>, bool>> asked;
    for (const Handler& handler : state_->handlers) asked.emplace_back(handler.node, handler.swallows);
    for (const auto& [node, swallows] : asked) {
        if (!state_->has(node.get()) || !node->onTouchBegan(state_->touch)) continue;
        state_->claimers.push_back(node);
        if (swallows) break;
    }
    state_->delivering = false;
    if (std::exchange(state_->cancelLater, false)) cancelled();
}

void TouchDispatcher::moved(Point location) {
    if (!state_->down || state_->delivering) return;
    state_->moveTo(location);
    state_->delivering = true;
    state_->tellClaimers(&Node::onTouchMoved);
    state_->delivering = false;
    if (std::exchange(state_->cancelLater, false)) cancelled();
}

void TouchDispatcher::ended(Point location) {
    if (!state_->down || state_->delivering) return;
    state_->moveTo(location);
    state_->down = false;
    state_->delivering = true;
    state_->tellClaimers(&Node::onTouchEnded);
    state_->delivering = state_->cancelLater = false;
    state_->claimers.clear();
}

void TouchDispatcher::cancelled() {
    if (!state_->down) return;
    if (state_->delivering) {
        state_->cancelLater = true;
        return;
    }
    state_->down = false;
    state_->delivering = true;
    state_->tellClaimers(&Node::onTouchCancelled);
    state_->delivering = state_->cancelLater = false;
    state_->claimers.clear();
}

void TouchDispatcher::backKey() {
    if (Director::instance().isChangingScene()) return;
    const std::vector<Ref<Node>> told(state_->backKeys.begin(), state_->backKeys.end());
    for (const Ref<Node>& node : told)
        if (node->isRunning()) node->onBackKey();
}

}  // namespace engine
