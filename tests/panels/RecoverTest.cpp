// Tests for the popup that is shown when the player has run out of energy or morale.
#include "panel/recover/RecoverPanel.h"
#include "panels/Popups.h"

using namespace qorv;
using namespace qorv::panel::recover;

namespace {

// Puts the player into an exact state, opens a new panel for energy or morale, and checks which
// button it offers and which reason it closes with. `openPopupFor()` does the setup, and
// `closeReason` from the base fixture carries the result back. It is reset to -1 at each opening,
// so -1 after a tap means that the popup is still open.
constexpr unsigned kHolyWater = 17007, kDrum = 17008;

class Recovery : public Popups {
protected:
    struct PlayerSetup {
        unsigned itemCount;
        unsigned usedToday;  // number of these items that the player has already used today
        unsigned level = 30;
    };
    // The player is changed before the panel is created, so the panel starts from the new figures.
    // The type is a constructor argument, which is why each call builds its own panel.
    void openPopupFor(RecoverType type, const PlayerSetup& setup) {
        changePlayer([&](auto& player) {
            auto& status = *player.mutable_status();
            status.set_level(setup.level);
            status.set_vip_level(3);
            status.set_holy_water_max_times(5);
            status.set_drum_max_times(5);
            if (type == kEnergy)
                status.set_holy_water_consumed_times(setup.usedToday);
            else
                status.set_drum_consumed_times(setup.usedToday);
            const unsigned itemClassId = type == kEnergy ? kHolyWater : kDrum;
            // Removing the whole stock first leaves the player with exactly `itemCount` items,
            // whatever the test player owned before.
            EXPECT_TRUE(sandbox::removeItems(player, itemClassId, sandbox::countItems(player, itemClassId)));
            sandbox::giveItems(player, itemClassId, setup.itemCount);
        });
        const engine::Ref<RecoverPanel> panel = createNode<RecoverPanel>(type);
        openPopup(panel);
    }
};

TEST_F(Recovery, UsesItemsBeforeDiamonds) {
    struct Case {
        RecoverType type;
        unsigned itemCount, usedToday;
        std::vector<const char*> texts;
        const char* button;
        int expectedReason;
    };
    // The stock decides the button. With 2 items the popup offers to use one, and with 0 it shows
    // a price in diamonds and offers to buy one.
    for (const Case& testCase : std::initializer_list<Case>{
             {kEnergy, 2, 3, {"体力不足", "剩余：2", "恢复 50 点体力", "3/5", "VIP 3"}, "饮用圣酒", kUseItem},
             {kEnergy, 0, 0, {"钻石：50"}, "购买并饮用", kPayDiamonds},
             {kMorale, 1, 4, {"士气不足", "剩余：1", "恢复 5 点士气", "4/5"}, "擂响战鼓", kUseItem},
             {kMorale, 0, 0, {"钻石：30"}, "购买并擂鼓", kPayDiamonds}}) {
        SCOPED_TRACE(testCase.button);
        openPopupFor(testCase.type, {.itemCount = testCase.itemCount, .usedToday = testCase.usedToday});
        saveScreenshot("recover-" + std::to_string(testCase.type) + "-" + std::to_string(testCase.itemCount));
        for (const char* const text : testCase.texts) EXPECT_TRUE(sees(text)) << text;
        tap(testCase.button);
        play(0.3);
        EXPECT_EQ(closeReason, testCase.expectedReason);
    }
}

TEST_F(Recovery, RejectsRecoveryAfterDailyLimit) {
    // All 5 of 5 uses are spent, so the drum in stock can't be used. The popup must stay open
    // after the refusal, because another of its buttons is tapped next.
    openPopupFor(kMorale, {.itemCount = 1, .usedToday = 5});
    tap("擂响战鼓");
    saveScreenshot("recover-limit");
    EXPECT_TRUE(sees("今天不能再擂响战鼓了。"));
    play(3);
    tap("前往战役");
    play(0.3);
    EXPECT_EQ(closeReason, kGoElsewhere);
}

TEST_F(Recovery, OpensArenaOnlyIfUnlocked) {
    openPopupFor(kEnergy, {.itemCount = 0, .usedToday = 0, .level = 1});
    tap("前往竞技场");
    play(3);
    EXPECT_EQ(closeReason, -1);
    openPopupFor(kEnergy, {.itemCount = 0, .usedToday = 0, .level = 60});
    tap("前往竞技场");
    play(0.3);
    EXPECT_EQ(closeReason, kGoElsewhere);
}

}  // namespace
