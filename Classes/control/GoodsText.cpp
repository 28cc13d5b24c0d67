#include "control/GoodsText.h"

#include "utility/Labels.h"
#include "utility/Utf8String.h"

namespace qorv::control {

void GoodsText::finishText() { gap_ = descriptionLabel_->position().x - nameLabel_->position().x; }

void GoodsText::showText(const std::string& name, const std::string& description, float right) {
    nameLabel_->setText(name);
    const float start = nameLabel_->position().x + nameLabel_->contentSize().width + gap_;
    descriptionLabel_->setPosition({start, descriptionLabel_->position().y});
    descriptionLabel_->setText(textWithin(right - gap_ - start, utility::Utf8String::beginningOf(description),
                                          descriptionLabel_->font()));  // a popup has the rest
}

}  // namespace qorv::control
