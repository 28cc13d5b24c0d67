// Lists of the player's equipment fragments or skill fragments. With enough fragments of one kind, the player can
// assemble a new piece of equipment or a new skill.
#pragma once
#include "control/Icons.h"
#include "control/tableview/TableList.h"
#include "user_data/Sorting.h"
#include "utility/Labels.h"

namespace qorv::control {

/// Codes passed to `itemClickedCallback` when the player taps the row itself, its assemble button or its sell button.
enum FragmentRowAction { kShowFragment, kAssembleFragment, kSellFragment };

/// Base class for the rows in a `FragmentList`. A row shows what the player can assemble from the fragments, how many
/// fragments the player has, and how many are needed.
template <class SelfClass>
class FragmentRow : public LayoutWidget<SelfClass, engine::Layer> {
public:
    std::function<void(int code)> clickCallback;

    void onLayoutLoaded() { initWidget(fragmentIcon_); }
    void setItemState(tableview::Item::State state) {
        playTimelineOf(background_.get(), state == tableview::Item::kNormal ? "normal" : "selected");
    }

protected:
    static void bindFragment(Binding<SelfClass>& b) {
        b.members({{"background_", &FragmentRow::background_},
                   {"fragmentIcon_", &FragmentRow::fragmentIcon_},
                   {"nameLabel_", &FragmentRow::nameLabel_},
                   {"qualityIcon_", &FragmentRow::qualityIcon_},
                   {"quantityLabel_", &FragmentRow::quantityLabel_},
                   {"vocationIcon_", &FragmentRow::vocationIcon_},
                   {"assembleButton_", &FragmentRow::assembleButton_}});
        b.codes(&SelfClass::clickCallback,
                {{"onAssembleButtonClicked", kAssembleFragment}, {"onSellButtonClicked", kSellFragment}});
        b.template embeds<FragmentIcon, QualityIcon, VocationIcon>();
    }
    template <class Data>
    void showFragment(const Data& stack) {
        const auto& made = stack.information();
        fragmentIcon_->setIconAndQuality(stack.avatar(0), made.quality());
        nameLabel_->setText(made.name());
        qualityIcon_->setQuality(made.quality());
        setLabelForFraction(quantityLabel_.get(), stack.message().quantity(), made.fragment_count());
        // Hide the icon if all hero classes can use the item.
        vocationIcon_->setVisible(timelineForVocation(made.vocation()) != nullptr);
        vocationIcon_->setVocation(made.vocation());
        assembleButton_->setEnabled(stack.canAssemble());
    }

private:
    Owned<engine::Node> background_;
    Owned<FragmentIcon> fragmentIcon_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<QualityIcon> qualityIcon_;
    Owned<engine::TextLabel> quantityLabel_;
    Owned<VocationIcon> vocationIcon_;
    Owned<engine::Button> assembleButton_;
};

/// Base class for lists of fragments. Fragments of the same kind form a stack, which is shown in one row. `SelfClass`
/// defines `kClass` and `static const user_data::RecordList<Data>& stacks()`, which returns the player's stacks. `Row`
/// defines `setFragment(const Data&)`, which fills a row.
template <class SelfClass, class Row, class Data>
class FragmentList : public tableview::SharedRowList<SelfClass, Row, const user_data::RecordList<Data>, kSceneLists> {
public:
    using Stack = std::shared_ptr<Data>;

    static void bind(Binding<SelfClass>& b) {
        b.optionalMembers({{"scrollBar_", &FragmentList::scrollBar_}}).template embeds<ScrollBar>();
    }
    static void show(Row& row, const Stack& stack) { row.setFragment(*stack); }

    void onLayoutLoaded() {
        tableview::ListLayer::onLayoutLoaded();
        refresh();
    }
    /// Reloads and sorts the player's fragment stacks. Keeps the scroll position.
    void refresh() {
        auto stacks = std::make_shared<user_data::RecordList<Data>>(SelfClass::stacks());
        user_data::sortFragments(*stacks);
        this->replaceRows(std::move(stacks));
    }
    /// Call this after the player has used fragments of the kind that `classId` identifies. Updates their row, or
    /// reloads the whole list if none are left.
    void refreshForClassId(std::uint32_t classId) {
        for (unsigned index = 0; index < this->rowCount(); ++index) {
            const Stack stack = fragmentForIndex(index);
            if (stack->key() != classId) continue;
            return stack->message().quantity() == 0 ? refresh() : this->refreshRow(index);
        }
    }
    /// Returns the stack that a row shows, or null if `index` is out of range.
    Stack fragmentForIndex(unsigned index) const {
        return index < this->rowCount() ? this->rows()->at(index) : nullptr;
    }
};

}  // namespace qorv::control
