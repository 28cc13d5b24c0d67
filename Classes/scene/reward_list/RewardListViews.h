// List of rewards that the player has received. Each row also shows the current state of the received hero or item,
// such as its level. The list appears in a scene or in a popup, which use the same layout.
#pragma once
#include "Entity/Common/CommonTypes.pb.h"
#include "control/Icons.h"
#include "control/NumberLabels.h"
#include "control/popup_panel/DefaultPanel.h"
#include "control/tableview/TableList.h"
#include "panel/item_received/Rewards.h"

namespace qorv::scene::reward_list {

using panel::item_received::Loots;
using pb::entity::common::Looted;

class ListItemLayer : public LayoutWidget<ListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "scene::reward_list::ListItemLayer";
    static constexpr auto kLayout = "interface/%s/reward_list_scene/fragment/list_item";
    static void bind(Binding<ListItemLayer>& b) {
        b.members({BOUND(background_), BOUND(icon_), BOUND(fragmentIcon_), BOUND(nameLabel_), BOUND(quantityLabel_),
                   BOUND(descriptionLabel_), BOUND(qualityIcon_), BOUND(surmountRating_), BOUND(suitIcon_),
                   BOUND(levelLabel_), BOUND(modifierTitleLabel_), BOUND(modifierValueLabel_)});
        b.embeds<control::QualityIcon, control::SuitIcon, control::StarNumberRating, control::LevelLabel,
                 control::FragmentIcon>();
    }
    void onLayoutLoaded();
    void setLoot(const Looted& loot);

private:
    /// Fills the row with the reward's data from the game's tables and resets all other fields.
    void showClass(const char* kind, const Looted& loot);
    // Each of these functions calls `showClass`, then adds data from the player's record, for example the level.
    void setHero(const Looted& loot);
    void setSoul(const Looted& loot);
    void setEquipment(const Looted& loot);
    void setItem(const Looted& loot);
    void setSkill(const Looted& loot);
    void setSkillFragment(const Looted& loot);
    void setEquipmentFragment(const Looted& loot);
    void setLevel(unsigned level, unsigned maximum);

    Owned<engine::Node> background_;
    Owned<engine::Sprite> icon_;
    Owned<control::FragmentIcon> fragmentIcon_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> quantityLabel_;
    Owned<engine::TextLabel> descriptionLabel_;
    Owned<control::QualityIcon> qualityIcon_;
    Owned<control::StarNumberRating> surmountRating_;
    Owned<control::SuitIcon> suitIcon_;
    Owned<control::LevelLabel> levelLabel_;
    Owned<engine::TextLabel> modifierTitleLabel_;
    Owned<engine::TextLabel> modifierValueLabel_;
};

/// List of rewards. Also used in the layouts of other screens.
class ListView : public control::tableview::SharedRowList<ListView, ListItemLayer, const Loots, kSecondPopupControls> {
public:
    static constexpr auto kClass = "scene::reward_list::ListView";
    static void bind(Binding<ListView>& b) { b.optionalMembers({BOUND(scrollBar_)}).embeds<control::ScrollBar>(); }
    static void show(ListItemLayer& row, const Looted& loot) { row.setLoot(loot); }

    void setLootList(std::shared_ptr<const Loots> loots) {
        setRows(panel::item_received::rewardsToShow(std::move(loots)));
    }
};

/// View of the scene that lists rewards.
class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    static constexpr auto kClass = "scene::reward_list::MainUi";
    static constexpr auto kLayout = "interface/%s/reward_list_scene/main_ui";
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(background_), BOUND(listView_)});
        b.codes(&MainUi::buttonCallback, {{"onConfirmButtonClicked", 0}});
        b.embeds<ListView, control::Buttons<kPopupControls>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void setLootList(std::shared_ptr<const Loots> loots) { listView_->setLootList(std::move(loots)); }

private:
    Owned<engine::Node> background_;
    Owned<ListView> listView_;
};

/// View of the popup that lists rewards. It uses the same layout as the scene, but hides the background.
class RewardListUi : public control::popup_panel::PopupView<RewardListUi> {
public:
    static constexpr auto kClass = MainUi::kClass;
    static constexpr auto kLayout = MainUi::kLayout;
    static void bind(Binding<RewardListUi>& b) {
        b.members({BOUND(background_), BOUND(listView_)});
        b.codes(&RewardListUi::closeWithReason, {{"onConfirmButtonClicked", 0}});
        b.embeds<ListView, control::Buttons<kSecondPopupControls>>();
    }
    void onLayoutLoaded();
    void setLootList(std::shared_ptr<const Loots> loots) { listView_->setLootList(std::move(loots)); }

private:
    Owned<engine::Node> background_;
    Owned<ListView> listView_;
};

/// Popup with the list of rewards. It can be opened on top of a scene or another popup.
class RewardListPanel : public control::popup_panel::DefaultPanel<RewardListUi, kSecondPopups> {
public:
    void setLoots(std::shared_ptr<const Loots> loots) { view()->setLootList(std::move(loots)); }
};

}  // namespace qorv::scene::reward_list
