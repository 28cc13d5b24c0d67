#include "engine/Button.h"

#include "engine/ScrollView.h"
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "support/Stage.h"

using namespace engine;
using testing::ElementsAre;

namespace {

SpriteFrame* picture(int size = 8) {
    return SpriteFrame::create(Texture::createFromPixels(size, size, std::vector<std::uint8_t>(size * size * 4)));
}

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
    ButtonTest() : button_(makeButton()) {
        button_->addHandler([this](Node*, ButtonEvent event) { told_ += nameOf(event); }, kAllButtonEvents);
    }
    Button* makeButton() const {
        Button* const button = onStage(Button::create(), {150, 120});
        button->setContentSize({100, 40});
        return button;
    }
    static constexpr Point kInside{150, 120};
    static constexpr Point kOutside{300, 120};
    Ref<Button> button_;
    std::string told_;
};

TEST_F(ButtonTest, ReportsEventsForEachGesture) {
    const auto hold = [](Point to) {
        press(kInside);
        slide(to);
    };
    const struct {
        const char* name;
        std::function<void()> play;
        const char* told;
    } kCases[] = {
        {"tap", [] { tap(kInside); }, "down click "},
        {"tap outside", [] { tap(kOutside); }, ""},
        {"drag in from outside", [] { press(kOutside), slide(kInside), lift(kInside); }, ""},
        {"drag out", [&] { hold(kOutside), lift(kOutside); }, "down out up "},
        {"drag out and back", [&] { hold(kOutside), slide(kInside), lift(kInside); }, "down out in click "},
        {"cancelled", [&] { hold(kInside), TouchDispatcher::instance().cancelled(); }, "down cancel "},
        {"second finger", [] { press(kInside), press(kOutside), lift(kInside); }, "down click "},
        {"disabled", [&] { button_->setEnabled(false), tap(kInside); }, ""},
        {"disabled during touch", [&] { press(kInside), button_->setEnabled(false), lift(kInside); }, "down up "},
        {"hidden", [&] { scene()->setVisible(false), tap(kInside), scene()->setVisible(true); }, ""},
        {"scene change pending",
         [&] { press(kInside), Director::instance().push(Scene::create()), lift(kInside), tap(kInside); },
         "down cancel "},
    };
    for (const auto& [name, play, told] : kCases) {
        told_.clear();
        button_->setEnabled(true);
        play();
        EXPECT_EQ(told_, told) << name;
        EXPECT_FALSE(button_->isHighlighted()) << name;
    }
}

TEST_F(ButtonTest, HandlerReceivesOnlyEventsInItsMask) {
    std::string held;
    button_->addHandler([&](Node*, ButtonEvent event) { held += nameOf(event); },
                        ButtonEvent::kDown | ButtonEvent::kUpInside | ButtonEvent::kUpOutside | ButtonEvent::kCancel);
    press(kInside);
    slide(kOutside);
    lift(kOutside);
    EXPECT_EQ(held, "down up ");
}

TEST_F(ButtonTest, RemovalFromSceneEndsTouch) {
    press(kInside);
    button_->removeFromParent();
    scene()->addChild(button_.get());
    EXPECT_EQ(button_->state(), ButtonState::kNormal);
    lift(kInside);
    EXPECT_EQ(told_, "down ");
    tap(kInside);
    EXPECT_EQ(told_, "down down click ");
}

TEST_F(ButtonTest, HandlerMayDestroyButtonPanelOrScene) {
    const std::function<void(Node*)> kEnds[] = {
        [](Node* button) { button->removeFromParent(); },
        [](Node* button) { button->parent()->removeFromParent(); },
        [](Node* button) { button->parent()->removeAllChildren(), Director::instance().replace(Scene::create()); },
    };
    for (const auto event : {ButtonEvent::kDown, ButtonEvent::kUpInside, ButtonEvent::kDragOut, ButtonEvent::kCancel})
        for (const auto& end : kEnds) {
            Node* const panel = onStage(Node::create());
            Button* const button = Button::create();
            button->setContentSize({50, 50});
            int calls = 0;
            button->addHandler(
                [&, data = std::string(100, 'x')](Node* self, ButtonEvent) {
                    end(self);
                    calls += int(data.size());  // fails if the handler was destroyed during its own call
                },
                unsigned(event));
            panel->addChild(button);
            frames(1);  // after this frame, only the panel keeps the button alive
            press({10, 10});
            slide({200, 200});
            slide({10, 10});
            if (event == ButtonEvent::kCancel) TouchDispatcher::instance().cancelled();
            lift({10, 10});
            EXPECT_EQ(calls, 100) << nameOf(event);
            frames(2);
            scene()->removeAllChildren();
        }
}

TEST_F(ButtonTest, ShowsTheTitleAndPictureOfItsState) {
    const Ref<SpriteFrame> normal = picture(), disabled = picture();
    const auto background = [&] { return dynamic_cast<NineSlice*>(button_->children().front()); };
    button_->setPicture(normal.get());
    button_->setTitle("Fight");
    button_->setTitle("Chosen", ButtonState::kSelected);
    EXPECT_EQ(button_->titleLabel()->text(), "Fight");
    EXPECT_EQ(background()->contentSize(), (Size{100, 40}));

    button_->setSelected(true);
    EXPECT_EQ(button_->titleLabel()->text(), "Chosen");
    EXPECT_EQ(background()->frame(), normal.get());

    button_->setEnabled(false);
    EXPECT_EQ(button_->titleLabel()->text(), "Fight");
    EXPECT_LT(background()->opacity(), 255) << "a disabled button without a disabled picture must be dimmed";
    button_->setPicture(disabled.get(), ButtonState::kDisabled);
    EXPECT_EQ(background()->frame(), disabled.get());
    EXPECT_EQ(background()->opacity(), 255);
}

TEST_F(ButtonTest, IgnoresTouchesOutsideEnclosingScrollView) {
    Node* const content = Node::create();
    content->setContentSize({100, 100});
    ScrollView* const view = onStage(ScrollView::create({100, 100}, content), {300, 100});
    button_->removeFromParent();
    button_->setPosition({100, 50});  // its right half is outside the view
    content->addChild(button_.get());
    tap({420, 150});
    EXPECT_EQ(told_, "");
    view->setTouchEnabled(false);  // otherwise, the view would claim the touch before the button
    tap({390, 150});
    EXPECT_EQ(told_, "down click ");
}

TEST_F(ButtonTest, SmallButtonHasLargerTouchArea) {
    button_->setContentSize({80, 20});  // covers the area from (110, 110) to (190, 130)
    Button* const below = makeButton();
    below->setContentSize({80, 20});
    below->setPosition({150, 99});  // 1 point below `button_`; receives touches first, because it was added later
    std::string toldBelow;
    below->addHandler([&](Node*, ButtonEvent) { toldBelow += "click "; });
    const struct {
        Point at;
        const char* told;
        const char* toldBelow;
    } kCases[] = {
        {{150, 134}, "down click ", ""}, {{150, 136}, "", ""},       {{106, 120}, "down click ", ""},
        {{150, 111}, "down click ", ""}, {{150, 108}, "", "click "}, {{150, 85}, "", "click "},
    };
    for (const auto& [at, told, alsoTold] : kCases) {
        told_.clear();
        toldBelow.clear();
        tap(at);
        EXPECT_EQ(told_, told) << at.x << "," << at.y;
        EXPECT_EQ(toldBelow, alsoTold) << at.x << "," << at.y;
    }
    below->setEnabled(false);
    told_.clear();
    tap({150, 108});
    EXPECT_EQ(told_, "") << "a tap on a disabled button must not reach its neighbour";
    below->removeFromParent();
    button_->setContentSize({100, 100});
    scene()->setScale(0.2f);  // the button is now 20 points high on the screen
    tap({30, 36});
    EXPECT_EQ(told_, "down click ");
    told_.clear();
    int taps = 0;
    scene()->setScale(0.83f);
    for (float x = 101; x < 200; x += 7, ++taps) tap({x * 0.83f, 100});
    scene()->setScale(1);
    EXPECT_EQ(told_.size(), std::string("down click ").size() * std::size_t(taps))
        << "every tap inside the scaled button must count";
}

/// Fixture with a menu of three items in a row, each of 50 x 50 points.
class MenuTest : public Stage {
protected:
    MenuTest() {
        for (int i = 0; i < 3; ++i) {
            MenuItem* const item = items_[i] = MenuItem::create();
            item->setContentSize({50, 50});
            item->setPosition({25 + 50.0f * float(i), 25});
            item->setHandler([this, i](Node*) { chosen_.push_back(i); });
            menu_->addChild(item);
        }
    }
    static Point at(int i) { return {25 + 50.0f * float(i), 25}; }
    Menu* const menu_ = onStage(Menu::create());
    MenuItem* items_[3];
    std::vector<int> chosen_;
};

TEST_F(MenuTest, ActivatesTheItemWhereTheFingerIsLifted) {
    press(at(0));
    EXPECT_TRUE(items_[0]->isSelected());
    slide(at(1));
    EXPECT_FALSE(items_[0]->isSelected());
    EXPECT_TRUE(items_[1]->isSelected());
    lift(at(2));
    EXPECT_THAT(chosen_, ElementsAre(2));

    press(at(0));
    lift({300, 300});
    items_[1]->setEnabled(false);
    tap(at(1));
    press(at(2));
    TouchDispatcher::instance().cancelled();
    EXPECT_THAT(chosen_, ElementsAre(2));
    for (const MenuItem* item : items_) EXPECT_FALSE(item->isSelected());
}

TEST_F(MenuTest, ItemHandlerMayRemoveMenu) {
    items_[0]->setHandler([this](Node*) {
        menu_->removeFromParent();
        chosen_.push_back(7);
    });
    frames(1);
    tap(at(0));
    EXPECT_THAT(chosen_, ElementsAre(7));
}
