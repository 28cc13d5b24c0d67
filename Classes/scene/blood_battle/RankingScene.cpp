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

void PlayerListItemLayer::onLayoutLoaded() { finishRanked(asset_mgr::MiscConfig::instance()->maxHeroLevel()); }

void PlayerListItemLayer::setRecord(const ArenaRankRecord& record) {
    showRecord(record, record.button_type() == ArenaRankRecord::REFRESH, record.button_type());
    setLabel(scoreLabel_.get(), record.max_level());
    setLabel(starLabel_.get(), record.max_star());
}

void PlayerListView::refreshWithTeamNumberType(int size) {
    const auto list = RankDataManager::instance().forTeamSize(size);
    setRows(list ? std::shared_ptr<const Ranks>(list, &list->ranks()) : rows());
}

void RankingUi::onLayoutLoaded() {
    initWidget(playerListView_);
    initWidget(catalogFilterControl_);
    catalogFilterControl_->filterChangedCallback = [this](int) { refresh(); };
    catalogFilterControl_->setFilter(rankedTeamSize());
    refresh();
    if (const auto data = BattleDataManager::instance().data())
        setLabel(starLabels_.get(), data->status_data().total_stars());
}

bool RankingScene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [](int) { routes::toBloodBattle(); };
    mainUi_->list().itemClickedCallback = [this](unsigned index, int code) { onPlayerListItemClicked(index, code); };
    invokeBloodBattleRank();
    return true;
}

void RankingScene::onPlayerListItemClicked(unsigned index, int code) {
    if (code == ArenaRankRecord::REFRESH) invokeBloodBattleRank();
    if (code != ArenaRankRecord::INSPECT) return;
    const ArenaRankRecord& record = mainUi_->list().rows()->at(int(index));
    lookAtFormation(this, record.player_id(), record.server_id());
}

void RankingScene::invokeBloodBattleRank() {
    const auto show = [this](const BloodBattleDailyRank& answer) {
        RankDataManager::instance().set(answer.rankDataRepeatedField());
        mainUi_->refresh();
    };
    panel::callServer<BloodBattleDailyRank>(this, "REFRESHING", show, {.cancelled = [] { routes::toBloodBattle(); }});
}

}  // namespace qorv::scene::blood_battle

void qorv::routes::toBloodRanking() { scene::loading::goTo<scene::blood_battle::RankingScene>(); }
