// Fixture for tests that open a single panel from the activity hub, the menu of limited-time events.
#pragma once
#include "engine/Clock.h"
#include "engine/Storage.h"
#include "panels/Popups.h"
#include "sandbox/Inventory.h"
#include "scene/activity/ActivityDataManager.h"

/// Empty scene that stands in for the activity hub. It uses the hub's ID, so that the list of received rewards returns
/// to this scene. With the default ID, which is the town's, the list would open a new town scene instead.
class EmptyHub : public Screen {
public:
    EmptyHub() { ident_ = Ident::kActivity; }
};

class ActivityPanels : public Popups {
protected:
    using Activities = qorv::scene::activity::ActivityDataManager;

    ActivityPanels() {
        changePlayer([](sandbox::Player&) {});
        screen = qorv::createNode<EmptyHub>();
        engine::Director::instance().replace(screen.get());
        play(0.1);
    }

    /// Sets the client's activity data, as if the server had sent it. `text` is in protobuf text format.
    static void setActivities(const std::string& text) {
        Activities::instance().set(
            support::parseText<qorv::pb::entity::game::activity::ActivityRefreshOutputData>(text));
    }
    static void setItems(std::initializer_list<std::pair<unsigned, unsigned>> items) {
        changePlayer([&](sandbox::Player& player) {
            for (const auto& [itemClassId, count] : items) {
                EXPECT_TRUE(sandbox::removeItems(player, itemClassId, sandbox::countItems(player, itemClassId)));
                if (count != 0) sandbox::giveItems(player, itemClassId, count);
            }
        });
    }
    static unsigned itemCount(unsigned itemClassId) {
        return qorv::user_data::PlayerData::instance().itemQuantityForClassId(itemClassId);
    }

    /// Opens a panel, as the hub does when the player taps its tile.
    template <class Panel, class... Args>
    engine::Ref<Panel> openPanel(Args... args) {
        const engine::Ref<Panel> panel = qorv::createNode<Panel>(args...);
        EXPECT_TRUE(panel);
        openPopup(panel);
        return panel;
    }
    /// Taps a point given in the coordinates of `node`. The point can be outside the node.
    static void tapRelativeTo(engine::Node* node, engine::Point position) { tap(node->toWorldSpace(position)); }
};
