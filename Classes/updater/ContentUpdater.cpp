#include "updater/ContentUpdater.h"

#include "updater/UpdateUtils.h"
#include "utility/IoKit.h"
#include "utility/Localization.h"
#include "utility/Logger.h"
#include "utility/Utf8String.h"

namespace qorv::updater {

using utility::IoKit;

namespace {

using Entry = pb::entity::system::package::ContentUpdateInformation_Entry;

bool hasMd5(const std::string& path, const std::string& expectedMd5) {
    std::string md5;
    const bool isEqual =
        IoKit::calculateMd5ForFile(path, md5) && utility::Utf8String::compareIgnoreCase(md5, expectedMd5);
    if (isEqual) LOG_INFO("验证文件成功");
    return isEqual;
}

/// Returns whether the file already has the new content. Deletes an outdated file.
bool keepIfUpToDate(const std::string& path, const Entry& entry) {
    const auto size = FileDownload::sizeOf(path);
    if (!size) return false;
    LOG_INFO("File exists, size:%llu, target size:%u", static_cast<unsigned long long>(*size), entry.size());
    if (*size == entry.size() && hasMd5(path, entry.md5())) return true;
    LOG_INFO("文件存在但是可能过期，删除");
    FileDownload::remove(path);
    return false;
}

/// Returns whether the temporary file is complete. Deletes a corrupt or oversized file, so that the download starts
/// over instead of appending to it.
bool keepIfComplete(const std::string& temporaryFile, const Entry& entry) {
    const auto size = FileDownload::sizeOf(temporaryFile);
    if (!size) return false;
    LOG_INFO("Temp file exists, size:%llu, target size:%zu", static_cast<unsigned long long>(*size),
             std::size_t(entry.size()));
    const bool isPartial = *size < entry.size();
    if (isPartial) return false;
    if (*size == entry.size() && hasMd5(temporaryFile, entry.md5())) return true;
    FileDownload::remove(temporaryFile);
    return false;
}

}  // namespace

ContentUpdater::ContentUpdater(FinishedCallback finishedCallback, ProgressCallback progressCallback)
    : finishedCallback_(std::move(finishedCallback)),
      progressCallback_(std::move(progressCallback)),
      download_(new FileDownload([this](const FileDownload::Outcome& outcome) { handleOutcome(outcome); },
                                 [this] { handleProgress(); })) {}

std::unique_ptr<ContentUpdater> ContentUpdater::create(FinishedCallback finishedCallback,
                                                       ProgressCallback progressCallback) {
    std::unique_ptr<ContentUpdater> updater(
        new ContentUpdater(std::move(finishedCallback), std::move(progressCallback)));
    return updater->init() ? std::move(updater) : nullptr;
}

bool ContentUpdater::init() {
    if (!download_->init()) {
        LOG_INFO("httpConnection_->init() failed!");
        return false;
    }
    if (UpdateUtils::loadContentUpdateInformation(&information_)) return true;
    LOG_INFO("无法加载更新信息");
    return false;
}

float ContentUpdater::progressInPercent() const {
    const auto fileCount = float(information_.number_of_files());
    const auto remainingFiles = float(information_.entries_size());
    return fileCount > 0 ? (fileCount - remainingFiles) / fileCount * 100 : 100;
}

bool ContentUpdater::checkUpdateProgress() {
    if (information_.entries_size() > 0) return false;
    LOG_INFO("更新似乎结束了");
    UpdateUtils::finishContentUpdateProgress(information_);
    return true;
}

// --- Downloading a file

void ContentUpdater::updateLastEntry() {
    if (information_.entries_size() == 0) {
        LOG_INFO("Empty file list");
        return finishedCallback_(kFinished);
    }
    const Entry& entry = lastEntry();  // finished entries are removed from the end of the list
    const std::string path = UpdateUtils::pathForUpdateContent(entry.path_name());
    if (path.empty()) return fail("WRITE_FILE_FAILED");  // the name refers to a file outside the content folder
    if (entry.size() == 0) {
        if (!IoKit::writeBinary(path, "", 0)) return fail("WRITE_FILE_FAILED");
        return lastEntryUpdated();
    }
    const bool hasNewFile = keepIfUpToDate(path, entry);
    if (hasNewFile) return lastEntryUpdated();
    const std::string temporaryFile = FileDownload::temporaryPath(path);
    const bool hasCompleteDownload = keepIfComplete(temporaryFile, entry);
    if (hasCompleteDownload) {
        if (!FileDownload::rename(temporaryFile, path)) return fail("WRITE_FILE_FAILED");
        return lastEntryUpdated();
    }
    const std::string url = information_.update_server() + entry.url();
    if (!download_->start({.url = url, .path = path, .needsMd5 = true})) fail("WRITE_FILE_FAILED");
}

void ContentUpdater::handleOutcome(const FileDownload::Outcome& outcome) {
    switch (outcome.kind) {
        case FileDownload::Outcome::kComplete:
            if (!utility::Utf8String::compareIgnoreCase(outcome.md5, lastEntry().md5())) {
                download_->removeTemporaryFile();  // otherwise the next attempt would append to this file
                return fail("VERIFY_FILE_FAILED");
            }
            if (!download_->moveToTargetPath()) return fail("WRITE_FILE_FAILED");
            return lastEntryUpdated();
        case FileDownload::Outcome::kFailed:
            return finishedCallback_(kRetry);  // the title scene then starts the next attempt
        case FileDownload::Outcome::kFailedTooOften:
            LOG_INFO("更新文件[%s]失败，通讯错误 Code:%d", lastEntry().path_name().c_str(), outcome.status);
            return fail("COMM_FAILED");
        case FileDownload::Outcome::kNotWritten:
            return fail("WRITE_FILE_FAILED");
    }
}

void ContentUpdater::handleProgress() {
    if (information_.entries_size() > 0 && progressCallback_)
        progressCallback_(float(download_->received()) / float(lastEntry().size()) * 100);
}

void ContentUpdater::lastEntryUpdated() {
    information_.mutable_entries()->RemoveLast();
    UpdateUtils::saveContentUpdateInformation(information_);
    finishedCallback_(kFinished);
}

void ContentUpdater::fail(const char* textKey) {
    errorText_ = utility::localizedString(textKey);
    finishedCallback_(kFailed);
}

}  // namespace qorv::updater
