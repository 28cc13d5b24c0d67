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

ActionBuilder& ActionBuilder::setState(int heroIndex, HeroState state) {
    auto& command = *addCommand(Action::MODIFY_HERO_STATE).add_modify_hero_state_data();
    command.set_index(heroIndex);
    command.set_state(state);
    return *this;
}

ActionBuilder& ActionBuilder::changeValue(int heroIndex, HeroValue value, int change) {
    if (change == 0) return *this;
    auto& command = *addCommand(Action::MODIFY_HERO_STATUS).add_modify_hero_status_data();
    command.set_target(unsigned(heroIndex));
    command.set_item(value);
    command.set_detla(change);
    return *this;
}

ActionBuilder& ActionBuilder::changeFury(int change) {
    if (change == 0) return *this;
    auto& command = *addCommand(Action::MODIFY_TEAM_STATUS).add_modify_team_status_data();
    command.set_item(Action::ModifyTeamStatusData::FURY);
    command.set_side(action_.side());
    command.set_detla(change);
    return *this;
}

ActionBuilder& ActionBuilder::changePoison(int heroIndex, Action::ModifyHeroBuffData::Operation operation) {
    auto& command = *addCommand(Action::MODIFY_HERO_BUFF).add_modify_hero_buff_data();
    command.set_index(heroIndex);
    command.set_state(Action::ModifyHeroBuffData::POISON);
    command.set_operation(operation);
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

ActionBuilder& ActionBuilder::addLabel(int heroIndex, Label::Type type, const std::string& text, int value) {
    Label& label = *addCommand(Action::ADD_VISUAL_EFFECT).mutable_add_visual_effect_data()->add_labels();
    label.set_type(type);
    label.set_target(unsigned(heroIndex));
    label.set_value(value);
    if (text.empty()) return *this;
    if (type == Label::TEXT)
        label.set_text(text);
    else
        label.set_text_value(text);
    return *this;
}

ActionBuilder& ActionBuilder::setSound(unsigned soundClassId) {
    addCommand(Action::ADD_AUDITORY_EFFECT).mutable_add_auditory_effect_data()->set_sound_class_id(soundClassId);
    return *this;
}

void ReplayWriter::beginRound(int leftIndex, int rightIndex) {
    auto& round = *replay_.add_rounds();
    round.set_left_hand_side(unsigned(leftIndex));
    round.set_right_hand_side(unsigned(rightIndex));
}

ActionBuilder ReplayWriter::addAction(Action::Side side, unsigned pause) {
    replay_.set_total_time(replay_.total_time() + pause);
    auto& currentRound = *replay_.mutable_rounds()->rbegin();
    auto& currentTurn = *currentRound.mutable_turns()->rbegin();
    return ActionBuilder(*currentTurn.add_actions(), side, pause);
}

}  // namespace sandbox
