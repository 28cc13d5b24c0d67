// The clocks and the random source of the whole client. Tests replace them.
#pragma once
#include <chrono>
#include <cstdint>
#include <ctime>
#include <functional>

namespace engine {

/// Milliseconds that never run backwards. They move with `Director::step` until a host sets a real clock.
std::int64_t monotonicMilliseconds();

/// The device's wall clock.
std::chrono::system_clock::time_point wallClock();
std::time_t wallTime();
/// The wall clock broken down in the device's time zone.
std::tm localTime();
std::tm localTime(std::time_t time);

/// A number from 0 to 2^31 - 1.
long randomNumber();

/// An empty function brings the real source back.
void setMonotonicClock(std::function<std::int64_t()> source);
void setWallClock(std::function<std::chrono::system_clock::time_point()> source);
void setRandomSource(std::function<long()> source);

}  // namespace engine
