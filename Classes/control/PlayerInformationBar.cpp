#include "control/PlayerInformationBar.h"

#include "control/SpriteReplacements.h"
#include "user_data/ItemData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Logger.h"

namespace qorv::control {
namespace {

engine::Ref<LabelAtlasWithKerning> addExperienceLabel(const Owned<engine::Node>& holder, const char* font) {
    auto* const label = createNode<LabelAtlasWithKerning>(font);
    if (!label || !holder) return {};
    label->indent_ = 2;
    label->setAnchor({0, 0.5f});
    holder->addChild(label);
    return label;
}

}  // namespace

void PlayerInformationBar::onLayoutLoaded() {
    experienceProgress_ = replaceByProgressBar(experienceBar_.get());
    experienceLabel_ = addExperienceLabel(currentExperience_, "font/num_04.plist");
    nextLevelLabel_ = addExperienceLabel(nextLevelExperience_, "font/num_05.plist");
    finishLayout(level_);
}

void PlayerInformationBar::onEnter() {
    LayoutWidget::onEnter();
    refresh();
    schedule(&PlayerInformationBar::updateData, 1);
}

void PlayerInformationBar::refresh() {
    const auto& player = user_data::PlayerData::instance();
    const auto& status = player.status();
    nameLabel_->setText(status.name());

    energyShown_ = player.energy().value_;
    moraleShown_ = player.morale().value_;
    LOG_INFO("%u/%u", energyShown_, moraleShown_);
    setLabel(currentEnergyLabel_.get(), energyShown_);
    setLabel(maxEnergyLabel_.get(), status.max_energy());
    setLabel(currentMoraleLabel_.get(), moraleShown_);
    setLabel(maxMoraleLabel_.get(), status.max_morale());
    setLabelForNumber(coinLabel_.get(), player.itemQuantityForClassId(qorv::kCoin));
    setLabelForNumber(diamondLabel_.get(), player.itemQuantityForClassId(qorv::kDiamond));

    const float needed = float(status.experience_to_levelup());
    if (experienceLabel_ && nextLevelLabel_) {
        nextLevelLabel_->setText("/" + std::to_string(status.experience_to_levelup()));
        // The "/" follows the number before it.
        const float before = experienceLabel_->contentSize().width;
        experienceLabel_->setText(std::to_string(status.experience()));
        const float grown = experienceLabel_->contentSize().width - before;
        nextLevelLabel_->setPosition(nextLevelLabel_->position() + engine::Point{grown, 0});
    }
    if (experienceProgress_)
        experienceProgress_->setPercentage(needed > 0 ? float(status.experience()) / needed * 100 : 0);
    level_->setLevel(status.level());
    vipLabel_->setLevel(status.vip_level());
}

void PlayerInformationBar::updateData(float) {
    const auto& player = user_data::PlayerData::instance();
    if (const auto energy = player.energy().value_; energy != energyShown_)
        setLabel(currentEnergyLabel_.get(), energyShown_ = energy);
    if (const auto morale = player.morale().value_; morale != moraleShown_)
        setLabel(currentMoraleLabel_.get(), moraleShown_ = morale);
}

}  // namespace qorv::control
