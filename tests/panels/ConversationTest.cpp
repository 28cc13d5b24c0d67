// Tests for the popup that shows dialogues before and after battles. It must skip dialogues that are missing from the
// game's tables.
#include "engine/Timeline.h"
#include "panel/conversation/ConversationPanel.h"
#include "panels/Popups.h"
#include "utility/Binding.h"

using namespace qorv;
using panel::conversation::Avatar;
using panel::conversation::ConversationPanel;
using panel::conversation::DialogueIds;

namespace {

constexpr std::uint32_t kHero = 23001, kRobber = 23002, kHeroAgain = 23003, kNarrator = 23004, kPlayer = 23005;
constexpr std::uint32_t kMissing = 7;

class Conversation : public Popups {
protected:
    Conversation() {
        change([](auto& player) { player.mutable_status()->set_name("$NAME$"); });
    }
    void tell(std::initializer_list<std::uint32_t> ids) {
        panel->setDialogues(DialogueIds(ids.begin(), ids.end()));
        add(panel);
    }
    /// Returns the timelines that the left and right portraits are playing.
    std::pair<std::string, std::string> moves() const {
        const auto avatars = all<Avatar>(panel.get());
        return {timelinesOf(avatars.at(0))->runningTimeline(), timelinesOf(avatars.at(1))->runningTimeline()};
    }
    /// Returns whether at least one portrait is visible.
    bool hasPortraits() const {
        const auto avatars = all<Avatar>(panel.get());
        return std::any_of(avatars.begin(), avatars.end(),
                           [](const Avatar* avatar) { return avatar->children().front()->opacity() > 0; });
    }
    const engine::Ref<ConversationPanel> panel = createNode<ConversationPanel>();
};

TEST_F(Conversation, AnimatesPortraitsWhenSpeakerChanges) {
    tell({kNarrator, kHero, kRobber, kMissing, kHeroAgain, kPlayer, kNarrator});
    press({240, 160});  // ignored while the popup is opening, so that no line is skipped
    play(0.5);
    EXPECT_TRUE(sees("太阳还没有升起"));
    EXPECT_FALSE(hasPortraits());
    picture("conversation-narrator");

    struct Step {
        const char *name, *text, *left, *right;
    };
    int number = 0;
    for (const Step& step : std::initializer_list<Step>{{"赤焰剑士", "雾里有人", "enter", ""},
                                                        {"山贼", "留下你们的金币", "inactivated", "enter"},
                                                        {"赤焰剑士", "只是个开始", "activated", "inactivated"},
                                                        {"$NAME$", "我是$NAME$。让开", "activated", ""},
                                                        {"旁白", "太阳还没有升起", "exit", "exit"}}) {
        SCOPED_TRACE(step.text);
        press({240, 160});
        EXPECT_THAT(moves(), testing::Pair(step.left, step.right));
        play(0.5);
        EXPECT_TRUE(sees(step.name));
        EXPECT_TRUE(sees(step.text));
        picture("conversation-" + std::to_string(++number));
    }
    EXPECT_EQ(closed, -1);
    press({240, 160});
    press({240, 160});
    play(0.5);
    EXPECT_EQ(closed, 10);
}

TEST_F(Conversation, ReopenedDialogueShowsNoOldPortraits) {
    tell({kRobber});
    play(0.5);
    press({240, 160});
    pass(0.1);
    panel->removeFromParent();  // close the popup while its portraits are still disappearing
    tell({kNarrator, kRobber});
    pass(0.1);
    EXPECT_FALSE(hasPortraits());
    EXPECT_FALSE(sees("留下你们的金币"));
    play(0.5);
    press({240, 160});
    EXPECT_EQ(moves().second, "enter");
}

TEST_F(Conversation, ClosesWhenNoDialogueIsLeft) {
    for (const auto& ids : {std::initializer_list<std::uint32_t>{}, {kMissing, kMissing}}) {
        tell(ids);
        play(1);
        EXPECT_EQ(closed, 10);
    }
    tell({kHero, kMissing});
    play(1);
    EXPECT_EQ(closed, -1);
    press({240, 160});
    play(0.5);
    EXPECT_EQ(closed, 10);
}

}  // namespace
