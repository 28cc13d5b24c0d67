// Views of the arena scene: the rankings, the shop, and a popup menu for interacting with another player.
#pragma once
#include "control/Tabs.h"
#include "control/popup_panel/DefaultPanel.h"
#include "scene/activity/market/MarketList.h"
#include "scene/arena/PlayerList.h"

namespace qorv::scene::arena {

/// Tabs of the arena scene. `kPlayers` lists the players whose rank is close to the player's own rank.
enum ArenaCatalog { kPlayers = 1, kTopTen, kRewards };

class CatalogFilterControl : public control::Tabs<CatalogFilterControl, ArenaCatalog> {
public:
    static constexpr auto kClass = "scene::arena::CatalogFilterControl";
    static void bind(Binding<CatalogFilterControl>& binding) {
        bindTabs(binding, {{"onPlayerListActivated", kPlayers},
                           {"onLeaderboardActivated", kTopTen},
                           {"onRewardListActivated", kRewards}});
    }
    CatalogFilterControl() : Tabs(kPlayers) {}
    engine::Node* tab(ArenaCatalog catalog) const { return menu()->childWithTag(catalog); }
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    using MarketList = activity::market::ListView;
    using Market = activity::market::Market;
    enum Button { kExit, kRefresh, kResetMarket };

    static constexpr auto kClass = "scene::arena::MainUi";
    static constexpr auto kLayout = "interface/%s/arena_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(scene_), LAYOUT_MEMBER(catalogFilterControl_), LAYOUT_MEMBER(playerListView_),
                         LAYOUT_MEMBER(rewardListView_), LAYOUT_MEMBER(scoreLabel_), LAYOUT_MEMBER(moraleLabel_),
                         LAYOUT_MEMBER(scoreRewardLabel_), LAYOUT_MEMBER(remainTimesLabel_),
                         LAYOUT_MEMBER(descriptionLabel_), LAYOUT_MEMBER(refreshButton_), LAYOUT_MEMBER(resetButton_)});
        binding.buttonHandlers(&MainUi::buttonCallback, {{"onExitButtonClicked", kExit},
                                                         {"onRefreshButtonClicked", kRefresh},
                                                         {"onResetMarketButtonClicked", kResetMarket}});
        binding.widgetClasses<CatalogFilterControl, PlayerListView, MarketList,
                              control::Buttons<TouchPriority::kActivityMainButtons>>();
    }
    std::function<void(int button)> buttonCallback;
    std::function<void()> tabChangedCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void refreshPlayerInfo(float = 0);
    void refreshWithRanks(const Ranks& nearbyRanks, const Ranks& topTenRanks);
    void refreshWithMarket(const std::shared_ptr<const Market>& market);

    PlayerListView& playerList() const { return *playerListView_; }
    MarketList& marketList() const { return *rewardListView_; }
    engine::Node* shopTab() const { return catalogFilterControl_->tab(kRewards); }

    // Saves the selected tab and the scroll position, to restore them when the player returns from another scene. Does
    // nothing on the first tab, which always starts at the player's own rank.
    void saveState();
    static void clearState();

private:
    void setFilter(ArenaCatalog catalog);
    void showRanks();
    void loadState();
    void restoreScrollPosition();

    std::shared_ptr<const Ranks> nearbyRanks_, topTenRanks_;
    ArenaCatalog selectedTab_ = kPlayers;
    Owned<engine::Sprite> scene_;
    Owned<CatalogFilterControl> catalogFilterControl_;
    Owned<PlayerListView> playerListView_;
    Owned<MarketList> rewardListView_;
    Owned<engine::TextLabel> scoreLabel_, moraleLabel_, scoreRewardLabel_, remainTimesLabel_, descriptionLabel_;
    Owned<engine::Node> refreshButton_, resetButton_;
};

enum PopupCloseReason { kSendMessage, kInvite, kLeave };

class PopupMenuUi : public control::popup_panel::PopupView<PopupMenuUi> {
public:
    static constexpr auto kClass = "panel::arena::PopupMenuUi";
    static constexpr auto kLayout = "interface/%s/arena_scene/popup_menu_ui";
    static void bind(Binding<PopupMenuUi>& binding) {
        binding.members({LAYOUT_MEMBER(nameLabel_)});
        binding.buttonHandlers(&PopupMenuUi::closeWithReason, {{"onSendMessageButtonClicked", kSendMessage},
                                                               {"onInviteButtonClicked", kInvite},
                                                               {"onExitButtonClicked", kLeave}});
        binding.widgetClasses<control::Buttons<TouchPriority::kPopupControls>>();
    }
    void setRecord(const ArenaRankRecord& record) {
        record_ = record;
        nameLabel_->setText(record.player_name());
    }
    const ArenaRankRecord& record() const { return record_; }

private:
    ArenaRankRecord record_;
    Owned<engine::TextLabel> nameLabel_;
};
using PopupMenu = control::popup_panel::DefaultPanel<PopupMenuUi, TouchPriority::kPopups>;

}  // namespace qorv::scene::arena
