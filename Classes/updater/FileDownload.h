// Brings files to the device, one at a time, and goes on where an earlier try has ended.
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

/// What both updaters report.
enum FinishedCallbackParam {
    kGaveUp = -1,
    kFinished = 0,
    kRetry = 1,  // a failed attempt; the owner asks for the next one
};

class FileDownload : public engine::Object {
public:
    struct Target {
        std::string url;
        std::string path;
        /// The outcome tells its digest. What an earlier try has left is read again for that.
        bool isDigested = false;
    };
    struct Outcome {
        enum Kind { kComplete, kFailed, kFailedTooOften, kNotWritten } kind;
        int status;       // of HTTP
        std::string md5;  // of the complete file, where it is digested
    };

    /// Both are called on the main thread; progress at most once a frame.
    FileDownload(std::function<void(const Outcome&)> finished, std::function<void()> progress);
    bool init();

    /// Into the path with ".tmp" behind it, which stays when it fails. False when that cannot be written.
    bool start(const Target& target);
    /// Gives the complete file its name.
    bool install() const;
    /// What has come is of no use.
    void drop() const { remove(temporaryPath(target_.path)); }
    /// Bytes of the file that are here.
    std::uint64_t received() const;

    static std::string temporaryPath(const std::string& path) { return path + ".tmp"; }
    /// None when there is no such file.
    static std::optional<std::uint64_t> sizeOf(const std::string& path);
    static void remove(const std::string& path);
    static bool rename(const std::string& from, const std::string& to);

protected:
    ~FileDownload() override;

private:
    class Output;
    void handleResponse(const net::http::ResponsePtr& response);
    void reportProgress(float);

    std::function<void(const Outcome&)> finished_;
    std::function<void()> progress_;
    Owned<net::http::Connection> connection_;
    net::http::RequestPtr request_;
    std::shared_ptr<Output> output_;  // shared with the transfer
    Target target_;
    std::uint64_t reported_ = 0;
    int failures_ = 0;
};

}  // namespace qorv::updater
