// Fixture that simulates a new device for each test, with an empty package and an empty folder for the application's
// files.
#pragma once
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/Files.h"
#include "support/Folder.h"

class Device : public testing::Test {
protected:
    Device() {
        root_ = support::createTemporaryFolder("device");
        std::filesystem::create_directory(root_ / "package");
        std::filesystem::create_directory(root_ / "own");
        engine::Files::instance().setPackageRoot(root_ / "package");
        engine::Files::instance().setWritableFolder(root_ / "own");
    }
    ~Device() override { std::filesystem::remove_all(root_); }

    std::string path(const std::string& name) const { return root_ / name; }
    void writeFile(const std::string& name, const std::string& text) const {
        std::filesystem::create_directories((root_ / name).parent_path());
        std::ofstream(root_ / name, std::ios::binary) << text;
    }

    /// Runs `function` in a child process to simulate an earlier run of the application. It needs a separate process,
    /// because singletons read their files only once per process.
    template <class Function>
    static void runInEarlierProcess(Function function) {
        const pid_t child = fork();
        if (child == 0) {
            function();
            _exit(testing::Test::HasFailure() ? 1 : 0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0);
    }

private:
    std::filesystem::path root_;
};
