// The player's experience in his level: a bar, and the digits over it.
#pragma once
#include <cstdint>

#include "control/NumberLabels.h"
#include "engine/Sprite.h"

namespace qorv::control {

/// Drives the parts that a view has got from its layout: the bar's picture, and the places of the two figures.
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
