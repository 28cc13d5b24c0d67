// Scroll views, and tables that reuse their cells.
#pragma once
#include <memory>
#include <vector>

#include "engine/Node.h"

namespace engine {

class ScrollView;
class TableView;

enum class ScrollDirection { kHorizontal, kVertical, kBoth };

class ScrollDelegate {
public:
    /// Called whenever the player or the program changes the scroll offset.
    virtual void onScrolled(ScrollView* view) { (void)view; }

protected:
    ~ScrollDelegate() = default;
};

/// Scrollable view of a larger node, its container. The scroll offset is the container's position: (0, 0) shows the
/// container's lower left corner, and `minOffset()` (negative) its upper right corner. A container that is smaller than
/// the view is aligned to the upper left.
///
/// The container follows the finger once the finger has moved by 7/160 inch. When released, it slows down gradually and
/// bounces back at the limits.
class ScrollView : public Node {
public:
    static ScrollView* create();
    static ScrollView* create(Size viewSize, Node* container = nullptr);
    ~ScrollView() override;
    bool init() override;

    Size viewSize() const { return contentSize(); }
    /// The scrolled node. Its size may change at any time, because the view doesn't cache it.
    Node* container() const { return container_.get(); }
    void setContainer(Node* container);
    void setDirection(ScrollDirection direction) { direction_ = direction; }
    ScrollDirection direction() const { return direction_; }
    void setBounces(bool bounces) { bounces_ = bounces; }
    void setDelegate(ScrollDelegate* delegate) { delegate_ = delegate; }
    ScrollDelegate* delegate() const { return delegate_; }

    Point offset() const;
    Point minOffset() const;
    Point maxOffset() const;
    /// Sets the offset, clamped to its limits. If `seconds` is above 0, an action on the container scrolls there
    /// gradually. To stop scrolling, stop the container's actions.
    void setOffset(Point offset, float seconds = 0);
    /// Locks the view: the player can't scroll it, but can still tap nodes inside it.
    void setLocked(bool locked) { locked_ = locked; }
    bool isLocked() const { return locked_; }
    /// Scrolls just far enough to make a rectangle in the container visible, without exceeding the scroll limits.
    void scrollToRect(Rect inContainer, float seconds = 0);
    /// Whether a finger is touching the view.
    bool isTouched() const { return touched_; }
    /// Whether the current touch has moved far enough to scroll.
    bool hasTouchMoved() const { return touchMoved_; }
    /// Whether a touch that began on a control in the view has moved so far that it should scroll the view instead.
    bool shouldTakeOverTouch(const Touch& touch) const;

    bool showsChildrenAt(Point localPoint) const override;
    void addLayoutChild(Node* child) override;
    bool setLayoutProperty(std::string_view name, const LayoutValue& value) override;
    void visit(Renderer& renderer) override;
    bool onTouchBegan(const Touch& touch) override;
    void onTouchMoved(const Touch& touch) override;
    void onTouchEnded(const Touch& touch) override;
    void onTouchCancelled(const Touch& touch) override;
    void onEnter() override;
    void onExit() override;

protected:
    ScrollView();
    /// Whether a movement is long enough to be a drag. Fingers also move a little during a tap.
    static bool isDragDistance(Point movement);
    /// Sets the position of the container, even beyond the scroll limits, and calls the delegate.
    virtual void moveContainer(Point offset);

private:
    friend class ScrollAction;
    void decelerate(float seconds);
    /// Returns the movement along the view's scroll direction; the other component is 0.
    Point alongScrollDirection(Point movement) const;
    Point clampOffset(Point offset) const;

    Ref<Node> container_;
    ScrollDelegate* delegate_ = nullptr;
    ScrollDirection direction_ = ScrollDirection::kBoth;
    bool bounces_ = true;
    bool locked_ = false;
    bool touched_ = false;
    bool touchMoved_ = false;
    Point speed_;                    // in points per second
    std::int64_t lastMoveTime_ = 0;  // in milliseconds
};

/// Cell of a table. When it leaves the visible area, it can be reused for another row.
class TableCell : public Node {
public:
    static constexpr unsigned kNoIndex = ~0u;
    unsigned index() const { return index_; }
    void setIndex(unsigned index) { index_ = index; }

private:
    unsigned index_ = kNoIndex;
};

class TableDataSource {
public:
    virtual Size cellSize(TableView* table, unsigned index) = 0;
    virtual unsigned numberOfCells(TableView* table) = 0;
    virtual TableCell* cellAtIndex(TableView* table, unsigned index) = 0;
    /// Whether all cells have the same size. If so, the table only reads the size of the first one.
    virtual bool hasEqualCells(TableView* table) {
        (void)table;
        return true;
    }

protected:
    ~TableDataSource() = default;
};

class TableDelegate : public ScrollDelegate {
public:
    virtual void onCellTouched(TableView* table, TableCell* cell) = 0;
    virtual void onCellHighlighted(TableView* table, TableCell* cell) { (void)table, (void)cell; }
    virtual void onCellUnhighlighted(TableView* table, TableCell* cell) { (void)table, (void)cell; }

protected:
    ~TableDelegate() = default;
};

enum class FillOrder { kTopDown, kBottomUp };

/// Scrollable list that only creates cells for its visible rows. `reload` reads the number of cells from the data
/// source and scrolls to the top.
///
/// The cell under the finger is highlighted when a touch begins. It is unhighlighted when the player scrolls, moves the
/// finger off the cell, or ends the touch in any way. If the touch was a tap, `onCellTouched` is then called. While the
/// table is locked, the cell stays highlighted until the touch ends.
class TableView : public ScrollView {
public:
    static TableView* create(TableDataSource* source, Size viewSize);
    ~TableView() override;
    bool initWithViewSize(Size viewSize);

    /// The table doesn't take ownership of the data source or the delegate.
    void setDataSource(TableDataSource* source) { source_ = source; }
    void setTableDelegate(TableDelegate* delegate);
    void setFillOrder(FillOrder order);

    void reload();
    /// Returns an unused cell that the data source can fill, or null if it has to create a new one.
    TableCell* takeRecycledCell();
    /// Returns the cell with this index, or null if it isn't visible.
    TableCell* cellAt(unsigned index) const;
    /// Returns the position of a cell's lower left corner in the container.
    Point cellOffset(unsigned index) const;

    void setContentSize(Size size) override;
    bool onTouchBegan(const Touch& touch) override;
    void onTouchMoved(const Touch& touch) override;
    void onTouchEnded(const Touch& touch) override;
    void onTouchCancelled(const Touch& touch) override;
    void onExit() override;

protected:
    TableView();
    void moveContainer(Point offset) override;

private:
    void updateVisibleCells();
    void recycle(const Ref<TableCell>& cell);
    bool hasLeftTouchedCell(const Touch& touch) const;
    void unhighlightTouchedCell();
    struct Cells;
    std::unique_ptr<Cells> cells_;
    TableDataSource* source_ = nullptr;
    TableDelegate* tableDelegate_ = nullptr;
    FillOrder fillOrder_ = FillOrder::kTopDown;
};

}  // namespace engine
