#include "updater/FileDownload.h"

#include <atomic>
#include <filesystem>
#include <fstream>

#include "engine/Scheduler.h"
#include "net/http/Connection.h"
#include "net/http/Pool.h"
#include "utility/IoKit.h"
#include "utility/Logger.h"
#include "utility/Md5Generator.h"

namespace qorv::updater {
namespace {
constexpr int kMaxConsecutiveFailures = 99;
constexpr int kNoTag = 0;
constexpr int kHttpRangeNotSatisfiable = 416;
constexpr int kCurlRangeError = 33;  // the server doesn't support ranges
}  // namespace

/// Temporary file that the transfer thread writes. Until the transfer has ended, the main thread may only read
/// `received`.
class FileDownload::Output {
public:
    Output(const std::string& path, std::uint64_t existingSize, bool needsMd5)
        : received(existingSize),
          path_(path),
          needsMd5_(needsMd5),
          mustDigestExistingPart_(existingSize > 0),
          stream_(path, std::ios::binary | (existingSize > 0 ? std::ios::app : std::ios::trunc)) {}

    bool hasFailed() const { return stream_.fail(); }
    void write(const char* bytes, std::size_t size) {
        if (needsMd5_) {
            // Read the part from earlier attempts here, on the transfer thread. The constructor would block the main
            // thread.
            digestExistingPartOnce();
            digest_.input({bytes, size});
        }
        stream_.write(bytes, std::streamsize(size));
        received += size;
    }
    /// Returns false if some of the data couldn't be written.
    bool close() {
        stream_.close();
        return !hasFailed();
    }
    std::string md5() {
        if (!needsMd5_) return {};
        digestExistingPartOnce();  // needed if `write` hasn't been called
        return digest_.hexadecimal();
    }

    std::atomic<std::uint64_t> received;

private:
    /// Updates the digest with the data that earlier attempts have downloaded. Reads the file in chunks, because it may
    /// not fit into memory.
    void digestExistingPartOnce() {
        if (!mustDigestExistingPart_) return;
        mustDigestExistingPart_ = false;
        std::ifstream existingPart(path_, std::ios::binary);
        std::string chunk(64 << 10, '\0');
        while (existingPart.read(chunk.data(), std::streamsize(chunk.size())) || existingPart.gcount() > 0)
            digest_.input({chunk.data(), std::size_t(existingPart.gcount())});
    }

    std::string path_;
    bool needsMd5_;
    bool mustDigestExistingPart_;
    std::ofstream stream_;
    utility::Md5Generator digest_;
};

FileDownload::FileDownload(std::function<void(const Outcome&)> finishedCallback, std::function<void()> progressCallback)
    : finishedCallback_(std::move(finishedCallback)), progressCallback_(std::move(progressCallback)) {}

bool FileDownload::init() {
    connection_.reset(new net::http::Connection);
    return connection_->init();
}

FileDownload::~FileDownload() {
    if (request_) request_->cancel();
    if (connection_) connection_->stop();
}

bool FileDownload::start(const Target& target) {
    target_ = target;
    const std::string temporaryFile = temporaryPath(target.path);
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(temporaryFile).parent_path(), error);
    const std::uint64_t existingSize = sizeOf(temporaryFile).value_or(0);
    output_ = std::make_shared<Output>(temporaryFile, existingSize, target.needsMd5);
    if (error || output_->hasFailed()) {
        LOG_INFO("Can't open file for write!");
        return false;
    }
    reportedSize_ = existingSize;
    request_ = utility::Singleton<net::http::Pool>::instance().createRequest(target.url, kNoTag);
    request_->resumeOffset = long(existingSize);
    request_->dataSink = [output = output_](const char* bytes, std::size_t size) { output->write(bytes, size); };
    request_->responseCallback = engine::bindWeak(this, &FileDownload::handleResponse);
    connection_->addRequest(request_);
    engine::Scheduler::instance().schedule(this, &FileDownload::reportProgress);
    return true;
}

std::uint64_t FileDownload::received() const { return output_ ? output_->received.load() : 0; }

void FileDownload::reportProgress(float) {
    const std::uint64_t receivedSize = received();
    if (receivedSize == reportedSize_) return;
    reportedSize_ = receivedSize;
    safeCallFunction(progressCallback_);
}

void FileDownload::handleResponse(const net::http::ResponsePtr& response) {
    engine::Scheduler::instance().unschedule(this, &FileDownload::reportProgress);
    const bool wasResumed = request_->resumeOffset > 0;
    request_ = nullptr;
    const bool isWritten = output_->close();
    Outcome outcome{.kind = Outcome::kComplete, .status = response->status, .md5 = ""};
    if (!isWritten) {
        outcome.kind = Outcome::kNotWritten;
    } else if (response->isSuccess()) {
        consecutiveFailures_ = 0;
        outcome.md5 = output_->md5();
    } else {
        // If the server can't resume this file, delete the partial file. Otherwise all further attempts would fail as
        // well.
        const bool isRangeRejected =
            response->status == kHttpRangeNotSatisfiable || response->result == kCurlRangeError;
        if (wasResumed && isRangeRejected) removeTemporaryFile();
        outcome.kind = countFailure();
    }
    finishedCallback_(outcome);
}

/// Counts a failed attempt. Returns `kFailed` if the caller may retry, otherwise `kFailedTooOften`.
FileDownload::Outcome::Kind FileDownload::countFailure() {
    const bool hasAttemptsLeft = consecutiveFailures_ < kMaxConsecutiveFailures;
    ++consecutiveFailures_;
    LOG_INFO("网络连接失败，重试(%d次)", consecutiveFailures_);
    return hasAttemptsLeft ? Outcome::kFailed : Outcome::kFailedTooOften;
}

bool FileDownload::moveToTargetPath() const { return rename(temporaryPath(target_.path), target_.path); }

// --- Files

std::optional<std::uint64_t> FileDownload::sizeOf(const std::string& path) {
    std::error_code error;
    const auto size = std::filesystem::file_size(path, error);
    return error ? std::nullopt : std::optional<std::uint64_t>(size);
}

void FileDownload::remove(const std::string& path) {
    std::error_code error;
    std::filesystem::remove(path, error);
}

bool FileDownload::rename(const std::string& from, const std::string& to) {
    LOG_INFO("Rename from (%s) to (%s)", from.c_str(), to.c_str());
    return utility::IoKit::moveToFinalPath(from, to);
}

}  // namespace qorv::updater
