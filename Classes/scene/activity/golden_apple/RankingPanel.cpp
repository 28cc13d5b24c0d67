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

void PlayerListItemLayer::onLayoutLoaded() { finishRanked(asset_mgr::MiscConfig::instance()->maxPlayerLevel()); }

void PlayerListItemLayer::setRankItem(const pb::entity::game::activity::GoldenAppleRankItem& item, unsigned rank) {
    arena::ArenaRankRecord record;
    record.set_rank(rank);
    record.set_player_name(item.player_name());
    record.set_player_level(item.player_level());
    // This ranking's records contain the ID of the portrait. The records of other rankings contain a hero's class ID
    // instead.
    const auto portrait = utility::Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(
        item.avatar_id(), asset_mgr::HeroAvatar::kList);
    showRecord(record, portrait, item.is_me(), arena::ArenaRankRecord::NONE);
    setLabel(heartLabel_.get(), item.red_heart_count(), "x");
}

void PlayerListView::refresh(GoldenAppleRanking::Type week) {
    const auto& known = GoldenAppleRanking::instance();
    ranking_ = known.valid(week) ? known.data(week) : nullptr;
    reloadData();
}

void RankingUi::onLayoutLoaded() {
    constexpr unsigned kPicture = 18001;
    initWidget(playerListView_);
    initWidget(catalogFilterControl_);
    scene_->setFrame(utility::Singleton<asset_mgr::SceneAvatarManager>::instance().avatarForId(kPicture, 0));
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
    view()->filterChangedCallback = [this] { askForRanking(); };
    return true;
}

void RankingPanel::onEnter() {
    DefaultPanel::onEnter();
    view()->refresh();
    askForRanking();
}

void RankingPanel::askForRanking() {
    using net::remote_api::contract::game::activity::GoldenAppleRank;
    const auto week = view()->week();
    if (GoldenAppleRanking::instance().valid(week)) return;
    const auto show = [this, week](const GoldenAppleRank& answer) {
        GoldenAppleRanking::instance().set(answer.result(), week);
        view()->refresh();
    };
    panel::callServer<GoldenAppleRank>(this, "GOLDENAPPLE_GETTING_RANKING", show,
                                       {.cancelled = [this] { view()->closeWithReason(0); }},
                                       week == GoldenAppleRanking::kLastWeek);
}

}  // namespace qorv::scene::activity::golden_apple
