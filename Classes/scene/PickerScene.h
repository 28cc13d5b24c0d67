// Where the player chooses something from a list: a way back, and a button that confirms. What the choice is for, each
// picker says itself.
#pragma once
#include "control/tableview/TableList.h"
#include "scene/ViewScene.h"

namespace qorv::scene {

/// Its layout names the list "listView_" and the button "confirmButton_".
template <class Self, class List>
class PickerUi : public LayoutWidget<Self, engine::Layer> {
public:
    enum Button { kBack, kConfirm };
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded() {
        finishLayout(listView_);
        listView_->setOperationMode(control::tableview::kSingleSelect);
        setConfirmEnabled(false);
    }
    void onEnter() override {
        LayoutWidget<Self, engine::Layer>::onEnter();
        this->run("enter");
    }
    List& list() const { return *listView_; }
    void setConfirmEnabled(bool enabled) { confirmButton_->setEnabled(enabled); }
    engine::Node* confirmButton() const { return confirmButton_.get(); }

protected:
    static void bindPicker(Binding<Self>& b) {
        b.members({{"listView_", &PickerUi::listView_}, {"confirmButton_", &PickerUi::confirmButton_}});
        b.codes(&Self::buttonCallback, {{"onExitButtonClicked", kBack}, {"onConfirmButtonClicked", kConfirm}});
        b.template embeds<List, control::Buttons<kSceneButtons>>();
    }

private:
    Owned<List> listView_;
    Owned<engine::Button> confirmButton_;
};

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
    // To point at. The row is null while the list shows none.
    engine::Node* firstRow() const { return list().tableView()->cellAt(0); }
    engine::Node* confirmButton() const { return this->mainUi_->confirmButton(); }
    virtual void onButtonClicked(int button) = 0;
    /// Only a choice can be confirmed.
    virtual void onSelectionChanged() { this->mainUi_->setConfirmEnabled(!list().selection().empty()); }
};

}  // namespace qorv::scene
