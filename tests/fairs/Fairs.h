// Fixture for tests that open a single panel from the activity hub.
#pragma once
#include "engine/Clock.h"
#include "engine/Storage.h"
#include "panels/Popups.h"
#include "sandbox/Inventory.h"
#include "scene/activity/ActivityDataManager.h"

/// Empty scene with the activity hub's ID. The client uses this ID to return from a list of received rewards.
class Hub : public Screen {
public:
    Hub() { ident_ = Ident::kActivity; }
};

class Fairs : public Popups {
protected:
    using Activities = qorv::scene::activity::ActivityDataManager;

    Fairs() {
        change([](sandbox::Player&) {});
        screen = qorv::createNode<Hub>();
        engine::Director::instance().replace(screen.get());
        play(0.1);
    }

    /// Sets the client's activity data, as if the server had sent it. `text` is in protobuf text format.
    static void setActivities(const std::string& text) {
        Activities::instance().set(
            support::parseText<qorv::pb::entity::game::activity::ActivityRefreshOutputData>(text));
    }
    static void setItems(std::initializer_list<std::pair<unsigned, unsigned>> items) {
        change([&](sandbox::Player& player) {
            for (const auto& [item, count] : items) {
                EXPECT_TRUE(sandbox::removeItems(player, item, sandbox::countItems(player, item)));
                if (count != 0) sandbox::giveItems(player, item, count);
            }
        });
    }
    static unsigned held(unsigned item) { return qorv::user_data::PlayerData::instance().itemQuantityForClassId(item); }

    /// Opens a panel, as the hub does when the player taps its tile.
    template <class Panel, class... Args>
    engine::Ref<Panel> open(Args... args) {
        const engine::Ref<Panel> panel = qorv::createNode<Panel>(args...);
        EXPECT_TRUE(panel);
        show(panel);
        return panel;
    }
    /// Taps a point given in the coordinates of `node`. The point can be outside the node.
    static void tapRelativeTo(engine::Node* node, engine::Point at) { tap(node->toWorldSpace(at)); }
};
