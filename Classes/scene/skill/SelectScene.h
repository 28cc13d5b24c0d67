// Scene in which the player chooses one or more skills.
#pragma once
#include "scene/PickerScene.h"
#include "scene/skill/SkillList.h"

namespace qorv::scene::skill {

class SelectUi : public PickerUi<SelectUi, SkillListView> {
public:
    static constexpr auto kClass = "scene::skill::SelectUi";
    static constexpr auto kLayout = "interface/%s/skill_scene/select_ui";
    static void bind(Binding<SelectUi>& binding) { bindPicker(binding); }
};

class SelectScene : public PickerScene<SelectUi> {
public:
    SelectScene() : PickerScene(Ident::kSkillSelect) {}

    /// Lets the player select up to `maxSkills` skills. 0 means unlimited.
    void setMultiSelectMode(unsigned maxSkills);
    /// Returns the first selected skill, or null if none is selected.
    SkillDataPtr selectedSkill() const;
    /// Returns the selected skills in list order.
    Skills selectedSkills() const;

protected:
    /// Handles the back button, which returns to the formation scene. Subclasses override this method to handle the
    /// confirm button as well.
    void onButtonClicked(int button) override;
};

}  // namespace qorv::scene::skill
