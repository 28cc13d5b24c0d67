#include "control/CurrencyLabels.h"

#include "user_data/PlayerData.h"
#include "utility/Labels.h"

namespace qorv::control {

void CurrencyLabels::refreshCurrencies() {
    const auto showAmount = [](const Owned<engine::TextLabel>& label, std::uint32_t itemClassId) {
        if (label)
            setLabelForNumber(label.get(), user_data::PlayerData::instance().itemQuantityForClassId(itemClassId));
    };
    showAmount(coinLabel_, kCoin);
    showAmount(diamondLabel_, kDiamond);
    showAmount(tearsLabel_, kRefineTear);
}

}  // namespace qorv::control
