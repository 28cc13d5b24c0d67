// Grids: lists that show several records side by side in each cell.
#pragma once
#include <array>

#include "control/tableview/TableList.h"

namespace qorv::control::tableview {

/// Cell of a grid. Shows `kColumns` records from left to right, each in its own `Layer`. `clickCallback` receives the
/// index of a record, not of the cell.
template <class Layer, unsigned kColumns>
class GridItem : public Item {
public:
    static constexpr unsigned kNone = ~0u;

    /// Function that returns the position of the last touch. Set by the list.
    std::function<engine::Point()> getTouchLocation;

    bool init() override {
        engine::Size cellSize;
        for (unsigned column = 0; column < kColumns; ++column) {
            Layer* const layer = Layer::load();
            if (!layer) return false;
            layers_[column] = uniqued_from_object(layer);
            if constexpr (requires { layer->clickCallback; })
                layer->clickCallback = [this, column](int code) { reportClick(column, code); };
            layer->setPosition({cellSize.width, 0});
            addChild(layer);
            cellSize = {cellSize.width + layer->contentSize().width, layer->contentSize().height};
        }
        setContentSize(cellSize);
        return Item::init();
    }
    Layer* layer(unsigned column) const { return layers_[column].get(); }
    unsigned recordIndexFor(unsigned column) const { return index() * kColumns + column; }
    /// Returns the index of the record at a position in screen coordinates, or `kNone` if there is none.
    unsigned findRecordAt(engine::Point location) const {
        const engine::Touch touch{.location = location, .previousLocation = location, .startLocation = location};
        for (unsigned column = 0; column < kColumns; ++column)
            if (layers_[column]->hitTest(touch)) return recordIndexFor(column);
        return kNone;
    }

    void clicked(int code) override {
        // Find the tapped record from the touch position, because the list only reports the cell.
        const unsigned recordIndex = getTouchLocation ? findRecordAt(getTouchLocation()) : kNone;
        if (recordIndex != kNone) safeCallFunction(clickCallback, recordIndex, code);
    }

protected:
    void onStateChanged(State, State) override {}
    void onModeChanged(OperationMode, OperationMode) override {}

private:
    void reportClick(unsigned column, int code) { safeCallFunction(clickCallback, recordIndexFor(column), code); }
    std::array<Owned<Layer>, kColumns> layers_;
};

/// Base class for grids. `Self` defines `unsigned recordCount() const` and `void showRecord(Layer&, unsigned
/// recordIndex)`, which shows a record in a layer. `itemClickedCallback` receives the index of the record.
template <class Self, class Layer, unsigned kColumns, int TP>
class GridList : public LayoutWidget<Self, DefaultView<GridItem<Layer, kColumns>, TP>> {
public:
    using Cell = GridItem<Layer, kColumns>;

    /// Updates a record on screen. Does nothing if the record isn't visible.
    void refreshRecord(unsigned recordIndex) {
        auto* const cell = static_cast<Cell*>(ListLayer::tableView()->cellAt(recordIndex / kColumns));
        const unsigned column = recordIndex % kColumns;
        if (cell && recordIndex < self().recordCount()) self().showRecord(*cell->layer(column), recordIndex);
    }
    void onLayoutLoaded() { ListLayer::onLayoutLoaded(); }

protected:
    unsigned numberOfCells(engine::TableView*) override {
        return (self().recordCount() + kColumns - 1) / kColumns;  // rounded up, because the last cell may not be full
    }
    engine::TableCell* cellAtIndex(engine::TableView*, unsigned index) override {
        const unsigned firstRecordIndex = index * kColumns;
        if (firstRecordIndex >= self().recordCount()) return this->handleMissingRow();
        auto* const cell = static_cast<Cell*>(this->createItem(index));
        if (!cell) return nullptr;
        cell->getTouchLocation = [this] { return ListLayer::tableView()->lastTouchLocation_; };
        for (unsigned column = 0; column < kColumns; ++column) {
            const unsigned recordIndex = cell->recordIndexFor(column);
            const bool hasRecord = recordIndex < self().recordCount();
            cell->layer(column)->setVisible(hasRecord);
            if (hasRecord) self().showRecord(*cell->layer(column), recordIndex);
        }
        return cell;
    }

private:
    Self& self() { return *static_cast<Self*>(this); }
};

}  // namespace qorv::control::tableview
