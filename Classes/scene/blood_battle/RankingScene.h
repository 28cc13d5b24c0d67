// Scene with today's blood battle rankings. There is one tab for each team size.
#pragma once
#include "control/Tabs.h"
#include "scene/ViewScene.h"
#include "scene/arena/RankedRow.h"
#include "scene/blood_battle/RankDataManager.h"

namespace qorv::scene::blood_battle {

using arena::ArenaRankRecord;

/// Tabs of the ranking scene. The value of each tab is its team size.
class CatalogFilterControl : public control::Tabs<CatalogFilterControl, int> {
public:
    static constexpr auto kClass = "scene::blood_battle::CatalogFilterControl";
    static void bind(Binding<CatalogFilterControl>& binding) {
        bindTabs(binding,
                 {{"onFiveActivated", 5}, {"onSixActivated", 6}, {"onSevenActivated", 7}, {"onEightActivated", 8}});
    }
    CatalogFilterControl() : Tabs(5) {}
};

class PlayerListItemLayer : public arena::RankedRow<PlayerListItemLayer> {
public:
    static constexpr auto kClass = "scene::blood_battle::PlayerListItemLayer";
    static constexpr auto kLayout = "interface/%s/blood_battle_scene/fragment/player_list_item";
    static void bind(Binding<PlayerListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(scoreLabel_), LAYOUT_MEMBER(starLabel_)});
        binding.widgetClasses<control::Buttons<TouchPriority::kDefaultButtons>>();
        bindRankedRow(binding);
    }
    void onLayoutLoaded();
    /// Shows a ranked player. The server assigns a refresh button only to the current player's own record, so a row
    /// with this button is highlighted as the player's own.
    void setRecord(const ArenaRankRecord& record);

private:
    Owned<engine::TextLabel> scoreLabel_, starLabel_;
};

using Ranks = google::protobuf::RepeatedPtrField<ArenaRankRecord>;

class PlayerListView : public control::tableview::SharedRowList<PlayerListView, PlayerListItemLayer, const Ranks,
                                                                TouchPriority::kSceneLists> {
public:
    static constexpr auto kClass = "scene::blood_battle::PlayerListView";
    static void bind(Binding<PlayerListView>& binding) {
        binding.members({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    static void show(PlayerListItemLayer& row, const ArenaRankRecord& record) { row.setRecord(record); }

    /// Shows the ranking for teams of `teamSize` heroes. If there is none, keeps the current ranking.
    void refreshWithTeamNumberType(int teamSize);
};

class RankingUi : public LayoutWidget<RankingUi, engine::Layer> {
public:
    static constexpr auto kClass = "scene::blood_battle::RankingUi";
    static constexpr auto kLayout = "interface/%s/blood_battle_scene/ranking_ui";
    static void bind(Binding<RankingUi>& binding) {
        binding.members(
            {LAYOUT_MEMBER(starLabels_), LAYOUT_MEMBER(catalogFilterControl_), LAYOUT_MEMBER(playerListView_)});
        binding.buttonHandlers(&RankingUi::buttonCallback, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<CatalogFilterControl, PlayerListView, control::Buttons<TouchPriority::kSceneButtons>>();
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
    RankingScene() : ViewScene(Ident::kBloodRanking) { releaseUnusedResources(); }
    bool init() override;

private:
    /// `buttonType` is an `ArenaRankRecord::ButtonType`.
    void onPlayerListItemClicked(unsigned index, int buttonType);
    void invokeBloodBattleRank();
};

}  // namespace qorv::scene::blood_battle
