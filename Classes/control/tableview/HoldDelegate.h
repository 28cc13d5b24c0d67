// For lists whose rows take more and more while a finger rests on them.
#pragma once
#include "control/tableview/TableList.h"

namespace qorv::control::tableview {

/// Tells the list of touches: `beginHold(cell)`, `endHold()` when the finger leaves the cell, and `tapped(cell)`.
template <class List>
class HoldDelegate : public Delegate {
public:
    explicit HoldDelegate(List* list) : Delegate(list), list_(list) {}

private:
    void onCellHighlighted(engine::TableView*, engine::TableCell* cell) override { list_->beginHold(cell); }
    void onCellUnhighlighted(engine::TableView*, engine::TableCell*) override { list_->endHold(); }
    void onCellTouched(engine::TableView*, engine::TableCell* cell) override { list_->tapped(cell); }

    List* const list_;
};

}  // namespace qorv::control::tableview
