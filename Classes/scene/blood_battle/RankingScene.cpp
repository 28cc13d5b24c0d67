#include "scene/blood_battle/RankingScene.h"

#include "asset_mgr/MiscConfig.h"
#include "net/contract/Activity.h"
#include "scene/FormationLookup.h"
#include "scene/blood_battle/BattleDataManager.h"
#include "scene/loading/LoadingScene.h"
#include "utility/Labels.h"

namespace qorv::scene::blood_battle {

using net::remote_api::contract::game::activity::BloodBattleDailyRank;

LAYOUT_CLASS(CatalogFilterControl);
LAYOUT_CLASS(PlayerListItemLayer, "normal", "1st", "2nd", "3rd");
LAYOUT_CLASS(PlayerListView);
LAYOUT_CLASS(RankingUi);

void PlayerListItemLayer::onLayoutLoaded() { initRankedRow(asset_mgr::MiscConfig::instance()->maxHeroLevel()); }

void PlayerListItemLayer::setRecord(const ArenaRankRecord& record) {
    // Only the player's own row has a refresh button.
    const bool isMe = record.button_type() == ArenaRankRecord::REFRESH;
    showRecord(record, isMe, record.button_type());
    setLabel(scoreLabel_.get(), record.max_level());
    setLabel(starLabel_.get(), record.max_star());
}

void PlayerListView::refreshWithTeamNumberType(int teamSize) {
    const auto ranking = RankDataManager::instance().findRankingForTeamSize(teamSize);
    if (!ranking) return setRows(rows());  // keeps the rows, but scrolls to the top
    // The new pointer shares ownership of `ranking`, which contains the records.
    setRows(std::shared_ptr<const Ranks>(ranking, &ranking->ranks()));
}

void RankingUi::onLayoutLoaded() {
    initWidget(playerListView_);
    initWidget(catalogFilterControl_);
    catalogFilterControl_->filterChangedCallback = [this](int) { refresh(); };
    catalogFilterControl_->setFilter(teamSizeOfPlayersRanking());
    refresh();
    if (const auto data = BattleDataManager::instance().data())
        setLabel(starLabels_.get(), data->status_data().total_stars());
}

bool RankingScene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [](int) { routes::toBloodBattle(); };
    mainUi_->list().itemClickedCallback = [this](unsigned index, int buttonType) {
        onPlayerListItemClicked(index, buttonType);
    };
    invokeBloodBattleRank();
    return true;
}

void RankingScene::onPlayerListItemClicked(unsigned index, int buttonType) {
    if (buttonType == ArenaRankRecord::REFRESH) invokeBloodBattleRank();
    if (buttonType != ArenaRankRecord::INSPECT) return;
    const ArenaRankRecord& record = mainUi_->list().rows()->at(int(index));
    showPlayerFormation(this, record.player_id(), record.server_id());
}

void RankingScene::invokeBloodBattleRank() {
    const auto handleResponse = [this](const BloodBattleDailyRank& response) {
        RankDataManager::instance().set(response.rankDataRepeatedField());
        mainUi_->refresh();
    };
    panel::callServer<BloodBattleDailyRank>(this, "REFRESHING", handleResponse,
                                            {.onCancelled = [] { routes::toBloodBattle(); }});
}

}  // namespace qorv::scene::blood_battle

void qorv::routes::toBloodRanking() { scene::loading::goTo<scene::blood_battle::RankingScene>(); }
