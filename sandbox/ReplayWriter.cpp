#include "sandbox/ReplayWriter.h"

namespace sandbox {

ActionBuilder::ActionBuilder(Action& action, Action::Side side, unsigned pause) : action_(action) {
    action_.set_commands(0);
    action_.set_side(side);
    action_.set_sleep(pause);
}

Action& ActionBuilder::addCommand(Action::Command command) {
    action_.set_commands(action_.commands() | command);
    return action_;
}

ActionBuilder& ActionBuilder::setState(int hero, HeroState state) {
    auto& change = *addCommand(Action::MODIFY_HERO_STATE).add_modify_hero_state_data();
    change.set_index(hero);
    change.set_state(state);
    return *this;
}

ActionBuilder& ActionBuilder::changeValue(int hero, HeroValue value, int change) {
    if (change == 0) return *this;
    auto& data = *addCommand(Action::MODIFY_HERO_STATUS).add_modify_hero_status_data();
    data.set_target(unsigned(hero));
    data.set_item(value);
    data.set_detla(change);
    return *this;
}

ActionBuilder& ActionBuilder::changeFury(int change) {
    if (change == 0) return *this;
    auto& data = *addCommand(Action::MODIFY_TEAM_STATUS).add_modify_team_status_data();
    data.set_item(Action::ModifyTeamStatusData::FURY);
    data.set_side(action_.side());
    data.set_detla(change);
    return *this;
}

ActionBuilder& ActionBuilder::changePoison(int hero, Action::ModifyHeroBuffData::Operation operation) {
    auto& change = *addCommand(Action::MODIFY_HERO_BUFF).add_modify_hero_buff_data();
    change.set_index(hero);
    change.set_state(Action::ModifyHeroBuffData::POISON);
    change.set_operation(operation);
    return *this;
}

ActionBuilder& ActionBuilder::addEffect(unsigned animationClassId) {
    addCommand(Action::ADD_VISUAL_EFFECT).mutable_add_visual_effect_data()->add_animations(animationClassId);
    return *this;
}

ActionBuilder& ActionBuilder::setMotion(Motion motion) {
    auto& effects = *addCommand(Action::ADD_VISUAL_EFFECT).mutable_add_visual_effect_data();
    effects.clear_motions();
    effects.add_motions(motion);
    return *this;
}

ActionBuilder& ActionBuilder::addLabel(int hero, Label::Type type, const std::string& text, int value) {
    Label& label = *addCommand(Action::ADD_VISUAL_EFFECT).mutable_add_visual_effect_data()->add_labels();
    label.set_type(type);
    label.set_target(unsigned(hero));
    label.set_value(value);
    if (text.empty()) return *this;
    type == Label::TEXT ? label.set_text(text) : label.set_text_value(text);
    return *this;
}

ActionBuilder& ActionBuilder::setSound(unsigned soundClassId) {
    addCommand(Action::ADD_AUDITORY_EFFECT).mutable_add_auditory_effect_data()->set_sound_class_id(soundClassId);
    return *this;
}

void ReplayWriter::beginRound(int left, int right) {
    auto& round = *replay_.add_rounds();
    round.set_left_hand_side(unsigned(left));
    round.set_right_hand_side(unsigned(right));
}

ActionBuilder ReplayWriter::addAction(Action::Side side, unsigned pause) {
    replay_.set_total_time(replay_.total_time() + pause);
    return ActionBuilder(*replay_.mutable_rounds()->rbegin()->mutable_turns()->rbegin()->add_actions(), side, pause);
}

}  // namespace sandbox
