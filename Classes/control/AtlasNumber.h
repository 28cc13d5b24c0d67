#pragma once
#include "control/NumberLabels.h"

namespace qorv::control {

/// Adds a label with bitmap digits to `placeholder`, a node in a layout, and centres it on the node's origin. `indent`
/// is the overlap between adjacent digits, in points. If the font can't be loaded, the label stays blank.
inline Owned<LabelAtlasWithKerning> addNumberLabel(engine::Node& placeholder, const char* font, unsigned indent = 5) {
    auto* label = createNode<LabelAtlasWithKerning>(font);
    if (!label) label = createNode<LabelAtlasWithKerning>();
    label->indent_ = indent;
    label->setAnchor({0.5f, 0.5f});
    placeholder.addChild(label);
    return uniqued_from_object(label);
}

}  // namespace qorv::control
