// Tests where the log is written, and the format of its lines. Each case runs in its own process, because a process
// opens the log only once.
#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "JavaBridge.h"
#include "engine/Clock.h"
#include "engine/Java.h"
#include "support/Folder.h"
#include "utility/Logger.h"

using namespace qorv;
using testing::Contains;
using testing::HasSubstr;

namespace {

class Log : public testing::Test {
protected:
    Log() {
        folder = support::createTemporaryFolder("log");
        libraryFolder = folder / ".com.kestovia.tovas/library";
        engine::setJavaInvoker(java);
    }
    ~Log() override { std::filesystem::remove_all(folder); }

    std::string logText() const {
        std::stringstream text;
        text << std::ifstream(libraryFolder / "qorv.log").rdbuf();
        return text.str();
    }

    std::filesystem::path folder, libraryFolder;
    std::shared_ptr<engine::FakeJava> java = std::make_shared<engine::FakeJava>();
};

TEST_F(Log, StartsNewFileOnEachRun) {
    java->setResult(android::kUtilityClass, "getSdPath", "()Ljava/lang/String;", folder.string());
    std::filesystem::create_directories(libraryFolder);
    std::ofstream(libraryFolder / "qorv.log") << "of the last run\n";
    std::tm time{};
    time.tm_year = 2014 - 1900;
    time.tm_mon = 1;  // February
    time.tm_mday = 3;
    time.tm_hour = 9;
    time.tm_min = 5;
    time.tm_sec = 7;
    time.tm_isdst = -1;  // the system determines whether daylight saving time applies
    engine::setWallClock([now = std::mktime(&time)] { return std::chrono::system_clock::from_time_t(now); });

    // Failed assertions are only written to the device's system log, not to the file.
    LOG_FAILED_ASSERTION();
    utility::Logger::instance().log("%s %d", "coins", 5);
    utility::Logger::instance().log("%s", std::string(3000, 'x').c_str());
    EXPECT_EQ(logText(), "2014-02-03 09:05:07:coins 5\n2014-02-03 09:05:07:" + std::string(2046, 'x') + "\n");
}

TEST_F(Log, UsesOnlySystemLogWithoutFolder) {
    std::filesystem::current_path(folder);
    LOG_INFO("first line");
    EXPECT_THAT(engine::systemLogLines(), Contains(HasSubstr("]:first line")));
    EXPECT_THAT(engine::systemLogLines(), Contains(HasSubstr("Can't open log file:\".com.kestovia.tovas/library/")));
    std::filesystem::create_directories(libraryFolder);
    LOG_INFO("second line");
    EXPECT_EQ(logText(), "") << "the logger must not try to open the file again";
}

}  // namespace
