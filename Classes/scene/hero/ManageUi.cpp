#include "scene/hero/ManageUi.h"

namespace qorv::scene::hero {

LAYOUT_CLASS(ContentSwitchControl);
LAYOUT_CLASS(ManageUi, "enter", "switch_to_hero", "switch_to_soul");

void ManageUi::refresh() {
    refreshCurrencies();
    heroList().refresh();
    soulList().refresh();
}

void ManageUi::refreshWithClassId(std::uint32_t heroClassId) {
    refreshCurrencies();
    heroList().refresh();
    soulList().refreshWithClassId(heroClassId);
}

}  // namespace qorv::scene::hero
