// Computes battles. One hero from each side fights at a time. In each round, both heroes attack once, the faster one
// first. A hero with enough mana uses a skill instead of a normal attack. When a side's fury is full, its next turn
// starts with an extra attack by the next hero in its queue.
#include "sandbox/Battles.h"

#include <algorithm>
#include <array>
#include <random>

#include "sandbox/ReplayWriter.h"

namespace sandbox {

using namespace qorv::pb::entity::common;
using qorv::pb::entity::game::battle_data::Result;
using qorv::pb::entity::game::battle_data::Team;

namespace {

constexpr int kMaxFury = 100, kFuryPerAttack = 9, kFuryPerHitTaken = 7;
constexpr int kManaPerAttack = 25, kManaPerHitTaken = 10;
constexpr unsigned kAttackEffect = 100, kFuryEffect = 101;  // animation class IDs; skills have their own animations
enum Sound : unsigned { kAttackSound = 1, kCriticalSound = 2, kSkillSound = 3, kDefeatSound = 4 };
// Durations of actions, in milliseconds.
constexpr unsigned kEntrancePause = 700, kAttackPause = 250, kSkillPause = 700, kEffectPause = 850, kDefeatPause = 750,
                   kStancePause = 300;

/// Returns the fighter's abilities in the order in which they are used. `abilities` begins with the hero's talent, so
/// the order is reversed: players should see the learned skills even in short battles.
std::vector<const Ability*> abilityQueueOf(const Fighter& fighter) {
    std::vector<const Ability*> abilityQueue;
    for (const Ability& ability : fighter.abilities) abilityQueue.insert(abilityQueue.begin(), &ability);
    return abilityQueue;
}

struct FighterState {
    const Fighter& base;
    int index;
    std::int64_t health;
    int mana;
    std::vector<const Ability*> abilityQueue;  // abilities, in the order in which the fighter will use them
    std::int64_t damageDealt = 0, damageTaken = 0;
    bool isDefeatRecorded = false;  // whether the replay already shows this fighter's defeat
};

struct Side {
    Side(Action::Side replaySide, const Army& army) : replaySide(replaySide) {
        for (const Fighter& fighter : army.fighters)
            fighters.push_back({fighter, int(fighters.size()), fighter.member.health(), int(fighter.member.mana()),
                                abilityQueueOf(fighter)});
    }
    FighterState* activeFighter() { return activeIndex < 0 ? nullptr : &fighters[std::size_t(activeIndex)]; }
    /// Returns the first living fighter in the queue who isn't fighting now, or null if there is none.
    FighterState* nextFighter() {
        const auto it = std::find_if(fighters.begin(), fighters.end(), [&](const FighterState& fighter) {
            return fighter.health > 0 && fighter.index != activeIndex;
        });
        return it == fighters.end() ? nullptr : &*it;
    }
    bool hasLivingFighters() const {
        return std::any_of(fighters.begin(), fighters.end(),
                           [](const FighterState& fighter) { return fighter.health > 0; });
    }

    Action::Side replaySide;
    std::vector<FighterState> fighters;
    int activeIndex = -1;  // index of the active fighter, or -1 if there is none
    int fury = 0;
    /// Attribute increases in percent, indexed by `StatusType`.
    std::array<int, NUMBER_OF_STATUS_TYPES + 1> attributeBuffs{};
};

/// Whether the hero class (vocation) `vocation` has an advantage over `otherVocation`. Each class has an advantage over
/// one other class.
bool hasAdvantageOver(Vocation vocation, Vocation otherVocation) {
    constexpr std::pair<Vocation, Vocation> kAdvantages[] = {
        {SOLDIER, ASSASSIN}, {ASSASSIN, BARBARIAN}, {BARBARIAN, HUNTER}, {HUNTER, MAGE}, {MAGE, SOLDIER}};
    return std::find(std::begin(kAdvantages), std::end(kAdvantages), std::pair(vocation, otherVocation)) !=
           std::end(kAdvantages);
}

double buffedAttribute(const Side& side, int value, int type) {
    return value * (100 + side.attributeBuffs[std::size_t(type)]) / 100.0;
}

/// Returns the damage of a normal attack, without random factors.
double baseDamage(const Side& attackers, const FighterState& attacker, const Side& defenders,
                  const FighterState& defender) {
    const double attack = buffedAttribute(attackers, attacker.base.attack, ATTACK);
    const double defense = buffedAttribute(defenders, defender.base.defense, DEFENSE);
    const bool hasAdvantage =
        hasAdvantageOver(attacker.base.damageEntry.vocation(), defender.base.damageEntry.vocation());
    return std::max(attack, 1.0) * 100 / (100 + defense) * (hasAdvantage ? 1.25 : 1);
}

class Battle {
public:
    Battle(const Army& attacker, const Army& defender, unsigned seed, Replay& replay)
        : left_(Action::LEFT_HAND, attacker),
          right_(Action::RIGHT_HAND, defender),
          replayWriter_(replay),
          random_(seed) {}

    void simulate() {
        if (!left_.hasLivingFighters() || !right_.hasLivingFighters()) return;
        damageFactor_ = calculateDamageFactor();
        replayWriter_.beginRound(0, 0);
        replayWriter_.beginTurn();
        // Fighters may enter the battle with no health left. Report their defeat before the first round.
        for (Side* side : {&left_, &right_}) recordDefeats(*side);
        sendInNextFighter(left_, 0);
        sendInNextFighter(right_, kEntrancePause);
        while (left_.hasLivingFighters() && right_.hasLivingFighters()) playRound();
    }
    Side& left() { return left_; }
    Side& right() { return right_; }

private:
    void playRound() {
        replayWriter_.beginRound(left_.activeIndex, right_.activeIndex);
        const double leftSpeed = buffedAttribute(left_, left_.activeFighter()->base.speed, SPEED);
        const double rightSpeed = buffedAttribute(right_, right_.activeFighter()->base.speed, SPEED);
        const bool isLeftFirst = leftSpeed == rightSpeed ? rollChance(50) : leftSpeed > rightSpeed;
        Side& first = isLeftFirst ? left_ : right_;
        Side& second = isLeftFirst ? right_ : left_;
        if (playTurn(first, second)) playTurn(second, first);
    }

    /// Plays one side's turn: `attackers` attack `defenders`. Returns false if the attacked hero was defeated.
    bool playTurn(Side& attackers, Side& defenders) {
        replayWriter_.beginTurn();
        const int previousDefender = defenders.activeIndex;
        if (attackers.fury >= kMaxFury) attackWithFury(attackers, defenders);
        if (defenders.activeFighter()->health > 0)
            attack(attackers, *attackers.activeFighter(), defenders,
                   chooseAbility(attackers, *attackers.activeFighter()), 1);
        recordDefeats(defenders);
        if (defenders.activeIndex < 0 && defenders.hasLivingFighters()) sendInNextFighter(defenders, kEntrancePause);
        return defenders.activeIndex == previousDefender;
    }

    /// Uses up the side's fury for an extra attack. The next hero in the queue makes this attack, or the active hero if
    /// the queue is empty.
    void attackWithFury(Side& attackers, Side& defenders) {
        FighterState* const helper = attackers.nextFighter();
        FighterState& attacker = helper ? *helper : *attackers.activeFighter();
        replayWriter_.addAction(Action::CENTER, 0).addEffect(kFuryEffect);
        ActionBuilder action = replayWriter_.addAction(attackers.replaySide, helper ? kEntrancePause : kStancePause);
        changeFury(action, attackers, -attackers.fury);
        if (helper) action.setState(helper->index, Action::ModifyHeroStateData::ATTACK_IN);
        replayWriter_.addAction(defenders.replaySide, kStancePause)
            .setState(defenders.activeIndex, Action::ModifyHeroStateData::DEFEND_IN);

        const auto& abilities = attacker.base.abilities;
        const auto ability =
            std::find_if(abilities.begin(), abilities.end(), [](const auto& a) { return a.damagePercent > 0; });
        attack(attackers, attacker, defenders, ability == abilities.end() ? nullptr : &*ability, 0.8, true);

        if (helper)
            replayWriter_.addAction(attackers.replaySide, kStancePause)
                .setState(helper->index, Action::ModifyHeroStateData::ATTACK_OUT);
        if (defenders.activeFighter()->health > 0)
            replayWriter_.addAction(defenders.replaySide, kStancePause)
                .setState(defenders.activeIndex, Action::ModifyHeroStateData::DEFEND_OUT);
    }

    /// Returns the next useful ability and moves it to the end of `attacker.abilityQueue`. Returns null if the hero has
    /// to make a normal attack instead, because no ability is useful or the next one costs too much mana.
    static const Ability* chooseAbility(Side& attackers, FighterState& attacker) {
        auto& abilityQueue = attacker.abilityQueue;
        const auto next = std::find_if(abilityQueue.begin(), abilityQueue.end(),
                                       [&](const Ability* ability) { return isUseful(*ability, attackers); });
        if (next == abilityQueue.end() || (*next)->manaCost > attacker.mana) return nullptr;
        std::rotate(next, next + 1, abilityQueue.end());
        return abilityQueue.back();
    }

    /// Whether it makes sense to use the ability now. An ability that deals no damage must raise an attribute further,
    /// and the team must have another living hero who benefits from this.
    static bool isUseful(const Ability& ability, Side& attackers) {
        const auto isStronger = [&](const auto& buff) {
            return attackers.attributeBuffs[std::size_t(buff.attribute)] < buff.percent;
        };
        const auto& buffs = ability.buffs;
        return ability.damagePercent > 0 ||
               (attackers.nextFighter() && std::any_of(buffs.begin(), buffs.end(), isStronger));
    }

    void attack(Side& attackers, FighterState& attacker, Side& defenders, const Ability* ability, double damageShare,
                bool isFuryAttack = false) {
        ActionBuilder action = replayWriter_.addAction(attackers.replaySide, ability ? kSkillPause : kAttackPause);
        action.setMotion(Action::AddVisualEffectData::SHAKE_FRONT);
        if (ability) action.addLabel(attacker.index, Label::TEXT, ability->name).setSound(kSkillSound);
        if (!isFuryAttack) changeMana(action, attacker, ability ? -ability->manaCost : scaledManaGain(kManaPerAttack));
        changeFury(action, attackers, isFuryAttack ? 0 : kFuryPerAttack);
        if (ability) applyBuffs(attackers, attacker, *ability);
        // An ability that deals no damage is followed by a normal attack.
        const bool isOnlyBuff = ability && ability->damagePercent == 0;
        hit(attackers, attacker, defenders, isOnlyBuff ? nullptr : ability, damageShare);
    }

    void applyBuffs(Side& attackers, const FighterState& attacker, const Ability& ability) {
        constexpr Label::Type kLabels[] = {Label::ATTACK_BUFF, Label::DEFENSE_BUFF, Label::SPEED_BUFF,
                                           Label::INTELLIGENCE_BUFF};
        for (const auto& [attribute, percent] : ability.buffs) {
            int& buff = attackers.attributeBuffs[std::size_t(attribute)];
            buff = std::max(buff, percent);
            replayWriter_.addAction(attackers.replaySide, kEffectPause)
                .addEffect(ability.animationClassId)
                .addLabel(attacker.index, kLabels[attribute - ATTACK]);
        }
    }

    void hit(Side& attackers, FighterState& attacker, Side& defenders, const Ability* ability, double damageShare) {
        FighterState& defender = *defenders.activeFighter();
        const bool isCritical = rollChance(5 + std::min(attacker.base.speed / 4, 20));
        double damage =
            baseDamage(attackers, attacker, defenders, defender) * damageFactor_ * damageShare * (isCritical ? 1.5 : 1);
        damage *= 0.9 + 0.2 * double(random_() % 1000) / 1000;
        if (ability) {
            const double intelligence = buffedAttribute(attackers, attacker.base.intelligence, INTELLIGENCE);
            damage *= (ability->damagePercent + intelligence / 4) / 100;
        }

        ActionBuilder action = replayWriter_.addAction(defenders.replaySide, kEffectPause);
        action.addEffect(ability ? ability->animationClassId : kAttackEffect)
            .setSound(isCritical ? kCriticalSound : kAttackSound);
        action.setMotion(isCritical ? Action::AddVisualEffectData::FLASH : Action::AddVisualEffectData::SHAKE_BACK);
        dealDamage(action, attacker, defender, damage, isCritical);
        changeMana(action, defender, defender.health > 0 ? scaledManaGain(kManaPerHitTaken) : 0);
        changeFury(action, defenders, kFuryPerHitTaken);
        if (FighterState* const next = ability && ability->splashPercent > 0 ? defenders.nextFighter() : nullptr)
            dealDamage(action, attacker, *next, damage * ability->splashPercent / 100, false);
    }

    /// Deals damage to a hero. The damage label in the replay shows the full damage, even if the hero has less health
    /// left.
    static void dealDamage(ActionBuilder& action, FighterState& attacker, FighterState& defender, double damage,
                           bool isCritical) {
        const auto fullDamage = std::int64_t(std::clamp(damage, 1.0, 2e9));
        const std::int64_t lostHealth = std::min(fullDamage, defender.health);
        defender.health -= lostHealth;
        defender.damageTaken += lostHealth;
        attacker.damageDealt += lostHealth;
        action.changeValue(defender.index, Action::ModifyHeroStatusData::HP, -int(lostHealth));
        action.addLabel(defender.index, isCritical ? Label::HEALTH_DEBUFF_CRITICAL : Label::HEALTH_DEBUFF,
                        std::to_string(-fullDamage));
    }

    static void changeMana(ActionBuilder& action, FighterState& fighter, int change) {
        const int mana = std::clamp(fighter.mana + change, 0, int(fighter.base.member.max_mana()));
        action.changeValue(fighter.index, Action::ModifyHeroStatusData::MP, mana - fighter.mana);
        fighter.mana = mana;
    }

    static void changeFury(ActionBuilder& action, Side& side, int change) {
        const int fury = std::clamp(side.fury + change, 0, kMaxFury);
        action.changeFury(fury - side.fury);
        side.fury = fury;
    }

    void recordDefeats(Side& side) {
        for (FighterState& fighter : side.fighters) {
            if (fighter.health > 0 || fighter.isDefeatRecorded) continue;
            fighter.isDefeatRecorded = true;
            const bool isActive = fighter.index == side.activeIndex;
            ActionBuilder action = replayWriter_.addAction(side.replaySide, isActive ? kDefeatPause : 0);
            action.setState(fighter.index, Action::ModifyHeroStateData::DEAD);
            if (isActive) {
                action.setSound(kDefeatSound);
                side.activeIndex = -1;
            }
            const Side& winners = &side == &left_ ? right_ : left_;
            if (winners.activeIndex >= 0 && !std::exchange(isFirstBloodRecorded_, true))
                replayWriter_.addAction(winners.replaySide, kEffectPause)
                    .addLabel(winners.activeIndex, Label::FIRST_BLOOD);
        }
    }

    void sendInNextFighter(Side& side, unsigned pause) {
        side.activeIndex = side.nextFighter()->index;
        replayWriter_.addAction(side.replaySide, pause).setState(side.activeIndex, Action::ModifyHeroStateData::ACTIVE);
    }

    bool rollChance(int percent) { return int(random_() % 100) < percent; }

    /// Returns the factor by which the damage of both sides is multiplied, so that every battle lasts about half a
    /// minute.
    double calculateDamageFactor() const {
        constexpr double kMinFactor = 0.6;
        const double fighterCount = double(left_.fighters.size() + right_.fighters.size());
        // The number of attacks to aim for. Larger teams get fewer, because entrances and defeats take time too.
        const double targetAttacks = std::max(23 - fighterCount, 12.0);
        return std::max(std::min(attacksToDefeat(left_, right_), attacksToDefeat(right_, left_)) / targetAttacks,
                        kMinFactor);
    }
    /// Multiplies a mana gain by the damage factor, because heroes who are defeated after fewer attacks have to gain
    /// mana faster.
    int scaledManaGain(int gain) const { return int(gain * std::max(damageFactor_, 1.0)); }
    /// Returns how many normal attacks `attackers` need to defeat `defenders`, including the attacks that `defenders`
    /// make in between.
    static double attacksToDefeat(const Side& defenders, const Side& attackers) {
        double attacks = 0;
        for (const FighterState& defender : defenders.fighters) {
            double totalDamage = 0;
            for (const FighterState& attacker : attackers.fighters)
                totalDamage += baseDamage(attackers, attacker, defenders, defender);
            attacks += 2 * double(defender.health) * double(attackers.fighters.size()) / totalDamage;
        }
        return attacks;
    }

    Side left_, right_;
    ReplayWriter replayWriter_;
    std::mt19937 random_;
    double damageFactor_ = 1;
    bool isFirstBloodRecorded_ = false;
};

Team teamOf(const Army& army) {
    Team team;
    team.set_fury(0);
    team.set_max_fury(kMaxFury);
    for (const Fighter& fighter : army.fighters) *team.add_members() = fighter.member;
    if (army.playerId == 0) return team;
    team.set_player_name(army.playerName);
    team.set_player_level(army.playerLevel);
    return team;
}

/// Returns the battle's rating, which depends on how much health the winners have left.
Result::Rating ratingOf(const Side& attacker, const Side& defender) {
    const bool isAttackerWinner = attacker.hasLivingFighters() && !defender.hasLivingFighters();
    double remainingHealth = 0, maxHealth = 0;
    for (const FighterState& fighter : isAttackerWinner ? attacker.fighters : defender.fighters) {
        remainingHealth += double(fighter.health);
        maxHealth += fighter.base.member.max_health();
    }
    const double remainingShare = maxHealth > 0 ? remainingHealth / maxHealth : 1;
    const int grade = remainingShare >= 0.6 ? 2 : remainingShare >= 0.3 ? 1 : 0;
    return Result::Rating((isAttackerWinner ? Result::VICTORY_S : Result::DEFEAT_S) + grade);
}

void listDamage(const Side& side, google::protobuf::RepeatedPtrField<Result::HeroDamage>& list) {
    for (const FighterState& fighter : side.fighters) {
        Result::HeroDamage& entry = *list.Add();
        entry = fighter.base.damageEntry;
        entry.set_queue(unsigned(fighter.index));
        entry.set_damage_cause(unsigned(std::min<std::int64_t>(fighter.damageDealt, UINT32_MAX)));
        entry.set_damage_bear(unsigned(fighter.damageTaken));
    }
}

}  // namespace

Replay fight(const Army& attacker, const Army& defender, unsigned sceneId, unsigned seed) {
    Replay replay;
    replay.set_scene_id(sceneId);
    *replay.mutable_left_hand_side() = teamOf(attacker);
    *replay.mutable_right_hand_side() = teamOf(defender);
    Battle battle(attacker, defender, seed, replay);
    battle.simulate();

    Result& result = *replay.mutable_result();
    result.set_title(ratingOf(battle.left(), battle.right()));
    if (attacker.playerId != 0) result.set_attacker_player_id(attacker.playerId);
    if (defender.playerId != 0) result.set_defender_player_id(defender.playerId);
    listDamage(battle.left(), *result.mutable_attacker_damage());
    listDamage(battle.right(), *result.mutable_defender_damage());
    return replay;
}

}  // namespace sandbox
