// Popup that compares the two teams of a battle, as they were when the battle began.
#pragma once
#include <memory>

#include "control/HeroOutlineItem.h"
#include "control/popup_panel/DefaultPanel.h"
#include "control/tableview/TableList.h"

namespace qorv::pb::entity::game::battle_data {
class Team;
}
namespace qorv::user_data {
struct ReplayData;
}

namespace qorv::panel::formation_compare {

class HeroListItemLayer : public LayoutWidget<HeroListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "panel::formation_compare::HeroListItemLayer";
    static constexpr auto kLayout = "interface/%s/formation_compare_panel/fragment/hero_list_item";
    static void bind(Binding<HeroListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(outlineItem_)});
        binding.widgetClasses<control::HeroOutlineItem, control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded();
    /// Shows the hero at position `index` in a team of `teamSize` heroes.
    void setMemberForIndex(const pb::entity::game::battle_data::Team_Member& member, unsigned index, unsigned teamSize);

private:
    Owned<control::HeroOutlineItem> outlineItem_;
};

/// List of the heroes in one team.
class HeroListView
    : public control::tableview::RowList<HeroListView, HeroListItemLayer, TouchPriority::kPopupControls> {
public:
    enum Side { kLeft, kRight };
    static constexpr auto kClass = "panel::formation_compare::HeroListView";
    void onLayoutLoaded(Side side);
    void setReplayData(std::shared_ptr<const user_data::ReplayData> replay);

    unsigned rowCount() const;
    void showRow(HeroListItemLayer& row, unsigned index);

private:
    const pb::entity::game::battle_data::Team& team() const;
    std::shared_ptr<const user_data::ReplayData> replay_;
    Side side_ = kLeft;
};

class FormationCompareUi : public control::popup_panel::PopupView<FormationCompareUi> {
public:
    static constexpr auto kClass = "panel::formation_compare::FormationCompareUi";
    static constexpr auto kLayout = "interface/%s/formation_compare_panel/formation_compare_ui";
    static void bind(Binding<FormationCompareUi>& binding) {
        binding.members({LAYOUT_MEMBER(friendListView_), LAYOUT_MEMBER(enemyListView_), LAYOUT_MEMBER(friendNameLabel_),
                         LAYOUT_MEMBER(enemyNameLabel_), LAYOUT_MEMBER(friendLevelLabel_),
                         LAYOUT_MEMBER(enemyLevelLabel_)});
        binding.buttonHandlersWithoutSound(&FormationCompareUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<HeroListView, control::LevelLabel, control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded();
    void setReplayData(const std::shared_ptr<const user_data::ReplayData>& replay);

private:
    Owned<HeroListView> friendListView_;
    Owned<HeroListView> enemyListView_;
    Owned<engine::TextLabel> friendNameLabel_;
    Owned<engine::TextLabel> enemyNameLabel_;
    Owned<control::LevelLabel> friendLevelLabel_;
    Owned<control::LevelLabel> enemyLevelLabel_;
};

class FormationComparePanel : public control::popup_panel::DefaultPanel<FormationCompareUi, TouchPriority::kPopups> {
public:
    using DefaultPanel::init;
    bool init(const std::shared_ptr<const user_data::ReplayData>& replay);
};

}  // namespace qorv::panel::formation_compare
