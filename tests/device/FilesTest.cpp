#include "Device.h"

using engine::Files;

class FilesTest : public Device {};

TEST_F(FilesTest, FirstMatchingSearchPathWinsWithoutCaching) {
    Files& files = Files::instance();
    files.setSearchPaths({path("own/DLC"), "DLC/"});
    write("package/DLC/a.txt", "packaged");
    write("package/b.txt", "at the root");
    EXPECT_EQ(files.read("a.txt"), "packaged");
    EXPECT_EQ(files.read("b.txt"), "at the root");

    write("own/DLC/a.txt", "downloaded");
    EXPECT_EQ(files.read("a.txt"), "downloaded");
    EXPECT_EQ(files.fullPath("a.txt"), path("own/DLC/a.txt"));
    std::filesystem::remove(path("own/DLC/a.txt"));
    EXPECT_EQ(files.read("a.txt"), "packaged");
}

TEST_F(FilesTest, DistinguishesMissingFromEmptyFiles) {
    write("package/empty", "");
    EXPECT_EQ(Files::instance().read("empty"), "");
    EXPECT_TRUE(Files::instance().exists("empty"));
    for (const char* missing : {"nothing", "", "/nowhere/at/all"}) {
        EXPECT_EQ(Files::instance().read(missing), std::nullopt) << missing;
        EXPECT_FALSE(Files::instance().exists(missing)) << missing;
    }
    EXPECT_EQ(Files::instance().read(path("own")), std::nullopt) << "a folder can't be read as a file";
}

TEST_F(FilesTest, FullPathOfPackagedFileCanBeRead) {
    write("package/DLC/a.txt", "packaged");
    Files::instance().setSearchPaths({"DLC/"});
    const std::string full = Files::instance().fullPath("a.txt");
    EXPECT_FALSE(std::filesystem::exists(full));
    EXPECT_EQ(Files::instance().read(full), "packaged");
}

TEST_F(FilesTest, RejectsPathsOutsidePackage) {
    write("own/secret", "secret");
    write("package/DLC/a.txt", "");
    Files::instance().setSearchPaths({"DLC/", path("own/DLC")});
    std::filesystem::create_directory(path("own/DLC"));
    for (const std::string& name : {std::string("../own/secret"), std::string("../secret"),
                                    std::string("DLC/../../own/secret"), "package:" + path("own/secret")})
        EXPECT_EQ(Files::instance().read(name), std::nullopt) << name;
    EXPECT_TRUE(Files::instance().packagedFiles("../own").empty());
}

TEST_F(FilesTest, ListsPackagedFilesBelowFolder) {
    write("package/DLC/zh/b", "");
    write("package/DLC/a", "");
    write("package/other", "");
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
    EXPECT_FALSE(engine::writeAtomically(path("own/nowhere/file"), "text"));
}
