// Helpers for creating and deleting temporary folders.
#pragma once
#include <cstdlib>
#include <filesystem>
#include <string>
#include <thread>

namespace support {

/// Creates a new, empty temporary folder. The caller must delete it. Use `removeFolder` if the game's threads may still
/// write files there.
inline std::filesystem::path createTemporaryFolder(const std::string& name) {
    std::string pathTemplate = (std::filesystem::temp_directory_path() / (name + "-XXXXXX")).string();
    return mkdtemp(pathTemplate.data());
}

/// Deletes a folder and its contents. Retries if other threads write files there at the same time.
inline void removeFolder(const std::filesystem::path& folder) {
    std::error_code error;
    for (int attempt = 0; attempt < 100; ++attempt) {
        std::filesystem::remove_all(folder, error);
        if (!error) return;
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
}

}  // namespace support
