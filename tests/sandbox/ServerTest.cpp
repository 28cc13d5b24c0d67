// Tests the functions of the sandbox server that the client's tests depend on.
#include <google/protobuf/message_lite.h>
#include <gtest/gtest.h>

#include "Contract/Game/Friendship/FriendFindInput.pb.h"
#include "Contract/Game/Friendship/FriendFindOutput.pb.h"
#include "sandbox/Operations.h"
#include "sandbox/Signature.h"
#include "sandbox/World.h"

namespace {

using namespace sandbox;

// The client can't parse a response without its required fields. If the sandbox omitted them, this would look like a
// bug in the client.
TEST(ServerOperations, FillsRequiredFieldsOfResponses) {
    for (const char* path : {"UserData/HeroDrawNew", "game/Enter", "ConditionalCampaign/Info", "Passport/BindUser"}) {
        const Operation* operation = findOperation(path);
        ASSERT_TRUE(operation) << path;
        const auto output = operation->createOutput();
        EXPECT_FALSE(output->IsInitialized()) << path;
        fillRequiredFields(*output);
        EXPECT_TRUE(output->IsInitialized()) << path;
    }
    EXPECT_FALSE(findOperation("game/enter"));
}

// If a handler doesn't match an operation, the process must end with an error message at startup. Otherwise, the client
// would only report that it can't reach the servers.
TEST(ServerOperations, InvalidHandlerEndsProcessWithError) {
    using namespace qorv::pb::contract::game::friendship;
    World world([](unsigned) { return ""; }, "en");
    const auto handle = [&](const char* path) {
        world.registerHandler<FriendFindInput, FriendFindOutput>(path, [](auto&, auto&, auto&) {});
    };
    handle("Friendship/Find");
    EXPECT_EXIT(handle("Friendship/Search"), testing::ExitedWithCode(1), "Operations.cpp.*\"Friendship/Search\"");
    EXPECT_EXIT(handle("Friendship/Remove"), testing::ExitedWithCode(1), "FriendFindInput")
        << "this operation has different message types";
    EXPECT_EXIT((Operation{"Friendship/Search", "game.friendship.FriendSearch"}.createInput()),
                testing::ExitedWithCode(1), "FriendSearchInput")
        << "no schema defines these messages";
}

TEST(ServerSignature, RejectsMissingOrInvalidSignature) {
    EXPECT_FALSE(isSignatureValid("game/Enter", ""));
    EXPECT_FALSE(isSignatureValid("game/Enter",
                                  "\n\x03"
                                  "abc"));
}

}  // namespace
