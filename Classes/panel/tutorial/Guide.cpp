#include "panel/tutorial/Guide.h"

#include "control/tableview/TableList.h"
#include "engine/Director.h"
#include "panel/message_box/MessageBox.h"

namespace qorv::panel::tutorial {
namespace {

constexpr int kTag = 100003;
constexpr int kBelowBoxes = message_box::MessageBox::kZ - 1;
/// Time in seconds after which a tutorial step ends if its control hasn't appeared. Time during which a message box is
/// open isn't counted.
constexpr float kTimeout = 3;

engine::Node* sceneOf(engine::Node* node) {
    while (node->parent()) node = node->parent();
    return node;
}

/// Returns whether a message box is drawn above the node. The layer `blocker` is ignored.
bool isBelowBox(const engine::Node* node, const engine::Node* blocker) {
    while ((node = engine::TouchDispatcher::instance().modalOver(*node, blocker)))
        if (dynamic_cast<const message_box::MessageBox*>(node)) return true;
    return false;
}

/// Invisible layer that blocks all touches while a step waits for its control. It lets touches through while a message
/// box is open, because the message box of a popup is drawn below this layer.
class Blocker : public control::LayerWithTouchPriority<kTutorials> {
public:
    bool onTouchBegan(const engine::Touch&) override { return !isBelowBox(sceneOf(this), this); }
};

/// Returns the area of the node in screen coordinates, or `std::nullopt` if the node isn't visible.
std::optional<engine::Rect> placeOf(engine::Node* node) {
    const engine::Size size = node->contentSize();
    const engine::Point low = node->toWorldSpace({0, 0}), high = node->toWorldSpace({size.width, size.height});
    for (const engine::Node* above = node; above; above = above->parent())
        if (!above->isVisible()) return {};
    if (!node->isRunning() || size == engine::Size()) return {};
    return engine::Rect{{std::min(low.x, high.x), std::min(low.y, high.y)},
                        {std::abs(high.x - low.x), std::abs(high.y - low.y)}};
}

/// If the first control is a list, returns the area of the list's first row. The tutorial's hand icon then points at
/// this row, because the rest of the list may be empty.
std::optional<engine::Rect> firstRowOf(const std::vector<engine::Node*>& controls) {
    const auto* const list =
        controls.empty() ? nullptr : dynamic_cast<const control::tableview::ListLayer*>(controls.front());
    engine::Node* const row = list ? list->tableView()->cellAt(0) : nullptr;
    return row ? placeOf(row) : std::nullopt;
}

/// Returns the areas of all nodes, or an empty list if one of the nodes isn't visible.
std::vector<engine::Rect> placesOf(const std::vector<engine::Node*>& nodes) {
    std::vector<engine::Rect> places;
    for (engine::Node* const node : nodes) {
        const auto place = placeOf(node);
        if (!place) return {};
        places.push_back(*place);
    }
    return places;
}

/// Returns whether the controls have stayed in place: the centres of the areas `a` and `b` are the same. Their sizes
/// may differ, because some buttons pulsate.
bool areNear(const std::vector<engine::Rect>& a, const std::vector<engine::Rect>& b) {
    const auto near = [](const engine::Rect& one, const engine::Rect& other) {
        const engine::Point way = one.middle() - other.middle();
        return std::abs(way.x) < 1 && std::abs(way.y) < 1;
    };
    return !a.empty() && std::equal(a.begin(), a.end(), b.begin(), b.end(), near);
}

}  // namespace

Guide& Guide::of(engine::Node* node) {
    engine::Node* const scene = sceneOf(node);
    if (auto* const known = dynamic_cast<Guide*>(scene->childWithTag(kTag))) return *known;
    auto* const guide = createNode<Guide>();
    guide->setTag(kTag);
    scene->addChild(guide);
    return *guide;
}

void Guide::refuse() {
    engine::Node* const scene = engine::Director::instance().runningScene();
    auto* const guide = scene ? dynamic_cast<Guide*>(scene->childWithTag(kTag)) : nullptr;
    if (guide && guide->touched_) guide->end();
}

Guide::~Guide() { end(); }

void Guide::take(Panel* panel, TutorialUi* view, Controls controls) {
    panel_ = uniqued_from_object(panel);
    view_ = view;
    controls_ = std::move(controls);
    view_->passedCallback = [this] { touched_ = true; };
    if (!controls_) return present({});
    block(true);
    schedule(&Guide::watch);
}

void Guide::end() {
    withdraw();
    block(false);
    unschedule(&Guide::watch);
    panel_ = nullptr;
    view_ = nullptr;
    controls_ = nullptr;
    places_.clear();
    waited_ = 0;
    touched_ = false;
}

/// Called every frame to check whether the step's controls are visible and have stopped moving. They may appear after a
/// server response, move into place, or be recreated by their list.
void Guide::watch(float seconds) {
    const std::vector<engine::Node*> controls = controls_();
    for (engine::Node* const control : controls) hold(control);
    const std::vector<engine::Rect> places = placesOf(controls);
    const bool standsStill = areNear(places, std::exchange(places_, places));
    if (panel_->parent()) {
        if (standsStill) return;
        withdraw();
        if (touched_) return end();
        return block(true);
    }
    const engine::Node* const below = standsStill ? controls.front() : sceneOf(this);
    if (standsStill && !engine::TouchDispatcher::instance().modalOver(*below, blocker_.get())) return present(controls);
    // While a message box is open, the waiting time isn't counted, because the control may only appear after the player
    // has closed the box. While a popup is open, the time is counted: the player can't close the popup now, so waiting
    // longer wouldn't help.
    if (!isBelowBox(below, blocker_.get())) waited_ += seconds;
    if (waited_ > kTimeout) end();
}

void Guide::present(const std::vector<engine::Node*>& controls) {
    block(false);
    waited_ = 0;
    // Add the tutorial panel to the popup or scene that contains the control, so that message boxes are still drawn
    // above it.
    engine::Node* view = controls.empty() ? sceneOf(this) : controls.front();
    while (view->parent() && !view->parent()->isModal()) view = view->parent();
    view->addChild(panel_.get());
    std::vector<engine::Rect> places = places_;
    if (const auto row = firstRowOf(controls)) places.insert(places.begin(), *row);
    view_->pointAt(places);
}

void Guide::withdraw() {
    if (panel_) panel_->removeFromParent();
    for (const auto& list : std::exchange(held_, {}))
        if (const auto view = list.lock()) view->setLocked(false);
}

/// Scrolls the control into view in all scroll views that contain it, then locks them.
void Guide::hold(engine::Node* control) {
    for (engine::Node* above = control->parent(); above; above = above->parent()) {
        auto* const list = dynamic_cast<engine::ScrollView*>(above);
        if (!list || list->isLocked() || !list->container()) continue;
        const engine::Size size = control->contentSize();
        const engine::Point low = list->container()->toNodeSpace(control->toWorldSpace({0, 0}));
        list->show({low, size});
        list->setLocked(true);
        held_.emplace_back(list);
    }
}

void Guide::block(bool blocked) {
    if (blocker_) blocker_->removeFromParent();
    if (!blocked) return;
    if (!blocker_) blocker_ = uniqued_from_object<Panel>(createNode<Blocker>());
    sceneOf(this)->addChild(blocker_.get(), kBelowBoxes);
}

}  // namespace qorv::panel::tutorial
