// Base classes for scenes in which the player selects something from a list and confirms the selection. Subclasses
// decide what to do with the selection.
#pragma once
#include "control/tableview/TableList.h"
#include "scene/ViewScene.h"

namespace qorv::scene {

/// View with a list, a back button and a confirm button. Its layout must name the list "listView_" and the confirm
/// button "confirmButton_".
template <class Self, class List>
class PickerUi : public LayoutWidget<Self, engine::Layer> {
public:
    enum Button { kBack, kConfirm };
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded() {
        initWidget(listView_);
        listView_->setOperationMode(control::tableview::kSingleSelect);
        setConfirmEnabled(false);
    }
    void onEnter() override {
        LayoutWidget<Self, engine::Layer>::onEnter();
        this->playTimeline("enter");
    }
    List& list() const { return *listView_; }
    void setConfirmEnabled(bool enabled) { confirmButton_->setEnabled(enabled); }
    engine::Node* confirmButton() const { return confirmButton_.get(); }

protected:
    static void bindPicker(Binding<Self>& binding) {
        binding.members({LAYOUT_MEMBER(listView_), LAYOUT_MEMBER(confirmButton_)});
        binding.buttonHandlers(&Self::buttonCallback,
                               {{"onExitButtonClicked", kBack}, {"onConfirmButtonClicked", kConfirm}});
        binding.template widgetClasses<List, control::Buttons<TouchPriority::kSceneButtons>>();
    }

private:
    Owned<List> listView_;
    Owned<engine::Button> confirmButton_;
};

/// Base class for scenes in which the player selects an element of a list and confirms the selection. `Ui` is a
/// `PickerUi`.
template <class Ui>
class PickerScene : public ViewScene<Ui> {
public:
    using ViewScene<Ui>::ViewScene;
    bool init() override {
        if (!ViewScene<Ui>::init()) return false;
        this->mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
        list().selectionChangedCallback = [this] { onSelectionChanged(); };
        return true;
    }
    unsigned numberOfItems() const { return list().rowCount(); }

protected:
    auto& list() const { return this->mainUi_->list(); }
    // Controls that tutorial steps can point at. `firstRow` returns null if the first row isn't visible.
    engine::Node* firstRow() const { return list().tableView()->cellAt(0); }
    engine::Node* confirmButton() const { return this->mainUi_->confirmButton(); }
    virtual void onButtonClicked(int button) = 0;
    /// Called when the selection changes. By default, enables the confirm button only if something is selected.
    virtual void onSelectionChanged() { this->mainUi_->setConfirmEnabled(!list().selection().empty()); }
};

}  // namespace qorv::scene
