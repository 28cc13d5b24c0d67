#pragma once

namespace qorv {

/// Tabs of the hero scene.
enum HeroContentType : int { kHeroes = 1, kHeroSouls };

}  // namespace qorv
