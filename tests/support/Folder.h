// Helpers for creating and deleting temporary folders.
#pragma once
#include <cstdlib>
#include <filesystem>
#include <string>
#include <thread>

namespace support {

/// Creates a new, empty temporary folder. The caller must delete it. Use `removeFolder` if the game's threads may still
/// write files there.
inline std::filesystem::path makeFolder(const std::string& name) {
    std::string path = (std::filesystem::temp_directory_path() / (name + "-XXXXXX")).string();
    return mkdtemp(path.data());
}

/// Deletes a folder and its contents. Retries if other threads write files there at the same time.
inline void removeFolder(const std::filesystem::path& folder) {
    std::error_code problem;
    for (int tries = 0; tries < 100; ++tries) {
        std::filesystem::remove_all(folder, problem);
        if (!problem) return;
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
}

}  // namespace support
