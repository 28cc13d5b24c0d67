// Fixture that shows popups in a scene. Tests can change the player's data on the server and in the client.
#pragma once
#include "interface/Screen.h"
#include "support/Text.h"
#include "user_data/PlayerData.h"

class Popups : public Interface {
protected:
    /// Changes the player's data on the server and loads it into the client.
    static void changePlayer(const std::function<void(sandbox::Player&)>& function) {
        support::server().updateTestPlayer([&](sandbox::PlayerState& state) {
            function(*state.mutable_player());
            qorv::user_data::PlayerData::instance().setPlayer(state.player());
        });
    }

    /// Opens a popup and waits until it is fully visible. When the popup closes, `closeReason` is set to the reason.
    template <class Panel>
    void openPopup(const engine::Ref<Panel>& panel) {
        startOpeningPopup(panel);
        play(0.6);
    }
    /// Opens a popup like `openPopup()`, but doesn't wait for its opening animation.
    template <class Panel>
    void startOpeningPopup(const engine::Ref<Panel>& panel) {
        closeReason = -1;
        panel->closedCallback = [this](int reason) { closeReason = reason; };
        screen->addChild(panel.get());
    }
    /// Advances the game by `seconds` without waiting for responses. Use this function while the server holds a
    /// response.
    static void playWithoutWaiting(double seconds) {
        for (double time = 0; time < seconds; time += 1.0 / 30) engine::Director::instance().step(1.0 / 30);
    }
    int closeReason = -1;
};
