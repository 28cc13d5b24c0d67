// The client's clocks and random number generator. Tests can replace them.
#pragma once
#include <chrono>
#include <cstdint>
#include <ctime>
#include <functional>

namespace engine {

/// Monotonic time in milliseconds. It advances with `Director::step`, unless `setMonotonicClock` has set a real clock.
std::int64_t monotonicMilliseconds();

/// The device's wall clock.
std::chrono::system_clock::time_point wallClock();
std::time_t wallTime();
/// Converts the current time, or `time`, to the device's time zone.
std::tm localTime();
std::tm localTime(std::time_t time);

/// Returns a random number from 0 to 2^31 - 1.
long randomNumber();

/// These functions replace the clocks and the random number generator. An empty function restores the default.
void setMonotonicClock(std::function<std::int64_t()> clock);
void setWallClock(std::function<std::chrono::system_clock::time_point()> clock);
void setRandomSource(std::function<long()> source);

}  // namespace engine
