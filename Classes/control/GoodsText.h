// What a row says of a thing for sale: its name, and behind it the beginning of its description.
#pragma once
#include "engine/Text.h"
#include "utility/Binding.h"

namespace qorv::control {

/// A further base of such rows. Their layout has a label for each, as far apart as the two are to stand, whatever the
/// name's length.
class GoodsText {
protected:
    template <class Self>
    static void bindText(Binding<Self>& b) {
        b.members({{"nameLabel_", &GoodsText::nameLabel_}, {"descriptionLabel_", &GoodsText::descriptionLabel_}});
    }
    void finishText();
    /// `right` is where the row ends.
    void showText(const std::string& name, const std::string& description, float right);

private:
    float gap_ = 0;
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> descriptionLabel_;
};

}  // namespace qorv::control
