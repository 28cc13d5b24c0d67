/*
 * Lets four threads write 100 numbered lines each and checks that no line is lost, torn or out of
 * order within its thread. Lines of different threads may be mixed in any order.
 */
#include <gmock/gmock.h>

#include <thread>

#include "engine/SystemLog.h"

using namespace engine;
using testing::ElementsAre;

TEST(SystemLog, ThreadsWriteCompleteLinesInOrder) {
    clearSystemLog();
    std::vector<std::thread> threads;
    for (int threadIndex = 0; threadIndex < 4; ++threadIndex)
        threads.emplace_back([threadIndex] {
            for (int i = 0; i < 100; ++i)
                writeSystemLog(LogLevel::kInfo, "test", std::to_string(threadIndex) + ":" + std::to_string(i));
        });
    for (std::thread& thread : threads) thread.join();
    int nextMessage[4] = {};
    // In the line "2:57", the first character selects the counter of thread 2, and the rest must
    // equal that counter, 57, which then moves on to 58.
    for (const std::string& line : systemLogLines())
        EXPECT_EQ(line.substr(2), std::to_string(nextMessage[line[0] - '0']++));
    EXPECT_THAT(nextMessage, ElementsAre(100, 100, 100, 100));
}
