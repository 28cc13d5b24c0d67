#include "control/ExperienceBar.h"

#include "control/SpriteReplacements.h"

namespace qorv::control {
namespace {

engine::Ref<LabelAtlasWithKerning> addNumberLabel(engine::Node* placeholder, const char* font) {
    auto* const label = createNode<LabelAtlasWithKerning>(font);
    if (!label || !placeholder) return {};
    label->indent_ = 2;  // moves the digits closer together
    label->setAnchor({0, 0.5f});
    placeholder->addChild(label);
    return label;
}

}  // namespace

void ExperienceBar::onLayoutLoaded(engine::Sprite* bar, engine::Node* experiencePlaceholder,
                                   engine::Node* experienceToNextLevelPlaceholder) {
    bar_ = replaceByProgressBar(bar);
    experienceLabel_ = addNumberLabel(experiencePlaceholder, "font/num_04.plist");
    experienceToNextLevelLabel_ = addNumberLabel(experienceToNextLevelPlaceholder, "font/num_05.plist");
}

void ExperienceBar::show(std::uint32_t experience, std::uint32_t experienceToNextLevel) {
    const float progress = experienceToNextLevel > 0 ? float(experience) / float(experienceToNextLevel) : 0;
    if (bar_) bar_->setPercentage(progress * 100);
    if (!experienceLabel_ || !experienceToNextLevelLabel_) return;
    experienceToNextLevelLabel_->setText("/" + std::to_string(experienceToNextLevel));
    // Keep the second label directly after the first number, whose width may change.
    const float oldWidth = experienceLabel_->contentSize().width;
    experienceLabel_->setText(std::to_string(experience));
    const float widthChange = experienceLabel_->contentSize().width - oldWidth;
    experienceToNextLevelLabel_->setPosition(experienceToNextLevelLabel_->position() + engine::Point{widthChange, 0});
}

}  // namespace qorv::control
