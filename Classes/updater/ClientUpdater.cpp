#include "updater/ClientUpdater.h"

#include "Entity/System/Package/ClientInfo.pb.h"
#include "global_data/AccountManager.h"
#include "utility/IoKit.h"
#include "utility/Localization.h"
#include "utility/Logger.h"

namespace qorv::updater {

ClientUpdater::ClientUpdater(std::string url, std::uint32_t size, FinishedCallback finishedCallback,
                             ProgressCallback progressCallback)
    : url_(std::move(url)),
      packageSize_(size),
      finishedCallback_(std::move(finishedCallback)),
      progressCallback_(std::move(progressCallback)),
      download_(new FileDownload([this](const FileDownload::Outcome& outcome) { handleOutcome(outcome); },
                                 [this] { safeCallFunction(progressCallback_, progressInPercent()); })) {
    TRACE_CONSTRUCTION();
}

std::unique_ptr<ClientUpdater> ClientUpdater::create(const std::string& url,
                                                     const pb::entity::system::package::ClientVersion& version,
                                                     std::uint32_t size, FinishedCallback finishedCallback,
                                                     ProgressCallback progressCallback) {
    std::unique_ptr<ClientUpdater> updater(
        new ClientUpdater(url, size, std::move(finishedCallback), std::move(progressCallback)));
    if (!updater->download_->init()) {
        LOG_INFO("httpConnection_->init() failed!");
        return nullptr;
    }
    updater->major = version.major();
    updater->minor = version.minor();
    updater->revision = version.revision();
    const unsigned channelId = global_data::AccountManager::instance().channelId();
    const std::string fileName = "package/client_" + std::to_string(channelId) + "_" + std::to_string(version.major()) +
                                 "_" + std::to_string(version.minor()) + "_" + std::to_string(version.revision()) +
                                 ".apk";
    updater->packagePath_ = utility::IoKit::makeFullPath(fileName, kLibraryPath);
    LOG_INFO("File name:%s", updater->packagePath_.c_str());
    return updater;
}

float ClientUpdater::progressInPercent() const {
    return packageSize_ > 0 ? float(double(download_->received()) / packageSize_ * 100) : 0;
}

void ClientUpdater::download() {
    const std::string temporaryFile = FileDownload::temporaryPath(packagePath_);
    // Delete a complete package from an earlier attempt, and download it again: the device didn't install it, so it may
    // be damaged.
    if (const auto size = FileDownload::sizeOf(packagePath_)) {
        LOG_INFO("File exists, size:%llu, target size:%zu", static_cast<unsigned long long>(*size),
                 std::size_t(packageSize_));
        FileDownload::remove(packagePath_);
    }
    if (const auto size = FileDownload::sizeOf(temporaryFile); size && packageSize_ > 0) {
        LOG_INFO("Temp file exists, size:%llu, target size:%zu", static_cast<unsigned long long>(*size),
                 std::size_t(packageSize_));
        // Delete a temporary file that is larger than the package, because the download would append to it.
        if (*size > packageSize_) FileDownload::remove(temporaryFile);
        if (*size == packageSize_) {
            if (!FileDownload::rename(temporaryFile, packagePath_)) return fail("WRITE_FILE_FAILED");
            return finishedCallback_(kFinished, packagePath_);
        }
    }
    if (!download_->start({.url = url_, .path = packagePath_})) fail("WRITE_FILE_FAILED");
}

void ClientUpdater::handleOutcome(const FileDownload::Outcome& outcome) {
    switch (outcome.kind) {
        case FileDownload::Outcome::kComplete:
            LOG_INFO("download successed!");
            if (!download_->moveToTargetPath()) return fail("WRITE_FILE_FAILED");
            if (packageSize_ > 0 && FileDownload::sizeOf(packagePath_) != packageSize_)
                return fail("VERIFY_FILE_FAILED");
            return finishedCallback_(kFinished, packagePath_);
        case FileDownload::Outcome::kFailed:
            LOG_INFO("download retried");
            return finishedCallback_(kRetry, packagePath_);  // the title scene then starts the next attempt
        case FileDownload::Outcome::kFailedTooOften:
            LOG_INFO("download failed!");
            return fail("COMM_FAILED");
        case FileDownload::Outcome::kNotWritten:
            LOG_INFO("download failed!");
            return fail("WRITE_FILE_FAILED");
    }
}

void ClientUpdater::fail(const char* textKey) {
    errorText_ = utility::localizedString(textKey);
    finishedCallback_(kFailed, packagePath_);
}

}  // namespace qorv::updater
