// Fixture with the data of a sandbox server and one player. Tests call the server's request handlers directly, without
// a network.
#pragma once
#include <gmock/gmock.h>

#include "sandbox/Operations.h"
#include "sandbox/World.h"
#include "support/Text.h"

/// Handles a request given in protobuf's text format and returns the response.
inline std::unique_ptr<google::protobuf::Message> sendRequest(sandbox::CallContext context, const std::string& path,
                                                              const std::string& inputText) {
    using google::protobuf::Message;
    const sandbox::Operation& operation = *sandbox::findOperation(path);
    const auto input = operation.createInput();
    support::parseText(inputText, static_cast<Message&>(*input));
    auto output = operation.createOutput();
    context.world.handleRequest(path, context, *input, *output);
    sandbox::fillRequiredFields(*output);
    return std::unique_ptr<Message>(static_cast<Message*>(output.release()));
}

class InWorld : public testing::Test {
protected:
    explicit InWorld(unsigned heroClassId = 1001) {
        world.now = [this] { return now; };
        world.rollPercent = [] { return 100.0f; };  // highest roll, so that every action that depends on chance fails
        account = &world.addAccount("", "");
        state = &world.addPlayer(*account, 1, heroClassId, "Ajax");
    }
    template <class Output, class Input>
    Output call(const std::string& path, const Input& input) {
        sandbox::CallContext context{world, 1, account, state, state ? state->mutable_player() : nullptr};
        Output output;
        world.handleRequest(path, context, input, output);
        sandbox::fillRequiredFields(output);
        return output;
    }

    /// Unix time of the server. The initial day is a Tuesday or Wednesday, depending on the time zone. Weeks begin on
    /// Mondays, so tests can advance the time by four days without starting a new week.
    std::int64_t now = 1'700'000'000;
    sandbox::World world{[](unsigned) { return ""; }, "en"};
    sandbox::Account* account;
    sandbox::PlayerState* state;  // null for an account without a player
};
