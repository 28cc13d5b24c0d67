// View for a campaign in the activity hub, with tabs for its stages, market and rankings.
#pragma once
#include "control/Decorations.h"
#include "control/Icons.h"
#include "control/Tabs.h"
#include "control/popup_panel/DefaultPanel.h"
#include "scene/activity/market/MarketList.h"
#include "scene/arena/PlayerList.h"
#include "scene/campaign/Lists.h"

namespace qorv::scene::activity::compact_campaign {

enum CompactCampaignType { kRace, kVocation, kExpedition };

/// Tabs for the campaign's stages, market and rankings.
enum CompactCampaignCatalog { kCampaign = 1, kMarket, kArena };

class CatalogFilterControl
    : public control::Tabs<CatalogFilterControl, CompactCampaignCatalog,
                           control::RadioMenuWithTouchPriority<TouchPriority::kActivityMainButtons>> {
public:
    static constexpr auto kClass = "scene::activity::compact_campaign::CatalogFilterControl";
    static void bind(Binding<CatalogFilterControl>& binding) {
        bindTabs(binding,
                 {{"onCampaignActivated", kCampaign}, {"onMarketActivated", kMarket}, {"onArenaActivated", kArena}});
    }
    CatalogFilterControl() : Tabs(kCampaign) {}
};

class CompactCampaignUi : public control::popup_panel::PopupView<CompactCampaignUi> {
public:
    using Market = market::Market;
    using Ranks = arena::Ranks;
    enum Button { kRule, kResetMarket };

    static constexpr auto kClass = "scene::activity::compact_campaign::CompactCampaignUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/compact_campaign/compact_campaign_ui";
    static void bind(Binding<CompactCampaignUi>& binding) {
        binding.members({LAYOUT_MEMBER(levelScrollView_), LAYOUT_MEMBER(marketListView_), LAYOUT_MEMBER(arenaListView_),
                         LAYOUT_MEMBER(filter_), LAYOUT_MEMBER(title_), LAYOUT_MEMBER(switchArenaButton_),
                         LAYOUT_MEMBER(currencyIcon_), LAYOUT_MEMBER(currencyValueLabel_),
                         LAYOUT_MEMBER(remainTimesLabel_)});
        binding.buttonHandlers(&CompactCampaignUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.buttonHandlers(&CompactCampaignUi::buttonClickedCallback,
                               {{"onRuleButtonClicked", kRule}, {"onResetMarketButtonClicked", kResetMarket}});
        binding.handlers({{"onSwitchArenaButtonClicked", &CompactCampaignUi::showOtherRanking}});
        binding.widgetClasses<campaign::LevelListScrollView, market::ListView, arena::PlayerListView,
                              CatalogFilterControl, control::AnimationNode, control::CurrencyIcon,
                              control::Buttons<TouchPriority::kActivityMainButtons>>();
    }
    std::function<void(int button)> buttonClickedCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void setType(CompactCampaignType type);
    /// Refreshes the displayed currency and remaining attempts, and the state of the stages.
    void refresh();
    /// Rebuilds the list of stages and scrolls to the last available stage.
    void showLevels(std::uint32_t campaignClassId);
    void refreshMarket(const std::shared_ptr<const Market>& market);
    void refreshRanking(const Ranks& playerRanking, const Ranks& heroRanking);

    campaign::LevelListScrollView& levels() const { return *levelScrollView_; }
    market::ListView& marketList() const { return *marketListView_; }

private:
    void setFilter(CompactCampaignCatalog tab);
    void showOtherRanking();
    void refreshRankingPanel();

    std::shared_ptr<const Ranks> playerRanking_, heroRanking_;
    bool showsHeroRanking_ = false;
    CompactCampaignCatalog displayedTab_ = kCampaign;
    int currencyType_ = pb::entity::common::Jasper;
    Owned<campaign::LevelListScrollView> levelScrollView_;
    Owned<market::ListView> marketListView_;
    Owned<arena::PlayerListView> arenaListView_;
    Owned<CatalogFilterControl> filter_;
    Owned<control::AnimationNode> title_;
    Owned<engine::Button> switchArenaButton_;
    Owned<control::CurrencyIcon> currencyIcon_;
    Owned<engine::TextLabel> currencyValueLabel_, remainTimesLabel_;
};

}  // namespace qorv::scene::activity::compact_campaign
