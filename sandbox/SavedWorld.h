// The file that brings yesterday's players back.
#pragma once
#include <string>

#include "State.pb.h"

namespace sandbox {

class SavedWorld {
public:
    /// An empty path keeps nothing.
    explicit SavedWorld(std::string path) : path_(std::move(path)) {}

    /// Nothing changes when there is no file yet. One that cannot be read is put aside.
    void load(WorldState& state);
    /// If it has changed. Whatever kills the process, the file holds this state or the one before.
    void save(const WorldState& state);

private:
    std::string path_;
    std::string saved_;
};

}  // namespace sandbox
