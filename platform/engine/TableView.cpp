#include <algorithm>
#include <cmath>
#include <map>

#include "engine/Director.h"
#include "engine/ScrollView.h"
#include "engine/SystemLog.h"

namespace engine {
namespace {
constexpr std::size_t kIdleKept = 64;  // maximum number of unused cells to keep; some data sources never reuse any
}

struct TableView::Cells {
    /// Start position of each cell in the scroll direction, measured from the first cell. An additional last element
    /// contains the position at which the last cell ends. Empty if all cells have the same length.
    std::vector<float> starts;
    float length = 0;  // of each cell, if all have the same length
    unsigned count = 0;
    std::map<unsigned, Ref<TableCell>> visible;
    std::vector<Ref<TableCell>> idle;
    Weak<TableCell> touched;
    unsigned changes = 0;  // increases when the visible cells change

    float startOf(unsigned index) const {
        return starts.empty() ? length * float(index) : starts[std::min(index, count)];
    }
    unsigned indexAt(float place) const {
        if (count == 0) return 0;
        if (starts.empty()) return length > 0 ? std::min(unsigned(std::max(place / length, 0.0f)), count - 1) : 0;
        const auto after = std::upper_bound(starts.begin(), starts.end(), place);
        return std::min(unsigned(std::max<long>(after - starts.begin() - 1, 0)), count - 1);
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
    const Ref<TableView> alive(this);
    ++cells_->changes;
    forgetTouchedCell();
    while (!cells_->visible.empty()) recycle(cells_->visible.extract(cells_->visible.begin()).mapped());
    cells_->starts.clear();
    cells_->count = source_ ? source_->numberOfCells(this) : 0;
    const bool vertical = direction() != ScrollDirection::kHorizontal;
    const auto lengthOf = [&](unsigned index) {
        const Size size = source_->cellSize(this, index);
        return std::max(vertical ? size.height : size.width, 0.0f);
    };
    cells_->length = cells_->count ? lengthOf(0) : 0;
    if (cells_->count > 1 && !source_->hasEqualCells(this)) {
        cells_->starts.reserve(cells_->count + 1);
        float place = 0;
        for (unsigned i = 0; i < cells_->count; ++i) {
            cells_->starts.push_back(place);
            place += lengthOf(i);
        }
        cells_->starts.push_back(place);
    }
    const float all = cells_->startOf(cells_->count);
    container()->setContentSize(vertical ? Size{viewSize().width, all} : Size{all, viewSize().height});
    setOffset({0, minOffset().y});
}

void TableView::recycle(const Ref<TableCell>& cell) {
    if (const auto touched = cells_->touched.lock(); touched == cell) forgetTouchedCell();
    cell->removeFromParent();
    cell->setIndex(TableCell::kNoIndex);
    if (cells_->idle.size() < kIdleKept) cells_->idle.push_back(cell);
}

TableCell* TableView::takeRecycledCell() {
    if (cells_->idle.empty()) return nullptr;
    const Ref<TableCell> cell = cells_->idle.back();
    cells_->idle.pop_back();
    cell->retain();
    cell->autorelease();  // keeps the cell alive until the data source has returned it to the table
    return cell.get();
}

TableCell* TableView::cellAt(unsigned index) const {
    const auto cell = cells_->visible.find(index);
    return cell == cells_->visible.end() ? nullptr : cell->second.get();
}

Point TableView::cellOffset(unsigned index) const {
    const float start = cells_->startOf(index);
    if (direction() == ScrollDirection::kHorizontal) return {start, 0};
    if (fillOrder_ == FillOrder::kBottomUp) return {0, start};
    return {0, container()->contentSize().height - cells_->startOf(index + 1)};
}

void TableView::moveContainer(Point offset) {
    ScrollView::moveContainer(offset);
    showCells();
}

void TableView::showCells() {
    if (!source_ || cells_->count == 0) return;
    const bool vertical = direction() != ScrollDirection::kHorizontal;
    const float window = vertical ? viewSize().height : viewSize().width;
    // Start of the visible range, measured from the first cell.
    float from = vertical ? -offset().y : -offset().x;
    if (vertical && fillOrder_ == FillOrder::kTopDown) from = container()->contentSize().height - from - window;
    const unsigned first = cells_->indexAt(from), last = cells_->indexAt(from + window);

    const unsigned change = ++cells_->changes;
    std::vector<Ref<TableCell>> left;
    std::erase_if(cells_->visible, [&](const auto& entry) {
        if (entry.first >= first && entry.first <= last) return false;
        left.push_back(entry.second);
        return true;
    });
    for (const Ref<TableCell>& cell : left) recycle(cell);
    // Stop if a callback scrolls or reloads the table, because that has already updated the visible cells.
    for (unsigned index = first; index <= last && change == cells_->changes; ++index) {
        if (cells_->visible.contains(index)) continue;
        const Ref<TableCell> cell = source_->cellAtIndex(this, index);
        if (change != cells_->changes) return;
        if (!cell || cell->parent()) {
            ASSERTION_LINE();
            continue;
        }
        cell->setIndex(index);
        cell->setAnchor({0, 0});
        cell->setPosition(cellOffset(index));
        cells_->visible[index] = cell;
        container()->addChild(cell.get());
    }
}

void TableView::setContentSize(Size size) {
    ScrollView::setContentSize(size);
    if (source_) reload();
}

// --- Touch input

void TableView::forgetTouchedCell() {
    const auto cell = std::exchange(cells_->touched, {}).lock();
    if (cell) tell(this, tableDelegate_, &TableDelegate::onCellUnhighlighted, this, cell.get());
}

bool TableView::onTouchBegan(const Touch& touch) {
    forgetTouchedCell();  // in case the previous touch never ended
    if (!ScrollView::onTouchBegan(touch)) return false;
    const auto under = std::find_if(cells_->visible.begin(), cells_->visible.end(), [&](const auto& entry) {
        return Rect{{0, 0}, entry.second->contentSize()}.contains(entry.second->toNodeSpace(touch));
    });
    if (under == cells_->visible.end()) return true;
    const Ref<TableCell> cell = under->second;
    cells_->touched = cell.get();
    tell(this, tableDelegate_, &TableDelegate::onCellHighlighted, this, cell.get());
    return true;
}

void TableView::onTouchMoved(const Touch& touch) {
    ScrollView::onTouchMoved(touch);
    if (hasTouchMoved() || hasLeftTouchedCell(touch)) forgetTouchedCell();
}

bool TableView::hasLeftTouchedCell(const Touch& touch) const {
    const auto cell = cells_->touched.lock();
    return cell && !isLocked() && isFar(touch.location - touch.start) && !cell->hitTest(touch);
}

void TableView::onTouchEnded(const Touch& touch) {
    const auto cell = cells_->touched.lock();
    forgetTouchedCell();
    const bool tapped = cell && cell->index() != TableCell::kNoIndex && hitTest(touch);
    ScrollView::onTouchEnded(touch);
    if (tapped) tell(this, tableDelegate_, &TableDelegate::onCellTouched, this, cell.get());
}

void TableView::onTouchCancelled(const Touch& touch) {
    forgetTouchedCell();
    ScrollView::onTouchCancelled(touch);
}

void TableView::onExit() {
    forgetTouchedCell();
    ScrollView::onExit();
}

}  // namespace engine
