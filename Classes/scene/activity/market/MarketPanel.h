// Panel for the three markets in the activity hub. The third one belongs to a wandering merchant, who leaves after a
// while.
#pragma once
#include "control/CurrencyLabels.h"
#include "control/Decorations.h"
#include "control/NumberLabels.h"
#include "scene/activity/HubPanel.h"
#include "scene/activity/market/MarketController.h"
#include "utility/GlobalScheduler.h"

namespace qorv::pb::entity::game::market_data {
class MarketInfoOutputData;
}

namespace qorv::scene::activity::market {

enum MarketType { kNormal, kBlack, kWandering };
enum MarketPanelCloseReason { kExit, kMerchantLeft };

class MarketUi : public control::popup_panel::PopupView<MarketUi>, public control::CurrencyLabels {
public:
    static constexpr auto kClass = "scene::activity::market::MarketUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/market/market_ui";
    static void bind(Binding<MarketUi>& b) {
        b.members({BOUND(listView_), BOUND(level_), BOUND(vipLabel_), BOUND(title_), BOUND(descriptionLabel_)});
        b.codes(&MarketUi::closeWithReason, {{"onExitButtonClicked", kExit}});
        b.handlers({{"onResetButtonClicked", &MarketUi::reset}});
        b.embeds<ListView, control::PlayerLevel, control::VipLabel, control::AnimationNode,
                 control::Buttons<kActivityMainButtons>>();
        bindCurrencyLabels(b);
    }
    std::function<void()> resetCallback;

    void onLayoutLoaded();
    void setMarketType(MarketType type);
    /// Updates the player's level, VIP level and currencies.
    void refresh();
    void setHintMessage(const std::string& text) { descriptionLabel_->setText(text); }
    ListView& list() const { return *listView_; }

private:
    void reset() { safeCallFunction(resetCallback); }

    Owned<ListView> listView_;
    Owned<control::PlayerLevel> level_;
    Owned<control::VipLabel> vipLabel_;
    Owned<control::AnimationNode> title_;
    Owned<engine::TextLabel> descriptionLabel_;
};

class MarketPanel : public HubPanel<MarketUi> {
public:
    using HubPanel::init;
    bool init(MarketType type);
    void onEnter() override;
    void refresh() override { view()->refresh(); }

private:
    void onClosed(int reason) override;
    void invokeMarketInfo();
    void letGoOfMarket();
    void refreshMarket(const pb::entity::game::activity::MarketActivity& activity);

    void refreshHintMessage();
    void updateMarketStatus(float seconds);
    void showMerchantHasLeftMessage();

    MarketType type_ = kNormal;
    Owned<MarketController> controller_;
    float remaining_ = 0;  // seconds until the merchant leaves
    utility::TickConnection countdown_;
};

}  // namespace qorv::scene::activity::market
