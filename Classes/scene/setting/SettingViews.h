// Views of the settings scene: a scrollable list of switches and buttons, and a popup with contact information.
#pragma once
#include "control/ScrollViewWithBar.h"
#include "control/popup_panel/DefaultPanel.h"

namespace qorv::scene::setting {

/// Entries of the settings list. `kMusic` to `kEnergyReminder` are switches, all others are buttons.
enum Setting {
    kHelp,
    kMusic,
    kSound,
    kChat,
    kActivityReminders,
    kEnergyReminder,
    kRedeemCode,
    kFeedback,
    kAccount,
    kDeletePlayer,
    kNews,
    kContact,
};

class SwitchControl : public LayoutWidget<SwitchControl> {
public:
    static constexpr auto kClass = "scene::setting::SwitchControl";
    static void bind(Binding<SwitchControl>& binding) { binding.handlers({{"onClicked", &SwitchControl::onClicked}}); }
    std::function<void(bool isOn)> stateChangedCallback;
    void setState(bool isOn);

private:
    void onClicked();
    DisplayedValue<int> displayedState_{-1};  // 1 if the switch is on, 0 if it is off, -1 before the first `setState`
};

/// Content of the scroll view in the settings scene: all switches and buttons.
class SettingContent : public LayoutWidget<SettingContent> {
public:
    static constexpr auto kClass = "scene::setting::SettingContent";
    static void bind(Binding<SettingContent>& binding) {
        binding.members({LAYOUT_MEMBER(musicSwitcher_), LAYOUT_MEMBER(soundSwitcher_), LAYOUT_MEMBER(chatSwitcher_),
                         LAYOUT_MEMBER(activityNotificationSwitcher_), LAYOUT_MEMBER(energyNotificationSwitcher_),
                         LAYOUT_MEMBER(cdkeyNode_), LAYOUT_MEMBER(contactNode_)});
        binding.buttonHandlersWithoutSound(&SettingContent::buttonCallback, {{"onHelpButtonClicked", kHelp},
                                                                             {"onRedeemCodeButtonClicked", kRedeemCode},
                                                                             {"onFeedbackButtonClicked", kFeedback},
                                                                             {"onAccountButtonClicked", kAccount},
                                                                             {"onResetButtonClicked", kDeletePlayer},
                                                                             {"onNewsButtonClicked", kNews},
                                                                             {"onContactButtonClicked", kContact}});
        binding.widgetClasses<SwitchControl>();
    }
    std::function<void(int setting)> buttonCallback;
    std::function<void(int setting, bool isOn)> switchCallback;

    void onLayoutLoaded();

private:
    void initSwitch(SwitchControl& switchControl, Setting setting, bool isOn);

    Owned<SwitchControl> musicSwitcher_;
    Owned<SwitchControl> soundSwitcher_;
    Owned<SwitchControl> chatSwitcher_;
    Owned<SwitchControl> activityNotificationSwitcher_;
    Owned<SwitchControl> energyNotificationSwitcher_;
    Owned<engine::Node> cdkeyNode_;
    Owned<engine::Node> contactNode_;
};

class SettingPanel : public LayoutWidget<SettingPanel, engine::Layer> {
public:
    static constexpr auto kClass = "scene::setting::SettingPanel";
    static void bind(Binding<SettingPanel>& binding) {
        binding.members({LAYOUT_MEMBER(scrollView_), LAYOUT_MEMBER(scrollBar_), LAYOUT_MEMBER(content_)});
        binding
            .widgetClasses<SettingContent, control::ScrollViewWithBarAndTouchPriority<TouchPriority::kSceneScrollViews>,
                           control::ScrollBar>();
    }
    void onLayoutLoaded();
    SettingContent* content() const { return content_.get(); }

private:
    Owned<control::ScrollViewWithBar> scrollView_;
    Owned<control::ScrollBar> scrollBar_;
    Owned<SettingContent> content_;
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    static constexpr auto kClass = "scene::setting::MainUi";
    static constexpr auto kLayout = "interface/%s/setting_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(settingPanel_)});
        binding.buttonHandlers(&MainUi::exitCallback, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<SettingPanel, control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int)> exitCallback;

    void onLayoutLoaded() { initWidget(settingPanel_); }
    void onEnter() override;
    SettingContent& content() const { return *settingPanel_->content(); }

private:
    Owned<SettingPanel> settingPanel_;
};

// --- Contact information

enum ContactCloseReason { kContactConfirmed = 0, kGotoWeb = 10 };

class ContactUi : public control::popup_panel::PopupView<ContactUi> {
public:
    static constexpr auto kClass = "scene::setting::ContactUi";
    static constexpr auto kLayout = "interface/%s/setting_scene/contact_ui";
    static void bind(Binding<ContactUi>& binding) {
        binding.buttonHandlers(&ContactUi::closeWithReason,
                               {{"onConfirmButtonClicked", kContactConfirmed}, {"onHttpLinkClicked", kGotoWeb}});
        binding.widgetClasses<control::Buttons<TouchPriority::kPopupControls>>();
    }
};

using ContactPanel = control::popup_panel::DefaultPanel<ContactUi, TouchPriority::kPopups>;

}  // namespace qorv::scene::setting
