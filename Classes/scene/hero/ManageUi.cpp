#include "scene/hero/ManageUi.h"

namespace qorv::scene::hero {

LAYOUT_CLASS(ContentSwitchControl);
LAYOUT_CLASS(ManageUi, "enter", "switch_to_hero", "switch_to_soul");

void ManageUi::refresh() {
    showPurse();
    heroes().refresh();
    souls().refresh();
}

void ManageUi::refreshWithClassId(std::uint32_t heroClassId) {
    showPurse();
    heroes().refresh();
    souls().refreshWithClassId(heroClassId);
}

}  // namespace qorv::scene::hero
