// Lists whose cells hold several records side by side.
#pragma once
#include <array>

#include "control/tableview/TableList.h"

namespace qorv::control::tableview {

/// A cell with `kPlaces` layers from left to right. It reports records, not cells.
template <class Layer, unsigned kPlaces>
class GridItem : public Item {
public:
    static constexpr unsigned kNone = ~0u;

    /// Where the finger was last. Set by the list.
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
    /// The record that is shown there; `kNone` beside them.
    unsigned recordAt(engine::Point world) const {
        for (unsigned place = 0; place < kPlaces; ++place)
            if (layers_[place]->isUnder({world, world, world})) return recordFor(place);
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

/// A whole list view of such cells: `Self` counts its records in `unsigned recordCount() const`, and fills a layer in
/// `void showRecord(Layer&, unsigned record)`. `itemClickedCallback` is told the record.
template <class Self, class Layer, unsigned kPlaces, int TP>
class GridList : public LayoutWidget<Self, DefaultView<GridItem<Layer, kPlaces>, TP>> {
public:
    using Cell = GridItem<Layer, kPlaces>;

    /// Shows a changed record again, if it is on the screen.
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
