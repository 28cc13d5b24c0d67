// Numbers drawn with bitmap digits. The layout contains a placeholder node for each number.
#pragma once
#include "control/NumberLabels.h"

namespace qorv::control {

/// Adds a number label to the placeholder `place`, centred on its origin. If the font can't be loaded, the label stays
/// blank.
inline Owned<LabelAtlasWithKerning> numberOn(engine::Node& place, const char* font, unsigned indent = 5) {
    auto* number = createNode<LabelAtlasWithKerning>(font);
    if (!number) number = createNode<LabelAtlasWithKerning>();
    number->indent_ = indent;
    number->setAnchor({0.5f, 0.5f});
    place.addChild(number);
    return uniqued_from_object(number);
}

}  // namespace qorv::control
