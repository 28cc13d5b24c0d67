// The player's progress in the campaigns: the state of each chapter, and the state and results of each stage (level).
#pragma once
#include <cstdint>
#include <memory>
#include <vector>

namespace qorv::pb::entity::game::campaign_data {
class Campaign;
class Chapter;
class Level;
}  // namespace qorv::pb::entity::game::campaign_data
namespace qorv::pb::entity::game::common {
class Diff_ChapterDiff;
class Diff_LevelDiff;
}  // namespace qorv::pb::entity::game::common

namespace qorv::campaign_data {

/// Class ID of the main story campaign.
inline constexpr std::uint32_t kMainCampaign = 20001;
/// State of unlocked chapters and stages. All other states mean that the chapter or stage is locked.
inline constexpr int kUnlockedState = 1;

struct LevelData {
    explicit LevelData(const pb::entity::game::campaign_data::Level& level);
    void updateWithDiff(const pb::entity::game::common::Diff_LevelDiff& diff);

    std::uint32_t levelClassId;
    int state = 0;
    std::uint32_t rating = 0;
    std::uint32_t times = 0;  // number of attempts used today
    std::uint32_t resetTimes = 0;
    bool firstTimeChallenge = false;

private:
    void copyValues(const pb::entity::game::campaign_data::Level& level);
};

class ChapterData {
public:
    explicit ChapterData(const pb::entity::game::campaign_data::Chapter& chapter);

    std::uint32_t chapterClassId() const { return chapterClassId_; }
    int state() const { return state_; }
    const std::vector<LevelData>& levels() const { return levels_; }
    /// Returns null if there is no such stage. The pointer is valid until the chapter's stages change.
    LevelData* levelForClassId(std::uint32_t levelClassId);
    bool isLevelEnabled(std::uint32_t levelClassId);
    void updateWithDiff(const pb::entity::game::common::Diff_ChapterDiff& diff);
    void updateLevelWithDiff(const pb::entity::game::common::Diff_LevelDiff& diff);

private:
    std::uint32_t chapterClassId_;
    int state_;
    std::vector<LevelData> levels_;
};

class CampaignData {
public:
    /// Returns the player's progress in a campaign. The progress is empty if the server hasn't sent it yet. The
    /// reference is valid until `reset` is called.
    static CampaignData& get(std::uint32_t campaignClassId);
    static void put(const pb::entity::game::campaign_data::Campaign& campaign);
    static void reset();

    void setCampaign(const pb::entity::game::campaign_data::Campaign& campaign);
    /// Returns 0 if the server hasn't sent the player's progress in this campaign yet.
    std::uint32_t campaignClassId() const { return campaignClassId_; }
    const std::vector<std::shared_ptr<ChapterData>>& chapters() const { return chapters_; }
    std::shared_ptr<ChapterData> chapterForClassId(std::uint32_t chapterClassId) const;
    std::shared_ptr<ChapterData> chapterForIndex(std::uint32_t index) const;
    /// Returns UINT32_MAX if there is no such chapter.
    std::uint32_t indexForClassId(std::uint32_t chapterClassId) const;
    bool isLevelEnabled(std::uint32_t chapterClassId, std::uint32_t levelClassId) const;
    LevelData* findLevelData(std::uint32_t chapterClassId, std::uint32_t levelClassId) const;
    void updateChapterWithDiff(const pb::entity::game::common::Diff_ChapterDiff& diff);
    void updateLevelWithDiff(const pb::entity::game::common::Diff_LevelDiff& diff);

private:
    std::uint32_t campaignClassId_ = 0;
    std::vector<std::shared_ptr<ChapterData>> chapters_;
};

}  // namespace qorv::campaign_data
