// The attributes of a hero as plain numbers.
#pragma once
#include "engine/Text.h"
#include "utility/Binding.h"

namespace qorv::pb::entity::game::user_data {
class Hero_Status;
}

namespace qorv::control {

/// A further base of what shows them. Its layout has a label for each, under these names.
class HeroAttributes {
protected:
    template <class Self>
    static void bindAttributes(Binding<Self>& b) {
        b.members({{"healthLabel_", &HeroAttributes::healthLabel_},
                   {"attackLabel_", &HeroAttributes::attackLabel_},
                   {"defenseLabel_", &HeroAttributes::defenseLabel_},
                   {"intelligenceLabel_", &HeroAttributes::intelligenceLabel_},
                   {"speedLabel_", &HeroAttributes::speedLabel_}});
        b.optionalMembers({{"manaLabel_", &HeroAttributes::manaLabel_}});  // the gallery shows none
    }
    void showAttributes(const pb::entity::game::user_data::Hero_Status& status);

private:
    Owned<engine::TextLabel> healthLabel_, manaLabel_, attackLabel_, defenseLabel_, intelligenceLabel_, speedLabel_;
};

}  // namespace qorv::control
