// Tests hero equipment, and the attributes that the game server computes from it.
#include "Contract/Game/Server/GameEnterInput.pb.h"
#include "Contract/Game/Server/GameEnterOutput.pb.h"
#include "Contract/Game/UserData/EquipmentUpgradeInput.pb.h"
#include "Contract/Game/UserData/EquipmentUpgradeOutput.pb.h"
#include "Contract/Game/UserData/HeroEquipInput.pb.h"
#include "Contract/Game/UserData/HeroEquipOutput.pb.h"
#include "sandbox/Growth.h"
#include "sandbox/Inventory.h"
#include "support/World.h"

using qorv::pb::contract::game::user_data::HeroEquipInput;
using qorv::pb::contract::game::user_data::HeroEquipOutput;
using qorv::pb::entity::game::user_data::Hero;

namespace {

class EquippedHeroes : public InWorld {
protected:
    EquippedHeroes() : InWorld(1003) {}

    unsigned giveEquipment(unsigned equipmentClassId) {
        return sandbox::giveEquipment(player, world.tables, equipmentClassId).equipment_id();
    }
    int equip(unsigned heroId, unsigned equipmentId, bool isUnequipping = false) {
        HeroEquipInput input;
        input.mutable_data()->set_hero_id(heroId);
        input.mutable_data()->set_equipment_id(equipmentId);
        input.mutable_data()->set_is_undress(isUnequipping);
        return call<HeroEquipOutput>("UserData/HeroEquip", input).contact().code();
    }
    const Hero& hero(unsigned id) { return *sandbox::findHero(player, id); }

    sandbox::Player& player = *state->mutable_player();
};

TEST_F(EquippedHeroes, BonusMovesWithEquipmentToAnotherHero) {
    const unsigned firstHeroId = player.storage().storage_hero().heroes(0).hero_id();
    const unsigned secondHeroId = sandbox::giveHero(player, world.tables, 1003).hero_id();
    const unsigned firstHeroHealth = hero(firstHeroId).status().max_health();
    const unsigned secondHeroHealth = hero(secondHeroId).status().max_health();
    const unsigned armourId = giveEquipment(2007);

    EXPECT_EQ(equip(firstHeroId, armourId), 0);
    EXPECT_EQ(equip(secondHeroId, armourId), 0);
    EXPECT_EQ(hero(firstHeroId).status().max_health(), firstHeroHealth);
    EXPECT_EQ(hero(firstHeroId).equipped_armor_id(), 0u);
    EXPECT_EQ(hero(secondHeroId).equipped_armor_id(), armourId);
    EXPECT_EQ(hero(secondHeroId).status().max_health(), secondHeroHealth + 300);
    EXPECT_EQ(equip(secondHeroId, armourId, true), 0);
    EXPECT_EQ(hero(secondHeroId).status().max_health(), secondHeroHealth);
    EXPECT_NE(equip(secondHeroId, armourId + 1), 0);
}

TEST_F(EquippedHeroes, FullEquipmentSetAddsBonusAndSkill) {
    const unsigned soldierId = sandbox::giveHero(player, world.tables, 1001).hero_id();
    constexpr unsigned kAffectionBonus = 15;  // attack bonus from the bond between this hero and the sword
    const unsigned attack = hero(soldierId).status().attack();
    const unsigned swordId = giveEquipment(2006), armourId = giveEquipment(2007), ringId = giveEquipment(2008);
    for (const unsigned equipmentId : {swordId, armourId, ringId}) EXPECT_EQ(equip(soldierId, equipmentId), 0);
    EXPECT_EQ(hero(soldierId).status().attack(), attack + 60 + 100 + kAffectionBonus);
    EXPECT_TRUE(sandbox::findEquipment(player, ringId)->is_suit_active());
    EXPECT_EQ(sandbox::findEquipment(player, swordId)->modifier().health(), 500)
        << "each piece includes its share of the set bonus";
    EXPECT_TRUE(sandbox::findSkill(player, hero(soldierId).equipment_set_skill_id()));

    const unsigned suitSkillId = hero(soldierId).equipment_set_skill_id();
    EXPECT_EQ(equip(soldierId, ringId, true), 0);
    EXPECT_EQ(hero(soldierId).status().attack(), attack + 60 + kAffectionBonus);
    EXPECT_FALSE(sandbox::findEquipment(player, swordId)->is_suit_active());
    EXPECT_EQ(sandbox::findEquipment(player, swordId)->modifier().health(), 0);
    EXPECT_FALSE(sandbox::findSkill(player, suitSkillId));
    EXPECT_EQ(hero(soldierId).equipment_set_skill_id(), 0u);
}

TEST_F(EquippedHeroes, BondsRequireAllTheirHeroesInFormation) {
    const unsigned firstHeroId = player.storage().storage_hero().heroes(0).hero_id();
    const unsigned soldierId = sandbox::giveHero(player, world.tables, 1001).hero_id();
    const unsigned guardId = sandbox::giveHero(player, world.tables, 1006).hero_id();
    const unsigned defense = hero(guardId).status().defense(), speed = hero(soldierId).status().speed();
    auto& formation = *player.mutable_formation()->mutable_queue();
    const auto setFormation = [&](const std::vector<unsigned>& heroes) {
        formation.Assign(heroes.begin(), heroes.end());
        sandbox::updateAffections(player, world.tables);
    };
    const std::vector<unsigned> kPupilAffection{5006};
    const auto affectionsOf = [&](unsigned id) {
        const auto& affectionIds = hero(id).active_affection_id();
        return std::vector<unsigned>(affectionIds.begin(), affectionIds.end());
    };
    for (int round = 0; round < 2; ++round) {
        setFormation({firstHeroId, soldierId, guardId});
        EXPECT_EQ(affectionsOf(guardId), kPupilAffection);
        EXPECT_EQ(affectionsOf(soldierId), kPupilAffection);
        EXPECT_EQ(hero(guardId).status().defense(), defense + 12);
        EXPECT_EQ(hero(soldierId).status().speed(), speed + 3);
    }
    setFormation({firstHeroId, guardId});
    EXPECT_THAT(affectionsOf(guardId), testing::IsEmpty());
    EXPECT_EQ(hero(guardId).status().defense(), defense);
    EXPECT_EQ(hero(soldierId).status().speed(), speed);
}

TEST_F(EquippedHeroes, NextLoginAppliesEquipmentUpgrades) {
    namespace server = qorv::pb::contract::game::server;
    namespace user_data = qorv::pb::contract::game::user_data;
    const unsigned firstHeroId = player.storage().storage_hero().heroes(0).hero_id();
    const unsigned ringId = giveEquipment(2012);
    EXPECT_EQ(equip(firstHeroId, ringId), 0);
    sandbox::giveItems(player, sandbox::kCoin, 1000);
    const unsigned speed = hero(firstHeroId).status().speed();

    user_data::EquipmentUpgradeInput upgradeInput;
    upgradeInput.mutable_equipment_info()->set_equipment_id(ringId);
    call<user_data::EquipmentUpgradeOutput>("UserData/EquipmentUpgrade", upgradeInput);
    EXPECT_EQ(hero(firstHeroId).status().speed(), speed) << "the upgrade request doesn't update the hero's attributes";
    call<server::GameEnterOutput>("game/Enter", server::GameEnterInput());
    EXPECT_GT(hero(firstHeroId).status().speed(), speed);
}

}  // namespace
