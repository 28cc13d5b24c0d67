// Cache for replays that the player has watched from the mailbox. Stores the last hundred on the device.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "utility/Singleton.h"

namespace qorv::pb::entity::game::battle_data {
class Replay;
}

namespace qorv::global_data {

class ReplayStorage : public utility::Singleton<ReplayStorage> {
public:
    using Replay = pb::entity::game::battle_data::Replay;

    ReplayStorage() { loadIndex(); }
    virtual ~ReplayStorage() = default;

    bool isReplayCachedForUrl(const std::string& url) const;
    /// Returns null if the replay can't be read. The caller then has to download it again.
    std::shared_ptr<Replay> replayForUrl(const std::string& url) const;
    void cacheReplayWithUrl(const std::shared_ptr<Replay>& replay, const std::string& url);

private:
    void loadIndex();
    void saveIndex() const;
    /// Removes all URLs that use the same file as `url` from the index. Returns whether there were any.
    bool removeUrlsOfSameFile(const std::string& url);
    /// Deletes the oldest replays if there are more than the maximum.
    void deleteOldestReplays();

    std::vector<std::string> urls_;  // oldest first; each URL has its own file
};

}  // namespace qorv::global_data
