#include <algorithm>
#include <numeric>

#include "engine/ScrollView.h"
#include "support/Stage.h"

using namespace engine;
using testing::ElementsAre;

namespace {

/// Data source for cells of the given lengths. The cells are 100 points wide, or 100 points high in a horizontal table.
/// Counts the calls to `cellSize()` and the created cells.
struct Rows : TableDataSource {
    explicit Rows(std::vector<float> lengths) : lengths(std::move(lengths)) {}
    Size cellSize(TableView* table, unsigned index) override {
        ++sizesAsked;
        const float length = lengths.at(index);
        return table->direction() == ScrollDirection::kHorizontal ? Size{length, 100} : Size{100, length};
    }
    unsigned numberOfCells(TableView*) override { return unsigned(lengths.size()); }
    TableCell* cellAtIndex(TableView* table, unsigned index) override {
        TableCell* cell = table->takeRecycledCell();
        if (!cell) {
            cell = new TableCell;
            cell->autorelease();
            ++cellsMade;
        }
        cell->setContentSize({100, lengths.at(index)});
        if (whileAsked) std::exchange(whileAsked, nullptr)();
        return cell;
    }
    bool hasEqualCells(TableView*) override {
        return std::ranges::adjacent_find(lengths, std::not_equal_to()) == lengths.end();
    }

    std::vector<float> lengths;
    std::function<void()> whileAsked;
    int sizesAsked = 0;
    int cellsMade = 0;
};

struct Log : TableDelegate {
    void onCellTouched(TableView* table, TableCell* cell) override {
        note("touched", cell);
        if (whenTouched) whenTouched(table, cell);
    }
    void onCellHighlighted(TableView*, TableCell* cell) override { note("light", cell); }
    void onCellUnhighlighted(TableView*, TableCell* cell) override { note("dark", cell); }
    void note(const char* what, const TableCell* cell) {
        told.push_back(std::string(what) + ' ' + std::to_string(cell->index()));
    }
    std::vector<std::string> told;
    std::function<void(TableView*, TableCell*)> whenTouched;
};

}  // namespace

/// Fixture for tables that cover the area from (0, 0) to (100, 100).
class TableViewTest : public Stage {
protected:
    TableView* make(Rows& rows) {
        TableView* const table = onStage(TableView::create(&rows, {100, 100}));
        table->setTableDelegate(&log_);
        return table;
    }
    static std::vector<unsigned> shown(const TableView& table, const Rows& rows) {
        std::vector<unsigned> indexes;
        for (unsigned i = 0; i < rows.lengths.size(); ++i)
            if (table.cellAt(i)) indexes.push_back(i);
        return indexes;
    }
    Log log_;
};

TEST_F(TableViewTest, CreatesCellsOnlyForVisibleRows) {
    Rows rows(std::vector<float>(10000, 25));
    TableView* const table = make(rows);
    EXPECT_EQ(table->container()->contentSize(), (Size{100, 250000}));
    EXPECT_EQ(table->container()->children().size(), 5u);
    for (float y = -249900; y < 0; y += 9973) table->setOffset({0, y});
    EXPECT_LE(rows.sizesAsked, 1);
    EXPECT_LE(rows.cellsMade, 6);
    EXPECT_LE(table->container()->children().size(), 6u);
}

TEST_F(TableViewTest, CellsMatchVisibleAreaAtEveryOffset) {
    Rows equal(std::vector<float>(12, 30)), mixed({10, 60, 25, 200, 5, 5, 40, 90, 15, 30});
    for (Rows* rows : {&equal, &mixed})
        for (const auto& [direction, order] : {std::pair(ScrollDirection::kVertical, FillOrder::kTopDown),
                                               std::pair(ScrollDirection::kVertical, FillOrder::kBottomUp),
                                               std::pair(ScrollDirection::kHorizontal, FillOrder::kTopDown)}) {
            TableView* const table = make(*rows);
            table->setDirection(direction);
            table->setFillOrder(order);
            table->reload();
            const bool vertical = direction == ScrollDirection::kVertical;
            const float all = std::accumulate(rows->lengths.begin(), rows->lengths.end(), 0.0f);
            for (float moved = 1; moved < all - 100; moved += 7) {
                table->setOffset(vertical ? Point{0, -moved} : Point{-moved, 0});
                float start = 0;
                for (unsigned i = 0; i < rows->lengths.size(); start += rows->lengths[i++]) {
                    const float length = rows->lengths[i];
                    const float low = vertical && order == FillOrder::kTopDown ? all - start - length : start;
                    const bool visible = low < moved + 100 && low + length > moved;
                    const TableCell* const cell = table->cellAt(i);
                    // The table may or may not create a cell that only touches the edge of the visible area.
                    const bool touches = low == moved + 100 || low + length == moved;
                    ASSERT_TRUE(touches || visible == bool(cell)) << i << " at " << moved;
                    ASSERT_TRUE(!cell || cell->position() == (vertical ? Point{0, low} : Point{low, 0})) << i;
                }
            }
            table->removeFromParent();
        }
}

TEST_F(TableViewTest, ReloadUpdatesRowCountAndScrollsToTop) {
    Rows rows(std::vector<float>(20, 50));
    TableView* const table = make(rows);
    table->setOffset({0, 0});
    EXPECT_TRUE(table->cellAt(19));
    rows.lengths.resize(4);
    EXPECT_TRUE(table->cellAt(19)) << "the old rows must stay until the table is reloaded";
    table->reload();
    EXPECT_EQ(table->offset().y, -100);
    EXPECT_TRUE(table->cellAt(0));
    EXPECT_FALSE(table->cellAt(3));

    rows.lengths.resize(1);
    table->reload();
    EXPECT_EQ(table->cellAt(0)->boundingBox().origin.y + table->offset().y, 50)
        << "a single row must be aligned to the top";
    rows.lengths.clear();
    table->reload();
    EXPECT_TRUE(table->container()->children().empty());
}

TEST_F(TableViewTest, ReportsCellTouchesAndHighlights) {
    Rows rows(std::vector<float>(20, 50));
    TableView* const table = make(rows);
    const struct {
        const char* name;
        std::function<void()> play;
        std::vector<std::string> told;
    } kCases[] = {
        {"tap",
         [] {
             tap({50, 75});
         },
         {"light 0", "dark 0", "touched 0"}},
        {"slight movement into the next row",
         [] {
             press({50, 48}), slide({50, 52}), lift({50, 52});
         },
         {"light 1", "dark 1", "touched 1"}},
        {"drag",
         [] {
             drag({50, 20}, {50, 40}), lift({50, 40});
         },
         {"light 1", "dark 1"}},
        {"sideways drag within the row",
         [] {
             press({50, 75}), slide({90, 75}), lift({90, 75});
         },
         {"light 0", "dark 0", "touched 0"}},
        {"sideways drag out of the row and back",
         [&] {
             press({90, 75}), slide({101, 75}), log_.told.push_back("still down"), slide({90, 75}), lift({90, 75});
         },
         {"light 0", "dark 0", "still down"}},
        {"finger lifted outside",
         [] {
             press({50, 75}), lift({150, 75});
         },
         {"light 0", "dark 0"}},
        {"cancelled",
         [] {
             press({50, 75}), TouchDispatcher::instance().cancelled();
         },
         {"light 0", "dark 0"}},
        {"tap outside",
         [] {
             tap({150, 75});
         },
         {}},
        {"table reloaded during touch",
         [&] {
             press({50, 75}), table->reload(), lift({50, 75});
         },
         {"light 0", "dark 0"}},
        {"table scrolled during touch",
         [&] {
             press({50, 75}), table->setOffset({0, 0}), lift({50, 75});
         },
         {"light 0", "dark 0"}},
        {"table removed during touch",
         [&] {
             press({50, 75}), table->removeFromParent(), lift({50, 75});
         },
         {"light 0", "dark 0"}},
    };
    const Ref<TableView> alive(table);
    for (const auto& [name, play, told] : kCases) {
        log_.told.clear();
        table->reload();
        play();
        EXPECT_EQ(log_.told, told) << name;
    }
}

TEST_F(TableViewTest, LockedTableKeepsCellHighlightedDuringDrag) {
    Rows rows(std::vector<float>(20, 50));
    TableView* const table = make(rows);
    table->setLocked(true);
    press({50, 75});
    slide({150, 20});
    EXPECT_THAT(log_.told, ElementsAre("light 0"));
    lift({50, 20});
    EXPECT_THAT(log_.told, ElementsAre("light 0", "dark 0", "touched 0"));
}

TEST_F(TableViewTest, TouchHandlerMayReloadOrRemoveTable) {
    Rows rows(std::vector<float>(20, 50));
    TableView* table = make(rows);
    log_.whenTouched = [&](TableView* self, TableCell* cell) {
        rows.lengths.resize(2);
        self->reload();
        EXPECT_EQ(cell->contentSize().height, 50);
    };
    tap({50, 75});
    EXPECT_THAT(shown(*table, rows), ElementsAre(0, 1));

    log_.whenTouched = [](TableView* self, TableCell* cell) {
        self->removeFromParent();
        EXPECT_EQ(cell->contentSize().height, 50);
    };
    frames(1);
    tap({50, 75});
    EXPECT_TRUE(scene()->children().empty());
}

TEST_F(TableViewTest, DataSourceMayReloadOrScrollDuringCallback) {
    Rows rows(std::vector<float>(20, 50));
    TableView* const table = make(rows);
    const std::function<void()> kChanges[] = {[&] { table->reload(); },
                                              [&] {
                                                  table->setOffset({0, -120});
                                              },
                                              [&] { rows.lengths.resize(3), table->reload(); }};
    for (const auto& change : kChanges) {
        rows.whileAsked = change;
        table->setOffset({0, -400});
        // There must be exactly one cell for each visible row, at the row's position.
        const auto indexes = shown(*table, rows);
        EXPECT_EQ(table->container()->children().size(), indexes.size());
        EXPECT_LE(indexes.size(), 4u);
        for (const unsigned index : indexes) EXPECT_EQ(table->cellAt(index)->position(), table->cellOffset(index));
    }
}
