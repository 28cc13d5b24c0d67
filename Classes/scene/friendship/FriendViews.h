// Views of the friends scene: a list with tabs for friends and enemies, and popup menus for its rows.
#pragma once
#include <google/protobuf/repeated_field.h>

#include "Entity/Game/Friendship/Fellow.pb.h"
#include "control/NumberLabels.h"
#include "control/Tabs.h"
#include "control/popup_panel/DefaultPanel.h"
#include "control/tableview/TableList.h"

namespace qorv::scene::friendship {

using pb::entity::game::friendship::Fellow;
using Fellows = google::protobuf::RepeatedPtrField<Fellow>;

/// Tabs of the friends scene.
enum FriendshipCategory { kFriends = 1, kEnemies };

/// Codes passed to `itemClickedCallback` when the player taps the row itself or one of its buttons.
enum FellowRowAction { kRowTapped, kInvite, kSendMessage, kArena, kRevenge };

class ListItemLayer : public LayoutWidget<ListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "scene::friendship::ListItemLayer";
    static constexpr auto kLayout = "interface/%s/friendship_scene/fragment/friend_list_item";
    static void bind(Binding<ListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_),
                         LAYOUT_MEMBER(levelLabel_), LAYOUT_MEMBER(vipLabel_), LAYOUT_MEMBER(descriptionLabel_)});
        binding.buttonHandlers(&ListItemLayer::clickCallback, {{"onInviteButtonClicked", kInvite},
                                                               {"onSendMessageButtonClicked", kSendMessage},
                                                               {"onArenaButtonClicked", kArena},
                                                               {"onRevengeButtonClicked", kRevenge}});
        binding.widgetClasses<control::LevelLabel, control::VipLabel>();
    }
    std::function<void(int action)> clickCallback;

    void onLayoutLoaded();
    void setFellow(const Fellow& fellow);
    void setItemState(control::tableview::Item::State state);

private:
    Owned<engine::Node> background_;
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<control::LevelLabel> levelLabel_;
    Owned<control::VipLabel> vipLabel_;
    Owned<engine::TextLabel> descriptionLabel_;
};

class ListView
    : public control::tableview::SharedRowList<ListView, ListItemLayer, Fellows, TouchPriority::kSceneLists> {
public:
    static constexpr auto kClass = "scene::friendship::ListView";
    static void bind(Binding<ListView>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    static void show(ListItemLayer& row, const Fellow& fellow) { row.setFellow(fellow); }

    /// Returns an empty record and logs an assertion failure if the index is out of range.
    const Fellow& fellowForIndex(unsigned index) const;
    /// Returns a player's record, or null if the list doesn't contain the player. The caller may modify the record.
    Fellow* fellowForPlayerId(std::uint32_t playerId) const;
    /// Updates a player's row. Does nothing if the list doesn't contain the player.
    void refreshWithPlayerId(std::uint32_t playerId);

private:
    /// Returns -1 if the list doesn't contain the player.
    int findIndexForPlayerId(std::uint32_t playerId) const;
};

class CatalogFilterControl : public control::Tabs<CatalogFilterControl, FriendshipCategory> {
public:
    static constexpr auto kClass = "scene::friendship::CatalogFilterControl";
    static void bind(Binding<CatalogFilterControl>& binding) {
        bindTabs(binding, {{"onFriendActivated", kFriends}, {"onEnemyActivated", kEnemies}});
    }
    CatalogFilterControl() : Tabs(kFriends) {}
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kExit, kAddFriend };

    static constexpr auto kClass = "scene::friendship::MainUi";
    static constexpr auto kLayout = "interface/%s/friendship_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(catalogFilterControl_), LAYOUT_MEMBER(listView_)});
        binding.buttonHandlers(&MainUi::buttonCallback,
                               {{"onExitButtonClicked", kExit}, {"onAddFriendButtonClicked", kAddFriend}});
        binding.widgetClasses<CatalogFilterControl, ListView, control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;
    /// Called after the player switches to another tab, once its list is visible.
    std::function<void(int category)> tabChangedCallback;

    void onLayoutLoaded();
    void onEnter() override;

    /// Selects the initial tab. Call it before the view is shown.
    void setInitialTab(FriendshipCategory category) { catalogFilterControl_->setFilter(category); }
    /// Selects another tab with an animation.
    void setFilter(FriendshipCategory category);
    FriendshipCategory catalogFilter() const { return catalogFilterControl_->filter(); }
    void refreshWithFellowsGroup(std::shared_ptr<Fellows> fellows, std::shared_ptr<Fellows> enemies);
    const Fellow& fellowForIndex(unsigned index) const { return listView_->fellowForIndex(index); }
    bool isEmptyList() const { return !listView_->rows() || listView_->rows()->empty(); }
    void setItemClickedCallback(std::function<void(unsigned index, int action)> callback);

private:
    void showSelectedList();

    Owned<CatalogFilterControl> catalogFilterControl_;
    Owned<ListView> listView_;
    std::shared_ptr<Fellows> friends_, enemies_;  // null until the server has sent them
};

enum PopupCloseReason { kMenuSendMessage, kMenuViewFormation, kMenuRemoveFriend, kMenuExit };

/// Base class for the popup menus of friends and enemies. The two menus have separate layouts.
template <class Self>
class PopupMenuUi : public control::popup_panel::PopupView<Self> {
public:
    static constexpr auto kClass = "panel::friendship::PopupMenuUi";
    static void bind(Binding<Self>& binding) {
        binding.members({LAYOUT_MEMBER(nameLabel_)});
        binding.buttonHandlers(&Self::closeWithReason, {{"onSendMessageButtonClicked", kMenuSendMessage},
                                                        {"onViewFormationButtonClicked", kMenuViewFormation},
                                                        {"onRemoveFriendButtonClicked", kMenuRemoveFriend}});
        binding.buttonHandlersWithoutSound(&Self::closeWithReason, {{"onExitButtonClicked", kMenuExit}});
        binding.template widgetClasses<control::Buttons<TouchPriority::kPopupControls>,
                                       control::ScrollViewWithTouchPriority<TouchPriority::kPopupControls>>();
    }
    void setFellow(const Fellow& fellow) { nameLabel_->setText(fellow.player_name()); }
    Owned<engine::TextLabel> nameLabel_;
};
class FriendPopupUi : public PopupMenuUi<FriendPopupUi> {
public:
    static constexpr auto kLayout = "interface/%s/friendship_scene/friend_popup_ui";
};
class EnemyPopupUi : public PopupMenuUi<EnemyPopupUi> {
public:
    static constexpr auto kLayout = "interface/%s/friendship_scene/enemy_popup_ui";
};

/// Popup menu for a friend or an enemy. Keeps a copy of the record, because the list may change while the menu is open.
template <class Ui>
class PopupMenu : public control::popup_panel::DefaultPanel<Ui, TouchPriority::kPopups> {
public:
    void setFellow(const Fellow& fellow) {
        fellow_ = fellow;
        this->view()->setFellow(fellow);
    }
    const Fellow& fellow() const { return fellow_; }

private:
    Fellow fellow_;
};

}  // namespace qorv::scene::friendship
