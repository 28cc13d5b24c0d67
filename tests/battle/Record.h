// Writes small records of battles.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "Entity/Game/BattleData/Replay.pb.h"

namespace battle {

using qorv::pb::entity::game::battle_data::Action;
using qorv::pb::entity::game::battle_data::Replay;
using HeroState = Action::ModifyHeroStateData;
using HeroStatus = Action::ModifyHeroStatusData;
using Effects = Action::AddVisualEffectData;
using Label = Effects::Label;

constexpr auto kLeft = Action::LEFT_HAND, kRight = Action::RIGHT_HAND, kCenter = Action::CENTER;

class Record {
public:
    using Team = qorv::pb::entity::game::battle_data::Team;

    /// Heroes and monsters by their class ids, each with 1000 health.
    Record(const std::vector<unsigned>& left, const std::vector<unsigned>& right) {
        replay->set_scene_id(18004);
        fill(*replay->mutable_left_hand_side(), left);
        fill(*replay->mutable_right_hand_side(), right);
        replay->mutable_result()->set_title(qorv::pb::entity::game::battle_data::Result::VICTORY_M);
        replay->add_rounds()->add_turns();
    }

    /// The next action waits for `pause` milliseconds. What is announced by `commands` counts.
    Action& add(Action::Side side, unsigned commands, unsigned pause) {
        Action& action = *replay->mutable_rounds()->rbegin()->mutable_turns()->rbegin()->add_actions();
        action.set_side(side);
        action.set_commands(commands);
        action.set_sleep(pause);
        return action;
    }
    void state(Action::Side side, int hero, HeroState::State state, unsigned pause = 0) {
        auto& change = *add(side, Action::MODIFY_HERO_STATE, pause).add_modify_hero_state_data();
        change.set_index(hero);
        change.set_state(state);
    }
    void status(Action::Side side, unsigned hero, HeroStatus::Item item, int delta, unsigned pause = 0) {
        auto& change = *add(side, Action::MODIFY_HERO_STATUS, pause).add_modify_hero_status_data();
        change.set_target(hero);
        change.set_item(item);
        change.set_detla(delta);
    }
    void fury(Action::Side side, int delta, unsigned pause = 0) {
        auto& change = *add(side, Action::MODIFY_TEAM_STATUS, pause).add_modify_team_status_data();
        change.set_item(Action::ModifyTeamStatusData::FURY);
        change.set_side(side);
        change.set_detla(delta);
    }
    Effects& effects(Action::Side side, unsigned pause = 0) {
        return *add(side, Action::ADD_VISUAL_EFFECT, pause).mutable_add_visual_effect_data();
    }
    void label(Action::Side side, unsigned hero, Label::Type type, const std::string& text, unsigned pause = 0) {
        Label& label = *effects(side, pause).add_labels();
        label.set_type(type);
        label.set_target(hero);
        label.set_value(30);
        label.set_text(text);
        label.set_text_value(text);
    }
    /// One strikes, and the other one is hit a moment later.
    void blow(Action::Side by, Action::Side at, unsigned hero, int damage, unsigned animation = 100,
              unsigned pause = 850) {
        effects(by, 250).add_motions(Effects::SHAKE_FRONT);
        status(at, hero, HeroStatus::HP, -damage);
        const bool critical = damage >= 400;
        label(at, hero, critical ? Label::HEALTH_DEBUFF_CRITICAL : Label::HEALTH_DEBUFF, std::to_string(-damage));
        Effects& hit = effects(at, pause);
        hit.add_animations(animation);
        hit.add_motions(critical ? Effects::FLASH : Effects::SHAKE_BACK);
    }

    std::shared_ptr<Replay> replay = std::make_shared<Replay>();

private:
    static void fill(Team& team, const std::vector<unsigned>& classIds) {
        team.set_fury(0);
        team.set_max_fury(100);
        for (const unsigned classId : classIds) {
            auto& member = *team.add_members();
            member.set_hero_class_id(classId);
            member.set_is_monster(classId > 60000);
            member.set_health(1000);
            member.set_max_health(1000);
            member.set_mana(40);
            member.set_max_mana(100);
            member.set_level(10);
        }
    }
};

}  // namespace battle
