// Scene in which the player chooses a piece of equipment for a hero.
#pragma once
#include "scene/PickerScene.h"
#include "scene/equipment/EquipList.h"

namespace qorv::scene::equipment {

class SelectUi : public PickerUi<SelectUi, EquipListView> {
public:
    static constexpr auto kClass = "scene::equipment::SelectUi";
    static constexpr auto kLayout = "interface/%s/equipment_scene/select_ui";
    static void bind(Binding<SelectUi>& binding) { bindPicker(binding); }
};

class SelectScene : public PickerScene<SelectUi> {
public:
    SelectScene() : PickerScene(Ident::kEquipmentSelect) {}

    /// Lists all equipment of a category. `wornEquipment` is the piece that the hero currently wears, or null. It
    /// becomes the first row and is selected.
    void listEquipmentsForHeroEquip(Category category, const EquipmentDataPtr& wornEquipment) {
        list().listEquipmentsForHeroEquip(category, wornEquipment);
    }
    /// Returns null if nothing is selected.
    EquipmentDataPtr selectedEquipment() const;

protected:
    /// Handles the back button, which returns to the formation scene. Subclasses override this method to handle the
    /// confirm button as well.
    void onButtonClicked(int button) override;
};

}  // namespace qorv::scene::equipment
