#pragma once
#include "engine/Text.h"
#include "utility/Binding.h"

namespace qorv::pb::entity::game::user_data {
class Hero_Status;
}

namespace qorv::control {

/// Mixin for widgets that show a hero's attributes, for example health and attack. The layout contains a label for each
/// attribute.
class HeroAttributes {
protected:
    template <class Self>
    static void bindAttributes(Binding<Self>& binding) {
        binding.members({LAYOUT_MEMBER(healthLabel_), LAYOUT_MEMBER(attackLabel_), LAYOUT_MEMBER(defenseLabel_),
                         LAYOUT_MEMBER(intelligenceLabel_), LAYOUT_MEMBER(speedLabel_)});
        binding.optionalMembers({LAYOUT_MEMBER(manaLabel_)});  // the gallery's layout has no mana label
    }
    void showAttributes(const pb::entity::game::user_data::Hero_Status& status);

private:
    Owned<engine::TextLabel> healthLabel_, manaLabel_, attackLabel_, defenseLabel_, intelligenceLabel_, speedLabel_;
};

}  // namespace qorv::control
