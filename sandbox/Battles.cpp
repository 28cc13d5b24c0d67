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
// Delay between the start of an action and the start of the next one, in milliseconds.
constexpr unsigned kEntrancePause = 700, kAttackPause = 250, kSkillPause = 700, kEffectPause = 850, kDefeatPause = 750,
                   kStancePause = 300;

/// Returns the fighter's abilities in the order in which they are used: the reverse of `fighter.abilities`, so that the
/// hero's talent comes last and players see the other skills even in short battles.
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
    std::vector<const Ability*> abilityQueue;  // in the order in which the fighter will use them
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
    /// Percentage buff for each attribute, indexed by `StatusType`.
    std::array<int, NUMBER_OF_STATUS_TYPES + 1> buffPercents{};
};

/// Whether heroes of the class `vocation` deal extra damage to heroes of the class `otherVocation`. Each class has this
/// advantage over one other class.
bool hasAdvantageOver(Vocation vocation, Vocation otherVocation) {
    constexpr std::pair<Vocation, Vocation> kAdvantages[] = {
        {SOLDIER, ASSASSIN}, {ASSASSIN, BARBARIAN}, {BARBARIAN, HUNTER}, {HUNTER, MAGE}, {MAGE, SOLDIER}};
    return std::find(std::begin(kAdvantages), std::end(kAdvantages), std::pair(vocation, otherVocation)) !=
           std::end(kAdvantages);
}

double buffedAttribute(const Side& side, int value, StatusType attribute) {
    return value * (100 + side.buffPercents[std::size_t(attribute)]) / 100.0;
}

/// Returns the label that the client shows for a buff. `attribute` is a `StatusType`.
Label::Type labelForBuff(int attribute) {
    switch (attribute) {
        case ATTACK:
            return Label::ATTACK_BUFF;
        case DEFENSE:
            return Label::DEFENSE_BUFF;
        case SPEED:
            return Label::SPEED_BUFF;
        default:
            return Label::INTELLIGENCE_BUFF;
    }
}

/// Returns the damage of a normal attack, without random factors.
double baseDamage(const Side& attackers, const FighterState& attacker, const Side& defenders,
                  const FighterState& defender) {
    const double attack = buffedAttribute(attackers, attacker.base.attack, ATTACK);
    const double defense = buffedAttribute(defenders, defender.base.defense, DEFENSE);
    const bool hasAdvantage = hasAdvantageOver(attacker.base.profile.vocation(), defender.base.profile.vocation());
    const double advantageFactor = hasAdvantage ? 1.25 : 1;
    return std::max(attack, 1.0) * 100 / (100 + defense) * advantageFactor;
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
        // The replay begins with a round in which both sides enter.
        constexpr int kFirstHero = 0;
        replayWriter_.beginRound(kFirstHero, kFirstHero);
        replayWriter_.beginTurn();
        // Fighters may have no health left when the battle begins. Record their defeat in the replay before the first
        // round.
        for (Side* side : {&left_, &right_}) recordDefeats(*side);
        constexpr unsigned kNoPause = 0;  // both sides enter at the same time
        sendInNextFighter(left_, kNoPause);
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
        Side& fasterSide = isLeftFirst ? left_ : right_;
        Side& slowerSide = isLeftFirst ? right_ : left_;
        const bool canStrikeBack = playTurn(fasterSide, slowerSide);
        if (canStrikeBack) playTurn(slowerSide, fasterSide);
    }

    /// Plays one side's turn: `attackers` attack `defenders`. Returns whether the attacked hero is still in the battle.
    bool playTurn(Side& attackers, Side& defenders) {
        replayWriter_.beginTurn();
        const int attackedIndex = defenders.activeIndex;
        if (attackers.fury >= kMaxFury) attackWithFury(attackers, defenders);
        if (defenders.activeFighter()->health > 0) {
            FighterState& attacker = *attackers.activeFighter();
            const Ability* const ability = takeNextAbility(attackers, attacker);
            attack(attackers, attacker, defenders, ability);
        }
        recordDefeats(defenders);
        const bool isSlotEmpty = defenders.activeIndex < 0;
        if (isSlotEmpty && defenders.hasLivingFighters()) sendInNextFighter(defenders, kEntrancePause);
        return defenders.activeIndex == attackedIndex;
    }

    /// Spends all of the side's fury on an extra attack. The next hero in the queue makes this attack, or the active
    /// hero if the queue is empty.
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
        const auto it = std::find_if(abilities.begin(), abilities.end(),
                                     [](const Ability& ability) { return ability.damagePercent > 0; });
        const Ability* const damagingAbility = it == abilities.end() ? nullptr : &*it;
        constexpr bool kIsFuryAttack = true;
        attack(attackers, attacker, defenders, damagingAbility, kIsFuryAttack);

        if (helper)
            replayWriter_.addAction(attackers.replaySide, kStancePause)
                .setState(helper->index, Action::ModifyHeroStateData::ATTACK_OUT);
        if (defenders.activeFighter()->health > 0)
            replayWriter_.addAction(defenders.replaySide, kStancePause)
                .setState(defenders.activeIndex, Action::ModifyHeroStateData::DEFEND_OUT);
    }

    /// Returns the next useful ability and moves it to the end of `attacker.abilityQueue`. Returns null if the hero has
    /// to make a normal attack instead, because no ability is useful or the next one costs too much mana.
    static const Ability* takeNextAbility(Side& attackers, FighterState& attacker) {
        auto& abilityQueue = attacker.abilityQueue;
        const auto it = std::find_if(abilityQueue.begin(), abilityQueue.end(),
                                     [&](const Ability* ability) { return isUseful(*ability, attackers); });
        if (it == abilityQueue.end() || (*it)->manaCost > attacker.mana) return nullptr;
        std::rotate(it, it + 1, abilityQueue.end());  // moves the ability to the end
        return abilityQueue.back();
    }

    /// Whether the ability is worth using now. An ability without damage is only useful if it raises one of the team's
    /// buffs, and if another living hero is left to benefit from it.
    static bool isUseful(const Ability& ability, Side& attackers) {
        if (ability.damagePercent > 0) return true;
        const bool hasWaitingTeammate = attackers.nextFighter() != nullptr;
        const bool increasesBuff =
            std::any_of(ability.buffs.begin(), ability.buffs.end(), [&](const Ability::Buff& buff) {
                return buff.percent > attackers.buffPercents[std::size_t(buff.attribute)];
            });
        return hasWaitingTeammate && increasesBuff;
    }

    /// Attacks the active defender, with a normal attack if `ability` is null. A fury attack costs no mana, but deals
    /// less damage.
    void attack(Side& attackers, FighterState& attacker, Side& defenders, const Ability* ability,
                bool isFuryAttack = false) {
        ActionBuilder action = replayWriter_.addAction(attackers.replaySide, ability ? kSkillPause : kAttackPause);
        action.setMotion(Action::AddVisualEffectData::SHAKE_FRONT);
        if (ability) action.addLabel(attacker.index, Label::TEXT, ability->name).setSound(kSkillSound);
        if (!isFuryAttack) changeMana(action, attacker, ability ? -ability->manaCost : scaledManaGain(kManaPerAttack));
        changeFury(action, attackers, isFuryAttack ? 0 : kFuryPerAttack);
        if (ability) applyBuffs(attackers, attacker, *ability);
        // An ability that deals no damage is followed by a normal attack.
        const bool isOnlyBuff = ability && ability->damagePercent == 0;
        hit(attackers, attacker, defenders, isOnlyBuff ? nullptr : ability, isFuryAttack ? 0.8 : 1);
    }

    void applyBuffs(Side& attackers, const FighterState& attacker, const Ability& ability) {
        for (const auto& [attribute, percent] : ability.buffs) {
            int& currentPercent = attackers.buffPercents[std::size_t(attribute)];
            currentPercent = std::max(currentPercent, percent);
            replayWriter_.addAction(attackers.replaySide, kEffectPause)
                .addEffect(ability.animationClassId)
                .addLabel(attacker.index, labelForBuff(attribute));
        }
    }

    /// Deals the damage of an attack to the active defender, multiplied by `attackFactor` and by random factors.
    /// `ability` is null for a normal attack.
    void hit(Side& attackers, FighterState& attacker, Side& defenders, const Ability* ability, double attackFactor) {
        FighterState& defender = *defenders.activeFighter();
        const int criticalPercent = 5 + std::min(attacker.base.speed / 4, 20);
        const bool isCritical = rollChance(criticalPercent);
        const double criticalFactor = isCritical ? 1.5 : 1;
        double damage =
            baseDamage(attackers, attacker, defenders, defender) * damageFactor_ * attackFactor * criticalFactor;
        damage *= 0.9 + 0.2 * double(random_() % 1000) / 1000;  // between 90% and 110%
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
        if (!ability || ability->splashPercent == 0) return;
        constexpr bool kIsSplashCritical = false;
        if (FighterState* const nextDefender = defenders.nextFighter())
            dealDamage(action, attacker, *nextDefender, damage * ability->splashPercent / 100, kIsSplashCritical);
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
        const int newMana = std::clamp(fighter.mana + change, 0, int(fighter.base.member.max_mana()));
        action.changeValue(fighter.index, Action::ModifyHeroStatusData::MP, newMana - fighter.mana);
        fighter.mana = newMana;
    }

    static void changeFury(ActionBuilder& action, Side& side, int change) {
        const int newFury = std::clamp(side.fury + change, 0, kMaxFury);
        action.changeFury(newFury - side.fury);
        side.fury = newFury;
    }

    /// Adds new defeats to the replay. If the active fighter was defeated, clears the active slot.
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
            // Label the battle's first defeat as "first blood". The label is shown on the active opponent, so skip
            // fighters who had no health left when the battle began: no opponent is active at that point.
            const Side& opponents = &side == &left_ ? right_ : left_;
            if (isFirstBloodRecorded_ || opponents.activeIndex < 0) continue;
            isFirstBloodRecorded_ = true;
            replayWriter_.addAction(opponents.replaySide, kEffectPause)
                .addLabel(opponents.activeIndex, Label::FIRST_BLOOD);
        }
    }

    void sendInNextFighter(Side& side, unsigned pause) {
        side.activeIndex = side.nextFighter()->index;
        replayWriter_.addAction(side.replaySide, pause).setState(side.activeIndex, Action::ModifyHeroStateData::ACTIVE);
    }

    bool rollChance(int percent) { return int(random_() % 100) < percent; }

    /// Returns a multiplier for both sides' damage that makes a battle last about half a minute, or less if one side is
    /// much stronger.
    double calculateDamageFactor() const {
        constexpr double kMinFactor = 0.6;
        const double fighterCount = double(left_.fighters.size() + right_.fighters.size());
        // The number of attacks to aim for. Larger teams get fewer, because entrances and defeats take time too.
        const double targetAttacks = std::max(23 - fighterCount, 12.0);
        const double expectedAttacks = std::min(attacksUntilDefeat(left_, right_), attacksUntilDefeat(right_, left_));
        return std::max(expectedAttacks / targetAttacks, kMinFactor);
    }
    /// Scales a mana gain with the damage factor: when heroes are defeated after fewer attacks, they must gain mana
    /// faster to use their skills.
    int scaledManaGain(int gain) const { return int(gain * std::max(damageFactor_, 1.0)); }
    /// Estimates the total number of normal attacks by both sides until `attackers` have defeated `defenders`.
    static double attacksUntilDefeat(const Side& defenders, const Side& attackers) {
        double attacks = 0;
        for (const FighterState& defender : defenders.fighters) {
            double totalDamage = 0;
            for (const FighterState& attacker : attackers.fighters)
                totalDamage += baseDamage(attackers, attacker, defenders, defender);
            // `health / averageDamage`, doubled because the sides take turns.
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
    const bool isMonsterArmy = army.playerId == 0;
    if (isMonsterArmy) return team;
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
    if (remainingShare >= 0.6) return isAttackerWinner ? Result::VICTORY_L : Result::DEFEAT_L;
    if (remainingShare >= 0.3) return isAttackerWinner ? Result::VICTORY_M : Result::DEFEAT_M;
    return isAttackerWinner ? Result::VICTORY_S : Result::DEFEAT_S;
}

void writeDamageList(const Side& side, google::protobuf::RepeatedPtrField<Result::HeroDamage>& damageList) {
    for (const FighterState& fighter : side.fighters) {
        Result::HeroDamage& entry = *damageList.Add();
        entry = fighter.base.profile;
        entry.set_queue(unsigned(fighter.index));
        entry.set_damage_cause(unsigned(std::min<std::int64_t>(fighter.damageDealt, UINT32_MAX)));
        entry.set_damage_bear(unsigned(fighter.damageTaken));  // at most the initial health, so it fits into 32 bits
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
    // Monster armies have no player, so leave their player ID unset.
    if (attacker.playerId != 0) result.set_attacker_player_id(attacker.playerId);
    if (defender.playerId != 0) result.set_defender_player_id(defender.playerId);
    writeDamageList(battle.left(), *result.mutable_attacker_damage());
    writeDamageList(battle.right(), *result.mutable_defender_damage());
    return replay;
}

}  // namespace sandbox
