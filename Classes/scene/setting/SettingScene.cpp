#include "scene/setting/SettingScene.h"

#include "Entity/Game/Promotion/CodeRedeemData.pb.h"
#include "JavaBridge.h"
#include "Routes.h"
#include "campaign_data/CampaignData.h"
#include "global_data/AppSetting.h"
#include "global_data/LocalNotification.h"
#include "global_data/PlayerStorage.h"
#include "net/contract/Player.h"
#include "net/contract/Shop.h"
#include "panel/ServerCall.h"
#include "panel/item_received/Rewards.h"
#include "scene/loading/LoadingScene.h"
#include "third_party_platform/PlatformSdk.h"
#include "user_data/PlayerData.h"
#include "utility/ConfigFile.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::scene::setting {

namespace contract = net::remote_api::contract::game;
using panel::callServer;
using utility::localizedString;

Scene::Scene() : ViewScene(Ident::kSetting) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->exitCallback = [](int) { routes::toTown(); };
    mainUi_->content().buttonCallback = [this](int setting) { onSettingButtonClicked(setting); };
    mainUi_->content().switchCallback = &Scene::onSettingSwitcherStateChanged;
    return createPopup(helpPanel_, "help panel") && createPopup(inputPanel_, "input panel") && newsController_.init() &&
           createPopup(contactPanel_, &Scene::onContactClosed, "contact panel");
}

// --- Switches

void Scene::onSettingSwitcherStateChanged(int setting, bool isOn) {
    auto& settings = global_data::AppSetting::instance();
    auto& sound = utility::SoundManager::instance();
    constexpr bool kLoop = true;
    switch (setting) {
        case kMusic:
            settings.setMusicEnabled(isOn);
            // Call `stopMusic` even before turning the music on. Otherwise, `playMusic` would ignore a file that was
            // already requested while the music was off.
            sound.stopMusic();
            if (isOn) sound.playMusic("media/music/town.mp3", kLoop);
            return;
        case kSound:
            settings.setSoundEffectEnabled(isOn);
            if (!isOn) sound.stopEffects();
            return;
        case kChat:
            return settings.setChatNotificationEnabled(isOn);
        case kActivityReminders:
            settings.setActivityNotificationEnabled(isOn);
            return utility::LocalNotificationManager::scheduleActivityNotifications();
        case kEnergyReminder:
            // This reminder is only scheduled when the game goes into the background.
            return settings.setEnergyNotificationEnabled(isOn);
        default:
            return;
    }
}

// --- Buttons

/// Describes a popup for text input, and the method that sends the text to the server.
struct Scene::TextInput {
    const char* titleKey;
    const char* sendButtonKey;
    unsigned maxLength;  // in characters
    void (Scene::*sendText)(const std::string& text);
};

void Scene::onSettingButtonClicked(int setting) {
    static constexpr TextInput kRedeemCodeInput{"INPUT_REDEEM_CODE_TITLE", "REDEEM_REWARD", 32, &Scene::redeemCode};
    static constexpr TextInput kFeedbackInput{"SEND_FEEDBACK_TITLE", "SEND", 255, &Scene::sendFeedback};
    switch (setting) {
        case kHelp:
            return addChild(helpPanel_.get());
        case kRedeemCode:
            return showInputPanel(kRedeemCodeInput);
        case kFeedback:
            return showInputPanel(kFeedbackInput);
        case kAccount:
            return upgradeAccount();
        case kDeletePlayer:
            return confirmDeletion();
        case kNews:
            return newsController_.requestNews();
        case kContact:
            return addChild(contactPanel_.get());
        default:
            return;
    }
}

void Scene::showInputPanel(const TextInput& input) {
    inputPanel_->setTitle(localizedString(input.titleKey));
    inputPanel_->setSendButtonText(localizedString(input.sendButtonKey));
    inputPanel_->setMaxLength(input.maxLength);
    inputPanel_->closedCallback = [this, sendText = input.sendText](int reason) {
        if (reason == panel::send_message::SendMessageUi::kSend) (this->*sendText)(inputPanel_->text());
    };
    addChild(inputPanel_.get());
}

void Scene::upgradeAccount() {
    auto& platform = *third_party_platform::sharedPlatformSdk();
    const bool canUpgradeAccount = platform.getSpec("improve");
    if (canUpgradeAccount) return platform.improve([](bool) {});
    showNotification(localizedString("DONT_NEED_TO_IMPROVE"));
}

void Scene::confirmDeletion() {
    if (auto* const messageBox = showSystemMessageBox("Delete player?"))
        messageBox->setButtons("CONFIRM", "ABORT", [this](Buttons button) {
            if (button == kOk) deletePlayer();
        });
}

void Scene::onContactClosed(int reason) {
    if (reason != kGotoWeb) return;
    if (auto* const messageBox = showQuestionMessageBox(localizedString("GOTO_WEB")))
        messageBox->setButtons("CONFIRM", "ABORT", [](Buttons button) {
            if (button != kOk) return;
            const auto& config = *utility::ConfigFile::create("config.json");
            native::openUrl(config.value("app/support_page", "").c_str());
        });
}

// --- Server calls

void Scene::redeemCode(const std::string& code) {
    const auto onCodeRedeemed = [this](const contract::promotion::CodeRedeem& response) {
        panel::item_received::showRewards(this, response.result().items());
    };
    constexpr const char* kWaitingTextKey = "ESTABLING_FRIENDSHIP";  // a generic text, despite its key
    callServer<contract::promotion::CodeRedeem>(this, kWaitingTextKey, onCodeRedeemed, {}, code);
}

void Scene::sendFeedback(const std::string& text) {
    const auto ignoreResponse = [](const contract::user_data::Feedback&) {};
    constexpr const char* kTitle = "Feedback";
    callServer<contract::user_data::Feedback>(this, "SENDING_FEEDBACK", ignoreResponse, {}, kTitle, text);
}

void Scene::deletePlayer() {
    const auto onPlayerDeleted = [](const contract::user_data::PlayerDelete&) {
        // Delete the file before `reset` clears the player's ID, because the file name contains this ID.
        global_data::PlayerStorage::instance().removeStorage();
        user_data::PlayerData::instance().reset();
        campaign_data::CampaignData::reset();
        global_data::AppSetting::instance().clearAllSettings();
        routes::toTitle();
    };
    callServer<contract::user_data::PlayerDelete>(this, "DELETING PLAYER", onPlayerDeleted, {});
}

}  // namespace qorv::scene::setting

void qorv::routes::toSettings() { scene::loading::goTo<scene::setting::Scene>(); }
