#include "scene/train/ConfirmPanel.h"

#include <algorithm>

#include "Entity/Game/UserData/HeroDevelopData.pb.h"
#include "utility/StatusValues.h"

namespace qorv::scene::train {

using namespace pb::entity::common;

LAYOUT_CLASS(ConfirmUi);

void ConfirmUi::setResultForHero(const Result& result, const HeroStatus& status) {
    for (const Attribute& attribute : kAttributes)  // the popup doesn't display mana
        if (attribute.type != MANA) setStatusLabel(attribute.type, (status.*attribute.getValue)(), result);
}

void ConfirmUi::setStatusLabel(StatusType type, std::uint32_t currentValue, const Result& result) {
    const Owned<control::ValueChangingLabel>* const labels[] = {&label1_, &label2_, &label3_,
                                                                &label4_, &label5_, &label6_};
    control::ValueChangingLabel& label = **labels[attributeIndexOf(type)];
    const std::string title = utility::getStatusTitle(type);
    const auto& changes = result.modifier_changes();
    const auto change =
        std::find_if(changes.begin(), changes.end(), [&](const auto& candidate) { return candidate.type() == type; });
    if (change == changes.end()) return label.setValue(title, currentValue);
    const std::int64_t newValue = std::max<std::int64_t>(std::int64_t(currentValue) + change->delta_value(), 0);
    label.setValues(title, currentValue, unsigned(newValue));
}

}  // namespace qorv::scene::train
