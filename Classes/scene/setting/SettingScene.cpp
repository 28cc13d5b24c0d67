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
    releaseUnused();
    TRACE_CONSTRUCTION();
}

bool Scene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->exitCallback = [](int) { routes::toTown(); };
    mainUi_->content().buttonCallback = [this](int setting) { onSettingButtonClicked(setting); };
    mainUi_->content().switchCallback = &Scene::onSettingSwitcherStateChanged;
    return makePopup(helpPanel_, "help panel") && makePopup(inputPanel_, "input panel") && news_.init() &&
           makePopup(contactPanel_, &Scene::onContactClosed, "contact panel");
}

// --- Switches

void Scene::onSettingSwitcherStateChanged(int setting, bool on) {
    auto& settings = global_data::AppSetting::instance();
    auto& sound = utility::SoundManager::instance();
    switch (setting) {
        case kMusic:
            settings.setMusicEnabled(on);
            // Clear the sound manager's current music. Otherwise `playMusic` would do nothing if the same music had
            // already been requested while music was off.
            sound.stopMusic();
            if (on) sound.playMusic("media/music/town.mp3", true);
            return;
        case kSound:
            settings.setSoundEffectEnabled(on);
            if (!on) sound.stopEffects();
            return;
        case kChat:
            return settings.setChatNotificationEnabled(on);
        case kActivityReminders:
            settings.setActivityNotificationEnabled(on);
            return utility::LocalNotificationManager::scheduleActivityNotifications();
        case kEnergyReminder:
            return settings.setEnergyNotificationEnabled(on);
        default:
            return;
    }
}

// --- Buttons

/// Describes a popup for text input, and the method that sends the text to the server.
struct Scene::Input {
    const char* title;
    const char* button;
    unsigned maxLength;
    void (Scene::*send)(const std::string& text);
};

void Scene::onSettingButtonClicked(int setting) {
    static constexpr Input kCode{"INPUT_REDEEM_CODE_TITLE", "REDEEM_REWARD", 32, &Scene::redeemCode};
    static constexpr Input kOpinion{"SEND_FEEDBACK_TITLE", "SEND", 255, &Scene::sendFeedback};
    switch (setting) {
        case kHelp:
            return addChild(helpPanel_.get());
        case kRedeemCode:
            return showInputPanel(kCode);
        case kFeedback:
            return showInputPanel(kOpinion);
        case kAccount:
            return improveAccount();
        case kDeletePlayer:
            return confirmDeletion();
        case kNews:
            return news_.ask();
        case kContact:
            return addChild(contactPanel_.get());
        default:
            return;
    }
}

void Scene::showInputPanel(const Input& input) {
    inputPanel_->setTitle(localizedString(input.title));
    inputPanel_->setSendButtonText(localizedString(input.button));
    inputPanel_->setMaxLength(input.maxLength);
    inputPanel_->closedCallback = [this, send = input.send](int reason) {
        if (reason == panel::send_message::SendMessageUi::kSend) (this->*send)(inputPanel_->text());
    };
    addChild(inputPanel_.get());
}

void Scene::improveAccount() {
    auto& platform = *third_party_platform::sharedPlatformSdk();
    if (platform.getSpec("improve")) return platform.improve([](bool) {});
    showNotification(localizedString("DONT_NEED_TO_IMPROVE"));
}

void Scene::confirmDeletion() {
    if (auto* const box = showSystemMessageBox("Delete player?"))
        box->setAnswers("CONFIRM", "ABORT", [this](Buttons button) {
            if (button == kOk) deletePlayer();
        });
}

void Scene::onContactClosed(int reason) {
    if (reason != kGotoWeb) return;
    if (auto* const box = showQuestionMessageBox(localizedString("GOTO_WEB")))
        box->setAnswers("CONFIRM", "ABORT", [](Buttons button) {
            if (button != kOk) return;
            const auto& config = *utility::ConfigFile::create("config.json");
            native::openUrl(config.value("app/support_page", "").c_str());
        });
}

// --- Server calls

void Scene::redeemCode(const std::string& code) {
    const auto show = [this](const contract::promotion::CodeRedeem& answer) {
        panel::item_received::showRewards(this, answer.result().items());
    };
    callServer<contract::promotion::CodeRedeem>(this, "ESTABLING_FRIENDSHIP", show, {}, code);
}

void Scene::sendFeedback(const std::string& text) {
    callServer<contract::user_data::Feedback>(
        this, "SENDING_FEEDBACK", [](const auto&) {}, {}, "Feedback", text);
}

void Scene::deletePlayer() {
    const auto forget = [](const contract::user_data::PlayerDelete&) {
        // Delete the file before `reset` clears the player's ID, because the file name contains this ID.
        global_data::PlayerStorage::instance().removeStorage();
        user_data::PlayerData::instance().reset();
        campaign_data::CampaignData::reset();
        global_data::AppSetting::instance().clearAllSettings();
        routes::toTitle();
    };
    callServer<contract::user_data::PlayerDelete>(this, "DELETING PLAYER", forget, {});
}

}  // namespace qorv::scene::setting

void qorv::routes::toSettings() { scene::loading::goTo<scene::setting::Scene>(); }
