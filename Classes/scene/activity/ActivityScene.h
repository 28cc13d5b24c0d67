// The activity hub: a scene with a tile for each current activity (limited-time event). Tapping a tile opens the
// activity's panel.
#pragma once
#include <map>

#include "net/BackgroundSyncClient.h"
#include "panel/Payment.h"
#include "panel/ReloadableScreen.h"
#include "scene/ViewScene.h"
#include "scene/activity/ActivityTable.h"

namespace qorv::scene::activity {

class Scene : public ViewScene<MainUi>, public panel::ReloadableScreen, private net::BackgroundSyncClient::Delegate {
public:
    Scene();
    ~Scene() override;
    bool init() override { return init(0, false); }
    /// `requestedActivityId` is the activity to show first, or 0 for none. If `scrollsOnly` is true, the hub only
    /// scrolls to this activity's tile. Otherwise, it opens the activity's panel.
    bool init(std::uint32_t requestedActivityId, bool scrollsOnly);
    void onEnter() override;
    void onExit() override;

protected:
    /// Creates an activity's panel. Returns null if the activity is unknown or its panel can't be created. `onClosed`
    /// is called after the panel closes.
    virtual engine::Node* createActivityPanel(std::uint32_t activityId, std::function<void(int reason)> onClosed);
    virtual void onItemClicked(const ActivityTableItem& tile);
    virtual void onPanelClosed(std::uint32_t activityId);
    /// Deletes an activity's panel. The next tap on the activity's tile creates a new one.
    void deletePanel(std::uint32_t activityId) { panels_.erase(activityId); }

private:
    void reload() override { requestActivities(); }
    void goBack();
    engine::Node* findOrCreatePanel(std::uint32_t activityId);
    void openPanel(std::uint32_t activityId);
    void refreshOpenPanels();
    void requestActivities();
    void showActivities();
    void showRequestedActivity();
    void onDataSynchronized(const net::BackgroundSyncClient::SyncData&) override;

    std::uint32_t requestedActivityId_ = 0;  // activity to show; 0 after its tile was shown or its panel was closed
    bool scrollsOnly_ = false;
    std::map<std::uint32_t, Owned<engine::Node>> panels_;  // panels by activity ID; kept until the hub closes
    panel::CreditedPaymentMessages creditedPaymentMessages_{this};
};

/// Version of the hub for the player's first visit. A tutorial guides the player to the level gifts.
class SceneWithTutorial : public Scene {
public:
    bool init() override;

private:
    engine::Node* createActivityPanel(std::uint32_t activityId, std::function<void(int reason)> onClosed) override;
    void onItemClicked(const ActivityTableItem& tile) override;
    void onPanelClosed(std::uint32_t activityId) override;

    bool hasClosedLevelGifts_ = false;
};

}  // namespace qorv::scene::activity
