#include "scene/activity/ActivityScene.h"

#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "Routes.h"
#include "asset_mgr/FeatureManager.h"
#include "engine/Clock.h"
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

namespace {

/// Returns the current day of the year. The day changes one minute after midnight, so that a server whose clock is
/// slightly behind has also reached the new day.
int today() { return engine::localTime(engine::wallTime() - 60).tm_yday; }

}  // namespace

Scene::Scene() : ViewScene(Ident::kActivity) {
    releaseUnused();
    TRACE_CONSTRUCTION();
}

Scene::~Scene() {
    ActivityDataManager::instance().clear();
    golden_apple::GoldenAppleRanking::instance().clear();
    styx_ferry::StyxDataManager::instance().clear();
    styx_ferry::StyxLootTargetList::instance().clear();
    TRACE_DESTRUCTION();
}

bool Scene::init(std::uint32_t focus, bool focusOnly) {
    if (!ViewScene::init()) return false;
    focus_ = focus;
    focusOnly_ = focusOnly;
    mainUi_->buttonCallback = [this](int) { goBack(); };
    mainUi_->itemClickedCallback = [this](const ActivityTableItem& item) { onItemClicked(item); };
    creditedOrders_.toldCallback = [this] { askForActivities(); };
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    askForActivities();
    net::BackgroundSyncClient::instance()->addDelegateForBitmask(
        this, pb::entity::game::user_data::DataSyncInputData::ORDER_INFO);
}

void Scene::onExit() {
    ViewScene::onExit();
    net::BackgroundSyncClient::instance()->removeDelegate(this);
}

void Scene::goBack() { routes::toTown(); }

/// Called after each background sync. Reloads the activities if a new day has begun since they were last requested.
void Scene::onDataSynchronized(const net::BackgroundSyncClient::Answer&) {
    if (dayOfActivities_ != today()) askForActivities();
    creditedOrders_.tell();
}

// --- List of activities

void Scene::askForActivities() {
    dayOfActivities_ = today();
    using net::remote_api::contract::game::activity::ActivityRefresh;
    const auto show = [this](const ActivityRefresh& answer) {
        ActivityDataManager::instance().set(answer.result());
        showActivities();
        refreshOpenPanels();
        showFocus();
    };
    panel::callServer<ActivityRefresh>(this, "REFRESH_ACTIVITIES", show, {.cancelled = [this] { goBack(); }});
}

/// Shows the activities that this client supports, in the order in which the server returned them.
void Scene::showActivities() {
    const auto data = ActivityDataManager::instance().data();
    LOG_INFO("Successed with %u activities", unsigned(data->activity_ids_size()));
    std::vector<ActivityState> shown;
    for (const std::uint32_t id : data->activity_ids()) {
        LOG_INFO("Activity %u", id);
        const Activity* const activity = activityForId(id);
        if (activity && global_data::AppSetting::activitySupported(id))
            shown.push_back({id, activity->nameKey, !isActivityEnabled(id), notificationNumberForActivity(id)});
    }
    mainUi_->table().show(shown);
}

void Scene::showFocus() {
    if (focus_ == 0) return;
    if (focusOnly_) {
        if (mainUi_->focusActivity(focus_)) focus_ = 0;
        return;
    }
    engine::Node* const panel = panelFor(focus_);
    auto* const left = panel && !panel->parent() ? dynamic_cast<Refreshable*>(panel) : nullptr;
    if (left) left->comeBack();
    openPanel(focus_);
}

// --- Panels

void Scene::onItemClicked(const ActivityTableItem& item) {
    // The activity may have been unlocked since its tile was drawn, because the player can gain levels in the hub.
    if (isActivityEnabled(item.activityId())) return openPanel(item.activityId());
    const auto* const activity = activityForId(item.activityId());
    if (activity) showNotification(asset_mgr::FeatureManager::instance()->warningForFeature(activity->feature));
}

engine::Node* Scene::panelFor(std::uint32_t activityId) {
    Owned<engine::Node>& panel = panels_[activityId];
    if (!panel)
        panel = uniqued_from_object(
            createActivityPanel(activityId, [this, activityId](int) { onPanelClosed(activityId); }));
    return panel.get();
}

void Scene::openPanel(std::uint32_t activityId) {
    engine::Node* const panel = panelFor(activityId);
    if (!panel)
        onPanelClosed(activityId);
    else if (!panel->parent())
        addChild(panel);
}

engine::Node* Scene::createActivityPanel(std::uint32_t activityId, std::function<void(int reason)> closed) {
    const Activity* const activity = activityForId(activityId);
    if (!activity) {
        LOG_INFO("Unhandled activity id: %d", int(activityId));
        return nullptr;
    }
    LOG_INFO("Create activity panel:%d", int(activityId));
    return activity->createPanel(closed);
}

void Scene::onPanelClosed(std::uint32_t activityId) {
    if (activityId == focus_) {
        focus_ = 0;
        // If the player returned to the ferry from a fight for another player's chest, that fight may have changed the
        // state of the activities.
        if (activityId == kStyxFerry) askForActivities();
    }
    for (ActivityTableItem* const item : mainUi_->table().items())
        item->setNotificationNumber(notificationNumberForActivity(item->activityId()));
}

void Scene::refreshOpenPanels() {
    for (const auto& [id, panel] : panels_)
        if (auto* const open = panel && panel->isRunning() ? dynamic_cast<Refreshable*>(panel.get()) : nullptr)
            open->refresh();
}

// --- Tutorial

bool SceneWithTutorial::init() {
    if (!Scene::init()) return false;
    Guide::of(this).show<panel::tutorial::TutorialUi_step30>([this]() -> std::vector<engine::Node*> {
        engine::Node* const tile = mainUi_->table().itemOf(kLevelGifts);
        return tile ? std::vector{tile} : std::vector<engine::Node*>();
    });
    return true;
}

void SceneWithTutorial::onItemClicked(const ActivityTableItem& item) {
    Guide::of(this).end();
    Scene::onItemClicked(item);
}

engine::Node* SceneWithTutorial::createActivityPanel(std::uint32_t activityId, std::function<void(int reason)> closed) {
    if (activityId != kLevelGifts || isTaught_) return Scene::createActivityPanel(activityId, std::move(closed));
    auto* const panel = createNode<level_gift::LevelGiftPanelWithTutorial>();
    if (panel) panel->closedCallback = std::move(closed);
    return panel;
}

/// Deletes the tutorial version of the level gift panel after it has closed for the first time. The next tap on the
/// activity's tile creates the normal panel.
void SceneWithTutorial::onPanelClosed(std::uint32_t activityId) {
    Scene::onPanelClosed(activityId);
    if (activityId == kLevelGifts && !std::exchange(isTaught_, true)) forgetPanel(activityId);
}

}  // namespace qorv::scene::activity

namespace qorv::routes {

using scene::loading::goTo;

void toActivities() { goTo<scene::activity::Scene>(); }
void toActivity(std::uint32_t activityId) { goTo<scene::activity::Scene>(activityId, true); }
void toActivityPanel(std::uint32_t activityId) { goTo<scene::activity::Scene>(activityId, false); }
void toActivitiesGuided() { goTo<scene::activity::SceneWithTutorial>(); }

}  // namespace qorv::routes
