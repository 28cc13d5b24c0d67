// Progress bar that shows the player's experience and the amount needed for the next level.
#pragma once
#include <cstdint>

#include "control/NumberLabels.h"
#include "engine/Sprite.h"

namespace qorv::control {

/// Controls widgets that belong to a view's layout: the sprite of the bar, and the placeholder nodes of the two
/// numbers.
class ExperienceBar {
public:
    void onLayoutLoaded(engine::Sprite* bar, engine::Node* current, engine::Node* nextLevel);
    void show(std::uint32_t experience, std::uint32_t nextLevel);

private:
    engine::Ref<engine::ProgressBar> bar_;
    engine::Ref<LabelAtlasWithKerning> currentLabel_;
    engine::Ref<LabelAtlasWithKerning> nextLevelLabel_;
};

}  // namespace qorv::control
