// Interface between the director and the graphics code.
#pragma once

namespace engine {

class Scene;

/// Draws one frame: `scene`, covered by a black layer with the opacity `curtain` (0 to 1). Does nothing if the game
/// runs without graphics.
void drawFrame(Scene* scene, float curtain);

}  // namespace engine
