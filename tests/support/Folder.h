// A folder of a test's own.
#pragma once
#include <cstdlib>
#include <filesystem>
#include <string>
#include <thread>

namespace support {

/// New and empty. Whoever asks for it removes it, by `removeFolder` if the game's own threads may still write there.
inline std::filesystem::path makeFolder(const std::string& name) {
    std::string path = (std::filesystem::temp_directory_path() / (name + "-XXXXXX")).string();
    return mkdtemp(path.data());
}

/// With all that is written there meanwhile.
inline void removeFolder(const std::filesystem::path& folder) {
    std::error_code problem;
    for (int tries = 0; tries < 100; ++tries) {
        std::filesystem::remove_all(folder, problem);
        if (!problem) return;
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
}

}  // namespace support
