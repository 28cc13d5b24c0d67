/*
 * Tests the offset limits, dragging, momentum, bouncing and animated scrolling of scroll views.
 * The offset is the position of the content's bottom left corner in the view: with a view height
 * of 100 it runs from 100 minus the content height, which shows the top, up to 0, which shows the
 * bottom. Moving the finger up therefore increases it. The fixture is the delegate of the views
 * and records each reported offset, and the tests advance time with `runFrames`, on which
 * animations and momentum depend.
 */
#include "engine/ScrollView.h"

#include "engine/Button.h"
#include "support/Stage.h"

using namespace engine;

namespace {

Node* createNodeWithSize(Size size) {
    Node* const node = Node::create();
    node->setContentSize(size);
    return node;
}

}  // namespace

/// Fixture for scroll views that cover the area from (0, 0) to (100, 100).
class ScrollViewTest : public Stage, protected ScrollDelegate {
protected:
    // The delegate is set last, so that `reportedOffsets_` contains nothing from the set-up.
    ScrollView* addScrollView(Size contentSize, ScrollDirection direction = ScrollDirection::kVertical) {
        ScrollView* const view = addToScene(ScrollView::create({100, 100}, createNodeWithSize(contentSize)));
        view->setDirection(direction);
        view->setDelegate(this);
        return view;
    }
    void onScrolled(ScrollView* view) override { reportedOffsets_.push_back(view->offset()); }
    std::vector<Point> reportedOffsets_;
};

TEST_F(ScrollViewTest, KeepsTheOffsetWithinItsLimits) {
    // For a content height of 300 the lower limit is 100 - 300 = -200, so -900 becomes -200 and 10
    // becomes 0. Content with a height of 40 has the fixed offset 60, which puts its top edge at
    // 100. The views scroll vertically by default, but `setOffset` moves them horizontally too.
    const struct {
        Size contentSize;
        Point requestedOffset, expectedOffset;
    } kCases[] = {
        {{100, 300}, {0, -50}, {0, -50}},     {{100, 300}, {0, 10}, {0, 0}}, {{100, 300}, {0, -900}, {0, -200}},
        {{300, 100}, {-900, 0}, {-200, 0}},   {{100, 40}, {0, 0}, {0, 60}},  // small content is aligned to the top
        {{40, 100}, {30, 0}, {0, 0}},                                        // small content is aligned to the left
        {{300, 300}, {-20, -30}, {-20, -30}},
    };
    for (const auto& [contentSize, requestedOffset, expectedOffset] : kCases) {
        ScrollView* const view = addScrollView(contentSize);
        EXPECT_EQ(view->offset(), (Point{0, 100 - contentSize.height}))
            << "the view must initially show the top left of its content";
        view->setOffset(requestedOffset);
        EXPECT_EQ(view->offset(), expectedOffset);
        // The corrected offset is reported, not the requested one. A call that changes nothing is
        // reported as well: the content of 40 x 100 starts at (0, 0) and stays there, while the
        // last entry of the case before it is (0, 60).
        EXPECT_EQ(reportedOffsets_.back(), expectedOffset);
    }
}

TEST_F(ScrollViewTest, UsesNewSizeOfResizedContainer) {
    ScrollView* const view = addScrollView({100, 100});
    // Changes the container without informing the view, so the view must calculate its limits from
    // the current size: 100 - 500 = -400.
    view->container()->setContentSize({100, 500});
    EXPECT_EQ(view->minOffset().y, -400);
    view->setOffset({0, -400});
    EXPECT_EQ(view->offset().y, -400);
}

TEST_F(ScrollViewTest, AnimatedScrollStopsWithContainerActions) {
    ScrollView* const view = addScrollView({100, 1100});
    // The second argument is the duration in seconds. The offset must not change before the first
    // frame.
    view->setOffset({0, 0}, 0.5f);
    EXPECT_EQ(view->offset().y, -1000);
    runFrames(15);
    EXPECT_GT(view->offset().y, -1000);
    EXPECT_LT(view->offset().y, 0);
    // Nearly every one of the 15 frames must report its offset, not just the end of the animation.
    EXPECT_GE(reportedOffsets_.size(), 14u);
    runFrames(16);
    EXPECT_EQ(view->offset().y, 0);

    view->setOffset({0, -1000}, 0.5f);
    runFrames(10);
    // The animation runs as an action of the container, so stopping the container's actions leaves
    // the content where it is.
    view->container()->stopAllActions();
    const Point stoppedOffset = view->offset();
    runFrames(30);
    EXPECT_EQ(view->offset(), stoppedOffset);
}

TEST_F(ScrollViewTest, DragStartsAfterMinimumDistance) {
    ScrollView* const view = addScrollView({100, 1100});
    press({50, 10});
    // The finger moves 40 points sideways but only 6.9 vertically, just below the distance of 7
    // that starts a drag.
    slide({90, 16.9f});  // ignored: the view only scrolls vertically
    EXPECT_FALSE(view->hasTouchMoved());
    EXPECT_TRUE(reportedOffsets_.empty());
    slide({50, 17});  // scrolling starts after 7 points
    EXPECT_TRUE(view->hasTouchMoved());
    EXPECT_EQ(view->offset().y, -1000) << "the content must not jump when the drag starts";
    // The finger moves another 30 points after the start of the drag, and the content follows
    // exactly: -1000 + 30 = -970.
    slide({50, 47});
    EXPECT_EQ(view->offset().y, -970);
    runFrames(10);  // pauses before lifting the finger, to prevent momentum scrolling
    lift({50, 47});
    runFrames(30);
    EXPECT_EQ(view->offset().y, -970);
    EXPECT_FALSE(view->isTouched());
}

TEST_F(ScrollViewTest, DragFromButtonScrollsAndCancelsClick) {
    ScrollView* const view = addScrollView({100, 1000});
    std::string buttonEvents;
    auto* const button = engine::Button::create();
    button->setContentSize({60, 30});
    // With the initial offset of 100 - 1000 = -900, the centre of the button appears at y = 50 in
    // the view.
    button->setPosition({50, 950});  // at the top of the content
    button->setTouchPriority(-1);
    button->addHandler(
        [&](engine::Node*, engine::ButtonEvent event) {
            // Logs a cancellation as "!" and all other events as ".", so ".!" means a press that
            // was then cancelled.
            buttonEvents += event == engine::ButtonEvent::kCancel ? "!" : ".";
        },
        engine::kAllButtonEvents);
    view->container()->addChild(button);
    const engine::Point buttonCenter = button->toWorldSpace({30, 15});
    const float initialOffset = view->offset().y;
    press(buttonCenter);
    slide({buttonCenter.x, buttonCenter.y + 3});
    EXPECT_EQ(buttonEvents, ".") << "a drag of 3 points must not cancel the click";
    slide({buttonCenter.x, buttonCenter.y + 40});
    slide({buttonCenter.x, buttonCenter.y + 60});
    EXPECT_EQ(buttonEvents, ".!");
    // The finger has moved 60 points in all. The lower bound of 40 leaves room for the distance
    // that only starts the drag.
    EXPECT_GT(view->offset().y, initialOffset + 40);
    lift({buttonCenter.x, buttonCenter.y + 60});
    // After the cancellation, lifting the finger must not produce another event.
    EXPECT_EQ(buttonEvents, ".!");

    view->setLocked(true);
    view->setOffset({0, view->minOffset().y});
    const float lockedOffset = view->offset().y;
    // The content has moved since the drag, so the position of the button on the screen is
    // calculated again.
    const engine::Point newButtonCenter = button->toWorldSpace({30, 15});
    press(newButtonCenter);
    // 12 points would be enough to start a drag, but they keep the finger inside the button, which
    // reaches 15 points below its centre. The lift therefore counts as a click and adds the second
    // dot.
    slide({newButtonCenter.x, newButtonCenter.y - 12});
    lift({newButtonCenter.x, newButtonCenter.y - 12});
    EXPECT_EQ(buttonEvents, ".!..") << "a locked view must not cancel the button's touch";
    EXPECT_EQ(view->offset().y, lockedOffset);
}

TEST_F(ScrollViewTest, FlickSlowsDownAndStopsOnTouch) {
    // The content is so high that the momentum can't reach a limit, which would stop the view for
    // another reason.
    ScrollView* const view = addScrollView({100, 5100});
    drag({50, 10}, {50, 90});
    // There is no pause before the lift, so the view keeps the speed of the finger.
    lift({50, 90});
    const float offsetAtLift = view->offset().y;
    runFrames(10);
    const float distanceInFirstFrames = view->offset().y - offsetAtLift;
    runFrames(50);
    const float offsetBeforeLastFrames = view->offset().y;
    // Compares frames 61 to 70 with the first ten after the lift, to show that the movement loses
    // speed.
    runFrames(10);
    const float distanceInLastFrames = view->offset().y - offsetBeforeLastFrames;
    EXPECT_GT(distanceInFirstFrames, 20);
    EXPECT_LT(distanceInLastFrames, distanceInFirstFrames / 2);

    drag({50, 10}, {50, 90});
    lift({50, 90});
    press({50, 50});
    const Point touchedOffset = view->offset();
    runFrames(10);
    EXPECT_EQ(view->offset(), touchedOffset);
    // The second touch didn't move, so lifting it must not revive the momentum that it stopped.
    lift({50, 50});
    runFrames(300);
    EXPECT_EQ(view->offset(), touchedOffset);
}

TEST_F(ScrollViewTest, BouncesBackFromBeyondItsLimits) {
    ScrollView* const view = addScrollView({100, 300});
    // The first 7 of these 67 points only start the drag. The view is already at its limit, so the content then moves
    // half as far as the finger.
    drag({50, 90}, {50, 23});
    // The limit is 100 - 300 = -200, and the 60 points after the start of the drag count half.
    EXPECT_FLOAT_EQ(view->offset().y, -200 - 30);
    // The finger rests before it is lifted, so the return to the limit isn't mixed with momentum.
    runFrames(20);
    lift({50, 23});
    runFrames(60);
    EXPECT_EQ(view->offset().y, -200);

    view->setBounces(false);
    drag({50, 90}, {50, 20});
    lift({50, 20});
    // Without bouncing the content never leaves its limit, so the offset is right without running
    // a frame.
    EXPECT_EQ(view->offset().y, -200);

    // Removing the view from the scene must end the bounce immediately.
    view->setBounces(true);
    drag({50, 90}, {50, 20});
    const Ref<ScrollView> keepAlive(view);
    view->removeFromParent();
    scene()->addChild(view);
    // No frame has run since the removal, so the view must have returned to its limit at once
    // instead of continuing an animation.
    EXPECT_EQ(view->offset().y, -200);
    EXPECT_FALSE(view->isTouched());
}

TEST_F(ScrollViewTest, CanBeDraggedAgainAfterInterruptedDrag) {
    ScrollView* const view = addScrollView({100, 1100});
    drag({50, 10}, {50, 47});
    // The view doesn't receive the following lift, so it has to forget the touch when touches are
    // disabled. Otherwise the next drag would start from outdated state.
    view->setTouchEnabled(false);
    lift({50, 47});
    view->setTouchEnabled(true);
    view->setOffset({0, -1000});
    drag({50, 10}, {50, 47});
    // The second drag behaves like a first one: 7 of its 37 points start it, and the other 30 move
    // the content from -1000 to -970.
    EXPECT_NEAR(view->offset().y, -970, 0.01f);
}

TEST_F(ScrollViewTest, DelegateMayRemoveViewWhileScrolling) {
    struct : ScrollDelegate {
        void onScrolled(ScrollView* view) override {
            view->removeFromParent();
            ++calls;
        }
        int calls = 0;
    } delegate;
    // Scrolls in the three ways that report offsets: directly, by animation and by finger. Each
    // would normally go on after the first report, except the direct one.
    const std::function<void(ScrollView*)> kScrollActions[] = {
        [](ScrollView* view) {
            view->setOffset({0, 0});
        },
        [](ScrollView* view) {
            view->setOffset({0, 0}, 0.5f);
            runFrames(5);
        },
        [](ScrollView*) {
            drag({50, 10}, {50, 90});
            lift({50, 90});
        },
    };
    for (const auto& scroll : kScrollActions) {
        ScrollView* const view = addScrollView({100, 300});
        view->setDelegate(&delegate);
        runFrames(1);  // releases the autoreleased view, so that only the scene owns it
        // The view may be destroyed during this call, so `view` must not be used afterwards.
        scroll(view);
        runFrames(5);
    }
    // Each action reports once and then falls silent, although the animation, the drag and the
    // additional frames would otherwise give more reports.
    EXPECT_EQ(delegate.calls, 3);
}
