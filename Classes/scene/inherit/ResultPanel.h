// Popup that shows how a hero has improved by receiving XP. Any touch closes it.
#pragma once
#include "control/NumberLabels.h"
#include "control/popup_panel/DefaultPanel.h"

namespace qorv::pb::entity::game::user_data {
class HeroInheritOutputData;
}

namespace qorv::scene::inherit {

class ResultUi : public control::popup_panel::PopupView<ResultUi, 10> {
public:
    static constexpr auto kClass = "panel::inherit::ResultUi";
    static constexpr auto kLayout = "interface/%s/inherit_scene/result_ui";
    static void bind(Binding<ResultUi>& binding) {
        binding.members({LAYOUT_MEMBER(level_), LAYOUT_MEMBER(health_), LAYOUT_MEMBER(mana_), LAYOUT_MEMBER(attack_),
                         LAYOUT_MEMBER(defense_), LAYOUT_MEMBER(intelligence_), LAYOUT_MEMBER(speed_),
                         LAYOUT_MEMBER(potential_), LAYOUT_MEMBER(experience_)});
        binding.widgetClasses<control::LevelLabel, control::IncrementLabel, control::IncrementLevel>();
    }
    void onLayoutLoaded();
    void onEnterTransitionFinished() override;
    void setResult(const pb::entity::game::user_data::HeroInheritOutputData& result);

private:
    Owned<control::IncrementLevel> level_;
    Owned<control::IncrementLabel> health_, mana_, attack_, defense_, intelligence_, speed_, potential_;
    Owned<engine::TextLabel> experience_;  // the XP that the hero has received
};
using ResultPanel = control::popup_panel::DefaultPanel<ResultUi, TouchPriority::kPopups>;

}  // namespace qorv::scene::inherit
