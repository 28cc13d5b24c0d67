// Downloads a newer version of the application package, which the device then installs.
#pragma once
#include "updater/FileDownload.h"

namespace qorv::pb::entity::system::package {
class ClientVersion;
}

namespace qorv::updater {

class ClientUpdater {
public:
    using FinishedCallback = std::function<void(int result, const std::string& path)>;
    using ProgressCallback = std::function<void(float percent)>;

    /// Returns null if no connection can be created. `size` is the size of the package in bytes, or 0 if unknown.
    static std::unique_ptr<ClientUpdater> create(const std::string& url,
                                                 const pb::entity::system::package::ClientVersion& version,
                                                 std::uint32_t size, FinishedCallback finishedCallback,
                                                 ProgressCallback progressCallback);

    /// Starts a download attempt, which calls `finishedCallback` once. First deletes a complete package from an earlier
    /// attempt: the device didn't install it, so it may be damaged.
    void download();
    float progressInPercent() const;
    /// The error message for the player. Set if the result is `kFailed`.
    const std::string& lastErrorText() const { return errorText_; }

    std::uint32_t major = 0;
    std::uint32_t minor = 0;
    std::uint32_t revision = 0;

private:
    ClientUpdater(std::string url, std::uint32_t size, FinishedCallback finishedCallback,
                  ProgressCallback progressCallback);
    void handleOutcome(const FileDownload::Outcome& outcome);
    void fail(const char* textKey);

    std::string url_;
    std::string packagePath_;
    std::uint32_t packageSize_;
    FinishedCallback finishedCallback_;
    ProgressCallback progressCallback_;
    Owned<FileDownload> download_;
    std::string errorText_;
};

}  // namespace qorv::updater
