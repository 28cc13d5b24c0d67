#include "engine/ScrollView.h"

#include "engine/Button.h"
#include "support/Stage.h"

using namespace engine;

namespace {

Node* sized(Size size) {
    Node* const node = Node::create();
    node->setContentSize(size);
    return node;
}

}  // namespace

/// Fixture for scroll views that cover the area from (0, 0) to (100, 100).
class ScrollViewTest : public Stage, protected ScrollDelegate {
protected:
    ScrollView* make(Size content, ScrollDirection direction = ScrollDirection::kVertical) {
        ScrollView* const view = onStage(ScrollView::create({100, 100}, sized(content)));
        view->setDirection(direction);
        view->setDelegate(this);
        return view;
    }
    void onScrolled(ScrollView* view) override { reported_.push_back(view->offset()); }
    std::vector<Point> reported_;
};

TEST_F(ScrollViewTest, KeepsTheOffsetWithinItsLimits) {
    const struct {
        Size content;
        Point asked, got;
    } kCases[] = {
        {{100, 300}, {0, -50}, {0, -50}},     {{100, 300}, {0, 10}, {0, 0}}, {{100, 300}, {0, -900}, {0, -200}},
        {{300, 100}, {-900, 0}, {-200, 0}},   {{100, 40}, {0, 0}, {0, 60}},  // small content is aligned to the top
        {{40, 100}, {30, 0}, {0, 0}},                                        // small content is aligned to the left
        {{300, 300}, {-20, -30}, {-20, -30}},
    };
    for (const auto& [content, asked, got] : kCases) {
        ScrollView* const view = make(content);
        EXPECT_EQ(view->offset(), (Point{0, 100 - content.height}))
            << "the view must initially show the top left of its content";
        view->setOffset(asked);
        EXPECT_EQ(view->offset(), got);
        EXPECT_EQ(reported_.back(), got);
    }
}

TEST_F(ScrollViewTest, UsesNewSizeOfResizedContainer) {
    ScrollView* const view = make({100, 100});
    view->container()->setContentSize({100, 500});
    EXPECT_EQ(view->minOffset().y, -400);
    view->setOffset({0, -400});
    EXPECT_EQ(view->offset().y, -400);
}

TEST_F(ScrollViewTest, AnimatedScrollStopsWithContainerActions) {
    ScrollView* const view = make({100, 1100});
    view->setOffset({0, 0}, 0.5f);
    EXPECT_EQ(view->offset().y, -1000);
    frames(15);
    EXPECT_GT(view->offset().y, -1000);
    EXPECT_LT(view->offset().y, 0);
    EXPECT_GE(reported_.size(), 14u);
    frames(16);
    EXPECT_EQ(view->offset().y, 0);

    view->setOffset({0, -1000}, 0.5f);
    frames(10);
    view->container()->stopAllActions();
    const Point stopped = view->offset();
    frames(30);
    EXPECT_EQ(view->offset(), stopped);
}

TEST_F(ScrollViewTest, DragStartsAfterMinimumDistance) {
    ScrollView* const view = make({100, 1100});
    press({50, 10});
    slide({90, 16.9f});  // ignored: the view only scrolls vertically
    EXPECT_FALSE(view->hasTouchMoved());
    EXPECT_TRUE(reported_.empty());
    slide({50, 17});  // scrolling starts after 7 points
    EXPECT_TRUE(view->hasTouchMoved());
    EXPECT_EQ(view->offset().y, -1000) << "the content must not jump when the drag starts";
    slide({50, 47});
    EXPECT_EQ(view->offset().y, -970);
    frames(10);  // the finger rests before it is lifted, so the content doesn't keep scrolling
    lift({50, 47});
    frames(30);
    EXPECT_EQ(view->offset().y, -970);
    EXPECT_FALSE(view->isDragging());
}

TEST_F(ScrollViewTest, DragFromButtonScrollsAndCancelsClick) {
    ScrollView* const view = make({100, 1000});
    std::string told;
    auto* const button = engine::Button::create();
    button->setContentSize({60, 30});
    button->setPosition({50, 950});  // at the top of the content
    button->setTouchPriority(-1);
    button->addHandler(
        [&](engine::Node*, engine::ButtonEvent event) { told += event == engine::ButtonEvent::kCancel ? "!" : "."; },
        engine::kAllButtonEvents);
    view->container()->addChild(button);
    const engine::Point place = button->toWorldSpace({30, 15});
    const float before = view->offset().y;
    press(place);
    slide({place.x, place.y + 3});
    EXPECT_EQ(told, ".") << "a drag of 3 points must not cancel the click";
    slide({place.x, place.y + 40});
    slide({place.x, place.y + 60});
    EXPECT_EQ(told, ".!");
    EXPECT_GT(view->offset().y, before + 40);
    lift({place.x, place.y + 60});
    EXPECT_EQ(told, ".!");

    view->setLocked(true);
    view->setOffset({0, view->minOffset().y});
    const float now = view->offset().y;
    const engine::Point there = button->toWorldSpace({30, 15});
    press(there);
    slide({there.x, there.y - 12});
    lift({there.x, there.y - 12});
    EXPECT_EQ(told, ".!..") << "a locked view must not cancel the button's touch";
    EXPECT_EQ(view->offset().y, now);
}

TEST_F(ScrollViewTest, FlickSlowsDownAndStopsOnTouch) {
    ScrollView* const view = make({100, 5100});
    drag({50, 10}, {50, 90});
    lift({50, 90});
    const float lifted = view->offset().y;
    frames(10);
    const float early = view->offset().y - lifted;
    frames(50);
    const float before = view->offset().y;
    frames(10);
    const float late = view->offset().y - before;
    EXPECT_GT(early, 20);
    EXPECT_LT(late, early / 2);

    drag({50, 10}, {50, 90});
    lift({50, 90});
    press({50, 50});
    const Point caught = view->offset();
    frames(10);
    EXPECT_EQ(view->offset(), caught);
    lift({50, 50});
    frames(300);
    EXPECT_EQ(view->offset(), caught);
}

TEST_F(ScrollViewTest, BouncesBackFromBeyondItsLimits) {
    ScrollView* const view = make({100, 300});
    drag({50, 90}, {50, 23});  // 67 points: 7 to start scrolling, and 60 beyond the limit
    EXPECT_FLOAT_EQ(view->offset().y, -200 - 30);
    frames(20);
    lift({50, 23});
    frames(60);
    EXPECT_EQ(view->offset().y, -200);

    view->setBounces(false);
    drag({50, 90}, {50, 20});
    lift({50, 20});
    EXPECT_EQ(view->offset().y, -200);

    // Removing the view from the scene must end the bounce immediately.
    view->setBounces(true);
    drag({50, 90}, {50, 20});
    const Ref<ScrollView> alive(view);
    view->removeFromParent();
    scene()->addChild(view);
    EXPECT_EQ(view->offset().y, -200);
    EXPECT_FALSE(view->isDragging());
}

TEST_F(ScrollViewTest, CanBeDraggedAgainAfterInterruptedDrag) {
    ScrollView* const view = make({100, 1100});
    drag({50, 10}, {50, 47});
    view->setTouchEnabled(false);
    lift({50, 47});
    view->setTouchEnabled(true);
    view->setOffset({0, -1000});
    drag({50, 10}, {50, 47});
    EXPECT_NEAR(view->offset().y, -970, 0.01f);
}

TEST_F(ScrollViewTest, DelegateMayRemoveViewWhileScrolling) {
    struct : ScrollDelegate {
        void onScrolled(ScrollView* view) override { view->removeFromParent(), ++calls; }
        int calls = 0;
    } ends;
    const std::function<void(ScrollView*)> kWays[] = {
        [](ScrollView* view) {
            view->setOffset({0, 0});
        },
        [](ScrollView* view) {
            view->setOffset({0, 0}, 0.5f), frames(5);
        },
        [](ScrollView*) {
            drag({50, 10}, {50, 90}), lift({50, 90});
        },
    };
    for (const auto& scroll : kWays) {
        ScrollView* const view = make({100, 300});
        view->setDelegate(&ends);
        frames(1);  // after this frame, only the scene keeps the view alive
        scroll(view);
        frames(5);
    }
    EXPECT_EQ(ends.calls, 3);
}
