// View of the title scene. It shows the menu or the progress of an update.
#pragma once
#include "control/TouchPriority.h"
#include "engine/Button.h"
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "engine/Timeline.h"
#include "utility/Binding.h"

namespace qorv::pb::entity::system::passport {
class GameServer;
}

namespace qorv::scene::main_menu {

class MainUi : public LayoutWidget<MainUi, engine::Layer>, private engine::TimelineDelegate {
public:
    enum Button { kEnter, kServer, kReset, kLogout, kAccount, kRegister, kExit };
    enum Layout { kInitial, kMenu, kUpdating, kNoLayout };

    static constexpr auto kClass = "scene::main_menu::MainUi";
    static constexpr auto kLayout = "interface/%s/main_menu_scene/main_ui";
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(enterButton_), BOUND(enterButtonIcon_), BOUND(accountButton_), BOUND(serverButton_),
                   BOUND(versionLabel_), BOUND(contentVersionLabel_), BOUND(progressLabel_), BOUND(progressBar_),
                   BOUND(progressBarForFile_), BOUND(warnningLabel_), BOUND(tovasLogoImage_)});
        b.silentHandlers({{"onEnterButtonClicked", &MainUi::onEnterButtonClicked}});
        b.codes(&MainUi::buttonCallback, {{"onServerButtonClicked", kServer},
                                          {"onResetButtonClicked", kReset},
                                          {"onLogoutButtonClicked", kLogout},
                                          {"onAccountButtonClicked", kAccount},
                                          {"onRegisterButtonClicked", kRegister},
                                          {"onExitButtonClicked", kExit}});
        b.embeds<control::Buttons<kDefaultButtons>>();
    }

    std::function<void(int button)> buttonCallback;
    /// Called when the animation that shows a layout ends.
    std::function<void(int layout)> layoutCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void onBackKey() override { safeCallFunction(buttonCallback, int(kExit)); }

    /// Shows a layout. If it is already visible, does nothing and doesn't call `layoutCallback`.
    void setLayout(int layout);
    void setUpdatingPercent(float percent);
    void setDownloadingPercent(float percent);
    void setGameServer(const pb::entity::system::passport::GameServer& server);
    void refreshUserName();
    void showWarnningLabel(bool shown) { warnningLabel_->setVisible(shown); }
    void setContentVersionText(const std::string& text) { contentVersionLabel_->setText(text); }
    void setVersionText(const std::string& text) { versionLabel_->setText(text); }

private:
    void onEnterButtonClicked();
    void onAnimationSequenceCompleted(const std::string& name) override;
    void update(float);

    Owned<engine::Button> enterButton_;
    Owned<engine::Node> enterButtonIcon_;
    Owned<engine::Button> accountButton_;
    Owned<engine::Button> serverButton_;
    Owned<engine::TextLabel> versionLabel_;
    Owned<engine::TextLabel> contentVersionLabel_;
    Owned<engine::TextLabel> progressLabel_;
    Owned<engine::Sprite> progressBar_;
    Owned<engine::Sprite> progressBarForFile_;
    Owned<engine::TextLabel> warnningLabel_;
    Owned<engine::Node> tovasLogoImage_;

    // Progress bars for the whole update and for the current file. Null until the first update starts.
    engine::Ref<engine::ProgressBar> allFiles_;
    engine::Ref<engine::ProgressBar> oneFile_;
    int layout_ = kNoLayout;
    float targetPercent_ = 0;
};

}  // namespace qorv::scene::main_menu
