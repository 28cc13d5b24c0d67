// The schemas against bytes written by hand, and messages that do not hold what they must.
#include <gmock/gmock.h>
#include <google/protobuf/descriptor.h>

#include <filesystem>

#include "Entity/Game/MessageData/Message.pb.h"
#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "Entity/System/Package/ClientUpdateInfo.pb.h"
#include "protobuf/Messages.h"

using namespace qorv::pb;
using namespace std::string_literals;

namespace {

TEST(Messages, ReadWhatTheServersWrite) {
    entity::game::user_data::GlobalAnnouncement news;
    ASSERT_TRUE(parse("\x08\x07\x10\x03\x1a\x06\x0a\x01k\x12\x01v\x20\x01"s, news));
    EXPECT_EQ(news.news_id(), 7u);
    EXPECT_EQ(news.news_params(0).value(), "v");
    EXPECT_TRUE(news.is_repeat());

    entity::system::package::ClientUpdateInfo update;
    ASSERT_TRUE(parse("\x08\x03\x2a\x0e\x0a\x01s\x12\x05\x0a\x01z\x10\x09\x18\x00\x20\x00"s, update));
    EXPECT_EQ(update.result(), entity::system::package::ClientUpdateInfo::ContentUpdateAvailable);
    EXPECT_EQ(update.content_update_info().content_version().serial_no(), 9u);
}

TEST(Messages, AreRefusedWhenSomethingIsMissingDeepInside) {
    entity::game::user_data::GlobalAnnouncement news;
    EXPECT_FALSE(parse("\x08\x07\x10\x03\x1a\x03\x0a\x01k\x20\x01"s, news)) << "a parameter without its value";
    EXPECT_FALSE(parse("\x08"s, news)) << "cut short";
    EXPECT_FALSE(parse(""s, news));

    news.Clear();
    news.set_news_id(7);  // what is required is missing, and it can be written all the same
    EXPECT_EQ(serialize(news), "\x08\x07"s);
}

TEST(Messages, KeepUnknownNumbersOfAnEnumAside) {
    entity::system::package::ClientUpdateInfo update;
    EXPECT_FALSE(parse("\x08\x63"s, update)) << "the required result is none that we know";
    ASSERT_TRUE(parse("\x08\x01\x10\x63"s, update));
    EXPECT_FALSE(update.has_method());
    EXPECT_EQ(update.method(), entity::system::package::ClientUpdateInfo::Optional);
}

TEST(Messages, HaveTheirDefaults) {
    EXPECT_TRUE(entity::game::message_data::Message().unread());
}

/// Every schema file ends up in the library, also those that no code of ours includes.
TEST(Messages, AreAllInTheLibrary) {
    const auto& pool = *google::protobuf::DescriptorPool::generated_pool();
    int files = 0;
    std::vector<std::string> missing;
    const std::filesystem::path root = SCHEMA_FOLDER;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root)) {
        if (entry.path().extension() != ".proto") continue;
        ++files;
        const std::string name = entry.path().lexically_relative(root).generic_string();
        if (!pool.FindFileByName(name)) missing.push_back(name);
    }
    EXPECT_EQ(files, 395);
    EXPECT_THAT(missing, testing::UnorderedElementsAre(testing::HasSubstr("BindUserInput"), testing::HasSubstr("BindUserOutput"),
                                                       testing::HasSubstr("BindUserData")))
        << "these three use the small runtime, which has no descriptions";
}

}  // namespace
