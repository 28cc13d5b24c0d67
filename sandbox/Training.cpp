// Hero training, and the transfer of experience from one hero to another (called inheritance in the code).
#include <google/protobuf/util/message_differencer.h>

#include <random>

#include "Contract/Game/UserData/HeroDevelopConfirmInput.pb.h"
#include "Contract/Game/UserData/HeroDevelopConfirmOutput.pb.h"
#include "Contract/Game/UserData/HeroDevelopInput.pb.h"
#include "Contract/Game/UserData/HeroDevelopOutput.pb.h"
#include "Contract/Game/UserData/HeroGetInput.pb.h"
#include "Contract/Game/UserData/HeroGetOutput.pb.h"
#include "Contract/Game/UserData/HeroInheritInput.pb.h"
#include "Contract/Game/UserData/HeroInheritOutput.pb.h"
#include "sandbox/Growth.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::game::user_data;
namespace common = qorv::pb::entity::common;
using namespace qorv::pb::entity::game::user_data;
using google::protobuf::util::MessageDifferencer;
using Offer = HeroDevelopOutputData;

namespace {

constexpr auto kNoSuchHero = "没有这位英雄 || You don't have this hero";

// --- Training

/// An attribute, and how much one point of training adds to it.
struct Attribute {
    common::StatusType type;
    int worth;
    unsigned (Hero::Status::*value)() const;
    void (Hero::Status::*setValue)(unsigned);
};
constexpr Attribute kAttributes[] = {
    {common::HEALTH, 10, &Hero::Status::health, &Hero::Status::set_health},
    {common::ATTACK, 1, &Hero::Status::attack, &Hero::Status::set_attack},
    {common::DEFENSE, 1, &Hero::Status::defense, &Hero::Status::set_defense},
    {common::SPEED, 1, &Hero::Status::speed, &Hero::Status::set_speed},
    {common::INTELLIGENCE, 1, &Hero::Status::intelligence, &Hero::Status::set_intelligence},
    {common::MANA, 1, &Hero::Status::mana, &Hero::Status::set_mana},  // the mana at the start of a battle
};
constexpr int kMana = 5;

/// A kind of training. It consists of `times` rounds. In each round, one attribute either loses a point or gains up to
/// `best` points.
struct TrainingPlan {
    unsigned potions;
    int times;
    int best;
    int potential;  // potential that each gained point costs
    int mana;       // additional mana points that the hero always gains
    bool canFail = true;
};
TrainingPlan planFor(HeroDevelopInputData::DevelopType type) {
    const bool isElaborate = type == HeroDevelopInputData::ELABORATE_ONE || type == HeroDevelopInputData::ELABORATE_TEN;
    const bool isOnce = type == HeroDevelopInputData::COMMON_ONE || type == HeroDevelopInputData::ELABORATE_ONE;
    return {isOnce ? 5u : 50u, isOnce ? 1 : 10, isElaborate ? 4 : 2, isElaborate ? 2 : 1, isElaborate && !isOnce};
}

unsigned changed(unsigned value, int by) { return unsigned(std::max(int(value) + by, 0)); }

/// Trains a hero and writes the result to `offer`. The hero's potential limits the gains, but not the losses.
void train(const Hero& hero, const TrainingPlan& plan, unsigned seed, Offer& offer) {
    std::minstd_rand luck(seed * 7919 + 1);
    luck.discard(3);  // skip the first numbers, which are similar for similar seeds
    int points[std::size(kAttributes)] = {};
    points[kMana] = plan.mana;
    int potential = int(hero.status().potential());
    for (int time = 0; time < plan.times; ++time) {
        const std::size_t which = luck() % kMana;
        const unsigned roll = luck();
        // If `step` is 0, the attribute loses a point.
        const int step = plan.canFail ? int(roll % unsigned(plan.best + 1)) : 1 + int(roll % unsigned(plan.best));
        const int gain = std::min(step, (potential + plan.potential - 1) / plan.potential);
        points[which] += step == 0 ? -1 : gain;
        potential = std::max(potential - gain * plan.potential, 0);
    }
    offer.set_potential_from(hero.status().potential());
    offer.set_potential_to(unsigned(potential));
    for (std::size_t which = 0; which < std::size(kAttributes); ++which) {
        const Attribute& attribute = kAttributes[which];
        const int delta = points[which] * attribute.worth;
        if (delta == 0) continue;
        const unsigned now = (hero.status().*attribute.value)();
        auto& change = *offer.add_modifier_changes();
        change.set_type(attribute.type);
        change.set_from_value(now);
        change.set_to_value(changed(now, delta));
        change.set_delta_value(delta);
    }
}

void developHero(const CallContext& context, const HeroDevelopInput& input, HeroDevelopOutput& output) {
    Player& player = *context.player;
    const Hero* const hero = findHero(player, input.data().hero_id());
    if (!hero) return context.refuse(output, kNotPossible, kNoSuchHero);
    if (hero->status().potential() == 0)
        return context.refuse(
            output, kNotPossible,
            "这位英雄的潜力已经用尽，超越后可继续培养 || This hero has no potential left. Ascend to gain more");
    TrainingPlan plan = planFor(input.data().develop_type());
    // The first training is part of the tutorial, so it can't fail.
    plan.canFail = context.state->training().count() != 0;
    Offer& offer = *output.mutable_data();
    offer.set_potions_from(countItems(player, kTrainPotion));
    if (!takeItems(player, kTrainPotion, plan.potions))
        return context.refuse(output, kNotPossible, "培养药水不足 || Not enough Training Potions");
    offer.set_potions_to(countItems(player, kTrainPotion));

    TrainingOffer& kept = *context.state->mutable_training();
    kept.set_count(kept.count() + 1);
    train(*hero, plan, unsigned(context.world.now()) + kept.count(), offer);
    kept.set_hero_id(hero->hero_id());
    *kept.mutable_result() = offer;
}

/// Applies the latest training result. Refuses any other one: after a lost response, the client can show an older
/// result again, because a repeated request gets its first response.
void acceptOffer(const CallContext& context, const HeroDevelopConfirmInput& input, HeroDevelopConfirmOutput& output) {
    TrainingOffer& kept = *context.state->mutable_training();
    Hero* const hero = findHero(*context.player, input.data().hero_id());
    const auto &accepted = input.data().modifier_changes(), &offered = kept.result().modifier_changes();
    if (!hero || !kept.has_result() || kept.hero_id() != hero->hero_id() ||
        !std::equal(accepted.begin(), accepted.end(), offered.begin(), offered.end(), MessageDifferencer::Equals))
        return context.refuse(output, kNotPossible, "没有可以接受的培养结果 || There's no result to accept");
    Hero::Status& status = *hero->mutable_status();
    for (const auto& change : kept.result().modifier_changes()) {
        const Attribute& attribute = *std::find_if(std::begin(kAttributes), std::end(kAttributes),
                                                   [&](const Attribute& one) { return one.type == change.type(); });
        (status.*attribute.setValue)(changed((status.*attribute.value)(), change.delta_value()));
        if (change.type() == common::HEALTH) status.set_max_health(changed(status.max_health(), change.delta_value()));
    }
    status.set_potential(kept.result().potential_to());
    kept.clear_result();
}

void getHero(const CallContext& context, const HeroGetInput& input, HeroGetOutput& output) {
    const Hero* const hero = findHero(*context.player, input.data().hero_id());
    if (!hero) return context.refuse(output, kNotPossible, kNoSuchHero);
    *output.mutable_data()->mutable_basic_hero() = *hero;
}

// --- Experience transfer (inheritance)

void tell(const Hero::Status& from, common::Status& to) {
    to.set_health(int(from.health()));
    to.set_mana(int(from.mana()));
    to.set_attack(int(from.attack()));
    to.set_defense(int(from.defense()));
    to.set_speed(int(from.speed()));
    to.set_intelligence(int(from.intelligence()));
}

void inherit(const CallContext& context, const HeroInheritInput& input, HeroInheritOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    const unsigned sourceId = input.data().source_hero_id(), potion = input.data().item_class_id();
    const Hero* const source = findHero(player, sourceId);
    Hero* const target = findHero(player, input.data().dest_hero_id());
    if (!source || !target || source == target) return context.refuse(output, kNotPossible, kNoSuchHero);
    const auto& fighters = player.formation().queue();
    if (std::find(fighters.begin(), fighters.end(), sourceId) != fighters.end())
        return context.refuse(output, kNotPossible, "上阵的英雄不能传出经验 || Heroes in your team can't give away XP");
    if ((potion != kInheritPotion && potion != kGreatInheritPotion) || !takeItems(player, potion, 1))
        return context.refuse(output, kNotPossible, "没有传承药水 || You have no Transfer Potion");

    HeroInheritOutputData& result = *output.mutable_data();
    tell(target->status(), *result.mutable_modifier_from());
    result.set_potential_from(target->status().potential());
    const std::uint64_t whole = totalExperience(*source, tables);
    const auto growth = giveHeroExperience(player, *target, tables, potion == kInheritPotion ? whole * 4 / 5 : whole);
    if (growth.delta() == 0)
        return context.refuse(output, kNotPossible, "这位英雄不能再获得经验 || This hero can't gain more XP now");
    result.set_level_from(growth.level_from());
    result.set_level_to(growth.level_to());
    tell(target->status(), *result.mutable_modifier_to());
    result.set_potential_to(target->status().potential());
    result.set_inherit_experience(growth.delta());
    takeHero(player, tables, sourceId);
}

}  // namespace

void addTraining(World& world) {
    world.handleForPlayer<HeroGetInput, HeroGetOutput>("UserData/HeroGet", getHero);
    world.handleForPlayer<HeroDevelopInput, HeroDevelopOutput>("UserData/HeroDevelop", developHero);
    world.handleForPlayer<HeroDevelopConfirmInput, HeroDevelopConfirmOutput>("UserData/HeroDevelopConfirm",
                                                                             acceptOffer);
    world.handleForPlayer<HeroInheritInput, HeroInheritOutput>("UserData/HeroInherit", inherit);
}

}  // namespace sandbox
