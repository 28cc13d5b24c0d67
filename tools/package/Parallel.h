#pragma once
#include <algorithm>
#include <atomic>
#include <cstddef>
#include <thread>
#include <vector>

namespace package {

/// Calls `job` with each number from 0 to `count - 1`, on several threads. Returns when all calls have finished.
template <class Job>
void runInParallel(std::size_t count, const Job& job) {
    std::atomic<std::size_t> nextIndex = 0;
    std::vector<std::jthread> workers;
    const unsigned coreCount = std::thread::hardware_concurrency();  // 0 if unknown
    for (unsigned i = 0; i < std::clamp(coreCount, 1u, 8u); ++i)
        workers.emplace_back([&] {
            for (std::size_t index = nextIndex++; index < count; index = nextIndex++) job(index);
        });
}

}  // namespace package
