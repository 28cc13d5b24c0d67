#include "scene/StepwiseUpgradeScene.h"

#include "Routes.h"

void qorv::routes::leaveUpgradeScene(scene::Ident returnTo) {
    if (returnTo == scene::Ident::kHeroManage) toHeroes(kHeroes);
    if (returnTo == scene::Ident::kEquipmentManage) toEquipment();
    if (returnTo == scene::Ident::kSkillManage) toSkills();
    if (returnTo == scene::Ident::kFormation) toFormation();
}
