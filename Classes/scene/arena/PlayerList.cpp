#include "scene/arena/PlayerList.h"

#include "asset_mgr/MiscConfig.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::arena {

LAYOUT_CLASS(PlayerListItemLayer, "normal", "1st", "2nd", "3rd");
LAYOUT_CLASS(PlayerListView);

std::uint32_t scoreAnHour(const ArenaRankRecord& record) { return record.credit_to_gain() * 60; }

int ownIndex(const Ranks& ranks) {
    const auto own = std::find_if(ranks.begin(), ranks.end(), [](const auto& record) { return record.is_me(); });
    return own == ranks.end() ? -1 : int(own - ranks.begin());
}

void PlayerListItemLayer::onLayoutLoaded() { finishRanked(asset_mgr::MiscConfig::instance()->maxPlayerLevel()); }

void PlayerListItemLayer::setRecord(const ArenaRankRecord& record, RankingScoreTitle title, bool rewardButtonForMe) {
    const int own = rewardButtonForMe ? ArenaRankRecord::REWARD : ArenaRankRecord::NONE;
    showRecord(record, record.is_me(), record.is_me() ? own : int(record.button_type()));
    const bool isAward = title == kAward;
    scoreTitleLabel_->setText(
        utility::localizedString(isAward ? "RANKING_SCORE_TITLE_AWARD" : "RANKING_SCORE_TITLE_DAMAGE"));
    setLabelForNumber(scoreLabel_.get(), isAward ? scoreAnHour(record) : record.credit_to_gain());
}

void PlayerListView::refreshWithRecordList(std::shared_ptr<const Ranks> records) {
    const int own = records ? ownIndex(*records) : -1;
    setRows(std::move(records));
    if (own >= 0) verticalCenterForIndex(unsigned(own));
}

void PlayerListView::showRow(PlayerListItemLayer& row, unsigned index) {
    row.setRecord(rows()->at(int(index)), scoreTitle_, rewardButtonForMe_);
}

}  // namespace qorv::scene::arena
