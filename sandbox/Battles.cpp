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

constexpr int kMaxFury = 100, kFuryForBlow = 9, kFuryForWound = 7;
constexpr int kManaForBlow = 25, kManaForWound = 10;
constexpr unsigned kBlowEffect = 100, kFuryEffect = 101;  // animation class IDs; skills have their own animations
enum Sound : unsigned { kBlowSound = 1, kCriticalSound = 2, kSkillSound = 3, kFallSound = 4 };
// Durations of actions, in milliseconds.
constexpr unsigned kEntrance = 700, kSwing = 250, kCast = 700, kWound = 850, kFall = 750, kStance = 300;

/// Returns the fighter's abilities in the order in which they are used. `abilities` begins with the hero's talent, so
/// the order is reversed: players should see the learned skills even in short battles.
std::vector<const Ability*> turnsOf(const Fighter& fighter) {
    std::vector<const Ability*> turns;
    for (const Ability& ability : fighter.abilities) turns.insert(turns.begin(), &ability);
    return turns;
}

struct Warrior {
    const Fighter& fighter;
    int place;
    std::int64_t health;
    int mana;
    std::vector<const Ability*> turns;  // abilities, in the order in which the fighter will use them
    std::int64_t dealt = 0, taken = 0;
    bool hasFallen = false;  // whether the replay already shows this fighter's defeat
};

struct Side {
    Side(Action::Side hand, const Army& army) : hand(hand) {
        for (const Fighter& fighter : army.fighters)
            warriors.push_back(
                {fighter, int(warriors.size()), fighter.member.health(), int(fighter.member.mana()), turnsOf(fighter)});
    }
    Warrior* active() { return place < 0 ? nullptr : &warriors[std::size_t(place)]; }
    /// Returns the first living fighter in the queue who isn't fighting now, or null if there is none.
    Warrior* next() {
        const auto found = std::find_if(warriors.begin(), warriors.end(), [&](const Warrior& warrior) {
            return warrior.health > 0 && warrior.place != place;
        });
        return found == warriors.end() ? nullptr : &*found;
    }
    bool stands() const {
        return std::any_of(warriors.begin(), warriors.end(), [](const Warrior& warrior) { return warrior.health > 0; });
    }

    Action::Side hand;
    std::vector<Warrior> warriors;
    int place = -1;  // index of the active fighter, or -1 if there is none
    int fury = 0;
    std::array<int, NUMBER_OF_STATUS_TYPES + 1> raised{};  // attribute increases in percent, indexed by `StatusType`
};

/// Whether the hero class (vocation) `one` has an advantage over `other`. Each class has an advantage over one other
/// class.
bool restrains(Vocation one, Vocation other) {
    constexpr std::pair<Vocation, Vocation> kRestraints[] = {
        {SOLDIER, ASSASSIN}, {ASSASSIN, BARBARIAN}, {BARBARIAN, HUNTER}, {HUNTER, MAGE}, {MAGE, SOLDIER}};
    return std::find(std::begin(kRestraints), std::end(kRestraints), std::pair(one, other)) != std::end(kRestraints);
}

double attributeOf(const Side& side, int value, int type) {
    return value * (100 + side.raised[std::size_t(type)]) / 100.0;
}

/// Returns the damage of a normal attack, without random factors.
double blowOf(const Side& by, const Warrior& striker, const Side& at, const Warrior& victim) {
    const double attack = attributeOf(by, striker.fighter.attack, ATTACK);
    const double defense = attributeOf(at, victim.fighter.defense, DEFENSE);
    const bool isBetter = restrains(striker.fighter.entry.vocation(), victim.fighter.entry.vocation());
    return std::max(attack, 1.0) * 100 / (100 + defense) * (isBetter ? 1.25 : 1);
}

class Battle {
public:
    Battle(const Army& attacker, const Army& defender, unsigned seed, Replay& replay)
        : left_(Action::LEFT_HAND, attacker), right_(Action::RIGHT_HAND, defender), record_(replay), luck_(seed) {}

    void run() {
        if (!left_.stands() || !right_.stands()) return;
        tempo_ = tempo();
        record_.beginRound(0, 0);
        record_.beginTurn();
        // Fighters may enter the battle with no health left. Report their defeat before the first round.
        for (Side* side : {&left_, &right_}) bury(*side);
        stepIn(left_, 0);
        stepIn(right_, kEntrance);
        while (left_.stands() && right_.stands()) playRound();
    }
    Side& left() { return left_; }
    Side& right() { return right_; }

private:
    void playRound() {
        record_.beginRound(left_.place, right_.place);
        const double leftSpeed = attributeOf(left_, left_.active()->fighter.speed, SPEED);
        const double rightSpeed = attributeOf(right_, right_.active()->fighter.speed, SPEED);
        const bool isLeftFirst = leftSpeed == rightSpeed ? chance(50) : leftSpeed > rightSpeed;
        Side& first = isLeftFirst ? left_ : right_;
        Side& second = isLeftFirst ? right_ : left_;
        if (playTurn(first, second)) playTurn(second, first);
    }

    /// Plays one side's turn: `by` attacks `at`. Returns false if the attacked hero was defeated.
    bool playTurn(Side& by, Side& at) {
        record_.beginTurn();
        const int attacked = at.place;
        if (by.fury >= kMaxFury) strikeInFury(by, at);
        if (at.active()->health > 0) strike(by, *by.active(), at, choose(by, *by.active()), 1);
        bury(at);
        if (at.place < 0 && at.stands()) stepIn(at, kEntrance);
        return at.place == attacked;
    }

    /// Uses up the side's fury for an extra attack. The next hero in the queue makes this attack, or the active hero if
    /// the queue is empty.
    void strikeInFury(Side& by, Side& at) {
        Warrior* const helper = by.next();
        Warrior& striker = helper ? *helper : *by.active();
        record_.add(Action::CENTER, 0).effect(kFuryEffect);
        Step step = record_.add(by.hand, helper ? kEntrance : kStance);
        changeFury(step, by, -by.fury);
        if (helper) step.state(helper->place, Action::ModifyHeroStateData::ATTACK_IN);
        record_.add(at.hand, kStance).state(at.place, Action::ModifyHeroStateData::DEFEND_IN);

        const auto& abilities = striker.fighter.abilities;
        const auto ability =
            std::find_if(abilities.begin(), abilities.end(), [](const auto& a) { return a.power > 0; });
        strike(by, striker, at, ability == abilities.end() ? nullptr : &*ability, 0.8, true);

        if (helper) record_.add(by.hand, kStance).state(helper->place, Action::ModifyHeroStateData::ATTACK_OUT);
        if (at.active()->health > 0)
            record_.add(at.hand, kStance).state(at.place, Action::ModifyHeroStateData::DEFEND_OUT);
    }

    /// Returns the next useful ability and moves it to the end of `striker.turns`. Returns null if the hero has to make
    /// a normal attack instead, because no ability is useful or the next one costs too much mana.
    static const Ability* choose(Side& by, Warrior& striker) {
        auto& turns = striker.turns;
        const auto next =
            std::find_if(turns.begin(), turns.end(), [&](const Ability* one) { return isUseful(*one, by); });
        if (next == turns.end() || (*next)->manaCost > striker.mana) return nullptr;
        std::rotate(next, next + 1, turns.end());
        return turns.back();
    }

    /// Whether it makes sense to use the ability now. An ability that deals no damage must raise an attribute further,
    /// and the team must have another living hero who benefits from this.
    static bool isUseful(const Ability& ability, Side& by) {
        const auto isNew = [&](const auto& blessing) {
            return by.raised[std::size_t(blessing.attribute)] < blessing.percent;
        };
        const auto& blessings = ability.blessings;
        return ability.power > 0 || (by.next() && std::any_of(blessings.begin(), blessings.end(), isNew));
    }

    void strike(Side& by, Warrior& striker, Side& at, const Ability* ability, double share, bool isFree = false) {
        Step step = record_.add(by.hand, ability ? kCast : kSwing);
        step.motion(Action::AddVisualEffectData::SHAKE_FRONT);
        if (ability) step.label(striker.place, Label::TEXT, ability->name).sound(kSkillSound);
        if (!isFree) changeMana(step, striker, ability ? -ability->manaCost : manaFor(kManaForBlow));
        changeFury(step, by, isFree ? 0 : kFuryForBlow);
        if (ability) bless(by, striker, *ability);
        // An ability that deals no damage is followed by a normal attack.
        const bool isOnlyBlessing = ability && ability->power == 0;
        hit(by, striker, at, isOnlyBlessing ? nullptr : ability, share);
    }

    void bless(Side& by, const Warrior& striker, const Ability& ability) {
        constexpr Label::Type kLabels[] = {Label::ATTACK_BUFF, Label::DEFENSE_BUFF, Label::SPEED_BUFF,
                                           Label::INTELLIGENCE_BUFF};
        for (const auto& [attribute, percent] : ability.blessings) {
            int& raised = by.raised[std::size_t(attribute)];
            raised = std::max(raised, percent);
            record_.add(by.hand, kWound)
                .effect(ability.animationClassId)
                .label(striker.place, kLabels[attribute - ATTACK]);
        }
    }

    void hit(Side& by, Warrior& striker, Side& at, const Ability* ability, double share) {
        Warrior& victim = *at.active();
        const bool isCritical = chance(5 + std::min(striker.fighter.speed / 4, 20));
        double damage = blowOf(by, striker, at, victim) * tempo_ * share * (isCritical ? 1.5 : 1);
        damage *= 0.9 + 0.2 * double(luck_() % 1000) / 1000;
        if (ability) {
            const double wits = attributeOf(by, striker.fighter.intelligence, INTELLIGENCE);
            damage *= (ability->power + wits / 4) / 100;
        }

        Step step = record_.add(at.hand, kWound);
        step.effect(ability ? ability->animationClassId : kBlowEffect).sound(isCritical ? kCriticalSound : kBlowSound);
        step.motion(isCritical ? Action::AddVisualEffectData::FLASH : Action::AddVisualEffectData::SHAKE_BACK);
        wound(step, striker, victim, damage, isCritical);
        changeMana(step, victim, victim.health > 0 ? manaFor(kManaForWound) : 0);
        changeFury(step, at, kFuryForWound);
        if (Warrior* const next = ability && ability->spread > 0 ? at.next() : nullptr)
            wound(step, striker, *next, damage * ability->spread / 100, false);
    }

    /// Deals damage to a hero. The damage label in the replay shows the full damage, even if the hero has less health
    /// left.
    static void wound(Step& step, Warrior& striker, Warrior& victim, double damage, bool isCritical) {
        const auto blow = std::int64_t(std::clamp(damage, 1.0, 2e9));
        const std::int64_t taken = std::min(blow, victim.health);
        victim.health -= taken;
        victim.taken += taken;
        striker.dealt += taken;
        step.value(victim.place, Action::ModifyHeroStatusData::HP, -int(taken));
        step.label(victim.place, isCritical ? Label::HEALTH_DEBUFF_CRITICAL : Label::HEALTH_DEBUFF,
                   std::to_string(-blow));
    }

    static void changeMana(Step& step, Warrior& warrior, int change) {
        const int mana = std::clamp(warrior.mana + change, 0, int(warrior.fighter.member.max_mana()));
        step.value(warrior.place, Action::ModifyHeroStatusData::MP, mana - warrior.mana);
        warrior.mana = mana;
    }

    static void changeFury(Step& step, Side& side, int change) {
        const int fury = std::clamp(side.fury + change, 0, kMaxFury);
        step.fury(fury - side.fury);
        side.fury = fury;
    }

    void bury(Side& side) {
        for (Warrior& warrior : side.warriors) {
            if (warrior.health > 0 || warrior.hasFallen) continue;
            warrior.hasFallen = true;
            const bool isSeen = warrior.place == side.place;
            Step step = record_.add(side.hand, isSeen ? kFall : 0);
            step.state(warrior.place, Action::ModifyHeroStateData::DEAD);
            if (isSeen) {
                step.sound(kFallSound);
                side.place = -1;
            }
            const Side& victor = &side == &left_ ? right_ : left_;
            if (victor.place >= 0 && !std::exchange(isBloodShed_, true))
                record_.add(victor.hand, kWound).label(victor.place, Label::FIRST_BLOOD);
        }
    }

    void stepIn(Side& side, unsigned pause) {
        side.place = side.next()->place;
        record_.add(side.hand, pause).state(side.place, Action::ModifyHeroStateData::ACTIVE);
    }

    bool chance(int percent) { return int(luck_() % 100) < percent; }

    /// Returns the factor by which the damage of both sides is multiplied, so that every battle lasts about half a
    /// minute.
    double tempo() const {
        constexpr double kSoftest = 0.6;
        const double fighters = double(left_.warriors.size() + right_.warriors.size());
        // The number of attacks to aim for. Larger teams get fewer, because entrances and defeats take time too.
        const double wanted = std::max(23 - fighters, 12.0);
        return std::max(std::min(blowsToFell(left_, right_), blowsToFell(right_, left_)) / wanted, kSoftest);
    }
    /// Multiplies a mana gain by the damage factor, because heroes who are defeated after fewer attacks have to gain
    /// mana faster.
    int manaFor(int gain) const { return int(gain * std::max(tempo_, 1.0)); }
    /// Returns how many normal attacks `by` needs to defeat `at`, including the attacks that `at` makes in between.
    static double blowsToFell(const Side& at, const Side& by) {
        double blows = 0;
        for (const Warrior& victim : at.warriors) {
            double sum = 0;
            for (const Warrior& striker : by.warriors) sum += blowOf(by, striker, at, victim);
            blows += 2 * double(victim.health) * double(by.warriors.size()) / sum;
        }
        return blows;
    }

    Side left_, right_;
    ReplayWriter record_;
    std::mt19937 luck_;
    double tempo_ = 1;
    bool isBloodShed_ = false;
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
Result::Rating rate(const Side& attacker, const Side& defender) {
    const bool isWon = attacker.stands() && !defender.stands();
    double left = 0, whole = 0;
    for (const Warrior& warrior : isWon ? attacker.warriors : defender.warriors) {
        left += double(warrior.health);
        whole += warrior.fighter.member.max_health();
    }
    const double kept = whole > 0 ? left / whole : 1;
    const int grade = kept >= 0.6 ? 2 : kept >= 0.3 ? 1 : 0;
    return Result::Rating((isWon ? Result::VICTORY_S : Result::DEFEAT_S) + grade);
}

void listDamage(const Side& side, google::protobuf::RepeatedPtrField<Result::HeroDamage>& list) {
    for (const Warrior& warrior : side.warriors) {
        Result::HeroDamage& line = *list.Add();
        line = warrior.fighter.entry;
        line.set_queue(unsigned(warrior.place));
        line.set_damage_cause(unsigned(std::min<std::int64_t>(warrior.dealt, UINT32_MAX)));
        line.set_damage_bear(unsigned(warrior.taken));
    }
}

}  // namespace

Replay fight(const Army& attacker, const Army& defender, unsigned sceneId, unsigned seed) {
    Replay replay;
    replay.set_scene_id(sceneId);
    *replay.mutable_left_hand_side() = teamOf(attacker);
    *replay.mutable_right_hand_side() = teamOf(defender);
    Battle battle(attacker, defender, seed, replay);
    battle.run();

    Result& result = *replay.mutable_result();
    result.set_title(rate(battle.left(), battle.right()));
    if (attacker.playerId != 0) result.set_attacker_player_id(attacker.playerId);
    if (defender.playerId != 0) result.set_defender_player_id(defender.playerId);
    listDamage(battle.left(), *result.mutable_attacker_damage());
    listDamage(battle.right(), *result.mutable_defender_damage());
    return replay;
}

}  // namespace sandbox
