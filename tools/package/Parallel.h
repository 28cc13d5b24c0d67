#pragma once
#include <algorithm>
#include <atomic>
#include <cstddef>
#include <thread>
#include <vector>

namespace package {

/// Runs the job for each number below `count`, on all processors.
template <class Job>
void inParallel(std::size_t count, const Job& job) {
    std::atomic<std::size_t> next = 0;
    std::vector<std::jthread> workers;
    for (unsigned i = 0; i < std::clamp(std::thread::hardware_concurrency(), 1u, 8u); ++i)
        workers.emplace_back([&] {
            for (std::size_t n = next++; n < count; n = next++) job(n);
        });
}

}  // namespace package
