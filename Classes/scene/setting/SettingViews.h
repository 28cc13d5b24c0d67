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
    static void bind(Binding<SwitchControl>& b) { b.handlers({{"onClicked", &SwitchControl::onClicked}}); }
    /// Called when the player taps the switch.
    std::function<void(bool on)> changedCallback;
    void setState(bool on);

private:
    void onClicked();
    ShownValue<int> state_{-1};
};

/// Content of the scroll view in the settings scene: all switches and buttons.
class SettingContent : public LayoutWidget<SettingContent> {
public:
    static constexpr auto kClass = "scene::setting::SettingContent";
    static void bind(Binding<SettingContent>& b) {
        b.members({BOUND(musicSwitcher_), BOUND(soundSwitcher_), BOUND(chatSwitcher_),
                   BOUND(activityNotificationSwitcher_), BOUND(energyNotificationSwitcher_), BOUND(cdkeyNode_),
                   BOUND(contactNode_)});
        b.codes(&SettingContent::buttonCallback,
                {{"onHelpButtonClicked", kHelp},
                 {"onRedeemCodeButtonClicked", kRedeemCode},
                 {"onFeedbackButtonClicked", kFeedback},
                 {"onAccountButtonClicked", kAccount},
                 {"onResetButtonClicked", kDeletePlayer},
                 {"onNewsButtonClicked", kNews},
                 {"onContactButtonClicked", kContact}},
                false);
        b.embeds<SwitchControl>();
    }
    std::function<void(int setting)> buttonCallback;
    std::function<void(int setting, bool on)> switchCallback;

    void onLayoutLoaded();

private:
    void prepare(SwitchControl& control, Setting setting, bool on);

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
    static void bind(Binding<SettingPanel>& b) {
        b.members({BOUND(scrollView_), BOUND(scrollBar_), BOUND(content_)});
        b.embeds<SettingContent, control::ScrollViewWithBarAndTouchPriority<kSceneScrollViews>, control::ScrollBar>();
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
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(settingPanel_)});
        b.codes(&MainUi::exitCallback, {{"onExitButtonClicked", 0}});
        b.embeds<SettingPanel, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int)> exitCallback;

    void onLayoutLoaded() { initWidget(settingPanel_); }
    void onEnter() override;
    SettingContent& content() const { return *settingPanel_->content(); }

private:
    Owned<SettingPanel> settingPanel_;
};

// --- Contact information

enum ContactCloseReason { kContactRead = 0, kGotoWeb = 10 };

class ContactUi : public control::popup_panel::PopupView<ContactUi> {
public:
    static constexpr auto kClass = "scene::setting::ContactUi";
    static constexpr auto kLayout = "interface/%s/setting_scene/contact_ui";
    static void bind(Binding<ContactUi>& b) {
        b.codes(&ContactUi::closeWithReason,
                {{"onConfirmButtonClicked", kContactRead}, {"onHttpLinkClicked", kGotoWeb}});
        b.embeds<control::Buttons<kPopupControls>>();
    }
};

using ContactPanel = control::popup_panel::DefaultPanel<ContactUi, kPopups>;

}  // namespace qorv::scene::setting
