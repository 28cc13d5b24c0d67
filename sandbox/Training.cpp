// Hero training, and the transfer of experience from one hero to another (called inheritance in the code).
#include <google/protobuf/util/message_differencer.h>

#include <array>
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
using TrainingResult = HeroDevelopOutputData;

namespace {

constexpr auto kHeroNotFound = "没有这位英雄 || You don't have this hero";

// --- Training

/// An attribute, and how much one point of training adds to it.
struct Attribute {
    common::StatusType type;
    int valuePerPoint;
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
/// Index of mana in `kAttributes`. Only the attributes before it change randomly: training raises mana only by
/// `TrainingPlan::extraMana`.
constexpr int kManaIndex = 5;

/// A type of training, which consists of one or more rounds. In each round, one attribute either loses a point or gains
/// up to `maxGain` points.
struct TrainingPlan {
    unsigned potions;
    int rounds;
    int maxGain;
    int potentialPerPoint;  // potential that each gained point costs
    int extraMana;          // additional mana points that the hero always gains
    bool canFail = true;
};
TrainingPlan createTrainingPlan(HeroDevelopInputData::DevelopType type) {
    const bool isElaborate = type == HeroDevelopInputData::ELABORATE_ONE || type == HeroDevelopInputData::ELABORATE_TEN;
    const bool isSingle = type == HeroDevelopInputData::COMMON_ONE || type == HeroDevelopInputData::ELABORATE_ONE;
    return {.potions = isSingle ? 5u : 50u,
            .rounds = isSingle ? 1 : 10,
            .maxGain = isElaborate ? 4 : 2,
            .potentialPerPoint = isElaborate ? 2 : 1,
            .extraMana = isElaborate && !isSingle ? 1 : 0};
}

using AttributePoints = std::array<int, std::size(kAttributes)>;  // same order as `kAttributes`

unsigned addWithoutUnderflow(unsigned value, int difference) { return unsigned(std::max(int(value) + difference, 0)); }

/// Returns the points that each attribute gains or loses. Gains cost potential: they are limited by `potential` and
/// reduce it. Losses aren't limited.
AttributePoints drawTrainingPoints(const TrainingPlan& plan, unsigned seed, int& potential) {
    std::minstd_rand random(seed * 7919 + 1);
    random.discard(3);  // skip the first numbers, which are similar for similar seeds
    AttributePoints points = {};
    points[kManaIndex] = plan.extraMana;
    for (int round = 0; round < plan.rounds; ++round) {
        const std::size_t attributeIndex = random() % kManaIndex;
        const unsigned randomNumber = random();
        // From 0 to `maxGain`, or from 1 if the training can't fail. 0 means that the attribute loses a point.
        const int drawnGain = plan.canFail ? int(randomNumber % unsigned(plan.maxGain + 1))
                                           : 1 + int(randomNumber % unsigned(plan.maxGain));
        // Round up, so that any remaining potential is enough for a whole point.
        const int affordableGain = (potential + plan.potentialPerPoint - 1) / plan.potentialPerPoint;
        const int gain = std::min(drawnGain, affordableGain);
        points[attributeIndex] += drawnGain == 0 ? -1 : gain;
        potential = std::max(potential - gain * plan.potentialPerPoint, 0);
    }
    return points;
}

/// Computes the result of a training session. Doesn't change the hero, because the player can still reject the result.
void writeTrainingResult(const Hero& hero, const TrainingPlan& plan, unsigned seed, TrainingResult& result) {
    int potential = int(hero.status().potential());
    const AttributePoints points = drawTrainingPoints(plan, seed, potential);
    result.set_potential_from(hero.status().potential());
    result.set_potential_to(unsigned(potential));
    for (std::size_t i = 0; i < points.size(); ++i) {
        const Attribute& attribute = kAttributes[i];
        const int difference = points[i] * attribute.valuePerPoint;
        if (difference == 0) continue;
        const unsigned oldValue = (hero.status().*attribute.value)();
        auto& change = *result.add_modifier_changes();
        change.set_type(attribute.type);
        change.set_from_value(oldValue);
        change.set_to_value(addWithoutUnderflow(oldValue, difference));
        change.set_delta_value(difference);
    }
}

/// Consumes the potions and stores the training result. The hero only changes if the player accepts the result.
void trainHero(const CallContext& context, const HeroDevelopInput& input, HeroDevelopOutput& output) {
    Player& player = *context.player;
    const Hero* const hero = findHero(player, input.data().hero_id());
    if (!hero) return context.fail(output, kInvalidRequest, kHeroNotFound);
    if (hero->status().potential() == 0)
        return context.fail(
            output, kInvalidRequest,
            "这位英雄的潜力已经用尽，超越后可继续培养 || This hero has no potential left. Ascend to gain more");
    TrainingPlan plan = createTrainingPlan(input.data().develop_type());
    const bool isFirstTraining = context.playerState->training().count() == 0;
    plan.canFail = !isFirstTraining;  // the tutorial includes the first training, which must succeed
    TrainingResult& result = *output.mutable_data();
    result.set_potions_from(countItems(player, kTrainPotion));
    const bool hadPotions = removeItems(player, kTrainPotion, plan.potions);
    if (!hadPotions) return context.fail(output, kInvalidRequest, "培养药水不足 || Not enough Training Potions");
    result.set_potions_to(countItems(player, kTrainPotion));

    TrainingOffer& trainingOffer = *context.playerState->mutable_training();
    trainingOffer.set_count(trainingOffer.count() + 1);
    const unsigned seed = unsigned(context.world.now()) + trainingOffer.count();
    writeTrainingResult(*hero, plan, seed, result);
    trainingOffer.set_hero_id(hero->hero_id());
    *trainingOffer.mutable_result() = result;
}

/// Applies the latest training result. Refuses the request if it refers to any other result.
void acceptTraining(const CallContext& context, const HeroDevelopConfirmInput& input,
                    HeroDevelopConfirmOutput& output) {
    TrainingOffer& trainingOffer = *context.playerState->mutable_training();
    Hero* const hero = findHero(*context.player, input.data().hero_id());
    const auto &acceptedChanges = input.data().modifier_changes(),
               &offeredChanges = trainingOffer.result().modifier_changes();
    const bool isLatestResult = hero && trainingOffer.has_result() && trainingOffer.hero_id() == hero->hero_id() &&
                                std::equal(acceptedChanges.begin(), acceptedChanges.end(), offeredChanges.begin(),
                                           offeredChanges.end(), MessageDifferencer::Equals);
    if (!isLatestResult)
        return context.fail(output, kInvalidRequest, "没有可以接受的培养结果 || There's no result to accept");
    Hero::Status& status = *hero->mutable_status();
    for (const auto& change : trainingOffer.result().modifier_changes()) {
        const Attribute& attribute =
            *std::find_if(std::begin(kAttributes), std::end(kAttributes),
                          [&](const Attribute& candidate) { return candidate.type == change.type(); });
        (status.*attribute.setValue)(addWithoutUnderflow((status.*attribute.value)(), change.delta_value()));
        if (change.type() == common::HEALTH)
            status.set_max_health(addWithoutUnderflow(status.max_health(), change.delta_value()));
    }
    status.set_potential(trainingOffer.result().potential_to());
    trainingOffer.clear_result();
}

void getHero(const CallContext& context, const HeroGetInput& input, HeroGetOutput& output) {
    const Hero* const hero = findHero(*context.player, input.data().hero_id());
    if (!hero) return context.fail(output, kInvalidRequest, kHeroNotFound);
    *output.mutable_data()->mutable_basic_hero() = *hero;
}

// --- Experience transfer (inheritance)

void copyAttributes(const Hero::Status& from, common::Status& to) {
    to.set_health(int(from.health()));
    to.set_mana(int(from.mana()));
    to.set_attack(int(from.attack()));
    to.set_defense(int(from.defense()));
    to.set_speed(int(from.speed()));
    to.set_intelligence(int(from.intelligence()));
}

void transferExperience(const CallContext& context, const HeroInheritInput& input, HeroInheritOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    const unsigned sourceId = input.data().source_hero_id(), potionClassId = input.data().item_class_id();
    const Hero* const source = findHero(player, sourceId);
    Hero* const target = findHero(player, input.data().dest_hero_id());
    if (!source || !target || source == target) return context.fail(output, kInvalidRequest, kHeroNotFound);
    const auto& formation = player.formation().queue();
    if (std::find(formation.begin(), formation.end(), sourceId) != formation.end())
        return context.fail(output, kInvalidRequest,
                            "上阵的英雄不能传出经验 || Heroes in your team can't give away XP");
    const bool isTransferPotion = potionClassId == kInheritPotion || potionClassId == kGreatInheritPotion;
    const bool hadPotion = isTransferPotion && removeItems(player, potionClassId, 1);
    if (!hadPotion) return context.fail(output, kInvalidRequest, "没有传承药水 || You have no Transfer Potion");

    HeroInheritOutputData& result = *output.mutable_data();
    copyAttributes(target->status(), *result.mutable_modifier_from());
    result.set_potential_from(target->status().potential());
    const std::uint64_t sourceExperience = totalExperience(*source, tables);
    const bool isGreatPotion = potionClassId == kGreatInheritPotion;
    const std::uint64_t transferredExperience = isGreatPotion ? sourceExperience : sourceExperience * 4 / 5;
    const auto progress = giveHeroExperience(player, *target, tables, transferredExperience);
    if (progress.delta() == 0)  // `fail()` undoes all changes, so the player keeps the potion
        return context.fail(output, kInvalidRequest, "这位英雄不能再获得经验 || This hero can't gain more XP now");
    result.set_level_from(progress.level_from());
    result.set_level_to(progress.level_to());
    copyAttributes(target->status(), *result.mutable_modifier_to());
    result.set_potential_to(target->status().potential());
    result.set_inherit_experience(progress.delta());
    removeHero(player, tables, sourceId);
}

}  // namespace

void registerTrainingHandlers(World& world) {
    world.registerPlayerHandler<HeroGetInput, HeroGetOutput>("UserData/HeroGet", getHero);
    world.registerPlayerHandler<HeroDevelopInput, HeroDevelopOutput>("UserData/HeroDevelop", trainHero);
    world.registerPlayerHandler<HeroDevelopConfirmInput, HeroDevelopConfirmOutput>("UserData/HeroDevelopConfirm",
                                                                                   acceptTraining);
    world.registerPlayerHandler<HeroInheritInput, HeroInheritOutput>("UserData/HeroInherit", transferExperience);
}

}  // namespace sandbox
