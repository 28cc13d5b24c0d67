#pragma once
#include "control/NumberLabels.h"

namespace qorv::control {

/// Adds a label with bitmap digits to the placeholder node `place` of a layout, centred on the node's origin. `indent`
/// is the overlap of neighbouring digits in points. If the font can't be loaded, the label stays blank.
inline Owned<LabelAtlasWithKerning> numberOn(engine::Node& place, const char* font, unsigned indent = 5) {
    auto* number = createNode<LabelAtlasWithKerning>(font);
    if (!number) number = createNode<LabelAtlasWithKerning>();
    number->indent_ = indent;
    number->setAnchor({0.5f, 0.5f});
    place.addChild(number);
    return uniqued_from_object(number);
}

}  // namespace qorv::control
