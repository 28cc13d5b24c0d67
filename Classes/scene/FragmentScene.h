#pragma once
#include "control/FragmentList.h"
#include "panel/ServerCall.h"
#include "panel/item_received/ItemReceivedPanel.h"
#include "scene/SalePanel.h"
#include "scene/ViewScene.h"

namespace qorv::scene {

/// Base class for scenes that list the player's items of one kind, such as equipment, and the fragments from which new
/// items of that kind can be assembled.
/// - `Ui` is a `TwoListsUi` that also defines `fragments()`, which returns the list of fragments, and
///   `refreshForAssembled(classId)`, which is called after a new item is assembled.
/// - `Detail` is the popup that shows the details of an item or a fragment.
/// - `Synthesis` is the server call that assembles an item.
template <class Ui, class Detail, class Synthesis>
class FragmentScene : public ViewScene<Ui> {
public:
    FragmentScene(Ident ident, const char* assemblingKey) : ViewScene<Ui>(ident), assemblingKey_(assemblingKey) {}

    bool init() override {
        if (!ViewScene<Ui>::init()) return false;
        mainUi_->fragments().itemClickedCallback = [this](unsigned index, int code) { onFragmentClicked(index, code); };
        if (!this->createPopup(detailPanel_, &FragmentScene::onDetailPanelClosed, "detail panel") ||
            !this->createPopup(receivedPanel_, "item received panel") || !this->createPopup(salePanel_, "sale panel"))
            return false;
        // Hide the buttons for replacing and unequipping an item. Only the formation scene supports them.
        detailPanel_->view()->setModifiable(false);
        return true;
    }

protected:
    using ViewScene<Ui>::mainUi_;

    /// Called after the detail popup closes. Subclasses can still get the item or fragment from the popup's view.
    virtual void onDetailPanelClosed(int reason) = 0;

    void onFragmentClicked(unsigned index, int code) {
        const auto stack = mainUi_->fragments().fragmentForIndex(index);
        if (!stack) return;
        if (code == control::kShowFragment) showDetail(&Detail::Ui::setFragment, stack);
        if (code == control::kAssembleFragment) assemble(stack->key());
        if (code == control::kSellFragment) sellFragments(*stack);
    }
    void sellFragments(const auto& stack) {
        salePanel_->sell(this, stack, [this] {
            mainUi_->refreshCurrencies();
            mainUi_->fragments().refresh();
        });
    }
    /// Opens the detail popup. Passes `args` to `setItem`, a method of the popup's view, to set what the popup shows.
    template <class Setter, class... Args>
    void showDetail(Setter setItem, Args&&... args) {
        (detailPanel_->view()->*setItem)(std::forward<Args>(args)...);
        this->addChild(detailPanel_.get());
    }
    void assemble(std::uint32_t classId) {
        const auto showNewItem = [this, classId](const Synthesis& response) {
            receivedPanel_->view()->showLootWithMode(response.result().item(), panel::item_received::kOneItem);
            this->addChild(receivedPanel_.get());
            mainUi_->refreshForAssembled(classId);
        };
        panel::callServer<Synthesis>(this, assemblingKey_, showNewItem, {}, classId);
    }

    Owned<Detail> detailPanel_;

private:
    const char* const assemblingKey_;  // key of the text shown while an item is being assembled
    Owned<panel::item_received::ItemReceivedPanel> receivedPanel_;
    Owned<SalePanel> salePanel_;
};

}  // namespace qorv::scene
