// Measures the time for one frame of scrolling and for reloading a table, with 100 and with 10,000 rows. Neither time
// may depend on the number of rows.
#include <benchmark/benchmark.h>

#include "engine/Director.h"
#include "engine/ScrollView.h"
#include "engine/Text.h"

using namespace engine;

namespace {

// Supplies the table with cells of 400 by 40 points, each holding three labels that show the row
// index.
struct Rows : TableDataSource {
    explicit Rows(unsigned count) : count(count) {}
    Size cellSize(TableView*, unsigned) override { return {400, 40}; }
    unsigned numberOfCells(TableView*) override { return count; }
    TableCell* cellAtIndex(TableView* table, unsigned index) override {
        TableCell* cell = table->takeRecycledCell();
        // A new cell is built only if the table has none to reuse. Recycled cells already have
        // their labels, so only the text changes.
        if (!cell) {
            cell = new TableCell;
            cell->autorelease();
            cell->setContentSize({400, 40});
            for (int i = 0; i < 3; ++i) cell->addChild(TextLabel::create());
        }
        // The cast holds because cells get no children other than the labels added above.
        for (Node* const label : cell->children()) static_cast<TextLabel*>(label)->setText(std::to_string(index));
        return cell;
    }
    unsigned count;
};

struct TableScene {
    explicit TableScene(unsigned rowCount) : rows(rowCount), table(TableView::create(&rows, {400, 300})) {
        Scene* const scene = Scene::create();
        scene->addChild(table.get());
        Director::instance().run(scene);
        Director::instance().step(0);
    }
    // Must stay declared before the table: members are initialized in this order, and the table is
    // created with a pointer to the rows.
    Rows rows;
    Ref<TableView> table;
};

void scrollOneFrame(benchmark::State& state) {
    const TableScene tableScene(unsigned(state.range(0)));
    const float topOffset = tableScene.table->minOffset().y;
    float offset = topOffset;
    for (auto _ : state) {
        // The step of 25 is less than the row height of 40, so a frame brings in at most one new
        // row.
        offset += 25;
        if (offset > 0) offset = topOffset;  // starts again at the top
        tableScene.table->setOffset({0, offset});
        Director::instance().step(1.0 / 60);
    }
}
BENCHMARK(scrollOneFrame)->Arg(100)->Arg(10000);

void reloadTable(benchmark::State& state) {
    const TableScene tableScene(unsigned(state.range(0)));
    for (auto _ : state) {
        tableScene.table->reload();
        // The frame is part of the measurement, so work that a reload leaves for the next frame
        // also counts.
        Director::instance().step(1.0 / 60);
    }
}
BENCHMARK(reloadTable)->Arg(100)->Arg(10000);

}  // namespace
