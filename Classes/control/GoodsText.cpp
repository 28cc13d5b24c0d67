#include "control/GoodsText.h"

#include "utility/Labels.h"
#include "utility/Utf8String.h"

namespace qorv::control {
namespace {

/// A popup tells the rest.
std::string beginningOf(std::string description) {
    constexpr unsigned kMost = 16;
    if (utility::Utf8String::length(description) <= kMost) return description;
    utility::Utf8String::resize(description, kMost);
    return description + "...";
}

}  // namespace

void GoodsText::finishText() { gap_ = descriptionLabel_->position().x - nameLabel_->position().x; }

void GoodsText::showText(const std::string& name, const std::string& description, float right) {
    nameLabel_->setText(name);
    const float start = nameLabel_->position().x + nameLabel_->contentSize().width + gap_;
    descriptionLabel_->setPosition({start, descriptionLabel_->position().y});
    descriptionLabel_->setText(textWithin(right - gap_ - start, beginningOf(description), descriptionLabel_->font()));
}

}  // namespace qorv::control
