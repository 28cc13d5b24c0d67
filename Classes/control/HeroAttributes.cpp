#include "control/HeroAttributes.h"

#include "Entity/Game/UserData/Hero.pb.h"
#include "utility/Labels.h"

namespace qorv::control {

void HeroAttributes::showAttributes(const pb::entity::game::user_data::Hero_Status& status) {
    setLabel(healthLabel_.get(), status.health());
    if (manaLabel_) setLabel(manaLabel_.get(), status.mana());
    setLabel(attackLabel_.get(), status.attack());
    setLabel(defenseLabel_.get(), status.defense());
    setLabel(intelligenceLabel_.get(), status.intelligence());
    setLabel(speedLabel_.get(), status.speed());
}

}  // namespace qorv::control
