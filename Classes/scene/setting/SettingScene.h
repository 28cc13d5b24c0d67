// Settings scene with switches, which take effect immediately, and buttons for gift codes, feedback, help, news, and
// deleting the player's character.
#pragma once
#include "panel/help/HelpPanel.h"
#include "panel/send_message/SendMessagePanel.h"
#include "scene/NewsController.h"
#include "scene/ViewScene.h"
#include "scene/setting/SettingViews.h"

namespace qorv::scene::setting {

class Scene : public ViewScene<MainUi> {
public:
    Scene();
    bool init() override;

private:
    void onSettingButtonClicked(int setting);
    static void onSettingSwitcherStateChanged(int setting, bool isOn);
    void onContactClosed(int reason);

    struct TextInput;
    void showInputPanel(const TextInput& input);
    void upgradeAccount();
    void confirmDeletion();

    void redeemCode(const std::string& code);
    void sendFeedback(const std::string& text);
    void deletePlayer();

    Owned<panel::help::HelpPanel> helpPanel_;
    Owned<panel::send_message::SendMessagePanel> inputPanel_;
    Owned<ContactPanel> contactPanel_;
    NewsController newsController_{this};
};

}  // namespace qorv::scene::setting
