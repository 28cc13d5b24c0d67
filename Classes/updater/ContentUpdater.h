// Fetches the content files that the gateway has listed, the last one first, and shortens the saved list after each, so
// that an interrupted update goes on at the next start.
#pragma once
#include "Entity/System/Package/ClientUpdateInfo.pb.h"
#include "updater/FileDownload.h"

namespace qorv::updater {

class ContentUpdater {
public:
    using FinishedCallback = std::function<void(int result)>;
    using ProgressCallback = std::function<void(float percent)>;  // of the current file

    /// Null when there is no update to go on with.
    static std::unique_ptr<ContentUpdater> create(FinishedCallback finished, ProgressCallback progress);

    std::uint32_t version() const { return information_.content_version().serial_no(); }
    /// Of all files.
    float progressInPercent() const;
    /// Each call fetches one file and reports once.
    void updateLastEntry();
    /// Whether all files are here; the update is closed then.
    bool checkUpdateProgress();
    /// For the player.
    const std::string& lastErrorText() const { return errorText_; }

private:
    using Entry = pb::entity::system::package::ContentUpdateInformation_Entry;

    ContentUpdater(FinishedCallback finished, ProgressCallback progress);
    bool init();
    const Entry& lastEntry() const { return information_.entries(information_.entries_size() - 1); }
    bool isFinished(const std::string& path, const Entry& entry) const;
    /// Whether the temporary file holds all of it already; what cannot become it is deleted.
    bool isComplete(const std::string& temporary, const Entry& entry) const;
    void handleOutcome(const FileDownload::Outcome& outcome);
    void handleProgress();
    void lastEntryUpdated();
    void fail(const char* textKey);

    FinishedCallback finished_;
    ProgressCallback progress_;
    pb::entity::system::package::ContentUpdateInformation information_;
    Owned<FileDownload> download_;
    std::string errorText_;
};

}  // namespace qorv::updater
