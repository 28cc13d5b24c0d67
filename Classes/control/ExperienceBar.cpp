#include "control/ExperienceBar.h"

#include "control/SpriteReplacements.h"

namespace qorv::control {
namespace {

engine::Ref<LabelAtlasWithKerning> addDigits(engine::Node* holder, const char* font) {
    auto* const label = createNode<LabelAtlasWithKerning>(font);
    if (!label || !holder) return {};
    label->indent_ = 2;
    label->setAnchor({0, 0.5f});
    holder->addChild(label);
    return label;
}

}  // namespace

void ExperienceBar::onLayoutLoaded(engine::Sprite* bar, engine::Node* current, engine::Node* nextLevel) {
    bar_ = replaceByProgressBar(bar);
    currentLabel_ = addDigits(current, "font/num_04.plist");
    nextLevelLabel_ = addDigits(nextLevel, "font/num_05.plist");
}

void ExperienceBar::show(std::uint32_t experience, std::uint32_t nextLevel) {
    if (bar_) bar_->setPercentage(nextLevel > 0 ? float(experience) / float(nextLevel) * 100 : 0);
    if (!currentLabel_ || !nextLevelLabel_) return;
    nextLevelLabel_->setText("/" + std::to_string(nextLevel));
    // The new number can be wider or narrower than the old one, so move the label with the "/" to keep it directly
    // after the number.
    const float before = currentLabel_->contentSize().width;
    currentLabel_->setText(std::to_string(experience));
    const float grown = currentLabel_->contentSize().width - before;
    nextLevelLabel_->setPosition(nextLevelLabel_->position() + engine::Point{grown, 0});
}

}  // namespace qorv::control
