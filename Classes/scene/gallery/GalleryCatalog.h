#pragma once

namespace qorv::scene::gallery {

/// What the gallery shows first.
enum GalleryCatalog { kHeroes = 1, kEquipments, kSkills };

}  // namespace qorv::scene::gallery
