#pragma once

namespace qorv {

/// The tabs of the hero scene.
enum HeroContentType : int { kHeroes = 1, kHeroSouls };

}  // namespace qorv
