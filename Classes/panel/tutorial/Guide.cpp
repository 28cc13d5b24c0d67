#include "panel/tutorial/Guide.h"

#include "control/tableview/TableList.h"
#include "engine/Director.h"
#include "panel/message_box/MessageBox.h"

namespace qorv::panel::tutorial {
namespace {

constexpr int kGuideTag = 100003;
constexpr int kZBelowMessageBoxes = message_box::MessageBox::kZ - 1;
/// Maximum time in seconds that a tutorial step waits for its control to appear, not counting the time while a message
/// box is open.
constexpr float kMaxWaitingSeconds = 3;

engine::Node* sceneOf(engine::Node* node) {
    while (node->parent()) node = node->parent();
    return node;
}

/// Returns whether a message box covers the node. Ignores `blocker`, the guide's own modal layer.
bool isBelowMessageBox(const engine::Node* node, const engine::Node* blocker) {
    const auto& dispatcher = engine::TouchDispatcher::instance();
    const engine::Node* modalLayer = dispatcher.findModalAbove(*node, blocker);
    while (modalLayer) {
        if (dynamic_cast<const message_box::MessageBox*>(modalLayer)) return true;
        modalLayer = dispatcher.findModalAbove(*modalLayer, blocker);
    }
    return false;
}

/// Invisible layer that blocks all touches until the control for the current tutorial step appears. While a message
/// box is open, lets touches through, so that the player can close the box even if it is below this layer.
class Blocker : public control::LayerWithTouchPriority<TouchPriority::kTutorials> {
public:
    bool onTouchBegan(const engine::Touch&) override { return !isBelowMessageBox(sceneOf(this), this); }
};

/// Returns the node's bounding box in screen coordinates, or `std::nullopt` if the node isn't visible.
std::optional<engine::Rect> findVisibleArea(engine::Node* node) {
    for (const engine::Node* ancestor = node; ancestor; ancestor = ancestor->parent())
        if (!ancestor->isVisible()) return std::nullopt;
    const engine::Size size = node->contentSize();
    if (!node->isOnScreen() || size == engine::Size()) return std::nullopt;
    // Normalize the rectangle: the origin of a mirrored node isn't its lower left corner on screen.
    const engine::Point origin = node->toWorldSpace({0, 0});
    const engine::Point oppositeCorner = node->toWorldSpace({size.width, size.height});
    return engine::Rect{{std::min(origin.x, oppositeCorner.x), std::min(origin.y, oppositeCorner.y)},
                        {std::abs(oppositeCorner.x - origin.x), std::abs(oppositeCorner.y - origin.y)}};
}

/// If the first control is a list, returns the area of the list's first row. The tutorial's hand icon then points at
/// this row, because the rest of the list may be empty.
std::optional<engine::Rect> findFirstRowArea(const std::vector<engine::Node*>& controls) {
    if (controls.empty()) return std::nullopt;
    const auto* const list = dynamic_cast<const control::tableview::ListLayer*>(controls.front());
    engine::Node* const firstRow = list ? list->tableView()->cellAt(0) : nullptr;
    return firstRow ? findVisibleArea(firstRow) : std::nullopt;
}

/// Returns the areas of all nodes, or an empty list if any of them isn't visible.
std::vector<engine::Rect> findVisibleAreas(const std::vector<engine::Node*>& nodes) {
    std::vector<engine::Rect> areas;
    for (engine::Node* const node : nodes) {
        const auto area = findVisibleArea(node);
        if (!area) return {};
        areas.push_back(*area);
    }
    return areas;
}

/// Returns whether the controls are visible and haven't moved. Only compares the centres of their areas, because some
/// buttons pulsate.
bool areStationary(const std::vector<engine::Rect>& oldAreas, const std::vector<engine::Rect>& newAreas) {
    const auto haveSameCenter = [](const engine::Rect& oldArea, const engine::Rect& newArea) {
        const engine::Point distance = newArea.middle() - oldArea.middle();
        return std::abs(distance.x) < 1 && std::abs(distance.y) < 1;
    };
    return !newAreas.empty() &&
           std::equal(oldAreas.begin(), oldAreas.end(), newAreas.begin(), newAreas.end(), haveSameCenter);
}

}  // namespace

Guide& Guide::of(engine::Node* node) {
    engine::Node* const scene = sceneOf(node);
    if (auto* const existingGuide = dynamic_cast<Guide*>(scene->childWithTag(kGuideTag))) return *existingGuide;
    auto* const guide = createNode<Guide>();
    guide->setTag(kGuideTag);
    scene->addChild(guide);
    return *guide;
}

void Guide::onActionFailed() {
    engine::Node* const scene = engine::Director::instance().runningScene();
    auto* const guide = scene ? dynamic_cast<Guide*>(scene->childWithTag(kGuideTag)) : nullptr;
    // A step normally ends when the tapped control disappears. After a failed action, the control stays, so end the
    // step here.
    if (guide && guide->isControlTouched_) guide->endStep();
}

Guide::~Guide() { endStep(); }

void Guide::startStep(Panel* panel, TutorialUi* view, Controls controls) {
    panel_ = uniqued_from_object(panel);
    view_ = view;
    controls_ = std::move(controls);
    view_->passedCallback = [this] { isControlTouched_ = true; };
    const bool onlyShowsMessages = !controls_;
    if (onlyShowsMessages) return showPanel({});
    setTouchesBlocked(true);
    schedule(&Guide::checkControls);
}

void Guide::endStep() {
    hidePanel();
    setTouchesBlocked(false);
    unschedule(&Guide::checkControls);
    panel_ = nullptr;
    view_ = nullptr;
    controls_ = nullptr;
    controlAreas_.clear();
    waitingSeconds_ = 0;
    isControlTouched_ = false;
}

/// Called every frame to check whether the step's controls are visible and have stopped moving. They may appear after a
/// server response, move into place, or be recreated by their list.
void Guide::checkControls(float seconds) {
    const std::vector<engine::Node*> controls = controls_();
    for (engine::Node* const control : controls) scrollToAndLock(control);
    const std::vector<engine::Rect> oldAreas = std::exchange(controlAreas_, findVisibleAreas(controls));
    const bool isReady = areStationary(oldAreas, controlAreas_);

    const bool isStepShown = panel_->parent() != nullptr;
    if (isStepShown) {
        if (isReady) return;
        // The control has disappeared or moved. If the player has tapped it, the step is complete. If not, show the
        // step again when the control is ready.
        hidePanel();
        if (isControlTouched_) return endStep();
        return setTouchesBlocked(true);
    }

    const engine::Node* const node = isReady ? controls.front() : sceneOf(this);
    const bool canBeShown = isReady && !engine::TouchDispatcher::instance().findModalAbove(*node, blocker_.get());
    if (canBeShown) return showPanel(controls);
    // Pause the timeout while a message box is open, because the control may only appear after the player has closed
    // the box. Don't pause it while a popup is open: the player can't close the popup, because touches are blocked.
    if (!isBelowMessageBox(node, blocker_.get())) waitingSeconds_ += seconds;
    if (waitingSeconds_ > kMaxWaitingSeconds) endStep();
}

void Guide::showPanel(const std::vector<engine::Node*>& controls) {
    setTouchesBlocked(false);
    waitingSeconds_ = 0;
    // Add the tutorial panel to the popup or scene that contains the control, so that message boxes are still drawn
    // above it.
    engine::Node* owner = controls.empty() ? sceneOf(this) : controls.front();
    while (owner->parent() && !owner->parent()->isModal()) owner = owner->parent();
    owner->addChild(panel_.get());
    std::vector<engine::Rect> highlightedAreas = controlAreas_;
    if (const auto rowArea = findFirstRowArea(controls)) highlightedAreas.insert(highlightedAreas.begin(), *rowArea);
    view_->pointAt(highlightedAreas);
}

/// Removes the panel and unlocks the scroll views.
void Guide::hidePanel() {
    if (panel_) panel_->removeFromParent();
    for (const auto& weakScrollView : std::exchange(lockedScrollViews_, {}))
        if (const auto scrollView = weakScrollView.lock()) scrollView->setLocked(false);
}

/// Scrolls the control into view in all scroll views that contain it, then locks them.
void Guide::scrollToAndLock(engine::Node* control) {
    for (engine::Node* ancestor = control->parent(); ancestor; ancestor = ancestor->parent()) {
        auto* const scrollView = dynamic_cast<engine::ScrollView*>(ancestor);
        if (!scrollView || scrollView->isLocked() || !scrollView->container()) continue;
        const engine::Point position = scrollView->container()->toNodeSpace(control->toWorldSpace({0, 0}));
        scrollView->scrollToRect({position, control->contentSize()});
        scrollView->setLocked(true);
        lockedScrollViews_.emplace_back(scrollView);
    }
}

void Guide::setTouchesBlocked(bool blocked) {
    if (blocker_) blocker_->removeFromParent();
    if (!blocked) return;
    if (!blocker_) blocker_ = uniqued_from_object<Panel>(createNode<Blocker>());
    sceneOf(this)->addChild(blocker_.get(), kZBelowMessageBoxes);
}

}  // namespace qorv::panel::tutorial
