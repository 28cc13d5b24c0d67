// Builder for small battle replays in the server's format.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "sandbox/ReplayWriter.h"

namespace battle {

using sandbox::Action;
using sandbox::Label;
using sandbox::Replay;
using HeroState = Action::ModifyHeroStateData;
using HeroStatus = Action::ModifyHeroStatusData;
using Effects = Action::AddVisualEffectData;

constexpr auto kLeft = Action::LEFT_HAND, kRight = Action::RIGHT_HAND, kCenter = Action::CENTER;

// Fills a replay that it shares with its users: the inherited writer methods append to the same
// object that `replay` points to. Tests can therefore mix addAction() with direct edits of the
// message.
class Record : public sandbox::ReplayWriter {
public:
    using Team = qorv::pb::entity::game::battle_data::Team;

    /// Creates two teams from the class IDs of heroes and monsters. Each fighter has 1000 HP.
    Record(const std::vector<unsigned>& leftClassIds, const std::vector<unsigned>& rightClassIds)
        : Record(std::make_shared<Replay>()) {
        replay->set_scene_id(18004);
        initTeam(*replay->mutable_left_hand_side(), leftClassIds);
        initTeam(*replay->mutable_right_hand_side(), rightClassIds);
        replay->mutable_result()->set_title(qorv::pb::entity::game::battle_data::Result::VICTORY_M);
        // Opens the first round and turn so that actions can be added right after construction.
        beginRound(0, 0);
        beginTurn();
    }

    /// Adds an attack on one hero of the defending side. The hero is hit after 250 ms.
    void addAttack(Action::Side attackingSide, Action::Side defendingSide, int heroIndex, int damage,
                   unsigned animationId) {
        // Damage of 400 gives a critical label and a flash, 399 a normal label and a shake.
        const bool isCritical = damage >= 400;
        // The time is the pause after an action, so the 250 ms here delay the hit and the 850 ms
        // below follow it.
        addAction(attackingSide, 250).setMotion(Effects::SHAKE_FRONT);
        addAction(defendingSide, 850)
            .changeValue(heroIndex, HeroStatus::HP, -damage)
            .addLabel(heroIndex, isCritical ? Label::HEALTH_DEBUFF_CRITICAL : Label::HEALTH_DEBUFF,
                      std::to_string(-damage))
            .addEffect(animationId)
            .setMotion(isCritical ? Effects::FLASH : Effects::SHAKE_BACK);
    }

    // Shared ownership lets a playback outlast the record.
    std::shared_ptr<Replay> replay;

private:
    // The base is initialized before the member, so it must take the replay from the parameter:
    // `replay` isn't constructed yet at that point.
    explicit Record(const std::shared_ptr<Replay>& emptyReplay) : ReplayWriter(*emptyReplay), replay(emptyReplay) {}

    static void initTeam(Team& team, const std::vector<unsigned>& classIds) {
        team.set_fury(0);
        team.set_max_fury(100);
        for (const unsigned classId : classIds) {
            auto& member = *team.add_members();
            member.set_hero_class_id(classId);
            // 60001 is a monster, 1001 a hero.
            member.set_is_monster(classId > 60000);
            member.set_health(1000);
            member.set_max_health(1000);
            // Mana starts at 40 of 100, so tests expect a bar at 40 percent.
            member.set_mana(40);
            member.set_max_mana(100);
            member.set_level(10);
        }
    }
};

}  // namespace battle
