// Where the player chooses a piece of equipment.
#pragma once
#include "scene/PickerScene.h"
#include "scene/equipment/EquipList.h"

namespace qorv::scene::equipment {

class SelectUi : public PickerUi<SelectUi, EquipListView> {
public:
    static constexpr auto kClass = "scene::equipment::SelectUi";
    static constexpr auto kLayout = "interface/%s/equipment_scene/select_ui";
    static void bind(Binding<SelectUi>& b) { bindPicker(b); }
};

class SelectScene : public PickerScene<SelectUi> {
public:
    SelectScene() : PickerScene(Ident::kEquipmentSelect) {}

    /// The pieces for a hero's place. The one that he wears there, if any, stands in front and is selected.
    void listEquipmentsForHeroEquip(Category category, const EquipmentDataPtr& current) {
        list().listEquipmentsForHeroEquip(category, current);
    }
    /// Null when none is.
    EquipmentDataPtr selectedEquipment() const;

protected:
    /// Here the way back leads to the formation, and a choice to nothing.
    void onButtonClicked(int button) override;
};

}  // namespace qorv::scene::equipment
