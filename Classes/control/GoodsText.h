// Text of a list row that offers an item: the item's name, followed by the beginning of its description.
#pragma once
#include "engine/Text.h"
#include "utility/Binding.h"

namespace qorv::control {

/// Mixin for list rows that offer an item. Binds the layout's name and description labels. The distance between the
/// positions of the two labels in the layout becomes the gap between the end of the name and the description.
class GoodsText {
protected:
    template <class Self>
    static void bindText(Binding<Self>& b) {
        b.members({{"nameLabel_", &GoodsText::nameLabel_}, {"descriptionLabel_", &GoodsText::descriptionLabel_}});
    }
    void finishText();
    /// Shows both texts, shortened to end before `right`, the x coordinate of the row's right edge.
    void showText(const std::string& name, const std::string& description, float right);

private:
    float gap_ = 0;
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> descriptionLabel_;
};

}  // namespace qorv::control
