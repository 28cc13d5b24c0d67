#include "scene/arena/PlayerList.h"

#include "asset_mgr/MiscConfig.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::arena {

LAYOUT_CLASS(PlayerListItemLayer, "normal", "1st", "2nd", "3rd");
LAYOUT_CLASS(PlayerListView);

std::uint32_t hourlyScoreOf(const ArenaRankRecord& record) {
    constexpr std::uint32_t kMinutesPerHour = 60;
    return record.credit_to_gain() * kMinutesPerHour;
}

int findOwnIndex(const Ranks& ranks) {
    const auto it = std::find_if(ranks.begin(), ranks.end(), [](const auto& record) { return record.is_me(); });
    return it == ranks.end() ? -1 : int(it - ranks.begin());
}

void PlayerListItemLayer::onLayoutLoaded() { initRankedRow(asset_mgr::MiscConfig::instance()->maxPlayerLevel()); }

void PlayerListItemLayer::setRecord(const ArenaRankRecord& record, RankingScoreTitle title, bool rewardButtonForMe) {
    const int ownButtonMode = rewardButtonForMe ? ArenaRankRecord::REWARD : ArenaRankRecord::NONE;
    const int buttonMode = record.is_me() ? ownButtonMode : int(record.button_type());
    showRecord(record, record.is_me(), buttonMode);
    const bool isAward = title == kAward;
    const char* const titleKey = isAward ? "RANKING_SCORE_TITLE_AWARD" : "RANKING_SCORE_TITLE_DAMAGE";
    scoreTitleLabel_->setText(utility::localizedString(titleKey));
    // In damage rankings, `credit_to_gain` contains the damage dealt.
    setLabelForNumber(scoreLabel_.get(), isAward ? hourlyScoreOf(record) : record.credit_to_gain());
}

void PlayerListView::refreshWithRecordList(std::shared_ptr<const Ranks> records) {
    const int ownIndex = records ? findOwnIndex(*records) : -1;
    setRows(std::move(records));
    if (ownIndex >= 0) verticalCenterForIndex(unsigned(ownIndex));
}

void PlayerListView::showRow(PlayerListItemLayer& row, unsigned index) {
    row.setRecord(rows()->at(int(index)), scoreTitle_, rewardButtonForMe_);
}

}  // namespace qorv::scene::arena
