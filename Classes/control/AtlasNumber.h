// Numbers made of picture digits. Layouts leave a node where they stand.
#pragma once
#include "control/NumberLabels.h"

namespace qorv::control {

/// In the middle of the node. Without its font it shows nothing.
inline Owned<LabelAtlasWithKerning> numberOn(engine::Node& place, const char* font, unsigned indent = 5) {
    auto* number = createNode<LabelAtlasWithKerning>(font);
    if (!number) number = createNode<LabelAtlasWithKerning>();
    number->indent_ = indent;
    number->setAnchor({0.5f, 0.5f});
    place.addChild(number);
    return uniqued_from_object(number);
}

}  // namespace qorv::control
