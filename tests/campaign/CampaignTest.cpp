// Tests for the campaign scene: dialogues, battles, chapters, levels, and the tutorial.
#include "Entity/Game/EventData/EventList.pb.h"
#include "campaign/Campaign.h"
#include "scene/battle_result/ResultScene.h"

using namespace qorv;

namespace {

// Adds the way through a battle to the campaign fixture: `playBattleAndSkipResult` runs from the
// start of the fight to the result, `leaveResult` closes whatever follows, and `arrivesAt`
// confirms the next scene. The tests set the player's level or the server's answers first and
// enter the scene afterwards, since entering is what makes the client load its progress.
class Campaign : public InCampaign {
protected:
    /// Waits until the battle has ended, and skips the animations of its result.
    static void playBattleAndSkipResult() {
        ASSERT_TRUE(playUntil([] { return scene<scene::battle_result::Scene>() != nullptr; }));
        ASSERT_TRUE(waitFor("跳过"));
        tap("跳过");
    }
    /// Closes the rewards, the card draw and any other popups until the result scene has closed.
    static void leaveResult() {
        // The condition also does the work: each call makes at most one tap and returns false, so
        // that time passes and the popup can react before the next check.
        ASSERT_TRUE(playUntil([] {
            if (!scene<scene::battle_result::Scene>()) return true;
            // Which popups appear depends on the battle, so the first matching button is tapped. A
            // popup with none of these texts is closed by a tap outside it.
            for (const char* const text : {"收下", "离开", "继续"})
                if (sees(text)) {
                    tap(text);
                    return false;
                }
            constexpr engine::Point kOutsidePopup{240, 310};
            tap(kOutsidePopup);
            return false;
        }));
    }
    template <class Scene>
    static bool arrivesAt() {
        // The result is stored before the extra 1.5 s, which give the new scene time to settle
        // before the caller taps something.
        const bool hasArrived = playUntil([] { return scene<Scene>() != nullptr; });
        play(1.5);
        return hasArrived;
    }
};

TEST_F(Campaign, ShowsStoryOnlyInFirstBattleOfLevel) {
    enterAtLevel(30);
    saveScreenshot("1-new");
    tap(kBattleButton);
    play(0.5);
    EXPECT_EQ(support::server().countRequests("Battle/LevelChallenge"), 0u)
        << "the battle must not start before the story ends";
    // Each tap moves the story on. Eight are enough to get through it.
    for (int i = 0; i < 8; ++i) tap(kScreenCenter);
    playBattleAndSkipResult();
    ASSERT_TRUE(waitFor("只是个开始。")) << "the first victory must be followed by a story";
    for (int i = 0; i < 4; ++i) tap(kScreenCenter);
    leaveResult();
    ASSERT_TRUE(arrivesAt<scene::campaign::Scene>());
    saveScreenshot("2-back");
    // The button has one of two texts, depending on whether the player owns sweep items.
    EXPECT_TRUE(sees("扫荡") || sees("购买扫荡令")) << "a level with three stars can be swept";

    tap(kBattleButton);
    // The count includes the first battle, hence 2. No taps are made here, so a story would hold
    // back the request and the wait would fail.
    EXPECT_TRUE(playUntil([] { return support::server().countRequests("Battle/LevelChallenge") == 2; }))
        << "the second battle must start without a story";
}

TEST_F(Campaign, TapExpandsOrCollapsesLevelDetails) {
    enterAtLevel(30);
    // Remembered to check at the end that the list can return to its original position.
    const float oldX = centerOfText("山贼营地").x;
    tap("山贼营地");
    play(0.6);
    saveScreenshot("3-unfolded");
    EXPECT_TRUE(sees("可能获得"));
    // The screen is 480 wide, so its middle is 240. The name is 75 left of the middle of the
    // expanded level, at 165.
    EXPECT_NEAR(centerOfText("山贼营地").x, 240 - 75, 2) << "the expanded level must be in the middle of the screen";
    tap("山贼营地");
    play(0.6);
    EXPECT_FALSE(sees("可能获得"));
    constexpr engine::Point kScrollLeftButton{17, 110};
    tap(kScrollLeftButton);
    play(0.5);
    EXPECT_NEAR(centerOfText("山贼营地").x, oldX, 1);
}

TEST_F(Campaign, SwitchesToNewlyUnlockedChapter) {
    enterAtLevel(5);
    tap("沉船海岸");
    play(1);
    EXPECT_TRUE(sees("雾中哨岗")) << "a locked chapter can't be opened";

    // Unlock the second chapter while the campaign scene is open.
    auto& secondChapter = *campaign_data::CampaignData::get(kCampaign).chapterForIndex(1);
    // Unlocks the chapter in the client's data the way an update from the server would. The
    // server's own data stays unchanged.
    pb::entity::game::common::Diff_ChapterDiff chapterDiff;
    chapterDiff.mutable_chapter()->set_state(pb::entity::game::campaign_data::Chapter::NORMAL);
    secondChapter.updateWithDiff(chapterDiff);
    // Queued after the data has changed, so that the chapter is already open when the event is
    // announced and the scene switches to it.
    queueMission(std::make_shared<mission::EnableChapter>(20102));
    ASSERT_TRUE(waitFor("新章节已开启！"));
    ASSERT_TRUE(waitFor("礁石浅滩"));
    play(3);
    saveScreenshot("4-new-chapter");
    // Three taps without a pause. The last one must win, even if earlier changes are still in
    // progress.
    tap("晨雾山道");
    tap("沉船海岸");
    tap("晨雾山道");
    play(1);
    EXPECT_TRUE(sees("独眼首领"));
}

// The level list recycles its icons. After a chapter change, the icon that was tapped last may show a different level.
// The list must not scroll to that level.
TEST_F(Campaign, ChapterChangeResetsSelectedLevel) {
    using pb::entity::game::campaign_data::Chapter;
    // The level passed to the callback is ignored. The callback serves to open every chapter on
    // the server, and `enter` below passes this state to the client.
    changeLevel([](sandbox::Player& player, Level&) {
        for (Chapter& chapter : *player.mutable_campaign()->mutable_chapters()) chapter.set_state(Chapter::NORMAL);
    });
    enter();
    // Selects the first level. Switching to the other chapter and back must then forget this
    // selection.
    tap("雾中哨岗");
    for (const char* chapter : {"沉船海岸", "晨雾山道"}) {
        tap(chapter);
        play(1.5);
    }
    EXPECT_TRUE(sees("雾中哨岗"));
}

TEST_F(Campaign, ScrollsToRequestedLevel) {
    InTown::updatePlayerState([](auto& state) { state.mutable_player()->mutable_status()->set_level(30); });
    // The fifth level is far enough along the list that the first one is scrolled out of view.
    enter({.campaignClassId = kCampaign, .chapterClassId = 20101, .levelClassId = 21005});
    EXPECT_TRUE(sees("独眼首领"));
    EXPECT_FALSE(sees("雾中哨岗"));
    enter({.campaignClassId = kCampaign, .chapterClassId = 20102});
    EXPECT_TRUE(sees("深海之主")) << "without a requested level, the list scrolls to the last available one";
    // An unknown chapter must not leave the scene empty: the first chapter is shown instead.
    enter({.campaignClassId = kCampaign, .chapterClassId = 99});
    EXPECT_TRUE(sees("独眼首领"));
}

TEST_F(Campaign, FailedProgressRequestCanBeRetriedOrCancelled) {
    // Must be set before entering, because the scene requests the progress when it opens. The
    // error applies to one request, so the retry succeeds.
    support::server().setNextError("Game/CampaignGet", 5, "山路塌了");
    enterAtLevel(30);
    tap("重试");
    EXPECT_TRUE(waitFor("雾中哨岗"));
    support::server().setNextError("Game/CampaignGet", 5, "山路塌了");
    enter();
    tap("取消");
    EXPECT_TRUE(arrivesAt<scene::town::Scene>());
    EXPECT_TRUE(sees("穿过迷雾的远征")) << "the town must open the battle selection";
}

// The response to the first request is lost: the player has won and unlocked the next level on the server, but the
// client doesn't receive this change until the retry.
TEST_F(Campaign, RetryAfterLostResponseUnlocksNextLevel) {
    // A failed ASSERT inside a helper leaves just that helper. This wrapper also stops the test,
    // which would otherwise go on without the retry dialog.
    ASSERT_NO_FATAL_FAILURE(loseResponseToFirstVictory());
    play(0.5);
    // Looks the campaign up again at each call, so it can be used both for the check before the
    // retry and as the condition to wait for.
    const auto isNextLevelUnlocked = [] {
        return campaign_data::CampaignData::get(kCampaign).isLevelEnabled(20101, 21002);
    };
    EXPECT_FALSE(isNextLevelUnlocked());
    tap("重试");
    EXPECT_TRUE(playUntil(isNextLevelUnlocked));
}

// The response to the battle request is lost, and a background sync marks the level as won before the player continues.
// The battle must still count as the first victory in this level.
TEST_F(Campaign, FirstVictoryStoryAppearsDespiteEarlierSync) {
    for (const std::string decision : {"重试", "取消"}) {
        SCOPED_TRACE(decision);
        // The first round leaves the level won on the server, so the second round has to mark it
        // as new again.
        changeLevel([](sandbox::Player&, Level& level) { level.set_first_time_challenge(true); });
        ASSERT_NO_FATAL_FAILURE(loseResponseToFirstVictory());
        // Restarting the sync brings the victory to the client while the retry dialog is still
        // open. The assertion below makes sure that this really happened, as the test would prove
        // nothing otherwise.
        net::BackgroundSyncClient::instance()->restart();
        play(0.5);
        const auto chapter = campaign_data::CampaignData::get(kCampaign).chapterForIndex(0);
        ASSERT_FALSE(chapter->levelForClassId(kFirstLevel)->firstTimeChallenge);
        tap(decision);
        play(0.5);
        // The battle is shown after either decision, because the victory is already recorded.
        // Cancelling doesn't lead back to the level list here.
        playBattleAndSkipResult();
        EXPECT_TRUE(waitFor("只是个开始。"));
    }
}

// --- Tutorial

class CampaignTutorial : public Campaign {};

TEST_F(CampaignTutorial, LeadsThroughTwoBattlesBackToTown) {
    // Sets the level on the server and loads the progress. The second `enter` reopens the scene
    // with the tutorial.
    enterAtLevel(30);
    enter({.campaignClassId = kCampaign, .tutorial = scene::battle::TutorialBattle::kFirstBattle});
    ASSERT_TRUE(waitFor("山贼守着哨岗"));
    play(0.5);
    saveScreenshot("5-first");
    tap(kExitButton);
    EXPECT_TRUE(scene<scene::campaign::Scene>()) << "the tutorial must block everything except the battle button";
    tap(kBattleButton);
    playBattleAndSkipResult();
    leaveResult();

    ASSERT_TRUE(waitFor("断桥那边还有敌人"));
    play(0.5);
    saveScreenshot("6-second");
    // The second level's button is in the same row, 134 to the right: 101 + 134 = 235.
    const engine::Point secondBattleButton = kBattleButton + engine::Point{134, 0};
    tap(secondBattleButton);
    playBattleAndSkipResult();
    leaveResult();

    ASSERT_TRUE(waitFor("返回城镇"));
    play(0.5);
    saveScreenshot("7-back");
    // In this last step the roles are reversed: the battle button is blocked, so the count stays
    // at 2, and the exit button works.
    tap(kBattleButton);
    EXPECT_EQ(support::server().countRequests("Battle/LevelChallenge"), 2u);
    tap(kExitButton);
    EXPECT_TRUE(arrivesAt<scene::town::Scene>());
}

TEST_F(CampaignTutorial, EndsWhenBattleIsCancelled) {
    // Changes no values, but the call is still needed: it creates the campaign progress on the
    // server and copies the resulting player into the fixture, from which `enter` takes it.
    changeLevel([](auto&, Level&) {});
    enter({.campaignClassId = kCampaign, .tutorial = scene::battle::TutorialBattle::kFirstBattle});
    ASSERT_TRUE(waitFor("山贼守着哨岗"));
    play(0.5);
    support::server().setNextError("Battle/LevelChallenge", 5, "道路不通");
    tap(kBattleButton);
    ASSERT_TRUE(waitFor("取消"));
    play(0.5);
    tap("取消");
    play(0.5);
    // During the tutorial this button is blocked, so reaching the town proves that cancelling the
    // battle has ended it.
    tap(kExitButton);
    EXPECT_TRUE(arrivesAt<scene::town::Scene>());
}

TEST_F(CampaignTutorial, SkipsStepForLockedLevel) {
    // At level 1 with no victories, the second level is still locked, so the tutorial has no
    // battle to point at.
    enterAtLevel(1);
    enter({.campaignClassId = kCampaign, .tutorial = scene::battle::TutorialBattle::kSecondBattle});
    // Leaves ample time for the message to appear, so that its absence means the step was skipped
    // and not just delayed.
    play(5);
    EXPECT_FALSE(sees("断桥那边还有敌人"));
    tap(kExitButton);
    EXPECT_TRUE(arrivesAt<scene::town::Scene>());
}

}  // namespace
