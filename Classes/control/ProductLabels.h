#pragma once
#include "engine/Text.h"
#include "utility/Binding.h"

namespace qorv::control {

/// Mixin for list rows that offer an item for sale. Shows the item's name and, next to it, the beginning of its
/// description. The layout determines the gap between the two labels.
class ProductLabels {
protected:
    template <class Self>
    static void bindNameAndDescription(Binding<Self>& binding) {
        binding.members({LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(descriptionLabel_)});
    }
    /// Reads the gap between the two labels from the layout. Must be called once, after the layout has been loaded.
    void initNameAndDescription();
    /// Shows the name and the description, truncated if necessary to end before `rightEdge`, the x coordinate of the
    /// row's right edge.
    void showNameAndDescription(const std::string& name, const std::string& description, float rightEdge);

private:
    float gap_ = 0;
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> descriptionLabel_;
};

}  // namespace qorv::control
