// Tests for entering an arena battle. A player without morale or attempts must first buy them with diamonds.
#include "Contract/Game/BattleData/BattleInput.pb.h"
#include "interface/Screen.h"
#include "scene/BattleEntryGameScene.h"
#include "user_data/PlayerData.h"
#include "user_data/ReplayData.h"

using namespace qorv;

namespace {

class Arena : public scene::BattleEntryGameScene {
public:
    Arena() : BattleEntryGameScene(Ident::kArena) {}
    std::shared_ptr<user_data::ReplayData> startedBattle;
    int chargeSceneVisits = 0;

private:
    void gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& replayData) override {
        startedBattle = replayData;
    }
    void gotoChargeScene() override { ++chargeSceneVisits; }
};

class BattleEntry : public Interface {
protected:
    BattleEntry() {
        arena = createNode<Arena>();
        engine::Director::instance().replace(arena.get());
        play(0.1);
    }
    struct Resources {
        unsigned morale, challenges, diamonds;
    };
    static void setPlayer(const Resources& resources) {
        user_data::schema::Player data;
        data.mutable_status()->set_player_id(7);
        data.mutable_status()->set_morale(resources.morale);
        data.mutable_status()->set_max_morale(10);
        data.mutable_status()->set_arena_left_challenge_times(resources.challenges);
        auto& item = *data.mutable_storage()->mutable_storage_item()->add_items();
        item.set_item_class_id(17002);  // diamonds
        item.set_quantity(resources.diamonds);
        user_data::PlayerData::instance().setPlayer(data);
    }
    engine::Ref<Arena> arena;
};

TEST_F(BattleEntry, StartsImmediatelyWithEnoughMoraleAndChallenges) {
    setPlayer({.morale = 5, .challenges = 2, .diamonds = 0});
    arena->enterBattle(11);
    play(0.5);
    ASSERT_TRUE(arena->startedBattle);
    EXPECT_EQ(arena->startedBattle->viewerPlayerId, 7u);
}

TEST_F(BattleEntry, BuysMissingMoraleOrOpensTopUp) {
    setPlayer({.morale = 0, .challenges = 2, .diamonds = 29});
    arena->enterBattle(11);
    play(0.4);
    saveScreenshot("battle-morale");
    EXPECT_TRUE(sees("30")) << "the missing morale costs 30 diamonds";
    tap("确定");
    play(0.4);
    tap("前往充值");
    EXPECT_EQ(arena->chargeSceneVisits, 1);
    EXPECT_FALSE(arena->startedBattle);

    // The player has just enough diamonds: 30 for morale and 20 for an attempt.
    setPlayer({.morale = 0, .challenges = 0, .diamonds = 50});
    arena->enterBattle(11);
    play(0.4);
    EXPECT_TRUE(sees("50"));
    tap("确定");
    play(0.5);
    EXPECT_TRUE(arena->startedBattle);
    using Input = pb::contract::game::battle_data::BattleInput;
    EXPECT_TRUE(support::server().lastRequest<Input>("Battle/fight").data().use_diamond());
}

}  // namespace
