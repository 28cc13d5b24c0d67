#include "control/Decorations.h"

namespace qorv::control {

LAYOUT_CLASS(AnimationNode);
LAYOUT_CLASS(AnimationSprite);
LAYOUT_CLASS(AutoAnimateNode, "enter");
LAYOUT_CLASS(ConnectingLabel, "enter");
LAYOUT_CLASS(IconLabel);
LAYOUT_CLASS(NodeWithScaleChangedCallback);
LAYOUT_CLASS(SpriteWithScaleChangedCallback);

}  // namespace qorv::control
