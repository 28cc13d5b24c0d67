#include "engine/Touch.h"

#include <algorithm>
#include <vector>

#include "engine/Director.h"
#include "engine/ScrollView.h"

namespace engine {
namespace {

struct Handler {
    Node* node;  // on screen, and therefore alive
    int priority;
    bool swallows;
    unsigned registration;  // changes if the node is removed and added again
};

}  // namespace

struct TouchDispatcher::State {
    std::vector<Handler> handlers;  // sorted by priority
    std::vector<Node*> backKeys;
    std::vector<Node*> modals;
    std::vector<Node*> claimers;  // nodes that have claimed the current touch
    unsigned registrations = 0;
    bool down = false;
    bool delivering = false;
    bool cancelDue = false;  // whether a modal node was added while a touch event was being dispatched
    Touch touch;

    std::vector<Handler>::iterator find(const Node* node) {
        return std::find_if(handlers.begin(), handlers.end(), [&](const Handler& h) { return h.node == node; });
    }
    bool has(const Handler& handler) {
        const auto now = find(handler.node);
        return now != handlers.end() && now->registration == handler.registration;
    }
    void tellClaimers(void (Node::*method)(const Touch&)) {
        delivering = true;
        for (const Ref<Node>& node : held(claimers))
            if (std::find(claimers.begin(), claimers.end(), node.get()) != claimers.end()) (node.get()->*method)(touch);
        delivering = false;
        finishDelivery();
    }
    void finishDelivery() {
        if (std::exchange(cancelDue, false) && down) end(&Node::onTouchCancelled);
    }
    /// Returns the handlers in the order in which they are called. Those covered by fewer modal nodes come first.
    std::vector<Handler> inTurn() const {
        if (modals.empty()) return handlers;
        std::vector<std::pair<long, Handler>> covered;
        for (const Handler& handler : handlers)
            covered.emplace_back(std::count_if(modals.begin(), modals.end(),
                                               [&](const Node* modal) { return handler.node->isBelow(*modal); }),
                                 handler);
        std::stable_sort(covered.begin(), covered.end(),
                         [](const auto& a, const auto& b) { return a.first < b.first; });
        std::vector<Handler> turn;
        for (const auto& [count, handler] : covered) turn.push_back(handler);
        return turn;
    }
    /// Lets a scroll view take over the touch of a control inside it, if the finger has moved far enough to scroll. The
    /// control's touch is cancelled.
    void letScroll() {
        if (claimers.size() != 1 || dynamic_cast<ScrollView*>(claimers.front())) return;
        for (Node* above = claimers.front()->parent(); above; above = above->parent()) {
            auto* const view = dynamic_cast<ScrollView*>(above);
            if (!view || !view->wantsDrag(touch)) continue;
            const Ref<ScrollView> alive(view);
            tellClaimers(&Node::onTouchCancelled);
            claimers.clear();
            const bool taken = down && view->onTouchBegan({touch.start, touch.start, touch.start});
            if (taken && find(view) != handlers.end()) claimers.push_back(view);
            return;
        }
    }
    void end(void (Node::*method)(const Touch&)) {
        down = false;
        tellClaimers(method);
        claimers.clear();
    }
    void moveTo(Point location) {
        touch.previous = touch.location;
        touch.location = location;
    }
    /// Returns references that keep the nodes alive while their handlers are called, since each handler may remove any
    /// of them.
    static std::vector<Ref<Node>> held(const std::vector<Node*>& nodes) { return {nodes.begin(), nodes.end()}; }
};

TouchDispatcher::TouchDispatcher() : state_(new State) {}

TouchDispatcher& TouchDispatcher::instance() {
    static auto* const dispatcher = new TouchDispatcher;
    return *dispatcher;
}

void TouchDispatcher::add(Node* node, int priority, bool swallows) {
    const auto known = state_->find(node);
    const bool isNew = known == state_->handlers.end();
    const unsigned registration = isNew ? ++state_->registrations : known->registration;
    if (!isNew) state_->handlers.erase(known);
    // Insert the node before others of the same priority, because the node registered last is called first.
    const auto place = std::lower_bound(state_->handlers.begin(), state_->handlers.end(), priority,
                                        [](const Handler& handler, int wanted) { return handler.priority < wanted; });
    state_->handlers.insert(place, {node, priority, swallows, registration});
}

void TouchDispatcher::remove(Node* node) {
    const auto known = state_->find(node);
    if (known != state_->handlers.end()) state_->handlers.erase(known);
    std::erase(state_->claimers, node);
}

void TouchDispatcher::addBackKey(Node* node) { state_->backKeys.push_back(node); }
void TouchDispatcher::removeBackKey(Node* node) { std::erase(state_->backKeys, node); }

void TouchDispatcher::addModal(Node* node) {
    state_->modals.push_back(node);
    if (state_->delivering)
        state_->cancelDue = true;
    else
        cancelled();
}

void TouchDispatcher::removeModal(Node* node) { std::erase(state_->modals, node); }

Node* TouchDispatcher::modalOver(const Node& node, const Node* besides) const {
    const auto over = std::find_if(state_->modals.begin(), state_->modals.end(),
                                   [&](const Node* modal) { return modal != besides && node.isBelow(*modal); });
    return over == state_->modals.end() ? nullptr : *over;
}

void TouchDispatcher::began(Point location) {
    if (state_->down || state_->delivering || Director::instance().isChangingScene()) return;
    state_->down = state_->delivering = true;
    state_->cancelDue = false;
    state_->touch = {location, location, location};
    const std::vector<Handler> asked = state_->inTurn();
    std::vector<Ref<Node>> alive;
    for (const Handler& handler : asked) alive.emplace_back(handler.node);
    for (const Handler& handler : asked) {
        if (!state_->has(handler) || !handler.node->onTouchBegan(state_->touch)) continue;
        if (state_->has(handler)) state_->claimers.push_back(handler.node);
        if (handler.swallows) break;
    }
    state_->delivering = false;
    state_->finishDelivery();
}

void TouchDispatcher::moved(Point location) {
    if (!state_->down || state_->delivering) return;
    if (Director::instance().isChangingScene()) return cancelled();
    state_->moveTo(location);
    state_->letScroll();
    state_->tellClaimers(&Node::onTouchMoved);
}

void TouchDispatcher::ended(Point location) {
    if (!state_->down || state_->delivering) return;
    if (Director::instance().isChangingScene()) return cancelled();
    state_->moveTo(location);
    state_->end(&Node::onTouchEnded);
}

void TouchDispatcher::cancelled() {
    if (state_->down && !state_->delivering) state_->end(&Node::onTouchCancelled);
}

void TouchDispatcher::backKey() {
    if (Director::instance().isChangingScene()) return;
    for (const Ref<Node>& node : State::held(state_->backKeys)) {
        const std::vector<Node*>& asking = state_->backKeys;
        if (std::find(asking.begin(), asking.end(), node.get()) != asking.end()) node->onBackKey();
    }
}

}  // namespace engine
