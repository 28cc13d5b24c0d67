#include "scene/town/NavigateButtonBar.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "asset_mgr/FeatureManager.h"
#include "user_data/PlayerData.h"
#include "utility/SoundManager.h"

namespace qorv::scene::town {

LAYOUT_CLASS(NavigateButtonBar);
LAYOUT_CLASS(NavigateScrollView);

using namespace pb::entity::game::event_data;
using control::NavigateButton;

NavigateButton* NavigateButtonBar::button(int id) const {
    const Owned<NavigateButton>* const buttons[] = {&formationButton_, &heroButton_,    &equipmentButton_,
                                                    &skillButton_,     &storageButton_, &soulStarButton_,
                                                    &galleryButton_,   &friendButton_,  &settingButton_};
    return buttons[id]->get();
}

void NavigateButtonBar::onLayoutLoaded() {
    for (int id = kFormationButton; id <= kSettingButton; ++id) button(id)->onLayoutLoaded();
    refresh();
}

void NavigateButtonBar::refresh() {
    const bool hasHeroToPlace = user_data::PlayerData::instance().havaHeroForEmptySlot();
    formationButton_->setMode(hasHeroToPlace ? NavigateButton::kNotification : NavigateButton::kNormal);
    constexpr std::pair<int, Feature> kButtonFeatures[] = {
        {kEquipmentButton, EQUIPMENT}, {kSkillButton, SKILL}, {kStorageButton, PACK}, {kSoulStarButton, SOUL_STAR}};
    for (const auto& [id, feature] : kButtonFeatures) {
        const bool isUnlocked = asset_mgr::FeatureManager::instance()->isEnabled(feature);
        button(id)->setMode(isUnlocked ? NavigateButton::kNormal : NavigateButton::kLocked);
    }
}

void NavigateButtonBar::beginTouch(const engine::Touch& touch) {
    releaseTouchedButton();
    for (int id = kFormationButton; id <= kSettingButton; ++id) {
        if (!button(id)->hitTest(touch)) continue;
        touchedButtonId_ = id;
        button(id)->setPressed(true);
        return;
    }
}

void NavigateButtonBar::moveTouch(const engine::Touch& touch) {
    if (touchedButtonId_ == kNoButtonId) return;
    NavigateButton& touchedButton = *button(touchedButtonId_);
    touchedButton.setPressed(touchedButton.hitTest(touch));
}

void NavigateButtonBar::endTouch(const engine::Touch& touch) {
    const int buttonId = touchedButtonId_;
    releaseTouchedButton();
    const bool isClicked = buttonId != kNoButtonId && button(buttonId)->hitTest(touch);
    if (!isClicked) return;
    utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton);
    safeCallFunction(buttonCallback, buttonId);
}

void NavigateButtonBar::releaseTouchedButton() {
    if (touchedButtonId_ != kNoButtonId) button(touchedButtonId_)->setPressed(false);
    touchedButtonId_ = kNoButtonId;
}

}  // namespace qorv::scene::town
