// Tests for the VIP panel: the benefits of each VIP level, and the progress towards the next one.
#include "Routes.h"
#include "engine/Sprite.h"
#include "panel/vip/VipPanel.h"
#include "panels/Popups.h"
#include "town/Town.h"

using namespace qorv;

namespace {

// Shows the VIP popup for a chosen player state and closes it again, so one test can go through
// several states in a row.
class Vip : public Popups {
protected:
    // Stores the level and the diamonds before showing the popup, because the panel's texts and
    // progress bar are checked against them.
    void openPanel(unsigned vipLevel, unsigned chargedDiamonds) {
        changePlayer([&](sandbox::Player& player) {
            player.mutable_status()->set_vip_level(vipLevel);
            player.mutable_status()->set_charged_diamond(chargedDiamonds);
        });
        routes::showVipPopup();
        play(0.5);
    }
    void closePanel() {
        constexpr engine::Point kCloseButton{443, 282};
        tap(kCloseButton);
        play(0.5);
    }
    // Takes the last progress bar found on the screen, in percent from 0 to 100. At least one bar
    // must exist, so call it only while the panel is open.
    float progress() const { return findNodes<engine::ProgressBar>(screen.get()).back()->percentage(); }
};

TEST_F(Vip, ShowsProgressToNextLevel) {
    const struct {
        unsigned vipLevel, chargedDiamonds;
        const char* missingDiamonds;
        float expectedProgress;
    } cases[] = {
        {0, 0, "60", 0},
        {3, 500, "1,000", 100.0f / 3},
        {3, 99999, "0", 100},  // enough for a higher VIP level, but the server hasn't raised it yet
        {12, 500000, nullptr, 100},
    };
    // In the second case, 500 charged and 1,000 missing diamonds make a goal of 1,500, so the bar
    // must stand at 500 / 1,500 = 33.3%. A null text means that the label for missing diamonds
    // must be absent.
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.vipLevel);
        openPanel(testCase.vipLevel, testCase.chargedDiamonds);
        saveScreenshot("vip-" + std::to_string(testCase.vipLevel) + "-" + std::to_string(testCase.chargedDiamonds));
        EXPECT_EQ(sees("还需充值钻石："), testCase.missingDiamonds != nullptr);
        EXPECT_TRUE(!testCase.missingDiamonds || sees(testCase.missingDiamonds));
        EXPECT_NEAR(progress(), testCase.expectedProgress, 0.1);
        closePanel();
        // A panel that stayed open would let the next case find the texts of this one.
        EXPECT_FALSE(sees("VIP 特权"));
    }
}

TEST_F(Vip, ShowsLevelBenefitsAndRemembersSelectedTab) {
    openPanel(1, 60);
    EXPECT_TRUE(sees("VIP 1"));
    tap("VIP3");
    tap("VIP3");  // a second tap must keep the tab selected
    play(0.3);
    saveScreenshot("vip-third");
    EXPECT_TRUE(sees("VIP 3"));
    // No time is played between these two taps, so the second one must win even if the first
    // switch hasn't finished.
    tapInstantly(centerOfText("VIP2"));
    tapInstantly(centerOfText("VIP1"));
    play(0.5);
    EXPECT_TRUE(sees("VIP 1"));
    // The tab differs from the player's level 1, so finding "VIP 4" after reopening proves that
    // the choice was kept.
    tap("VIP4");
    closePanel();
    openPanel(1, 60);
    EXPECT_TRUE(sees("VIP 4"));
}

using VipInTown = InTown;

TEST_F(VipInTown, VipButtonOpensVipPanel) {
    enterTown();
    tap("VIP");
    play(0.5);
    saveScreenshot("vip-town");
    EXPECT_TRUE(sees("VIP 特权"));
}

}  // namespace
