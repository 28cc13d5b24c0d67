// The activity hub: a scene that shows a tile for each current activity. A tap on a tile opens the activity's panel.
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
    /// `focus` is an activity's ID, or 0 for none. If `focusOnly` is true, the hub only scrolls to this activity's
    /// tile. Otherwise, it opens the activity's panel.
    bool init(std::uint32_t focus, bool focusOnly);
    void onEnter() override;
    void onExit() override;

protected:
    /// Creates an activity's panel. Returns null if the activity is unknown or its panel can't be created. `closed` is
    /// called after the panel closes.
    virtual engine::Node* createActivityPanel(std::uint32_t activityId, std::function<void(int reason)> closed);
    virtual void onItemClicked(const ActivityTableItem& item);
    virtual void onPanelClosed(std::uint32_t activityId);
    /// Deletes an activity's panel. The next tap on the activity's tile creates a new one.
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

    std::uint32_t focus_ = 0;  // ID of the activity to focus; reset to 0 when its tile is found or its panel closes
    bool focusOnly_ = false;
    int dayOfActivities_ = 0;  // day of the year on which the activities were last requested
    std::map<std::uint32_t, Owned<engine::Node>> panels_;  // panels by activity ID; kept until the hub closes
    panel::CreditedOrders creditedOrders_{this};
};

/// Version of the hub for the player's first visit. A tutorial guides the player to the level gifts.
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
