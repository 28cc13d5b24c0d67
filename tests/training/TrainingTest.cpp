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
using Offer = pb::entity::game::user_data::HeroDevelopOutputData;
using Status = pb::entity::game::user_data::Hero_Status;

namespace {

constexpr const char* kDevelop = "UserData/HeroDevelop";
constexpr const char* kConfirm = "UserData/HeroDevelopConfirm";
constexpr const char* kRefresh = "UserData/FormationRefresh";
constexpr engine::Point kBack{22, 284};

class Training : public Heroes {
protected:
    Training() { setItems(kTrainPotion, 200); }
    /// Opens the training scene for a hero. The default is hero 1002, who is in the formation.
    void enter(unsigned classId = 1002, scene::Ident returnTo = scene::Ident::kHeroManage) {
        leaveTo([&] { routes::toTraining(returnTo, heroOfClass(classId)); });
        arrive<scene::train::Scene>();
    }
    /// Returns the proposed attribute changes that the game server has stored.
    static Offer offer() {
        Offer result;
        support::server().changePlayer([&](sandbox::PlayerState& state) { result = state.training().result(); });
        return result;
    }
    static Status statusOnServer(unsigned heroId) {
        Status status;
        support::server().changePlayer([&](sandbox::PlayerState& state) {
            status = sandbox::findHero(*state.mutable_player(), heroId)->status();
        });
        return status;
    }
    static bool isHome() { return scene<scene::hero::ManageScene>() != nullptr; }
    static void offerNext(const std::string& changes) {
        pb::contract::game::user_data::HeroDevelopOutput output;
        *output.mutable_data() = support::parseText<Offer>(changes);
        support::server().setNextResponse(kDevelop, output);
    }
    static void accept() {
        ASSERT_TRUE(waitFor("接受"));
        play(0.5);
        tap("接受");
        play(0.5);
    }
};

TEST_F(Training, AttributesChangeOnlyAfterAcceptance) {
    enter();
    picture("training");
    const auto hero = heroOfClass(1002);
    const Status before = hero->message().status();
    EXPECT_TRUE(sees(std::to_string(before.attack())));
    tap("精心培养十次");
    EXPECT_TRUE(sees("50"));
    press({408, 30});
    ASSERT_TRUE(waitFor("接受"));
    play(0.5);
    picture("training-offer");
    EXPECT_EQ(hero->message().status().SerializeAsString(), before.SerializeAsString())
        << "the result isn't accepted yet";
    const Offer offered = offer();
    ASSERT_GT(offered.modifier_changes_size(), 0);
    accept();
    picture("training-accepted");
    EXPECT_TRUE(sees("150")) << "the number of remaining potions";
    const auto sent = support::server().lastRequest<pb::contract::game::user_data::HeroDevelopConfirmInput>(kConfirm);
    EXPECT_EQ(sent.data().modifier_changes_size(), offered.modifier_changes_size());
    for (const auto& change : offered.modifier_changes()) EXPECT_TRUE(sees(std::to_string(change.to_value())));
    EXPECT_TRUE(sees(std::to_string(offered.potential_to())));
    EXPECT_EQ(hero->message().status().SerializeAsString(), statusOnServer(hero->key()).SerializeAsString());
    EXPECT_NE(hero->message().status().SerializeAsString(), before.SerializeAsString());

    tap(kBack);
    ASSERT_TRUE(playUntil(isHome));
    EXPECT_EQ(support::server().countRequests(kRefresh), 1u) << "the hero is in the formation, which must be refreshed";
}

TEST_F(Training, DiscardedResultLeavesHeroUnchanged) {
    enter();
    const std::string before = heroOfClass(1002)->message().SerializePartialAsString();
    press({408, 30});
    press({408, 30});
    press(kBack);
    ASSERT_TRUE(waitFor("放弃"));
    EXPECT_EQ(support::server().countRequests(kDevelop), 1u) << "taps must be ignored during the request";
    play(0.5);
    tap("放弃");
    play(0.2);
    EXPECT_TRUE(sees("已放弃培养结果。"));
    play(3);
    tap(kBack);
    ASSERT_TRUE(playUntil(isHome));
    EXPECT_EQ(support::server().countRequests(kConfirm), 0u);
    EXPECT_EQ(support::server().countRequests(kRefresh), 0u);
    EXPECT_EQ(heroOfClass(1002)->message().SerializePartialAsString(), before);
}

TEST_F(Training, RequiresEnoughPotionsForSelectedType) {
    const struct {
        const char* way;
        unsigned potions;
        bool isEnough;
    } cases[] = {
        {"普通培养", 4, false}, {"普通培养", 5, true}, {"普通培养十次", 49, false}, {"普通培养十次", 50, true},
        {"精心培养", 4, false}, {"精心培养", 5, true}, {"精心培养十次", 49, false}, {"精心培养十次", 50, true},
    };
    for (const auto& [way, potions, isEnough] : cases) {
        setItems(kTrainPotion, potions);
        enter();
        tap(way);
        press({408, 30});
        play(1);
        EXPECT_EQ(sees("接受"), isEnough) << way << potions;
        EXPECT_EQ(sees("培养药水不足。去竞技场获取吗？"), !isEnough) << way << potions;
    }
}

TEST_F(Training, ShowsLossesAndIgnoresInvalidChanges) {
    enter();
    const unsigned attack = heroOfClass(1002)->message().status().attack();
    offerNext(R"(potions_from: 9 potions_to: 4 potential_from: 30 potential_to: 29
        modifier_changes { type: ATTACK from_value: 0 to_value: 0 delta_value: -3 }
        modifier_changes { type: ATTACK from_value: 0 to_value: 0 delta_value: 8000 }
        modifier_changes { type: SPEED from_value: 0 to_value: 0 delta_value: -2000 }
        modifier_changes { type: DEFENSE from_value: 0 to_value: 7777 })");
    press({408, 30});
    ASSERT_TRUE(waitFor("接受"));
    play(0.5);
    picture("training-loss");
    EXPECT_TRUE(sees(std::to_string(attack)));
    EXPECT_TRUE(sees("3"));
    EXPECT_FALSE(sees("8000")) << "only the first change of each attribute counts";
    EXPECT_FALSE(sees("7777")) << "a change without a delta is ignored";
    const unsigned speed = heroOfClass(1002)->message().status().speed();
    EXPECT_TRUE(sees(std::to_string(speed))) << "the loss is limited to the hero's current speed";
    const auto labels = all<control::ValueChangingLabel>(scene<scene::train::Scene>());
    EXPECT_EQ(labels.size(), 6u);
}

TEST_F(Training, RetryAppliesAcceptedResult) {
    enter();
    tap("精心培养十次");
    press({408, 30});
    support::server().loseNextResponse(kConfirm);
    accept();
    ASSERT_TRUE(waitFor("重试"));
    const auto hero = heroOfClass(1002);
    EXPECT_NE(hero->message().status().SerializeAsString(), statusOnServer(hero->key()).SerializeAsString());
    play(0.5);
    tap("重试");
    play(0.5);
    EXPECT_FALSE(sees("重试"));
    EXPECT_EQ(hero->message().status().SerializeAsString(), statusOnServer(hero->key()).SerializeAsString());
}

TEST_F(Training, LastPotionsCanBeUsedAgainAfterLostResponse) {
    setItems(kTrainPotion, 5);
    enter();
    support::server().loseNextResponse(kDevelop);
    press({408, 30});
    cancelAndSync();
    press({408, 30});
    accept();
    EXPECT_EQ(support::server().countRequests(kConfirm), 1u);
}

// The server only stores the latest result. After a lost response, the same training shows its first result again, even
// if the player has discarded another one since then.
TEST_F(Training, NeverAppliesDiscardedResult) {
    enter();
    const unsigned heroId = heroOfClass(1002)->key();
    const std::string before = statusOnServer(heroId).SerializeAsString();
    support::server().loseNextResponse(kDevelop);
    press({408, 30});
    ASSERT_TRUE(waitFor("取消"));
    play(0.5);
    tap("取消");
    tap("精心培养十次");
    press({408, 30});
    ASSERT_TRUE(waitFor("放弃"));
    play(0.5);
    tap("放弃");
    play(3);
    tap("普通培养");
    press({408, 30});
    accept();
    EXPECT_EQ(support::server().countRequests(kConfirm), 1u);
    EXPECT_EQ(statusOnServer(heroId).SerializeAsString(), before);
}

TEST_F(Training, StaysOpenIfFormationRefreshFails) {
    enter();
    press({408, 30});
    accept();
    support::server().setNextError(kRefresh, 9, "服务器正忙");
    tap(kBack);
    ASSERT_TRUE(waitFor("服务器正忙"));
    play(0.5);
    tap("取消");
    play(0.5);
    ASSERT_TRUE(scene<scene::train::Scene>());
    tap(kBack);
    EXPECT_TRUE(playUntil(isHome));
    EXPECT_EQ(support::server().countRequests(kRefresh), 2u);
}

TEST_F(Training, SkipsFormationRefreshForReserveHero) {
    change([this](sandbox::Player& player) { add(player, 1010, 3); });
    enter(1010, scene::Ident::kFormation);
    press({408, 30});
    accept();
    tap(kBack);
    EXPECT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
    EXPECT_EQ(support::server().countRequests(kRefresh), 0u);
}

TEST_F(Training, ReturnsIfHeroCannotBeLoaded) {
    support::server().setNextError("UserData/HeroGet", 9, "服务器正忙");
    enter();
    ASSERT_TRUE(waitFor("服务器正忙"));
    play(0.5);
    tap("取消");
    EXPECT_TRUE(playUntil(isHome));
}

class TrainingTutorial : public Training {
protected:
    void SetUp() override {
        leaveTo([] { routes::toHeroes(kHeroSouls); });
        arrive<scene::hero::ManageScene>();
        all<scene::hero::ManageUi>(scene<scene::hero::ManageScene>()).front()->saveState();
        routes::toHeroesGuided();
        ASSERT_TRUE(waitFor("点击“培养”，让第一位英雄变得更强。"));
        play(1);
        tap(engine::Point{392, middle("霜语法师").y});
        ASSERT_TRUE(waitFor(kLesson));
        play(1);
    }
    static constexpr auto kLesson = "点击“培养”，看看这位英雄能变得多强。";
};

TEST_F(TrainingTutorial, EndsAfterFirstTrainingResult) {
    picture("training-lesson");
    tap(kBack);
    tap(engine::Point{408, 76});  // the "train ten times" button, whose text is covered by the tutorial's hand
    tap(engine::Point{408, 30});
    accept();
    EXPECT_TRUE(sees("195")) << "the tutorial must block the other training types";
    EXPECT_FALSE(sees(kLesson));
    tap(kBack);
    EXPECT_TRUE(playUntil(isHome));
}

TEST_F(TrainingTutorial, WaitsWhileErrorMessageIsShown) {
    support::server().setNextError("UserData/HeroGet", 9, "找不到他");
    routes::toTrainingGuided(scene::Ident::kHeroManage, heroOfClass(1002));
    ASSERT_TRUE(waitFor("找不到他"));
    play(5);
    tap("重试");
    EXPECT_TRUE(waitFor(kLesson));
}

TEST_F(TrainingTutorial, EndsIfPotionsAreMissing) {
    setItems(kTrainPotion, 4);
    tap(engine::Point{408, 30});
    play(0.5);
    tap("取消");
    play(0.5);
    EXPECT_FALSE(sees(kLesson));
    tap(kBack);
    EXPECT_TRUE(playUntil(isHome));
}

}  // namespace
