// Tests the functions `parse` and `serialize`, which work with every type of message.
#include "protobuf/Messages.h"

#include <gmock/gmock.h>
#include <google/protobuf/descriptor.h>

#include <filesystem>

#include "Entity/Common/ContactMessage.pb.h"
#include "Entity/Game/MessageData/Message.pb.h"
#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "Entity/System/Package/ClientUpdateInfo.pb.h"

using namespace qorv::pb;
using namespace std::string_literals;

namespace {

TEST(Messages, RejectsMissingNestedFields) {
    testing::internal::CaptureStderr();
    entity::game::user_data::GlobalAnnouncement news;
    EXPECT_TRUE(parse("\x08\x07\x10\x03\x1a\x06\x0a\x01k\x12\x01v\x20\x01"s, news));
    EXPECT_FALSE(parse("\x08\x07\x10\x03\x1a\x03\x0a\x01k\x20\x01"s, news)) << "a parameter lacks its required value";
    EXPECT_FALSE(parse("\x08"s, news)) << "the message is truncated";
    EXPECT_FALSE(parse(""s, news));

    news.Clear();
    news.set_news_id(7);  // required fields are missing, but the message can still be serialized
    EXPECT_EQ(serialize(news), "\x08\x07"s);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

/// A name that was cut off in the middle of a character must not make the whole response unreadable, and must not fill
/// the log with warnings.
TEST(Messages, AcceptsInvalidUtf8WithoutWarnings) {
    const std::string bytes = "\x08\x01\x12\x02\xe5\x90\x1a\x00"s;
    testing::internal::CaptureStderr();
    entity::common::ContactMessage contact;
    ASSERT_TRUE(parse(bytes, contact));
    EXPECT_EQ(contact.comment(), "\xe5\x90");
    EXPECT_EQ(serialize(contact), bytes);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

TEST(Messages, UnknownEnumValuesCountAsMissing) {
    entity::system::package::ClientUpdateInfo update;
    EXPECT_FALSE(parse("\x08\x63"s, update)) << "the value of a required field is unknown";
    ASSERT_TRUE(parse("\x08\x01\x10\x63"s, update));
    EXPECT_FALSE(update.has_method());
    EXPECT_EQ(update.method(), entity::system::package::ClientUpdateInfo::Optional);
}

TEST(Messages, MailIsUnreadByDefault) { EXPECT_TRUE(entity::game::message_data::Message().unread()); }

/// The library must contain every schema file, even if no source file includes it.
TEST(Messages, LibraryContainsEverySchema) {
    const auto& pool = *google::protobuf::DescriptorPool::generated_pool();
    std::vector<std::string> missing;
    const std::filesystem::path root = SCHEMA_FOLDER;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root)) {
        if (entry.path().extension() != ".proto") continue;
        const std::string name = entry.path().lexically_relative(root).generic_string();
        if (!pool.FindFileByName(name)) missing.push_back(name);
    }
    EXPECT_THAT(missing,
                testing::UnorderedElementsAre(testing::HasSubstr("BindUserInput"), testing::HasSubstr("BindUserOutput"),
                                              testing::HasSubstr("BindUserData")))
        << "these three use the lite runtime, which has no descriptors";
}

}  // namespace
