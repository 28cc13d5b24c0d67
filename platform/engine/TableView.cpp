#include <algorithm>
#include <cmath>
#include <map>

#include "engine/Director.h"
#include "engine/ScrollView.h"
#include "engine/SystemLog.h"

namespace engine {
namespace {
constexpr std::size_t kMaxUnusedCells = 64;  // a limit is needed because some data sources never reuse cells
}

struct TableView::Cells {
    /// Start position of each cell in the scroll direction, measured from the first cell. The last element is the end
    /// position of the last cell. Empty if all cells have the same length.
    std::vector<float> startPositions;
    float cellLength = 0;  // of each cell, if all have the same length
    unsigned cellCount = 0;
    std::map<unsigned, Ref<TableCell>> visibleCells;
    std::vector<Ref<TableCell>> unusedCells;
    Weak<TableCell> touchedCell;
    unsigned generation = 0;  // increases when the visible cells change, so that a running update can detect it

    float startPositionOf(unsigned index) const {
        return startPositions.empty() ? cellLength * float(index) : startPositions[std::min(index, cellCount)];
    }
    /// Returns the index of the cell at this position, clamped to the first and last cell.
    unsigned indexAt(float position) const {
        if (cellCount == 0) return 0;
        const unsigned lastIndex = cellCount - 1;
        if (startPositions.empty()) {
            if (cellLength <= 0) return 0;
            return std::min(unsigned(std::max(position / cellLength, 0.0f)), lastIndex);
        }
        const auto nextStart = std::upper_bound(startPositions.begin(), startPositions.end(), position);
        const long index = std::max<long>(nextStart - startPositions.begin() - 1, 0);
        return std::min(unsigned(index), lastIndex);
    }
};

TableView::TableView() : cells_(std::make_unique<Cells>()) {}
TableView::~TableView() = default;

TableView* TableView::create(TableDataSource* source, Size viewSize) {
    auto* const table = new TableView;
    table->initWithViewSize(viewSize);
    table->setDataSource(source);
    table->autorelease();
    table->reload();
    return table;
}

bool TableView::initWithViewSize(Size viewSize) {
    if (!ScrollView::init()) return false;
    ScrollView::setContentSize(viewSize);
    setDirection(ScrollDirection::kVertical);
    setContainer(Node::create());
    return true;
}

void TableView::setTableDelegate(TableDelegate* delegate) {
    tableDelegate_ = delegate;
    setDelegate(delegate);
}

void TableView::setFillOrder(FillOrder order) {
    if (fillOrder_ == order) return;
    fillOrder_ = order;
    reload();
}

void TableView::reload() {
    const Ref<TableView> keepAlive(this);
    ++cells_->generation;
    unhighlightTouchedCell();
    // Don't use a range-based loop: `recycle` calls the client, which may change `visibleCells`.
    while (!cells_->visibleCells.empty()) {
        const Ref<TableCell> cell = cells_->visibleCells.extract(cells_->visibleCells.begin()).mapped();
        recycle(cell);
    }
    cells_->startPositions.clear();
    cells_->cellCount = source_ ? source_->numberOfCells(this) : 0;
    const bool isVertical = direction() != ScrollDirection::kHorizontal;
    const auto lengthOf = [&](unsigned index) {
        const Size size = source_->cellSize(this, index);
        return std::max(isVertical ? size.height : size.width, 0.0f);
    };
    cells_->cellLength = cells_->cellCount ? lengthOf(0) : 0;
    if (cells_->cellCount > 1 && !source_->hasEqualCells(this)) {
        cells_->startPositions.reserve(cells_->cellCount + 1);
        float position = 0;
        for (unsigned i = 0; i < cells_->cellCount; ++i) {
            cells_->startPositions.push_back(position);
            position += lengthOf(i);
        }
        cells_->startPositions.push_back(position);
    }
    const float totalLength = cells_->startPositionOf(cells_->cellCount);
    container()->setContentSize(isVertical ? Size{viewSize().width, totalLength}
                                           : Size{totalLength, viewSize().height});
    const Point upperLeftOffset{0, minOffset().y};
    setOffset(upperLeftOffset);  // also creates the visible cells
}

void TableView::recycle(const Ref<TableCell>& cell) {
    if (const auto touchedCell = cells_->touchedCell.lock(); touchedCell == cell) unhighlightTouchedCell();
    cell->removeFromParent();
    cell->setIndex(TableCell::kNoIndex);
    if (cells_->unusedCells.size() < kMaxUnusedCells) cells_->unusedCells.push_back(cell);
}

TableCell* TableView::takeRecycledCell() {
    if (cells_->unusedCells.empty()) return nullptr;
    const Ref<TableCell> cell = cells_->unusedCells.back();
    cells_->unusedCells.pop_back();
    cell->retain();
    cell->autorelease();  // keeps the cell alive until the data source has returned it to the table
    return cell.get();
}

TableCell* TableView::cellAt(unsigned index) const {
    const auto it = cells_->visibleCells.find(index);
    return it == cells_->visibleCells.end() ? nullptr : it->second.get();
}

Point TableView::cellOffset(unsigned index) const {
    const float start = cells_->startPositionOf(index);
    if (direction() == ScrollDirection::kHorizontal) return {start, 0};
    if (fillOrder_ == FillOrder::kBottomUp) return {0, start};
    return {0, container()->contentSize().height - cells_->startPositionOf(index + 1)};
}

void TableView::moveContainer(Point offset) {
    ScrollView::moveContainer(offset);
    updateVisibleCells();
}

void TableView::updateVisibleCells() {
    if (!source_ || cells_->cellCount == 0) return;
    const bool isVertical = direction() != ScrollDirection::kHorizontal;
    const float visibleLength = isVertical ? viewSize().height : viewSize().width;
    // Start of the visible range, measured from the first cell.
    float visibleStart = isVertical ? -offset().y : -offset().x;
    if (isVertical && fillOrder_ == FillOrder::kTopDown)
        visibleStart = container()->contentSize().height - visibleStart - visibleLength;
    const unsigned firstIndex = cells_->indexAt(visibleStart);
    const unsigned lastIndex = cells_->indexAt(visibleStart + visibleLength);

    const unsigned updateGeneration = ++cells_->generation;
    std::vector<Ref<TableCell>> hiddenCells;
    std::erase_if(cells_->visibleCells, [&](const auto& entry) {
        const auto& [index, cell] = entry;
        if (index >= firstIndex && index <= lastIndex) return false;
        hiddenCells.push_back(cell);
        return true;
    });
    // Don't recycle the cells inside `erase_if`: `recycle` calls the client, which may change `visibleCells`.
    for (const Ref<TableCell>& cell : hiddenCells) recycle(cell);
    // Stop if a callback scrolls or reloads the table, because that has already updated the visible cells.
    for (unsigned index = firstIndex; index <= lastIndex && cells_->generation == updateGeneration; ++index) {
        if (cells_->visibleCells.contains(index)) continue;
        const Ref<TableCell> cell = source_->cellAtIndex(this, index);
        if (cells_->generation != updateGeneration) return;
        if (!cell || cell->parent()) {
            LOG_FAILED_ASSERTION();
            continue;
        }
        cell->setIndex(index);
        cell->setAnchor({0, 0});
        cell->setPosition(cellOffset(index));
        cells_->visibleCells[index] = cell;
        container()->addChild(cell.get());
    }
}

void TableView::setContentSize(Size size) {
    ScrollView::setContentSize(size);
    if (source_) reload();
}

// --- Touch input

void TableView::unhighlightTouchedCell() {
    const auto cell = std::exchange(cells_->touchedCell, {}).lock();
    if (cell) callDelegate(this, tableDelegate_, &TableDelegate::onCellUnhighlighted, this, cell.get());
}

bool TableView::onTouchBegan(const Touch& touch) {
    unhighlightTouchedCell();  // in case the previous touch never ended
    if (!ScrollView::onTouchBegan(touch)) return false;
    const auto it = std::find_if(cells_->visibleCells.begin(), cells_->visibleCells.end(), [&](const auto& entry) {
        const Ref<TableCell>& cell = entry.second;
        return Rect{{0, 0}, cell->contentSize()}.contains(cell->toNodeSpace(touch));
    });
    if (it == cells_->visibleCells.end()) return true;
    const Ref<TableCell> cell = it->second;
    cells_->touchedCell = cell.get();
    callDelegate(this, tableDelegate_, &TableDelegate::onCellHighlighted, this, cell.get());
    return true;
}

void TableView::onTouchMoved(const Touch& touch) {
    ScrollView::onTouchMoved(touch);
    if (hasTouchMoved() || hasLeftTouchedCell(touch)) unhighlightTouchedCell();
}

/// Whether the finger has moved off the cell that it touched. The cell is then unhighlighted, which also ends actions
/// that repeat while the player holds it. In a locked table, the cell stays highlighted until the touch ends.
bool TableView::hasLeftTouchedCell(const Touch& touch) const {
    const auto cell = cells_->touchedCell.lock();
    return cell && !isLocked() && isDragDistance(touch.location - touch.startLocation) && !cell->hitTest(touch);
}

void TableView::onTouchEnded(const Touch& touch) {
    const auto cell = cells_->touchedCell.lock();
    unhighlightTouchedCell();
    const bool isStillVisible =
        cell && cell->index() != TableCell::kNoIndex;  // the delegate may have reloaded the table
    const bool isTap = isStillVisible && hitTest(touch);
    ScrollView::onTouchEnded(touch);
    if (isTap) callDelegate(this, tableDelegate_, &TableDelegate::onCellTouched, this, cell.get());
}

void TableView::onTouchCancelled(const Touch& touch) {
    unhighlightTouchedCell();
    ScrollView::onTouchCancelled(touch);
}

void TableView::onExit() {
    unhighlightTouchedCell();
    ScrollView::onExit();
}

}  // namespace engine
