// A device of its own for each test: an empty package and an empty folder for the application.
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
        root_ = support::makeFolder("device");
        std::filesystem::create_directory(root_ / "package");
        std::filesystem::create_directory(root_ / "own");
        engine::Files::instance().setPackageRoot(root_ / "package");
        engine::Files::instance().setWritableFolder(root_ / "own");
    }
    ~Device() override { std::filesystem::remove_all(root_); }

    std::string path(const std::string& name) const { return root_ / name; }
    void write(const std::string& name, const std::string& text) const {
        std::filesystem::create_directories((root_ / name).parent_path());
        std::ofstream(root_ / name, std::ios::binary) << text;
    }

    /// Plays an earlier run of the application: singletons read their files once a process.
    template <class Function>
    static void inEarlierRun(Function function) {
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
