// List views with recycled cells, a selection, and an optional scroll bar.
#pragma once
#include <functional>
#include <memory>
#include <set>

#include "control/ScrollBar.h"
#include "control/TouchPriority.h"
#include "engine/ScrollView.h"
#include "utility/Binding.h"

namespace qorv::control::tableview {

/// Determines what happens when the player taps a cell of a list.
enum OperationMode {
    kList,          // nothing happens
    kClickable,     // `itemClickedCallback` is called with code 0
    kSingleSelect,  // the cell becomes the only selected one, or is deselected if it was already selected
    kMultiSelect,   // the cell is selected, or deselected if it was already selected
    kCustom,        // the delegate passed to `setCustomDelegate` is called
};

/// Base class for list cells.
class Item : public engine::TableCell {
public:
    enum State { kNormal, kSelected, kHighlighted };

    /// Called when the player taps the cell or one of its buttons. Set by the list.
    std::function<void(unsigned index, int code)> clickCallback;

    virtual void clicked(int code) { safeCallFunction(clickCallback, index(), code); }
    void setState(State state);
    virtual void setSelected(bool selected) { setState(selected ? kSelected : kNormal); }
    virtual void setHighlighted(bool highlighted) { setState(highlighted ? kHighlighted : kNormal); }
    void setOperationMode(OperationMode mode);
    void onEnter() override;

protected:
    virtual void onStateChanged(State oldState, State newState) = 0;
    virtual void onModeChanged(OperationMode oldMode, OperationMode newMode) = 0;

private:
    State state_ = kNormal;
    OperationMode operationMode_ = kClickable;
};

class Delegate;

/// Manages a list's selected cells and its operation mode, which determines what happens when the player taps a cell.
class ViewController {
public:
    virtual ~ViewController() = default;
    std::function<void()> selectionChangedCallback;

    bool selected(unsigned index) const { return selection_.contains(index); }
    const std::set<unsigned>& selection() const { return selection_; }
    OperationMode operationMode() const { return operationMode_; }
    void setOperationMode(OperationMode mode);
    void setCustomDelegate(std::shared_ptr<Delegate> delegate);
    /// Sets the maximum number of selected cells. 0 means unlimited.
    void setMultiSelectLimitation(unsigned limit) { maxSelectionSize_ = limit; }
    void select(unsigned index);
    void unselect(unsigned index);
    void clearSelection();
    void setSelection(unsigned index, bool isSelected) {
        if (isSelected)
            select(index);
        else
            unselect(index);
    }
    void reverseSelection(unsigned index) { setSelection(index, !selected(index)); }

    virtual unsigned count() const = 0;
    virtual void onScrollPercentChanged(float percent) { (void)percent; }

protected:
    virtual void operationModeChanged() = 0;
    virtual void selectionChanged(unsigned index, bool isSelected) = 0;
    virtual void maxSelectionReached() = 0;
    const std::shared_ptr<Delegate>& customDelegate() const { return customDelegate_; }

private:
    OperationMode operationMode_ = kClickable;
    std::set<unsigned> selection_;
    unsigned maxSelectionSize_ = 0;
    std::shared_ptr<Delegate> customDelegate_;
};

/// Handles taps on the cells of a list. There is one subclass for each `OperationMode` of the list, for example for
/// single or multiple selection.
class Delegate : public engine::TableDelegate {
public:
    explicit Delegate(ViewController* controller) : controller_(controller) {}
    virtual ~Delegate() = default;
    void onScrolled(engine::ScrollView* view) override;

protected:
    ViewController* const controller_;
};

struct DelegateFactory {
    /// Returns the delegate for the controller's operation mode. Returns null and logs a failed assertion for
    /// `kCustom`.
    static std::shared_ptr<Delegate> delegateForController(ViewController* controller);
};

/// Base class for all lists, independent of the type of their cells.
class ListLayer : public engine::Layer, public ViewController, protected engine::TableDataSource {
public:
    std::function<void(unsigned index, int code)> itemClickedCallback;

    /// Reloads the cells, clears the selection and scrolls to the top.
    void reloadData();
    /// Reloads the cells and clears the selection. Keeps the scroll position if the list is still long enough.
    void reloadInPlace();
    void resetScrollBar();
    /// Scrolls a cell to the middle of the list, vertically or horizontally. If the list isn't on screen yet, it will
    /// appear with this scroll position.
    void verticalCenterForIndex(unsigned index);
    void horizontalCenterForIndex(unsigned index);
    /// Scrolls to the offset `y`. Does nothing if `y` is out of range.
    void verticalScroll(float y, bool animated);
    engine::Size itemSize();
    TouchedTableView* tableView() const { return table_.get(); }

    void onLayoutLoaded();
    void onEnter() override;
    /// If another scene covers the list's scene, stores the scroll position, so that it can be restored when the list
    /// is visible again.
    void onExit() override;
    unsigned count() const override;
    void onScrollPercentChanged(float percent) override;

protected:
    bool initWithTable(TouchedTableView* table);
    virtual Item* createNewItem() const = 0;
    /// Returns a recycled or new cell for a row. Sets the cell's operation mode and selection state.
    Item* createItem(unsigned index);
    /// Called when the table requests a row that no longer exists, because records were removed without reloading the
    /// list. Schedules a reload for the next frame and returns null.
    Item* handleMissingRow();

    void operationModeChanged() override;
    void selectionChanged(unsigned index, bool isSelected) override;
    void maxSelectionReached() override {}
    engine::Size cellSize(engine::TableView*, unsigned) override { return itemSize(); }

    Owned<ScrollBar> scrollBar_;  // optional

private:
    void initDelegate();
    void scheduledReload(float) { reloadData(); }
    void scrollToCenter(unsigned index, engine::ScrollDirection direction, float seconds);
    Owned<TouchedTableView> table_;
    std::shared_ptr<Delegate> delegate_;
    std::shared_ptr<Delegate> previousDelegate_;
    engine::Size itemSize_;
    std::function<void()> pendingScroll_;  // sets the scroll position when the list appears; may be empty
};

/// List with cells of class `Cell` and touch priority `TP`.
template <class Cell, int TP>
class DefaultView : public ListLayer {
public:
    bool init() override {
        return ListLayer::init() && initWithTable(TableViewWithTouchPriority<TP>::create(this, contentSize()));
    }

protected:
    Item* createNewItem() const override { return createNode<Cell>(); }
};

/// Cell that contains one `Layer`. The layer can define the functions `setItemState` and `setItemMode`, which are
/// called when the cell's state or operation mode changes, and the member `clickCallback`, which it calls to report
/// clicks.
template <class Layer>
class LayerItem : public Item {
public:
    bool init() override {
        layer_ = uniqued_from_object(Layer::load());
        if (!layer_) return false;
        if constexpr (requires { layer_->clickCallback; }) layer_->clickCallback = [this](int code) { clicked(code); };
        addChild(layer_.get());
        setContentSize(layer_->contentSize());
        return Item::init();
    }
    Layer* layer() const { return layer_.get(); }

protected:
    void onStateChanged(State, State newState) override {
        if constexpr (requires(Layer & layer) { layer.setItemState(newState); }) layer_->setItemState(newState);
    }
    void onModeChanged(OperationMode, OperationMode newMode) override {
        if constexpr (requires(Layer & layer) { layer.setItemMode(newMode); }) layer_->setItemMode(newMode);
    }

private:
    Owned<Layer> layer_;
};

/// Base class for lists that show each row in a `Layer`. `Self` defines `rowCount()`, which returns the number of rows,
/// and `showRow(layer, index)`, which fills a row. The list itself doesn't store any data.
template <class Self, class Layer, int TP>
class RowList : public LayoutWidget<Self, DefaultView<LayerItem<Layer>, TP>> {
public:
    /// Returns the layer of a row, or null if the row isn't visible.
    Layer* visibleRow(unsigned index) const {
        auto* const item = static_cast<LayerItem<Layer>*>(ListLayer::tableView()->cellAt(index));
        return item ? item->layer() : nullptr;
    }
    /// Updates a row if it is visible.
    void refreshRow(unsigned index) {
        Layer* const row = visibleRow(index);
        if (row && index < self().rowCount()) self().showRow(*row, index);
    }
    void onLayoutLoaded() { ListLayer::onLayoutLoaded(); }

protected:
    unsigned numberOfCells(engine::TableView*) override { return self().rowCount(); }
    engine::TableCell* cellAtIndex(engine::TableView*, unsigned index) override {
        if (index >= self().rowCount()) return this->handleMissingRow();
        auto* const item = static_cast<LayerItem<Layer>*>(this->createItem(index));
        if (item) self().showRow(*item->layer(), index);
        return item;
    }

private:
    Self& self() { return *static_cast<Self*>(this); }
};

/// `RowList` that holds a shared pointer to its records. `Self` defines `static void show(Layer&, const Record&)`,
/// which fills a row.
template <class Self, class Layer, class Records, int TP>
class SharedRowList : public RowList<Self, Layer, TP> {
public:
    /// Replaces the records and scrolls to the top.
    void setRows(std::shared_ptr<Records> rows) {
        rows_ = std::move(rows);
        this->reloadData();
    }
    /// Replaces the records, but keeps the scroll position.
    void replaceRows(std::shared_ptr<Records> rows) {
        rows_ = std::move(rows);
        this->reloadInPlace();
    }
    const std::shared_ptr<Records>& rows() const { return rows_; }
    unsigned rowCount() const { return rows_ ? unsigned(rows_->size()) : 0; }
    void showRow(Layer& layer, unsigned index) { Self::show(layer, *std::next(rows_->begin(), index)); }

private:
    std::shared_ptr<Records> rows_;
};

}  // namespace qorv::control::tableview
