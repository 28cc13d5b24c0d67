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
    unsigned registration;  // unique number; a node that is removed and added again gets a new one
};

}  // namespace

struct TouchDispatcher::State {
    std::vector<Handler> handlers;  // sorted by priority
    std::vector<Node*> backKeyNodes;
    std::vector<Node*> modalNodes;
    std::vector<Node*> claimingNodes;  // nodes that have claimed the current touch
    unsigned lastRegistration = 0;
    bool isTouching = false;
    bool isDispatching = false;
    bool isCancelPending = false;  // whether to cancel the touch once all nodes have handled the current event
    Touch touch;

    std::vector<Handler>::iterator find(const Node* node) {
        return std::find_if(handlers.begin(), handlers.end(),
                            [&](const Handler& handler) { return handler.node == node; });
    }
    /// Whether the node is still registered, and hasn't been removed and added again.
    bool isRegistered(const Handler& handler) {
        const auto it = find(handler.node);
        return it != handlers.end() && it->registration == handler.registration;
    }
    void notifyClaimingNodes(void (Node::*method)(const Touch&)) {
        isDispatching = true;
        for (const Ref<Node>& node : retained(claimingNodes)) {
            const bool isStillClaiming = contains(claimingNodes, node.get());  // false once the node has been removed
            if (isStillClaiming) (node.get()->*method)(touch);
        }
        isDispatching = false;
        cancelIfPending();
    }
    void cancelIfPending() {
        const bool cancels = std::exchange(isCancelPending, false);
        if (cancels && isTouching) finishTouch(&Node::onTouchCancelled);
    }
    /// Returns the handlers in the order in which they are called. Those covered by fewer modal nodes come first.
    std::vector<Handler> handlersInCallOrder() const {
        if (modalNodes.empty()) return handlers;
        struct CoveredHandler {
            long modalNodesAbove;
            Handler handler;
        };
        std::vector<CoveredHandler> coveredHandlers;
        for (const Handler& handler : handlers) {
            const auto isAbove = [&](const Node* modalNode) { return handler.node->isBelow(*modalNode); };
            coveredHandlers.push_back({std::count_if(modalNodes.begin(), modalNodes.end(), isAbove), handler});
        }
        // A stable sort keeps the order by priority among handlers that are covered by the same number of nodes.
        std::stable_sort(coveredHandlers.begin(), coveredHandlers.end(),
                         [](const auto& a, const auto& b) { return a.modalNodesAbove < b.modalNodesAbove; });
        std::vector<Handler> sortedHandlers;
        for (const CoveredHandler& covered : coveredHandlers) sortedHandlers.push_back(covered.handler);
        return sortedHandlers;
    }
    /// Lets a scroll view take over the touch of a control inside it, if the finger has moved far enough to scroll. The
    /// control's touch is cancelled.
    void passTouchToScrollView() {
        if (claimingNodes.size() != 1) return;
        Node* const control = claimingNodes.front();
        if (dynamic_cast<ScrollView*>(control)) return;
        for (Node* ancestor = control->parent(); ancestor; ancestor = ancestor->parent()) {
            auto* const scrollView = dynamic_cast<ScrollView*>(ancestor);
            if (!scrollView || !scrollView->shouldTakeOverTouch(touch)) continue;
            const Ref<ScrollView> keepAlive(scrollView);
            notifyClaimingNodes(&Node::onTouchCancelled);
            claimingNodes.clear();
            if (!isTouching) return;  // `onTouchCancelled` has added a modal node, which ends the touch
            // Begin the scroll view's touch where the finger first touched the screen, because it may have left the
            // view since then.
            const Touch initialTouch{touch.startLocation, touch.startLocation, touch.startLocation};
            const bool hasClaimed = scrollView->onTouchBegan(initialTouch);
            const bool isStillRegistered = find(scrollView) != handlers.end();
            if (hasClaimed && isStillRegistered) claimingNodes.push_back(scrollView);
            return;
        }
    }
    void finishTouch(void (Node::*method)(const Touch&)) {
        isTouching = false;
        notifyClaimingNodes(method);
        claimingNodes.clear();
    }
    void updateLocation(Point location) {
        touch.previousLocation = touch.location;
        touch.location = location;
    }
    /// Returns references that keep the nodes alive while their handlers are called, since each handler may remove any
    /// of them.
    static std::vector<Ref<Node>> retained(const std::vector<Node*>& nodes) { return {nodes.begin(), nodes.end()}; }
    static bool contains(const std::vector<Node*>& nodes, const Node* node) {
        return std::find(nodes.begin(), nodes.end(), node) != nodes.end();
    }
};

TouchDispatcher::TouchDispatcher() : state_(new State) {}

TouchDispatcher& TouchDispatcher::instance() {
    static auto* const dispatcher = new TouchDispatcher;
    return *dispatcher;
}

void TouchDispatcher::add(Node* node, int priority, bool swallows) {
    const auto existingHandler = state_->find(node);
    const bool isNew = existingHandler == state_->handlers.end();
    const unsigned registration = isNew ? ++state_->lastRegistration : existingHandler->registration;
    if (!isNew) state_->handlers.erase(existingHandler);
    // Insert the node before others of the same priority, because the node registered last is called first.
    const auto position =
        std::lower_bound(state_->handlers.begin(), state_->handlers.end(), priority,
                         [](const Handler& handler, int newPriority) { return handler.priority < newPriority; });
    state_->handlers.insert(position, {node, priority, swallows, registration});
}

void TouchDispatcher::remove(Node* node) {
    const auto it = state_->find(node);
    if (it != state_->handlers.end()) state_->handlers.erase(it);
    std::erase(state_->claimingNodes, node);
}

void TouchDispatcher::addBackKey(Node* node) { state_->backKeyNodes.push_back(node); }
void TouchDispatcher::removeBackKey(Node* node) { std::erase(state_->backKeyNodes, node); }

void TouchDispatcher::addModal(Node* node) {
    state_->modalNodes.push_back(node);
    // Cancel the current touch, so that it doesn't reach the nodes below the modal node. If touch handlers are running,
    // wait until they have returned.
    if (state_->isDispatching)
        state_->isCancelPending = true;
    else
        cancelTouch();
}

void TouchDispatcher::removeModal(Node* node) { std::erase(state_->modalNodes, node); }

Node* TouchDispatcher::findModalAbove(const Node& node, const Node* ignoredNode) const {
    for (Node* const modalNode : state_->modalNodes)
        if (modalNode != ignoredNode && node.isBelow(*modalNode)) return modalNode;
    return nullptr;
}

void TouchDispatcher::beginTouch(Point location) {
    if (state_->isTouching || state_->isDispatching || Director::instance().isChangingScene()) return;
    state_->isTouching = state_->isDispatching = true;
    state_->touch = {location, location, location};
    const std::vector<Handler> handlers = state_->handlersInCallOrder();
    std::vector<Ref<Node>> keepAlive;
    for (const Handler& handler : handlers) keepAlive.emplace_back(handler.node);
    for (const Handler& handler : handlers) {
        if (!state_->isRegistered(handler)) continue;
        const bool hasClaimed = handler.node->onTouchBegan(state_->touch);
        if (!hasClaimed) continue;
        const bool isStillRegistered = state_->isRegistered(handler);  // `onTouchBegan` may have removed the node
        if (isStillRegistered) state_->claimingNodes.push_back(handler.node);
        if (handler.swallows) break;
    }
    state_->isDispatching = false;
    state_->cancelIfPending();
}

void TouchDispatcher::moveTouch(Point location) {
    if (!state_->isTouching || state_->isDispatching) return;
    if (Director::instance().isChangingScene()) return cancelTouch();
    state_->updateLocation(location);
    state_->passTouchToScrollView();
    state_->notifyClaimingNodes(&Node::onTouchMoved);
}

void TouchDispatcher::endTouch(Point location) {
    if (!state_->isTouching || state_->isDispatching) return;
    if (Director::instance().isChangingScene()) return cancelTouch();
    state_->updateLocation(location);
    state_->finishTouch(&Node::onTouchEnded);
}

void TouchDispatcher::cancelTouch() {
    if (state_->isTouching && !state_->isDispatching) state_->finishTouch(&Node::onTouchCancelled);
}

void TouchDispatcher::pressBackKey() {
    if (Director::instance().isChangingScene()) return;
    for (const Ref<Node>& node : State::retained(state_->backKeyNodes)) {
        const bool isStillRegistered = State::contains(state_->backKeyNodes, node.get());
        if (isStillRegistered) node->onBackKey();
    }
}

}  // namespace engine
