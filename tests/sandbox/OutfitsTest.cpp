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

    unsigned give(unsigned equipmentClassId) {
        return sandbox::giveEquipment(player, world.tables, equipmentClassId).equipment_id();
    }
    int equip(unsigned heroId, unsigned equipmentId, bool takesOff = false) {
        HeroEquipInput input;
        input.mutable_data()->set_hero_id(heroId);
        input.mutable_data()->set_equipment_id(equipmentId);
        input.mutable_data()->set_is_undress(takesOff);
        return call<HeroEquipOutput>("UserData/HeroEquip", input).contact().code();
    }
    const Hero& hero(unsigned id) { return *sandbox::findHero(player, id); }

    sandbox::Player& player = *state->mutable_player();
};

TEST_F(EquippedHeroes, BonusMovesWithEquipmentToAnotherHero) {
    const unsigned first = player.storage().storage_hero().heroes(0).hero_id();
    const unsigned second = sandbox::giveHero(player, world.tables, 1003).hero_id();
    const unsigned before = hero(first).status().max_health();
    const unsigned health = hero(second).status().max_health();
    const unsigned armour = give(2007);

    EXPECT_EQ(equip(first, armour), 0);
    EXPECT_EQ(equip(second, armour), 0);
    EXPECT_EQ(equip(second, armour), 0) << "a retry after a lost response must succeed";
    EXPECT_EQ(hero(first).status().max_health(), before);
    EXPECT_EQ(hero(first).equipped_armor_id(), 0u);
    EXPECT_EQ(hero(second).equipped_armor_id(), armour);
    EXPECT_EQ(hero(second).status().max_health(), health + 300);
    EXPECT_EQ(equip(second, armour, true), 0);
    EXPECT_EQ(hero(second).status().max_health(), health);
    EXPECT_NE(equip(second, armour + 1), 0);
}

TEST_F(EquippedHeroes, FullEquipmentSetAddsBonusAndSkill) {
    const unsigned soldier = sandbox::giveHero(player, world.tables, 1001).hero_id();
    constexpr unsigned kOath = 15;  // attack bonus from the affection between this hero and the sword
    const unsigned attack = hero(soldier).status().attack();
    const unsigned sword = give(2006), armour = give(2007), ring = give(2008);
    for (const unsigned piece : {sword, armour, ring}) EXPECT_EQ(equip(soldier, piece), 0);
    EXPECT_EQ(hero(soldier).status().attack(), attack + 60 + 100 + kOath);
    EXPECT_TRUE(sandbox::findEquipment(player, ring)->is_suit_active());
    EXPECT_EQ(sandbox::findEquipment(player, sword)->modifier().health(), 500)
        << "each piece includes its share of the set bonus";
    EXPECT_TRUE(sandbox::findSkill(player, hero(soldier).equipment_set_skill_id()));

    const unsigned skill = hero(soldier).equipment_set_skill_id();
    EXPECT_EQ(equip(soldier, ring, true), 0);
    EXPECT_EQ(hero(soldier).status().attack(), attack + 60 + kOath);
    EXPECT_FALSE(sandbox::findEquipment(player, sword)->is_suit_active());
    EXPECT_EQ(sandbox::findEquipment(player, sword)->modifier().health(), 0);
    EXPECT_FALSE(sandbox::findSkill(player, skill));
    EXPECT_EQ(hero(soldier).equipment_set_skill_id(), 0u);
}

TEST_F(EquippedHeroes, BondsRequireAllTheirHeroesInFormation) {
    const unsigned first = player.storage().storage_hero().heroes(0).hero_id();
    const unsigned soldier = sandbox::giveHero(player, world.tables, 1001).hero_id();
    const unsigned guard = sandbox::giveHero(player, world.tables, 1006).hero_id();
    const unsigned defense = hero(guard).status().defense(), speed = hero(soldier).status().speed();
    auto& team = *player.mutable_formation()->mutable_queue();
    const auto stand = [&](const std::vector<unsigned>& heroes) {
        team.Assign(heroes.begin(), heroes.end());
        sandbox::updateAffections(player, world.tables);
    };
    const std::vector<unsigned> kPupil{5006};
    const auto bondsOf = [&](unsigned id) {
        const auto& active = hero(id).active_affection_id();
        return std::vector<unsigned>(active.begin(), active.end());
    };
    for (int time = 0; time < 2; ++time) {
        stand({first, soldier, guard});
        EXPECT_EQ(bondsOf(guard), kPupil);
        EXPECT_EQ(bondsOf(soldier), kPupil);
        EXPECT_EQ(hero(guard).status().defense(), defense + 12);
        EXPECT_EQ(hero(soldier).status().speed(), speed + 3);
    }
    stand({first, guard});
    EXPECT_THAT(bondsOf(guard), testing::IsEmpty());
    EXPECT_EQ(hero(guard).status().defense(), defense);
    EXPECT_EQ(hero(soldier).status().speed(), speed);
}

TEST_F(EquippedHeroes, NextLoginAppliesEquipmentUpgrades) {
    namespace server = qorv::pb::contract::game::server;
    namespace user_data = qorv::pb::contract::game::user_data;
    const unsigned first = player.storage().storage_hero().heroes(0).hero_id();
    const unsigned ring = give(2012);
    EXPECT_EQ(equip(first, ring), 0);
    sandbox::giveItems(player, sandbox::kCoin, 1000);
    const unsigned speed = hero(first).status().speed();

    user_data::EquipmentUpgradeInput enhanced;
    enhanced.mutable_equipment_info()->set_equipment_id(ring);
    call<user_data::EquipmentUpgradeOutput>("UserData/EquipmentUpgrade", enhanced);
    EXPECT_EQ(hero(first).status().speed(), speed) << "the upgrade request doesn't update the hero's attributes";
    call<server::GameEnterOutput>("game/Enter", server::GameEnterInput());
    EXPECT_GT(hero(first).status().speed(), speed);
}

}  // namespace
