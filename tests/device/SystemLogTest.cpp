#include <gmock/gmock.h>

#include <thread>

#include "engine/SystemLog.h"

using namespace engine;
using testing::ElementsAre;

TEST(SystemLog, ThreadsWriteCompleteLinesInOrder) {
    clearSystemLog();
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t)
        threads.emplace_back([t] {
            for (int i = 0; i < 100; ++i)
                writeSystemLog(LogLevel::kInfo, "test", std::to_string(t) + ":" + std::to_string(i));
        });
    for (std::thread& thread : threads) thread.join();
    int next[4] = {};
    for (const std::string& line : systemLogLines()) EXPECT_EQ(line.substr(2), std::to_string(next[line[0] - '0']++));
    EXPECT_THAT(next, ElementsAre(100, 100, 100, 100));
}
