#include "control/ProductLabels.h"

#include "utility/Labels.h"
#include "utility/Utf8String.h"

namespace qorv::control {

using utility::Utf8String;

void ProductLabels::initNameAndDescription() { gap_ = descriptionLabel_->position().x - nameLabel_->position().x; }

void ProductLabels::showNameAndDescription(const std::string& name, const std::string& description, float rightEdge) {
    const float maxNameWidth = rightEdge - gap_ - nameLabel_->position().x;
    nameLabel_->setText(elidedText(maxNameWidth, name, nameLabel_->font()));
    const float descriptionX = nameLabel_->position().x + nameLabel_->contentSize().width + gap_;
    descriptionLabel_->setPosition({descriptionX, descriptionLabel_->position().y});
    const float maxDescriptionWidth = rightEdge - gap_ - descriptionX;
    // Truncate the description until it fits next to the name. The player can read the full text in a popup.
    const auto fits = [&](const std::string& text) {
        return elidedText(maxDescriptionWidth, text, descriptionLabel_->font()) == text;
    };
    unsigned excerptWidth = Utf8String::kExcerptWidth;
    std::string excerpt = Utf8String::excerptOf(description, excerptWidth);
    while (excerptWidth > 0 && !fits(excerpt)) excerpt = Utf8String::excerptOf(description, --excerptWidth);
    descriptionLabel_->setText(excerptWidth > 0 ? excerpt : "");
}

}  // namespace qorv::control
