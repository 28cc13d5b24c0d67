// Popup with the golden apple activity's rankings: the players with the most hearts this week and last week.
#pragma once
#include "control/Tabs.h"
#include "control/popup_panel/DefaultPanel.h"
#include "panel/message_box/MessageBoxContainer.h"
#include "scene/activity/golden_apple/GoldenAppleRanking.h"
#include "scene/arena/RankedRow.h"

namespace qorv::scene::activity::golden_apple {

enum RankingCatalog { kCurrentWeek = 1, kPreviousWeek };

class CatalogFilterControl
    : public control::Tabs<CatalogFilterControl, RankingCatalog,
                           control::RadioMenuWithTouchPriority<TouchPriority::kActivityPopupControls>> {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::CatalogFilterControl";
    static void bind(Binding<CatalogFilterControl>& binding) {
        bindTabs(binding, {{"onCurrentRankingClicked", kCurrentWeek}, {"onHistoryRankingClicked", kPreviousWeek}});
    }
    CatalogFilterControl() : Tabs(kCurrentWeek) {}
};

class PlayerListItemLayer : public arena::RankedRow<PlayerListItemLayer> {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::PlayerListItemLayer";
    static constexpr auto kLayout = "interface/%s/activity_scene/golden_apple/fragment/player_list_item";
    static void bind(Binding<PlayerListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(heartLabel_)});
        binding.widgetClasses<control::Buttons<TouchPriority::kActivityPopupControls>>();
        bindRankedRow(binding);
    }
    void onLayoutLoaded();
    void setRankItem(const pb::entity::game::activity::GoldenAppleRankItem& item, unsigned rank);

private:
    Owned<engine::TextLabel> heartLabel_;
};

/// List of the ranked players. The list is empty if the ranking isn't cached or has expired.
class PlayerListView
    : public control::tableview::RowList<PlayerListView, PlayerListItemLayer, TouchPriority::kActivityPopupControls> {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::PlayerListView";
    static void bind(Binding<PlayerListView>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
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
    static void bind(Binding<RankingUi>& binding) {
        binding.members({LAYOUT_MEMBER(scene_), LAYOUT_MEMBER(playerListView_), LAYOUT_MEMBER(catalogFilterControl_)});
        binding.buttonHandlers(&RankingUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<PlayerListView, CatalogFilterControl,
                              control::Buttons<TouchPriority::kActivityPopupControls>>();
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

class RankingPanel : public control::popup_panel::DefaultPanel<RankingUi, TouchPriority::kActivityPopups>,
                     public panel::message_box::MessageBoxContainer {
public:
    RankingPanel() : MessageBoxContainer(this) {}
    bool init() override;
    void onEnter() override;

private:
    /// Requests the ranking for the selected week, unless the cache has a valid one.
    void requestRanking();
};

}  // namespace qorv::scene::activity::golden_apple
