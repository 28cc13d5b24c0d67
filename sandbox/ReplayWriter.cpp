#include "sandbox/ReplayWriter.h"

namespace sandbox {

Step::Step(Action& action, Action::Side side, unsigned pause) : action_(action) {
    action_.set_commands(0);
    action_.set_side(side);
    action_.set_sleep(pause);
}

Action& Step::with(Action::Command command) {
    action_.set_commands(action_.commands() | command);
    return action_;
}

Step& Step::state(int hero, HeroState state) {
    auto& change = *with(Action::MODIFY_HERO_STATE).add_modify_hero_state_data();
    change.set_index(hero);
    change.set_state(state);
    return *this;
}

Step& Step::value(int hero, HeroValue value, int change) {
    if (change == 0) return *this;
    auto& told = *with(Action::MODIFY_HERO_STATUS).add_modify_hero_status_data();
    told.set_target(unsigned(hero));
    told.set_item(value);
    told.set_detla(change);
    return *this;
}

Step& Step::fury(int change) {
    if (change == 0) return *this;
    auto& told = *with(Action::MODIFY_TEAM_STATUS).add_modify_team_status_data();
    told.set_item(Action::ModifyTeamStatusData::FURY);
    told.set_side(action_.side());
    told.set_detla(change);
    return *this;
}

Step& Step::poison(int hero, Action::ModifyHeroBuffData::Operation operation) {
    auto& change = *with(Action::MODIFY_HERO_BUFF).add_modify_hero_buff_data();
    change.set_index(hero);
    change.set_state(Action::ModifyHeroBuffData::POISON);
    change.set_operation(operation);
    return *this;
}

Step& Step::effect(unsigned animationClassId) {
    with(Action::ADD_VISUAL_EFFECT).mutable_add_visual_effect_data()->add_animations(animationClassId);
    return *this;
}

Step& Step::motion(Motion motion) {
    auto& effects = *with(Action::ADD_VISUAL_EFFECT).mutable_add_visual_effect_data();
    effects.clear_motions();
    effects.add_motions(motion);
    return *this;
}

Step& Step::label(int hero, Label::Type type, const std::string& text, int value) {
    Label& label = *with(Action::ADD_VISUAL_EFFECT).mutable_add_visual_effect_data()->add_labels();
    label.set_type(type);
    label.set_target(unsigned(hero));
    label.set_value(value);
    if (text.empty()) return *this;
    type == Label::TEXT ? label.set_text(text) : label.set_text_value(text);
    return *this;
}

Step& Step::sound(unsigned soundClassId) {
    with(Action::ADD_AUDITORY_EFFECT).mutable_add_auditory_effect_data()->set_sound_class_id(soundClassId);
    return *this;
}

void ReplayWriter::beginRound(int left, int right) {
    auto& round = *replay_.add_rounds();
    round.set_left_hand_side(unsigned(left));
    round.set_right_hand_side(unsigned(right));
}

Step ReplayWriter::add(Action::Side side, unsigned pause) {
    replay_.set_total_time(replay_.total_time() + pause);
    return Step(*replay_.mutable_rounds()->rbegin()->mutable_turns()->rbegin()->add_actions(), side, pause);
}

}  // namespace sandbox
