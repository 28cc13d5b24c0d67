#include "control/tableview/TableList.h"

#include "utility/Logger.h"

namespace qorv::control::tableview {

// --- Item

void Item::setState(State state) {
    if (state == state_) return;
    onStateChanged(state_, state);
    state_ = state;
}

void Item::setOperationMode(OperationMode mode) {
    if (mode == operationMode_) return;
    onModeChanged(operationMode_, mode);
    operationMode_ = mode;
}

void Item::onEnter() {
    TableCell::onEnter();
    // Show the state again, because the timeline of a recycled cell may have been interrupted.
    onStateChanged(state_, state_);
}

// --- ViewController

void ViewController::setOperationMode(OperationMode mode) {
    if (mode == operationMode_) return;
    operationMode_ = mode;
    operationModeChanged();
}

void ViewController::setCustomDelegate(std::shared_ptr<Delegate> delegate) {
    customDelegate_ = std::move(delegate);
    operationMode_ = kCustom;
    operationModeChanged();
}

void ViewController::select(unsigned index) {
    if (index >= count()) return;
    if (maxSelectionSize_ != 0 && selection_.size() >= maxSelectionSize_) return maxSelectionReached();
    const bool wasSelected = !selection_.insert(index).second;
    if (wasSelected) return;
    selectionChanged(index, true);
    safeCallFunction(selectionChangedCallback);
}

void ViewController::unselect(unsigned index) {
    if (index >= count()) return;
    const bool wasSelected = selection_.erase(index) != 0;
    if (!wasSelected) return;
    selectionChanged(index, false);
    safeCallFunction(selectionChangedCallback);
}

void ViewController::clearSelection() {
    if (selection_.empty()) return;
    for (const unsigned index : std::exchange(selection_, {})) selectionChanged(index, false);
    safeCallFunction(selectionChangedCallback);
}

// --- Delegates

void Delegate::onScrolled(engine::ScrollView* view) {
    // Offsets range from `minOffset()` (negative, top of the list) to 0 (bottom).
    controller_->onScrollPercentChanged(1 - view->offset().y / view->minOffset().y);
}

namespace {

Item* toItem(engine::TableCell* cell) { return static_cast<Item*>(cell); }

class ListDelegate : public Delegate {
    using Delegate::Delegate;
    void onCellTouched(engine::TableView*, engine::TableCell*) override {}
};

class ClickableDelegate : public Delegate {
    using Delegate::Delegate;
    void onCellTouched(engine::TableView*, engine::TableCell* cell) override { toItem(cell)->clicked(0); }
    void onCellHighlighted(engine::TableView*, engine::TableCell* cell) override { toItem(cell)->setHighlighted(true); }
    void onCellUnhighlighted(engine::TableView*, engine::TableCell* cell) override {
        toItem(cell)->setSelected(controller_->selected(cell->index()));
    }
};

class SingleSelectableDelegate : public Delegate {
    using Delegate::Delegate;
    void onCellTouched(engine::TableView*, engine::TableCell* cell) override {
        // Don't use `controller_` below: the callbacks may change the list's mode, which can destroy this delegate.
        ViewController& list = *controller_;
        const unsigned index = cell->index();
        const bool wasSelected = list.selected(index);
        list.clearSelection();
        if (!wasSelected) list.select(index);
    }
};

class MultiSelectableDelegate : public Delegate {
    using Delegate::Delegate;
    void onCellTouched(engine::TableView*, engine::TableCell* cell) override {
        controller_->reverseSelection(cell->index());
    }
};

}  // namespace

std::shared_ptr<Delegate> DelegateFactory::delegateForController(ViewController* controller) {
    switch (controller->operationMode()) {
        case kList:
            return std::make_shared<ListDelegate>(controller);
        case kClickable:
            return std::make_shared<ClickableDelegate>(controller);
        case kSingleSelect:
            return std::make_shared<SingleSelectableDelegate>(controller);
        case kMultiSelect:
            return std::make_shared<MultiSelectableDelegate>(controller);
        case kCustom:
            break;
    }
    LOG_INFO("Null delegate");
    LOG_FAILED_ASSERTION();
    return nullptr;
}

// --- ListLayer

bool ListLayer::initWithTable(TouchedTableView* table) {
    if (!table) {
        LOG_INFO("Can't create table view");
        return false;
    }
    table_ = uniqued_from_object(table);
    table_->setBounces(true);
    addChild(table_.get());
    initDelegate();
    table_->reload();  // the data source may already have data
    return true;
}

void ListLayer::initDelegate() {
    // Keep the old delegate alive: one of its functions may have caused this call, and may still be running.
    previousDelegate_ = std::move(delegate_);
    delegate_ = operationMode() == kCustom ? customDelegate() : DelegateFactory::delegateForController(this);
    table_->setTableDelegate(delegate_.get());
}

void ListLayer::operationModeChanged() {
    initDelegate();
    reloadData();
}

Item* ListLayer::createItem(unsigned index) {
    auto* item = static_cast<Item*>(table_->takeRecycledCell());
    if (!item) {
        item = createNewItem();
        if (!item) return nullptr;
        item->clickCallback = [this](unsigned clickedIndex, int buttonCode) {
            safeCallFunction(itemClickedCallback, clickedIndex, buttonCode);
        };
    }
    item->setIndex(index);
    item->setOperationMode(operationMode());
    item->setSelected(selected(index));
    return item;
}

Item* ListLayer::handleMissingRow() {
    // Records have been removed, so the list is outdated. Reload it in the next frame, after the table has finished
    // requesting rows.
    scheduleOnce(&ListLayer::scheduledReload, 0);
    return nullptr;
}

void ListLayer::reloadData() {
    unschedule(&ListLayer::scheduledReload);
    pendingScroll_ = {};
    clearSelection();
    table_->reload();
    resetScrollBar();
}

void ListLayer::reloadInPlace() {
    const float oldOffsetY = table_->offset().y;
    auto pendingScroll = std::exchange(pendingScroll_, {});  // restored below, because `reloadData` clears it
    reloadData();
    pendingScroll_ = std::move(pendingScroll);
    if (isOnScreen()) verticalScroll(oldOffsetY, false);
}

void ListLayer::resetScrollBar() {
    const float visibleRatio = table_->viewSize().height / table_->container()->contentSize().height;
    if (scrollBar_) scrollBar_->setContentPercent(visibleRatio);
}

void ListLayer::onLayoutLoaded() {
    if (scrollBar_) scrollBar_->onLayoutLoaded();
}

void ListLayer::onEnter() {
    Layer::onEnter();
    // Update the table's size: when `init` created the table, the layout hadn't set this list's size yet. This call
    // also scrolls to the top.
    table_->setContentSize(contentSize());
    resetScrollBar();
    safeCallFunction(std::exchange(pendingScroll_, {}));
}

void ListLayer::onExit() {
    // Restore the scroll position when the player returns to this scene: `onEnter` scrolls to the top, then calls
    // `pendingScroll_`.
    if (isSceneLeaving()) pendingScroll_ = [this, offset = table_->offset()] { table_->setOffset(offset); };
    Layer::onExit();
}

// The cast is needed because the engine's interface doesn't declare `numberOfCells` as const. It is safe, because the
// function doesn't change the list.
unsigned ListLayer::count() const { return const_cast<ListLayer*>(this)->numberOfCells(table_.get()); }

void ListLayer::selectionChanged(unsigned index, bool isSelected) {
    if (auto* const item = static_cast<Item*>(table_->cellAt(index))) item->setSelected(isSelected);
}

void ListLayer::onScrollPercentChanged(float percent) {
    if (scrollBar_) scrollBar_->setContentOffsetPercent(percent);
}

engine::Size ListLayer::itemSize() {
    if (itemSize_ == engine::Size()) {
        const Item* const item = createNewItem();  // only needed for its size; released automatically
        if (item)
            itemSize_ = item->contentSize();
        else
            LOG_FAILED_ASSERTION();
    }
    return itemSize_;
}

void ListLayer::scrollToCenter(unsigned index, engine::ScrollDirection direction, float seconds) {
    if (!isOnScreen()) {
        constexpr float kImmediately = 0;
        pendingScroll_ = [this, index, direction] { scrollToCenter(index, direction, kImmediately); };
        return;
    }
    const engine::Point cellPosition = table_->cellOffset(index);
    const engine::Size viewSize = table_->viewSize(), cellSize = itemSize();
    engine::Point newOffset = table_->offset();
    if (direction == engine::ScrollDirection::kVertical)
        newOffset.y = (viewSize.height - cellSize.height) / 2 - cellPosition.y;
    else
        newOffset.x = (viewSize.width - cellSize.width) / 2 - cellPosition.x;
    table_->setOffset(newOffset, seconds);
}

constexpr float kCenteringSeconds = 0.5f;
void ListLayer::verticalCenterForIndex(unsigned index) {
    scrollToCenter(index, engine::ScrollDirection::kVertical, kCenteringSeconds);
}
void ListLayer::horizontalCenterForIndex(unsigned index) {
    scrollToCenter(index, engine::ScrollDirection::kHorizontal, kCenteringSeconds);
}

void ListLayer::verticalScroll(float y, bool animated) {
    if (!isOnScreen()) {
        pendingScroll_ = [this, y] { verticalScroll(y, false); };
        return;
    }
    if (y < table_->minOffset().y || y > table_->maxOffset().y) return;
    constexpr float kScrollSeconds = 0.15f;
    table_->container()->stopAllActions();
    table_->setOffset({table_->offset().x, y}, animated ? kScrollSeconds : 0);
}

}  // namespace qorv::control::tableview
