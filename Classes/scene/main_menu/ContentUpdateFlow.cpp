// The part of the title scene that updates the client and the game's content.
#include "Entity/System/Package/ClientUpdateInfo.pb.h"
#include "JavaBridge.h"
#include "TalkingDataSdk.h"
#include "engine/Files.h"
#include "net/contract/System.h"
#include "panel/ServerCall.h"
#include "scene/SceneSwitcher.h"
#include "scene/main_menu/MainMenuScene.h"
#include "third_party_platform/PlatformSdk.h"
#include "updater/UpdateUtils.h"
#include "utility/Localization.h"

namespace qorv::scene::main_menu {

using updater::UpdateUtils;
using utility::localizedString;

namespace {
// Seconds until the update is offered again. The device's installer opens within this time and pauses the game, so the
// player only sees the offer after returning from the installer.
constexpr float kInstallerPause = 3;
void logExtractionEvent(const char* event) {
    UpdateUtils::ContentVersion version;
    UpdateUtils::loadNativeContentVersion(&version);
    TalkingDataSdk::instance().onEventForName(event, "版本", version.serial_no());
}
}  // namespace

void Scene::onEnter() {
    GameEntryScene::onEnter();
    if (UpdateUtils::isPreviousUpdateIncomplete())
        onContentOutOfDate();
    else
        mainUi_->setLayout(MainUi::kInitial);
}

void Scene::onLayoutChanged(int layout) {
    if (layout == MainUi::kInitial) return contentExtracted_ ? checkClientVersion() : checkNativeContent();
    if (layout != MainUi::kUpdating) return;
    switch (update_) {
        case Update::kClient:
            if (!clientUpdater_) return LOG_INFO("Null updater");
            TalkingDataSdk::instance().clientUpdateBegan(clientUpdater_->major, clientUpdater_->minor,
                                                         clientUpdater_->revision);
            return clientUpdater_->download();
        case Update::kExtraction:
            if (!contentExtractor_) return LOG_INFO("null extractor!");
            logExtractionEvent("释放数据(begin)");
            return contentExtractor_->extract();
        case Update::kContent:
            if (!contentUpdater_) return LOG_INFO("Null updater");
            TalkingDataSdk::instance().contentUpdateBegan(contentUpdater_->version());
            return schedule(&Scene::updateContent);
        case Update::kNone:
            return;
    }
}

// --- Packaged content

void Scene::checkNativeContent() {
    UpdateUtils::ContentVersion version;
    if (!UpdateUtils::nativeNewerThenUpdated(&version)) return checkClientVersion();
    LOG_INFO("释放本地内容到磁盘");
    if (!contentExtractor_) {
        contentExtractor_.reset(new updater::ContentExtractor(
            version, engine::bindWeak(this, &Scene::onContentExtracted),
            engine::bindWeak(this, [this](float percent) { mainUi_->setUpdatingPercent(percent); })));
        LOG_INFO("contentExtractor_ created!");
    }
    update_ = Update::kExtraction;
    mainUi_->setLayout(MainUi::kUpdating);
    mainUi_->setContentVersionText(std::to_string(version.serial_no()));
    mainUi_->setUpdatingPercent(contentExtractor_->progressInPercent());
}

void Scene::onContentExtracted(bool ok) {
    logExtractionEvent(ok ? "释放数据(successed)" : "释放数据(failed)");
    contentExtractor_ = nullptr;
    if (!ok) return handleErrorForDiskUnavailable();
    contentExtracted_ = true;
    mainUi_->setLayout(MainUi::kInitial);
}

void Scene::handleErrorForDiskUnavailable() {
    confirm(localizedString("DISK_UNAVAILABLE"), "QUIT", [] { engine::Director::instance().end(); });
}

// --- Version check

void Scene::checkClientVersion() {
    panel::callServer(this, "CHECKING_CLIENT_VERSION", &Scene::handleCheckClientVersion, {.canCancel = false});
}

void Scene::handleCheckClientVersion(const net::remote_api::contract::system::package::VersionCheck& answer) {
    if (!answer.hasUpdate()) {
        LOG_INFO("No any updating");
        return onVersionChecked();
    }
    LOG_INFO("Updates exists!");
    const ClientUpdateInfo& info = answer.clientUpdateInfo();
    if (info.result() == ClientUpdateInfo::ClientUpdateAvailable ||
        info.result() == ClientUpdateInfo::AllUpdateAvailable) {
        LOG_INFO("Client out of date!");
        return processUpdatingForClient(info);
    }
    LOG_INFO("Content out of date!");
    processUpdatingForContent(info);
}

void Scene::onVersionChecked() {
    constexpr const char* kChannelToConfirm = "110000";
    // Whether the confirmation for `kChannelToConfirm` has already been shown since the game started.
    static bool confirmed = false;
    isUpToDate_ = true;
    engine::Files::instance().invalidateContent();
    if (third_party_platform::sharedPlatformSdk()->platformChannelId() != kChannelToConfirm ||
        std::exchange(confirmed, true))
        return loginThirdPlatform();
    confirm(localizedString("CONFIRM_LOGIN_BAIDU_ACCOUNT"), "CONFIRM", [this] { loginThirdPlatform(); });
}

// --- Client update

void Scene::processUpdatingForClient(const ClientUpdateInfo& info) {
    if (info.method() != ClientUpdateInfo::Optional) return chooseClientUpdate(info);
    auto* const box = showQuestionMessageBox(localizedString("ASK_UPDATE_CLIENT"));
    if (!box) return processUpdatingForContent(info);
    box->setAnswers("UPDATE", "CANCEL", [this, info](Buttons button) {
        if (button == kOk)
            chooseClientUpdate(info);
        else
            processUpdatingForContent(info);
    });
}

void Scene::chooseClientUpdate(const ClientUpdateInfo& info) {
    if (info.client_update_information().download_url().empty())
        onClientOutOfDateWithMarketUrl(info.client_update_information().market_url());
    else
        onClientOutOfDateWithDownloadUrl(info);
}

/// Offers to open the app store, where the player can update the client. The message box always reappears, because the
/// player can't continue with the old client.
void Scene::onClientOutOfDateWithMarketUrl(const std::string& url) {
    confirm(localizedString("CLIENT_OUT_OF_DATE"), "UPDATE", [this, url] {
        native::openUrl(url.c_str());
        onClientOutOfDateWithMarketUrl(url);
    });
}

void Scene::onClientOutOfDateWithDownloadUrl(const ClientUpdateInfo& info) {
    const auto& update = info.client_update_information();
    if (!clientUpdater_)
        clientUpdater_ = updater::ClientUpdater::create(
            update.download_url(), info.version(), update.file_size(),
            [this](int result, const std::string& path) { onClientUpdated(result, path); },
            [this](float percent) {
                mainUi_->showWarnningLabel(false);
                mainUi_->setUpdatingPercent(percent);
            });
    if (!clientUpdater_) return confirm(localizedString("COMM_FAILED"), "RETRY", [this] { checkClientVersion(); });
    update_ = Update::kClient;
    mainUi_->setLayout(MainUi::kUpdating);
    mainUi_->setContentVersionText(std::to_string(clientUpdater_->major) + "." + std::to_string(clientUpdater_->minor) +
                                   "(" + std::to_string(clientUpdater_->revision) + ")");
    mainUi_->setUpdatingPercent(clientUpdater_->progressInPercent());
}

void Scene::updateClient(float) {
    unschedule(&Scene::updateClient);
    clientUpdater_->download();
}

void Scene::onClientUpdated(int result, const std::string& path) {
    const updater::ClientUpdater& updater = *clientUpdater_;
    if (result == updater::kFinished) {
        TalkingDataSdk::instance().clientUpdateFinished(updater.major, updater.minor, updater.revision);
        LOG_INFO("download finished! start installation for file:%s", path.c_str());
        return installPackage(path);
    }
    if (result == updater::kRetry) {
        mainUi_->showWarnningLabel(true);
        return schedule(&Scene::updateClient);
    }
    confirm(updater.lastErrorText(), "RETRY", [this] { updateClientAnew(); });
    TalkingDataSdk::instance().clientUpdateFailed(updater.major, updater.minor, updater.revision,
                                                  int(updater.progressInPercent()));
}

/// Starts the device's installer. If the player returns without having installed the package, offers the update again.
void Scene::installPackage(const std::string& path) {
    showWaitingMessageBox(localizedString("WAITING_INSTALL"));
    native::installPackage(path.c_str());
    scheduleOnce(&Scene::askForInstallation, kInstallerPause);
}

void Scene::askForInstallation(float) {
    removeMessageBox();
    confirm(localizedString("CLIENT_OUT_OF_DATE"), "UPDATE", [this] { updateClientAnew(); });
}

/// Restarts the update with a new version check, because a newer package may be available on the server by now.
void Scene::updateClientAnew() {
    clientUpdater_ = nullptr;
    mainUi_->setLayout(MainUi::kInitial);
}

// --- Content update

void Scene::processUpdatingForContent(const ClientUpdateInfo& info) {
    if (info.result() != ClientUpdateInfo::ContentUpdateAvailable &&
        info.result() != ClientUpdateInfo::AllUpdateAvailable)
        return onVersionChecked();
    const auto& update = info.content_update_info();
    if (update.force_reset()) {
        LOG_INFO("Force reset download content");
        UpdateUtils::removeContent();
    }
    LOG_INFO("content out of date: Version:%u Number of files:%u", update.content_version().serial_no(),
             update.number_of_files());
    contentUpdater_ = nullptr;  // an existing updater belongs to an earlier response
    if (UpdateUtils::saveContentUpdateInformation(update))
        onContentOutOfDate();
    else
        handleErrorForDiskUnavailable();
}

void Scene::onContentOutOfDate() {
    if (!contentUpdater_) {
        contentUpdater_ =
            updater::ContentUpdater::create([this](int result) { onContentUpdated(result); },
                                            [this](float percent) { mainUi_->setDownloadingPercent(percent); });
        if (!contentUpdater_) {
            LOG_INFO("contentUpdater_ create failed!");
            UpdateUtils::removeContent();
            return checkClientVersion();
        }
        LOG_INFO("contentUpdater_ created!");
    }
    update_ = Update::kContent;
    mainUi_->setLayout(MainUi::kUpdating);
    mainUi_->setContentVersionText(std::to_string(contentUpdater_->version()));
    mainUi_->setUpdatingPercent(contentUpdater_->progressInPercent());
    native::disableIdleTimer();
}

/// Downloads the next file. Scheduled again after each file, so that the screen is redrawn in between.
void Scene::updateContent(float) {
    unschedule(&Scene::updateContent);
    if (contentUpdater_) contentUpdater_->updateLastEntry();
}

void Scene::onContentUpdated(int result) {
    if (result == updater::kFinished) {
        mainUi_->showWarnningLabel(false);
        mainUi_->setDownloadingPercent(0);
        mainUi_->setUpdatingPercent(contentUpdater_->progressInPercent());
        if (!contentUpdater_->checkUpdateProgress()) return schedule(&Scene::updateContent);
        mainUi_->setLayout(MainUi::kInitial);
        native::enableIdleTimer();
        return TalkingDataSdk::instance().contentUpdateFinished(contentUpdater_->version());
    }
    if (result == updater::kRetry) {
        mainUi_->showWarnningLabel(true);
        return schedule(&Scene::updateContent);
    }
    if (auto* const box = showSystemMessageBox(contentUpdater_->lastErrorText())) {
        box->setAnswers("RETRY", "RESET", [this](Buttons button) {
            if (button == kOk)
                schedule(&Scene::updateContent);
            else
                resetContent();
        });
    }
    TalkingDataSdk::instance().contentUpdateFailed(contentUpdater_->version(),
                                                   int(contentUpdater_->progressInPercent()));
}

/// Deletes the downloaded content and reopens the title scene, because the scene's own pictures may have been damaged.
void Scene::resetContent() {
    UpdateUtils::removeContent();
    engine::Files::instance().invalidateContent();
    native::enableIdleTimer();
    utility::SceneSwitcher::replace(createNode<Scene>());
}

}  // namespace qorv::scene::main_menu
