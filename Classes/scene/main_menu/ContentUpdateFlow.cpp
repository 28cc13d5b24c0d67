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
// Time until the update is offered again. The device's installer opens within this time and pauses the game, so the
// player only sees the offer after returning from the installer.
constexpr float kInstallerStartSeconds = 3;
void logExtractionEvent(const char* event) {
    UpdateUtils::ContentVersion version;
    UpdateUtils::loadNativeContentVersion(&version);
    TalkingDataSdk::instance().onEventForName(event, "版本", version.serial_no());
}
}  // namespace

void Scene::onEnter() {
    GameEntryScene::onEnter();
    if (UpdateUtils::isPreviousUpdateIncomplete())
        onContentOutOfDate();  // resumes the content update that was interrupted in the previous session
    else
        mainUi_->setLayout(MainUi::kInitial);
}

/// Called when the animation started by `setLayout` has ended. Starts the next step: the check of the packaged content,
/// the version check, or the update in `nextUpdate_`.
void Scene::onLayoutChanged(int layout) {
    if (layout == MainUi::kInitial) {
        if (isContentExtracted_)
            checkClientVersion();
        else
            checkNativeContent();
    }
    if (layout != MainUi::kUpdating) return;
    switch (nextUpdate_) {
        case UpdateType::kClient:
            if (!clientUpdater_) return LOG_INFO("Null updater");
            TalkingDataSdk::instance().clientUpdateBegan(clientUpdater_->major, clientUpdater_->minor,
                                                         clientUpdater_->revision);
            return clientUpdater_->download();
        case UpdateType::kExtraction:
            if (!contentExtractor_) return LOG_INFO("null extractor!");
            logExtractionEvent("释放数据(begin)");
            return contentExtractor_->extract();
        case UpdateType::kContent:
            if (!contentUpdater_) return LOG_INFO("Null updater");
            TalkingDataSdk::instance().contentUpdateBegan(contentUpdater_->version());
            return schedule(&Scene::updateContent);
        case UpdateType::kNone:
            return;
    }
}

// --- Packaged content

/// Extracts the content packaged with the application if it is newer than the content on disk, for example after the
/// application was installed or updated. Otherwise, continues with the version check.
void Scene::checkNativeContent() {
    UpdateUtils::ContentVersion packagedVersion;
    const bool isPackagedContentNewer = UpdateUtils::nativeNewerThenUpdated(&packagedVersion);
    if (!isPackagedContentNewer) return checkClientVersion();
    LOG_INFO("释放本地内容到磁盘");
    if (!contentExtractor_) {
        contentExtractor_.reset(new updater::ContentExtractor(
            packagedVersion, engine::bindWeak(this, &Scene::onContentExtracted),
            engine::bindWeak(this, [this](float percent) { mainUi_->setUpdatingPercent(percent); })));
        LOG_INFO("contentExtractor_ created!");
    }
    nextUpdate_ = UpdateType::kExtraction;
    mainUi_->setLayout(MainUi::kUpdating);  // `onLayoutChanged` then starts the extraction
    mainUi_->setContentVersionText(std::to_string(packagedVersion.serial_no()));
    mainUi_->setUpdatingPercent(contentExtractor_->progressInPercent());
}

void Scene::onContentExtracted(bool succeeded) {
    logExtractionEvent(succeeded ? "释放数据(successed)" : "释放数据(failed)");
    contentExtractor_ = nullptr;
    if (!succeeded) return handleErrorForDiskUnavailable();
    isContentExtracted_ = true;
    mainUi_->setLayout(MainUi::kInitial);  // `onLayoutChanged` then starts the version check
}

void Scene::handleErrorForDiskUnavailable() {
    showMessageWithButton(localizedString("DISK_UNAVAILABLE"), "QUIT", [] { engine::Director::instance().end(); });
}

// --- Version check

void Scene::checkClientVersion() {
    panel::callServer(this, "CHECKING_CLIENT_VERSION", &Scene::handleCheckClientVersion, {.canCancel = false});
}

void Scene::handleCheckClientVersion(const net::remote_api::contract::system::package::VersionCheck& response) {
    if (!response.hasUpdate()) {
        LOG_INFO("No any updating");
        return onVersionChecked();
    }
    LOG_INFO("Updates exists!");
    const ClientUpdateInfo& updateInfo = response.clientUpdateInfo();
    const bool hasClientUpdate = updateInfo.result() == ClientUpdateInfo::ClientUpdateAvailable ||
                                 updateInfo.result() == ClientUpdateInfo::AllUpdateAvailable;
    if (hasClientUpdate) {
        LOG_INFO("Client out of date!");
        return processUpdatingForClient(updateInfo);
    }
    LOG_INFO("Content out of date!");
    processUpdatingForContent(updateInfo);
}

void Scene::onVersionChecked() {
    constexpr const char* kChannelWithConfirmation = "110000";
    static bool wasConfirmationShown = false;  // since the game started
    isUpToDate_ = true;
    engine::Files::instance().invalidateContent();  // clears caches, because updates may have replaced files
    // On this channel (app store), first remind the player to log in with a store account.
    const bool needsConfirmation =
        third_party_platform::sharedPlatformSdk()->platformChannelId() == kChannelWithConfirmation;
    if (!needsConfirmation || wasConfirmationShown) return loginThirdPlatform();
    wasConfirmationShown = true;
    showMessageWithButton(localizedString("CONFIRM_LOGIN_BAIDU_ACCOUNT"), "CONFIRM", [this] { loginThirdPlatform(); });
}

// --- Client update

void Scene::processUpdatingForClient(const ClientUpdateInfo& updateInfo) {
    const bool isRequired = updateInfo.method() != ClientUpdateInfo::Optional;
    if (isRequired) return startClientUpdate(updateInfo);
    auto* const messageBox = showQuestionMessageBox(localizedString("ASK_UPDATE_CLIENT"));
    if (!messageBox) return processUpdatingForContent(updateInfo);
    messageBox->setButtons("UPDATE", "CANCEL", [this, updateInfo](Buttons button) {
        if (button == kOk)
            startClientUpdate(updateInfo);
        else
            processUpdatingForContent(updateInfo);
    });
}

void Scene::startClientUpdate(const ClientUpdateInfo& updateInfo) {
    if (updateInfo.client_update_information().download_url().empty())
        onClientOutOfDateWithMarketUrl(updateInfo.client_update_information().market_url());
    else
        onClientOutOfDateWithDownloadUrl(updateInfo);
}

/// Offers to open the app store, where the player can update the client. The message box always reappears, because the
/// player can't continue with the old client.
void Scene::onClientOutOfDateWithMarketUrl(const std::string& url) {
    showMessageWithButton(localizedString("CLIENT_OUT_OF_DATE"), "UPDATE", [this, url] {
        native::openUrl(url.c_str());
        onClientOutOfDateWithMarketUrl(url);
    });
}

/// Prepares the download of the new client and shows the progress bars. When they are visible, `onLayoutChanged` starts
/// the download.
void Scene::onClientOutOfDateWithDownloadUrl(const ClientUpdateInfo& updateInfo) {
    const auto& clientUpdate = updateInfo.client_update_information();
    if (!clientUpdater_)
        clientUpdater_ = updater::ClientUpdater::create(
            clientUpdate.download_url(), updateInfo.version(), clientUpdate.file_size(),
            [this](int result, const std::string& path) { onClientUpdated(result, path); },
            [this](float percent) {
                mainUi_->showWarnningLabel(false);
                mainUi_->setUpdatingPercent(percent);
            });
    if (!clientUpdater_)
        return showMessageWithButton(localizedString("COMM_FAILED"), "RETRY", [this] { checkClientVersion(); });
    nextUpdate_ = UpdateType::kClient;
    mainUi_->setLayout(MainUi::kUpdating);
    mainUi_->setContentVersionText(std::to_string(clientUpdater_->major) + "." + std::to_string(clientUpdater_->minor) +
                                   "(" + std::to_string(clientUpdater_->revision) + ")");
    mainUi_->setUpdatingPercent(clientUpdater_->progressInPercent());
}

/// Retries the download of the client, one frame after a failed attempt.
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
    showMessageWithButton(updater.lastErrorText(), "RETRY", [this] { restartClientUpdate(); });
    TalkingDataSdk::instance().clientUpdateFailed(updater.major, updater.minor, updater.revision,
                                                  int(updater.progressInPercent()));
}

/// Starts the device's installer. If the player returns without having installed the package, offers the update again.
void Scene::installPackage(const std::string& path) {
    showWaitingMessageBox(localizedString("WAITING_INSTALL"));
    native::installPackage(path.c_str());
    scheduleOnce(&Scene::offerClientUpdateAgain, kInstallerStartSeconds);
}

void Scene::offerClientUpdateAgain(float) {
    removeMessageBox();
    showMessageWithButton(localizedString("CLIENT_OUT_OF_DATE"), "UPDATE", [this] { restartClientUpdate(); });
}

/// Restarts the update with a new version check, because a newer package may be available on the server by now.
void Scene::restartClientUpdate() {
    clientUpdater_ = nullptr;
    mainUi_->setLayout(MainUi::kInitial);  // `onLayoutChanged` then starts the version check
}

// --- Content update

void Scene::processUpdatingForContent(const ClientUpdateInfo& updateInfo) {
    const bool hasContentUpdate = updateInfo.result() == ClientUpdateInfo::ContentUpdateAvailable ||
                                  updateInfo.result() == ClientUpdateInfo::AllUpdateAvailable;
    if (!hasContentUpdate) return onVersionChecked();
    const auto& contentUpdate = updateInfo.content_update_info();
    if (contentUpdate.force_reset()) {
        LOG_INFO("Force reset download content");
        UpdateUtils::removeContent();
    }
    LOG_INFO("content out of date: Version:%u Number of files:%u", contentUpdate.content_version().serial_no(),
             contentUpdate.number_of_files());
    contentUpdater_ = nullptr;  // makes `onContentOutOfDate` create an updater for the new version
    const bool isSaved = UpdateUtils::saveContentUpdateInformation(contentUpdate);
    if (isSaved)
        onContentOutOfDate();
    else
        handleErrorForDiskUnavailable();
}

/// Prepares the content update saved on disk, and shows the progress bars. When they are visible, `onLayoutChanged`
/// starts the download.
void Scene::onContentOutOfDate() {
    if (!contentUpdater_) {
        contentUpdater_ =
            updater::ContentUpdater::create([this](int result) { onContentUpdated(result); },
                                            [this](float filePercent) { mainUi_->setDownloadingPercent(filePercent); });
        if (!contentUpdater_) {
            // The saved update can't be resumed. Discard it and request a new one.
            LOG_INFO("contentUpdater_ create failed!");
            UpdateUtils::removeContent();
            return checkClientVersion();
        }
        LOG_INFO("contentUpdater_ created!");
    }
    nextUpdate_ = UpdateType::kContent;
    mainUi_->setLayout(MainUi::kUpdating);
    mainUi_->setContentVersionText(std::to_string(contentUpdater_->version()));
    mainUi_->setUpdatingPercent(contentUpdater_->progressInPercent());
    native::disableIdleTimer();  // keeps the screen on during the download
}

/// Downloads the next file. Scheduled again after each file, so that the screen is redrawn between files.
void Scene::updateContent(float) {
    unschedule(&Scene::updateContent);
    if (contentUpdater_) contentUpdater_->updateLastEntry();
}

/// Called after each attempt to download a file of the content update.
void Scene::onContentUpdated(int result) {
    if (result == updater::kFinished) {
        mainUi_->showWarnningLabel(false);
        mainUi_->setDownloadingPercent(0);
        mainUi_->setUpdatingPercent(contentUpdater_->progressInPercent());
        const bool areAllFilesUpdated = contentUpdater_->checkUpdateProgress();
        if (!areAllFilesUpdated) return schedule(&Scene::updateContent);
        mainUi_->setLayout(MainUi::kInitial);  // starts another version check
        native::enableIdleTimer();             // lets the screen turn off again
        return TalkingDataSdk::instance().contentUpdateFinished(contentUpdater_->version());
    }
    if (result == updater::kRetry) {
        mainUi_->showWarnningLabel(true);
        return schedule(&Scene::updateContent);
    }
    if (auto* const messageBox = showSystemMessageBox(contentUpdater_->lastErrorText())) {
        messageBox->setButtons("RETRY", "RESET", [this](Buttons button) {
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
    native::enableIdleTimer();  // lets the screen turn off again
    utility::SceneSwitcher::replace(createNode<Scene>());
}

}  // namespace qorv::scene::main_menu
