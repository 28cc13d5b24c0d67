// Tests for the popup that shows dialogues before and after battles. It must skip dialogues that are missing from the
// game tables.
#include "engine/Timeline.h"
#include "panel/conversation/ConversationPanel.h"
#include "panels/Popups.h"
#include "utility/Binding.h"

using namespace qorv;
using panel::conversation::Avatar;
using panel::conversation::ConversationPanel;
using panel::conversation::ConversationUi;
using panel::conversation::DialogueIds;

namespace {

/// Dialogue IDs from the game tables. Each dialogue is a single line by one speaker.
constexpr std::uint32_t kHeroSpeaks = 23001, kRobberSpeaks = 23002, kHeroSpeaksAgain = 23003, kNarratorSpeaks = 23004,
                        kPlayerSpeaks = 23005;
constexpr std::uint32_t kMissingDialogue = 7;

class Conversation : public Popups {
protected:
    Conversation() {
        changePlayer([](auto& player) { player.mutable_status()->set_name("$NAME$"); });
    }
    void startDialogues(std::initializer_list<std::uint32_t> ids) {
        panel->setDialogues(DialogueIds(ids.begin(), ids.end()));
        startOpeningPopup(panel);
    }
    /// Returns the timelines that the left and right portraits are playing.
    std::pair<std::string, std::string> portraitTimelines() const {
        const auto avatars = findNodes<Avatar>(panel.get());
        return {timelinePlayerOf(avatars.at(0))->runningTimeline(), timelinePlayerOf(avatars.at(1))->runningTimeline()};
    }
    /// Returns whether at least one portrait is visible.
    bool hasPortraits() const {
        const auto avatars = findNodes<Avatar>(panel.get());
        return std::any_of(avatars.begin(), avatars.end(),
                           [](const Avatar* avatar) { return avatar->children().front()->opacity() > 0; });
    }
    const engine::Ref<ConversationPanel> panel = createNode<ConversationPanel>();
};

TEST_F(Conversation, AnimatesPortraitsWhenSpeakerChanges) {
    startDialogues({kNarratorSpeaks, kHeroSpeaks, kRobberSpeaks, kMissingDialogue, kHeroSpeaksAgain, kPlayerSpeaks,
                    kNarratorSpeaks});
    tapInstantly({240, 160});  // ignored while the popup is opening, so that no line is skipped
    play(0.5);
    EXPECT_TRUE(sees("太阳还没有升起"));
    EXPECT_FALSE(hasPortraits());
    saveScreenshot("conversation-narrator");

    struct Step {
        const char *speaker, *text;
        const char *leftTimeline, *rightTimeline;  // expected timelines of the two portraits
    };
    int screenshotNumber = 0;
    for (const Step& step : std::initializer_list<Step>{{"赤焰剑士", "雾里有人", "enter", ""},
                                                        {"山贼", "留下你们的金币", "inactivated", "enter"},
                                                        {"赤焰剑士", "只是个开始", "activated", "inactivated"},
                                                        {"$NAME$", "我是$NAME$。让开", "activated", ""},
                                                        {"旁白", "太阳还没有升起", "exit", "exit"}}) {
        SCOPED_TRACE(step.text);
        tapInstantly({240, 160});
        EXPECT_THAT(portraitTimelines(), testing::Pair(step.leftTimeline, step.rightTimeline));
        play(0.5);
        EXPECT_TRUE(sees(step.speaker));
        EXPECT_TRUE(sees(step.text));
        ++screenshotNumber;
        saveScreenshot("conversation-" + std::to_string(screenshotNumber));
    }
    EXPECT_EQ(closeReason, -1);
    tapInstantly({240, 160});
    tapInstantly({240, 160});
    play(0.5);
    EXPECT_EQ(closeReason, ConversationUi::kFinished);
}

TEST_F(Conversation, ReopenedDialogueShowsNoOldPortraits) {
    startDialogues({kRobberSpeaks});
    play(0.5);
    tapInstantly({240, 160});
    playWithoutWaiting(0.1);
    panel->removeFromParent();  // close the popup while its portraits are still disappearing
    startDialogues({kNarratorSpeaks, kRobberSpeaks});
    playWithoutWaiting(0.1);
    EXPECT_FALSE(hasPortraits());
    EXPECT_FALSE(sees("留下你们的金币"));
    play(0.5);
    tapInstantly({240, 160});
    EXPECT_EQ(portraitTimelines().second, "enter");
}

TEST_F(Conversation, ClosesWhenNoDialogueIsLeft) {
    for (const auto& ids : {std::initializer_list<std::uint32_t>{}, {kMissingDialogue, kMissingDialogue}}) {
        startDialogues(ids);
        play(1);
        EXPECT_EQ(closeReason, ConversationUi::kFinished);
    }
    startDialogues({kHeroSpeaks, kMissingDialogue});
    play(1);
    EXPECT_EQ(closeReason, -1);
    tapInstantly({240, 160});
    play(0.5);
    EXPECT_EQ(closeReason, ConversationUi::kFinished);
}

}  // namespace
