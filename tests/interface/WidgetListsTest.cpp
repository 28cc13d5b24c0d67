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

// Replaces real list content with three tiny test widgets, so that positions and clicks can be
// worked out by hand. The WidgetLists constructor writes their layout files, and load() then reads
// these. IconWidgetLists puts ten icons into a strip and records what it reports, NameGrid shows
// strings four to a cell, and the scroll bar test writes a page layout of its own. Time advances
// only through play(), so a delayed report or a scroll is checked by playing just less or just
// more than it needs.
struct Icon : LayoutWidget<Icon, StripIcon> {
    static constexpr auto kClass = "test::Icon";
    static constexpr auto kLayout = "interface/%s/test/icon";
};

/// One of several slots in a list cell. Each slot has its own button.
struct SlotView : LayoutWidget<SlotView, engine::Layer> {
    static constexpr auto kClass = "test::SlotView";
    static constexpr auto kLayout = "interface/%s/test/slot_view";
    static void bind(Binding<SlotView>& binding) {
        // The string in the layout, member=nameLabel_, must match the name of this field, or the
        // label isn't connected.
        binding.members({LAYOUT_MEMBER(nameLabel_)});
        // A click on the button arrives at clickCallback as code 5. A tap on the rest of the slot
        // is reported with code 0, so the test can tell the two apart.
        binding.buttonHandlers(&SlotView::clickCallback, {{"onButtonClicked", 5}});
    }
    std::function<void(int code)> clickCallback;
    Owned<engine::TextLabel> nameLabel_;
};

// The class passes itself to GridList, which can therefore call recordCount() and showRecord()
// although neither is virtual here. The 4 is the number of slots in a cell.
struct NameGrid : tableview::GridList<NameGrid, SlotView, 4, TouchPriority::kSceneLists> {
    static constexpr auto kClass = "test::NameGrid";
    static constexpr auto kLayout = "interface/%s/test/name_grid";
    // This counts records, not cells. The list derives its own count() from it: 9 records in cells
    // of 4 need 3 cells.
    unsigned recordCount() const { return unsigned(names.size()); }
    void showRecord(SlotView& slot, unsigned record) { slot.nameLabel_->setText(names[record]); }
    // Nothing tells the list when this vector changes. Call refreshRecord() after changing one
    // name, and reloadData() after changing the number of names.
    std::vector<std::string> names;
};

class WidgetLists : public Interface {
protected:
    WidgetLists() {
        // The three opacities differ so that the states can be told apart on screen. The mark is
        // at the centre of the icon, (50, 30), which is also the point that tapIcon() touches.
        writeLayout("icon", R"(test::Icon size=100x60
  Sprite id=mark frame=star.png at=50,30
  timeline normal
    mark opacity 0=100
  timeline highlight
    mark opacity 0=255
  timeline disable
    mark opacity 0=30
)");
        writeLayout("slot_view", R"(test::SlotView size=100x50
  Text member=nameLabel_ at=50,40
  Button on=onButtonClicked size=40x20 at=20,10
)");
        writeLayout("name_grid", "test::NameGrid size=400x100\n");
    }
    // Puts the file where the %s of a kLayout path leads for the language zh: the name "icon"
    // becomes interface/zh/test/icon.layout. A layout must be written before the widget that uses
    // it is loaded.
    void writeLayout(const std::string& name, const std::string& text) const {
        write(".com.kestovia.tovas/library/DLC/interface/zh/test/" + name + ".layout", text);
    }
};

// --- Strip of icons

class IconWidgetLists : public WidgetLists {
protected:
    /// Creates ten icons, each 100 points wide. The strip is 300 points wide, and its left edge is at x = 90.
    IconWidgetLists() : strip(createNode<IconStrip>()) {
        // Ten icons take 1000 points and the strip shows 300 of them, so it can scroll by at most
        // 700. The middle of the strip is at x = 90 + 150 = 240.
        strip->setContentSize({300, 60});
        strip->setPosition({90, 100});
        for (int i = 0; i < 10; ++i) strip->addIcon(Icon::load());
        strip->iconSelectedCallback = [this](unsigned index) { selectedIndexes.push_back(index); };
        screen->addChild(strip.get());
    }
    // Plays only 0.1 seconds after the tap, which is shorter than the delay before a choice is
    // reported. Several calls in a row therefore act like quick tapping.
    void tapIcon(unsigned index) const {
        tapInstantly(strip->icon(index)->toWorldSpace({50, 30}));
        play(0.1);
    }
    // Returns world coordinates, so the result changes as the strip scrolls. Before any scrolling,
    // icon 2 is at 90 + 250 = 340.
    float centerXOf(unsigned index) const { return strip->icon(index)->toWorldSpace({50, 30}).x; }

    engine::Ref<IconStrip> strip;
    std::vector<unsigned> selectedIndexes;
};

TEST_F(IconWidgetLists, ReportsOnlyLastChoiceAndScrollsToIt) {
    tapIcon(1);
    tapIcon(2);
    tapIcon(1);
    tapIcon(2);
    // The choice is still pending here, 0.1 seconds after the last tap. The three earlier taps
    // must leave no report either, now or later.
    EXPECT_THAT(selectedIndexes, IsEmpty());
    play(0.3);
    EXPECT_THAT(selectedIndexes, ElementsAre(2u));
    // Centring icon 2 means scrolling by 100: 90 + 250 - 100 = 240.
    EXPECT_NEAR(centerXOf(2), 240, 0.5f);
    EXPECT_EQ(strip->icon(1)->state(), StripIcon::kNormal);
    EXPECT_EQ(strip->icon(2)->state(), StripIcon::kHighlight);
    // Removes the sounds of the earlier taps, so that the check below covers only the repeated
    // tap.
    engine::Audio::instance().clearPlayedEffects();
    tapIcon(2);
    play(0.3);
    EXPECT_THAT(selectedIndexes, ElementsAre(2u)) << "tapping the selected icon again must not report it";
    EXPECT_THAT(engine::Audio::instance().playedEffects(), IsEmpty());
    strip->select(9);
    play(0.3);
    // The centre of icon 9 is at 950 in the strip. Centring it would need a scroll of 800, but the
    // limit is 700, so it ends at 90 + 950 - 700 = 340.
    EXPECT_NEAR(centerXOf(9), 340, 0.5f) << "the strip must not scroll past its last icon";
}

TEST_F(IconWidgetLists, DraggingOrDisabledIconSelectsNothing) {
    strip->icon(1)->setState(StripIcon::kDisabled);
    tapIcon(1);
    auto& touchDispatcher = engine::TouchDispatcher::instance();
    touchDispatcher.beginTouch({340, 130});
    // Drags left in 13 small steps, from 330 down to 210, with a frame between them. The strip
    // thus sees a moving finger instead of one jump.
    for (float x = 330; x > 200; x -= 10) {
        touchDispatcher.moveTouch({x, 130});
        play(1.0 / 30);
    }
    touchDispatcher.endTouch({200, 130});
    touchDispatcher.beginTouch({340, 130});  // the finger leaves the strip before it is lifted
    touchDispatcher.moveTouch({340, 250});
    touchDispatcher.endTouch({340, 250});
    // The valid indexes are 0 to 9, so this call must be ignored and not select the last icon.
    strip->select(10);
    // A full second is longer than the reporting delay, so a wrongly accepted choice would have
    // shown up by now.
    play(1);
    EXPECT_EQ(strip->selectedIndex(), IconStrip::kNone);
    EXPECT_THAT(selectedIndexes, IsEmpty());
}

TEST_F(IconWidgetLists, ExpandedIconMovesFollowingIcons) {
    strip->icon(1)->setContentSize({180, 60});
    EXPECT_EQ(strip->icon(0)->position(), (engine::Point{0, 0}));
    // Icon 1 now ends at 100 + 180 = 280, where icon 2 must begin. The whole content grows by the
    // same 80 points, to 1080.
    EXPECT_EQ(strip->icon(2)->position(), (engine::Point{280, 0}));
    EXPECT_EQ(strip->container()->contentSize(), (engine::Size{1080, 60}));
    strip->scrollToIcon(*strip->icon(9), 0);
    // The strip is scrolled to its end, 780, when the content shrinks back to 1000 points. The
    // limit is then 700 again, so the strip must move back by 80 by itself.
    strip->icon(1)->setContentSize({100, 60});
    EXPECT_NEAR(centerXOf(9), 340, 0.5f) << "no gap may remain after the last icon";
    strip->setLocked(true);
    // A locked strip still accepts taps: the choice is reported while the icons stay where they
    // are.
    tapIcon(8);
    play(0.5);
    EXPECT_NEAR(centerXOf(9), 340, 0.5f);
    EXPECT_THAT(selectedIndexes, ElementsAre(8u));
}

TEST_F(IconWidgetLists, VerticalStripShowsFirstIconAtTop) {
    strip->removeIcons();
    EXPECT_EQ(strip->selectedIndex(), IconStrip::kNone);
    strip->setDirection(engine::ScrollDirection::kVertical);
    for (int i = 0; i < 3; ++i) strip->addIcon(Icon::load());
    const float iconHeight = strip->icon(0)->contentSize().height;
    // The strip is 60 points high and positioned by its lower edge, so its top is at 100 + 60 =
    // 160.
    const float stripTop = strip->position().y + 60;
    const auto topOf = [&](unsigned index) { return strip->icon(index)->toWorldSpace({0, iconHeight}).y; };
    EXPECT_NEAR(topOf(0), stripTop, 0.5f);
    EXPECT_NEAR(topOf(1), stripTop - iconHeight, 0.5f);
    strip->select(1);
    play(0.5);
    // The middle of the strip is 30 below its top, and the icon reaches half its height above
    // that. With a height of 60 this gives 160 - 30 + 30 = 160.
    EXPECT_NEAR(topOf(1), stripTop - 30 + iconHeight / 2, 0.5f) << "the selected icon must be in the middle";
}

TEST_F(IconWidgetLists, ReportsPendingChoiceAfterReopening) {
    tapIcon(2);
    // Takes the strip off the screen before the delay has passed. The fixture's reference keeps it
    // alive, and the pending choice must wait until the strip is shown again.
    strip->removeFromParent();
    play(1);
    EXPECT_THAT(selectedIndexes, IsEmpty());
    screen->addChild(strip.get());
    play(0.3);
    EXPECT_THAT(selectedIndexes, ElementsAre(2u));
    // Hides and shows the strip once more, now with nothing pending. The choice that was already
    // reported must not be reported a second time.
    strip->removeFromParent();
    screen->addChild(strip.get());
    play(0.3);
    EXPECT_THAT(selectedIndexes, ElementsAre(2u));
}

// --- Scroll view with a scroll bar

TEST_F(WidgetLists, ScrollBarShowsPositionAndLengthOfPage) {
    writeLayout("page", R"(Node size=480x320
  control::ScrollViewWithBar id=view size=200x100 at=100,100
    Node size=200x400
  control::ScrollBar id=bar size=8x100 at=320,100
    Sprite member=background_ frame=star.png size=8x100 at=4,50
    Sprite member=progressBar_ frame=star.png size=8x100 at=4,50
)");
    // Both classes have to be registered before the layout is read. The casts below rely on the
    // order of the children in the layout: first the view, then the bar.
    engine::Node* const page = loadLayoutRoot("interface/%s/test/page", [](engine::LoaderLibrary& library) {
        ScrollViewWithBarAndTouchPriority<TouchPriority::kSceneScrollViews>::registerToNodeLoader(library);
        ScrollBar::registerToNodeLoader(library);
    });
    auto& view = *dynamic_cast<ScrollViewWithBar*>(page->children()[0]);
    auto& bar = *dynamic_cast<ScrollBar*>(page->children()[1]);
    view.setScrollBar(&bar);
    const auto& thumb = *dynamic_cast<engine::ProgressBar*>(bar.children().back());
    const float topPosition = thumb.position().y;
    screen->addChild(page);
    // The view shows 100 of the page's 400 points, so the thumb takes 25 percent of the bar.
    EXPECT_FLOAT_EQ(thumb.percentage(), 25);

    // Offset 0 shows the end of the page, and the top is at 100 - 400 = -300. The thumb has 100 -
    // 25 = 75 points to travel.
    view.setOffset({0, 0});
    EXPECT_FLOAT_EQ(thumb.position().y, topPosition - 75)
        << "the thumb must be at the bottom when the end of the page is shown";
    const engine::Ref<engine::Node> shorterPage = engine::Node::create();
    shorterPage->setContentSize({200, 200});
    view.showPage(shorterPage.get());
    EXPECT_FLOAT_EQ(thumb.percentage(), 50);
    EXPECT_FLOAT_EQ(thumb.position().y, topPosition);
    // The new page starts at its top, which is 100 - 200 = -100.
    EXPECT_FLOAT_EQ(view.offset().y, -100);

    view.setOffset({0, -20});
    // Once removed, the page has no parent to hold it, so this extra reference keeps it alive
    // until it is added again.
    page->retain();
    page->removeFromParent();
    screen->addChild(page);
    page->release();
    EXPECT_FLOAT_EQ(view.offset().y, -100) << "the page must return to the top when it is shown again";

    const engine::Ref<engine::Node> fittingPage = engine::Node::create();
    fittingPage->setContentSize({200, 50});
    view.showPage(fittingPage.get());
    EXPECT_FALSE(bar.isVisible()) << "the bar must be hidden if the whole page fits";
    view.showPage(shorterPage.get());
    EXPECT_TRUE(bar.isVisible());

    // The true share would be 100 / 100,000, or 0.1 percent, which is too small to see. With the
    // minimum of 16, the thumb still has 84 points to travel.
    shorterPage->setContentSize({200, 100'000});
    view.scrollToTop();
    EXPECT_FLOAT_EQ(thumb.percentage(), 16) << "the thumb must keep a minimum length";
    view.setOffset({0, 0});
    EXPECT_FLOAT_EQ(thumb.position().y, topPosition - 84);
}

// --- Cells with several records

TEST_F(WidgetLists, CellWithSeveralRecordsReportsTappedRecord) {
    const engine::Ref<NameGrid> nameGrid = NameGrid::load();
    for (int i = 0; i < 9; ++i) nameGrid->names.push_back("item " + std::to_string(i));
    std::vector<std::pair<unsigned, int>> clicks;
    nameGrid->itemClickedCallback = [&](unsigned record, int code) { clicks.emplace_back(record, code); };
    screen->addChild(nameGrid.get());
    // The nine records fill two cells, and the third cell has one record and three empty slots.
    EXPECT_EQ(nameGrid->count(), 3u);

    const auto tapNear = [&](const char* name, engine::Point offset) { tapInstantly(centerOfText(name) + offset); };
    tapNear("item 6", {0, 0});
    // The label is at (50, 40) in the slot and the button at (20, 10), so this offset leads from
    // one centre to the other.
    tapNear("item 6", {-30, -30});  // tap the button inside the slot
    // Brings the last cell into view, since centerOfText() needs "item 8" on screen.
    nameGrid->verticalScroll(0, false);
    tapNear("item 8", {0, 0});
    tapNear("item 8", {100, 0});  // tap an empty slot, which reports nothing
    // Record 6 is slot 2 of cell 1, as 6 = 1 * 4 + 2. The callback must get this overall index,
    // not the slot's place in its cell.
    EXPECT_THAT(clicks, ElementsAre(std::pair(6u, 0), std::pair(6u, 5), std::pair(8u, 0)));

    nameGrid->names[8] = "another";
    nameGrid->refreshRecord(8);
    EXPECT_TRUE(sees("another"));
    nameGrid->refreshRecord(0);  // ignored: this record isn't on screen
    // Three names leave a single cell whose fourth slot is empty. That slot must not keep the text
    // of an earlier record.
    nameGrid->names.resize(3);
    nameGrid->reloadData();
    EXPECT_TRUE(sees("item 2"));
    EXPECT_FALSE(sees("item 3"));
    EXPECT_FALSE(sees("another"));
}

}  // namespace
