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
    std::shared_ptr<engine::WakeFlag> delivery;

    std::mutex mutex;  // protects the members below
    bool cancelled = false;
    std::uint32_t total = 0;
    std::uint32_t done = 0;
    bool progressPending = false;
    std::optional<bool> result;

    // Functions that run on the worker thread.
    void run();
    bool writeAllToDisk(const pb::entity::system::package::SimplePackageContent& content);
    static bool copy(const std::string& name, const std::string& destination, std::uint32_t size);
    template <class Change>
    bool report(Change change) {
        bool goesOn;
        {
            const std::lock_guard lock(mutex);
            change();
            goesOn = !cancelled;
        }
        delivery->wake();
        return goesOn;
    }
};

void ContentExtractor::Job::run() {
    pb::entity::system::package::SimplePackageContent content;
    bool ok = IoKit::loadProtobuf("content.bin", content);
    if (ok) {
        LOG_INFO("package content loaded! total files(%d)", content.entries_size());
        UpdateUtils::removeContent();
        ok = writeAllToDisk(content) && UpdateUtils::saveUpdatedContentVersion(version);
        if (!ok) LOG_INFO("writeAllToDisk Failed!");
    } else {
        LOG_INFO("loadPackageContent Failed!");
    }
    report([&] { result = ok; });
}

bool ContentExtractor::Job::writeAllToDisk(const pb::entity::system::package::SimplePackageContent& content) {
    if (!report([&] { total = std::uint32_t(content.entries_size()); })) return false;
    for (const auto& entry : content.entries()) {
        if (!copy(entry.path_name(), UpdateUtils::pathForUpdateContent(entry.path_name()), entry.size())) return false;
        if (!report([&] { ++done, progressPending = true; })) return false;
    }
    if (content.entries().empty()) return true;
    // Write all files to the disk before the version is saved, because the saved version marks the content as complete.
    // A single sync is much faster than one per file.
    return engine::syncDiskOf(UpdateUtils::pathForUpdateContent(content.entries(0).path_name()));
}

bool ContentExtractor::Job::copy(const std::string& name, const std::string& destination, std::uint32_t size) {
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

ContentExtractor::ContentExtractor(const ContentVersion& version, std::function<void(bool)> finished,
                                   std::function<void(float)> progress)
    : finished_(std::move(finished)), progress_(std::move(progress)), job_(std::make_shared<Job>()) {
    auto& scheduler = engine::Scheduler::instance();
    scheduler.schedule(this, &ContentExtractor::dispatch);
    scheduler.pause(this);
    job_->version = version;
    job_->delivery = scheduler.wakeFlag(this);
}

ContentExtractor::~ContentExtractor() {
    {
        const std::lock_guard lock(job_->mutex);
        job_->cancelled = true;
    }
    if (thread_.joinable()) thread_.join();
}

void ContentExtractor::extract() {
    if (thread_.joinable()) return;
    try {
        thread_ = std::thread([job = job_] { job->run(); });
    } catch (const std::system_error& error) {
        LOG_ERROR("no thread: %s", error.what());
        job_->report([this] { job_->result = false; });
    }
}

float ContentExtractor::progressInPercent() const {
    const std::lock_guard lock(job_->mutex);
    return job_->total > 0 ? float(job_->done) / float(job_->total) * 100 : 0;
}

void ContentExtractor::dispatch(float) {
    engine::Scheduler::instance().pause(this);
    std::optional<bool> result;
    bool progress;
    {
        const std::lock_guard lock(job_->mutex);
        result = std::exchange(job_->result, std::nullopt);
        progress = std::exchange(job_->progressPending, false);
    }
    if (result) safeCallFunction(finished_, *result);
    if (progress) safeCallFunction(progress_, progressInPercent());
}

}  // namespace qorv::updater
