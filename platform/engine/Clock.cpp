#include "engine/Clock.h"

#include <random>

#include "engine/StepClock.h"

namespace engine {
namespace {

struct Sources {
    std::function<std::int64_t()> monotonic;
    std::function<std::chrono::system_clock::time_point()> wall;
    std::function<long()> random;
    double stepped = 0;  // total time passed to `Director::step`, in milliseconds
};

Sources& sources() {
    static auto* const all = new Sources;
    return *all;
}

}  // namespace

std::int64_t monotonicMilliseconds() {
    return sources().monotonic ? sources().monotonic() : std::int64_t(sources().stepped + 0.5);
}

std::chrono::system_clock::time_point wallClock() {
    return sources().wall ? sources().wall() : std::chrono::system_clock::now();
}

std::time_t wallTime() { return std::chrono::system_clock::to_time_t(wallClock()); }
std::tm localTime() { return localTime(wallTime()); }

std::tm localTime(std::time_t time) {
    std::tm parts{};
    localtime_r(&time, &parts);
    return parts;
}

long randomNumber() {
    static std::mt19937 generator{std::random_device{}()};
    return sources().random ? sources().random() : long(generator() >> 1);
}

void setMonotonicClock(std::function<std::int64_t()> source) { sources().monotonic = std::move(source); }
void setWallClock(std::function<std::chrono::system_clock::time_point()> source) { sources().wall = std::move(source); }
void setRandomSource(std::function<long()> source) { sources().random = std::move(source); }
void advanceStepClock(double seconds) { sources().stepped += seconds * 1000; }

}  // namespace engine
