#include "control/GoodsText.h"

#include "utility/Labels.h"
#include "utility/Utf8String.h"

namespace qorv::control {

void GoodsText::initNameAndDescription() { gap_ = descriptionLabel_->position().x - nameLabel_->position().x; }

void GoodsText::showNameAndDescription(const std::string& name, const std::string& description, float rightEdge) {
    nameLabel_->setText(elidedText(rightEdge - gap_ - nameLabel_->position().x, name, nameLabel_->font()));
    const float start = nameLabel_->position().x + nameLabel_->contentSize().width + gap_;
    descriptionLabel_->setPosition({start, descriptionLabel_->position().y});
    const float maxWidth = rightEdge - gap_ - start;
    // The row only shows the beginning of the description. The full text is shown in a popup.
    const std::string excerpt = utility::Utf8String::beginningOf(description);
    descriptionLabel_->setText(maxWidth > 0 ? elidedText(maxWidth, excerpt, descriptionLabel_->font()) : "");
}

}  // namespace qorv::control
