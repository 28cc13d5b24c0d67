#pragma once
#include "net/BackgroundSyncClient.h"
#include "panel/Payment.h"
#include "panel/battle_select/BattleSelectPanel.h"
#include "panel/item_received/ItemReceivedPanel.h"
#include "panel/login_reward/LoginRewardPanel.h"
#include "panel/money_exchange/MoneyExchangePanel.h"
#include "panel/player_status/PlayerStatusPanel.h"
#include "scene/MissionScene.h"
#include "scene/NewsController.h"
#include "scene/ViewScene.h"
#include "scene/town/MainUi.h"
#include "scene/town/TownTutorial.h"

namespace qorv::scene::town {

/// Town scene, from which the player reaches all other scenes. It also shows most entries of the mission queue (popups
/// and tutorials that the server has requested). The implementation is divided into TownScene.cpp, Doors.cpp for the
/// buttons, and TownMissions.cpp for the popups and the mission queue.
class Scene : public ViewScene<MainUi, MissionScene>, private net::BackgroundSyncClient::Delegate {
public:
    using ViewOption = town::ViewOption;

    Scene();
    bool init() override { return init(ViewOption::kPlain); }
    bool init(ViewOption option);
    void onEnter() override;
    void onExit() override;

private:
    friend TownTutorial;
    using SyncData = net::BackgroundSyncClient::SyncData;
    using Loots = panel::item_received::Loots;

    void onDataSynchronized(const SyncData& data) override;
    /// Asks whether the player wants to return to the title scene.
    void goBack();

    // --- Buttons
    void onNavigateButtonClicked(int button);
    void onWorldMapButtonClicked(int button);
    void onUiButtonClicked(int button);
    void onStatusBarButtonClicked(int button);
    struct ButtonTarget;
    void openTarget(const ButtonTarget& target);
    void showBattleSelectPanel();
    void onBattleSelected(int reason);

    // --- Popups
    void onPlayerStatusClosed(int reason);
    void onMoneyExchangeClosed(int reason);
    void takeOnlineReward();
    void showItemReceivedPanel(const Loots& loots);
    void onItemReceivedPanelClosed(int reason);
    void playDemoBattle();

    // --- Mission queue entries
    bool preloadEntry(const mission::Entry& entry) override;
    bool showEntry(const mission::Entry& entry) override;
    bool showLoginReward(const mission::DisplayLoginReward& entry);

    ViewOption viewOption_ = ViewOption::kPlain;
    panel::message_box::MessageBoxHandle titleMessageBox_;
    panel::CreditedPaymentMessages creditedPaymentMessages_{this};
    NewsController newsController_{this};
    TownTutorial tutorial_{this};

    Owned<panel::player_status::PlayerStatusPanel> playerStatusPanel_;
    Owned<panel::money_exchange::MoneyExchangePanel> moneyExchangePanel_;
    // These popups are created on first use.
    Owned<panel::battle_select::BattleSelectPanel> battleSelectPanel_;
    Owned<panel::item_received::ItemReceivedPanel> itemReceivedPanel_;
    Owned<panel::login_reward::LoginRewardPanel> loginRewardPanel_;
};

}  // namespace qorv::scene::town
