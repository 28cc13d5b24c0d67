// Battles that the player has watched from his mails: the last hundred stay on the device.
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
    /// Empty when the file cannot be read: then it is downloaded and cached anew.
    std::shared_ptr<Replay> replayForUrl(const std::string& url) const;
    void cacheReplayWithUrl(const std::shared_ptr<Replay>& replay, const std::string& url);

private:
    void loadIndex();
    void saveIndex() const;
    /// Whether an address had that file.
    bool forgetFile(const std::string& url);
    void evict();

    std::vector<std::string> urls_;  // the oldest first; no two share a file
};

}  // namespace qorv::global_data
