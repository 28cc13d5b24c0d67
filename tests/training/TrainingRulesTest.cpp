// Tests the game server's rules for training heroes and for transferring XP between them.
#include <map>

#include "Contract/Game/UserData/HeroDevelopConfirmInput.pb.h"
#include "Contract/Game/UserData/HeroDevelopConfirmOutput.pb.h"
#include "Contract/Game/UserData/HeroDevelopInput.pb.h"
#include "Contract/Game/UserData/HeroDevelopOutput.pb.h"
#include "Contract/Game/UserData/HeroInheritInput.pb.h"
#include "Contract/Game/UserData/HeroInheritOutput.pb.h"
#include "sandbox/Growth.h"
#include "sandbox/Inventory.h"
#include "support/World.h"

using namespace qorv::pb::contract::game::user_data;
using qorv::pb::entity::game::user_data::Hero;
using qorv::pb::entity::game::user_data::HeroDevelopInputData;

namespace {

class TrainingRules : public InWorld {
protected:
    TrainingRules() : InWorld(1003) { player.mutable_storage()->mutable_storage_item()->Clear(); }

    HeroDevelopOutput train(int type) {
        HeroDevelopInput input;
        input.mutable_data()->set_hero_id(id);
        input.mutable_data()->set_develop_type(HeroDevelopInputData::DevelopType(type));
        return call<HeroDevelopOutput>("UserData/HeroDevelop", input);
    }
    HeroDevelopConfirmOutput accept(unsigned heroId, const HeroDevelopOutput& offer = {}) {
        HeroDevelopConfirmInput input;
        input.mutable_data()->set_hero_id(heroId);
        *input.mutable_data()->mutable_modifier_changes() = offer.data().modifier_changes();
        return call<HeroDevelopConfirmOutput>("UserData/HeroDevelopConfirm", input);
    }
    HeroInheritOutput inherit(unsigned source, unsigned target, unsigned potion) {
        HeroInheritInput input;
        input.mutable_data()->set_source_hero_id(source);
        input.mutable_data()->set_dest_hero_id(target);
        input.mutable_data()->set_item_class_id(potion);
        return call<HeroInheritOutput>("UserData/HeroInherit", input);
    }
    Hero& hero(unsigned heroId) { return *sandbox::findHero(player, heroId); }
    unsigned add(unsigned classId, unsigned level) {
        Hero& added = sandbox::giveHero(player, world.tables, classId);
        sandbox::levelUpHero(added, world.tables, level);
        return added.hero_id();
    }

    sandbox::Player& player = *state->mutable_player();
    unsigned id = player.storage().storage_hero().heroes(0).hero_id();
};

TEST_F(TrainingRules, TrainingTypesDifferInCostAndGain) {
    sandbox::giveItems(player, sandbox::kTrainPotion, 100000);
    std::map<int, int> points, potential, losses;
    for (int type = 1; type <= 4; ++type) {
        for (int time = 0; time < 200; ++time) {
            hero(id).mutable_status()->set_potential(500);
            const auto result = train(type).data();
            EXPECT_EQ(result.potions_from() - result.potions_to(), type % 2 == 0 ? 50u : 5u);
            potential[type] += int(result.potential_from() - result.potential_to());
            int sum = 0;
            for (const auto& change : result.modifier_changes()) {
                EXPECT_EQ(int(change.to_value()), int(change.from_value()) + change.delta_value());
                sum += change.type() == qorv::pb::entity::common::HEALTH ? change.delta_value() / 10
                                                                         : change.delta_value();
            }
            points[type] += sum;
            losses[type] += sum < 0;
        }
    }
    EXPECT_GT(losses[1], 20);
    EXPECT_GT(losses[3], 10);
    EXPECT_GT(losses[1], losses[3]);
    EXPECT_GT(points[3], 2 * points[1]);
    EXPECT_GT(points[2], 5 * points[1]);
    EXPECT_GT(points[4], 5 * points[3]);
    EXPECT_GT(potential[3], 2 * potential[1]) << "training with higher gains must use more potential";
}

TEST_F(TrainingRules, KeepsTrainingResultUntilAcceptedOrReplaced) {
    sandbox::giveItems(player, sandbox::kTrainPotion, 110);
    const unsigned other = add(1001, 5);
    EXPECT_NE(accept(id).contact().code(), 0) << "there is no result to accept";
    const auto first = train(4), latest = train(4);
    const auto& second = latest.data();
    EXPECT_NE(accept(other, latest).contact().code(), 0) << "the result belongs to another hero";
    EXPECT_NE(accept(id, first).contact().code(), 0) << "a newer result has replaced this one";
    const Hero before = hero(id);
    const auto answer = accept(id, latest);
    EXPECT_EQ(answer.contact().code(), 0);
    EXPECT_EQ(hero(id).status().potential(), second.potential_to());

    using Diff = qorv::pb::entity::game::common::Diff;
    const auto& diff = answer.events().events(0).diff();
    ASSERT_EQ(diff.type(), Diff::PLAYER_HERO_UPDATE);
    EXPECT_EQ(diff.hero_updates(0).potential(), second.potential_to())
        << "the update contains the new potential, not the difference";
    for (const auto& change : second.modifier_changes()) {
        if (change.type() != qorv::pb::entity::common::ATTACK) continue;
        EXPECT_EQ(diff.hero_updates(0).status().attack(), change.delta_value())
            << "the update contains the difference, not the new attack";
    }

    EXPECT_NE(hero(id).SerializeAsString(), before.SerializeAsString());
}

TEST_F(TrainingRules, TrainingIsRefusedWithoutPotionsOrPotential) {
    sandbox::giveItems(player, sandbox::kTrainPotion, 49);
    EXPECT_NE(train(2).contact().code(), 0);
    hero(id).mutable_status()->set_potential(0);
    EXPECT_NE(train(1).contact().code(), 0);
    EXPECT_EQ(sandbox::countItems(player, sandbox::kTrainPotion), 49u);
}

TEST_F(TrainingRules, InheritanceRemovesSourceHeroAndSkills) {
    player.mutable_status()->set_level(20);
    sandbox::giveItems(player, sandbox::kInheritPotion, 1);
    const unsigned giver = add(1001, 12), second = add(1002, 12);
    const std::size_t skills = std::size_t(player.storage().storage_skill().hidden_skills_size());
    const unsigned armour = sandbox::giveEquipment(player, world.tables, 2007).equipment_id();
    hero(giver).set_equipped_armor_id(armour);
    const std::uint64_t whole = sandbox::totalExperience(hero(giver), world.tables);
    ASSERT_GT(whole, 0u);

    EXPECT_NE(inherit(id, giver, sandbox::kInheritPotion).contact().code(), 0)
        << "heroes in the formation can't transfer their XP";
    EXPECT_NE(inherit(giver, giver, sandbox::kInheritPotion).contact().code(), 0);
    EXPECT_NE(inherit(giver, id, sandbox::kGreatInheritPotion).contact().code(), 0)
        << "the player doesn't have this potion";
    const auto answer = inherit(giver, id, sandbox::kInheritPotion);
    EXPECT_EQ(answer.data().inherit_experience(), whole * 4 / 5);
    EXPECT_EQ(sandbox::totalExperience(hero(id), world.tables), whole * 4 / 5);
    EXPECT_EQ(answer.data().level_to(), hero(id).level());
    EXPECT_EQ(sandbox::findHero(player, giver), nullptr);
    EXPECT_TRUE(sandbox::findEquipment(player, armour));
    EXPECT_EQ(player.storage().storage_skill().hidden_skills_size(), int(skills) - 1);

    EXPECT_NE(inherit(second, id, sandbox::kInheritPotion).contact().code(), 0) << "the only potion is already used";
}

}  // namespace
