/*
 * Checks how files are found, read, listed and replaced, using real files that each test writes
 * below "package/" or "own/". Most tests set the search paths and then ask the one shared Files
 * object by name, so the order of writing and asking matters. A relative search path such as
 * "DLC/" refers to the package, while path() gives a full path in the file system. Reads return an
 * empty optional on failure, which keeps an absent file apart from an empty one.
 */
#include "Device.h"

using engine::Files;

class FilesTest : public Device {};

TEST_F(FilesTest, FirstMatchingSearchPathWinsWithoutCaching) {
    Files& files = Files::instance();
    // The downloaded folder comes first, so its files replace packaged ones of the same name.
    // b.txt is in neither folder and is still found, because the package root is searched as well.
    files.setSearchPaths({path("own/DLC"), "DLC/"});
    writeFile("package/DLC/a.txt", "packaged");
    writeFile("package/b.txt", "at the root");
    EXPECT_EQ(files.read("a.txt"), "packaged");
    EXPECT_EQ(files.read("b.txt"), "at the root");

    // Nothing tells Files about this new file or about its removal below. A remembered lookup
    // would return the wrong text in one of the two reads.
    writeFile("own/DLC/a.txt", "downloaded");
    EXPECT_EQ(files.read("a.txt"), "downloaded");
    EXPECT_EQ(files.fullPath("a.txt"), path("own/DLC/a.txt"));
    std::filesystem::remove(path("own/DLC/a.txt"));
    EXPECT_EQ(files.read("a.txt"), "packaged");
}

TEST_F(FilesTest, DistinguishesMissingFromEmptyFiles) {
    writeFile("package/empty", "");
    EXPECT_EQ(Files::instance().read("empty"), "");
    EXPECT_TRUE(Files::instance().exists("empty"));
    for (const char* missingPath : {"nothing", "", "/nowhere/at/all"}) {
        EXPECT_EQ(Files::instance().read(missingPath), std::nullopt) << missingPath;
        EXPECT_FALSE(Files::instance().exists(missingPath)) << missingPath;
    }
    EXPECT_EQ(Files::instance().read(path("own")), std::nullopt) << "a folder can't be read as a file";
}

TEST_F(FilesTest, FullPathOfPackagedFileCanBeRead) {
    writeFile("package/DLC/a.txt", "packaged");
    Files::instance().setSearchPaths({"DLC/"});
    const std::string fullPath = Files::instance().fullPath("a.txt");
    // The full path of a packaged file isn't a path in the file system, so it may be passed back
    // to Files but not to std::filesystem.
    EXPECT_FALSE(std::filesystem::exists(fullPath));
    EXPECT_EQ(Files::instance().read(fullPath), "packaged");
}

TEST_F(FilesTest, RejectsPathsOutsidePackage) {
    writeFile("own/secret", "secret");
    // This file and the folder own/DLC make the folders exist through which the names below climb.
    // Simply joined to a search path, "../secret" would lead from own/DLC to own/secret, and
    // "DLC/../../own/secret" would lead there from the package root.
    writeFile("package/DLC/a.txt", "");
    Files::instance().setSearchPaths({"DLC/", path("own/DLC")});
    std::filesystem::create_directory(path("own/DLC"));
    for (const std::string& name : {std::string("../own/secret"), std::string("../secret"),
                                    std::string("DLC/../../own/secret"), "package:" + path("own/secret")})
        EXPECT_EQ(Files::instance().read(name), std::nullopt) << name;
    EXPECT_TRUE(Files::instance().packagedFiles("../own").empty());
}

TEST_F(FilesTest, ListsPackagedFilesBelowFolder) {
    writeFile("package/DLC/zh/b", "");
    writeFile("package/DLC/a", "");
    writeFile("package/other", "");
    // The names are relative to the requested folder and include files in its subfolders.
    EXPECT_EQ(Files::instance().packagedFiles("DLC/"), (std::vector<std::string>{"a", "zh/b"}));
}

TEST_F(FilesTest, FailedReplacementKeepsOldFile) {
    const std::string file = path("own/file");
    ASSERT_TRUE(engine::writeAtomically(file, "old"));
    ASSERT_TRUE(engine::writeAtomically(file, "new"));
    EXPECT_EQ(Files::instance().read(file), "new");

    // A folder with the name of the temporary file makes the write fail. The old content must be kept.
    std::filesystem::create_directory(file + ".new");
    EXPECT_FALSE(engine::writeAtomically(file, "newer"));
    EXPECT_EQ(Files::instance().read(file), "new");
    // A missing parent folder makes the write fail; it isn't created on the way.
    EXPECT_FALSE(engine::writeAtomically(path("own/nowhere/file"), "text"));
}
