#pragma once
#include "control/NumberLabels.h"

namespace qorv::control {

/// Adds a label with bitmap digits to `place`, a placeholder node in a layout, and centres it on the node's origin.
/// `indent` is the overlap between adjacent digits in points. If the font can't be loaded, the label stays blank.
inline Owned<LabelAtlasWithKerning> addNumberLabel(engine::Node& place, const char* font, unsigned indent = 5) {
    auto* number = createNode<LabelAtlasWithKerning>(font);
    if (!number) number = createNode<LabelAtlasWithKerning>();
    number->indent_ = indent;
    number->setAnchor({0.5f, 0.5f});
    place.addChild(number);
    return uniqued_from_object(number);
}

}  // namespace qorv::control
