// The activity hub: what runs today, and where something waits for the player. Each activity has a panel over it.
#pragma once
#include <map>

#include "net/BackgroundSyncClient.h"
#include "panel/Payment.h"
#include "scene/ViewScene.h"
#include "scene/activity/ActivityTable.h"

namespace qorv::scene::activity {

class Scene : public ViewScene<MainUi>, private net::BackgroundSyncClient::Delegate {
public:
    Scene();
    ~Scene() override;
    bool init() override { return init(0, false); }
    /// With an activity that the player comes for: its panel opens at once, or only its tile moves into the middle.
    bool init(std::uint32_t focus, bool focusOnly);
    void onEnter() override;
    void onExit() override;

protected:
    /// Null for what cannot be made.
    virtual engine::Node* createActivityPanel(std::uint32_t activityId, std::function<void(int reason)> closed);
    virtual void onItemClicked(const ActivityTableItem& item);
    virtual void onPanelClosed(std::uint32_t activityId);
    /// The next tap makes a new one.
    void forgetPanel(std::uint32_t activityId) { panels_.erase(activityId); }

private:
    void goBack();
    engine::Node* panelFor(std::uint32_t activityId);
    void openPanel(std::uint32_t activityId);
    void refreshOpenPanels();
    void askForActivities();
    void showActivities();
    void showFocus();
    void onDataSynchronized(const net::BackgroundSyncClient::Answer&) override;

    std::uint32_t focus_ = 0;  // until its panel has closed, or its tile was found
    bool focusOnly_ = false;
    int dayOfActivities_ = 0;                              // when they were asked for
    std::map<std::uint32_t, Owned<engine::Node>> panels_;  // each with its state, as long as the hub
    panel::CreditedOrders creditedOrders_{this};
};

/// The first visit: the player is led to the gift that waits for him.
class SceneWithTutorial : public Scene {
public:
    bool init() override;

private:
    engine::Node* createActivityPanel(std::uint32_t activityId, std::function<void(int reason)> closed) override;
    void onItemClicked(const ActivityTableItem& item) override;
    void onPanelClosed(std::uint32_t activityId) override;

    bool isTaught_ = false;
};

}  // namespace qorv::scene::activity
