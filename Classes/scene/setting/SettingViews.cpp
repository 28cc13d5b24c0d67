#include "scene/setting/SettingViews.h"

#include "JavaBridge.h"
#include "global_data/AppSetting.h"

namespace qorv::scene::setting {

LAYOUT_CLASS(SwitchControl, "on", "off");
LAYOUT_CLASS(SettingContent);
LAYOUT_CLASS(SettingPanel);
LAYOUT_CLASS(MainUi, "enter");
LAYOUT_CLASS(ContactUi);

void SwitchControl::setState(bool isOn) {
    const bool hasChanged = displayedState_.setIfDifferent(isOn);
    if (hasChanged) playTimeline(isOn ? "on" : "off");
}

void SwitchControl::onClicked() {
    const bool isNowOn = displayedState_.get() == 0;
    setState(isNowOn);
    safeCallFunction(stateChangedCallback, isNowOn);
}

void SettingContent::onLayoutLoaded() {
    const auto& settings = global_data::AppSetting::instance();
    initSwitch(*musicSwitcher_, kMusic, settings.isMusicEnabled());
    initSwitch(*soundSwitcher_, kSound, settings.isSoundEffectEnabled());
    initSwitch(*chatSwitcher_, kChat, settings.isChatNotificationEnabled());
    initSwitch(*activityNotificationSwitcher_, kActivityReminders, settings.isActivityNotificationEnabled());
    initSwitch(*energyNotificationSwitcher_, kEnergyReminder, settings.isEnergyNotificationEnabled());

    bool isContactVisible = true;
    native::getShowContactInfo(isContactVisible);
    contactNode_->setVisible(isContactVisible);
}

void SettingContent::initSwitch(SwitchControl& switchControl, Setting setting, bool isOn) {
    switchControl.setState(isOn);
    switchControl.stateChangedCallback = [this, setting](bool isNowOn) {
        safeCallFunction(switchCallback, setting, isNowOn);
    };
}

void SettingPanel::onLayoutLoaded() {
    initWidget(content_);
    scrollView_->setScrollBar(scrollBar_.get());
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

}  // namespace qorv::scene::setting
