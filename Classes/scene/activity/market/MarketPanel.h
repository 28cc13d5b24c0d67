// Panel for the three markets in the activity hub. The third one belongs to a wandering merchant, who leaves after a
// few minutes.
#pragma once
#include "control/CurrencyLabels.h"
#include "control/Decorations.h"
#include "control/NumberLabels.h"
#include "panel/ReloadableScreen.h"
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
    static void bind(Binding<MarketUi>& binding) {
        binding.members({LAYOUT_MEMBER(listView_), LAYOUT_MEMBER(level_), LAYOUT_MEMBER(vipLabel_),
                         LAYOUT_MEMBER(title_), LAYOUT_MEMBER(descriptionLabel_)});
        binding.buttonHandlers(&MarketUi::closeWithReason, {{"onExitButtonClicked", kExit}});
        binding.handlers({{"onResetButtonClicked", &MarketUi::reportResetClick}});
        binding.widgetClasses<ListView, control::PlayerLevel, control::VipLabel, control::AnimationNode,
                              control::Buttons<TouchPriority::kActivityMainButtons>>();
        bindCurrencyLabels(binding);
    }
    std::function<void()> resetCallback;

    void onLayoutLoaded();
    void setMarketType(MarketType type);
    /// Refreshes the displayed player level, VIP level and currencies.
    void refresh();
    void setHintMessage(const std::string& text) { descriptionLabel_->setText(text); }
    ListView& list() const { return *listView_; }

private:
    void reportResetClick() { safeCallFunction(resetCallback); }

    Owned<ListView> listView_;
    Owned<control::PlayerLevel> level_;
    Owned<control::VipLabel> vipLabel_;
    Owned<control::AnimationNode> title_;
    Owned<engine::TextLabel> descriptionLabel_;
};

class MarketPanel : public HubPanel<MarketUi>, public panel::ReloadableScreen {
public:
    using HubPanel::init;
    bool init(MarketType type);
    void onEnter() override;
    void refresh() override { view()->refresh(); }

private:
    void reload() override { invokeMarketInfo(); }
    void onClosed(int reason) override;
    void invokeMarketInfo();
    /// Stops the countdown and removes the products.
    void clearMarket();
    /// Shows the market in `marketController_`. `activity` contains the market's new badge number, which is stored for
    /// the activity hub.
    void refreshMarket(const pb::entity::game::activity::MarketActivity& activity);

    void startCountdown();
    void refreshHintMessage();
    void updateMarketStatus(float elapsedSeconds);
    void showMerchantHasLeftMessage();

    MarketType type_ = kNormal;
    Owned<MarketController> marketController_;
    float remainingSeconds_ = 0;                   // until the merchant leaves
    utility::TickConnection countdownConnection_;  // only connected while a wandering merchant is present
};

}  // namespace qorv::scene::activity::market
