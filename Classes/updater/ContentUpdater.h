// Downloads the content files that the gateway has listed, starting with the last one. Each downloaded file is removed
// from the saved list, so that an interrupted update continues the next time the game starts.
#pragma once
#include "Entity/System/Package/ClientUpdateInfo.pb.h"
#include "updater/FileDownload.h"

namespace qorv::updater {

class ContentUpdater {
public:
    using FinishedCallback = std::function<void(int result)>;
    using ProgressCallback = std::function<void(float percent)>;  // progress of the current file

    /// Returns null if there is no unfinished update, or if no connection can be created.
    static std::unique_ptr<ContentUpdater> create(FinishedCallback finishedCallback, ProgressCallback progressCallback);

    std::uint32_t version() const { return information_.content_version().serial_no(); }
    /// Progress of the whole update: the share of files that have been downloaded.
    float progressInPercent() const;
    /// Downloads one file, the last in the list, then calls `finishedCallback`.
    void updateLastEntry();
    /// Returns whether all files have been downloaded. If so, marks the update as finished.
    bool checkUpdateProgress();
    /// The error message for the player. Set if the result is `kFailed`.
    const std::string& lastErrorText() const { return errorText_; }

private:
    using Entry = pb::entity::system::package::ContentUpdateInformation_Entry;

    ContentUpdater(FinishedCallback finishedCallback, ProgressCallback progressCallback);
    bool init();
    const Entry& lastEntry() const { return information_.entries(information_.entries_size() - 1); }
    void handleOutcome(const FileDownload::Outcome& outcome);
    void handleProgress();
    void lastEntryUpdated();
    void fail(const char* textKey);

    FinishedCallback finishedCallback_;
    ProgressCallback progressCallback_;
    pb::entity::system::package::ContentUpdateInformation information_;
    Owned<FileDownload> download_;
    std::string errorText_;
};

}  // namespace qorv::updater
