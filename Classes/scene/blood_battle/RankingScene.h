// Scene with today's blood battle rankings. There is one tab for each team size.
#pragma once
#include "control/Tabs.h"
#include "scene/ViewScene.h"
#include "scene/arena/RankedRow.h"
#include "scene/blood_battle/RankDataManager.h"

namespace qorv::scene::blood_battle {

using arena::ArenaRankRecord;

class CatalogFilterControl : public control::Tabs<CatalogFilterControl, int> {
public:
    static constexpr auto kClass = "scene::blood_battle::CatalogFilterControl";
    static void bind(Binding<CatalogFilterControl>& b) {
        bindTabs(b, {{"onFiveActivated", 5}, {"onSixActivated", 6}, {"onSevenActivated", 7}, {"onEightActivated", 8}});
    }
    CatalogFilterControl() : Tabs(5) {}
};

class PlayerListItemLayer : public arena::RankedRow<PlayerListItemLayer> {
public:
    static constexpr auto kClass = "scene::blood_battle::PlayerListItemLayer";
    static constexpr auto kLayout = "interface/%s/blood_battle_scene/fragment/player_list_item";
    static void bind(Binding<PlayerListItemLayer>& b) {
        b.members({BOUND(scoreLabel_), BOUND(starLabel_)});
        b.embeds<control::Buttons<kDefaultButtons>>();
        bindRanked(b);
    }
    void onLayoutLoaded();
    /// Shows a ranked player. The server assigns a refresh button only to the current player's own record, so a row
    /// with this button is highlighted as the player's own.
    void setRecord(const ArenaRankRecord& record);

private:
    Owned<engine::TextLabel> scoreLabel_, starLabel_;
};

using Ranks = google::protobuf::RepeatedPtrField<ArenaRankRecord>;

class PlayerListView
    : public control::tableview::SharedRowList<PlayerListView, PlayerListItemLayer, const Ranks, kSceneLists> {
public:
    static constexpr auto kClass = "scene::blood_battle::PlayerListView";
    static void bind(Binding<PlayerListView>& b) { b.members({BOUND(scrollBar_)}).embeds<control::ScrollBar>(); }
    static void show(PlayerListItemLayer& row, const ArenaRankRecord& record) { row.setRecord(record); }

    /// Shows the ranking for teams of `size` heroes. If there is none, keeps the current ranking.
    void refreshWithTeamNumberType(int size);
};

class RankingUi : public LayoutWidget<RankingUi, engine::Layer> {
public:
    static constexpr auto kClass = "scene::blood_battle::RankingUi";
    static constexpr auto kLayout = "interface/%s/blood_battle_scene/ranking_ui";
    static void bind(Binding<RankingUi>& b) {
        b.members({BOUND(starLabels_), BOUND(catalogFilterControl_), BOUND(playerListView_)});
        b.codes(&RankingUi::buttonCallback, {{"onExitButtonClicked", 0}});
        b.embeds<CatalogFilterControl, PlayerListView, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void refresh() { playerListView_->refreshWithTeamNumberType(catalogFilterControl_->filter()); }
    PlayerListView& list() const { return *playerListView_; }

private:
    Owned<engine::TextLabel> starLabels_;
    Owned<CatalogFilterControl> catalogFilterControl_;
    Owned<PlayerListView> playerListView_;
};

class RankingScene : public ViewScene<RankingUi> {
public:
    RankingScene() : ViewScene(Ident::kBloodRanking) { releaseUnused(); }
    bool init() override;

private:
    void onPlayerListItemClicked(unsigned index, int code);
    void invokeBloodBattleRank();
};

}  // namespace qorv::scene::blood_battle
