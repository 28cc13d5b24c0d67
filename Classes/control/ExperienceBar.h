#pragma once
#include <cstdint>

#include "control/NumberLabels.h"
#include "engine/Sprite.h"

namespace qorv::control {

/// Progress bar for the player's experience, with labels for the current value and the value needed for the next level.
/// This class isn't a widget itself: it updates widgets in a view's layout.
class ExperienceBar {
public:
    /// Replaces the sprite `bar` with a progress bar and adds number labels to the two placeholder nodes.
    void onLayoutLoaded(engine::Sprite* bar, engine::Node* experiencePlaceholder,
                        engine::Node* experienceToNextLevelPlaceholder);
    void show(std::uint32_t experience, std::uint32_t experienceToNextLevel);

private:
    engine::Ref<engine::ProgressBar> bar_;
    engine::Ref<LabelAtlasWithKerning> experienceLabel_;
    engine::Ref<LabelAtlasWithKerning> experienceToNextLevelLabel_;
};

}  // namespace qorv::control
