#include "updater/ClientUpdater.h"

#include "Entity/System/Package/ClientInfo.pb.h"
#include "global_data/AccountManager.h"
#include "utility/IoKit.h"
#include "utility/Localization.h"
#include "utility/Logger.h"

namespace qorv::updater {

ClientUpdater::ClientUpdater(std::string url, std::uint32_t size, FinishedCallback finished, ProgressCallback progress)
    : url_(std::move(url)),
      size_(size),
      finished_(std::move(finished)),
      progress_(std::move(progress)),
      download_(new FileDownload([this](const FileDownload::Outcome& outcome) { handleOutcome(outcome); },
                                 [this] { safeCallFunction(progress_, progressInPercent()); })) {
    TRACE_CONSTRUCTION();
}

std::unique_ptr<ClientUpdater> ClientUpdater::create(const std::string& url,
                                                     const pb::entity::system::package::ClientVersion& version,
                                                     std::uint32_t size, FinishedCallback finished,
                                                     ProgressCallback progress) {
    std::unique_ptr<ClientUpdater> updater(new ClientUpdater(url, size, std::move(finished), std::move(progress)));
    if (!updater->download_->init()) {
        LOG_INFO("httpConnection_->init() failed!");
        return nullptr;
    }
    updater->major = version.major();
    updater->minor = version.minor();
    updater->revision = version.revision();
    const std::string name = "package/client_" + std::to_string(global_data::AccountManager::instance().channelId()) +
                             "_" + std::to_string(version.major()) + "_" + std::to_string(version.minor()) + "_" +
                             std::to_string(version.revision()) + ".apk";
    updater->path_ = utility::IoKit::makeFullPath(name, kLibraryPath);
    LOG_INFO("File name:%s", updater->path_.c_str());
    return updater;
}

float ClientUpdater::progressInPercent() const {
    return size_ > 0 ? float(double(download_->received()) / size_ * 100) : 0;
}

void ClientUpdater::download() {
    const std::string temporary = FileDownload::temporaryPath(path_);
    // If there is a complete package from an earlier attempt, the device didn't install it, perhaps because the file is
    // damaged. So download it again.
    if (const auto size = FileDownload::sizeOf(path_)) {
        LOG_INFO("File exists, size:%llu, target size:%zu", static_cast<unsigned long long>(*size), std::size_t(size_));
        FileDownload::remove(path_);
    }
    if (const auto size = FileDownload::sizeOf(temporary); size && size_ > 0) {
        LOG_INFO("Temp file exists, size:%llu, target size:%zu", static_cast<unsigned long long>(*size),
                 std::size_t(size_));
        if (*size > size_) FileDownload::remove(temporary);
        if (*size == size_) {
            if (!FileDownload::rename(temporary, path_)) return fail("WRITE_FILE_FAILED");
            return finished_(kFinished, path_);
        }
    }
    if (!download_->start({.url = url_, .path = path_})) fail("WRITE_FILE_FAILED");
}

void ClientUpdater::handleOutcome(const FileDownload::Outcome& outcome) {
    switch (outcome.kind) {
        case FileDownload::Outcome::kComplete:
            LOG_INFO("download successed!");
            if (!download_->install()) return fail("WRITE_FILE_FAILED");
            if (size_ > 0 && FileDownload::sizeOf(path_) != size_) return fail("VERIFY_FILE_FAILED");
            return finished_(kFinished, path_);
        case FileDownload::Outcome::kFailed:
            LOG_INFO("download retried");
            return finished_(kRetry, path_);
        case FileDownload::Outcome::kFailedTooOften:
        case FileDownload::Outcome::kNotWritten:
            LOG_INFO("download failed!");
            return fail(outcome.kind == FileDownload::Outcome::kNotWritten ? "WRITE_FILE_FAILED" : "COMM_FAILED");
    }
}

void ClientUpdater::fail(const char* textKey) {
    errorText_ = utility::localizedString(textKey);
    finished_(kGaveUp, path_);
}

}  // namespace qorv::updater
