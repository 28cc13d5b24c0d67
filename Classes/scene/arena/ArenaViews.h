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
    static void bind(Binding<CatalogFilterControl>& b) {
        bindTabs(b, {{"onPlayerListActivated", kPlayers},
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
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(scene_), BOUND(catalogFilterControl_), BOUND(playerListView_), BOUND(rewardListView_),
                   BOUND(scoreLabel_), BOUND(moraleLabel_), BOUND(scoreRewardLabel_), BOUND(remainTimesLabel_),
                   BOUND(descriptionLabel_), BOUND(refreshButton_), BOUND(resetButton_)});
        b.codes(&MainUi::buttonCallback, {{"onExitButtonClicked", kExit},
                                          {"onRefreshButtonClicked", kRefresh},
                                          {"onResetMarketButtonClicked", kResetMarket}});
        b.embeds<CatalogFilterControl, PlayerListView, MarketList, control::Buttons<kActivityMainButtons>>();
    }
    std::function<void(int button)> buttonCallback;
    std::function<void()> tabChangedCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void refreshPlayerInfo();
    void refreshWithRanks(const Ranks& relative, const Ranks& topTen);
    void refreshWithMarket(const std::shared_ptr<const Market>& market);

    PlayerListView& players() const { return *playerListView_; }
    MarketList& goods() const { return *rewardListView_; }
    engine::Node* shopTab() const { return catalogFilterControl_->tab(kRewards); }

    // Saves the selected tab and the scroll position, to restore them when the player returns from another scene. Does
    // nothing on the first tab, which always starts at the player's own rank.
    void saveState();
    static void clearState();

private:
    void setFilter(ArenaCatalog catalog);
    void showRanks();
    void loadState();
    void restoreOffset();

    std::shared_ptr<const Ranks> relative_, topTen_;
    ArenaCatalog shown_ = kPlayers;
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
    static void bind(Binding<PopupMenuUi>& b) {
        b.members({BOUND(nameLabel_)});
        b.codes(&PopupMenuUi::closeWithReason, {{"onSendMessageButtonClicked", kSendMessage},
                                                {"onInviteButtonClicked", kInvite},
                                                {"onExitButtonClicked", kLeave}});
        b.embeds<control::Buttons<kPopupControls>>();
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
using PopupMenu = control::popup_panel::DefaultPanel<PopupMenuUi, kPopups>;

}  // namespace qorv::scene::arena
