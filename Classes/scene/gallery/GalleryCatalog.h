#pragma once

namespace qorv::scene::gallery {

/// Tabs of the gallery.
enum GalleryCatalog { kHeroes = 1, kEquipments, kSkills };

}  // namespace qorv::scene::gallery
