// Tests for the friends scene and the search for new friends, including failed requests.
#include "Contract/Game/BattleData/BattleInput.pb.h"
#include "Contract/Game/Friendship/FellowListOutput.pb.h"
#include "Contract/Game/Friendship/FriendFindOutput.pb.h"
#include "Contract/Game/Friendship/FriendshipRemoveInput.pb.h"
#include "Contract/Game/UserData/MessageSendInput.pb.h"
#include "interface/Screen.h"
#include "scene/friendship/AddFriendScene.h"
#include "scene/friendship/FriendshipScene.h"
#include "user_data/PlayerData.h"

using namespace qorv;
using pb::entity::game::friendship::Fellow;

namespace {

constexpr const char* kFellowList = "Friendship/FellowList";

// Opens the friends scenes against the test server, which answers with the fixed lists built here.
class Friends : public Interface {
protected:
    using Output = pb::contract::game::friendship::FellowListOutput;

    // Derives the numbers from `id`, so that a test can tell which one was used: ID 4 gives
    // friendship ID 4, player ID 1004 and level 40.
    static void addFellow(google::protobuf::RepeatedPtrField<Fellow>& list, unsigned id, const char* name,
                          Fellow::Status status) {
        Fellow& fellow = *list.Add();
        fellow.set_friendship_id(id);
        fellow.set_player_id(1000 + id);
        fellow.set_player_name(name);
        fellow.set_avatar_class_id(1000 + id);
        fellow.set_player_level(10 * id);
        fellow.set_player_vip_level(id);
        fellow.set_status(status);
    }
    // Returns two friends, one of them only requested, and two enemies. Just the first enemy has a
    // cause, which the enemies tab must show as text.
    static Output fellowList() {
        Output list;
        addFellow(*list.mutable_fellows(), 1, "赫克托耳", Fellow::ESTABLISHED);
        addFellow(*list.mutable_fellows(), 2, "卡珊德拉", Fellow::REQUESTED);
        addFellow(*list.mutable_enemies(), 3, "阿伽", Fellow::ENEMY);
        list.mutable_enemies(0)->set_enemy_cause_type(Fellow::DefeatedInArena);
        addFellow(*list.mutable_enemies(), 4, "狄俄", Fellow::ENEMY);
        return list;
    }
    // Set the server's next response or error before calling this, because the scene requests the
    // list while it opens.
    void openFriends() {
        scene = createNode<scene::friendship::Scene>();
        ASSERT_TRUE(scene);
        engine::Director::instance().replace(scene.get());
        play(0.8);
    }
    // This reference keeps the scene alive even after the director has moved on to another scene.
    // A test that needs the scene destroyed must clear it.
    engine::Ref<scene::friendship::Scene> scene;
};

TEST_F(Friends, ShowsFriendsAndEnemiesInSeparateTabs) {
    support::server().setNextResponse(kFellowList, fellowList());
    openFriends();
    saveScreenshot("friends");
    EXPECT_TRUE(sees("赫克托耳"));
    EXPECT_TRUE(sees("留言"));
    // Both tabs are also checked for names that must be absent, because a tab that mixed friends
    // and enemies would pass the other checks.
    EXPECT_FALSE(sees("阿伽"));
    tap("仇敌");
    play(0.5);
    saveScreenshot("friends-enemies");
    EXPECT_TRUE(sees("在竞技场击败过你"));
    EXPECT_TRUE(sees("复仇"));
    EXPECT_FALSE(sees("赫克托耳"));
}

TEST_F(Friends, RemovesFriendAfterConfirmation) {
    support::server().setNextResponse(kFellowList, fellowList());
    openFriends();
    tap("赫克托耳");
    play(0.5);
    saveScreenshot("friends-menu");
    tap("删除好友");
    play(0.6);
    EXPECT_TRUE(sees("确定要删除好友 赫克托耳 吗"));
    // The scene requests the list a second time after the removal. The empty answer must be set
    // before the confirmation is tapped, and it is what makes the hint about having no friends
    // appear.
    support::server().setNextResponse(kFellowList, Output());
    tap("确定");
    play(1);
    using Input = pb::contract::game::friendship::FriendshipRemoveInput;
    // The request must contain the friendship ID 1 and not the player ID 1001.
    EXPECT_EQ(support::server().lastRequest<Input>("Friendship/Remove").data().friendship_id(), 1u);
    EXPECT_TRUE(sees("还没有好友")) << "the list must be reloaded after the removal";
}

TEST_F(Friends, RevengeAndMessageUseEnemyPlayerId) {
    // Passes the server's player to PlayerData, so that client and server work with the same
    // player.
    support::server().updateTestPlayer(
        [](auto& state) { user_data::PlayerData::instance().setPlayer(state.player()); });
    support::server().setNextResponse(kFellowList, fellowList());
    openFriends();
    tap("仇敌");
    play(0.5);
    // This enemy was added with ID 4. Its friendship ID 4 differs from its player ID 1004, so the
    // checks below notice if the wrong one is sent.
    tap("狄俄");
    play(0.5);
    saveScreenshot("friends-enemy-menu");
    tap("留言");
    play(0.5);
    saveScreenshot("friends-message-to-enemy");
    // Gives the focus to the message field, which then receives the typed text.
    tap(engine::Point{240, 156});
    engine::EditBox::type("明天见");
    tap("发送");
    play(0.5);
    using Message = pb::contract::game::user_data::MessageSendInput;
    EXPECT_EQ(support::server().lastRequest<Message>("UserData/MessageSend").data().to_player_id(), 1004u);
    play(2.5);
    tap("复仇");
    play(0.5);
    using Battle = pb::contract::game::battle_data::BattleInput;
    EXPECT_EQ(support::server().lastRequest<Battle>("Battle/fight").data().enemy_player_id(), 1004u);
}

TEST_F(Friends, FailedListRequestCanBeRetried) {
    support::server().setNextError(kFellowList, 9, "服务器正忙");
    openFriends();
    saveScreenshot("friends-retry");
    EXPECT_TRUE(sees("服务器正忙"));
    // The error was meant for the first request, and this list answers the retry. The error text
    // must then disappear as well.
    support::server().setNextResponse(kFellowList, fellowList());
    tap("重试");
    play(0.5);
    EXPECT_TRUE(sees("赫克托耳"));
    EXPECT_FALSE(sees("服务器正忙"));
}

TEST_F(Friends, ClearButtonEmptiesSearchField) {
    constexpr engine::Point kField{150, 248}, kClear{299, 248};
    const auto searchScene = engine::Ref(createNode<scene::friendship::AddFriendScene>());
    engine::Director::instance().replace(searchScene.get());
    play(1);
    // The reference points into the scene, which `searchScene` keeps alive until the end of the
    // test.
    const engine::EditBox& searchField = *findNodes<control::TextInputBox>(searchScene.get()).at(0)->editBox();
    // The button must work both while the player is still typing and after Return. In both rounds
    // the field must end up empty and without the focus.
    for (const bool isTyping : {true, false}) {
        tap(kField);
        engine::EditBox::type("赫克托耳");
        if (!isTyping) engine::EditBox::typeReturn();
        play(0.1);
        saveScreenshot("friends-search");
        tap(kClear);
        EXPECT_EQ(searchField.text(), "") << isTyping;
        EXPECT_FALSE(engine::EditBox::findFocused()) << isTyping;
    }
    play(0.1);
    saveScreenshot("friends-search-emptied");
}

TEST_F(Friends, PlayerCanMessageFriendFromSearchResults) {
    pb::contract::game::friendship::FriendFindOutput searchResult;
    addFellow(*searchResult.mutable_candidates(), 1, "赫克托耳", Fellow::ESTABLISHED);
    // No search text is entered in this test: the scene sends this request by itself when it
    // opens, so the response must be ready before that.
    support::server().setNextResponse("Friendship/Find", searchResult);
    engine::Director::instance().replace(createNode<scene::friendship::AddFriendScene>());
    play(1);
    tap("留言");
    play(1);
    saveScreenshot("friends-found-written-to");
    EXPECT_TRUE(sees("发送"));
}

TEST_F(Friends, SceneMayCloseBeforeResponseArrives) {
    support::server().holdRequests(kFellowList);
    scene = createNode<scene::friendship::Scene>();
    engine::Director::instance().replace(scene.get());
    // Two frames let the scene start and send its request, which the server holds back.
    engine::Director::instance().step(0.1);
    engine::Director::instance().step(0.1);
    // The scene is destroyed once both this reference and the director's are gone. The director
    // gives up its reference when the next line replaces the scene.
    scene = nullptr;
    engine::Director::instance().replace(createNode<Screen>());
    engine::Director::instance().step(0.1);
    // No expectation follows. The test passes if the late response does no harm although its scene
    // no longer exists.
    support::server().releaseRequests(kFellowList);
    play(0.2);  // the response arrives after the scene has been destroyed
}

}  // namespace
