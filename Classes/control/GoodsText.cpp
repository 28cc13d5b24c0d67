#include "control/GoodsText.h"

#include "utility/Labels.h"
#include "utility/Utf8String.h"

namespace qorv::control {

using utility::Utf8String;

void GoodsText::initNameAndDescription() { gap_ = descriptionLabel_->position().x - nameLabel_->position().x; }

void GoodsText::showNameAndDescription(const std::string& name, const std::string& description, float rightEdge) {
    nameLabel_->setText(elidedText(rightEdge - gap_ - nameLabel_->position().x, name, nameLabel_->font()));
    const float start = nameLabel_->position().x + nameLabel_->contentSize().width + gap_;
    descriptionLabel_->setPosition({start, descriptionLabel_->position().y});
    const float maxWidth = rightEdge - gap_ - start;
    // The row only shows as much of the description as fits next to the name. The full text is shown in a popup.
    for (unsigned width = Utf8String::kExcerptWidth; width > 0; --width) {
        descriptionLabel_->setText(Utf8String::beginningOf(description, width));
        if (descriptionLabel_->contentSize().width <= maxWidth) return;
    }
    descriptionLabel_->setText("");
}

}  // namespace qorv::control
