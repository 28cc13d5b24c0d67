// Tests for the scene in which the player trains heroes: the attribute changes that the server proposes, accepting
// them, and leaving the scene.
#include "Contract/Game/UserData/HeroDevelopConfirmInput.pb.h"
#include "Contract/Game/UserData/HeroDevelopOutput.pb.h"
#include "Entity/Game/EventData/Feature.pb.h"
#include "Routes.h"
#include "heroes/Heroes.h"
#include "scene/formation/FormationScene.h"
#include "scene/hero/ManageScene.h"
#include "scene/train/TrainScene.h"

using namespace qorv;
using TrainingResult = pb::entity::game::user_data::HeroDevelopOutputData;
using Status = pb::entity::game::user_data::Hero_Status;

namespace {

constexpr const char* kTrainPath = "UserData/HeroDevelop";
constexpr const char* kConfirmPath = "UserData/HeroDevelopConfirm";
constexpr const char* kRefreshPath = "UserData/FormationRefresh";
constexpr engine::Point kBackButton{22, 284}, kTrainButton{408, 30}, kTrainTenTimesButton{408, 76};

class Training : public Heroes {
protected:
    Training() { setItems(kTrainPotion, 200); }
    /// Opens the training scene for a hero. The default hero is in the formation.
    void enter(unsigned classId = 1002, scene::Ident returnTo = scene::Ident::kHeroManage) {
        openFromEmptyScene([&] { routes::toTraining(returnTo, heroOfClass(classId)); });
        waitForScene<scene::train::Scene>();
    }
    /// Returns the proposed attribute changes that the game server has stored.
    static TrainingResult resultOnServer() {
        TrainingResult result;
        support::server().updateTestPlayer([&](sandbox::PlayerState& state) { result = state.training().result(); });
        return result;
    }
    static Status statusOnServer(unsigned heroId) {
        Status status;
        support::server().updateTestPlayer([&](sandbox::PlayerState& state) {
            status = sandbox::findHero(*state.mutable_player(), heroId)->status();
        });
        return status;
    }
    static bool isInHeroScene() { return scene<scene::hero::ManageScene>() != nullptr; }
    /// Sets the server's response to the next training request. `result` is in protobuf text format.
    static void setNextResult(const std::string& result) {
        pb::contract::game::user_data::HeroDevelopOutput output;
        *output.mutable_data() = support::parseText<TrainingResult>(result);
        support::server().setNextResponse(kTrainPath, output);
    }
    static void acceptResult() {
        ASSERT_TRUE(waitFor("接受"));
        play(0.5);
        tap("接受");
        play(0.5);
    }
};

TEST_F(Training, AttributesChangeOnlyAfterAcceptance) {
    enter();
    saveScreenshot("training");
    const auto hero = heroOfClass(kFrostwhisper);
    const Status oldStatus = hero->message().status();
    EXPECT_TRUE(sees(std::to_string(oldStatus.attack())));
    tap("精心培养十次");
    EXPECT_TRUE(sees("50"));
    tapInstantly(kTrainButton);
    ASSERT_TRUE(waitFor("接受"));
    play(0.5);
    saveScreenshot("training-offer");
    EXPECT_EQ(hero->message().status().SerializeAsString(), oldStatus.SerializeAsString())
        << "the result isn't accepted yet";
    const TrainingResult trainingResult = resultOnServer();
    ASSERT_GT(trainingResult.modifier_changes_size(), 0);
    acceptResult();
    saveScreenshot("training-accepted");
    EXPECT_TRUE(sees("150")) << "the number of remaining potions";
    const auto confirmRequest =
        support::server().lastRequest<pb::contract::game::user_data::HeroDevelopConfirmInput>(kConfirmPath);
    EXPECT_EQ(confirmRequest.data().modifier_changes_size(), trainingResult.modifier_changes_size());
    for (const auto& change : trainingResult.modifier_changes()) EXPECT_TRUE(sees(std::to_string(change.to_value())));
    EXPECT_TRUE(sees(std::to_string(trainingResult.potential_to())));
    EXPECT_EQ(hero->message().status().SerializeAsString(), statusOnServer(hero->key()).SerializeAsString());
    EXPECT_NE(hero->message().status().SerializeAsString(), oldStatus.SerializeAsString());

    tap(kBackButton);
    ASSERT_TRUE(playUntil(isInHeroScene));
    EXPECT_EQ(support::server().countRequests(kRefreshPath), 1u)
        << "the hero is in the formation, which must be refreshed";
}

TEST_F(Training, DiscardedResultLeavesHeroUnchanged) {
    enter();
    const std::string oldHero = heroOfClass(kFrostwhisper)->message().SerializePartialAsString();
    tapInstantly(kTrainButton);
    tapInstantly(kTrainButton);
    tapInstantly(kBackButton);
    ASSERT_TRUE(waitFor("放弃"));
    EXPECT_EQ(support::server().countRequests(kTrainPath), 1u) << "taps must be ignored during the request";
    play(0.5);
    tap("放弃");
    play(0.2);
    EXPECT_TRUE(sees("已放弃培养结果。"));
    play(3);
    tap(kBackButton);
    ASSERT_TRUE(playUntil(isInHeroScene));
    EXPECT_EQ(support::server().countRequests(kConfirmPath), 0u);
    EXPECT_EQ(support::server().countRequests(kRefreshPath), 0u);
    EXPECT_EQ(heroOfClass(kFrostwhisper)->message().SerializePartialAsString(), oldHero);
}

TEST_F(Training, RequiresEnoughPotionsForSelectedType) {
    const struct {
        const char* trainingType;
        unsigned potions;
        bool isEnough;
    } cases[] = {
        {"普通培养", 4, false}, {"普通培养", 5, true}, {"普通培养十次", 49, false}, {"普通培养十次", 50, true},
        {"精心培养", 4, false}, {"精心培养", 5, true}, {"精心培养十次", 49, false}, {"精心培养十次", 50, true},
    };
    for (const auto& [trainingType, potions, isEnough] : cases) {
        setItems(kTrainPotion, potions);
        enter();
        tap(trainingType);
        tapInstantly(kTrainButton);
        play(1);
        EXPECT_EQ(sees("接受"), isEnough) << trainingType << potions;
        EXPECT_EQ(sees("培养药水不足。去竞技场获取吗？"), !isEnough) << trainingType << potions;
    }
}

TEST_F(Training, ShowsLossesAndIgnoresInvalidChanges) {
    enter();
    const unsigned attack = heroOfClass(kFrostwhisper)->message().status().attack();
    setNextResult(R"(potions_from: 9 potions_to: 4 potential_from: 30 potential_to: 29
        modifier_changes { type: ATTACK from_value: 0 to_value: 0 delta_value: -3 }
        modifier_changes { type: ATTACK from_value: 0 to_value: 0 delta_value: 8000 }
        modifier_changes { type: SPEED from_value: 0 to_value: 0 delta_value: -2000 }
        modifier_changes { type: DEFENSE from_value: 0 to_value: 7777 })");
    tapInstantly(kTrainButton);
    ASSERT_TRUE(waitFor("接受"));
    play(0.5);
    saveScreenshot("training-loss");
    EXPECT_TRUE(sees(std::to_string(attack)));
    EXPECT_TRUE(sees("3"));
    EXPECT_FALSE(sees("8000")) << "only the first change of each attribute counts";
    EXPECT_FALSE(sees("7777")) << "a change without a delta is ignored";
    const unsigned speed = heroOfClass(kFrostwhisper)->message().status().speed();
    EXPECT_TRUE(sees(std::to_string(speed))) << "the loss is limited to the hero's current speed";
    const auto labels = findNodes<control::ValueChangingLabel>(scene<scene::train::Scene>());
    EXPECT_EQ(labels.size(), 6u);
}

TEST_F(Training, RetryAppliesAcceptedResult) {
    enter();
    tap("精心培养十次");
    tapInstantly(kTrainButton);
    support::server().loseNextResponse(kConfirmPath);
    acceptResult();
    ASSERT_TRUE(waitFor("重试"));
    const auto hero = heroOfClass(kFrostwhisper);
    EXPECT_NE(hero->message().status().SerializeAsString(), statusOnServer(hero->key()).SerializeAsString());
    play(0.5);
    tap("重试");
    play(0.5);
    EXPECT_FALSE(sees("重试"));
    EXPECT_EQ(hero->message().status().SerializeAsString(), statusOnServer(hero->key()).SerializeAsString());
}

// The training request fails, and so does its cancellation. The player has already paid, but hasn't received the
// result. The message box must therefore offer a retry, which fetches the result, but no "Cancel" button. The same must
// happen when the player accepts the result.
TEST_F(Training, DeliversPaidResultDespiteBadConnection) {
    setItems(kTrainPotion, 5);
    enter();
    const auto cancelWithoutConnection = [] {
        cancelFailedCall();
        ASSERT_TRUE(sees("重试"));
        saveScreenshot("training-retry-only");
        EXPECT_FALSE(sees("取消"));
        tap("重试");
    };
    for (int i = 0; i < 2; ++i) support::server().loseNextResponse(kTrainPath);
    tapInstantly(kTrainButton);
    cancelWithoutConnection();
    for (int i = 0; i < 2; ++i) support::server().loseNextResponse(kConfirmPath);
    acceptResult();
    cancelWithoutConnection();
    play(0.5);
    const Status status = statusOnServer(heroOfClass(kFrostwhisper)->key());
    for (const unsigned value : {status.attack(), status.speed(), status.potential()})
        EXPECT_TRUE(sees(std::to_string(value))) << value;
}

TEST_F(Training, OffersResultAgainAfterCancelledConfirmation) {
    enter();
    tapInstantly(kTrainButton);
    support::server().cutNextResponse(kConfirmPath);
    acceptResult();
    cancelFailedCall();
    acceptResult();
    EXPECT_EQ(resultOnServer().modifier_changes_size(), 0) << "the result must have been applied";
}

TEST_F(Training, StaysOpenIfFormationRefreshFails) {
    enter();
    tapInstantly(kTrainButton);
    acceptResult();
    support::server().setNextError(kRefreshPath, 9, "服务器正忙");
    tap(kBackButton);
    ASSERT_TRUE(waitFor("服务器正忙"));
    play(0.5);
    tap("取消");
    play(0.5);
    ASSERT_TRUE(scene<scene::train::Scene>());
    tap(kBackButton);
    EXPECT_TRUE(playUntil(isInHeroScene));
    EXPECT_EQ(support::server().countRequests(kRefreshPath), 2u);
}

TEST_F(Training, SkipsFormationRefreshForReserveHero) {
    changePlayer([this](sandbox::Player& player) { addHero(player, kMoonshade, 3); });
    enter(kMoonshade, scene::Ident::kFormation);
    tapInstantly(kTrainButton);
    acceptResult();
    tap(kBackButton);
    EXPECT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
    EXPECT_EQ(support::server().countRequests(kRefreshPath), 0u);
}

TEST_F(Training, ReturnsIfHeroCannotBeLoaded) {
    support::server().setNextError("UserData/HeroGet", 9, "服务器正忙");
    enter();
    ASSERT_TRUE(waitFor("服务器正忙"));
    play(0.5);
    tap("取消");
    EXPECT_TRUE(playUntil(isInHeroScene));
}

class TrainingTutorial : public Training {
protected:
    void SetUp() override {
        openFromEmptyScene([] { routes::toHeroes(kHeroSouls); });
        waitForScene<scene::hero::ManageScene>();
        findNodes<scene::hero::ManageUi>(scene<scene::hero::ManageScene>()).front()->saveState();
        routes::toHeroesTutorial();
        ASSERT_TRUE(waitFor("点击“培养”，让第一位英雄变得更强。"));
        play(1);
        const engine::Point trainButton{392, centerOfText("霜语法师").y};
        tap(trainButton);
        ASSERT_TRUE(waitFor(kTutorialText));
        play(1);
    }
    static constexpr auto kTutorialText = "点击“培养”，看看这位英雄能变得多强。";
};

TEST_F(TrainingTutorial, EndsAfterFirstTrainingResult) {
    saveScreenshot("training-lesson");
    tap(kBackButton);
    tap(kTrainTenTimesButton);  // tapped by position, because the tutorial's hand icon covers the button's text
    tap(kTrainButton);
    acceptResult();
    EXPECT_TRUE(sees("195")) << "the tutorial must block the other training types";
    EXPECT_FALSE(sees(kTutorialText));
    tap(kBackButton);
    EXPECT_TRUE(playUntil(isInHeroScene));
}

TEST_F(TrainingTutorial, WaitsWhileErrorMessageIsShown) {
    support::server().setNextError("UserData/HeroGet", 9, "找不到他");
    routes::toTrainingTutorial(scene::Ident::kHeroManage, heroOfClass(kFrostwhisper));
    ASSERT_TRUE(waitFor("找不到他"));
    play(5);
    tap("重试");
    EXPECT_TRUE(waitFor(kTutorialText));
}

TEST_F(TrainingTutorial, EndsIfPotionsAreMissing) {
    setItems(kTrainPotion, 4);
    tap(kTrainButton);
    play(0.5);
    tap("取消");
    play(0.5);
    EXPECT_FALSE(sees(kTutorialText));
    tap(kBackButton);
    EXPECT_TRUE(playUntil(isInHeroScene));
}

}  // namespace
