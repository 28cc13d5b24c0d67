#include "campaign_data/CampaignData.h"

#include <map>

#include "Entity/Game/CampaignData/Campaign.pb.h"
#include "Entity/Game/Common/Diff.pb.h"
#include "utility/Logger.h"
#include "utility/Session.h"

namespace qorv::campaign_data {

namespace schema = pb::entity::game::campaign_data;
using namespace pb::entity::game::common;

namespace {

/// Returns the player's progress, keyed by campaign class ID. It is cleared at the start of each session.
std::map<std::uint32_t, CampaignData>& campaigns() {
    static std::map<std::uint32_t, CampaignData>& allCampaigns = []() -> auto& {
        utility::Session::onNewSession(&CampaignData::reset);
        return *new std::map<std::uint32_t, CampaignData>;
    }
    ();
    return allCampaigns;
}

}  // namespace

LevelData::LevelData(const schema::Level& level) : levelClassId(level.level_class_id()) { copyValues(level); }

void LevelData::updateWithDiff(const Diff_LevelDiff& diff) { copyValues(diff.level()); }

void LevelData::copyValues(const schema::Level& level) {
    state = level.state();
    rating = level.rating();
    times = level.times();
    resetTimes = level.reset_times();
    firstTimeChallenge = level.first_time_challenge();
}

ChapterData::ChapterData(const schema::Chapter& chapter)
    : chapterClassId_(chapter.chapter_class_id()),
      state_(chapter.state()),
      levels_(chapter.levels().begin(), chapter.levels().end()) {}

LevelData* ChapterData::levelForClassId(std::uint32_t levelClassId) {
    for (LevelData& level : levels_)
        if (level.levelClassId == levelClassId) return &level;
    return nullptr;
}

bool ChapterData::isLevelEnabled(std::uint32_t levelClassId) {
    const LevelData* const level = levelForClassId(levelClassId);
    return level && level->state == kUnlockedState;
}

void ChapterData::updateWithDiff(const Diff_ChapterDiff& diff) { state_ = diff.chapter().state(); }

void ChapterData::updateLevelWithDiff(const Diff_LevelDiff& diff) {
    switch (diff.method()) {
        case Diff_Method_ADD:  // the stage may already exist: after a lost response, the server resends changes
            if (LevelData* const level = levelForClassId(diff.level().level_class_id()))
                level->updateWithDiff(diff);
            else
                levels_.emplace_back(diff.level());
            break;
        case Diff_Method_REPLACE:
            if (LevelData* const level = levelForClassId(diff.level().level_class_id()))
                level->updateWithDiff(diff);
            else
                LOG_WARNING("Can't find level data with level class id:%u", diff.level_class_id());
            break;
        case Diff_Method_REMOVE:
            LOG_WARNING("updateLevelWithDiff don't support Diff_Method_REMOVE");
            LOG_FAILED_ASSERTION();
            break;
    }
}

CampaignData& CampaignData::get(std::uint32_t campaignClassId) { return campaigns()[campaignClassId]; }
void CampaignData::put(const schema::Campaign& campaign) { get(campaign.campaign_class_id()).setCampaign(campaign); }
void CampaignData::reset() { campaigns().clear(); }

void CampaignData::setCampaign(const schema::Campaign& campaign) {
    campaignClassId_ = campaign.campaign_class_id();
    chapters_.clear();
    for (const auto& chapter : campaign.chapters()) chapters_.push_back(std::make_shared<ChapterData>(chapter));
}

std::shared_ptr<ChapterData> CampaignData::chapterForClassId(std::uint32_t chapterClassId) const {
    return chapterForIndex(indexForClassId(chapterClassId));
}

std::shared_ptr<ChapterData> CampaignData::chapterForIndex(std::uint32_t index) const {
    return index < chapters_.size() ? chapters_[index] : nullptr;
}

std::uint32_t CampaignData::indexForClassId(std::uint32_t chapterClassId) const {
    for (std::size_t i = 0; i < chapters_.size(); ++i)
        if (chapters_[i]->chapterClassId() == chapterClassId) return std::uint32_t(i);
    return UINT32_MAX;
}

bool CampaignData::isLevelEnabled(std::uint32_t chapterClassId, std::uint32_t levelClassId) const {
    if (campaignClassId_ == 0) return false;  // the server has only sent changes so far, not the full campaign
    const auto chapter = chapterForClassId(chapterClassId);
    return chapter && chapter->state() == kUnlockedState && chapter->isLevelEnabled(levelClassId);
}

LevelData* CampaignData::findLevelData(std::uint32_t chapterClassId, std::uint32_t levelClassId) const {
    if (campaignClassId_ == 0) return nullptr;  // the server has only sent changes so far, not the full campaign
    const auto chapter = chapterForClassId(chapterClassId);
    return chapter ? chapter->levelForClassId(levelClassId) : nullptr;
}

void CampaignData::updateChapterWithDiff(const Diff_ChapterDiff& diff) {
    switch (diff.method()) {
        case Diff_Method_ADD:  // the chapter may already exist: after a lost response, the server resends changes
            if (const auto chapter = chapterForClassId(diff.chapter().chapter_class_id()))
                *chapter = ChapterData(diff.chapter());
            else
                chapters_.push_back(std::make_shared<ChapterData>(diff.chapter()));
            break;
        case Diff_Method_REPLACE:
            if (const auto chapter = chapterForClassId(diff.chapter().chapter_class_id()))
                chapter->updateWithDiff(diff);
            else
                LOG_WARNING("Can't find chapter data with chapter class id:%u", diff.chapter_class_id());
            break;
        case Diff_Method_REMOVE:
            LOG_WARNING("updateChapterWithDiff don't support Diff_Method_REMOVE");
            LOG_FAILED_ASSERTION();
            break;
    }
}

void CampaignData::updateLevelWithDiff(const Diff_LevelDiff& diff) {
    if (const auto chapter = chapterForClassId(diff.chapter_class_id()))
        chapter->updateLevelWithDiff(diff);
    else
        LOG_WARNING("Can't find chapter data with chapter class id:%u", diff.chapter_class_id());
}

}  // namespace qorv::campaign_data
