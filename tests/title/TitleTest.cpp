// The road from the start of the application to a player who stands before the town.
#include "scene/create_player/CreatePlayerScene.h"
#include "scene/logo/LogoScene.h"
#include "scene/main_menu/MainMenuScene.h"
#include "scene/opening/OpeningScene.h"
#include "support/Title.h"

using namespace qorv;

namespace {

TEST_F(Title, LeadsANewPlayerToTheTown) {
    start();
    play(0.5);
    picture("01-logo");
    EXPECT_TRUE(scene<scene::logo::Scene>());
    play(2.5);
    EXPECT_TRUE(scene<scene::main_menu::Scene>());
    picture("02-title");
    ASSERT_TRUE(waitFor("进入游戏"));
    play(1);
    picture("03-menu");
    tap("奥林匹斯");
    play(0.5);
    picture("04-servers");
    tap("斯巴达");
    play(0.5);
    picture("05-server-chosen");
    tap("确定");
    play(0.5);
    tap("进入游戏");
    play(0.6);
    picture("06-loading");
    ASSERT_TRUE(playUntil([] { return scene<scene::opening::Scene>() != nullptr; }));
    play(2.5);
    picture("07-opening");
    play(5);
    picture("08-opening");
    tap(engine::Point{240, 160});
    play(0.5);
    picture("09-skip");
    tap("跳过");
    ASSERT_TRUE(playUntil([] { return scene<scene::create_player::Scene>() != nullptr; }));
    play(1);
    picture("10-heroes");
    tap("霜语法师");
    play(0.5);
    picture("11-hero");
    tap("选择");
    play(1.5);
    picture("12-name");
    tap("确定");
    play(1);
    picture("13-town");
    EXPECT_TRUE(sees("尚未开放"));
}

}  // namespace
