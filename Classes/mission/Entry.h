// Entries in the mission queue: popups, tutorials and notices that the server has requested. They stay in the queue
// until a scene can show them.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace qorv::pb::entity::common {
class Looted;
}
namespace qorv::pb::entity::game::reward_data {
class RewardLogin;
}
namespace qorv::pb::entity::game::server {
class Newsboard;
}
namespace qorv::pb::entity::game::user_data {
class PlayerUpgradeEventData;
}

namespace qorv::mission {

struct Entry {
    enum Kind : std::uint32_t {
        kDisplayNewsboard = 1,
        kDisplayLoginReward = 2,
        kEnterTutorial = 3,
        kDisplayRewardList = 4,
        kDisplayPlayerLevelUp = 5,
        kEnableChapter = 6,
        kEnableFeature = 7,
        kMarketAvailable = 9,
    };
    explicit Entry(Kind entryKind) : kind(entryKind) {}
    virtual ~Entry() = default;
    const Kind kind;
};

/// Entry with a single value, such as the rewards to show.
template <Entry::Kind kKind, class Payload>
struct EntryWithPayload : Entry {
    explicit EntryWithPayload(Payload entryPayload) : Entry(kKind), payload(std::move(entryPayload)) {}
    Payload payload;
};

using DisplayNewsboard =
    EntryWithPayload<Entry::kDisplayNewsboard, std::shared_ptr<const pb::entity::game::server::Newsboard>>;
using DisplayLoginReward =
    EntryWithPayload<Entry::kDisplayLoginReward, std::shared_ptr<const pb::entity::game::reward_data::RewardLogin>>;
/// The payload is the type of the response event that starts the tutorial.
using EnterTutorial = EntryWithPayload<Entry::kEnterTutorial, std::uint32_t>;
using DisplayRewardList =
    EntryWithPayload<Entry::kDisplayRewardList, std::vector<std::shared_ptr<const pb::entity::common::Looted>>>;
using DisplayPlayerLevelUp =
    EntryWithPayload<Entry::kDisplayPlayerLevelUp,
                     std::shared_ptr<const pb::entity::game::user_data::PlayerUpgradeEventData>>;
using EnableChapter = EntryWithPayload<Entry::kEnableChapter, std::uint32_t>;
using EnableFeature = EntryWithPayload<Entry::kEnableFeature, int>;

struct MarketAvailable : Entry {
    MarketAvailable(std::uint32_t activity, std::string text)
        : Entry(kMarketAvailable), activityId(activity), description(std::move(text)) {}
    std::uint32_t activityId;
    std::string description;
};

}  // namespace qorv::mission
