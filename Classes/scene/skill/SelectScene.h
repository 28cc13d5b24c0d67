// Where the player chooses one skill or several.
#pragma once
#include "scene/PickerScene.h"
#include "scene/skill/SkillList.h"

namespace qorv::scene::skill {

class SelectUi : public PickerUi<SelectUi, SkillListView> {
public:
    static constexpr auto kClass = "scene::skill::SelectUi";
    static constexpr auto kLayout = "interface/%s/skill_scene/select_ui";
    static void bind(Binding<SelectUi>& b) { bindPicker(b); }
};

class SelectScene : public PickerScene<SelectUi> {
public:
    SelectScene() : PickerScene(Ident::kSkillSelect) {}

    /// Up to so many at once; 0: any number.
    void setMultiSelectMode(unsigned limit);
    /// The first one selected; null when none is.
    SkillDataPtr selectedSkill() const;
    /// From the top down.
    Skills selectedSkills() const;

protected:
    /// Here the way back leads to the formation, and a choice to nothing.
    void onButtonClicked(int button) override;
};

}  // namespace qorv::scene::skill
