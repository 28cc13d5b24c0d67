#include "control/GoodsText.h"

#include "utility/Labels.h"
#include "utility/Utf8String.h"

namespace qorv::control {

void GoodsText::finishText() { gap_ = descriptionLabel_->position().x - nameLabel_->position().x; }

void GoodsText::showText(const std::string& name, const std::string& description, float right) {
    nameLabel_->setText(elidedText(right - gap_ - nameLabel_->position().x, name, nameLabel_->font()));
    const float start = nameLabel_->position().x + nameLabel_->contentSize().width + gap_;
    descriptionLabel_->setPosition({start, descriptionLabel_->position().y});
    const float room = right - gap_ - start;
    // The row only shows the beginning of the description. The full text is shown in a popup.
    const std::string beginning = utility::Utf8String::beginningOf(description);
    descriptionLabel_->setText(room > 0 ? elidedText(room, beginning, descriptionLabel_->font()) : "");
}

}  // namespace qorv::control
