// Fixture for tests that open the activity hub, the menu of limited-time events. By default, the hub shows the sandbox
// server's activities.
#pragma once
#include "Contract/Game/Activity/ActivityRefreshInput.pb.h"
#include "Contract/Game/Activity/ActivityRefreshOutput.pb.h"
#include "Routes.h"
#include "panels/Popups.h"
#include "sandbox/Inventory.h"
#include "scene/activity/ActivityDataManager.h"
#include "scene/activity/ActivityScene.h"

inline constexpr const char* kRefreshPath = "Activity/ActivityRefresh";

class InHub : public Popups {
protected:
    using Scene = qorv::scene::activity::Scene;
    using Item = qorv::scene::activity::ActivityTableItem;

    InHub() { setLevel(30); }
    static void setLevel(unsigned level) {
        changePlayer([=](sandbox::Player& player) { player.mutable_status()->set_level(level); });
    }
    static void setDiamonds(unsigned count) {
        changePlayer([=](sandbox::Player& player) {
            EXPECT_TRUE(sandbox::removeItems(player, qorv::kDiamond, sandbox::countItems(player, qorv::kDiamond)));
            sandbox::giveItems(player, qorv::kDiamond, count);
        });
    }
    static unsigned diamonds() {
        return qorv::user_data::PlayerData::instance().itemQuantityForClassId(qorv::kDiamond);
    }
    /// Sets the server's response to all later requests for the hub's data. `text` is in protobuf text format.
    static void setRefreshResponse(const std::string& text) {
        using namespace qorv::pb::contract::game::activity;
        support::server().setHandler<ActivityRefreshInput, ActivityRefreshOutput>(
            kRefreshPath, [text](auto&, const auto&, ActivityRefreshOutput& output) {
                *output.mutable_data() =
                    support::parseText<qorv::pb::entity::game::activity::ActivityRefreshOutputData>(text);
            });
    }
    /// Calls `openHub`, then waits until the hub is open and has loaded its data.
    void enter(const std::function<void()>& openHub = [] { qorv::routes::toActivities(); }) {
        screen = nullptr;
        const std::size_t oldRequestCount = support::server().countRequests(kRefreshPath);
        openHub();
        ASSERT_TRUE(playUntil(
            [&] { return scene<Scene>() && support::server().countRequests(kRefreshPath) > oldRequestCount; }));
        play(1);
    }
    static std::vector<Item*> tiles() { return findNodes<Item>(scene<Scene>()); }
    /// Returns the activity IDs of all non-empty tiles.
    static std::vector<unsigned> displayedActivityIds() {
        std::vector<unsigned> activityIds;
        for (const Item* const tile : tiles())
            if (tile->status() != Item::kEmpty) activityIds.push_back(tile->activityId());
        return activityIds;
    }
    /// Returns the open panel of type `Panel`, or null if there is none.
    template <class Panel>
    static Panel* findPanel() {
        const auto panels = findNodes<Panel>(scene<Scene>());
        return panels.empty() ? nullptr : panels.front();
    }
};
