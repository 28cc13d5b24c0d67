// Tests the field numbers of responses by parsing responses that are encoded without the generated classes. The client
// and the sandbox use the same schemas, so no other test would notice a wrong field number. The cases are messages with
// unusual field numbers.
#include <google/protobuf/descriptor.h>
#include <google/protobuf/message.h>
#include <gtest/gtest.h>

#include <memory>

#include "Contract/System/Passport/BindUserOutput.pb.h"
#include "protobuf/Messages.h"

namespace {

// Builds protobuf's wire format by hand, parses it with the client's `parse()` and compares the
// result with expected text. `varint()` encodes numbers, and the `field()` overloads put a tag
// before a number or before a block of bytes, so nested calls produce nested messages. The strings
// below are assembled from one another into whole responses. The main test finds each message
// class by name at run time, while the lite message is checked through its generated accessors.
std::string varint(unsigned value) {
    std::string bytes;
    // Writes seven bits per byte, lowest first, and sets the top bit while more bytes follow. For
    // 300, the first byte is 300 | 128 cut to eight bits, which is 172, and the last is 300 >> 7 =
    // 2. Zero skips the loop and still gives one byte.
    for (; value > 127; value >>= 7) bytes += char(value | 128);
    return bytes + char(value);
}

/// Encodes one field of a message: a number, a string or a nested message.
std::string field(unsigned number, unsigned value) { return varint(number << 3) + varint(value); }
// Strings and nested messages share wire type 2: tag, length in bytes, content. `field(1, "u1")`
// gives the bytes 10, 2, 'u', '1'. A literal 0 selects the other overload, because converting it
// to a number ranks above building a string.
std::string field(unsigned number, const std::string& content) {
    return varint(number << 3 | 2) + varint(unsigned(content.size())) + content;
}

// The zero and the empty strings are written out on purpose, since the expected text lists them as
// present. These strings are initialized from top to bottom, so each must stay below the ones it
// uses and above `kResponses`.
const std::string kSuccess = field(1, field(1, 0) + field(2, "") + field(3, ""));
const std::string kDate = field(1, 2014) + field(2, 12) + field(3, 31) + field(4, 23) + field(5, 59) + field(6, 58);
const std::string kToken = field(1, "secret") + field(2, kDate) + field(3, kDate);
const std::string kServer = field(1, field(1, 7) + field(2, "Styx") + field(3, "http://styx/"));

// Must describe the same date as `kDate`.
constexpr auto kDateText = "{ year: 2014 month: 12 day: 31 hour: 23 minute: 59 second: 58 }";

// `messageType` omits the package prefix that the test adds. `expectedText` must list fields by
// ascending number, because protobuf prints them in that order.
struct EncodedResponse {
    const char* messageType;
    std::string bytes;
    std::string expectedText;  ///< without `contact`; "DATE" stands for `kDateText`
};

const EncodedResponse kResponses[] = {
    {"system.passport.LoginOutput", kSuccess + field(2, field(2, kToken) + field(3, kServer)),
     "data { token { token: \"secret\" create_time DATE expire_time DATE } "
     "all_servers { servers { unique_id: 7 name: \"Styx\" address: \"http://styx/\" } } }"},
    {"system.passport.RetrieveOutput", kSuccess + field(2, field(3, kToken) + field(2, kServer)),
     "data { all_servers { servers { unique_id: 7 name: \"Styx\" address: \"http://styx/\" } } "
     "token { token: \"secret\" create_time DATE expire_time DATE } }"},

    // In this message, `result` has a lower field number than `events`, unlike in most other messages.
    {"game.user_data.EquipmentUpgradeOutput",
     kSuccess + field(2, field(1, 4) + field(2, 5) + field(3, field(1, 3) + field(3, 100) + field(4, 300))) +
         field(3, field(1, field(1, 16) + field(20, 20005))) + field(4, field(1, 60) + field(2, 900) + field(3, 0)),
     "result { level_from: 4 level_to: 5 modifier_changes { type: ATTACK from: 100 to: 300 } } "
     "events { events { event: PLAYER_LEVEL_UP next_charpter_id: 20005 } } "
     "forge { cooldown_seconds: 60 forge_seconds: 900 is_overheating: false }"},

    {"game.activity.GoldenAppleOutput",
     kSuccess + field(2, field(1, field(1, 7) + field(17, field(1, 11) + field(11, field(1, 3) + field(2, 17002) +
                                                                                       field(3, 88))))),
     "events { events { event: DIFF_DATA diff { type: PLAYER_STORAGE_MISC "
     "misc { method: REPLACE misc_class_id: 17002 quantity: 88 } } } }"},

    {"game.battle_data.FormationInspectOutput",
     kSuccess +
         field(3, field(1, field(1, field(1, 5)) + field(2, field(1, 0) + field(1, 9)) + field(5, field(1, 20001)))),
     "data { player { status { player_id: 5 } formation { queue: 0 queue: 9 } campaign { campaign_class_id: 20001 } } "
     "}"},

    {"game.activity.StyxEnterOutput",
     kSuccess +
         field(2, field(1, 1) + field(2, kDate) + field(3, 2) + field(4, kDate) + field(5, kDate) + field(6, kDate) +
                      field(7, 1) + field(8, 3) + field(10, 10) + field(11, 11) + field(12, 12) + field(13, 13) +
                      field(21, 1) + field(23, 1) + field(24, 24) + field(25, 0) + field(26, 26) + field(31, 31)),
     "data { is_in_valid_period: true next_time DATE ferry_status: FERRYING remaining_time DATE activity_left_time "
     "DATE "
     "ferry_close_left_time DATE left_ferry_times: 1 total_ferry_times: 3 next_seconds: 10 remaining_seconds: 11 "
     "activity_left_seconds: 12 ferry_close_left_seconds: 13 box_type: GOLDEN can_speed_up: true speed_up_price: 24 "
     "can_reach_target_directly: false reach_target_directly_price: 26 remaining_free_box_count: 31 }"},
};

TEST(ResponseParsing, ParsesFieldsByNumber) {
    using namespace google::protobuf;
    for (const EncodedResponse& response : kResponses) {
        SCOPED_TRACE(response.messageType);
        const auto* type = DescriptorPool::generated_pool()->FindMessageTypeByName("qorv.pb.contract." +
                                                                                   std::string(response.messageType));
        // The lookup returns null for an unknown name, and the next line would then use a null
        // type.
        ASSERT_TRUE(type);
        // The factory owns the prototype, but the caller owns what `New()` returns.
        const std::unique_ptr<Message> message(MessageFactory::generated_factory()->GetPrototype(type)->New());
        EXPECT_TRUE(qorv::pb::parse(response.bytes, *message));

        std::string expectedText = "contact { code: 0 comment: \"\" text: \"\" } " + response.expectedText;
        // Replaces the 4 letters of each DATE and keeps the space after it, so a DATE at the very
        // end of a text would not be found. The check of the preceding character spares longer
        // words such as UPDATE. Reading `i - 1` is valid because the text starts with "contact".
        for (auto i = expectedText.find("DATE "); i != expectedText.npos; i = expectedText.find("DATE ", i + 1)) {
            const bool isWholeWord = expectedText[i - 1] == ' ';
            if (isWholeWord) expectedText.replace(i, 4, kDateText);
        }
        // A field parsed under a wrong number would be absent from this text or appear under
        // another name.
        EXPECT_EQ(message->ShortDebugString(), expectedText);
    }
}

/// This message uses protobuf's lite runtime, which can't convert messages to text. So this test checks single fields.
TEST(ResponseParsing, ParsesBindUserResponse) {
    qorv::pb::contract::system::passport::BindUserOutput output;
    const std::string account = field(1, "u1") + field(5, "name") + field(10, "123") + field(12, 1);
    ASSERT_TRUE(qorv::pb::parse(kSuccess + field(2, field(1, account) + field(2, kToken)), output));
    EXPECT_EQ(output.data().account().user_name(), "name");
    EXPECT_EQ(output.data().account().mobile(), "123");
    EXPECT_TRUE(output.data().account().is_bound());
    EXPECT_EQ(output.data().token().expire_time().second(), 58u);

    // This token has field 1 but neither date, and the missing fields must make `parse()` fail
    // although they are nested two levels deep.
    EXPECT_FALSE(qorv::pb::parse(kSuccess + field(2, field(2, field(1, "a token without its dates"))), output));
}

}  // namespace
