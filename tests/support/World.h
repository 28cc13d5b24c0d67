// A player of the servers' world, who calls it without a network.
#pragma once
#include <gmock/gmock.h>

#include "sandbox/Operations.h"
#include "sandbox/World.h"

class InWorld : public testing::Test {
protected:
    InWorld() {
        world.now = [this] { return now; };
        account = &world.addAccount("", "");
        state = &world.addPlayer(*account, 1, 1001, "Ajax");
    }
    template <class Output, class Input>
    Output call(const std::string& path, const Input& input) {
        sandbox::Session session{world, 1, account, state, state ? state->mutable_player() : nullptr};
        Output output;
        world.run(path, session, input, output);
        sandbox::complete(output);
        return output;
    }

    std::int64_t now = 1'700'000'000;  // on a Tuesday or Wednesday
    sandbox::World world{[](unsigned) { return ""; }, "en"};
    sandbox::Account* account;
    sandbox::PlayerState* state;  // null: who has none yet
};
