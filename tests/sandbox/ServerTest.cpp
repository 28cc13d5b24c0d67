// The sandbox by itself: what the client's tests rely on.
#include <google/protobuf/message_lite.h>
#include <gtest/gtest.h>

#include "sandbox/Operations.h"
#include "sandbox/Signature.h"

namespace {

using namespace sandbox;

// A success that does not parse would look like a fault of the client.
TEST(Operations, CompleteEveryAnswer) {
    for (const char* path : {"UserData/HeroDrawNew", "game/Enter", "ConditionalCampaign/Info", "Passport/BindUser"}) {
        const Operation* operation = findOperation(path);
        ASSERT_TRUE(operation) << path;
        const auto output = operation->makeOutput();
        EXPECT_FALSE(output->IsInitialized()) << path;
        complete(*output);
        EXPECT_TRUE(output->IsInitialized()) << path;
    }
    EXPECT_FALSE(findOperation("game/enter"));
}

TEST(Signature, RefusesWhatIsNone) {
    EXPECT_FALSE(isSignatureValid("game/Enter", ""));
    EXPECT_FALSE(isSignatureValid("game/Enter",
                                  "\n\x03"
                                  "abc"));
}

}  // namespace
