#include "engine/Clock.h"

#include <random>

#include "engine/FrameClock.h"

namespace engine {
namespace {

/// Sources of time and random numbers. An empty function selects the default.
struct Sources {
    std::function<std::int64_t()> monotonicClock;
    std::function<std::chrono::system_clock::time_point()> wallClock;
    std::function<long()> randomSource;
    double frameClockMilliseconds = 0;  // sum of all frame times; used by the default monotonic clock
};

Sources& sources() {
    static auto* const instance = new Sources;
    return *instance;
}

}  // namespace

std::int64_t monotonicMilliseconds() {
    if (sources().monotonicClock) return sources().monotonicClock();
    constexpr double kRounding = 0.5;
    return std::int64_t(sources().frameClockMilliseconds + kRounding);
}

std::chrono::system_clock::time_point wallClock() {
    return sources().wallClock ? sources().wallClock() : std::chrono::system_clock::now();
}

std::time_t wallTime() { return std::chrono::system_clock::to_time_t(wallClock()); }
std::tm localTime() { return localTime(wallTime()); }

std::tm localTime(std::time_t time) {
    std::tm result{};
    localtime_r(&time, &result);
    return result;
}

long randomNumber() {
    static std::mt19937 generator{std::random_device{}()};
    return sources().randomSource ? sources().randomSource() : long(generator() >> 1);  // from 0 to 2^31 - 1
}

void setMonotonicClock(std::function<std::int64_t()> clock) { sources().monotonicClock = std::move(clock); }
void setWallClock(std::function<std::chrono::system_clock::time_point()> clock) {
    sources().wallClock = std::move(clock);
}
void setRandomSource(std::function<long()> source) { sources().randomSource = std::move(source); }
void advanceFrameClock(double seconds) { sources().frameClockMilliseconds += seconds * 1000; }

}  // namespace engine
