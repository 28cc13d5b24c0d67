#include "scene/skill/SelectScene.h"

#include "Routes.h"

namespace qorv::scene::skill {

LAYOUT_CLASS(SelectUi, "enter");

void SelectScene::setMultiSelectMode(unsigned maxSkills) {
    list().setOperationMode(control::tableview::kMultiSelect);
    list().setMultiSelectLimitation(maxSkills);
}

SkillDataPtr SelectScene::selectedSkill() const {
    const std::set<unsigned>& selectedIndexes = list().selection();
    return selectedIndexes.empty() ? nullptr : list().skillWithIndex(*selectedIndexes.begin());
}

Skills SelectScene::selectedSkills() const {
    Skills skills;
    for (const unsigned index : list().selection())
        if (const auto skill = list().skillWithIndex(index)) skills.push_back(skill);
    return skills;
}

void SelectScene::onButtonClicked(int button) {
    if (button == SelectUi::kBack) routes::toFormation();
}

}  // namespace qorv::scene::skill
