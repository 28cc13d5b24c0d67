// Grids: lists that show several records side by side in each cell.
#pragma once
#include <array>

#include "control/tableview/TableList.h"

namespace qorv::control::tableview {

/// Cell of a grid. Shows `kColumns` records from left to right, each in a `Layer` of its own. `clickCallback` receives
/// the index of a record, not of the cell.
template <class Layer, unsigned kColumns>
class GridItem : public Item {
public:
    static constexpr unsigned kNone = ~0u;

    /// Returns the position of the last touch. Set by the list.
    std::function<engine::Point()> getTouchLocation;

    bool init() override {
        engine::Size size;
        for (unsigned place = 0; place < kColumns; ++place) {
            Layer* const layer = Layer::load();
            if (!layer) return false;
            layers_[place] = uniqued_from_object(layer);
            if constexpr (requires { layer->clickCallback; })
                layer->clickCallback = [this, place](int code) { reportClick(place, code); };
            layer->setPosition({size.width, 0});
            addChild(layer);
            size = {size.width + layer->contentSize().width, layer->contentSize().height};
        }
        setContentSize(size);
        return Item::init();
    }
    Layer* layer(unsigned place) const { return layers_[place].get(); }
    unsigned recordIndexFor(unsigned place) const { return index() * kColumns + place; }
    /// Returns the index of the record at a position in screen coordinates, or `kNone` if there is none.
    unsigned findRecordAt(engine::Point location) const {
        for (unsigned place = 0; place < kColumns; ++place)
            if (layers_[place]->hitTest({location, location, location})) return recordIndexFor(place);
        return kNone;
    }

    void clicked(int code) override {
        const unsigned record = getTouchLocation ? findRecordAt(getTouchLocation()) : kNone;
        if (record != kNone) safeCallFunction(clickCallback, record, code);
    }

protected:
    void onStateChanged(State, State) override {}
    void onModeChanged(OperationMode, OperationMode) override {}

private:
    void reportClick(unsigned place, int code) { safeCallFunction(clickCallback, recordIndexFor(place), code); }
    std::array<Owned<Layer>, kColumns> layers_;
};

/// Base class for grids. `Self` defines `unsigned recordCount() const` and `void showRecord(Layer&, unsigned record)`,
/// which shows a record in a layer. `itemClickedCallback` receives the index of the record.
template <class Self, class Layer, unsigned kColumns, int TP>
class GridList : public LayoutWidget<Self, DefaultView<GridItem<Layer, kColumns>, TP>> {
public:
    using Cell = GridItem<Layer, kColumns>;

    /// Updates a record on screen. Does nothing if the record isn't visible.
    void refreshRecord(unsigned record) {
        auto* const cell = static_cast<Cell*>(ListLayer::tableView()->cellAt(record / kColumns));
        if (cell && record < self().recordCount()) self().showRecord(*cell->layer(record % kColumns), record);
    }
    void onLayoutLoaded() { ListLayer::onLayoutLoaded(); }

protected:
    unsigned numberOfCells(engine::TableView*) override { return (self().recordCount() + kColumns - 1) / kColumns; }
    engine::TableCell* cellAtIndex(engine::TableView*, unsigned index) override {
        if (index * kColumns >= self().recordCount()) return this->handleMissingRow();
        auto* const cell = static_cast<Cell*>(this->createItem(index));
        if (!cell) return nullptr;
        cell->getTouchLocation = [this] { return ListLayer::tableView()->lastTouchLocation_; };
        for (unsigned place = 0; place < kColumns; ++place) {
            const unsigned record = cell->recordIndexFor(place);
            const bool hasRecord = record < self().recordCount();
            cell->layer(place)->setVisible(hasRecord);
            if (hasRecord) self().showRecord(*cell->layer(place), record);
        }
        return cell;
    }

private:
    Self& self() { return *static_cast<Self*>(this); }
};

}  // namespace qorv::control::tableview
