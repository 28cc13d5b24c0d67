// Tests downloaded content: the paths of its files, and the files that record its version.
#include "Entity/System/Package/ClientUpdateInfo.pb.h"
#include "support/Phone.h"
#include "updater/UpdateUtils.h"
#include "utility/IoKit.h"

namespace {

using qorv::pb::entity::system::package::ContentUpdateInformation;
using qorv::pb::entity::system::package::ContentVersion;
using qorv::updater::UpdateUtils;

using UpdateFiles = Phone;

TEST_F(UpdateFiles, PathsStayInsideContentFolder) {
    const std::string pathOfX = UpdateUtils::pathForUpdateContent("x");
    // Removes the one-character name "x" to get the folder, so the test needn't know where the
    // content is stored.
    const std::string contentFolder = pathOfX.substr(0, pathOfX.size() - 1);
    EXPECT_TRUE(contentFolder.ends_with("/DLC/"));
    const struct {
        const char* name;
        std::string path;
    } rows[] = {
        {"zh\\information\\hero\\all_heroes.bin", contentFolder + "zh/information/hero/all_heroes.bin"},
        {"/etc/hosts", contentFolder + "etc/hosts"},
        {"../../x", ""},
        {"a\\..\\..\\x", ""},
        {"", ""},
        {"a..b", contentFolder + "a..b"},
    };
    // Backslashes count as separators and a leading slash is dropped. Names that climb out of the
    // folder give an empty path: "a\..\..\x" goes down one level but up two. Dots inside a name,
    // as in "a..b", are harmless.
    for (const auto& row : rows) EXPECT_EQ(UpdateUtils::pathForUpdateContent(row.name), row.path) << row.name;
}

TEST_F(UpdateFiles, TracksContentVersionThroughUpdate) {
    qorv::utility::IoKit::initResourcePath();
    ContentVersion version;
    // Even when the answer is false, `version` is filled in, here with serial number 0.
    EXPECT_FALSE(UpdateUtils::nativeNewerThenUpdated(&version));  // no content is installed
    EXPECT_EQ(version.ShortDebugString(), R"(language: "zh" serial_no: 0)");

    // Serial number 5 in the package now beats the 0 of the missing content.
    write("package/native_version.textpb", R"(language: "zh" serial_no: 5)");
    EXPECT_TRUE(UpdateUtils::nativeNewerThenUpdated(&version));
    EXPECT_EQ(version.serial_no(), 5u);

    ContentUpdateInformation update;
    update.set_update_server("");
    update.mutable_content_version()->set_language("zh");
    update.mutable_content_version()->set_serial_no(6);
    update.set_number_of_files(0);
    update.set_total_size(0);
    EXPECT_FALSE(UpdateUtils::isPreviousUpdateIncomplete());
    // Saving the information is what marks an update as incomplete, so a later start can load it
    // and continue.
    EXPECT_TRUE(UpdateUtils::saveContentUpdateInformation(update));
    EXPECT_TRUE(UpdateUtils::isPreviousUpdateIncomplete());
    ContentUpdateInformation loadedUpdate;
    EXPECT_TRUE(UpdateUtils::loadContentUpdateInformation(&loadedUpdate));
    EXPECT_EQ(loadedUpdate.content_version().serial_no(), 6u);

    // Finishing clears that mark and makes 6 the latest version, which the package's 5 no longer
    // beats.
    UpdateUtils::finishContentUpdateProgress(loadedUpdate);
    EXPECT_FALSE(UpdateUtils::isPreviousUpdateIncomplete());
    UpdateUtils::loadLastestContentVersion(&version);
    EXPECT_EQ(version.serial_no(), 6u);
    EXPECT_FALSE(UpdateUtils::nativeNewerThenUpdated(&version));

    // Without downloaded content, the latest version falls back to the package's 5.
    UpdateUtils::removeContent();
    UpdateUtils::loadLastestContentVersion(&version);
    EXPECT_EQ(version.serial_no(), 5u);
}

}  // namespace
