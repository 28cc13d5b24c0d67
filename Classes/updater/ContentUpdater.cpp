#include "updater/ContentUpdater.h"

#include "updater/UpdateUtils.h"
#include "utility/IoKit.h"
#include "utility/Localization.h"
#include "utility/Logger.h"
#include "utility/Utf8String.h"

namespace qorv::updater {

using utility::IoKit;

namespace {
bool hasMd5(const std::string& path, const std::string& md5) {
    std::string found;
    const bool same = IoKit::calculateMd5ForFile(path, found) && utility::Utf8String::compareIgnoreCase(found, md5);
    if (same) LOG_INFO("验证文件成功");
    return same;
}
}  // namespace

ContentUpdater::ContentUpdater(FinishedCallback finished, ProgressCallback progress)
    : finished_(std::move(finished)),
      progress_(std::move(progress)),
      download_(new FileDownload([this](const FileDownload::Outcome& outcome) { handleOutcome(outcome); },
                                 [this] { handleProgress(); })) {}

std::unique_ptr<ContentUpdater> ContentUpdater::create(FinishedCallback finished, ProgressCallback progress) {
    std::unique_ptr<ContentUpdater> updater(new ContentUpdater(std::move(finished), std::move(progress)));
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
    const auto all = float(information_.number_of_files());
    return all > 0 ? (all - float(information_.entries_size())) / all * 100 : 100;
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
        return finished_(kFinished);
    }
    const Entry& entry = lastEntry();
    const std::string path = UpdateUtils::pathForUpdateContent(entry.path_name());
    if (path.empty()) return fail("WRITE_FILE_FAILED");  // the name refers to a file outside the content folder
    if (entry.size() == 0) {
        if (!IoKit::writeBinary(path, "", 0)) return fail("WRITE_FILE_FAILED");
        return lastEntryUpdated();
    }
    const std::string temporary = FileDownload::temporaryPath(path);
    if (isFinished(path, entry)) return lastEntryUpdated();
    if (isComplete(temporary, entry)) {
        if (!FileDownload::rename(temporary, path)) return fail("WRITE_FILE_FAILED");
        return lastEntryUpdated();
    }
    if (!download_->start({.url = information_.update_server() + entry.url(), .path = path, .isDigested = true}))
        fail("WRITE_FILE_FAILED");
}

bool ContentUpdater::isFinished(const std::string& path, const Entry& entry) const {
    const auto size = FileDownload::sizeOf(path);
    if (!size) return false;
    LOG_INFO("File exists, size:%llu, target size:%u", static_cast<unsigned long long>(*size), entry.size());
    if (*size == entry.size() && hasMd5(path, entry.md5())) return true;
    LOG_INFO("文件存在但是可能过期，删除");
    FileDownload::remove(path);
    return false;
}

bool ContentUpdater::isComplete(const std::string& temporary, const Entry& entry) const {
    const auto size = FileDownload::sizeOf(temporary);
    if (!size) return false;
    LOG_INFO("Temp file exists, size:%llu, target size:%zu", static_cast<unsigned long long>(*size),
             std::size_t(entry.size()));
    if (*size < entry.size()) return false;
    if (*size == entry.size() && hasMd5(temporary, entry.md5())) return true;
    FileDownload::remove(temporary);
    return false;
}

void ContentUpdater::handleOutcome(const FileDownload::Outcome& outcome) {
    switch (outcome.kind) {
        case FileDownload::Outcome::kComplete:
            if (!utility::Utf8String::compareIgnoreCase(outcome.md5, lastEntry().md5())) {
                download_->drop();  // otherwise the next attempt would append to this file
                return fail("VERIFY_FILE_FAILED");
            }
            if (!download_->install()) return fail("WRITE_FILE_FAILED");
            return lastEntryUpdated();
        case FileDownload::Outcome::kFailed:
            return finished_(kRetry);
        case FileDownload::Outcome::kFailedTooOften:
            LOG_INFO("更新文件[%s]失败，通讯错误 Code:%d", lastEntry().path_name().c_str(), outcome.status);
            return fail("COMM_FAILED");
        case FileDownload::Outcome::kNotWritten:
            return fail("WRITE_FILE_FAILED");
    }
}

void ContentUpdater::handleProgress() {
    if (information_.entries_size() > 0 && progress_)
        progress_(float(download_->received()) / float(lastEntry().size()) * 100);
}

void ContentUpdater::lastEntryUpdated() {
    information_.mutable_entries()->RemoveLast();
    UpdateUtils::saveContentUpdateInformation(information_);
    finished_(kFinished);
}

void ContentUpdater::fail(const char* textKey) {
    errorText_ = utility::localizedString(textKey);
    finished_(kGaveUp);
}

}  // namespace qorv::updater
