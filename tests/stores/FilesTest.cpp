// Tests for the files that store mail, news and replays on the device. Each file must belong to the right player, and
// no data may be lost.
#include "Entity/Game/BattleData/Replay.pb.h"
#include "Stores.h"
#include "global_data/AnnouncementStorage.h"
#include "global_data/MessageStorage.h"
#include "global_data/ReplayStorage.h"

using global_data::AnnouncementStorage;
using global_data::MessageStorage;
using global_data::ReplayStorage;
using testing::ElementsAre;

namespace {

// The category is cast without a range check, so that a test can also build mail for a category
// that doesn't exist, such as 4. Other required fields are filled in last, because protobuf
// expects them to be set before a message is serialized.
MessageStorage::Message createMail(std::uint32_t id, int category) {
    MessageStorage::Message message;
    message.set_message_id(id);
    message.set_category(pb::entity::game::message_data::MessageCategory(category));
    sandbox::fillRequiredFields(message);
    return message;
}

class Files : public Stores {
protected:
    // Hands over all mails in one `putMessages` call to the mailbox of the current player. It
    // doesn't save, so a test that needs the file must call `save()` itself.
    static void receiveMails(const std::vector<MessageStorage::Message>& mails) {
        MessageStorage::instance().putMessages({mails.begin(), mails.end()});
    }
    // Creates mails with the IDs 1 to `count` in ascending order and delivers them as one batch,
    // so that the limit per category is applied within a single call.
    static void receiveManyMails(int category, int count) {
        std::vector<MessageStorage::Message> mails;
        for (int id = 1; id <= count; ++id) mails.push_back(createMail(std::uint32_t(id), category));
        receiveMails(mails);
    }
};

// Fills the files of player 1001 on server 1, then logs in as another player on this server, as
// the same player ID on another server, and as the first player again. News and products belong to
// a server, while mail and progress belong to a server and a player. The file names show this:
// `.1.co` has only the server number, `.1-1001.ps` has both.
TEST_F(Files, EachPlayerHasSeparateFiles) {
    storeChargeOptions();
    receiveMails({createMail(7, 1)});
    MessageStorage::instance().save();
    // There is no explicit save for the progress or for the news template below, yet both must
    // still be there after the logins that follow.
    PlayerStorage::instance().setCampaignProgress(2, 5);
    AnnouncementStorage::GlobalAnnouncementTemplate newsTemplate;
    newsTemplate.set_template_id(1);
    newsTemplate.set_template_content("欢迎");
    newsTemplate.set_version_no(4);
    AnnouncementStorage::instance().putTemplate(newsTemplate);

    logIn(1, 1002);  // switch to another player on the same server
    EXPECT_EQ(MessageStorage::instance().lastMessageId(), 0u);
    EXPECT_EQ(PlayerStorage::instance().localStorage_.campaign_progress().last_challenged_level(), 0u);
    EXPECT_EQ(PlayerStorage::instance().localStorage_.player_id(), 1002u);
    // News is shared by all players of a server, so player 1002 still sees version 4. On server 2
    // the version must be 0, although the player ID there is 1001 again.
    EXPECT_EQ(AnnouncementStorage::instance().newestTemplateVersion_, 4u);
    logIn(2, 1001);
    EXPECT_EQ(AnnouncementStorage::instance().newestTemplateVersion_, 0u);
    EXPECT_FALSE(global_data::ChargeOptionStorage::instance().itemForPayId(kDiamonds));
    logIn(kPlayer);
    EXPECT_EQ(MessageStorage::instance().lastMessageId(), 7u);
    EXPECT_EQ(PlayerStorage::instance().localStorage_.campaign_progress().last_challenged_level(), 5u);
    EXPECT_EQ(AnnouncementStorage::instance().templateForId(1).template_content(), "欢迎");
    EXPECT_TRUE(global_data::ChargeOptionStorage::instance().itemForPayId(kDiamonds));

    for (const char* const name : {"1.announcemnets", ".1.co", ".1-1001.msgs", ".1-1001.ps"})
        EXPECT_TRUE(std::filesystem::exists(libraryPath(name))) << name;
    // Only the file is removed. The data in memory stays usable, so the progress is still 5
    // afterwards.
    PlayerStorage::instance().removeStorage();
    EXPECT_FALSE(std::filesystem::exists(libraryPath(".1-1001.ps")));
    EXPECT_EQ(PlayerStorage::instance().localStorage_.campaign_progress().last_challenged_level(), 5u);
}

// Damages the same player file twice. Each time the store must start with an empty queue, accept a
// new order and keep the unreadable content under a backup name. The second backup gets the suffix
// `-2`, because using the same name again would destroy the first one.
TEST_F(Files, DamagedFileIsKeptAsBackup) {
    const auto contentOf = [](const std::string& name) { return engine::Files::instance().read(libraryPath(name)); };
    for (const char* const damage : {"first", "second"}) {
        // Switch the store to another player first, so that the login below has to read the
        // damaged file from disk.
        logIn(9, 9);
        PlayerStorage::instance();
        // The stream is a temporary object, so the file is flushed and closed at the end of this
        // statement, before the login reads it.
        std::ofstream(libraryPath(".1-1001.ps")) << damage;
        logIn(kPlayer);
        PlayerStorage::instance().addOrderForProduct(damage, kDiamonds, "");
        // In the second round the order "first" must be gone, because the damage replaced the file
        // that contained it.
        EXPECT_THAT(queuedOrders(), ElementsAre(damage));
    }
    EXPECT_EQ(contentOf(".1-1001.ps.damaged"), "first");
    EXPECT_EQ(contentOf(".1-1001.ps.damaged-2"), "second");
}

/// Fixture for tests of storage errors. `addEntries(number)` adds an entry with this number to each file, and
/// `expectEntries(number)` checks that these entries exist.
class StorageErrors : public Files {
protected:
    // One number serves as the mail ID, order ID, template ID and template version.
    // `addEntries(7)` thus creates mail 7, order "7" and template 7 with version 7, and a later
    // call with 8 also raises the newest version to 8.
    static void addEntries(std::uint32_t number) {
        storeChargeOptions();
        receiveMails({createMail(number, 1)});
        MessageStorage::instance().save();
        PlayerStorage::instance().addOrderForProduct(std::to_string(number), kDiamonds, "");
        AnnouncementStorage::GlobalAnnouncementTemplate newsTemplate;
        newsTemplate.set_template_id(number);
        newsTemplate.set_template_content("欢迎");
        newsTemplate.set_version_no(number);
        AnnouncementStorage::instance().putTemplate(newsTemplate);
    }
    // Logging in alone isn't enough here: each storage is also accessed once, so that it turns to
    // the files of this player now. Tests rely on this to make the loading happen during an
    // outage, or before one starts.
    static void logInAndLoadFiles(const global_data::Login& login) {
        logIn(login);
        MessageStorage::instance();
        PlayerStorage::instance();
        AnnouncementStorage::instance();
        global_data::ChargeOptionStorage::instance();
    }
    // Checks for the presence of the entries and not for exact lists, because a test may have
    // added entries with other numbers too. A missing mail has the index -1, hence the comparison
    // with 0.
    static void expectEntries(std::uint32_t number) {
        EXPECT_GE(MessageStorage::instance().indexForMessageId(number, 1), 0);
        EXPECT_THAT(queuedOrders(), testing::Contains(std::to_string(number)));
        EXPECT_EQ(AnnouncementStorage::instance().templateForId(number).template_content(), "欢迎");
        EXPECT_TRUE(global_data::ChargeOptionStorage::instance().itemForPayId(kDiamonds));
    }
};

// Nothing can be written while the entries are added, so they exist only in memory. They must
// survive the switch to another player and back, and reach the disk once storage works again.
TEST_F(StorageErrors, UnsavedDataIsKeptAndWrittenLater) {
    {
        // The outage lasts as long as this object, so the end of the block makes storage work
        // again.
        const StorageOutage storageOutage;
        logInAndLoadFiles(kPlayer);
        addEntries(7);
        logInAndLoadFiles(kOtherPlayer);
        // Data that waits to be written must stay with its owner and not show up for the next
        // player.
        EXPECT_THAT(queuedOrders(), testing::IsEmpty());
        logInAndLoadFiles(kPlayer);
        expectEntries(7);
        // Leave the block as the other player. The later write must then also cover files of a
        // player who is no longer logged in.
        logInAndLoadFiles(kOtherPlayer);
    }
    // Request the queued orders, as the next data sync does. This also writes the data that couldn't be saved before.
    queuedOrders();
    for (const char* const name : {"1.announcemnets", ".1.co", ".1-1001.msgs", ".1-1001.ps"})
        EXPECT_TRUE(std::filesystem::exists(libraryPath(name))) << name;
    logInAndLoadFiles(kPlayer);
    expectEntries(7);
}

// Entry 7 is on disk, but can't be read when entry 8 is added. If the stores took the failed read
// for an empty file, their next write would erase entry 7. They must combine both entries once the
// file is readable again.
TEST_F(StorageErrors, TemporaryReadErrorLosesNoData) {
    addEntries(7);
    // Switch away, so that the login during the outage has to load the files again.
    logInAndLoadFiles(kOtherPlayer);
    {
        const StorageOutage storageOutage;
        logInAndLoadFiles(kPlayer);
        addEntries(8);
    }
    AnnouncementStorage& news = AnnouncementStorage::instance();
    EXPECT_EQ(news.newestTemplateVersion_, 8u);
    // The first round checks the stores as they are after the outage. The second one repeats the
    // checks after switching players twice, so the combined data must have been kept and not just
    // shown once.
    for (int start = 0; start < 2; ++start) {
        expectEntries(7);
        EXPECT_THAT(queuedOrders(), testing::UnorderedElementsAre("7", "8"));
        EXPECT_EQ(news.templateForId(8).template_content(), "欢迎");
        EXPECT_EQ(MessageStorage::instance().lastMessageId(), 7u)
            << "mail 8 wasn't saved, so the server must send it again";
        logInAndLoadFiles(kOtherPlayer);
        logInAndLoadFiles(kPlayer);
    }

    // The second part makes only the player file unreadable, while other files keep working.
    logInAndLoadFiles(kOtherPlayer);
    const std::string file = libraryPath(".1-1001.ps");
    std::filesystem::rename(file, file + ".away");
    std::filesystem::create_directory(file);  // a folder in place of the file, so that reading it fails
    logIn(kPlayer);
    // The store must be accessed while the folder is still in place, or it would read the intact
    // file and the error would never occur. The file is put back before the next order is added.
    PlayerStorage& store = PlayerStorage::instance();
    std::filesystem::remove(file);
    std::filesystem::rename(file + ".away", file);
    store.addOrderForProduct("9", kDiamonds, "");
    EXPECT_THAT(queuedOrders(), testing::UnorderedElementsAre("7", "8", "9"));
    // Load the files again, to prove that all three orders were written and not only combined in
    // memory.
    reloadPlayerFiles();
    EXPECT_THAT(queuedOrders(), testing::UnorderedElementsAre("7", "8", "9"));
    // A failed read says nothing about the content, so no file may have been set aside as damaged.
    for (const auto& entry : std::filesystem::directory_iterator(libraryPath("")))
        EXPECT_EQ(entry.path().string().find(".damaged"), std::string::npos) << entry.path();
}

// --- Mail

TEST_F(Files, MailboxIsSavedBeforeFirstResponse) {
    // No mail has arrived yet. Saving the empty mailbox must create the file all the same.
    MessageStorage::instance().save();
    EXPECT_TRUE(std::filesystem::exists(libraryPath(".1-1001.msgs")));
}

// A category holds at most 100 mails, sorted from old to new. Of the mails 1 to 101 the first is
// dropped, so index 0 holds mail 2, index 99 holds mail 101, and index 100 gives no mail.
TEST_F(Files, KeepsNewestHundredMailsPerCategory) {
    auto& mailStorage = MessageStorage::instance();
    receiveManyMails(1, 101);
    EXPECT_EQ(mailStorage.numberOfMessagesForCategory(1), 100);
    EXPECT_EQ(mailStorage.indexForMessageId(1, 1), -1);
    EXPECT_EQ(mailStorage.messageForIndex(0, 1)->message_id(), 2u);
    EXPECT_FALSE(mailStorage.messageForIndex(100, 1));

    // Mail 50 is already stored. As the list starts with mail 2, its index is 48. The new version
    // must replace it there, without changing the count or the order.
    auto updatedMail = createMail(50, 1);
    updatedMail.set_sender_name("宙斯");
    receiveMails({updatedMail, createMail(300, 4)});  // the second mail is ignored: category 4 doesn't exist
    EXPECT_EQ(mailStorage.numberOfMessagesForCategory(1), 100);
    EXPECT_EQ(mailStorage.messageForIndex(48, 1)->sender_name(), "宙斯");
    EXPECT_EQ(mailStorage.numberOfMessagesForCategory(4), 0);
    EXPECT_EQ(mailStorage.countOfUnreadMessagesForCategory(4), 0);
    EXPECT_EQ(mailStorage.lastMessageId(), 300u)
        << "the client must store this ID, or the server keeps resending the mail";

    std::vector<MessageStorage::Message> mails;
    // Each category gets 102 mails with the same IDs as the others, in one mixed batch. The limit
    // applies to each category alone: 303 to 402 remain, so index 99 holds mail 402.
    for (int id = 301; id <= 402; ++id)
        for (const int category : {1, 2, 3}) mails.push_back(createMail(std::uint32_t(id), category));
    receiveMails(mails);
    for (const int category : {1, 2, 3}) {
        EXPECT_EQ(mailStorage.numberOfMessagesForCategory(category), 100);
        // Dropped mails must also leave the unread count, otherwise it would be higher than the
        // number of mails.
        EXPECT_EQ(mailStorage.countOfUnreadMessagesForCategory(category), 100);
        EXPECT_EQ(mailStorage.messageForIndex(99, category)->message_id(), 402u);
    }
}

TEST_F(Files, ReadingMailUpdatesUnreadCountOnce) {
    auto& mailStorage = MessageStorage::instance();
    // Start with a value other than 0, so that the reset by the arriving mails can be seen.
    mailStorage.newMessageCount_ = 3;
    receiveMails({createMail(1, 2), createMail(2, 2)});
    EXPECT_EQ(mailStorage.newMessageCount_, 0u);
    std::vector<std::pair<int, int>> reportedCounts;
    mailStorage.unreadCountChanged_ = [&](int category, int unread) { reportedCounts.emplace_back(category, unread); };
    // The second call gets a mail that is already read. It must neither lower the count again nor
    // report a change, so only the step from 2 to 1 is reported.
    for (int i = 0; i < 2; ++i) mailStorage.setMessageRead(mailStorage.messageForIndex(0, 2));
    EXPECT_THAT(reportedCounts, ElementsAre(std::pair(2, 1)));
    mailStorage.save();
    reloadPlayerFiles();
    EXPECT_EQ(MessageStorage::instance().countOfUnreadMessagesForCategory(2), 1);
    // The callback holds a reference to a local vector. It must be removed before the test ends,
    // because a later change of the count would use a vector that no longer exists.
    mailStorage.unreadCountChanged_ = nullptr;
}

TEST_F(Files, FillsMailTemplateWithParameters) {
    pb::entity::game::message_data::Message_All templates;
    auto& entry = *templates.add_message_class_list();
    entry.set_message_class_id(5);
    entry.set_message_template("{who} 送给 {who2}: {what}");
    write("package/zh/information/item/message_templates.bin", templates.SerializeAsString());
    auto message = createMail(1, 1);
    message.set_message_class_id(5);
    // Month, day, hour and minute have one digit each, to check that the date is padded with
    // zeros.
    message.mutable_date()->set_year(2026);
    message.mutable_date()->set_month(3);
    message.mutable_date()->set_day(4);
    message.mutable_date()->set_hour(5);
    message.mutable_date()->set_minute(6);
    message.clear_parameters();
    // Two of these parameters are traps. An empty key matches at every position, so it must be
    // skipped. The value of `{what}` contains its own key, so inserted text must not be searched
    // again, or the replacement would never end.
    for (const auto& [key, value] :
         {std::pair("{who}", "宙斯"), {"", "nowhere"}, {"{what}", "{what} {what}"}, {"{who2}", "赫拉"}}) {
        auto& parameter = *message.add_parameters();
        parameter.set_key(key);
        parameter.set_value(value);
    }
    EXPECT_EQ(MessageStorage::formattedMessage(&message), "宙斯 送给 赫拉: {what} {what}");
    EXPECT_EQ(MessageStorage::formattedSentDate(&message), "2026-03-04 05:06");
}

// --- News

TEST_F(Files, ShowsSingleNewsOnceAndRepeatsOthers) {
    auto& news = AnnouncementStorage::instance();
    // Adds a version of a template. Each call passes a complete entry, so versions can arrive in
    // any order.
    const auto putTemplate = [&](std::uint32_t id, std::uint32_t version, const std::string& text) {
        AnnouncementStorage::GlobalAnnouncementTemplate entry;
        entry.set_template_id(id);
        entry.set_version_no(version);
        entry.set_template_content(text);
        news.putTemplate(entry);
    };
    // News with an ID is shown once. News without one repeats, so the missing ID also sets the
    // repeat flag.
    const auto putNews = [&](std::optional<std::uint32_t> newsId, std::uint32_t templateId,
                             const std::string& playerName) {
        AnnouncementStorage::GlobalAnnouncement entry;
        if (newsId) entry.set_news_id(*newsId);
        entry.set_news_template_id(templateId);
        entry.set_is_repeat(!newsId);
        auto& parameter = *entry.add_news_params();
        parameter.set_key("%who%");
        parameter.set_value(playerName);
        news.putAnnouncement(entry);
    };
    // Tells the possible results apart: "none" if there is no news, an empty string if the news
    // has no text, and "old" if the call succeeds but leaves the text unchanged.
    const auto takeNextNewsText = [&] {
        std::string text = "old";
        return news.takeNextAnnouncement(text) ? text : "none";
    };
    EXPECT_EQ(takeNextNewsText(), "none");
    putTemplate(1, 5, "%who% 赢了");
    putTemplate(1, 7, "%who% 胜利");
    // Version 6 arrives after version 7 and must be ignored, so the texts below end with 胜利.
    putTemplate(1, 6, "%who% 输了");
    for (const char* const playerName : {"a", "b", "c"}) putNews(std::nullopt, 1, playerName);
    EXPECT_EQ(takeNextNewsText(), "a 胜利");
    // Single news goes ahead of the waiting repeated news. After "a" was shown, it moved to the
    // end of the queue. The order is therefore 12, 11, b, c, a.
    putNews(12, 1, "once");
    putNews(11, 99, "no text");
    EXPECT_EQ(takeNextNewsText(), "once 胜利");
    // News 11 refers to template 99, which doesn't exist. It is still taken from the queue, with
    // an empty text, so that it can't block the news behind it.
    EXPECT_EQ(takeNextNewsText(), "");
    for (const char* const expectedText : {"b 胜利", "c 胜利", "a 胜利"}) EXPECT_EQ(takeNextNewsText(), expectedText);
    // The highest ID counts, not the last one received: news 11 came after 12.
    EXPECT_EQ(news.lastNewsId_, 12u);
    EXPECT_EQ(news.newestTemplateVersion_, 7u);
}

// --- Replays

class Replays : public Files {
protected:
    using Store = ReplayStorage;
    // The scene ID is the mark by which the tests recognize a replay when they read it back.
    static std::shared_ptr<Store::Replay> createReplay(std::uint32_t scene) {
        auto replay = std::make_shared<Store::Replay>();
        replay->set_scene_id(scene);
        sandbox::fillRequiredFields(*replay);
        return replay;
    }
    // Returns 0 if no replay is found, so the tests give their replays scene IDs from 1 upwards.
    static std::uint32_t sceneIdOf(const Store& store, const std::string& url) {
        const auto replay = store.replayForUrl(url);
        return replay ? replay->scene_id() : 0;
    }
};

// The inner block ends the life of the first store, so the second one knows only what is on disk.
// With 101 replays and a limit of 100, the oldest must lose both its index entry and its file.
TEST_F(Replays, KeepsLastHundredReplaysAfterRestart) {
    {
        Store store;
        for (std::uint32_t i = 1; i <= 101; ++i)
            store.cacheReplayWithUrl(createReplay(i), "http://a/" + std::to_string(i));
    }
    const Store store;
    EXPECT_FALSE(store.isReplayCachedForUrl("http://a/1"));
    EXPECT_FALSE(std::filesystem::exists(libraryPath("replays/1")));
    EXPECT_TRUE(store.isReplayCachedForUrl("http://a/2"));
    EXPECT_EQ(sceneIdOf(store, "http://a/101"), 101u);
}

TEST_F(Replays, RejectsUnsafeFileNamesFromUrls) {
    write("replays", "");
    Store store;
    // Store one valid replay first, so that there is an index file to read and compare with at the
    // end.
    store.cacheReplayWithUrl(createReplay(1), "http://a/good");
    const std::string index = *engine::Files::instance().read(libraryPath("replays/index.json"));
    // The last part of a URL becomes the file name. Here it is empty, missing, a folder reference,
    // or the name of the index file itself, which a replay would overwrite. The spelling in
    // capitals means the same file on systems that ignore case.
    for (const std::string url :
         {"http://a/", "noslash", "http://a/..", "http://a/.", "http://a/index.json", "http://a/INDEX.JSON", ""}) {
        store.cacheReplayWithUrl(createReplay(2), url);
        EXPECT_FALSE(store.isReplayCachedForUrl(url)) << url;
        EXPECT_FALSE(store.replayForUrl(url)) << url;
    }
    EXPECT_EQ(*engine::Files::instance().read(libraryPath("replays/index.json")), index);
}

// Both URLs end in `x` and thus share the file `replays/x`. Caching the second replay overwrites
// the first, so the first URL must be forgotten, or it would return the replay of the other.
TEST_F(Replays, NeverReturnsReplayOfAnotherUrl) {
    {
        Store store;
        store.cacheReplayWithUrl(createReplay(1), "http://a/x");
        store.cacheReplayWithUrl(createReplay(2), "http://b/x");
        EXPECT_FALSE(store.isReplayCachedForUrl("http://a/x"));
        EXPECT_EQ(sceneIdOf(store, "http://b/x"), 2u);
        // Caching the same URL again must replace its entry. With the 99 replays below there are
        // exactly 100, so nothing is dropped. A leftover second entry would make it 101 and push
        // this replay out.
        store.cacheReplayWithUrl(createReplay(3), "http://b/x");
        for (std::uint32_t i = 0; i < 99; ++i)
            store.cacheReplayWithUrl(createReplay(9), "http://c/" + std::to_string(i));
        EXPECT_EQ(sceneIdOf(store, "http://b/x"), 3u) << "100 replays are kept, and this is the oldest one";
    }
    // Test an index file from an earlier release, and one with the wrong structure.
    std::ofstream(libraryPath("replays/index.json")) << R"(["http://a/x", 7, "http://b/x", "http://a/.."])";
    // The list has two URLs for one file, a number and a folder reference. The later URL owns the
    // file, and entries that can't be used are skipped without giving up the rest.
    const Store storeWithOldIndex;
    EXPECT_FALSE(storeWithOldIndex.isReplayCachedForUrl("http://a/x"));
    EXPECT_TRUE(storeWithOldIndex.isReplayCachedForUrl("http://b/x"));
    std::ofstream(libraryPath("replays/index.json")) << R"({"urls": {}})";
    // An index with the wrong structure must count as empty and not stop the store from being
    // created.
    EXPECT_FALSE(Store().isReplayCachedForUrl("http://b/x"));
}

}  // namespace
