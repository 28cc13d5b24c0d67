// The few files that record which content is on the device, and how far a content update has come.
#pragma once
#include <string>

namespace qorv::pb::entity::system::package {
class ContentUpdateInformation;
class ContentVersion;
}  // namespace qorv::pb::entity::system::package

namespace qorv::updater {

/// Replaced and extracted files lie in one folder, which the resource search looks at first. Only the serial number
/// decides which content is newer.
class UpdateUtils {
public:
    using ContentVersion = pb::entity::system::package::ContentVersion;
    using ContentUpdateInformation = pb::entity::system::package::ContentUpdateInformation;

    /// The folder's file of that name. Names come from servers and packages: one that leads out of the folder is
    /// refused, and the result empty.
    static std::string pathForUpdateContent(const std::string& name);

    static bool loadContentVersionFromFile(const std::string& name, ContentVersion* out);
    /// Of what is packaged with the application.
    static void loadNativeContentVersion(ContentVersion* out);
    /// Of what lies in the folder; false when there is none.
    static bool loadUpdateContentVersion(ContentVersion* out);
    /// Of what the game uses: the folder's, else the package's.
    static void loadLastestContentVersion(ContentVersion* out);
    /// Whether the package must be extracted; `out` is its version.
    static bool nativeNewerThenUpdated(ContentVersion* out);

    // An update under way, kept up to date after each file, so that the next start can go on with it.
    static bool isPreviousUpdateIncomplete();
    static bool loadContentUpdateInformation(ContentUpdateInformation* out);
    static bool saveContentUpdateInformation(const ContentUpdateInformation& information);
    static bool saveUpdatedContentVersion(const ContentVersion& version);
    static void finishContentUpdateProgress(const ContentUpdateInformation& information);

    /// Deletes the folder with all that is in it.
    static void removeContent();
};

}  // namespace qorv::updater
