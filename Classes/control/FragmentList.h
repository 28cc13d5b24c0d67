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
template <class Self>
class FragmentRow : public LayoutWidget<Self, engine::Layer> {
public:
    std::function<void(int code)> clickCallback;

    void onLayoutLoaded() { initWidget(fragmentIcon_); }
    void setItemState(tableview::Item::State state) {
        playTimelineOf(background_.get(), state == tableview::Item::kNormal ? "normal" : "selected");
    }

protected:
    static void bindFragment(Binding<Self>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(fragmentIcon_), LAYOUT_MEMBER(nameLabel_),
                         LAYOUT_MEMBER(qualityIcon_), LAYOUT_MEMBER(quantityLabel_), LAYOUT_MEMBER(vocationIcon_),
                         LAYOUT_MEMBER(assembleButton_)});
        binding.buttonHandlers(&Self::clickCallback, {{"onAssembleButtonClicked", kAssembleFragment},
                                                      {"onSellButtonClicked", kSellFragment}});
        binding.template widgetClasses<FragmentIcon, QualityIcon, VocationIcon>();
    }
    template <class Data>
    void showFragment(const Data& stack) {
        constexpr unsigned kSmallPicture = 0;
        const auto& assembledItem = stack.information();
        fragmentIcon_->setIconAndQuality(stack.avatar(kSmallPicture), assembledItem.quality());
        nameLabel_->setText(assembledItem.name());
        qualityIcon_->setQuality(assembledItem.quality());
        setLabelForFraction(quantityLabel_.get(), stack.message().quantity(), assembledItem.fragment_count());
        const bool isForOneVocation = timelineForVocation(assembledItem.vocation()) != nullptr;
        vocationIcon_->setVisible(isForOneVocation);
        vocationIcon_->setVocation(assembledItem.vocation());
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

/// Base class for lists of fragments. Fragments of the same kind form a stack, which is shown in one row. `Self`
/// defines `kClass` and `static const user_data::RecordList<Data>& stacks()`, which returns the player's stacks. `Row`
/// defines `setFragment(const Data&)`, which fills a row.
template <class Self, class Row, class Data>
class FragmentList
    : public tableview::SharedRowList<Self, Row, const user_data::RecordList<Data>, TouchPriority::kSceneLists> {
public:
    using Stack = std::shared_ptr<Data>;

    static void bind(Binding<Self>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(scrollBar_)}).template widgetClasses<ScrollBar>();
    }
    static void show(Row& row, const Stack& stack) { row.setFragment(*stack); }

    void onLayoutLoaded() {
        tableview::ListLayer::onLayoutLoaded();
        refresh();
    }
    /// Reloads and sorts the player's fragment stacks. Keeps the scroll position.
    void refresh() {
        auto stacks = std::make_shared<user_data::RecordList<Data>>(Self::stacks());
        user_data::sortFragments(*stacks);
        this->replaceRows(std::move(stacks));
    }
    /// Updates the row of the stack with this class ID. If the stack is empty, reloads the list to remove the row. Call
    /// this after the player has used fragments from the stack.
    void refreshForClassId(std::uint32_t classId) {
        for (unsigned index = 0; index < this->rowCount(); ++index) {
            const Stack stack = fragmentForIndex(index);
            if (stack->key() != classId) continue;
            const bool isUsedUp = stack->message().quantity() == 0;
            if (isUsedUp)
                refresh();
            else
                this->refreshRow(index);
            return;
        }
    }
    /// Returns the stack that a row shows, or null if `index` is out of range.
    Stack fragmentForIndex(unsigned index) const {
        return index < this->rowCount() ? this->rows()->at(index) : nullptr;
    }
};

}  // namespace qorv::control
