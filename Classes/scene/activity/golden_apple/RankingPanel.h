// Popup with the golden apple activity's rankings: the players with the most hearts this week and last week.
#pragma once
#include "control/Tabs.h"
#include "control/popup_panel/DefaultPanel.h"
#include "panel/message_box/MessageBoxContainer.h"
#include "scene/activity/golden_apple/GoldenAppleRanking.h"
#include "scene/arena/RankedRow.h"

namespace qorv::scene::activity::golden_apple {

enum RankingCatalog { kCurrentWeek = 1, kPreviousWeek };

class CatalogFilterControl : public control::Tabs<CatalogFilterControl, RankingCatalog,
                                                  control::RadioMenuWithTouchPriority<kActivityPopupControls>> {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::CatalogFilterControl";
    static void bind(Binding<CatalogFilterControl>& b) {
        bindTabs(b, {{"onCurrentRankingClicked", kCurrentWeek}, {"onHistoryRankingClicked", kPreviousWeek}});
    }
    CatalogFilterControl() : Tabs(kCurrentWeek) {}
};

class PlayerListItemLayer : public arena::RankedRow<PlayerListItemLayer> {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::PlayerListItemLayer";
    static constexpr auto kLayout = "interface/%s/activity_scene/golden_apple/fragment/player_list_item";
    static void bind(Binding<PlayerListItemLayer>& b) {
        b.members({BOUND(heartLabel_)});
        b.embeds<control::Buttons<kActivityPopupControls>>();
        bindRanked(b);
    }
    void onLayoutLoaded();
    void setRankItem(const pb::entity::game::activity::GoldenAppleRankItem& item, unsigned rank);

private:
    Owned<engine::TextLabel> heartLabel_;
};

/// List of the ranked players. The list is empty if the ranking isn't cached or has expired.
class PlayerListView : public control::tableview::RowList<PlayerListView, PlayerListItemLayer, kActivityPopupControls> {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::PlayerListView";
    static void bind(Binding<PlayerListView>& b) {
        b.optionalMembers({BOUND(scrollBar_)}).embeds<control::ScrollBar>();
    }

    void refresh(GoldenAppleRanking::Type week);
    unsigned rowCount() const { return ranking_ ? unsigned(ranking_->ranks_size()) : 0; }
    void showRow(PlayerListItemLayer& row, unsigned index) { row.setRankItem(ranking_->ranks(int(index)), index + 1); }

private:
    std::shared_ptr<const GoldenAppleRanking::Data> ranking_;
};

class RankingUi : public control::popup_panel::PopupView<RankingUi> {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::RankingUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/golden_apple/ranking_ui";
    static void bind(Binding<RankingUi>& b) {
        b.members({BOUND(scene_), BOUND(playerListView_), BOUND(catalogFilterControl_)});
        b.codes(&RankingUi::closeWithReason, {{"onExitButtonClicked", 0}});
        b.embeds<PlayerListView, CatalogFilterControl, control::Buttons<kActivityPopupControls>>();
    }
    std::function<void()> filterChangedCallback;

    void onLayoutLoaded();
    GoldenAppleRanking::Type week() const;
    void refresh() { playerListView_->refresh(week()); }

private:
    Owned<engine::Sprite> scene_;
    Owned<PlayerListView> playerListView_;
    Owned<CatalogFilterControl> catalogFilterControl_;
};

class RankingPanel : public control::popup_panel::DefaultPanel<RankingUi, kActivityPopups>,
                     public panel::message_box::MessageBoxContainer {
public:
    RankingPanel() : MessageBoxContainer(this) {}
    bool init() override;
    void onEnter() override;

private:
    /// Requests the ranking for the selected week, unless it is cached and hasn't expired.
    void askForRanking();
};

}  // namespace qorv::scene::activity::golden_apple
