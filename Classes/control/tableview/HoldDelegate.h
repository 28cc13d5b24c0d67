#pragma once
#include "control/tableview/TableList.h"

namespace qorv::control::tableview {

/// Touch handler for lists whose rows repeat an action while the player holds them down. Calls the list's
/// `beginHold(cell)` when a finger touches a cell, `endHold()` when the finger is lifted or leaves the cell, and
/// `tapped(cell)` after a tap.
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
