// Tests for the VIP panel: the benefits of each VIP level, and the progress towards the next one.
#include "Routes.h"
#include "engine/Sprite.h"
#include "panel/vip/VipPanel.h"
#include "panels/Popups.h"
#include "town/Town.h"

using namespace qorv;

namespace {

class Vip : public Popups {
protected:
    void open(unsigned level, unsigned charged) {
        change([&](sandbox::Player& player) {
            player.mutable_status()->set_vip_level(level);
            player.mutable_status()->set_charged_diamond(charged);
        });
        routes::showVip();
        play(0.5);
    }
    void close() {
        tap(engine::Point{443, 282});
        play(0.5);
    }
    float progress() const { return all<engine::ProgressBar>(screen.get()).back()->percentage(); }
};

TEST_F(Vip, ShowsProgressToNextLevel) {
    const struct {
        unsigned level, charged;
        const char* more;
        float percent;
    } cases[] = {
        {0, 0, "60", 0},
        {3, 500, "1,000", 100.0f / 3},
        {3, 99999, "0", 100},  // the server hasn't raised the VIP level yet
        {12, 500000, nullptr, 100},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.level);
        open(c.level, c.charged);
        picture("vip-" + std::to_string(c.level) + "-" + std::to_string(c.charged));
        EXPECT_EQ(sees("还需充值钻石："), c.more != nullptr);
        EXPECT_TRUE(!c.more || sees(c.more));
        EXPECT_NEAR(progress(), c.percent, 0.1);
        close();
        EXPECT_FALSE(sees("VIP 特权"));
    }
}

TEST_F(Vip, ShowsLevelBenefitsAndRemembersSelectedTab) {
    open(1, 60);
    EXPECT_TRUE(sees("VIP 1"));
    tap("VIP3");
    tap("VIP3");  // a second tap must keep the tab selected
    play(0.3);
    picture("vip-third");
    EXPECT_TRUE(sees("VIP 3"));
    press(middle("VIP2"));
    press(middle("VIP1"));
    play(0.5);
    EXPECT_TRUE(sees("VIP 1"));
    tap("VIP4");
    close();
    open(1, 60);
    EXPECT_TRUE(sees("VIP 4"));
}

using VipInTown = InTown;

TEST_F(VipInTown, VipButtonOpensVipPanel) {
    enter();
    tap("VIP");
    play(0.5);
    picture("vip-town");
    EXPECT_TRUE(sees("VIP 特权"));
}

}  // namespace
