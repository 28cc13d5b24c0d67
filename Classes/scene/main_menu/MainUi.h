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
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(enterButton_), LAYOUT_MEMBER(enterButtonIcon_), LAYOUT_MEMBER(accountButton_),
                         LAYOUT_MEMBER(serverButton_), LAYOUT_MEMBER(versionLabel_),
                         LAYOUT_MEMBER(contentVersionLabel_), LAYOUT_MEMBER(progressLabel_),
                         LAYOUT_MEMBER(progressBar_), LAYOUT_MEMBER(progressBarForFile_), LAYOUT_MEMBER(warnningLabel_),
                         LAYOUT_MEMBER(tovasLogoImage_)});
        binding.handlersWithoutSound({{"onEnterButtonClicked", &MainUi::onEnterButtonClicked}});
        binding.buttonHandlers(&MainUi::buttonCallback, {{"onServerButtonClicked", kServer},
                                                         {"onResetButtonClicked", kReset},
                                                         {"onLogoutButtonClicked", kLogout},
                                                         {"onAccountButtonClicked", kAccount},
                                                         {"onRegisterButtonClicked", kRegister},
                                                         {"onExitButtonClicked", kExit}});
        binding.widgetClasses<control::Buttons<TouchPriority::kDefaultButtons>>();
    }

    std::function<void(int button)> buttonCallback;
    /// Called when the animation started by `setLayout` ends.
    std::function<void(int layout)> layoutCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void onBackKey() override { safeCallFunction(buttonCallback, int(kExit)); }

    /// Switches to the initial screen, the menu or the progress bars. `layout` is a value of `Layout`. If it is already
    /// the current one, does nothing and doesn't call `layoutCallback`.
    void setLayout(int layout);
    /// Sets the progress of the whole update.
    void setUpdatingPercent(float percent);
    /// Sets the progress of the current file.
    void setDownloadingPercent(float percent);
    void setGameServer(const pb::entity::system::passport::GameServer& server);
    void refreshUserName();
    /// Shows or hides the warning that a download has failed and is being retried.
    void showWarnningLabel(bool isVisible) { warnningLabel_->setVisible(isVisible); }
    void setContentVersionText(const std::string& text) { contentVersionLabel_->setText(text); }
    void setVersionText(const std::string& text) { versionLabel_->setText(text); }

private:
    void onEnterButtonClicked();
    void onAnimationSequenceCompleted(const std::string& timelineName) override;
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
    engine::Ref<engine::ProgressBar> totalProgressBar_;
    engine::Ref<engine::ProgressBar> fileProgressBar_;
    int layout_ = kNoLayout;
    float updatingPercent_ = 0;
};

}  // namespace qorv::scene::main_menu
