/*
 * Tests that tables create, recycle and position cells for the visible rows, and report touches of
 * them. `Rows` supplies the cells and counts the requests, and `EventLog` records the reports as
 * text. Tests change `Rows::lengths` directly, and the table takes over the new row count at the
 * next `reload()`. Callbacks stored in both helpers let a test reload, scroll or remove the table
 * while it is still calling them. With rows 50 points high, a table scrolled to the top shows row
 * 0 at y from 50 to 100 and row 1 below it.
 */
#include <algorithm>
#include <numeric>

#include "engine/ScrollView.h"
#include "support/Stage.h"

using namespace engine;
using testing::ElementsAre;

namespace {

/// Data source whose cells have the given lengths: heights in a vertical table, widths in a horizontal one. The other
/// dimension is always 100 points. Counts the calls to `cellSize()` and the created cells.
struct Rows : TableDataSource {
    explicit Rows(std::vector<float> lengths) : lengths(std::move(lengths)) {}
    Size cellSize(TableView* table, unsigned index) override {
        ++cellSizeCalls;
        // `at` throws for an index outside the rows, so a request for a row that no longer exists
        // makes the test fail.
        const float length = lengths.at(index);
        return table->direction() == ScrollDirection::kHorizontal ? Size{length, 100} : Size{100, length};
    }
    unsigned numberOfCells(TableView*) override { return unsigned(lengths.size()); }
    TableCell* cellAtIndex(TableView* table, unsigned index) override {
        // Recycled cells are used first, so `createdCells` shows how many cells the table really
        // needs at the same time.
        TableCell* cell = table->takeRecycledCell();
        if (!cell) {
            cell = new TableCell;
            cell->autorelease();
            ++createdCells;
        }
        // A recycled cell still has the size of its previous row, so the size is set each time.
        cell->setContentSize({100, lengths.at(index)});
        // The callback is cleared before it runs, because it may reload the table and so request
        // cells again, which would call it without end. It also has to run after the length was
        // read: if it shrinks the rows from 20 to 3 while row 10 is requested, `at(10)` would
        // throw.
        if (nextCellCallback) std::exchange(nextCellCallback, nullptr)();
        return cell;
    }
    bool hasEqualCells(TableView*) override {
        // Searches for two neighbours that differ. Lengths of 25, 25 and 30 give false, while an
        // empty list or a single row gives true.
        return std::ranges::adjacent_find(lengths, std::not_equal_to()) == lengths.end();
    }

    std::vector<float> lengths;
    std::function<void()> nextCellCallback;  // called once, the next time the table requests a cell
    int cellSizeCalls = 0;
    int createdCells = 0;
};

struct EventLog : TableDelegate {
    void onCellTouched(TableView* table, TableCell* cell) override {
        // The event is logged first, because the callback may remove the table and its cells.
        logEvent("touched", cell);
        if (touchCallback) touchCallback(table, cell);
    }
    void onCellHighlighted(TableView*, TableCell* cell) override { logEvent("highlighted", cell); }
    void onCellUnhighlighted(TableView*, TableCell* cell) override { logEvent("unhighlighted", cell); }
    void logEvent(const char* eventName, const TableCell* cell) {
        // Gives entries such as "touched 0", which contain the index that the cell has at the time
        // of the event.
        events.push_back(std::string(eventName) + ' ' + std::to_string(cell->index()));
    }
    std::vector<std::string> events;
    std::function<void(TableView*, TableCell*)> touchCallback;
};

}  // namespace

/// Fixture for tables that cover the area from (0, 0) to (100, 100).
class TableViewTest : public Stage {
protected:
    TableView* addTable(Rows& rows) {
        TableView* const table = addToScene(TableView::create(&rows, {100, 100}));
        table->setTableDelegate(&eventLog_);
        return table;
    }
    /// Returns the indexes of the rows for which a cell currently exists.
    static std::vector<unsigned> indexesOfCells(const TableView& table, const Rows& rows) {
        std::vector<unsigned> indexes;
        // Asks only for rows that the data source currently has. A cell left over from a dropped
        // row isn't found here, but it still counts among the children of the container.
        for (unsigned i = 0; i < rows.lengths.size(); ++i)
            if (table.cellAt(i)) indexes.push_back(i);
        return indexes;
    }
    EventLog eventLog_;
};

TEST_F(TableViewTest, CreatesCellsOnlyForVisibleRows) {
    Rows rows(std::vector<float>(10000, 25));
    TableView* const table = addTable(rows);
    EXPECT_EQ(table->container()->contentSize(), (Size{100, 250000}));
    // Four rows of 25 points fill the view, and a fifth touches its edge.
    EXPECT_EQ(table->container()->children().size(), 5u);
    // Starts at the top, 100 - 250000 = -249900. Each step is far longer than the view, so no
    // visible row stays visible and all cells must be recycled. The step isn't a multiple of 25,
    // so the edges of the view mostly cut through rows.
    for (float y = -249900; y < 0; y += 9973) table->setOffset({0, y});
    // All rows are equal, so one size is enough for the table. Asking for each of the 10000 rows
    // would make large tables slow.
    EXPECT_LE(rows.cellSizeCalls, 1);
    EXPECT_LE(rows.createdCells, 6);
    EXPECT_LE(table->container()->children().size(), 6u);
}

TEST_F(TableViewTest, CellsMatchVisibleAreaAtEveryOffset) {
    // The equal rows are 360 points long in total and the mixed ones 480. The mixed list includes
    // a row of 200 points, which is longer than the view, and two of 5 points, which fit into it
    // side by side.
    Rows equalRows(std::vector<float>(12, 30)), mixedRows({10, 60, 25, 200, 5, 5, 40, 90, 15, 30});
    for (Rows* rows : {&equalRows, &mixedRows})
        for (const auto& [direction, order] : {std::pair(ScrollDirection::kVertical, FillOrder::kTopDown),
                                               std::pair(ScrollDirection::kVertical, FillOrder::kBottomUp),
                                               std::pair(ScrollDirection::kHorizontal, FillOrder::kTopDown)}) {
            TableView* const table = addTable(*rows);
            table->setDirection(direction);
            table->setFillOrder(order);
            table->reload();
            const bool isVertical = direction == ScrollDirection::kVertical;
            const float contentLength = std::accumulate(rows->lengths.begin(), rows->lengths.end(), 0.0f);
            // The scroll distance is the negated offset, so the view shows the content from
            // `scrollDistance` to `scrollDistance + 100`.
            for (float scrollDistance = 1; scrollDistance < contentLength - 100; scrollDistance += 7) {
                table->setOffset(isVertical ? Point{0, -scrollDistance} : Point{-scrollDistance, 0});
                float precedingLength = 0;
                // The last part of the loop adds the length of the current row and then advances
                // `i`, so `precedingLength` is always the total length of the rows before row `i`.
                for (unsigned i = 0; i < rows->lengths.size(); precedingLength += rows->lengths[i++]) {
                    const float length = rows->lengths[i];
                    // Vertical positions are measured from the bottom, so the first row of a top-down table has the
                    // highest position.
                    const bool isFilledFromEnd = isVertical && order == FillOrder::kTopDown;
                    // The mixed row 1, for example, is 60 points long and follows 10 points. In a
                    // top-down table it is at 480 - 10 - 60 = 410, otherwise at 10.
                    const float cellPosition =
                        isFilledFromEnd ? contentLength - precedingLength - length : precedingLength;
                    const bool isVisible =
                        cellPosition < scrollDistance + 100 && cellPosition + length > scrollDistance;
                    const TableCell* const cell = table->cellAt(i);
                    // The table may or may not create a cell that only touches the edge of the visible area.
                    const bool touchesEdge =
                        cellPosition == scrollDistance + 100 || cellPosition + length == scrollDistance;
                    ASSERT_TRUE(touchesEdge || isVisible == bool(cell)) << i << " at " << scrollDistance;
                    const Point expectedPosition = isVertical ? Point{0, cellPosition} : Point{cellPosition, 0};
                    // A cell must be at the right place even if it only touches the edge, where
                    // its existence is optional.
                    ASSERT_TRUE(!cell || cell->position() == expectedPosition) << i;
                }
            }
            table->removeFromParent();
        }
}

TEST_F(TableViewTest, ReloadUpdatesRowCountAndScrollsToTop) {
    Rows rows(std::vector<float>(20, 50));
    TableView* const table = addTable(rows);
    // Offset 0 shows the bottom of the content, where the last row of a top-down table is.
    table->setOffset({0, 0});
    EXPECT_TRUE(table->cellAt(19));
    rows.lengths.resize(4);
    EXPECT_TRUE(table->cellAt(19)) << "the old rows must stay until the table is reloaded";
    table->reload();
    // Four rows are 200 points high, so the top is at 100 - 200 = -100. Rows 0 and 1 then fill the
    // view, and row 3 is well below it.
    EXPECT_EQ(table->offset().y, -100);
    EXPECT_TRUE(table->cellAt(0));
    EXPECT_FALSE(table->cellAt(3));

    rows.lengths.resize(1);
    table->reload();
    // Adding the offset turns the position in the content into one in the view. A row 50 points
    // high that ends at the top edge starts at 50.
    EXPECT_EQ(table->cellAt(0)->boundingBox().origin.y + table->offset().y, 50)
        << "a single row must be aligned to the top";
    rows.lengths.clear();
    table->reload();
    EXPECT_TRUE(table->container()->children().empty());
}

TEST_F(TableViewTest, ReportsCellTouchesAndHighlights) {
    Rows rows(std::vector<float>(20, 50));
    TableView* const table = addTable(rows);
    const struct {
        const char* name;
        std::function<void()> makeGesture;
        std::vector<std::string> expectedEvents;
    } kCases[] = {
        {"tap",
         [] {
             // The highlight must end before the touch is reported.
             tap({50, 75});
         },
         {"highlighted 0", "unhighlighted 0", "touched 0"}},
        {"slight movement into the next row",
         [] {
             press({50, 48});
             // The finger crosses into row 0, but 4 points are too few for a drag, so the row that
             // was pressed is reported.
             slide({50, 52});
             lift({50, 52});
         },
         {"highlighted 1", "unhighlighted 1", "touched 1"}},
        {"drag",
         [] {
             // A drag of 20 points scrolls the table, which ends the highlight and prevents the
             // touch report.
             drag({50, 20}, {50, 40});
             lift({50, 40});
         },
         {"highlighted 1", "unhighlighted 1"}},
        {"sideways drag within the row",
         [] {
             press({50, 75});
             // The table scrolls only vertically, so 40 points sideways don't start a drag.
             slide({90, 75});
             lift({90, 75});
         },
         {"highlighted 0", "unhighlighted 0", "touched 0"}},
        {"sideways drag out of the row and back",
         [&] {
             press({90, 75});
             slide({101, 75});
             // Marks the moment before the finger returns. It shows that leaving the row ends the
             // highlight at once and that coming back doesn't restore it.
             eventLog_.events.push_back("still down");
             slide({90, 75});
             lift({90, 75});
         },
         {"highlighted 0", "unhighlighted 0", "still down"}},
        {"finger lifted outside",
         [] {
             press({50, 75});
             lift({150, 75});
         },
         {"highlighted 0", "unhighlighted 0"}},
        {"cancelled",
         [] {
             press({50, 75});
             TouchDispatcher::instance().cancelTouch();
         },
         {"highlighted 0", "unhighlighted 0"}},
        {"tap outside",
         [] {
             tap({150, 75});
         },
         {}},
        {"table reloaded during touch",
         [&] {
             press({50, 75});
             // The reload assigns the cells anew, so the touch is dropped although the finger is
             // lifted over the same row.
             table->reload();
             lift({50, 75});
         },
         {"highlighted 0", "unhighlighted 0"}},
        {"table scrolled during touch",
         [&] {
             press({50, 75});
             table->setOffset({0, 0});
             lift({50, 75});
         },
         {"highlighted 0", "unhighlighted 0"}},
        {"table removed during touch",
         [&] {
             press({50, 75});
             table->removeFromParent();
             lift({50, 75});
         },
         {"highlighted 0", "unhighlighted 0"}},
    };
    // The last case removes the table from the scene, which could otherwise destroy it during the
    // gesture.
    const Ref<TableView> keepAlive(table);
    for (const auto& [name, makeGesture, expectedEvents] : kCases) {
        eventLog_.events.clear();
        // The reload also scrolls back to the top, so that each case finds rows 0 and 1 in the
        // same places, even after a case that scrolled.
        table->reload();
        makeGesture();
        EXPECT_EQ(eventLog_.events, expectedEvents) << name;
    }
}

TEST_F(TableViewTest, LockedTableKeepsCellHighlightedDuringDrag) {
    Rows rows(std::vector<float>(20, 50));
    TableView* const table = addTable(rows);
    table->setLocked(true);
    press({50, 75});
    // The finger leaves both the row and the table. An unlocked table would end the highlight
    // here.
    slide({150, 20});
    EXPECT_THAT(eventLog_.events, ElementsAre("highlighted 0"));
    lift({50, 20});
    // The finger is lifted over row 1, but the row that was pressed is reported.
    EXPECT_THAT(eventLog_.events, ElementsAre("highlighted 0", "unhighlighted 0", "touched 0"));
}

TEST_F(TableViewTest, TouchHandlerMayReloadOrRemoveTable) {
    Rows rows(std::vector<float>(20, 50));
    TableView* table = addTable(rows);
    eventLog_.touchCallback = [&](TableView* touchedTable, TableCell* cell) {
        rows.lengths.resize(2);
        touchedTable->reload();
        // The cell may have been recycled or taken out of the table by the reload, but it must
        // stay valid until the handler returns.
        EXPECT_EQ(cell->contentSize().height, 50);
    };
    tap({50, 75});
    // Only two rows are left, and together they fill the view exactly.
    EXPECT_THAT(indexesOfCells(*table, rows), ElementsAre(0, 1));

    eventLog_.touchCallback = [](TableView* touchedTable, TableCell* cell) {
        touchedTable->removeFromParent();
        EXPECT_EQ(cell->contentSize().height, 50);
    };
    // Releases autoreleased objects, so that the scene is the last owner of the table when the
    // handler removes it.
    runFrames(1);
    tap({50, 75});
    EXPECT_TRUE(scene()->children().empty());
}

TEST_F(TableViewTest, DataSourceMayReloadOrScrollDuringCallback) {
    Rows rows(std::vector<float>(20, 50));
    TableView* const table = addTable(rows);
    // The changes interrupt the table while it fills its visible area: one returns to the top, one
    // moves to other rows, and one removes most rows, possibly including the requested one.
    const std::function<void()> kChanges[] = {[&] { table->reload(); },
                                              [&] {
                                                  table->setOffset({0, -120});
                                              },
                                              [&] { rows.lengths.resize(3), table->reload(); }};
    for (const auto& change : kChanges) {
        rows.nextCellCallback = change;
        // Shows other rows than before, so the table requests a cell and thereby triggers the
        // change.
        table->setOffset({0, -400});
        // There must be exactly one cell for each visible row, at the row's position.
        const auto indexes = indexesOfCells(*table, rows);
        // A difference would reveal a second cell for the same row or one left behind by the
        // interrupted update.
        EXPECT_EQ(table->container()->children().size(), indexes.size());
        // At most three rows of 50 points are partly visible in 100 points. A fourth cell is
        // possible if the table also keeps rows that touch the edges.
        EXPECT_LE(indexes.size(), 4u);
        for (const unsigned index : indexes) EXPECT_EQ(table->cellAt(index)->position(), table->cellOffset(index));
    }
}
