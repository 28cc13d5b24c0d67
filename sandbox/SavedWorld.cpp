#include "sandbox/SavedWorld.h"

#include <cstdio>
#include <filesystem>
#include <fstream>

namespace sandbox {

void SavedWorld::load(WorldState& state) {
    std::ifstream file(path_, std::ios::binary);
    if (path_.empty() || !file) return;
    saved_ = {std::istreambuf_iterator<char>(file), {}};
    if (state.ParsePartialFromString(saved_)) return;
    state.Clear();
    std::filesystem::rename(path_, path_ + ".damaged");
    std::fprintf(stderr, "The saved world is damaged, and a new one begins. The old one: %s.damaged\n", path_.c_str());
}

void SavedWorld::save(const WorldState& state) {
    if (path_.empty()) return;
    std::string bytes = state.SerializePartialAsString();
    if (bytes == saved_) return;
    const std::string next = path_ + ".new";
    const bool isWritten = (std::ofstream(next, std::ios::binary) << bytes).flush().good();
    std::error_code failure;
    if (isWritten) std::filesystem::rename(next, path_, failure);
    if (isWritten && !failure)
        saved_ = std::move(bytes);
    else
        std::fprintf(stderr, "The world could not be saved: %s\n", path_.c_str());
}

}  // namespace sandbox
