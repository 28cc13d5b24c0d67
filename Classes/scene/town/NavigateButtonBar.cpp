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
    constexpr std::pair<int, Feature> kGated[] = {
        {kEquipmentButton, EQUIPMENT}, {kSkillButton, SKILL}, {kStorageButton, PACK}, {kSoulStarButton, SOUL_STAR}};
    for (const auto& [id, feature] : kGated)
        button(id)->setMode(asset_mgr::FeatureManager::instance()->isEnabled(feature) ? NavigateButton::kNormal
                                                                                      : NavigateButton::kLocked);
}

void NavigateButtonBar::beginTouch(const engine::Touch& touch) {
    letGo();
    for (int id = kFormationButton; id <= kSettingButton && touched_ < 0; ++id)
        if (button(id)->hitTest(touch)) touched_ = id;
    if (touched_ >= 0) button(touched_)->setPressed(true);
}

void NavigateButtonBar::moveTouch(const engine::Touch& touch) {
    if (touched_ >= 0) button(touched_)->setPressed(button(touched_)->hitTest(touch));
}

void NavigateButtonBar::endTouch(const engine::Touch& touch) {
    const int pressed = touched_;
    letGo();
    if (pressed < 0 || !button(pressed)->hitTest(touch)) return;
    utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton);
    safeCallFunction(buttonCallback, pressed);
}

void NavigateButtonBar::letGo() {
    if (touched_ >= 0) button(touched_)->setPressed(false);
    touched_ = -1;
}

}  // namespace qorv::scene::town
