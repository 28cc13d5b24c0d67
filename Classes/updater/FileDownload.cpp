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
constexpr int kMaxFailures = 99;
constexpr int kRangeRefused = 416;  // HTTP status: the server rejects the requested range
constexpr int kNoRanges = 33;       // libcurl error: the server doesn't support ranges
}  // namespace

/// Temporary file that the transfer thread writes. Until the transfer has ended, the main thread may only read
/// `received`.
class FileDownload::Output {
public:
    Output(const std::string& path, std::uint64_t kept, bool isDigested)
        : received(kept),
          path_(path),
          isDigested_(isDigested),
          lacksKeptPart_(kept > 0),
          file_(path, std::ios::binary | (kept > 0 ? std::ios::app : std::ios::trunc)) {}

    bool isGood() const { return bool(file_); }
    void write(const char* bytes, std::size_t size) {
        if (isDigested_) {
            digestKeptPart();
            digest_.input({bytes, size});
        }
        file_.write(bytes, std::streamsize(size));
        received += size;
    }
    /// Returns false if some of the data couldn't be written.
    bool close() {
        file_.close();
        return isGood();
    }
    std::string md5() {
        if (!isDigested_) return {};
        digestKeptPart();
        return digest_.hexadecimal();
    }

    std::atomic<std::uint64_t> received;

private:
    /// Adds the part from earlier attempts to the digest. Reads it in chunks, because it may not fit into memory.
    void digestKeptPart() {
        if (!std::exchange(lacksKeptPart_, false)) return;
        std::ifstream kept(path_, std::ios::binary);
        std::string piece(64 << 10, '\0');
        while (kept.read(piece.data(), std::streamsize(piece.size())) || kept.gcount() > 0)
            digest_.input({piece.data(), std::size_t(kept.gcount())});
    }
    std::string path_;
    bool isDigested_;
    bool lacksKeptPart_;
    std::ofstream file_;
    utility::Md5Generator digest_;
};

FileDownload::FileDownload(std::function<void(const Outcome&)> finished, std::function<void()> progress)
    : finished_(std::move(finished)), progress_(std::move(progress)) {}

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
    const std::string temporary = temporaryPath(target.path);
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(temporary).parent_path(), error);
    const std::uint64_t kept = sizeOf(temporary).value_or(0);
    output_ = std::make_shared<Output>(temporary, kept, target.isDigested);
    if (error || !output_->isGood()) {
        LOG_INFO("Can't open file for write!");
        return false;
    }
    reported_ = kept;
    request_ = utility::Singleton<net::http::Pool>::instance().createRequest(target.url, 0);
    request_->resumeOffset = long(kept);
    request_->dataSink = [output = output_](const char* bytes, std::size_t size) { output->write(bytes, size); };
    request_->responseCallback = engine::bindWeak(this, &FileDownload::handleResponse);
    connection_->addRequest(request_);
    engine::Scheduler::instance().schedule(this, &FileDownload::reportProgress);
    return true;
}

std::uint64_t FileDownload::received() const { return output_ ? output_->received.load() : 0; }

void FileDownload::reportProgress(float) {
    if (std::exchange(reported_, received()) != received()) safeCallFunction(progress_);
}

void FileDownload::handleResponse(const net::http::ResponsePtr& response) {
    engine::Scheduler::instance().unschedule(this, &FileDownload::reportProgress);
    const long offset = request_->resumeOffset;
    request_ = nullptr;
    const bool written = output_->close();
    const bool complete = response->isGood();
    Outcome outcome{Outcome::kComplete, response->status, {}};
    if (!written) {
        outcome.kind = Outcome::kNotWritten;
    } else if (complete) {
        failures_ = 0;
        outcome.md5 = output_->md5();
    } else {
        // If the server can't resume this file, delete the partial file. Otherwise all further attempts would fail as
        // well.
        if (offset > 0 && (response->status == kRangeRefused || response->result == kNoRanges)) drop();
        outcome.kind = failures_++ >= kMaxFailures ? Outcome::kFailedTooOften : Outcome::kFailed;
        LOG_INFO("网络连接失败，重试(%d次)", failures_);
    }
    finished_(outcome);
}

bool FileDownload::install() const { return rename(temporaryPath(target_.path), target_.path); }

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
    return utility::IoKit::putInPlace(from, to);
}

}  // namespace qorv::updater
