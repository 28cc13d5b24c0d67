// A popup over a scene, for the player that the servers know.
#pragma once
#include "interface/Screen.h"
#include "support/Text.h"
#include "user_data/PlayerData.h"

class Popups : public Interface {
protected:
    /// The player, here and there.
    static void change(const std::function<void(sandbox::Player&)>& function) {
        support::server().changePlayer([&](sandbox::PlayerState& state) {
            function(*state.mutable_player());
            qorv::user_data::PlayerData::instance().setPlayer(state.player());
        });
    }

    /// Its reason will stand in `closed`.
    template <class Panel>
    void show(const engine::Ref<Panel>& panel) {
        add(panel);
        play(0.6);
    }
    /// The same without any time passing.
    template <class Panel>
    void add(const engine::Ref<Panel>& panel) {
        closed = -1;
        panel->closedCallback = [this](int reason) { closed = reason; };
        screen->addChild(panel.get());
    }
    /// Game time alone: for while a call is held.
    static void pass(double seconds) {
        for (double time = 0; time < seconds; time += 1.0 / 30) engine::Director::instance().step(1.0 / 30);
    }
    int closed = -1;
};
