// A player of the servers' world, who calls it without a network.
#pragma once
#include <gmock/gmock.h>
#include <google/protobuf/text_format.h>

#include "sandbox/Operations.h"
#include "sandbox/World.h"

/// What the world answers to a call that is written as text.
inline std::unique_ptr<google::protobuf::Message> ask(sandbox::Session session, const std::string& path,
                                                      const std::string& text) {
    using google::protobuf::Message;
    const sandbox::Operation& operation = *sandbox::findOperation(path);
    const auto input = operation.makeInput();
    google::protobuf::TextFormat::Parser parser;
    parser.AllowPartialMessage(true);
    EXPECT_TRUE(parser.ParseFromString(text, static_cast<Message*>(input.get()))) << path;
    auto output = operation.makeOutput();
    session.world.run(path, session, *input, *output);
    sandbox::complete(*output);
    return std::unique_ptr<Message>(static_cast<Message*>(output.release()));
}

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
