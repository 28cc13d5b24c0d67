// Tests for the popup that is shown when the player has run out of energy or morale.
#include "panel/recover/RecoverPanel.h"
#include "panels/Popups.h"

using namespace qorv;
using namespace qorv::panel::recover;

namespace {

class Recovery : public Popups {
protected:
    void open(RecoverType type, unsigned items, unsigned used, unsigned level = 30) {
        change([&](auto& player) {
            auto& status = *player.mutable_status();
            status.set_level(level);
            status.set_vip_level(3);
            status.set_holy_water_max_times(5);
            status.set_drum_max_times(5);
            type == kEnergy ? status.set_holy_water_consumed_times(used) : status.set_drum_consumed_times(used);
            const unsigned item = type == kEnergy ? 17007 : 17008;
            EXPECT_TRUE(sandbox::removeItems(player, item, sandbox::countItems(player, item)));
            sandbox::giveItems(player, item, items);
        });
        const engine::Ref<RecoverPanel> panel = createNode<RecoverPanel>(type);
        show(panel);
    }
};

TEST_F(Recovery, UsesItemsBeforeDiamonds) {
    struct Case {
        RecoverType type;
        unsigned items, used;
        std::vector<const char*> texts;
        const char* button;
        int reason;
    };
    for (const Case& one : std::initializer_list<Case>{
             {kEnergy, 2, 3, {"体力不足", "剩余：2", "恢复 50 点体力", "3/5", "VIP 3"}, "饮用圣酒", kByItem},
             {kEnergy, 0, 0, {"钻石：50"}, "购买并饮用", kByDiamonds},
             {kMorale, 1, 4, {"士气不足", "剩余：1", "恢复 5 点士气", "4/5"}, "擂响战鼓", kByItem},
             {kMorale, 0, 0, {"钻石：30"}, "购买并擂鼓", kByDiamonds}}) {
        SCOPED_TRACE(one.button);
        open(one.type, one.items, one.used);
        picture("recover-" + std::to_string(one.type) + "-" + std::to_string(one.items));
        for (const char* const text : one.texts) EXPECT_TRUE(sees(text)) << text;
        tap(one.button);
        play(0.3);
        EXPECT_EQ(closed, one.reason);
    }
}

TEST_F(Recovery, RejectsRecoveryAfterDailyLimit) {
    open(kMorale, 1, 5);
    tap("擂响战鼓");
    picture("recover-limit");
    EXPECT_TRUE(sees("今天不能再擂响战鼓了。"));
    play(3);
    tap("前往战役");
    play(0.3);
    EXPECT_EQ(closed, kGo);
}

TEST_F(Recovery, OpensArenaOnlyIfUnlocked) {
    open(kEnergy, 0, 0, 1);
    tap("前往竞技场");
    play(3);
    EXPECT_EQ(closed, -1);
    open(kEnergy, 0, 0, 60);
    tap("前往竞技场");
    play(0.3);
    EXPECT_EQ(closed, kGo);
}

}  // namespace
