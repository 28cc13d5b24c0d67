// Fixture for tests that open the activity hub. By default, the hub shows the sandbox server's activities.
#pragma once
#include "Contract/Game/Activity/ActivityRefreshInput.pb.h"
#include "Contract/Game/Activity/ActivityRefreshOutput.pb.h"
#include "Routes.h"
#include "panels/Popups.h"
#include "sandbox/Inventory.h"
#include "scene/activity/ActivityDataManager.h"
#include "scene/activity/ActivityScene.h"

inline constexpr const char* kRefresh = "Activity/ActivityRefresh";

class InHub : public Popups {
protected:
    using Scene = qorv::scene::activity::Scene;
    using Item = qorv::scene::activity::ActivityTableItem;

    InHub() { setLevel(30); }
    static void setLevel(unsigned level) {
        change([=](sandbox::Player& player) { player.mutable_status()->set_level(level); });
    }
    static void setDiamonds(unsigned count) {
        change([=](sandbox::Player& player) {
            EXPECT_TRUE(sandbox::removeItems(player, qorv::kDiamond, sandbox::countItems(player, qorv::kDiamond)));
            sandbox::giveItems(player, qorv::kDiamond, count);
        });
    }
    static unsigned diamonds() {
        return qorv::user_data::PlayerData::instance().itemQuantityForClassId(qorv::kDiamond);
    }
    /// Sets the server's response to all further requests for the hub's data. `text` is in protobuf text format.
    static void answerRefresh(const std::string& text) {
        using namespace qorv::pb::contract::game::activity;
        support::server().setHandler<ActivityRefreshInput, ActivityRefreshOutput>(
            kRefresh, [text](auto&, const auto&, ActivityRefreshOutput& output) {
                *output.mutable_data() =
                    support::parseText<qorv::pb::entity::game::activity::ActivityRefreshOutputData>(text);
            });
    }
    void enter(const std::function<void()>& way = [] { qorv::routes::toActivities(); }) {
        screen = nullptr;
        const std::size_t asked = support::server().countRequests(kRefresh);
        way();
        ASSERT_TRUE(playUntil([&] { return scene<Scene>() && support::server().countRequests(kRefresh) > asked; }));
        play(1);
    }
    static std::vector<Item*> tiles() { return all<Item>(scene<Scene>()); }
    /// Returns the activity IDs of all tiles that aren't empty.
    static std::vector<unsigned> shownActivities() {
        std::vector<unsigned> shown;
        for (const Item* const tile : tiles())
            if (tile->status() != Item::kEmpty) shown.push_back(tile->activityId());
        return shown;
    }
    template <class Panel>
    static Panel* panel() {
        const auto found = all<Panel>(scene<Scene>());
        return found.empty() ? nullptr : found.front();
    }
};
