// Where the player chooses a piece of equipment. What the choice is for, each picker says itself.
#pragma once
#include "scene/ViewScene.h"
#include "scene/equipment/EquipList.h"

namespace qorv::scene::equipment {

class SelectUi : public LayoutWidget<SelectUi, engine::Layer> {
public:
    enum Button { kBack, kConfirm };

    static constexpr auto kClass = "scene::equipment::SelectUi";
    static constexpr auto kLayout = "interface/%s/equipment_scene/select_ui";
    static void bind(Binding<SelectUi>& b) {
        b.members({BOUND(listView_), BOUND(confirmButton_)});
        b.codes(&SelectUi::buttonCallback, {{"onExitButtonClicked", kBack}, {"onConfirmButtonClicked", kConfirm}});
        b.embeds<EquipListView, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;

    EquipListView& list() const { return *listView_; }
    engine::Button* confirmButton() const { return confirmButton_.get(); }

private:
    Owned<EquipListView> listView_;
    Owned<engine::Button> confirmButton_;
};

class SelectScene : public ViewScene<SelectUi> {
public:
    SelectScene() : ViewScene(Ident::kEquipmentSelect) {}
    bool init() override;

    /// The pieces for a hero's place. The one that he wears there, if any, stands in front and is selected.
    void listEquipmentsForHeroEquip(Category category, const EquipmentDataPtr& current) {
        mainUi_->list().listEquipmentsForHeroEquip(category, current);
    }
    unsigned numberOfItems() const { return mainUi_->list().rowCount(); }
    /// Null when none is.
    EquipmentDataPtr selectedEquipment() const;

protected:
    // To point at. The row is null while the list shows none.
    engine::Node* firstRow() const { return mainUi_->list().tableView()->cellAt(0); }
    engine::Node* confirmButton() const { return mainUi_->confirmButton(); }
    /// A button of `SelectUi`. Here the way back leads to the formation, and a choice to nothing.
    virtual void onButtonClicked(int button);
    /// Only a choice can be confirmed.
    virtual void onSelectionChanged();
};

}  // namespace qorv::scene::equipment
