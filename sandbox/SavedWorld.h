#pragma once
#include <string>

#include "State.pb.h"

namespace sandbox {

/// File that stores the state of the servers between runs.
class SavedWorld {
public:
    /// If the path is empty, nothing is saved.
    explicit SavedWorld(std::string path) : path_(std::move(path)) {}

    /// Loads the saved state. Leaves `state` unchanged if the file doesn't exist yet. A damaged file is renamed, and
    /// `state` is cleared.
    void load(WorldState& state);
    /// Saves the state if it has changed. The file is replaced atomically, so it is never incomplete, even if the
    /// process is killed.
    void save(const WorldState& state);

private:
    std::string path_;
    std::string savedBytes_;
};

}  // namespace sandbox
