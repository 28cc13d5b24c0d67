// Access to the files that store the content version and the progress of a content update.
#pragma once
#include <string>

namespace qorv::pb::entity::system::package {
class ContentUpdateInformation;
class ContentVersion;
}  // namespace qorv::pb::entity::system::package

namespace qorv::updater {

/// Manages the content folder, which contains all downloaded and extracted content. The game uses the files in this
/// folder instead of the packaged ones. Content with a higher serial number is newer.
class UpdateUtils {
public:
    using ContentVersion = pb::entity::system::package::ContentVersion;
    using ContentUpdateInformation = pb::entity::system::package::ContentUpdateInformation;

    /// Returns the path of a file in the content folder. Returns an empty string if the name refers to a file outside
    /// the folder: names come from servers and packages, so they can't be trusted.
    static std::string pathForUpdateContent(const std::string& name);

    static bool loadContentVersionFromFile(const std::string& name, ContentVersion* out);
    /// Loads the version of the content that is packaged with the application.
    static void loadNativeContentVersion(ContentVersion* out);
    /// Loads the version of the content in the content folder. Returns false if the folder contains no complete
    /// content.
    static bool loadUpdateContentVersion(ContentVersion* out);
    /// Loads the version of the content that the game currently uses: the content folder's if it is complete, otherwise
    /// that of the packaged content.
    static void loadLastestContentVersion(ContentVersion* out);
    /// Returns whether the packaged content is newer than the content in the content folder, and therefore has to be
    /// extracted. `out` receives the version of the packaged content.
    static bool nativeNewerThenUpdated(ContentVersion* out);

    // The progress of a content update. It is saved after each file, so that an interrupted update can resume the next
    // time the game starts.
    static bool isPreviousUpdateIncomplete();
    static bool loadContentUpdateInformation(ContentUpdateInformation* out);
    static bool saveContentUpdateInformation(const ContentUpdateInformation& information);
    static bool saveUpdatedContentVersion(const ContentVersion& version);
    static void finishContentUpdateProgress(const ContentUpdateInformation& information);

    /// Deletes the content folder.
    static void removeContent();
};

}  // namespace qorv::updater
