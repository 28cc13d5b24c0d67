// Popup that compares the damage that each hero dealt in a battle. The heroes of the two teams are listed side by side.
#pragma once
#include <cstdint>
#include <memory>

#include "control/Icons.h"
#include "control/NumberLabels.h"
#include "control/popup_panel/DefaultPanel.h"
#include "control/tableview/TableList.h"

namespace qorv::pb::entity::game::battle_data {
class Result_HeroDamage;
}
namespace qorv::user_data {
struct ReplayData;
}

namespace qorv::panel::damage_compare {

enum ViewSide { kLeft, kRight };

/// Row with a hero and a bar that shows the damage dealt by this hero.
class HeroListItemLayer : public LayoutWidget<HeroListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "panel::damage_compare::HeroListItemLayer";
    static void bind(Binding<HeroListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(surmountRating_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(number_),
                         LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(pioneerNode_), LAYOUT_MEMBER(leaderNode_),
                         LAYOUT_MEMBER(progressBar_), LAYOUT_MEMBER(damageValueLabel_)});
        binding.widgetClasses<control::StarNumberRating, control::NameLabel, control::ItemListNumber>();
    }
    void onLayoutLoaded();
    /// Shows the hero at position `index` in a team of `teamSize` heroes. `maxDamage` is the highest damage that any
    /// hero dealt in the battle, and corresponds to a full bar.
    void setHeroDamageForIndex(const pb::entity::game::battle_data::Result_HeroDamage& damage, unsigned index,
                               unsigned teamSize, std::uint32_t maxDamage);

private:
    Owned<control::StarNumberRating> surmountRating_;
    Owned<control::NameLabel> nameLabel_;
    Owned<control::ItemListNumber> number_;
    Owned<engine::Sprite> icon_;
    Owned<engine::Node> pioneerNode_;
    Owned<engine::Node> leaderNode_;
    Owned<engine::Sprite> progressBar_;
    engine::Ref<engine::ProgressBar> damageBar_;  // replaces `progressBar_` at run time
    Owned<engine::TextLabel> damageValueLabel_;
};

/// Row of the left or right list. The two sides have separate layouts, which mirror each other.
template <ViewSide kSide>
class HeroListItem : public LayoutWidget<HeroListItem<kSide>, HeroListItemLayer> {
public:
    static constexpr auto kLayout = kSide == kLeft ? "interface/%s/damage_compare_panel/fragment/damage_item_l"
                                                   : "interface/%s/damage_compare_panel/fragment/damage_item_r";
    using HeroListItemLayer::onLayoutLoaded;
};

/// List of the heroes in one team. The attacker's team is on the left.
template <ViewSide kSide>
class HeroListView
    : public control::tableview::RowList<HeroListView<kSide>, HeroListItem<kSide>, TouchPriority::kPopupControls> {
public:
    static constexpr auto kClass =
        kSide == kLeft ? "panel::damage_compare::LeftHeroListView" : "panel::damage_compare::RightHeroListView";
    using Self = HeroListView;
    static void bind(Binding<HeroListView>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(scrollBar_)}).template widgetClasses<control::ScrollBar>();
    }
    void setReplayData(std::shared_ptr<const user_data::ReplayData> replay);

    unsigned rowCount() const;
    void showRow(HeroListItem<kSide>& row, unsigned index);

private:
    std::shared_ptr<const user_data::ReplayData> replay_;
    std::uint32_t maxDamage_ = 0;
};
using LeftHeroListView = HeroListView<kLeft>;
using RightHeroListView = HeroListView<kRight>;

class DamageCompareUi : public control::popup_panel::PopupView<DamageCompareUi> {
public:
    static constexpr auto kClass = "panel::damage_compare::DamageCompareUi";
    static constexpr auto kLayout = "interface/%s/damage_compare_panel/damage_compare_ui";
    static void bind(Binding<DamageCompareUi>& binding);
    void onLayoutLoaded();
    void setReplayData(const std::shared_ptr<const user_data::ReplayData>& replay);

private:
    Owned<LeftHeroListView> leftHeroListView_;
    Owned<RightHeroListView> rightHeroListView_;
};

class DamageComparePanel : public control::popup_panel::DefaultPanel<DamageCompareUi, TouchPriority::kPopups> {
public:
    using DefaultPanel::init;
    bool init(const std::shared_ptr<const user_data::ReplayData>& replay);
};

}  // namespace qorv::panel::damage_compare
