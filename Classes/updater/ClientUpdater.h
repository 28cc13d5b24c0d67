// Fetches a newer package of the game, for the device to install.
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

    /// Null when it cannot fetch anything. A size of 0 is unknown.
    static std::unique_ptr<ClientUpdater> create(const std::string& url,
                                                 const pb::entity::system::package::ClientVersion& version,
                                                 std::uint32_t size, FinishedCallback finished,
                                                 ProgressCallback progress);

    /// One attempt, which reports once. A complete package of an earlier one is dropped: the device did not want it.
    void download();
    float progressInPercent() const;
    /// For the player, once it has given up.
    const std::string& lastErrorText() const { return errorText_; }

    std::uint32_t major = 0;
    std::uint32_t minor = 0;
    std::uint32_t revision = 0;

private:
    ClientUpdater(std::string url, std::uint32_t size, FinishedCallback finished, ProgressCallback progress);
    void handleOutcome(const FileDownload::Outcome& outcome);
    void fail(const char* textKey);

    std::string url_;
    std::string path_;
    std::uint32_t size_;
    FinishedCallback finished_;
    ProgressCallback progress_;
    Owned<FileDownload> download_;
    std::string errorText_;
};

}  // namespace qorv::updater
