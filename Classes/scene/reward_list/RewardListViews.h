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
    static void bind(Binding<ListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(fragmentIcon_),
                         LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(quantityLabel_), LAYOUT_MEMBER(descriptionLabel_),
                         LAYOUT_MEMBER(qualityIcon_), LAYOUT_MEMBER(surmountRating_), LAYOUT_MEMBER(suitIcon_),
                         LAYOUT_MEMBER(levelLabel_), LAYOUT_MEMBER(modifierTitleLabel_),
                         LAYOUT_MEMBER(modifierValueLabel_)});
        binding.widgetClasses<control::QualityIcon, control::SuitIcon, control::StarNumberRating, control::LevelLabel,
                              control::FragmentIcon>();
    }
    void onLayoutLoaded();
    void setLoot(const Looted& reward);

private:
    /// Fills the row with the reward's data from the game's tables and resets all other fields. `timeline` is the
    /// timeline for this kind of reward.
    void showPictureAndName(const char* timeline, const Looted& reward);
    // Each of these functions calls `showPictureAndName`, then adds data from the player's record, for example the
    // level.
    void setHero(const Looted& reward);
    void setSoul(const Looted& reward);
    void setEquipment(const Looted& reward);
    void setItem(const Looted& reward);
    void setSkill(const Looted& reward);
    void setSkillFragment(const Looted& reward);
    void setEquipmentFragment(const Looted& reward);
    void setLevel(unsigned level, unsigned maxLevel);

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
class ListView : public control::tableview::SharedRowList<ListView, ListItemLayer, const Loots,
                                                          TouchPriority::kSecondPopupControls> {
public:
    static constexpr auto kClass = "scene::reward_list::ListView";
    static void bind(Binding<ListView>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    static void show(ListItemLayer& row, const Looted& reward) { row.setLoot(reward); }

    void setLootList(std::shared_ptr<const Loots> rewards) {
        setRows(panel::item_received::displayableRewards(std::move(rewards)));
    }
};

/// View of the scene that lists rewards.
class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kConfirm };

    static constexpr auto kClass = "scene::reward_list::MainUi";
    static constexpr auto kLayout = "interface/%s/reward_list_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(listView_)});
        binding.buttonHandlers(&MainUi::buttonCallback, {{"onConfirmButtonClicked", kConfirm}});
        binding.widgetClasses<ListView, control::Buttons<TouchPriority::kPopupControls>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void setLootList(std::shared_ptr<const Loots> rewards) { listView_->setLootList(std::move(rewards)); }

private:
    Owned<engine::Node> background_;
    Owned<ListView> listView_;
};

/// View of the popup that lists rewards. It uses the same layout as the scene, but hides the background.
class RewardListUi : public control::popup_panel::PopupView<RewardListUi> {
public:
    enum CloseReason { kConfirmed };

    static constexpr auto kClass = MainUi::kClass;
    static constexpr auto kLayout = MainUi::kLayout;
    static void bind(Binding<RewardListUi>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(listView_)});
        binding.buttonHandlers(&RewardListUi::closeWithReason, {{"onConfirmButtonClicked", kConfirmed}});
        binding.widgetClasses<ListView, control::Buttons<TouchPriority::kSecondPopupControls>>();
    }
    void onLayoutLoaded();
    void setLootList(std::shared_ptr<const Loots> rewards) { listView_->setLootList(std::move(rewards)); }

private:
    Owned<engine::Node> background_;
    Owned<ListView> listView_;
};

/// Popup with the list of rewards. It can be opened on top of a scene or another popup.
class RewardListPanel : public control::popup_panel::DefaultPanel<RewardListUi, TouchPriority::kSecondPopups> {
public:
    void setLoots(std::shared_ptr<const Loots> rewards) { view()->setLootList(std::move(rewards)); }
};

}  // namespace qorv::scene::reward_list
