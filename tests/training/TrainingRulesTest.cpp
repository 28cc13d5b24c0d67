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
        input.mutable_data()->set_hero_id(firstHeroId);
        input.mutable_data()->set_develop_type(HeroDevelopInputData::DevelopType(type));
        return call<HeroDevelopOutput>("UserData/HeroDevelop", input);
    }
    HeroDevelopConfirmOutput acceptResult(unsigned heroId, const HeroDevelopOutput& result = {}) {
        HeroDevelopConfirmInput input;
        input.mutable_data()->set_hero_id(heroId);
        *input.mutable_data()->mutable_modifier_changes() = result.data().modifier_changes();
        return call<HeroDevelopConfirmOutput>("UserData/HeroDevelopConfirm", input);
    }
    HeroInheritOutput inherit(unsigned sourceHeroId, unsigned targetHeroId, unsigned potionClassId) {
        HeroInheritInput input;
        input.mutable_data()->set_source_hero_id(sourceHeroId);
        input.mutable_data()->set_dest_hero_id(targetHeroId);
        input.mutable_data()->set_item_class_id(potionClassId);
        return call<HeroInheritOutput>("UserData/HeroInherit", input);
    }
    Hero& hero(unsigned heroId) { return *sandbox::findHero(player, heroId); }
    unsigned addHero(unsigned classId, unsigned level) {
        Hero& added = sandbox::giveHero(player, world.tables, classId);
        sandbox::levelUpHero(added, world.tables, level);
        return added.hero_id();
    }

    sandbox::Player& player = *state->mutable_player();
    unsigned firstHeroId = player.storage().storage_hero().heroes(0).hero_id();
};

TEST_F(TrainingRules, TrainingTypesDifferInCostAndGain) {
    sandbox::giveItems(player, sandbox::kTrainPotion, 100000);
    std::map<int, int> attributePoints, usedPotential, losses;
    for (int type = 1; type <= 4; ++type) {
        for (int i = 0; i < 200; ++i) {
            hero(firstHeroId).mutable_status()->set_potential(500);
            const auto result = train(type).data();
            EXPECT_EQ(result.potions_from() - result.potions_to(), type % 2 == 0 ? 50u : 5u);
            usedPotential[type] += int(result.potential_from() - result.potential_to());
            int pointSum = 0;
            for (const auto& change : result.modifier_changes()) {
                EXPECT_EQ(int(change.to_value()), int(change.from_value()) + change.delta_value());
                const bool isHealth = change.type() == qorv::pb::entity::common::HEALTH;
                pointSum += isHealth ? change.delta_value() / 10 : change.delta_value();  // 10 health count as 1 point
            }
            attributePoints[type] += pointSum;
            losses[type] += pointSum < 0;
        }
    }
    EXPECT_GT(losses[1], 20);
    EXPECT_GT(losses[3], 10);
    EXPECT_GT(losses[1], losses[3]);
    EXPECT_GT(attributePoints[3], 2 * attributePoints[1]);
    EXPECT_GT(attributePoints[2], 5 * attributePoints[1]);
    EXPECT_GT(attributePoints[4], 5 * attributePoints[3]);
    EXPECT_GT(usedPotential[3], 2 * usedPotential[1]) << "training with higher gains must use more potential";
}

TEST_F(TrainingRules, KeepsTrainingResultUntilAcceptedOrReplaced) {
    sandbox::giveItems(player, sandbox::kTrainPotion, 110);
    const unsigned otherHeroId = addHero(1001, 5);
    EXPECT_NE(acceptResult(firstHeroId).contact().code(), 0) << "there is no result to accept";
    const auto replacedResult = train(4), latestResult = train(4);
    const auto& latestData = latestResult.data();
    EXPECT_NE(acceptResult(otherHeroId, latestResult).contact().code(), 0) << "the result belongs to another hero";
    EXPECT_NE(acceptResult(firstHeroId, replacedResult).contact().code(), 0) << "a newer result has replaced this one";
    const Hero oldHero = hero(firstHeroId);
    const auto response = acceptResult(firstHeroId, latestResult);
    EXPECT_EQ(response.contact().code(), 0);
    EXPECT_EQ(hero(firstHeroId).status().potential(), latestData.potential_to());

    using Diff = qorv::pb::entity::game::common::Diff;
    const auto& diff = response.events().events(0).diff();
    ASSERT_EQ(diff.type(), Diff::PLAYER_HERO_UPDATE);
    EXPECT_EQ(diff.hero_updates(0).potential(), latestData.potential_to())
        << "the update contains the new potential, not a delta";
    for (const auto& change : latestData.modifier_changes()) {
        if (change.type() != qorv::pb::entity::common::ATTACK) continue;
        EXPECT_EQ(diff.hero_updates(0).status().attack(), change.delta_value())
            << "the update contains a delta, not the new attack";
    }

    EXPECT_NE(hero(firstHeroId).SerializeAsString(), oldHero.SerializeAsString());
}

TEST_F(TrainingRules, TrainingIsRefusedWithoutPotionsOrPotential) {
    sandbox::giveItems(player, sandbox::kTrainPotion, 49);
    EXPECT_NE(train(2).contact().code(), 0);
    hero(firstHeroId).mutable_status()->set_potential(0);
    EXPECT_NE(train(1).contact().code(), 0);
    EXPECT_EQ(sandbox::countItems(player, sandbox::kTrainPotion), 49u);
}

TEST_F(TrainingRules, InheritanceRemovesSourceHeroAndSkills) {
    player.mutable_status()->set_level(20);
    sandbox::giveItems(player, sandbox::kInheritPotion, 1);
    const unsigned sourceHeroId = addHero(1001, 12), otherHeroId = addHero(1002, 12);
    const std::size_t oldSkillCount = std::size_t(player.storage().storage_skill().hidden_skills_size());
    const unsigned armourId = sandbox::giveEquipment(player, world.tables, 2007).equipment_id();
    hero(sourceHeroId).set_equipped_armor_id(armourId);
    const std::uint64_t sourceExperience = sandbox::totalExperience(hero(sourceHeroId), world.tables);
    const std::uint64_t transferredExperience = sourceExperience * 4 / 5;  // the normal potion transfers 80%
    ASSERT_GT(sourceExperience, 0u);

    EXPECT_NE(inherit(firstHeroId, sourceHeroId, sandbox::kInheritPotion).contact().code(), 0)
        << "heroes in the formation can't transfer their XP";
    EXPECT_NE(inherit(sourceHeroId, sourceHeroId, sandbox::kInheritPotion).contact().code(), 0);
    EXPECT_NE(inherit(sourceHeroId, firstHeroId, sandbox::kGreatInheritPotion).contact().code(), 0)
        << "the player doesn't have this potion";
    const auto response = inherit(sourceHeroId, firstHeroId, sandbox::kInheritPotion);
    EXPECT_EQ(response.data().inherit_experience(), transferredExperience);
    EXPECT_EQ(sandbox::totalExperience(hero(firstHeroId), world.tables), transferredExperience);
    EXPECT_EQ(response.data().level_to(), hero(firstHeroId).level());
    EXPECT_EQ(sandbox::findHero(player, sourceHeroId), nullptr);
    EXPECT_TRUE(sandbox::findEquipment(player, armourId));
    EXPECT_EQ(player.storage().storage_skill().hidden_skills_size(), int(oldSkillCount) - 1);

    EXPECT_NE(inherit(otherHeroId, firstHeroId, sandbox::kInheritPotion).contact().code(), 0)
        << "the only potion is already used";
}

}  // namespace
