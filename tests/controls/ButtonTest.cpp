/*
 * Tests how buttons and menus turn the touches of a finger into calls of their handlers. The tests
 * simulate gestures with `press`, `slide`, `lift`, `tap` and `cancelTouch()`, while handlers
 * registered by the fixtures or the tests record what they receive, so that a whole gesture can be
 * compared with one string or list. Several handlers remove their own button, menu or scene, which
 * checks that a node survives until its handler returns. Screen positions in the tests follow from
 * the positions and sizes of the nodes, so changing a layout means recalculating the touch points.
 */
#include "engine/Button.h"

#include "engine/ScrollView.h"
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "support/Stage.h"

using namespace engine;
using testing::ElementsAre;

namespace {

// The picture has four zero bytes for each pixel, so 256 bytes at the default size. Each call
// creates a new frame, which lets tests tell two pictures apart by their pointers although their
// pixels are equal.
SpriteFrame* createPicture(int size = 8) {
    return SpriteFrame::create(Texture::createFromPixels(size, size, std::vector<std::uint8_t>(size * size * 4)));
}

// Each name ends in a space, so that appended names form a readable log such as "down out up ".
// The return after the switch is reached only by a value that is none of the listed events.
const char* nameOf(ButtonEvent event) {
    switch (event) {
        case ButtonEvent::kDown:
            return "down ";
        case ButtonEvent::kDragIn:
            return "in ";
        case ButtonEvent::kDragOut:
            return "out ";
        case ButtonEvent::kUpInside:
            return "click ";
        case ButtonEvent::kUpOutside:
            return "up ";
        case ButtonEvent::kCancel:
            return "cancel ";
    }
    return "?";
}

}  // namespace

/// Fixture with a button that covers the area from (100, 100) to (200, 140).
class ButtonTest : public Stage {
protected:
    ButtonTest() : button_(addButton()) {
        button_->addHandler([this](Node*, ButtonEvent event) { events_ += nameOf(event); }, kAllButtonEvents);
    }
    // The position is the centre of the button: 150 ± 50 and 120 ± 20 give the area that the
    // fixture promises.
    Button* addButton() const {
        Button* const button = addToScene(Button::create(), {150, 120});
        button->setContentSize({100, 40});
        return button;
    }
    static constexpr Point kInside{150, 120};
    static constexpr Point kOutside{300, 120};
    // The reference keeps the button alive in tests that take it out of the scene and add it
    // again.
    Ref<Button> button_;
    std::string events_;
};

TEST_F(ButtonTest, ReportsEventsForEachGesture) {
    const auto pressAndSlideTo = [](Point to) {
        press(kInside);
        slide(to);
    };
    // Each expected string is the complete log of a gesture, so an additional event fails the test
    // just like a missing one. A touch that starts outside the button reports nothing, even if the
    // finger later enters it. Disabling the button during a touch turns the expected "click " into
    // "up ".
    const struct {
        const char* name;
        std::function<void()> makeGesture;
        const char* expectedEvents;
    } kCases[] = {
        {"tap", [] { tap(kInside); }, "down click "},
        {"tap outside", [] { tap(kOutside); }, ""},
        {"drag in from outside", [] { press(kOutside), slide(kInside), lift(kInside); }, ""},
        {"drag out", [&] { pressAndSlideTo(kOutside), lift(kOutside); }, "down out up "},
        {"drag out and back", [&] { pressAndSlideTo(kOutside), slide(kInside), lift(kInside); }, "down out in click "},
        {"cancelled", [&] { pressAndSlideTo(kInside), TouchDispatcher::instance().cancelTouch(); }, "down cancel "},
        {"second finger", [] { press(kInside), press(kOutside), lift(kInside); }, "down click "},
        {"disabled", [&] { button_->setEnabled(false), tap(kInside); }, ""},
        {"disabled during touch", [&] { press(kInside), button_->setEnabled(false), lift(kInside); }, "down up "},
        {"hidden", [&] { scene()->setVisible(false), tap(kInside), scene()->setVisible(true); }, ""},
        {"scene change pending",
         [&] { press(kInside), Director::instance().push(Scene::create()), lift(kInside), tap(kInside); },
         "down cancel "},
    };
    // All cases share one button, so the log and the enabled state are reset before each of them.
    // The case that pushes a scene must stay last, because nothing here undoes the push.
    for (const auto& [name, makeGesture, expectedEvents] : kCases) {
        events_.clear();
        button_->setEnabled(true);
        makeGesture();
        EXPECT_EQ(events_, expectedEvents) << name;
        // The highlight must be gone however the gesture ended, including by a cancellation or by
        // disabling the button.
        EXPECT_FALSE(button_->isHighlighted()) << name;
    }
}

TEST_F(ButtonTest, HandlerReceivesOnlyEventsInItsMask) {
    std::string receivedEvents;
    // This handler is added to the one from the fixture. The gesture also drags the finger out,
    // but `kDragOut` is missing from the mask, so "out " must not appear in this log.
    button_->addHandler([&](Node*, ButtonEvent event) { receivedEvents += nameOf(event); },
                        ButtonEvent::kDown | ButtonEvent::kUpInside | ButtonEvent::kUpOutside | ButtonEvent::kCancel);
    press(kInside);
    slide(kOutside);
    lift(kOutside);
    EXPECT_EQ(receivedEvents, "down up ");
}

TEST_F(ButtonTest, RemovalFromSceneEndsTouch) {
    press(kInside);
    button_->removeFromParent();
    // The button returns to the scene before the finger is lifted. If the old touch were still
    // active, the lift at the same place would count as a click.
    scene()->addChild(button_.get());
    EXPECT_EQ(button_->state(), ButtonState::kNormal);
    lift(kInside);
    // The removal itself isn't reported either: there is no "cancel " in the log.
    EXPECT_EQ(events_, "down ");
    tap(kInside);
    EXPECT_EQ(events_, "down down click ");
}

TEST_F(ButtonTest, HandlerMayDestroyButtonPanelOrScene) {
    // The removals grow in scope: the button alone, the panel that owns it, and finally all nodes
    // of the panel together with the running scene.
    const std::function<void(Node*)> kRemovals[] = {
        [](Node* button) { button->removeFromParent(); },
        [](Node* button) { button->parent()->removeFromParent(); },
        [](Node* button) { button->parent()->removeAllChildren(), Director::instance().replace(Scene::create()); },
    };
    // Combines four events with three removals, so twelve rounds. Each round builds a new panel
    // and button, because the previous ones have been removed.
    for (const auto event : {ButtonEvent::kDown, ButtonEvent::kUpInside, ButtonEvent::kDragOut, ButtonEvent::kCancel})
        for (const auto& removeNodes : kRemovals) {
            Node* const panel = addToScene(Node::create());
            Button* const button = Button::create();
            button->setContentSize({50, 50});
            int calls = 0;
            // A string of 100 characters is too long for the internal buffer of common string
            // implementations, so its data is on the heap and is freed along with the handler.
            button->addHandler(
                [&, data = std::string(100, 'x')](Node* clickedButton, ButtonEvent) {
                    removeNodes(clickedButton);
                    calls += int(data.size());  // reads freed memory if the handler was destroyed during its own call
                },
                unsigned(event));
            panel->addChild(button);
            runFrames(1);  // releases the autoreleased button, so that only the panel owns it
            // The full gesture produces each of the tested events once: the press gives `kDown`,
            // the first slide `kDragOut`, and the lift `kUpInside` after the finger has returned.
            // `kCancel` needs the explicit call before the lift.
            press({10, 10});
            slide({200, 200});
            slide({10, 10});
            if (event == ButtonEvent::kCancel) TouchDispatcher::instance().cancelTouch();
            lift({10, 10});
            // One call adds 100. A result of 200 would mean that the button was still receiving
            // touches after its removal, and 0 that the event never arrived.
            EXPECT_EQ(calls, 100) << nameOf(event);
            runFrames(2);
            // The first kind of removal leaves the empty panel behind, so the scene is emptied
            // before the next round.
            scene()->removeAllChildren();
        }
}

TEST_F(ButtonTest, ShowsTheTitleAndPictureOfItsState) {
    const Ref<SpriteFrame> normal = createPicture(), disabled = createPicture();
    // The background is the first child. It is looked up again for each check, so the test doesn't
    // depend on the button keeping the same node when its state changes.
    const auto background = [&] { return dynamic_cast<NineSlice*>(button_->children().front()); };
    button_->setPicture(normal.get());
    button_->setTitle("Fight");
    button_->setTitle("Chosen", ButtonState::kSelected);
    EXPECT_EQ(button_->titleLabel()->text(), "Fight");
    // The picture is only 8 x 8 points, so the background must have been stretched to the size of
    // the button.
    EXPECT_EQ(background()->contentSize(), (Size{100, 40}));

    button_->setSelected(true);
    EXPECT_EQ(button_->titleLabel()->text(), "Chosen");
    // The selected state has its own title but no picture, so it falls back to the picture of the
    // normal state.
    EXPECT_EQ(background()->frame(), normal.get());

    button_->setEnabled(false);
    // The button is still selected here, but being disabled takes precedence. As there is no title
    // for the disabled state, the normal one is shown rather than "Chosen".
    EXPECT_EQ(button_->titleLabel()->text(), "Fight");
    EXPECT_LT(background()->opacity(), 255) << "a disabled button without a disabled picture must be dimmed";
    button_->setPicture(disabled.get(), ButtonState::kDisabled);
    EXPECT_EQ(background()->frame(), disabled.get());
    EXPECT_EQ(background()->opacity(), 255);
}

TEST_F(ButtonTest, IgnoresTouchesOutsideEnclosingScrollView) {
    Node* const content = Node::create();
    content->setContentSize({100, 100});
    // The view covers x from 300 to 400, and the button is centred on its right edge, covering x
    // from 350 to 450. A tap at 420 therefore hits the button but not the view, and a tap at 390
    // hits both.
    ScrollView* const view = addToScene(ScrollView::create({100, 100}, content), {300, 100});
    button_->removeFromParent();
    button_->setPosition({100, 50});  // its right half is outside the view
    content->addChild(button_.get());
    tap({420, 150});
    EXPECT_EQ(events_, "");
    view->setTouchEnabled(false);  // keeps the view from claiming the touch before the button does
    tap({390, 150});
    EXPECT_EQ(events_, "down click ");
}

TEST_F(ButtonTest, SmallButtonHasLargerTouchArea) {
    button_->setContentSize({80, 20});  // covers the area from (110, 110) to (190, 130)
    // The lower button covers y from 89 to 109, which leaves a gap of 1 point below `button_`. The
    // enlarged touch areas of the two buttons therefore overlap.
    Button* const lowerButton = addButton();
    lowerButton->setContentSize({80, 20});
    lowerButton->setPosition({150, 99});  // 1 point below `button_`; receives touches first, because it was added later
    std::string lowerButtonEvents;
    lowerButton->addHandler([&](Node*, ButtonEvent) { lowerButtonEvents += "click "; });
    const struct {
        Point position;
        const char* expectedEvents;
        const char* expectedLowerButtonEvents;
    } kCases[] = {
        {{150, 134}, "down click ", ""}, {{150, 136}, "", ""},       {{106, 120}, "down click ", ""},
        {{150, 111}, "down click ", ""}, {{150, 108}, "", "click "}, {{150, 85}, "", "click "},
    };
    // A tap 4 points above the top edge at 130 still counts, but one 6 points above it doesn't.
    // Where the enlarged areas overlap, the button that really contains the point wins: y = 111
    // belongs to `button_`, although the lower button would be asked first, and y = 108 to the
    // lower one.
    for (const auto& [position, expectedEvents, expectedLowerButtonEvents] : kCases) {
        events_.clear();
        lowerButtonEvents.clear();
        tap(position);
        EXPECT_EQ(events_, expectedEvents) << position.x << "," << position.y;
        EXPECT_EQ(lowerButtonEvents, expectedLowerButtonEvents) << position.x << "," << position.y;
    }
    lowerButton->setEnabled(false);
    events_.clear();
    // The point is inside the disabled button and only 2 points below `button_`, so it would count
    // for `button_` if the disabled button let the touch through.
    tap({150, 108});
    EXPECT_EQ(events_, "") << "a tap on a disabled button must not reach its neighbour";
    lowerButton->removeFromParent();
    button_->setContentSize({100, 100});
    scene()->setScale(0.2f);  // the button is now 20 points high on the screen
    // The scaled button is centred at (30, 24) and ends at y = 34. The tap is 2 points above that,
    // so the touch area must be enlarged according to the size on the screen, not the unscaled
    // height of 100.
    tap({30, 36});
    EXPECT_EQ(events_, "down click ");
    events_.clear();
    constexpr float kScale = 0.83f;
    int taps = 0;
    scene()->setScale(kScale);
    // Taps at 15 positions from x = 101 to 199, converted to screen coordinates. At this scale the
    // products are rounded, and no tap near an edge may get lost because of that.
    for (float x = 101; x < 200; x += 7) {
        tap({x * kScale, 100});
        ++taps;
    }
    scene()->setScale(1);
    EXPECT_EQ(events_.size(), std::string("down click ").size() * std::size_t(taps))
        << "every tap inside the scaled button must count";
}

/// Fixture with a menu of three items in a row, each of 50 x 50 points.
class MenuTest : public Stage {
protected:
    // The menu already exists here, because default member initializers run before the constructor
    // body. Each handler captures its own copy of `i`, so it records the index of its item.
    MenuTest() {
        for (int i = 0; i < 3; ++i) {
            MenuItem* const item = items_[i] = MenuItem::create();
            item->setContentSize({50, 50});
            item->setPosition(centerOfItem(i));
            item->setHandler([this, i](Node*) { clickedItems_.push_back(i); });
            menu_->addChild(item);
        }
    }
    // Item 2, for example, is centred at (125, 25). The same point serves as position in the menu
    // and as touch position.
    static Point centerOfItem(int index) { return {25 + 50.0f * float(index), 25}; }
    Menu* const menu_ = addToScene(Menu::create());
    MenuItem* items_[3];
    std::vector<int> clickedItems_;
};

TEST_F(MenuTest, ActivatesTheItemWhereTheFingerIsLifted) {
    press(centerOfItem(0));
    EXPECT_TRUE(items_[0]->isSelected());
    slide(centerOfItem(1));
    EXPECT_FALSE(items_[0]->isSelected());
    EXPECT_TRUE(items_[1]->isSelected());
    // The finger was last seen on item 1, so the position of the lift alone decides which item is
    // activated.
    lift(centerOfItem(2));
    EXPECT_THAT(clickedItems_, ElementsAre(2));

    press(centerOfItem(0));
    lift({300, 300});
    items_[1]->setEnabled(false);
    tap(centerOfItem(1));
    press(centerOfItem(2));
    TouchDispatcher::instance().cancelTouch();
    // The list still holds only the first click: lifting outside the menu, tapping a disabled item
    // and cancelling the touch activate nothing.
    EXPECT_THAT(clickedItems_, ElementsAre(2));
    for (const MenuItem* item : items_) EXPECT_FALSE(item->isSelected());
}

TEST_F(MenuTest, ItemHandlerMayRemoveMenu) {
    // The second statement uses the captured `this` after the menu has been removed, so the
    // handler must stay alive until it returns.
    items_[0]->setHandler([this](Node*) {
        menu_->removeFromParent();
        clickedItems_.push_back(7);
    });
    // Releases the autoreleased menu, so that only the scene owns it and the removal would really
    // destroy it.
    runFrames(1);
    tap(centerOfItem(0));
    EXPECT_THAT(clickedItems_, ElementsAre(7));
}
