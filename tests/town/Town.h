// Fixture that opens the town for a player at a given level.
#pragma once
#include "interface/Screen.h"
#include "mission/MissionFlow.h"
#include "scene/town/TownScene.h"
#include "user_data/PlayerData.h"

class InTown : public Interface {
protected:
    using ViewOption = qorv::scene::town::ViewOption;

    /// Changes the test player's state on the server and copies the player's data to `player`.
    void updatePlayerState(const std::function<void(sandbox::PlayerState&)>& update) {
        support::server().updateTestPlayer([&](sandbox::PlayerState& state) {
            update(state);
            player = state.player();
        });
    }
    void enterTown(unsigned level = 30, ViewOption option = ViewOption::kPlain) {
        updatePlayerState([&](auto& state) { state.mutable_player()->mutable_status()->set_level(level); });
        qorv::user_data::PlayerData::instance().setPlayer(player);
        screen = nullptr;
        engine::Director::instance().replace(qorv::createNode<qorv::scene::town::Scene>(option));
        play(0.5);
    }
    /// Returns whether the town is still open after the last tap.
    static bool staysInTown() {
        play(0.3);
        return scene<qorv::scene::town::Scene>() != nullptr;
    }
    static void queueMission(const std::shared_ptr<qorv::mission::Entry>& entry) {
        qorv::mission::MissionFlow::instance().put(entry, true);
    }
    sandbox::Player player;
};
