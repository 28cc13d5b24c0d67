// Views larger than their window: scroll views, and tables of recycled cells.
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
    /// For every change of the offset, whoever made it.
    virtual void onScrolled(ScrollView* view) { (void)view; }

protected:
    ~ScrollDelegate() = default;
};

/// A window onto a container. The offset is the container's position: at most 0, at least the view's size less the
/// content's, so that short content stands at the top of a vertical view and at the left of a horizontal one.
/// A finger drags it once it has moved 7/160 inch; then it bounces and slows down.
class ScrollView : public Node {
public:
    static ScrollView* create();
    static ScrollView* create(Size viewSize, Node* container = nullptr);
    ~ScrollView() override;
    bool init() override;

    Size viewSize() const { return contentSize(); }
    /// Its size is read whenever it is needed.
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
    /// Kept within the limits. Over a time it is an action of the container: stop that container's actions to end it.
    void setOffset(Point offset, float seconds = 0);
    /// Locked, a finger scrolls nothing; taps still reach what is in the view.
    void setLocked(bool locked) { locked_ = locked; }
    bool isLocked() const { return locked_; }
    /// The least scrolling that brings the place into the window, where the content reaches that far.
    void show(Rect inContainer, float seconds = 0);
    /// A finger is down.
    bool isDragging() const { return dragging_; }
    /// The finger that is down has moved far enough to scroll.
    bool hasTouchMoved() const { return touchMoved_; }
    /// A finger that is down on something in the view has moved so far that it is to scroll instead.
    bool wantsDrag(const Touch& touch) const;

    bool showsChildrenAt(Point local) const override;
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
    /// What a finger moves without meaning to is less.
    static bool isFar(Point way);
    /// Places the container without limits and reports it.
    virtual void moveContainer(Point offset);

private:
    friend class ScrollAction;
    void decelerate(float seconds);
    Point allowed(Point way) const;
    Point clamped(Point offset) const;

    Ref<Node> container_;
    ScrollDelegate* delegate_ = nullptr;
    ScrollDirection direction_ = ScrollDirection::kBoth;
    bool bounces_ = true;
    bool locked_ = false;
    bool dragging_ = false;
    bool touchMoved_ = false;
    Point speed_;  // points a second
    std::int64_t lastMove_ = 0;
};

/// One row of a table. It is given to other rows when it has left the window.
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
    /// All cells are as large as the first one; then the table's cost does not grow with their number.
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

/// A list of cells of which only the visible ones exist. It asks its source for their number at a reload, and shows the
/// top again then.
///
/// On a finger's touch the cell under it is highlighted. A drag unhighlights it, and so does a finger that leaves it,
/// also sideways; a tap unhighlights it, then reports it touched. However a touch ends, its cell is unhighlighted.
/// While the table is locked, a finger lets go of its cell only at the end.
class TableView : public ScrollView {
public:
    static TableView* create(TableDataSource* source, Size viewSize);
    ~TableView() override;
    bool initWithViewSize(Size viewSize);

    /// Neither is owned.
    void setDataSource(TableDataSource* source) { source_ = source; }
    void setTableDelegate(TableDelegate* delegate);
    void setFillOrder(FillOrder order);

    void reload();
    /// A cell to fill anew, or null: then make one.
    TableCell* takeRecycledCell();
    /// Null when it is not visible.
    TableCell* cellAt(unsigned index) const;
    /// The lower left corner of a cell in the container.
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
    void showCells();
    void recycle(const Ref<TableCell>& cell);
    bool hasLeftTouchedCell(const Touch& touch) const;
    void forgetTouchedCell();
    struct Cells;
    std::unique_ptr<Cells> cells_;
    TableDataSource* source_ = nullptr;
    TableDelegate* tableDelegate_ = nullptr;
    FillOrder fillOrder_ = FillOrder::kTopDown;
};

}  // namespace engine
