#include "scene/setting/SettingViews.h"

#include "JavaBridge.h"
#include "global_data/AppSetting.h"

namespace qorv::scene::setting {

LAYOUT_CLASS(SwitchControl, "on", "off");
LAYOUT_CLASS(SettingContent);
LAYOUT_CLASS(SettingPanel);
LAYOUT_CLASS(MainUi, "enter");
LAYOUT_CLASS(ContactUi);

void SwitchControl::setState(bool on) {
    if (state_.changeTo(on)) playTimeline(on ? "on" : "off");
}

void SwitchControl::onClicked() {
    setState(!state_.get());
    safeCallFunction(changedCallback, state_.get() != 0);
}

void SettingContent::onLayoutLoaded() {
    const auto& settings = global_data::AppSetting::instance();
    prepare(*musicSwitcher_, kMusic, settings.isMusicEnabled());
    prepare(*soundSwitcher_, kSound, settings.isSoundEffectEnabled());
    prepare(*chatSwitcher_, kChat, settings.isChatNotificationEnabled());
    prepare(*activityNotificationSwitcher_, kActivityReminders, settings.isActivityNotificationEnabled());
    prepare(*energyNotificationSwitcher_, kEnergyReminder, settings.isEnergyNotificationEnabled());

    bool contactShown = true;
    native::getShowContactInfo(contactShown);
    contactNode_->setVisible(contactShown);
}

void SettingContent::prepare(SwitchControl& control, Setting setting, bool on) {
    control.setState(on);
    control.changedCallback = [this, setting](bool changedTo) { safeCallFunction(switchCallback, setting, changedTo); };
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
