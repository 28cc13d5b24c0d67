#include "scene/inherit/ResultPanel.h"

#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/UserData/HeroInheritData.pb.h"
#include "asset_mgr/MiscConfig.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"
#include "utility/StatusValues.h"

namespace qorv::scene::inherit {

using namespace pb::entity::common;

LAYOUT_CLASS(ResultUi);

void ResultUi::onLayoutLoaded() { initWidget(level_, asset_mgr::MiscConfig::instance()->maxHeroLevel()); }

void ResultUi::onEnterTransitionFinished() {
    PopupView::onEnterTransitionFinished();
    utility::SoundManager::instance().playUiEffect(utility::SoundManager::kUpgrade);
}

void ResultUi::setResult(const pb::entity::game::user_data::HeroInheritOutputData& result) {
    experience_->setText("+" + std::to_string(result.inherit_experience()));
    level_->setValues(result.level_from(), result.level_to());
    const auto showAttribute = [&](const Owned<control::IncrementLabel>& label, StatusType type) {
        const int oldValue = utility::getStatusValue(result.modifier_from(), type);
        const int newValue = utility::getStatusValue(result.modifier_to(), type);
        label->setValues(utility::getStatusTitle(type), unsigned(oldValue), unsigned(newValue));
    };
    showAttribute(health_, HEALTH);
    showAttribute(mana_, MANA);
    showAttribute(attack_, ATTACK);
    showAttribute(defense_, DEFENSE);
    showAttribute(intelligence_, INTELLIGENCE);
    showAttribute(speed_, SPEED);
    potential_->setValues(utility::localizedString("POTENTIAL"), result.potential_from(), result.potential_to());
}

}  // namespace qorv::scene::inherit
