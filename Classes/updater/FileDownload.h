// Downloads files, one at a time. Resumes a download if an earlier attempt was interrupted.
#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/Object.h"
#include "net/http/Request.h"
#include "utility/Nodes.h"

namespace qorv::net::http {
class Connection;
}

namespace qorv::updater {

/// The result that the client updater and the content updater pass to their `finishedCallback`.
enum FinishedCallbackParam {
    kFailed = -1,
    kFinished = 0,
    kRetry = 1,  // the attempt failed; the callback should start the next one
};

class FileDownload : public engine::Object {
public:
    struct Target {
        std::string url;
        std::string path;
        /// Whether to calculate the MD5 digest of the file. If the download is resumed, this reads the existing part
        /// again.
        bool needsMd5 = false;
    };
    struct Outcome {
        enum Kind { kComplete, kFailed, kFailedTooOften, kNotWritten } kind;  // after `kFailed`, the caller may retry
        int status;                                                           // HTTP status
        std::string md5;  // digest of the complete file; empty if `needsMd5` is false
    };

    /// Both callbacks run on the main thread. `progressCallback` is called at most once per frame.
    FileDownload(std::function<void(const Outcome&)> finishedCallback, std::function<void()> progressCallback);
    bool init();

    /// Starts a download into a temporary file: `path` with the suffix ".tmp". If the download fails, the temporary
    /// file is kept, so that the next attempt can resume the download. Returns false if the file can't be written.
    bool start(const Target& target);
    /// Renames the temporary file to `path`. Call this when the download is complete.
    bool moveToTargetPath() const;
    /// Deletes the temporary file. Called if its data can't be used.
    void removeTemporaryFile() const { remove(temporaryPath(target_.path)); }
    /// The number of bytes in the temporary file, including those from earlier attempts.
    std::uint64_t received() const;

    static std::string temporaryPath(const std::string& path) { return path + ".tmp"; }
    /// Returns `std::nullopt` if the file doesn't exist.
    static std::optional<std::uint64_t> sizeOf(const std::string& path);
    static void remove(const std::string& path);
    static bool rename(const std::string& from, const std::string& to);

protected:
    ~FileDownload() override;

private:
    class Output;
    void handleResponse(const net::http::ResponsePtr& response);
    Outcome::Kind countFailure();
    void reportProgress(float);

    std::function<void(const Outcome&)> finishedCallback_;
    std::function<void()> progressCallback_;
    Owned<net::http::Connection> connection_;
    net::http::RequestPtr request_;
    std::shared_ptr<Output> output_;  // shared with the transfer thread
    Target target_;
    std::uint64_t reportedSize_ = 0;
    int consecutiveFailures_ = 0;
};

}  // namespace qorv::updater
