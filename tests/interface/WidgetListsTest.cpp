// Tests for list widgets: a strip of icons, a scroll view with a scroll bar, and list cells that show several records
// each.
#include "control/IconStrip.h"
#include "control/ScrollViewWithBar.h"
#include "control/tableview/GridList.h"
#include "engine/Audio.h"
#include "interface/Screen.h"

using namespace qorv;
using namespace qorv::control;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Icon : LayoutWidget<Icon, StripIcon> {
    static constexpr auto kClass = "test::Icon";
    static constexpr auto kLayout = "interface/%s/test/icon";
};

/// One of several slots in a list cell, with a button of its own.
struct Place : LayoutWidget<Place, engine::Layer> {
    static constexpr auto kClass = "test::Place";
    static constexpr auto kLayout = "interface/%s/test/place";
    static void bind(Binding<Place>& b) {
        b.members({BOUND(nameLabel_)});
        b.codes(&Place::clickCallback, {{"onButtonClicked", 5}});
    }
    std::function<void(int code)> clickCallback;
    Owned<engine::TextLabel> nameLabel_;
};

struct Shelf : tableview::GridList<Shelf, Place, 4, kSceneLists> {
    static constexpr auto kClass = "test::Shelf";
    static constexpr auto kLayout = "interface/%s/test/shelf";
    unsigned recordCount() const { return unsigned(things.size()); }
    void showRecord(Place& place, unsigned record) { place.nameLabel_->setText(things[record]); }
    std::vector<std::string> things;
};

class WidgetLists : public Interface {
protected:
    WidgetLists() {
        layout("icon", R"(test::Icon size=100x60
  Sprite id=mark frame=star.png at=50,30
  timeline normal
    mark opacity 0=100
  timeline highlight
    mark opacity 0=255
  timeline disable
    mark opacity 0=30
)");
        layout("place", R"(test::Place size=100x50
  Text member=nameLabel_ at=50,40
  Button on=onButtonClicked size=40x20 at=20,10
)");
        layout("shelf", "test::Shelf size=400x100\n");
    }
    void layout(const std::string& name, const std::string& text) const {
        write(".com.kestovia.tovas/library/DLC/interface/zh/test/" + name + ".layout", text);
    }
};

// --- Strip of icons

class IconWidgetLists : public WidgetLists {
protected:
    /// Creates ten icons, each 100 points wide. The strip is 300 points wide, and its left edge is at x = 90.
    IconWidgetLists() : strip(createNode<IconStrip>()) {
        strip->setContentSize({300, 60});
        strip->setPosition({90, 100});
        for (int i = 0; i < 10; ++i) strip->addIcon(Icon::load());
        strip->choiceCallback = [this](unsigned index) { told.push_back(index); };
        screen->addChild(strip.get());
    }
    void tapIcon(unsigned index) const {
        press(strip->icon(index)->toWorldSpace({50, 30}));
        play(0.1);
    }
    float middleOf(unsigned index) const { return strip->icon(index)->toWorldSpace({50, 30}).x; }

    engine::Ref<IconStrip> strip;
    std::vector<unsigned> told;
};

TEST_F(IconWidgetLists, ReportsOnlyLastChoiceAndScrollsToIt) {
    tapIcon(1);
    tapIcon(2);
    tapIcon(1);
    tapIcon(2);
    EXPECT_THAT(told, IsEmpty());
    play(0.3);
    EXPECT_THAT(told, ElementsAre(2u));
    EXPECT_NEAR(middleOf(2), 240, 0.5f);
    EXPECT_EQ(strip->icon(1)->state(), StripIcon::kNormal);
    EXPECT_EQ(strip->icon(2)->state(), StripIcon::kHighlight);
    engine::Audio::instance().forgetPlayedEffects();
    tapIcon(2);
    play(0.3);
    EXPECT_THAT(told, ElementsAre(2u)) << "tapping the selected icon again must not report it";
    EXPECT_THAT(engine::Audio::instance().playedEffects(), IsEmpty());
    strip->choose(9);
    play(0.3);
    EXPECT_NEAR(middleOf(9), 340, 0.5f) << "the strip must not scroll past its last icon";
}

TEST_F(IconWidgetLists, DraggingOrDisabledIconSelectsNothing) {
    strip->icon(1)->setState(StripIcon::kDisabled);
    tapIcon(1);
    auto& finger = engine::TouchDispatcher::instance();
    finger.began({340, 130});
    for (float x = 330; x > 200; x -= 10) {
        finger.moved({x, 130});
        play(1.0 / 30);
    }
    finger.ended({200, 130});
    finger.began({340, 130});  // the finger leaves the strip before it is lifted
    finger.moved({340, 250});
    finger.ended({340, 250});
    strip->choose(10);
    play(1);
    EXPECT_EQ(strip->chosen(), IconStrip::kNone);
    EXPECT_THAT(told, IsEmpty());
}

TEST_F(IconWidgetLists, ExpandedIconMovesFollowingIcons) {
    strip->icon(1)->setContentSize({180, 60});
    EXPECT_EQ(strip->icon(0)->position(), (engine::Point{0, 0}));
    EXPECT_EQ(strip->icon(2)->position(), (engine::Point{280, 0}));
    EXPECT_EQ(strip->container()->contentSize(), (engine::Size{1080, 60}));
    strip->scrollToIcon(*strip->icon(9), 0);
    strip->icon(1)->setContentSize({100, 60});
    EXPECT_NEAR(middleOf(9), 340, 0.5f) << "no gap may remain after the last icon";
    strip->setLocked(true);
    tapIcon(8);
    play(0.5);
    EXPECT_NEAR(middleOf(9), 340, 0.5f);
    EXPECT_THAT(told, ElementsAre(8u));
}

TEST_F(IconWidgetLists, VerticalStripShowsFirstIconAtTop) {
    strip->removeIcons();
    EXPECT_EQ(strip->chosen(), IconStrip::kNone);
    strip->setDirection(engine::ScrollDirection::kVertical);
    for (int i = 0; i < 3; ++i) strip->addIcon(Icon::load());
    const float height = strip->icon(0)->contentSize().height, top = strip->position().y + 60;
    const auto topOf = [&](unsigned index) { return strip->icon(index)->toWorldSpace({0, height}).y; };
    EXPECT_NEAR(topOf(0), top, 0.5f);
    EXPECT_NEAR(topOf(1), top - height, 0.5f);
    strip->choose(1);
    play(0.5);
    EXPECT_NEAR(topOf(1), top - 30 + height / 2, 0.5f);
}

TEST_F(IconWidgetLists, ReportsPendingChoiceAfterReopening) {
    tapIcon(2);
    strip->removeFromParent();
    play(1);
    EXPECT_THAT(told, IsEmpty());
    screen->addChild(strip.get());
    play(0.3);
    EXPECT_THAT(told, ElementsAre(2u));
    strip->removeFromParent();
    screen->addChild(strip.get());
    play(0.3);
    EXPECT_THAT(told, ElementsAre(2u));
}

// --- Scroll view with a scroll bar

TEST_F(WidgetLists, ScrollBarShowsPositionAndLengthOfPage) {
    layout("page", R"(Node size=480x320
  control::ScrollViewWithBar id=view size=200x100 at=100,100
    Node size=200x400
  control::ScrollBar id=bar size=8x100 at=320,100
    Sprite member=background_ frame=star.png size=8x100 at=4,50
    Sprite member=progressBar_ frame=star.png size=8x100 at=4,50
)");
    engine::Node* const page = loadLayoutRoot("interface/%s/test/page", [](engine::LoaderLibrary& library) {
        ScrollViewWithBarAndTouchPriority<kSceneScrollViews>::registerToNodeLoader(library);
        ScrollBar::registerToNodeLoader(library);
    });
    auto& view = *dynamic_cast<ScrollViewWithBar*>(page->children()[0]);
    auto& bar = *dynamic_cast<ScrollBar*>(page->children()[1]);
    view.setScrollBar(&bar);
    const auto& thumb = *dynamic_cast<engine::ProgressBar*>(bar.children().back());
    const float top = thumb.position().y;
    screen->addChild(page);
    EXPECT_FLOAT_EQ(thumb.percentage(), 25);

    view.setOffset({0, 0});
    EXPECT_FLOAT_EQ(thumb.position().y, top - 75)
        << "the thumb must be at the bottom when the end of the page is shown";
    const engine::Ref<engine::Node> shorter = engine::Node::create();
    shorter->setContentSize({200, 200});
    view.showPage(shorter.get());
    EXPECT_FLOAT_EQ(thumb.percentage(), 50);
    EXPECT_FLOAT_EQ(thumb.position().y, top);
    EXPECT_FLOAT_EQ(view.offset().y, -100);

    view.setOffset({0, -20});
    page->retain();
    page->removeFromParent();
    screen->addChild(page);
    page->release();
    EXPECT_FLOAT_EQ(view.offset().y, -100) << "the page must return to the top when it is shown again";

    const engine::Ref<engine::Node> short1 = engine::Node::create();
    short1->setContentSize({200, 50});
    view.showPage(short1.get());
    EXPECT_FALSE(bar.isVisible()) << "the bar must be hidden if the whole page fits";
    view.showPage(shorter.get());
    EXPECT_TRUE(bar.isVisible());

    shorter->setContentSize({200, 100'000});
    view.scrollToTop();
    EXPECT_FLOAT_EQ(thumb.percentage(), 16) << "the thumb must keep a minimum length";
    view.setOffset({0, 0});
    EXPECT_FLOAT_EQ(thumb.position().y, top - 84);
}

// --- Cells with several records

TEST_F(WidgetLists, CellWithSeveralRecordsReportsTappedRecord) {
    const engine::Ref<Shelf> shelf = Shelf::load();
    for (int i = 0; i < 9; ++i) shelf->things.push_back("thing " + std::to_string(i));
    std::vector<std::pair<unsigned, int>> clicks;
    shelf->itemClickedCallback = [&](unsigned record, int code) { clicks.emplace_back(record, code); };
    screen->addChild(shelf.get());
    EXPECT_EQ(shelf->count(), 3u);

    const auto touch = [&](const char* thing, engine::Point beside) { press(middle(thing) + beside); };
    touch("thing 6", {0, 0});
    touch("thing 6", {-30, -30});  // tap the button inside the slot
    shelf->verticalScroll(0, false);
    touch("thing 8", {0, 0});
    touch("thing 8", {100, 0});  // tap an empty slot, which reports nothing
    EXPECT_THAT(clicks, ElementsAre(std::pair(6u, 0), std::pair(6u, 5), std::pair(8u, 0)));

    shelf->things[8] = "another";
    shelf->refreshRecord(8);
    EXPECT_TRUE(sees("another"));
    shelf->refreshRecord(0);  // ignored: this record isn't on screen
    shelf->things.resize(3);
    shelf->reloadData();
    EXPECT_TRUE(sees("thing 2"));
    EXPECT_FALSE(sees("thing 3"));
    EXPECT_FALSE(sees("another"));
}

}  // namespace
