#include "panel/formation_compare/FormationComparePanel.h"

#include "Entity/Game/BattleData/Replay.pb.h"
#include "asset_mgr/MiscConfig.h"
#include "user_data/ReplayData.h"

namespace qorv::panel::formation_compare {

using control::HeroOutlineItem;
using control::LevelLabel;
using pb::entity::game::battle_data::Team;
using user_data::ReplayData;

LAYOUT_CLASS(HeroListItemLayer);
LAYOUT_CLASS(HeroListView);
LAYOUT_CLASS(FormationCompareUi);

// --- HeroListItemLayer

void HeroListItemLayer::onLayoutLoaded() {
    initWidget(outlineItem_, 0);
    outlineItem_->setMode(HeroOutlineItem::kNormal);
    outlineItem_->setInteractive(false);  // the popup only displays heroes, so they can't be tapped
}

void HeroListItemLayer::setMemberForIndex(const pb::entity::game::battle_data::Team_Member& member, unsigned index,
                                          unsigned teamSize) {
    outlineItem_->setIndex(index);
    outlineItem_->setMember(member);
    // The first hero of a team is its pioneer, the last one its leader.
    const bool isFirst = index == 0, isLast = index + 1 == teamSize;
    if (isLast)
        outlineItem_->setSymbol(HeroOutlineItem::kLeader);
    else
        outlineItem_->setSymbol(isFirst ? HeroOutlineItem::kPioneer : HeroOutlineItem::kNoSymbol);
}

// --- HeroListView

void HeroListView::onLayoutLoaded(Side side) {
    RowList::onLayoutLoaded();
    side_ = side;
    setOperationMode(control::tableview::kList);
}

void HeroListView::setReplayData(std::shared_ptr<const ReplayData> replay) {
    replay_ = std::move(replay);
    reloadData();
}

const Team& HeroListView::team() const {
    return side_ == kLeft ? replay_->replay->left_hand_side() : replay_->replay->right_hand_side();
}

unsigned HeroListView::rowCount() const { return replay_ ? unsigned(team().members_size()) : 0; }

void HeroListView::showRow(HeroListItemLayer& row, unsigned index) {
    row.setMemberForIndex(team().members(int(index)), index, rowCount());
}

// --- FormationCompareUi

void FormationCompareUi::onLayoutLoaded() {
    initWidget(friendListView_, HeroListView::kLeft);
    initWidget(enemyListView_, HeroListView::kRight);
    const std::uint32_t maxPlayerLevel = asset_mgr::MiscConfig::instance()->maxPlayerLevel();
    initWidget(friendLevelLabel_, LevelLabel::kNormal, maxPlayerLevel);
    initWidget(enemyLevelLabel_, LevelLabel::kNormal, maxPlayerLevel);
}

void FormationCompareUi::setReplayData(const std::shared_ptr<const ReplayData>& replay) {
    friendListView_->setReplayData(replay);
    enemyListView_->setReplayData(replay);
    const Team& leftTeam = replay->replay->left_hand_side();
    const Team& rightTeam = replay->replay->right_hand_side();
    friendNameLabel_->setText(leftTeam.player_name());
    friendLevelLabel_->setLevel(leftTeam.player_level());
    enemyNameLabel_->setText(rightTeam.player_name());
    enemyLevelLabel_->setLevel(rightTeam.player_level());
    // Hide the player level for a team of monsters, which has none.
    friendLevelLabel_->setVisible(leftTeam.has_player_level());
    enemyLevelLabel_->setVisible(rightTeam.has_player_level());
}

bool FormationComparePanel::init(const std::shared_ptr<const ReplayData>& replay) {
    if (!DefaultPanel::init()) return false;
    view()->setReplayData(replay);
    return true;
}

}  // namespace qorv::panel::formation_compare
