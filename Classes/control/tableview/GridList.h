// Grids: lists that show several records side by side in each cell.
#pragma once
#include <array>

#include "control/tableview/TableList.h"

namespace qorv::control::tableview {

/// Cell of a grid. Shows `kPlaces` records from left to right, each in a `Layer` of its own. `clickCallback` receives
/// the index of a record, not of the cell.
template <class Layer, unsigned kPlaces>
class GridItem : public Item {
public:
    static constexpr unsigned kNone = ~0u;

    /// Returns the position of the last touch. Set by the list.
    std::function<engine::Point()> touchedPlace;

    bool init() override {
        engine::Size size;
        for (unsigned place = 0; place < kPlaces; ++place) {
            Layer* const layer = Layer::load();
            if (!layer) return false;
            layers_[place] = uniqued_from_object(layer);
            if constexpr (requires { layer->clickCallback; })
                layer->clickCallback = [this, place](int code) { report(place, code); };
            layer->setPosition({size.width, 0});
            addChild(layer);
            size = {size.width + layer->contentSize().width, layer->contentSize().height};
        }
        setContentSize(size);
        return Item::init();
    }
    Layer* layer(unsigned place) const { return layers_[place].get(); }
    unsigned recordFor(unsigned place) const { return index() * kPlaces + place; }
    /// Returns the index of the record at a position in screen coordinates, or `kNone` if there is none.
    unsigned recordAt(engine::Point world) const {
        for (unsigned place = 0; place < kPlaces; ++place)
            if (layers_[place]->hitTest({world, world, world})) return recordFor(place);
        return kNone;
    }

    void clicked(int code) override {
        const unsigned record = touchedPlace ? recordAt(touchedPlace()) : kNone;
        if (record != kNone) safeCallFunction(clickCallback, record, code);
    }

protected:
    void onStateChanged(State, State) override {}
    void onModeChanged(OperationMode, OperationMode) override {}

private:
    void report(unsigned place, int code) { safeCallFunction(clickCallback, recordFor(place), code); }
    std::array<Owned<Layer>, kPlaces> layers_;
};

/// Base class for grids. `Self` defines `unsigned recordCount() const` and `void showRecord(Layer&, unsigned record)`,
/// which shows a record in a layer. `itemClickedCallback` receives the index of the record.
template <class Self, class Layer, unsigned kPlaces, int TP>
class GridList : public LayoutWidget<Self, DefaultView<GridItem<Layer, kPlaces>, TP>> {
public:
    using Cell = GridItem<Layer, kPlaces>;

    /// Updates a record on screen. Does nothing if the record isn't visible.
    void refreshRecord(unsigned record) {
        auto* const cell = static_cast<Cell*>(ListLayer::tableView()->cellAt(record / kPlaces));
        if (cell && record < self().recordCount()) self().showRecord(*cell->layer(record % kPlaces), record);
    }
    void onLayoutLoaded() { ListLayer::onLayoutLoaded(); }

protected:
    unsigned numberOfCells(engine::TableView*) override { return (self().recordCount() + kPlaces - 1) / kPlaces; }
    engine::TableCell* cellAtIndex(engine::TableView*, unsigned index) override {
        if (index * kPlaces >= self().recordCount()) return this->rowIsGone();
        auto* const cell = static_cast<Cell*>(this->createItem(index));
        if (!cell) return nullptr;
        cell->touchedPlace = [this] { return ListLayer::tableView()->lastTouchLocation_; };
        for (unsigned place = 0; place < kPlaces; ++place) {
            const unsigned record = cell->recordFor(place);
            const bool exists = record < self().recordCount();
            cell->layer(place)->setVisible(exists);
            if (exists) self().showRecord(*cell->layer(place), record);
        }
        return cell;
    }

private:
    Self& self() { return *static_cast<Self*>(this); }
};

}  // namespace qorv::control::tableview
