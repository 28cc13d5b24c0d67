#include "updater/ContentExtractor.h"

#include <mutex>
#include <optional>

#include "Entity/System/Package/ClientUpdateInfo.pb.h"
#include "engine/Files.h"
#include "engine/Scheduler.h"
#include "updater/UpdateUtils.h"
#include "utility/IoKit.h"
#include "utility/Logger.h"
#include "utility/Nodes.h"

namespace qorv::updater {

using utility::IoKit;

struct ContentExtractor::Job {
    ContentVersion version;
    std::shared_ptr<engine::WakeFlag> deliveryWakeFlag;

    std::mutex mutex;  // protects the members below
    bool isCancelled = false;
    std::uint32_t fileCount = 0;
    std::uint32_t copiedFileCount = 0;
    bool hasNewProgress = false;
    std::optional<bool> result;  // whether all files were copied; empty until the job ends

    // Functions that run on the worker thread.
    void copyContent();
    bool writeAllToDisk(const pb::entity::system::package::SimplePackageContent& content);
    static bool copyFile(const std::string& name, const std::string& destination, std::uint32_t size);
    /// Changes the members that `mutex` protects, and wakes the main thread. Returns false if the job was cancelled.
    template <class Change>
    bool reportChange(Change change) {
        bool shouldContinue;
        {
            const std::lock_guard lock(mutex);
            change();
            shouldContinue = !isCancelled;
        }
        deliveryWakeFlag->wake();
        return shouldContinue;
    }
};

void ContentExtractor::Job::copyContent() {
    pb::entity::system::package::SimplePackageContent content;
    bool isCopied = false;
    constexpr const char* kFileList = "content.bin";
    if (IoKit::loadProtobuf(kFileList, content)) {
        LOG_INFO("package content loaded! total files(%d)", content.entries_size());
        UpdateUtils::removeContent();
        isCopied = writeAllToDisk(content) && UpdateUtils::saveUpdatedContentVersion(version);
        if (!isCopied) LOG_INFO("writeAllToDisk Failed!");
    } else {
        LOG_INFO("loadPackageContent Failed!");
    }
    reportChange([&] { result = isCopied; });
}

bool ContentExtractor::Job::writeAllToDisk(const pb::entity::system::package::SimplePackageContent& content) {
    const bool shouldStart = reportChange([&] { fileCount = std::uint32_t(content.entries_size()); });
    if (!shouldStart) return false;
    for (const auto& entry : content.entries()) {
        if (!copyFile(entry.path_name(), UpdateUtils::pathForUpdateContent(entry.path_name()), entry.size()))
            return false;
        const bool shouldContinue = reportChange([&] {
            ++copiedFileCount;
            hasNewProgress = true;
        });
        if (!shouldContinue) return false;
    }
    if (content.entries().empty()) return true;
    // Write all files to the disk before the version is saved, because the saved version marks the content as complete.
    // A single sync is much faster than one per file.
    return engine::syncDiskOf(UpdateUtils::pathForUpdateContent(content.entries(0).path_name()));
}

bool ContentExtractor::Job::copyFile(const std::string& name, const std::string& destination, std::uint32_t size) {
    LOG_INFO("%s ==> %s", name.c_str(), destination.c_str());
    if (destination.empty()) return false;  // the name refers to a file outside the content folder
    const auto bytes = engine::Files::instance().read(name);
    if (!bytes || bytes->size() != size) {
        LOG_INFO("Wrong size:Now:%lu needed:%u", static_cast<unsigned long>(bytes ? bytes->size() : 0), size);
        return false;
    }
    return IoKit::writeAtomicallyUnsynced(destination, bytes->data(), bytes->size());
}

// --- Functions that run on the main thread

ContentExtractor::ContentExtractor(const ContentVersion& version, std::function<void(bool)> finishedCallback,
                                   std::function<void(float)> progressCallback)
    : finishedCallback_(std::move(finishedCallback)),
      progressCallback_(std::move(progressCallback)),
      job_(std::make_shared<Job>()) {
    auto& scheduler = engine::Scheduler::instance();
    scheduler.schedule(this, &ContentExtractor::dispatch);
    scheduler.pause(this);  // the worker thread resumes `dispatch` by setting the wake flag
    job_->version = version;
    job_->deliveryWakeFlag = scheduler.wakeFlag(this);
}

ContentExtractor::~ContentExtractor() {
    {
        const std::lock_guard lock(job_->mutex);
        job_->isCancelled = true;
    }
    if (thread_.joinable()) thread_.join();
}

void ContentExtractor::extract() {
    if (thread_.joinable()) return;  // already started
    try {
        thread_ = std::thread([job = job_] { job->copyContent(); });
    } catch (const std::system_error& error) {
        LOG_ERROR("no thread: %s", error.what());
        job_->reportChange([this] { job_->result = false; });
    }
}

float ContentExtractor::progressInPercent() const {
    const std::lock_guard lock(job_->mutex);
    return job_->fileCount > 0 ? float(job_->copiedFileCount) / float(job_->fileCount) * 100 : 0;
}

void ContentExtractor::dispatch(float) {
    engine::Scheduler::instance().pause(this);
    std::optional<bool> result;
    bool hasNewProgress;
    {
        const std::lock_guard lock(job_->mutex);
        result = std::exchange(job_->result, std::nullopt);
        hasNewProgress = std::exchange(job_->hasNewProgress, false);
    }
    if (result) safeCallFunction(finishedCallback_, *result);
    if (hasNewProgress) safeCallFunction(progressCallback_, progressInPercent());
}

}  // namespace qorv::updater
