// Tests for the mailbox, using the sandbox servers.
#include "Contract/Game/Friendship/FriendshipEstablishInput.pb.h"
#include "Contract/Game/UserData/DataSyncOutput.pb.h"
#include "Contract/Game/UserData/MessageGetInput.pb.h"
#include "Contract/Game/UserData/MessageSendInput.pb.h"
#include "Contract/Game/UserData/PackageOpenInput.pb.h"
#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "Routes.h"
#include "global_data/MessageStorage.h"
#include "interface/Screen.h"
#include "sandbox/Operations.h"
#include "scene/battle/BattleScene.h"
#include "scene/loading/LoadingScene.h"
#include "scene/message/MessageScene.h"
#include "scene/reward_list/RewardListScene.h"
#include "support/Text.h"
#include "user_data/PlayerData.h"
#include "user_data/ReplayData.h"

using namespace qorv;
using namespace pb::entity::game::message_data;
using namespace pb::contract::game::user_data;
using global_data::MessageStorage;
using pb::contract::game::friendship::FriendshipEstablishInput;
using support::server;
using testing::ElementsAre;
using user_data::PlayerData;

namespace {

// These names pick out a request at the sandbox server when a test counts it, makes it fail or
// reads what was sent. They must match the names that the client uses, or the lookups find
// nothing.
constexpr const char* kGetMessages = "UserData/MessageGet";
constexpr const char* kEstablishFriendship = "Friendship/Establish";
constexpr const char* kOpenPackage = "UserData/PackageOpen";

/// Mailbox that records the selected battle replays instead of playing them.
class Mailbox : public scene::message::Scene {
public:
    // Gets one entry per started battle, in the order of playback, so a test can count the starts
    // and inspect the replay.
    std::vector<std::shared_ptr<user_data::ReplayData>> battles;

private:
    // No scene change happens here, so the mailbox stays on screen and its buttons can be tapped
    // again. LoadingSceneLeavesTimeForAdvertisement uses the plain message scene instead, because
    // it needs the real transition.
    void gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) override { battles.push_back(battle); }
};

// Fixture that connects the mailbox on the server with the one on the screen. A test usually calls
// receiveMails() first and then openMailbox(), which fetches the mails. Mail that is added while
// the mailbox is open changes the server alone, so the test must restart the background sync to
// make the client notice it.
class Mail : public Interface {
protected:
    // Copies the server's player to the client, so that both start from the same state. The
    // mailbox is emptied because the tests rely on exact counts and on automatic IDs that begin at
    // 1.
    Mail() {
        server().updateTestPlayer([](sandbox::PlayerState& state) {
            PlayerData::instance().setPlayer(state.player());
            state.clear_mails();
        });
    }

    /// Adds mail to the player's mailbox on the server. Messages without an ID get consecutive ones.
    static void receiveMails(const std::vector<std::string>& mails) {
        server().updateTestPlayer([&](sandbox::PlayerState& state) {
            for (const std::string& text : mails) {
                Message& mail = *state.add_mails();
                support::parseText(text, mail);
                // The new mail is already included in mails_size(), so the first one gets ID 1,
                // and a call after 50 mails continues with 51. The tests refer to mails by these
                // numbers.
                if (!mail.has_message_id()) mail.set_message_id(unsigned(state.mails_size()));
                if (!mail.has_category()) mail.set_category(SYSTEM);
                if (!mail.has_message_class_id()) mail.set_message_class_id(1);
                // Replaces whatever the text says, so tests with replay mails needn't know the
                // player's ID.
                if (mail.has_fight_replay_url()) mail.set_fight_replay_player_id(state.player().status().player_id());
                // Must stay behind the has_ checks: a field that was filled in earlier would no
                // longer count as unset and would miss its default.
                sandbox::fillRequiredFields(mail);
            }
        });
    }
    // Shows a new mailbox and plays half a second, in which the mails are fetched and the rows
    // appear, so callers can look for texts right away. A failed ASSERT_TRUE leaves this helper
    // but not the calling test.
    void openMailbox() {
        mailbox = createNode<Mailbox>();
        ASSERT_TRUE(mailbox);
        engine::Director::instance().replace(mailbox.get());
        play(0.5);
    }
    void leaveMailbox() {
        // Gives up the test's own reference first, so that the fixture doesn't keep the old
        // mailbox alive after the scene is replaced.
        mailbox = nullptr;
        engine::Director::instance().replace(createNode<Screen>());
        play(0.1);
    }
    // Asks the client's storage, not the server, so the result reflects what the mailbox has
    // fetched and marked as read. It can also be called after leaveMailbox().
    static int unreadCount(MessageCategory category) {
        return MessageStorage::instance().countOfUnreadMessagesForCategory(category);
    }

    // Null before openMailbox() and after leaveMailbox(). In between, it keeps the scene alive
    // while another scene covers it, and gives access to the recorded battles.
    engine::Ref<Mailbox> mailbox;
};

/// Returns the text of all visible labels in the tree below `node`, each followed by a vertical bar.
std::string visibleTextsOf(const engine::Node& node) {
    // Skips the whole subtree, because the children of an invisible node can't be seen either,
    // whatever their own flag says.
    if (!node.isVisible()) return "";
    std::string texts;
    // Empty labels are left out, since they would add a lone bar to the result.
    if (const auto* const label = dynamic_cast<const engine::TextLabel*>(&node); label && !label->text().empty())
        texts = label->text() + "|";
    // A node's own text comes before those of its children, so the expected strings follow the
    // order of the node tree and not the position on the screen.
    for (const engine::Node* const child : node.children()) texts += visibleTextsOf(*child);
    return texts;
}

// Sets two mails on the same row, for all 10 x 10 ordered pairs of types, including a type after
// itself. The expected texts depend on the second mail alone, so a button, VIP level or state text
// left over from the first one fails the test.
TEST_F(Mail, ReusedRowShowsEachMailTypeCorrectly) {
    // The single-digit month, day, hour and minute check that the date is padded to 2026-03-04
    // 05:06. The text ends with a space, so that another field can be appended directly.
    const std::string commonFields = R"(
        sender_name: "赫拉" sender_vip_level: 3 message_class_id: 1
        date { year: 2026 month: 3 day: 4 hour: 5 minute: 6 } parameters { key: "{content}" value: "你好" } )";
    // Pairs the fields added to the common ones with the texts that the row must show. The type
    // alone doesn't decide the texts: PLAIN_TEXT shows a VIP level and a reply button if it has an
    // unknown_id, and a handled mail shows its state in place of the buttons.
    const std::pair<const char*, const char*> mailTypes[] = {
        {"type: PLAIN_TEXT", "赫拉|2026-03-04 05:06|你好|"},
        {"type: FRIEND_REQUEST", "赫拉|VIP3|2026-03-04 05:06|你好|接受|拒绝|"},
        {"type: DELIVER_ITEM", "赫拉|2026-03-04 05:06|你好|领取|"},
        {"type: ARENA_EVENT", "赫拉|VIP3|2026-03-04 05:06|你好|观看|"},
        {"type: REVENGE_REQUEST", "赫拉|VIP3|2026-03-04 05:06|你好|观看|"},
        {"type: PLAIN_TEXT unknown_id: 7", "赫拉|VIP3|2026-03-04 05:06|你好|回复|"},
        {"type: FRIEND_REQUEST handled: true", "赫拉|VIP3|2026-03-04 05:06|你好|已接受|"},
        {"type: DELIVER_ITEM handled: true", "赫拉|2026-03-04 05:06|你好|已领取|"},
        {"type: FRIEND_REQUEST handled: true handle_method: REJECTED", "赫拉|VIP3|2026-03-04 05:06|你好|已拒绝|"},
        {"type: DELIVER_ITEM_DYNAMIC", "赫拉|2026-03-04 05:06|你好|领取|"},
    };
    const auto createMail = [&](const char* type) { return support::parseText<Message>(commonFields + type); };
    const engine::Ref<scene::message::ListItemLayer> row = scene::message::ListItemLayer::load();
    screen->addChild(row.get());
    for (const auto& [oldType, _] : mailTypes)
        for (const auto& [newType, expectedTexts] : mailTypes) {
            // No frame is played between the two calls, so setMessage() itself has to undo what
            // the previous mail left behind.
            row->setMessage(createMail(oldType));
            row->setMessage(createMail(newType));
            EXPECT_EQ(visibleTextsOf(*row), expectedTexts) << newType << " after " << oldType;
        }
    // Clears the screen for the example rows below.
    row->removeFromParent();

    for (std::size_t i = 0; i < 8; ++i) {
        auto* const exampleRow = scene::message::ListItemLayer::load();
        // The rows are placed at y = 230, 155, 80 and 5. The fifth row starts at 230 again, in the
        // place of the first.
        exampleRow->setPosition({33, 230.f - 75 * float(i % 4)});
        exampleRow->setMessage(createMail(mailTypes[i].first));
        screen->addChild(exampleRow);
        // Continues to the screenshot after the fourth and the eighth row, i = 3 and i = 7, which
        // are saved as mail-rows-1 and mail-rows-2.
        if (i % 4 != 3) continue;
        play(0.1);
        saveScreenshot("mail-rows-" + std::to_string(i / 4 + 1));
    }
}

TEST_F(Mail, LongestMailFitsIntoItsRow) {
    std::string longest;
    // The same character 255 times has no spaces, so the label can't rely on them to break its
    // lines.
    for (int i = 0; i < 255; ++i) longest += "战";
    const std::string name = "赫拉和她的姐妹们以及奥林匹斯的其他诸神";
    // The unknown_id gives this mail a VIP level and a reply button, so the long name has to share
    // its line with the VIP level.
    receiveMails({"type: PLAIN_TEXT unknown_id: 11 sender_name: '" + name + "' parameters { key: '{content}' value: '" +
                  longest + "' }"});
    openMailbox();
    saveScreenshot("mail-longest");
    const engine::TextLabel* const label = find(longest);
    ASSERT_TRUE(label);
    // Both points are lower left corners and y grows upwards, so the difference is the gap below
    // the text. It must be at least 3, not just positive.
    EXPECT_GE(label->toWorldSpace({0, 0}).y - label->parent()->toWorldSpace({0, 0}).y, 3)
        << "the text must not extend below its row";

    const auto *const sender = find("赫拉"), *const vip = find("VIP");
    ASSERT_TRUE(sender && vip);
    // Compares the right end of the name, which is its left edge plus its width, with the left
    // edge of the VIP level. A name that isn't shortened would run into it.
    EXPECT_LT(sender->toWorldSpace({sender->contentSize().width, 0}).x, vip->toWorldSpace({0, 0}).x);
}

TEST_F(Mail, MarksOnlyVisibleMailAsRead) {
    // More mails than fit on the screen, so that some stay unread when the mailbox opens.
    constexpr int kOlderMails = 20;
    receiveMails(std::vector<std::string>(kOlderMails, "type: PLAIN_TEXT"));
    // The welcome mails are sent after the 20 plain ones, so they are the newest and can be seen
    // without scrolling.
    server().updateWorld([](sandbox::World& world) {
        sandbox::sendWelcomeMails(world, *world.findPlayer(*world.findAccount("tester"), 1));
    });
    openMailbox();
    saveScreenshot("mail");
    EXPECT_TRUE(sees("欢迎来到诸神的战场。"));
    const int unreadSystemMails = unreadCount(SYSTEM);
    // The count is 20 plus the welcome mails of this category, minus the rows seen on opening. The
    // range from 19 to 21 tolerates a small change in either number, but a mailbox that marks
    // everything as read would give 0.
    EXPECT_GE(unreadSystemMails, kOlderMails - 1);
    EXPECT_LE(unreadSystemMails, kOlderMails + 1);
    EXPECT_TRUE(sees(std::to_string(unreadSystemMails))) << "the tab shows the number of unread mails";
    // The reward tab hasn't been opened yet, so fetching its mails must not mark them as read.
    EXPECT_EQ(unreadCount(REWARD), 3);
    tap("奖励");
    play(0.5);
    saveScreenshot("mail-rewards");
    EXPECT_EQ(unreadCount(REWARD), 0);
    leaveMailbox();
    // Taken from the storage while no mailbox is open. The next mailbox must send this ID with its
    // request, which shows that it continues after the stored mails instead of starting over.
    const unsigned lastMessageId = MessageStorage::instance().lastMessageId();
    EXPECT_GT(lastMessageId, unsigned(kOlderMails));
    routes::toMailbox();
    ASSERT_TRUE(waitFor("欢迎来到诸神的战场。"));
    play(1);
    EXPECT_EQ(server().lastRequest<MessageGetInput>(kGetMessages).data().last_message_id(), lastMessageId);
    // The second visit shows the same rows at the top, so the number of unread mails must not drop
    // further.
    EXPECT_EQ(unreadCount(SYSTEM), unreadSystemMails);
}

TEST_F(Mail, NewMailAppearsInOpenMailbox) {
    openMailbox();
    saveScreenshot("mail-empty");
    EXPECT_TRUE(sees("还没有邮件。"));
    play(3);
    tap("奖励");
    play(0.5);
    EXPECT_TRUE(sees("还没有奖励。"));
    play(3);
    // The category is given because receiveMails() would otherwise choose SYSTEM, whose tab isn't
    // the open one.
    receiveMails({"category: REWARD type: PLAIN_TEXT sender_name: '赫拉'"});
    net::BackgroundSyncClient::instance()->restart();  // syncs immediately instead of after a minute
    play(0.5);
    EXPECT_TRUE(sees("赫拉"));
    EXPECT_FALSE(sees("还没有奖励。"));
    // One fetch for opening the mailbox and one for the new mail. Neither the waiting time nor the
    // change of tabs may cause another.
    EXPECT_EQ(server().countRequests(kGetMessages), 2u);
}

TEST_F(Mail, NewMailKeepsScrollPosition) {
    std::vector<std::string> mails;
    // The full stop after the number keeps the names apart in a text search: without it, the name
    // with 1 would also be part of the name with 10.
    for (int i = 1; i <= 103; ++i) mails.push_back("type: PLAIN_TEXT sender_name: '赫拉 " + std::to_string(i) + ".'");
    // Sends mails 1 to 100, which fill the mailbox exactly to its limit. The last three are kept
    // back for later.
    receiveMails({mails.begin(), mails.end() - 3});
    openMailbox();
    auto& finger = engine::TouchDispatcher::instance();
    finger.beginTouch({150, 40});
    // Drags the list up by 180 in steps of 20, with a short pause after each step, so that it
    // scrolls to older mails.
    for (float y = 40; y <= 220; y += 20) {
        finger.moveTouch({150, y});
        play(0.03);
    }
    play(0.3);  // pauses before lifting the finger, to prevent momentum scrolling
    finger.endTouch({150, 220});
    play(0.5);
    ASSERT_TRUE(sees("赫拉 97."));
    // Three rows will be inserted above this mail, so the list must move its scroll offset by
    // their height to leave the mail where it is.
    const engine::Point oldPosition = centerOfText("赫拉 97.");
    const int oldUnreadCount = unreadCount(SYSTEM);

    receiveMails({mails.end() - 3, mails.end()});  // exceeds the limit of 100 messages, so the oldest are deleted
    net::BackgroundSyncClient::instance()->restart();
    play(0.5);
    saveScreenshot("mail-new-above");
    EXPECT_EQ(MessageStorage::instance().lastMessageId(), 103u);
    EXPECT_NEAR(centerOfText("赫拉 97.").y, oldPosition.y, 0.1);
    EXPECT_EQ(unreadCount(SYSTEM), oldUnreadCount)
        << "three new unread mails replace the three oldest, which were unread too";

    // Covers the mailbox with another scene, whose list of rewards is empty. Coming back must
    // neither reset the scroll position nor mark further mails as read.
    routes::pushRewardList(mailbox->ident(), std::make_shared<const panel::item_received::Loots>());
    play(0.5);
    // Proves that the other scene has really covered the mailbox, as the position check below
    // would otherwise mean nothing.
    ASSERT_FALSE(sees("赫拉 97."));
    tap("确定");
    play(0.5);
    EXPECT_NEAR(centerOfText("赫拉 97.").y, oldPosition.y, 0.1);
    EXPECT_EQ(unreadCount(SYSTEM), oldUnreadCount);
}

TEST_F(Mail, FetchesNewMailAfterFailedFetch) {
    server().setNextError(kGetMessages, 9, "服务器正忙");
    openMailbox();
    ASSERT_TRUE(sees("服务器正忙"));
    pb::entity::game::user_data::DataSyncOutputData noNewMail, newMail;
    // The count is set to 0 explicitly, so the message info is present but announces nothing new.
    noNewMail.mutable_message_info()->set_message_count_system(0);
    newMail.mutable_message_info()->set_message_count_friend(1);
    const auto deliverSyncData = [&](const auto& data) {
        // Calls the mailbox directly through the delegate interface, so the test decides what the
        // sync reports and no server state is involved.
        static_cast<net::BackgroundSyncClient::Delegate&>(*mailbox).onDataSynchronized(data);
        play(0.5);
    };
    deliverSyncData(noNewMail);
    // The failed fetch is the one request so far: a sync without new mail must not start another.
    EXPECT_EQ(server().countRequests(kGetMessages), 1u);
    deliverSyncData(newMail);
    EXPECT_EQ(server().countRequests(kGetMessages), 2u);
    // The successful fetch must also close the retry dialog of the failed one.
    EXPECT_FALSE(sees("重试"));
}

TEST_F(Mail, RetryAcceptsSameFriendAfterListChanges) {
    const std::string friendRequest = "type: FRIEND_REQUEST sender_name: '赫拉' unknown_id: ";
    receiveMails(std::vector<std::string>(50, "type: FRIEND_REQUEST sender_name: '赫拉'"));
    // This mail gets ID 51 and, as the newest, the top row, whose buttons are tapped below.
    receiveMails({friendRequest + "77"});
    openMailbox();
    server().setNextError(kEstablishFriendship, 9, "服务器正忙");
    // Looked up before the first tap, so that both taps can follow each other without a search or
    // a frame in between.
    const engine::Point rejectButton = centerOfText("拒绝");
    tapInstantly(centerOfText("接受"));
    tapInstantly(rejectButton);  // ignored: a second tap in the same frame
    play(0.5);
    EXPECT_TRUE(sees("服务器正忙"));
    // With 51 + 60 = 111 mails, the 11 oldest are dropped and 60 new rows appear above the friend
    // request. A retry that remembered the row instead of the mail would now reach a different
    // one.
    receiveMails(
        std::vector<std::string>(60, "type: PLAIN_TEXT"));  // exceeds the limit of 100, so the oldest are deleted
    net::BackgroundSyncClient::instance()->restart();
    play(0.5);
    tap("重试");
    play(0.5);
    const auto sentRequest = server().lastRequest<FriendshipEstablishInput>(kEstablishFriendship).data();
    EXPECT_EQ(sentRequest.friendship_id(), 77u);
    // True also shows that the tap on the reject button had no effect.
    EXPECT_TRUE(sentRequest.agree());

    leaveMailbox();
    const auto& storage = MessageStorage::instance();
    std::vector<unsigned> handledIds;
    for (int i = 0; i < storage.numberOfMessagesForCategory(SYSTEM); ++i)
        if (const Message* mail = MessageStorage::instance().messageForIndex(i, SYSTEM); mail->handled())
            handledIds.push_back(mail->message_id());
    // ID 51 belongs to the request with unknown_id 77, so no other mail was marked as handled.
    EXPECT_THAT(handledIds, ElementsAre(51u));
}

TEST_F(Mail, AttachmentsCanBeClaimedOnlyOnce) {
    // The second mail is newer and therefore on top, so its attachment is claimed first.
    receiveMails({"type: DELIVER_ITEM_DYNAMIC unknown_id: 17047", "type: DELIVER_ITEM unknown_id: 17045"});
    openMailbox();
    const auto countItems = [](unsigned item) { return PlayerData::instance().itemQuantityForClassId(item); };
    const unsigned oldDiamonds = countItems(sandbox::kDiamond), oldCoins = countItems(sandbox::kCoin);
    tap("领取");
    ASSERT_TRUE(waitFor("x100"));
    saveScreenshot("mail-one-reward");
    EXPECT_EQ(server().lastRequest<PackageOpenInput>(kOpenPackage).data().misc_class_id(), 17045u);
    EXPECT_EQ(countItems(sandbox::kDiamond), oldDiamonds + 100);
    play(1);
    tap(engine::Point{30, 200});
    EXPECT_TRUE(sees("已领取"));

    tap("领取");
    play(0.5);
    saveScreenshot("mail-several-rewards");
    // The mail that was received first has ID 1. Its unknown_id, 17047, must not be sent here.
    EXPECT_EQ(server().lastRequest<PackageOpenInput>(kOpenPackage).data().misc_class_id(), 1u)
        << "this mail type sends the ID of the mail, not of the item";
    EXPECT_TRUE(scene<scene::reward_list::Scene>());
    EXPECT_EQ(countItems(sandbox::kCoin), oldCoins + 5000);
    tap("确定");
    play(0.5);
    // Closing the reward list must return to the same mailbox object, not to a new one.
    EXPECT_EQ(scene<Mailbox>(), mailbox.get());
    EXPECT_TRUE(MessageStorage::instance().messageForIndex(0, SYSTEM)->handled());
    // Claiming updates the stored mails on the client, so the list isn't fetched again.
    EXPECT_EQ(server().countRequests(kGetMessages), 1u);

    leaveMailbox();
    // Mark the rewards as unclaimed on the client only, as if they had been claimed on another device.
    for (int i = 0; i < 2; ++i) MessageStorage::instance().messageForIndex(i, SYSTEM)->set_handled(false);
    openMailbox();
    tap("领取");
    EXPECT_TRUE(waitFor("x100"));
    // The server grants nothing the second time: the total stays at 100 more than at the start,
    // not 200, although the reward is displayed again.
    EXPECT_EQ(countItems(sandbox::kDiamond), oldDiamonds + 100);
}

TEST_F(Mail, PlayerCanReplyToMail) {
    // The unknown_id makes the reply button appear and is also the player ID that the reply must
    // be sent to.
    receiveMails({"type: PLAIN_TEXT sender_name: '赫克托耳' unknown_id: 11"});
    openMailbox();
    tap("回复");
    play(0.5);
    saveScreenshot("mail-reply");
    EXPECT_TRUE(sees("赫克托耳"));
    // Selects the input field, so that the typed text has a target.
    tap(engine::Point{240, 156});
    engine::EditBox::type("明天见");
    // The first attempt fails, so the request checked below comes from the retry and must still
    // contain the recipient and the text.
    server().setNextError("UserData/MessageSend", 9, "服务器正忙");
    tap("发送");
    play(0.5);
    tap("重试");
    play(0.5);
    const auto sentMessage = server().lastRequest<MessageSendInput>("UserData/MessageSend").data();
    EXPECT_EQ(sentMessage.to_player_id(), 11u);
    EXPECT_EQ(sentMessage.content(), "明天见");

    // The answer is a new mail on the server, which the open mailbox learns about through a sync.
    // It appears under the friend tab.
    net::BackgroundSyncClient::instance()->restart();
    play(0.5);
    tap("好友");
    play(0.5);
    EXPECT_TRUE(sees("收到！战场上见。"));
}

TEST_F(Mail, LoadingSceneLeavesTimeForAdvertisement) {
    receiveMails({"type: ARENA_EVENT unknown_id: 11 fight_replay_url: 'arena-1'"});
    // Uses the plain scene, because Mailbox would record the battle instead of starting it.
    engine::Director::instance().replace(createNode<scene::message::Scene>());
    play(0.5);
    tap("观看");
    play(2.5);
    // The loading scene must still be visible 2.5 s after the tap, and the battle has to follow on
    // its own.
    EXPECT_TRUE(scene<scene::loading::Scene>());
    EXPECT_TRUE(playUntil([] { return scene<scene::battle::Scene>() != nullptr; }));
}

TEST_F(Mail, DownloadsReplayOnceThenUsesCache) {
    // The arena mail is newer and gets the top row. The other one has no replay URL, which matters
    // at the end of the test.
    receiveMails({"type: REVENGE_REQUEST", "type: ARENA_EVENT unknown_id: 11 fight_replay_url: 'arena-1'"});
    openMailbox();
    const engine::Point watchButton = centerOfText("观看");
    server().addFile("arena-1", "damaged");
    tap(watchButton);
    play(0.5);
    EXPECT_TRUE(mailbox->battles.empty()) << "a damaged replay file must not start a battle";
    // With the damaged file gone, the sandbox answers the same URL with a usable replay, so the
    // retry succeeds.
    server().updateWorld([](sandbox::World& world) { world.files.clear(); });
    tap("重试");
    play(0.5);
    ASSERT_EQ(mailbox->battles.size(), 1u);
    const user_data::ReplayData& battle = *mailbox->battles.front();
    EXPECT_EQ(battle.type, user_data::ReplayData::kAgainstPlayer);
    EXPECT_EQ(battle.replay->left_hand_side().player_name(), "赫克托耳");
    EXPECT_FALSE(battle.win()) << "the attacker won, so the player lost";
    EXPECT_TRUE(battle.skippable);

    server().addFile("arena-1", "damaged");
    // The file on the server is damaged again, and no time is played before the check, so this
    // battle can come from the cache alone.
    tap(watchButton);
    EXPECT_EQ(mailbox->battles.size(), 2u) << "the second playback uses the cached file";
    // Damages the cached copy too. Now neither source is usable, and the number of battles must
    // stay at 2.
    write(".com.kestovia.tovas/library/replays/arena-1", "damaged");
    tap(watchButton);
    play(0.5);
    EXPECT_EQ(mailbox->battles.size(), 2u);
    tap("取消");
    play(0.5);

    // Taps the button one row below, on the mail without a replay URL, which must show a message
    // instead of a battle.
    tap(watchButton - engine::Point{0, 70});
    play(0.3);
    EXPECT_TRUE(sees("这场战斗没有录像。"));
}

}  // namespace
