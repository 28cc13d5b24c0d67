#include "scene/activity/golden_apple/RankingPanel.h"

#include "asset_mgr/MiscConfig.h"
#include "net/contract/Activity.h"
#include "panel/ServerCall.h"
#include "utility/Labels.h"

namespace qorv::scene::activity::golden_apple {

LAYOUT_CLASS(CatalogFilterControl);
LAYOUT_CLASS(PlayerListItemLayer, "normal", "1st", "2nd", "3rd");
LAYOUT_CLASS(PlayerListView);
LAYOUT_CLASS(RankingUi, "enter", "exit");

void PlayerListItemLayer::onLayoutLoaded() { initRankedRow(asset_mgr::MiscConfig::instance()->maxPlayerLevel()); }

void PlayerListItemLayer::setRankItem(const pb::entity::game::activity::GoldenAppleRankItem& item, unsigned rank) {
    arena::ArenaRankRecord record;
    record.set_rank(rank);
    record.set_player_name(item.player_name());
    record.set_player_level(item.player_level());
    // Here, `avatar_id` is a portrait ID, not a hero's class ID as in other rankings.
    const auto portrait = utility::Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(
        item.avatar_id(), asset_mgr::HeroAvatar::kList);
    showRecord(record, portrait, item.is_me(), arena::ArenaRankRecord::NONE);
    setLabel(heartLabel_.get(), item.red_heart_count(), "x");
}

void PlayerListView::refresh(GoldenAppleRanking::Type week) {
    const auto& rankings = GoldenAppleRanking::instance();
    ranking_ = rankings.valid(week) ? rankings.data(week) : nullptr;
    reloadData();
}

void RankingUi::onLayoutLoaded() {
    constexpr unsigned kBackgroundId = 18001;
    initWidget(playerListView_);
    initWidget(catalogFilterControl_);
    constexpr unsigned kLargePicture = 0;
    auto& pictures = utility::Singleton<asset_mgr::SceneAvatarManager>::instance();
    scene_->setFrame(pictures.avatarForId(kBackgroundId, kLargePicture));
    catalogFilterControl_->filterChangedCallback = [this](RankingCatalog) {
        refresh();
        safeCallFunction(filterChangedCallback);
    };
}

GoldenAppleRanking::Type RankingUi::week() const {
    return catalogFilterControl_->filter() == kCurrentWeek ? GoldenAppleRanking::kThisWeek
                                                           : GoldenAppleRanking::kLastWeek;
}

bool RankingPanel::init() {
    if (!DefaultPanel::init()) return false;
    view()->filterChangedCallback = [this] { requestRanking(); };
    return true;
}

void RankingPanel::onEnter() {
    DefaultPanel::onEnter();
    view()->refresh();
    requestRanking();
}

void RankingPanel::requestRanking() {
    using net::remote_api::contract::game::activity::GoldenAppleRank;
    const GoldenAppleRanking::Type week = view()->week();
    if (GoldenAppleRanking::instance().valid(week)) return;
    const auto handleResponse = [this, week](const GoldenAppleRank& response) {
        GoldenAppleRanking::instance().set(response.result(), week);
        view()->refresh();
    };
    constexpr int kExitReason = 0;
    const bool isLastWeek = week == GoldenAppleRanking::kLastWeek;
    panel::callServer<GoldenAppleRank>(this, "GOLDENAPPLE_GETTING_RANKING", handleResponse,
                                       {.onCancelled = [this] { view()->closeWithReason(kExitReason); }}, isLastWeek);
}

}  // namespace qorv::scene::activity::golden_apple
