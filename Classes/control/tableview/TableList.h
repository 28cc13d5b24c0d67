// Lists: recycled cells over an owner's data, a selection, and an optional scroll bar.
#pragma once
#include <functional>
#include <memory>
#include <set>

#include "control/ScrollBar.h"
#include "control/TouchPriority.h"
#include "engine/ScrollView.h"
#include "utility/Binding.h"

namespace qorv::control::tableview {

/// How a list takes a touch on a cell.
enum OperationMode {
    kList,          // not at all
    kClickable,     // as a click with code 0
    kSingleSelect,  // it becomes the selected one; touched again, none is
    kMultiSelect,   // its selection changes
    kCustom,        // as the delegate that was set says
};

/// Base of every cell.
class Item : public engine::TableCell {
public:
    enum State { kNormal, kSelected, kHighlighted };

    /// Set by the list.
    std::function<void(unsigned index, int code)> clickCallback;

    virtual void clicked(int code) { safeCallFunction(clickCallback, index(), code); }
    void setState(State state);
    virtual void setSelected(bool selected) { setState(selected ? kSelected : kNormal); }
    virtual void setHighlighted(bool highlighted) { setState(highlighted ? kHighlighted : kNormal); }
    void setOperationMode(OperationMode mode);
    void onEnter() override;

protected:
    virtual void onStateChanged(State before, State now) = 0;
    virtual void onModeChanged(OperationMode before, OperationMode now) = 0;

private:
    State state_ = kNormal;
    OperationMode mode_ = kClickable;
};

class Delegate;

/// The selection of a list.
class ViewController {
public:
    virtual ~ViewController() = default;
    std::function<void()> selectionChangedCallback;

    bool selected(unsigned index) const { return selection_.contains(index); }
    const std::set<unsigned>& selection() const { return selection_; }
    OperationMode operationMode() const { return mode_; }
    void setOperationMode(OperationMode mode);
    void setCustomDelegate(std::shared_ptr<Delegate> delegate);
    /// 0: none.
    void setMultiSelectLimitation(unsigned limit) { limit_ = limit; }
    void select(unsigned index);
    void unselect(unsigned index);
    void clearSelection();
    void setSelection(unsigned index, bool isSelected) { isSelected ? select(index) : unselect(index); }
    void reverseSelection(unsigned index) { setSelection(index, !selected(index)); }

    virtual unsigned count() const = 0;
    virtual void onScrollPercentChanged(float percent) { (void)percent; }

protected:
    virtual void operationModeChanged() = 0;
    virtual void selectionChanged(unsigned index, bool isSelected) = 0;
    virtual void maxSelectionReached() = 0;
    const std::shared_ptr<Delegate>& customDelegate() const { return customDelegate_; }

private:
    OperationMode mode_ = kClickable;
    std::set<unsigned> selection_;
    unsigned limit_ = 0;
    std::shared_ptr<Delegate> customDelegate_;
};

/// Interprets touches on cells. Bound to one list.
class Delegate : public engine::TableDelegate {
public:
    explicit Delegate(ViewController* controller) : controller_(controller) {}
    virtual ~Delegate() = default;
    void onScrolled(engine::ScrollView* view) override;

protected:
    ViewController* const controller_;
};

struct DelegateFactory {
    /// Empty, with a log line, for a mode without one.
    static std::shared_ptr<Delegate> delegateForController(ViewController* controller);
};

/// What all lists do, whatever their cells.
class ListLayer : public engine::Layer, public ViewController, protected engine::TableDataSource {
public:
    std::function<void(unsigned index, int code)> itemClickedCallback;

    /// Forgets the selection, and shows the top.
    void reloadData();
    /// The same, but the player stays where he has scrolled to, if the list is still that long.
    void reloadInPlace();
    void resetScrollBar();
    /// Scrolls so that the row stands in the middle; a list that is not shown yet begins there.
    void verticalCenterForIndex(unsigned index);
    void horizontalCenterForIndex(unsigned index);
    /// Nothing happens beyond the limits.
    void verticalScroll(float y, bool animated);
    engine::Size itemSize();
    TouchedTableView* tableView() const { return table_.get(); }

    void onLayoutLoaded();
    void onEnter() override;
    /// Where the scene is only covered, the player comes back to the same place.
    void onExit() override;
    unsigned count() const override;
    void onScrollPercentChanged(float percent) override;

protected:
    bool initWithTable(TouchedTableView* table);
    virtual Item* makeItem() const = 0;
    /// A cell for the row, recycled or new, with its mode and selection.
    Item* createItem(unsigned index);
    /// The owner has taken records away without a reload: that follows in the next frame. No cell until then.
    Item* rowIsGone();

    void operationModeChanged() override;
    void selectionChanged(unsigned index, bool isSelected) override;
    void maxSelectionReached() override {}
    engine::Size cellSize(engine::TableView*, unsigned) override { return itemSize(); }

    Owned<ScrollBar> scrollBar_;  // optional

private:
    void initDelegate();
    void scheduledReload(float) { reloadData(); }
    void centerForIndex(unsigned index, bool vertically, float seconds);
    Owned<TouchedTableView> table_;
    std::shared_ptr<Delegate> delegate_;
    std::shared_ptr<Delegate> replacedDelegate_;  // it may have changed the mode itself, and still be running
    engine::Size itemSize_;
    std::function<void()> firstScroll_;  // asked for before the list was shown
};

/// A list whose cells are of the class `Cell`, with its table at the priority `TP`.
template <class Cell, int TP>
class DefaultView : public ListLayer {
public:
    bool init() override {
        return ListLayer::init() && initWithTable(TableViewWithTouchPriority<TP>::create(this, contentSize()));
    }

protected:
    Item* makeItem() const override { return createNode<Cell>(); }
};

/// A cell that shows one layout and hands its states on, to a `Layer` with `setItemState`, `setItemMode` or a
/// `clickCallback`.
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
    void onStateChanged(State, State now) override {
        if constexpr (requires(Layer & layer) { layer.setItemState(now); }) layer_->setItemState(now);
    }
    void onModeChanged(OperationMode, OperationMode now) override {
        if constexpr (requires(Layer & layer) { layer.setItemMode(now); }) layer_->setItemMode(now);
    }

private:
    Owned<Layer> layer_;
};

/// A whole list view: rows of `Layer`, as many as `Self` counts in `unsigned rowCount() const`, each filled by its
/// `void showRow(Layer&, unsigned index)`. For lists over a store that is there anyway.
template <class Self, class Layer, int TP>
class RowList : public LayoutWidget<Self, DefaultView<LayerItem<Layer>, TP>> {
public:
    /// Null while it is not on the screen.
    Layer* shownRow(unsigned index) const {
        auto* const item = static_cast<LayerItem<Layer>*>(ListLayer::tableView()->cellAt(index));
        return item ? item->layer() : nullptr;
    }
    /// Shows a changed row again, if it is on the screen.
    void refreshRow(unsigned index) {
        Layer* const row = shownRow(index);
        if (row && index < self().rowCount()) self().showRow(*row, index);
    }
    void onLayoutLoaded() { ListLayer::onLayoutLoaded(); }

protected:
    unsigned numberOfCells(engine::TableView*) override { return self().rowCount(); }
    engine::TableCell* cellAtIndex(engine::TableView*, unsigned index) override {
        if (index >= self().rowCount()) return this->rowIsGone();
        auto* const item = static_cast<LayerItem<Layer>*>(this->createItem(index));
        if (item) self().showRow(*item->layer(), index);
        return item;
    }

private:
    Self& self() { return *static_cast<Self*>(this); }
};

/// The same over a list of records that it shares with its owner. `Self` fills a row in
/// `static void show(Layer&, const Record&)`.
template <class Self, class Layer, class Records, int TP>
class SharedRowList : public RowList<Self, Layer, TP> {
public:
    void setRows(std::shared_ptr<Records> rows) {
        rows_ = std::move(rows);
        this->reloadData();
    }
    /// What the list holds has changed: it keeps its place.
    void renewRows(std::shared_ptr<Records> rows) {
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
