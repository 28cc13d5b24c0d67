// What the director asks of the drawing side.
#pragma once

namespace engine {

class Scene;

/// Draws one frame: a scene, under a black curtain of that opacity (0 to 1). Nothing happens while no graphics run.
void drawFrame(Scene* scene, float curtain);

}  // namespace engine
