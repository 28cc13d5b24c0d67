// The golden apple: goddesses who want apples and souls, their gifts, and the ranking.
#include "Routes.h"
#include "heroes/Heroes.h"
#include "net/contract/Activity.h"
#include "scene/activity/ActivityScene.h"
#include "scene/activity/golden_apple/SelectGodnessPanel.h"

using namespace qorv;
using namespace scene::activity;

namespace {

constexpr unsigned kApple = 17074;

class GoldenApple : public Heroes {
protected:
    GoldenApple() {
        change([](sandbox::Player& player) {
            player.mutable_status()->set_level(40);
            for (const unsigned classId : {1003u, 1004u, 1005u, 1007u, 1008u}) addSouls(player, classId, 40);
        });
        setItems(kApple, 7);
        setItems(sandbox::kDiamond, 1000);
        screen = nullptr;
        engine::Director::instance().replace(createNode<Screen>());
        play(0.1);
        routes::toActivity(95006);
        EXPECT_TRUE(playUntil([] { return scene<Scene>() != nullptr; }));
        play(2);
        if (!sees("雅典娜"))
            for (const auto& line : engine::systemLogLines()) std::puts(line.c_str());
        play(1);
    }
};

TEST_F(GoldenApple, Looks) {
    picture("choice");
    tap("雅典娜");
    play(1);
    picture("offering");
    tap("全部献上");
    play(1);
    picture("offered");
    play(2);
    tap("献上魂魄");
    play(1);
    picture("souls");
}

}  // namespace
