#include "scene/activity/ActivityScene.h"

#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "Routes.h"
#include "asset_mgr/FeatureManager.h"
#include "global_data/AppSetting.h"
#include "net/contract/Activity.h"
#include "panel/ServerCall.h"
#include "panel/tutorial/Guide.h"
#include "scene/activity/Activities.h"
#include "scene/activity/ActivityDataManager.h"
#include "scene/activity/golden_apple/GoldenAppleRanking.h"
#include "scene/activity/level_gift/LevelGiftPanel.h"
#include "scene/activity/styx_ferry/StyxData.h"
#include "scene/loading/LoadingScene.h"

namespace qorv::scene::activity {

using panel::tutorial::Guide;

Scene::Scene() : ViewScene(Ident::kActivity) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

Scene::~Scene() {
    ActivityDataManager::instance().clear();
    golden_apple::GoldenAppleRanking::instance().clear();
    styx_ferry::StyxDataManager::instance().clear();
    styx_ferry::StyxLootTargetList::instance().clear();
    TRACE_DESTRUCTION();
}

bool Scene::init(std::uint32_t requestedActivityId, bool scrollsOnly) {
    if (!ViewScene::init()) return false;
    requestedActivityId_ = requestedActivityId;
    scrollsOnly_ = scrollsOnly;
    mainUi_->buttonCallback = [this](int) { goBack(); };
    mainUi_->itemClickedCallback = [this](const ActivityTableItem& tile) { onItemClicked(tile); };
    // Reload the activities after a payment, because it may have renewed the monthly card.
    creditedPaymentMessages_.allShownCallback = [this] { requestActivities(); };
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    requestActivities();
    net::BackgroundSyncClient::instance()->addDelegateForBitmask(
        this, pb::entity::game::user_data::DataSyncInputData::ORDER_INFO);
}

void Scene::onExit() {
    ViewScene::onExit();
    net::BackgroundSyncClient::instance()->removeDelegate(this);
}

void Scene::goBack() { routes::toTown(); }

void Scene::onDataSynchronized(const net::BackgroundSyncClient::SyncData&) {
    creditedPaymentMessages_.showNextMessage();
}

// --- List of activities

void Scene::requestActivities() {
    using net::remote_api::contract::game::activity::ActivityRefresh;
    const auto handleResponse = [this](const ActivityRefresh& response) {
        ActivityDataManager::instance().set(response.result());
        LOG_INFO("Successed with %u activities", unsigned(response.result().activity_ids_size()));
        showActivities();
        refreshOpenPanels();
        showRequestedActivity();
    };
    panel::callServer<ActivityRefresh>(this, "REFRESH_ACTIVITIES", handleResponse,
                                       {.onCancelled = [this] { goBack(); }});
}

/// Shows the activities that this client supports, in the server's order.
void Scene::showActivities() {
    std::vector<ActivityTileData> tiles;
    for (const std::uint32_t id : ActivityDataManager::instance().dataOrDefault().activity_ids()) {
        LOG_INFO("Activity %u", id);
        const Activity* const activity = activityForId(id);
        if (!activity || !global_data::AppSetting::activitySupported(id)) continue;
        const bool isLocked = !isActivityEnabled(id);
        tiles.push_back({id, activity->nameKey, isLocked, notificationNumberForActivity(id)});
    }
    mainUi_->table().show(tiles);
}

/// Scrolls to the requested activity's tile, or opens its panel if the player returns from a battle. Called after each
/// response with the list of activities, so the panel may already be open.
void Scene::showRequestedActivity() {
    if (requestedActivityId_ == 0) return;
    if (scrollsOnly_) {
        const bool hasTile = mainUi_->scrollToActivity(requestedActivityId_);
        if (hasTile) requestedActivityId_ = 0;
        return;
    }
    engine::Node* const panel = findOrCreatePanel(requestedActivityId_);
    const bool isClosed = panel && !panel->parent();
    auto* const closedPanel = isClosed ? dynamic_cast<Refreshable*>(panel) : nullptr;
    if (closedPanel) closedPanel->prepareForReturn();  // lets the panel skip its opening animation
    openPanel(requestedActivityId_);
}

// --- Panels

void Scene::onItemClicked(const ActivityTableItem& tile) {
    // Check again whether the activity is locked: the player may have levelled up since its tile was drawn.
    if (isActivityEnabled(tile.activityId())) return openPanel(tile.activityId());
    const auto* const activity = activityForId(tile.activityId());
    if (activity) showNotification(asset_mgr::FeatureManager::instance()->warningForFeature(activity->feature));
}

engine::Node* Scene::findOrCreatePanel(std::uint32_t activityId) {
    Owned<engine::Node>& panel = panels_[activityId];
    if (!panel) {
        const auto onClosed = [this, activityId](int) { onPanelClosed(activityId); };
        panel = uniqued_from_object(createActivityPanel(activityId, onClosed));
    }
    return panel.get();
}

void Scene::openPanel(std::uint32_t activityId) {
    engine::Node* const panel = findOrCreatePanel(activityId);
    // If the panel can't be created, treat it as closed, so that the hub doesn't try to open it after each update.
    if (!panel)
        onPanelClosed(activityId);
    else if (!panel->parent())
        addChild(panel);
}

engine::Node* Scene::createActivityPanel(std::uint32_t activityId, std::function<void(int reason)> onClosed) {
    const Activity* const activity = activityForId(activityId);
    if (!activity) {
        LOG_INFO("Unhandled activity id: %d", int(activityId));
        return nullptr;
    }
    LOG_INFO("Create activity panel:%d", int(activityId));
    return activity->createPanel(onClosed);
}

void Scene::onPanelClosed(std::uint32_t activityId) {
    if (activityId == requestedActivityId_) {
        requestedActivityId_ = 0;
        // The scene only opens the Styx ferry panel automatically after a fight for another player's treasure chest.
        // The fight may have changed the activities, so reload them.
        if (activityId == kStyxFerry) requestActivities();
    }
    showActivities();  // the panel may have changed a badge, or the player may have unlocked an activity
}

void Scene::refreshOpenPanels() {
    for (const auto& [activityId, panel] : panels_) {
        const bool isOpen = panel && panel->isOnScreen();
        auto* const refreshable = isOpen ? dynamic_cast<Refreshable*>(panel.get()) : nullptr;
        if (refreshable) refreshable->refresh();
    }
}

// --- Tutorial

bool SceneWithTutorial::init() {
    if (!Scene::init()) return false;
    Guide::of(this).show<panel::tutorial::TutorialUi_step30>([this]() -> std::vector<engine::Node*> {
        engine::Node* const tile = mainUi_->table().findTile(kLevelGifts);
        return tile ? std::vector{tile} : std::vector<engine::Node*>();
    });
    return true;
}

void SceneWithTutorial::onItemClicked(const ActivityTableItem& tile) {
    Guide::of(this).endStep();
    Scene::onItemClicked(tile);
}

engine::Node* SceneWithTutorial::createActivityPanel(std::uint32_t activityId,
                                                     std::function<void(int reason)> onClosed) {
    if (activityId != kLevelGifts || hasClosedLevelGifts_)
        return Scene::createActivityPanel(activityId, std::move(onClosed));
    auto* const panel = createNode<level_gift::LevelGiftPanelWithTutorial>();
    if (panel) panel->closedCallback = std::move(onClosed);
    return panel;
}

/// Deletes the tutorial version of the level gift panel after it has closed for the first time. The next tap on the
/// activity's tile creates the normal panel.
void SceneWithTutorial::onPanelClosed(std::uint32_t activityId) {
    Scene::onPanelClosed(activityId);
    if (activityId != kLevelGifts || hasClosedLevelGifts_) return;
    hasClosedLevelGifts_ = true;
    deletePanel(activityId);
}

}  // namespace qorv::scene::activity

namespace qorv::routes {

using scene::loading::goTo;

void toActivities() { goTo<scene::activity::Scene>(); }
void toActivity(std::uint32_t activityId) {
    constexpr bool kScrollsOnly = true;
    goTo<scene::activity::Scene>(activityId, kScrollsOnly);
}
void toActivityPanel(std::uint32_t activityId) {
    constexpr bool kScrollsOnly = false;
    goTo<scene::activity::Scene>(activityId, kScrollsOnly);
}
void toActivitiesTutorial() { goTo<scene::activity::SceneWithTutorial>(); }

}  // namespace qorv::routes
