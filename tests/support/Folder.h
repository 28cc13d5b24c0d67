// A folder of a test's own.
#pragma once
#include <cstdlib>
#include <filesystem>
#include <string>

namespace support {

/// New and empty. Whoever asks for it removes it.
inline std::filesystem::path makeFolder(const std::string& name) {
    std::string path = (std::filesystem::temp_directory_path() / (name + "-XXXXXX")).string();
    return mkdtemp(path.data());
}

}  // namespace support
