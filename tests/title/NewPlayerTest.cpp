// Tests the first login of a player who has no character on the server yet: the player selects a hero and enters a
// name.
#include "Contract/Game/UserData/PlayerCreateInput.pb.h"
#include "Contract/Game/UserData/PlayerCreateOutput.pb.h"
#include "engine/EditBox.h"
#include "net/UrlManager.h"
#include "scene/SceneSwitcher.h"
#include "scene/create_player/CreatePlayerScene.h"
#include "support/Title.h"
#include "user_data/PlayerData.h"

using namespace qorv;
using namespace pb::contract::game::user_data;

namespace {

constexpr const char* kCreatePlayer = "UserData/PlayerCreate";

/// Fixture in which the player has selected a hero and must now enter a name.
class NewPlayer : public Title {
protected:
    static constexpr unsigned kServer = 3;
    NewPlayer() {
        start();
        net::remote_api::UrlManager::instance()->setGameServerAddress(support::server().gameServerAddress(kServer));
        openNameInput();
    }
    static void openNameInput() {
        utility::SceneSwitcher::replace(createNode<scene::create_player::Scene>(kServer));
        play(1);
        tap("霜语法师");
        play(0.5);
        tap("选择");
        play(1.5);
    }
    static void expireLogins() {
        support::server().updateWorld([](sandbox::World& world) {
            for (auto& account : *world.state.mutable_accounts()) account.clear_login();
        });
    }
};

TEST_F(NewPlayer, EntersGameIfCreatedOnAnotherDevice) {
    support::server().updateWorld(
        [](sandbox::World& world) { world.addPlayer(*world.findAccount("tester"), kServer, 1001, "赫克托耳"); });
    tap("确定");
    EXPECT_TRUE(waitFor("登录奖励")) << "the existing player must enter the game instead of choosing another name";
    EXPECT_EQ(user_data::PlayerData::instance().status().name(), "赫克托耳");
}

TEST_F(NewPlayer, EntersGameAfterLostCreationResponse) {
    support::server().loseNextResponse(kCreatePlayer);
    support::server().setNextError("game/Enter", 5, "服务器繁忙");
    tap("确定");
    ASSERT_TRUE(waitFor("重试"));
    tap("重试");
    ASSERT_TRUE(waitFor("服务器繁忙")) << "the player was already created, so the retry must try to enter the game";
    saveScreenshot("refused");
    tap("重试");
    EXPECT_TRUE(waitFor("登录奖励"));
}

TEST_F(NewPlayer, AsksForAnotherNameIfCreationIsRejected) {
    PlayerCreateOutput rejection;
    rejection.mutable_result()->set_success(false);
    support::server().setNextResponse(kCreatePlayer, rejection);
    tap("确定");
    ASSERT_TRUE(waitFor("请换个名字"));
    EXPECT_EQ(support::server().countRequests("game/Enter"), 1u);
    tap("重试");
    EXPECT_TRUE(waitFor("登录奖励"));
}

TEST_F(NewPlayer, ExpiredLoginReturnsToTitle) {
    expireLogins();
    tap("确定");
    ASSERT_TRUE(waitFor("请重新登录")) << "retries can't succeed until the player logs in again";
    tap("确定");
    ASSERT_TRUE(waitFor("进入游戏"));

    expireLogins();
    openNameInput();
    ASSERT_TRUE(waitFor("请重新登录")) << "the request for random names also requires a valid login";
    tap("确定");
    EXPECT_TRUE(waitFor("进入游戏"));
}

TEST_F(NewPlayer, ShortensLongNameBeforeSending) {
    tap(engine::Point{240, 152});
    ASSERT_TRUE(engine::EditBox::findFocused());
    for (int i = 0; i < 10; ++i) engine::EditBox::typeBackspace();
    engine::EditBox::type("一二三四五六七八九十");
    tap("确定");
    EXPECT_TRUE(sees("名字最多 8 个字"));
    saveScreenshot("name-too-long");
    play(3);
    EXPECT_EQ(support::server().countRequests(kCreatePlayer), 0u);
    tap("确定");
    EXPECT_TRUE(waitFor("登录奖励"));
    EXPECT_EQ(support::server().lastRequest<PlayerCreateInput>(kCreatePlayer).data().player_name(), "一二三四五六七八");
}

}  // namespace
