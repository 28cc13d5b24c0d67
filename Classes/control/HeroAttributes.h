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
    static void bindAttributes(Binding<Self>& b) {
        b.members({{"healthLabel_", &HeroAttributes::healthLabel_},
                   {"attackLabel_", &HeroAttributes::attackLabel_},
                   {"defenseLabel_", &HeroAttributes::defenseLabel_},
                   {"intelligenceLabel_", &HeroAttributes::intelligenceLabel_},
                   {"speedLabel_", &HeroAttributes::speedLabel_}});
        b.optionalMembers({{"manaLabel_", &HeroAttributes::manaLabel_}});  // the gallery's layout has no mana label
    }
    void showAttributes(const pb::entity::game::user_data::Hero_Status& status);

private:
    Owned<engine::TextLabel> healthLabel_, manaLabel_, attackLabel_, defenseLabel_, intelligenceLabel_, speedLabel_;
};

}  // namespace qorv::control
